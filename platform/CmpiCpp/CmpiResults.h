// The classes through which a provider returns the results of a request. Clients receive the results in the order in
// which the provider delivers them.
#pragma once

#include "CmpiValues.h"

namespace ZMV::CmpiCpp {

class CmpiResult {
public:
    virtual ~CmpiResult() = default;
};

class CmpiInstanceResult : public CmpiResult {
public:
    virtual void deliver(CmpiInstance const& instance) = 0;
};

class CmpiObjectPathResult : public CmpiResult {
public:
    virtual void deliver(CmpiObjectPath const& path) = 0;
};

// Expands a macro for each type that a return value or an output argument of a CIM method can have.
#define CMPICPP_FOR_EACH_METHOD_VALUE(X)                                                                               \
    X(CmpiCpp::CmpiData const&)                                                                                        \
    X(unsigned char)                                                                                                   \
    X(signed char)                                                                                                     \
    X(unsigned short)                                                                                                  \
    X(short)                                                                                                           \
    X(unsigned int)                                                                                                    \
    X(int)                                                                                                             \
    X(unsigned long long)                                                                                              \
    X(long long)                                                                                                       \
    X(float)                                                                                                           \
    X(double)                                                                                                          \
    X(bool)                                                                                                            \
    X(char const*)                                                                                                     \
    X(std::string const&)                                                                                              \
    X(CmpiCpp::CmpiObjectPath const&)

// Receives the results of a CIM method from the provider. Deliver the output arguments first, then the return value.
class CmpiMethodResult : public CmpiResult {
public:
#define CMPICPP_DECLARE(Type) virtual void deliver(Type returnValue) = 0;
    CMPICPP_FOR_EACH_METHOD_VALUE(CMPICPP_DECLARE)
#undef CMPICPP_DECLARE
#define CMPICPP_DECLARE(Type) virtual void deliver(CmpiName const& argument, Type value) = 0;
    CMPICPP_FOR_EACH_METHOD_VALUE(CMPICPP_DECLARE)
#undef CMPICPP_DECLARE
};

} // namespace ZMV::CmpiCpp
