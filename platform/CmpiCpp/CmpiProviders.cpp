#include "CmpiProviders.h"

#include <exception>

namespace CmpiCpp {

namespace {

constexpr CMPIVersion version = 200;

CMPIStatus failure(CmpiProvider& provider, CMPIrc rc, char const* text) noexcept
{
    CMPIString* message = nullptr;
    try {
        auto const* const broker = provider.getBroker();
        if (broker && *text)
            message = broker->eft->newString(broker, text, nullptr);
    } catch (...) { // the code alone has to do
    }
    return {rc, message};
}

// The only way from the object manager into a provider: whatever is thrown ends here as the status of the request.
template <class Operation>
CMPIStatus guarded(CmpiProvider& provider, Operation operation) noexcept
{
    try {
        operation();
        return {CMPI_RC_OK, nullptr};
    } catch (CmpiStatus const& status) {
        return failure(provider, status.getRC(), status.getMsg().c_str());
    } catch (std::exception const& exception) {
        return failure(provider, CMPI_RC_ERROR_SYSTEM, exception.what());
    } catch (...) {
        return failure(provider, CMPI_RC_ERROR_SYSTEM, "Unknown exception");
    }
}

class Results final : public CmpiInstanceResult, public CmpiObjectPathResult {
public:
    explicit Results(CMPIResult const* result) : _result(result) {}

    void deliver(CmpiInstance const& instance) override
    {
        callCMPI(_result->ft->returnInstance, _result, instance.toCMPI());
    }
    void deliver(CmpiObjectPath const& path) override
    {
        callCMPI(_result->ft->returnObjectPath, _result, path.toCMPI());
    }

private:
    CMPIResult const* _result;
};

class MethodResult final : public CmpiMethodResult {
public:
    MethodResult(CMPIResult const* result, CMPIArgs* out) : _result(result), _out(out) {}

#define CMPICPP_DELIVER(Type)                                                                                          \
    void deliver(Type returnValue) override                                                                            \
    {                                                                                                                  \
        give(returnValue);                                                                                             \
    }                                                                                                                  \
    void deliver(CmpiName const& argument, Type value) override                                                        \
    {                                                                                                                  \
        give(argument, value);                                                                                         \
    }
    CMPICPP_FOR_EACH_METHOD_VALUE(CMPICPP_DELIVER)
#undef CMPICPP_DELIVER

private:
    void give(CmpiValue const& value)
    {
        callCMPI(_result->ft->returnData, _result, value.value(), value.type());
    }
    void give(CmpiName const& argument, CmpiValue const& value)
    {
        callCMPI(_out->ft->addArg, _out, argument.c_str(), value.value(), value.type());
    }

    CMPIResult const* _result;
    CMPIArgs* _out;
};

// The arguments of a C request as the provider takes them.
struct Text {
    char const* text;
    operator CmpiName() const { return text; }
    operator std::string() const { return text ? text : ""; }
};
Text wrapped(char const* text)
{
    return {text};
}
CmpiObjectPath wrapped(CMPIObjectPath const* path)
{
    return CmpiObjectPath(CmpiHandle<CMPIObjectPath>::clone(path));
}
CmpiInstance wrapped(CMPIInstance const* instance)
{
    return CmpiInstance(CmpiHandle<CMPIInstance>::clone(instance));
}
CmpiArgs wrapped(CMPIArgs const* args)
{
    return CmpiArgs(CmpiHandle<CMPIArgs>::clone(args));
}
template <class Plain>
Plain wrapped(Plain argument)
{
    return argument;
}

template <class Provider, class... Parameters>
Provider& providerOf(void* handle, void (Provider::*)(Parameters...))
{
    return *static_cast<Provider*>(handle);
}

// A slot of a function table: the C request becomes the call of this operation of the provider.
template <auto operation, class Table, class... Arguments>
CMPIStatus request(Table* table, CMPIContext const* context, Arguments... arguments)
{
    auto& provider = providerOf(table->hdl, operation);
    return guarded(provider, [&] { (provider.*operation)(CmpiContext(context), wrapped(arguments)...); });
}

// The same for an operation that delivers instances or paths.
template <auto operation, class Table, class... Arguments>
CMPIStatus query(Table* table, CMPIContext const* context, CMPIResult const* result, Arguments... arguments)
{
    auto& provider = providerOf(table->hdl, operation);
    return guarded(provider, [&] {
        Results results(result);
        (provider.*operation)(CmpiContext(context), wrapped(arguments)..., results);
        callCMPI(result->ft->returnDone, result);
    });
}

// The same for an operation whose result stays unused.
template <auto operation, class Table, class... Arguments>
CMPIStatus change(Table* table, CMPIContext const* context, CMPIResult const*, Arguments... arguments)
{
    return request<operation>(table, context, arguments...);
}

CMPIStatus invokeMethod(CMPIMethodMI* table, CMPIContext const* context, CMPIResult const* result,
                        CMPIObjectPath const* path, char const* method, CMPIArgs const* in, CMPIArgs* out)
{
    auto& provider = *static_cast<CmpiMethodProvider*>(table->hdl);
    return guarded(provider, [&] {
        MethodResult answer(result, out);
        provider.invokeMethod(CmpiContext(context), wrapped(path), method, wrapped(in), answer);
        callCMPI(result->ft->returnDone, result);
    });
}

template <class Provider, class Table>
CMPIStatus cleanup(Table* table, CMPIContext const* context, CMPIBoolean terminating)
{
    return static_cast<Provider*>(table->hdl)->release(CmpiContext(context), terminating);
}

constexpr CMPIInstanceMIFT instanceRequests = {
    version,
    version,
    "CmpiInstanceProvider",
    cleanup<CmpiInstanceProvider>,
    query<&CmpiInstanceProvider::enumInstanceNames>,
    query<&CmpiInstanceProvider::enumInstances>,
    query<&CmpiInstanceProvider::getInstance>,
    query<&CmpiInstanceProvider::createInstance>,
    change<&CmpiInstanceProvider::modifyInstance>,
    change<&CmpiInstanceProvider::deleteInstance>,
    query<&CmpiInstanceProvider::execQuery>,
};

constexpr CMPIMethodMIFT methodRequests = {
    version, version, "CmpiMethodProvider", cleanup<CmpiMethodProvider>, invokeMethod,
};

constexpr CMPIAssociationMIFT associationRequests = {
    version,
    version,
    "CmpiAssociationProvider",
    cleanup<CmpiAssociationProvider>,
    query<&CmpiAssociationProvider::associators>,
    query<&CmpiAssociationProvider::associatorNames>,
    query<&CmpiAssociationProvider::references>,
    query<&CmpiAssociationProvider::referenceNames>,
};

constexpr CMPIIndicationMIFT indicationRequests = {
    version,
    version,
    "CmpiIndicationProvider",
    cleanup<CmpiIndicationProvider>,
    request<&CmpiIndicationProvider::authorizeFilter>,
    request<&CmpiIndicationProvider::mustPoll>,
    request<&CmpiIndicationProvider::activateFilter>,
    request<&CmpiIndicationProvider::deactivateFilter>,
    request<&CmpiIndicationProvider::enableIndications>,
    request<&CmpiIndicationProvider::disableIndications>,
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

CMPIStatus CmpiProvider::release(CmpiContext const& context, bool terminating)
{
    bool finished = false;
    CMPIStatus const status = guarded(*this, [&] {
        int const answer = terminating ? 0 : unloadOK(context);
        if (answer != 0)
            throw CmpiStatus(answer == 1 ? CMPI_RC_DO_NOT_UNLOAD : CMPI_RC_NEVER_UNLOAD);
        if (--_references > 0)
            return;
        cleanup(context, terminating);
        finished = true;
    });
    if (finished)
        delete this;
    return status;
}

CmpiInstanceProvider::CmpiInstanceProvider() : _table{this, &instanceRequests} {}
CmpiMethodProvider::CmpiMethodProvider() : _table{this, &methodRequests} {}
CmpiAssociationProvider::CmpiAssociationProvider() : _table{this, &associationRequests} {}
CmpiIndicationProvider::CmpiIndicationProvider() : _table{this, &indicationRequests} {}

// What a provider leaves out.
#define CMPICPP_REFUSE(operation, ...)                                                                                 \
    void operation(CmpiContext const& __VA_OPT__(, ) __VA_ARGS__)                                                      \
    {                                                                                                                  \
        throw CmpiStatus(CMPI_RC_ERR_NOT_SUPPORTED);                                                                   \
    }

CMPICPP_REFUSE(CmpiInstanceProvider::enumInstanceNames, CmpiObjectPath const&, CmpiObjectPathResult&)
CMPICPP_REFUSE(CmpiInstanceProvider::enumInstances, CmpiObjectPath const&, char const**, CmpiInstanceResult&)
CMPICPP_REFUSE(CmpiInstanceProvider::getInstance, CmpiObjectPath const&, char const**, CmpiInstanceResult&)
CMPICPP_REFUSE(CmpiInstanceProvider::createInstance, CmpiObjectPath const&, CmpiInstance const&, CmpiObjectPathResult&)
CMPICPP_REFUSE(CmpiInstanceProvider::modifyInstance, CmpiObjectPath const&, CmpiInstance const&, char const**)
CMPICPP_REFUSE(CmpiInstanceProvider::deleteInstance, CmpiObjectPath const&)
CMPICPP_REFUSE(CmpiInstanceProvider::execQuery, CmpiObjectPath const&, std::string const&, std::string const&,
               CmpiObjectPathResult&)

CMPICPP_REFUSE(CmpiMethodProvider::invokeMethod, CmpiObjectPath const&, CmpiName const&, CmpiArgs const&,
               CmpiMethodResult&)

CMPICPP_REFUSE(CmpiAssociationProvider::associators, CmpiObjectPath const&, CmpiName const&, CmpiName const&,
               CmpiName const&, CmpiName const&, char const**, CmpiInstanceResult&)
CMPICPP_REFUSE(CmpiAssociationProvider::associatorNames, CmpiObjectPath const&, CmpiName const&, CmpiName const&,
               CmpiName const&, CmpiName const&, CmpiObjectPathResult&)
CMPICPP_REFUSE(CmpiAssociationProvider::references, CmpiObjectPath const&, CmpiName const&, CmpiName const&,
               char const**, CmpiInstanceResult&)
CMPICPP_REFUSE(CmpiAssociationProvider::referenceNames, CmpiObjectPath const&, CmpiName const&, CmpiName const&,
               CmpiObjectPathResult&)

CMPICPP_REFUSE(CmpiIndicationProvider::authorizeFilter, _CMPISelectExp const*, std::string const&,
               CmpiObjectPath const&, std::string const&)
CMPICPP_REFUSE(CmpiIndicationProvider::mustPoll, _CMPISelectExp const*, std::string const&, CmpiObjectPath const&)
CMPICPP_REFUSE(CmpiIndicationProvider::activateFilter, _CMPISelectExp const*, std::string const&, CmpiObjectPath const&,
               bool)
CMPICPP_REFUSE(CmpiIndicationProvider::deactivateFilter, _CMPISelectExp const*, std::string const&,
               CmpiObjectPath const&, bool)
CMPICPP_REFUSE(CmpiIndicationProvider::enableIndications)
CMPICPP_REFUSE(CmpiIndicationProvider::disableIndications)

} // namespace CmpiCpp
