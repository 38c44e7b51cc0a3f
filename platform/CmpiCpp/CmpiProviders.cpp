#include "CmpiProviders.h"

#include <exception>
#include <memory>
#include <string>
#include <variant>
#include <vector>

namespace ZMV::CmpiCpp {

namespace {

constexpr CMPIVersion version = 200;

CMPIStatus makeErrorStatus(CmpiProvider& provider, CMPIrc rc, char const* text) noexcept
{
    CMPIString* message = nullptr;
    try {
        auto const* const broker = provider.getBroker();
        if (broker && *text)
            message = broker->eft->newString(broker, text, nullptr);
    } catch (...) { // The status is returned without a message.
    }
    return {rc, message};
}

// Calls an operation and returns its status. Exceptions are converted to an error status, since they must not reach the
// object manager. All requests to a provider go through this function.
template <class Operation>
CMPIStatus callAndReturnStatus(CmpiProvider& provider, Operation operation) noexcept
{
    try {
        operation();
        return {CMPI_RC_OK, nullptr};
    } catch (CmpiStatus const& status) {
        return makeErrorStatus(provider, status.getRC(), status.getMsg().c_str());
    } catch (std::exception const& exception) {
        return makeErrorStatus(provider, CMPI_RC_ERROR_SYSTEM, exception.what());
    } catch (...) {
        return makeErrorStatus(provider, CMPI_RC_ERROR_SYSTEM, "Unknown exception");
    }
}

// Stores the instances or paths that a provider delivers until the query has ended. If the provider doesn't respond in
// time, it may still deliver them when the object manager has already deleted its own result object.
class StoredResults final : public CmpiInstanceResult, public CmpiObjectPathResult {
public:
    void deliver(CmpiInstance const& instance) override { _results.push_back(instance); }
    void deliver(CmpiObjectPath const& path) override { _results.push_back(path); }

    void returnTo(CMPIResult const* result) const
    {
        for (auto const& each : _results) {
            if (auto const* const instance = std::get_if<CmpiInstance>(&each))
                callCMPI(result->ft->returnInstance, result, instance->toCMPI());
            else
                callCMPI(result->ft->returnObjectPath, result, std::get<CmpiObjectPath>(each).toCMPI());
        }
        callCMPI(result->ft->returnDone, result);
    }

private:
    std::vector<std::variant<CmpiInstance, CmpiObjectPath>> _results;
};

class MethodResult final : public CmpiMethodResult {
public:
    MethodResult(CMPIResult const* result, CMPIArgs* out) : _result(result), _out(out) {}

#define CMPICPP_DELIVER(Type)                                                                                          \
    void deliver(Type returnValue) override                                                                            \
    {                                                                                                                  \
        deliverReturnValue(returnValue);                                                                               \
    }                                                                                                                  \
    void deliver(CmpiName const& argument, Type value) override                                                        \
    {                                                                                                                  \
        deliverArgument(argument, value);                                                                              \
    }
    CMPICPP_FOR_EACH_METHOD_VALUE(CMPICPP_DELIVER)
#undef CMPICPP_DELIVER

private:
    void deliverReturnValue(CmpiValue const& value)
    {
        callCMPI(_result->ft->returnData, _result, value.value(), value.type());
    }
    void deliverArgument(CmpiName const& argument, CmpiValue const& value)
    {
        callCMPI(_out->ft->addArg, _out, argument.c_str(), value.value(), value.type());
    }

    CMPIResult const* _result;
    CMPIArgs* _out;
};

// A copy of an array of property names that ends with a null pointer. The array itself can also be a null pointer.
class PropertyNames {
public:
    explicit PropertyNames(char const** names) : _isNull(!names)
    {
        for (; names && *names; ++names)
            _names.emplace_back(*names);
    }
    operator char const**() const
    {
        _pointers.clear();
        for (auto const& name : _names)
            _pointers.push_back(name.c_str());
        _pointers.push_back(nullptr);
        return _isNull ? nullptr : _pointers.data();
    }

private:
    bool _isNull;
    std::vector<std::string> _names;
    mutable std::vector<char const*> _pointers; // the array that the conversion operator returns
};

// Each toCpp() function converts an argument of a request to the C++ type that the provider's function expects, and
// copies the data. For a C string, some functions expect a CmpiName and others a std::string. `Text` can be converted
// to both.
struct Text {
    std::string text;
    operator CmpiName() const { return text; }
    operator std::string() const { return text; }
};
Text toCpp(char const* text)
{
    return {text ? text : ""};
}
PropertyNames toCpp(char const** names)
{
    return PropertyNames(names);
}
CmpiObjectPath toCpp(CMPIObjectPath const* path)
{
    return CmpiObjectPath(CmpiHandle<CMPIObjectPath>::clone(path));
}
CmpiInstance toCpp(CMPIInstance const* instance)
{
    return CmpiInstance(CmpiHandle<CMPIInstance>::clone(instance));
}
CmpiArgs toCpp(CMPIArgs const* args)
{
    return CmpiArgs(CmpiHandle<CMPIArgs>::clone(args));
}
bool toCpp(CMPIBoolean value)
{
    return value;
}
// The providers don't use the filters of subscriptions, so they aren't copied.
CMPISelectExp const* toCpp(CMPISelectExp const* filter)
{
    return filter;
}

template <class Provider, class... Parameters>
Provider& getProvider(void* handle, void (Provider::*)(Parameters...))
{
    return *static_cast<Provider*>(handle);
}

// The functions below are entries of the function tables. They pass a request on to a member function of the provider.

// Handles a request that returns instances or paths.
template <auto operation, class Table, class... Arguments>
CMPIStatus handleQuery(Table* table, CMPIContext const* context, CMPIResult const* result, Arguments... arguments)
{
    auto& provider = getProvider(table->hdl, operation);
    auto const lock = provider.preventDeletion();
    return callAndReturnStatus(provider, [&] {
        auto const results = std::make_shared<StoredResults>();
        provider.runQuery(CmpiContext(context), [&provider, results, ... copies = toCpp(arguments)](auto& ownContext) {
            (provider.*operation)(ownContext, copies..., *results);
        });
        results->returnTo(result);
    });
}

// Handles a request that returns nothing but its status.
template <auto operation, class Table, class... Arguments>
CMPIStatus handleRequest(Table* table, CMPIContext const* context, Arguments... arguments)
{
    auto& provider = getProvider(table->hdl, operation);
    auto const lock = provider.preventDeletion();
    return callAndReturnStatus(provider, [&] { (provider.*operation)(CmpiContext(context), toCpp(arguments)...); });
}

// Handles a request that modifies or deletes an instance. The result object that CMPI passes isn't needed.
template <auto operation, class Table, class... Arguments>
CMPIStatus handleChange(Table* table, CMPIContext const* context, CMPIResult const*, Arguments... arguments)
{
    return handleRequest<operation>(table, context, arguments...);
}

CMPIStatus invokeMethod(CMPIMethodMI* table, CMPIContext const* context, CMPIResult const* result,
                        CMPIObjectPath const* path, char const* method, CMPIArgs const* in, CMPIArgs* out)
{
    auto& provider = *static_cast<CmpiMethodProvider*>(table->hdl);
    auto const lock = provider.preventDeletion();
    return callAndReturnStatus(provider, [&] {
        MethodResult methodResult(result, out);
        provider.invokeMethod(CmpiContext(context), toCpp(path), method, toCpp(in), methodResult);
        callCMPI(result->ft->returnDone, result);
    });
}

template <class Provider, class Table>
CMPIStatus cleanup(Table* table, CMPIContext const* context, CMPIBoolean terminating)
{
    return static_cast<Provider*>(table->hdl)->release(CmpiContext(context), terminating);
}

constexpr CMPIInstanceMIFT instanceFunctions = {
    version,
    version,
    "CmpiInstanceProvider",
    cleanup<CmpiInstanceProvider>,
    handleQuery<&CmpiInstanceProvider::enumInstanceNames>,
    handleQuery<&CmpiInstanceProvider::enumInstances>,
    handleQuery<&CmpiInstanceProvider::getInstance>,
    handleQuery<&CmpiInstanceProvider::createInstance>, // changes data, but no provider supports it
    handleChange<&CmpiInstanceProvider::modifyInstance>,
    handleChange<&CmpiInstanceProvider::deleteInstance>,
    handleQuery<&CmpiInstanceProvider::execQuery>,
};

constexpr CMPIMethodMIFT methodFunctions = {
    version, version, "CmpiMethodProvider", cleanup<CmpiMethodProvider>, invokeMethod,
};

constexpr CMPIAssociationMIFT associationFunctions = {
    version,
    version,
    "CmpiAssociationProvider",
    cleanup<CmpiAssociationProvider>,
    handleQuery<&CmpiAssociationProvider::associators>,
    handleQuery<&CmpiAssociationProvider::associatorNames>,
    handleQuery<&CmpiAssociationProvider::references>,
    handleQuery<&CmpiAssociationProvider::referenceNames>,
};

constexpr CMPIIndicationMIFT indicationFunctions = {
    version,
    version,
    "CmpiIndicationProvider",
    cleanup<CmpiIndicationProvider>,
    handleRequest<&CmpiIndicationProvider::authorizeFilter>,
    handleRequest<&CmpiIndicationProvider::mustPoll>,
    handleRequest<&CmpiIndicationProvider::activateFilter>,
    handleRequest<&CmpiIndicationProvider::deactivateFilter>,
    handleRequest<&CmpiIndicationProvider::enableIndications>,
    handleRequest<&CmpiIndicationProvider::disableIndications>,
};

} // namespace

CMPIBroker const* CmpiProvider::getBroker()
{
    return nullptr;
}

int CmpiProvider::unloadOK(CmpiContext const&)
{
    return 0;
}

void CmpiProvider::cleanup(CmpiContext const&, bool) {}

void CmpiProvider::runQuery(CmpiContext const& context, Query const& query)
{
    query(context);
}

void CmpiProvider::end(CmpiContext const& context, bool terminating)
{
    std::unique_lock(_deletionMutex).unlock();
    cleanup(context, terminating);
    delete this;
}

CMPIStatus CmpiProvider::release(CmpiContext const& context, bool terminating)
{
    return callAndReturnStatus(*this, [&] {
        int const unloadStatus = terminating ? 0 : unloadOK(context);
        if (unloadStatus != 0)
            throw CmpiStatus(unloadStatus == 1 ? CMPI_RC_DO_NOT_UNLOAD : CMPI_RC_NEVER_UNLOAD);
        if (--_references == 0)
            end(context, terminating);
    });
}

CmpiInstanceProvider::CmpiInstanceProvider() : _table{this, &instanceFunctions} {}
CmpiMethodProvider::CmpiMethodProvider() : _table{this, &methodFunctions} {}
CmpiAssociationProvider::CmpiAssociationProvider() : _table{this, &associationFunctions} {}
CmpiIndicationProvider::CmpiIndicationProvider() : _table{this, &indicationFunctions} {}

// Defines the default implementation of a request. Providers override the requests that they support.
#define CMPICPP_UNSUPPORTED(operation, ...)                                                                            \
    void operation(CmpiContext const& __VA_OPT__(, ) __VA_ARGS__)                                                      \
    {                                                                                                                  \
        throw CmpiStatus(CMPI_RC_ERR_NOT_SUPPORTED);                                                                   \
    }

CMPICPP_UNSUPPORTED(CmpiInstanceProvider::enumInstanceNames, CmpiObjectPath const&, CmpiObjectPathResult&)
CMPICPP_UNSUPPORTED(CmpiInstanceProvider::enumInstances, CmpiObjectPath const&, char const**, CmpiInstanceResult&)
CMPICPP_UNSUPPORTED(CmpiInstanceProvider::getInstance, CmpiObjectPath const&, char const**, CmpiInstanceResult&)
CMPICPP_UNSUPPORTED(CmpiInstanceProvider::createInstance, CmpiObjectPath const&, CmpiInstance const&,
                    CmpiObjectPathResult&)
CMPICPP_UNSUPPORTED(CmpiInstanceProvider::modifyInstance, CmpiObjectPath const&, CmpiInstance const&, char const**)
CMPICPP_UNSUPPORTED(CmpiInstanceProvider::deleteInstance, CmpiObjectPath const&)
CMPICPP_UNSUPPORTED(CmpiInstanceProvider::execQuery, CmpiObjectPath const&, std::string const&, std::string const&,
                    CmpiObjectPathResult&)

CMPICPP_UNSUPPORTED(CmpiMethodProvider::invokeMethod, CmpiObjectPath const&, CmpiName const&, CmpiArgs const&,
                    CmpiMethodResult&)

CMPICPP_UNSUPPORTED(CmpiAssociationProvider::associators, CmpiObjectPath const&, CmpiName const&, CmpiName const&,
                    CmpiName const&, CmpiName const&, char const**, CmpiInstanceResult&)
CMPICPP_UNSUPPORTED(CmpiAssociationProvider::associatorNames, CmpiObjectPath const&, CmpiName const&, CmpiName const&,
                    CmpiName const&, CmpiName const&, CmpiObjectPathResult&)
CMPICPP_UNSUPPORTED(CmpiAssociationProvider::references, CmpiObjectPath const&, CmpiName const&, CmpiName const&,
                    char const**, CmpiInstanceResult&)
CMPICPP_UNSUPPORTED(CmpiAssociationProvider::referenceNames, CmpiObjectPath const&, CmpiName const&, CmpiName const&,
                    CmpiObjectPathResult&)

CMPICPP_UNSUPPORTED(CmpiIndicationProvider::authorizeFilter, _CMPISelectExp const*, std::string const&,
                    CmpiObjectPath const&, std::string const&)
CMPICPP_UNSUPPORTED(CmpiIndicationProvider::mustPoll, _CMPISelectExp const*, std::string const&, CmpiObjectPath const&)
CMPICPP_UNSUPPORTED(CmpiIndicationProvider::activateFilter, _CMPISelectExp const*, std::string const&,
                    CmpiObjectPath const&, bool)
CMPICPP_UNSUPPORTED(CmpiIndicationProvider::deactivateFilter, _CMPISelectExp const*, std::string const&,
                    CmpiObjectPath const&, bool)
CMPICPP_UNSUPPORTED(CmpiIndicationProvider::enableIndications)
CMPICPP_UNSUPPORTED(CmpiIndicationProvider::disableIndications)

} // namespace ZMV::CmpiCpp
