// Result objects that log and count the results of a single request, and pass them on to another result object.
#pragma once

#include "CmpiResults.h"
#include "Logger.h"

// The count covers only instances that the inner result has accepted. An instance whose path can't
// be read is left out. An exception from the inner deliver() reaches the caller, because only the
// path and its log message are inside the try block.
class LoggedInstanceResult : public CmpiCpp::CmpiInstanceResult {
public:
    LoggedInstanceResult(Logger const& logger, CmpiCpp::CmpiInstanceResult& inner) : _logger(logger), _inner(inner) {}

    // If the path of the instance can't be read, only logs an error. In SFCB, this happens if no MOF file declares the
    // class of the instance.
    void deliver(CmpiCpp::CmpiInstance const& instance) override;
    int size() const { return _count; }

private:
    Logger _logger;
    // Held by reference, so the inner result must outlive this object.
    CmpiCpp::CmpiInstanceResult& _inner;
    int _count = 0;
};

class LoggedObjectPathResult : public CmpiCpp::CmpiObjectPathResult {
public:
    LoggedObjectPathResult(Logger const& logger, CmpiCpp::CmpiObjectPathResult& inner) : _logger(logger), _inner(inner)
    {
    }

    // Logs the path before passing it on. If the inner result throws, the log already names the
    // path, but the count stays the same.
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

// Virtual methods can't be templates, so this macro writes two overrides for each type in the
// list, and both forward to the logAndDeliver() templates.
#define ZMV_DEFINE_DELIVER(Type)                                                                                       \
    void deliver(Type returnValue) override                                                                            \
    {                                                                                                                  \
        logAndDeliver(returnValue);                                                                                    \
    }                                                                                                                  \
    void deliver(CmpiCpp::CmpiName const& argument, Type value) override                                               \
    {                                                                                                                  \
        logAndDeliver(argument, value);                                                                                \
    }
    CMPICPP_FOR_EACH_METHOD_VALUE(ZMV_DEFINE_DELIVER)
#undef ZMV_DEFINE_DELIVER
    int size() const
    {
        // Counts return values and output arguments alike: a return value and two output arguments
        // give 3.
        return _count;
    }

private:
    // The templates are defined in LoggedResults.cpp, which instantiates them for the same list of
    // types. A call with another type would compile here but fail to link.
    template <class Value>
    void logAndDeliver(Value const& returnValue);
    template <class Value>
    void logAndDeliver(CmpiCpp::CmpiName const& argument, Value const& value);

    Logger _logger;
    CmpiCpp::CmpiMethodResult& _inner;
    int _count = 0;
};
