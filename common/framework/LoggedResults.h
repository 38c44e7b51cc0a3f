// Result sinks that log and count what passes through them on its way to the object manager. Each belongs to one
// request.
#pragma once

#include "CmpiResults.h"
#include "Logger.h"

class LoggedInstanceResult : public CmpiCpp::CmpiInstanceResult {
public:
    LoggedInstanceResult(Logger const& logger, CmpiCpp::CmpiInstanceResult& inner) : _logger(logger), _inner(inner) {}

    void deliver(CmpiCpp::CmpiInstance const& instance) override;
    int size() const { return _count; }

private:
    Logger _logger;
    CmpiCpp::CmpiInstanceResult& _inner;
    int _count = 0;
};

class LoggedObjectPathResult : public CmpiCpp::CmpiObjectPathResult {
public:
    LoggedObjectPathResult(Logger const& logger, CmpiCpp::CmpiObjectPathResult& inner) : _logger(logger), _inner(inner)
    {
    }

    void deliver(CmpiCpp::CmpiObjectPath const& path) override;
    int size() const { return _count; }

private:
    Logger _logger;
    CmpiCpp::CmpiObjectPathResult& _inner;
    int _count = 0;
};

class LoggedMethodResult : public CmpiCpp::CmpiMethodResult {
public:
    LoggedMethodResult(Logger const& logger, CmpiCpp::CmpiMethodResult& inner) : _logger(logger), _inner(inner) {}

#define ZMV_DELIVER(Type)                                                                                              \
    void deliver(Type returnValue) override                                                                            \
    {                                                                                                                  \
        pass(returnValue);                                                                                             \
    }                                                                                                                  \
    void deliver(CmpiCpp::CmpiName const& argument, Type value) override                                               \
    {                                                                                                                  \
        pass(argument, value);                                                                                         \
    }
    CMPICPP_FOR_EACH_METHOD_VALUE(ZMV_DELIVER)
#undef ZMV_DELIVER
    int size() const
    {
        return _count;
    }

private:
    template <class Value>
    void pass(Value const& returnValue);
    template <class Value>
    void pass(CmpiCpp::CmpiName const& argument, Value const& value);

    Logger _logger;
    CmpiCpp::CmpiMethodResult& _inner;
    int _count = 0;
};
