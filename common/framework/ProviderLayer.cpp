#include "ProviderLayer.h"

using namespace CmpiCpp;

namespace ZMV {

namespace {

template <class Interface>
Interface* as(CmpiProvider* provider, char const* otherwise)
{
    auto* const interface = dynamic_cast<Interface*>(provider);
    if (!interface)
        throw CmpiStatus(CMPI_RC_ERROR_SYSTEM, otherwise);
    return interface;
}

} // namespace

CmpiInstanceProvider* asInstanceProvider(CmpiProvider* provider)
{
    return as<CmpiInstanceProvider>(provider, "Not an instance provider");
}

CmpiMethodProvider* asMethodProvider(CmpiProvider* provider)
{
    return as<CmpiMethodProvider>(provider, "Not a method provider");
}

CmpiAssociationProvider* asAssociationProvider(CmpiProvider* provider)
{
    return as<CmpiAssociationProvider>(provider, "Not an association provider");
}

CmpiIndicationProvider* asIndicationProvider(CmpiProvider* provider)
{
    return as<CmpiIndicationProvider>(provider, "Not an indication provider");
}

void ProviderLayer::runRequest(char const*, std::function<void()> const& request)
{
    request();
}

void ProviderLayer::enumInstanceNames(CmpiContext const& context, CmpiObjectPath const& path,
                                      CmpiObjectPathResult& result)
{
    runRequest("enumInstanceNames", [&] { asInstanceProvider(inner())->enumInstanceNames(context, path, result); });
}

void ProviderLayer::enumInstances(CmpiContext const& context, CmpiObjectPath const& path, char const** properties,
                                  CmpiInstanceResult& result)
{
    runRequest("enumInstances", [&] { asInstanceProvider(inner())->enumInstances(context, path, properties, result); });
}

void ProviderLayer::getInstance(CmpiContext const& context, CmpiObjectPath const& path, char const** properties,
                                CmpiInstanceResult& result)
{
    runRequest("getInstance", [&] { asInstanceProvider(inner())->getInstance(context, path, properties, result); });
}

void ProviderLayer::createInstance(CmpiContext const& context, CmpiObjectPath const& path, CmpiInstance const& instance,
                                   CmpiObjectPathResult& result)
{
    runRequest("createInstance", [&] { asInstanceProvider(inner())->createInstance(context, path, instance, result); });
}

void ProviderLayer::modifyInstance(CmpiContext const& context, CmpiObjectPath const& path, CmpiInstance const& instance,
                                   char const** properties)
{
    runRequest("modifyInstance",
               [&] { asInstanceProvider(inner())->modifyInstance(context, path, instance, properties); });
}

void ProviderLayer::deleteInstance(CmpiContext const& context, CmpiObjectPath const& path)
{
    runRequest("deleteInstance", [&] { asInstanceProvider(inner())->deleteInstance(context, path); });
}

void ProviderLayer::execQuery(CmpiContext const& context, CmpiObjectPath const& path, std::string const& query,
                              std::string const& language, CmpiObjectPathResult& result)
{
    runRequest("execQuery", [&] { asInstanceProvider(inner())->execQuery(context, path, query, language, result); });
}

int ProviderLayer::unloadOK(CmpiContext const& context)
{
    int answer = 0;
    runRequest("unloadOK", [&] { answer = inner()->unloadOK(context); });
    return answer;
}

void ProviderLayer::cleanup(CmpiContext const& context, bool terminating)
{
    runRequest("cleanup", [&] { inner()->cleanup(context, terminating); });
}

void ProviderLayer::invokeMethod(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& method,
                                 CmpiArgs const& in, CmpiMethodResult& result)
{
    runRequest("invokeMethod", [&] { asMethodProvider(inner())->invokeMethod(context, path, method, in, result); });
}

void ProviderLayer::associators(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& assocClass,
                                CmpiName const& resultClass, CmpiName const& role, CmpiName const& resultRole,
                                char const** properties, CmpiInstanceResult& result)
{
    runRequest("associators", [&] {
        asAssociationProvider(inner())->associators(context, path, assocClass, resultClass, role, resultRole,
                                                    properties, result);
    });
}

void ProviderLayer::associatorNames(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& assocClass,
                                    CmpiName const& resultClass, CmpiName const& role, CmpiName const& resultRole,
                                    CmpiObjectPathResult& result)
{
    runRequest("associatorNames", [&] {
        asAssociationProvider(inner())->associatorNames(context, path, assocClass, resultClass, role, resultRole,
                                                        result);
    });
}

void ProviderLayer::references(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& resultClass,
                               CmpiName const& role, char const** properties, CmpiInstanceResult& result)
{
    runRequest("references", [&] {
        asAssociationProvider(inner())->references(context, path, resultClass, role, properties, result);
    });
}

void ProviderLayer::referenceNames(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& resultClass,
                                   CmpiName const& role, CmpiObjectPathResult& result)
{
    runRequest("referenceNames",
               [&] { asAssociationProvider(inner())->referenceNames(context, path, resultClass, role, result); });
}

void ProviderLayer::authorizeFilter(CmpiContext const& context, _CMPISelectExp const* filter,
                                    std::string const& className, CmpiObjectPath const& path, std::string const& owner)
{
    runRequest("authorizeFilter",
               [&] { asIndicationProvider(inner())->authorizeFilter(context, filter, className, path, owner); });
}

void ProviderLayer::mustPoll(CmpiContext const& context, _CMPISelectExp const* filter, std::string const& className,
                             CmpiObjectPath const& path)
{
    runRequest("mustPoll", [&] { asIndicationProvider(inner())->mustPoll(context, filter, className, path); });
}

void ProviderLayer::activateFilter(CmpiContext const& context, _CMPISelectExp const* filter,
                                   std::string const& className, CmpiObjectPath const& path, bool first)
{
    runRequest("activateFilter",
               [&] { asIndicationProvider(inner())->activateFilter(context, filter, className, path, first); });
}

void ProviderLayer::deactivateFilter(CmpiContext const& context, _CMPISelectExp const* filter,
                                     std::string const& className, CmpiObjectPath const& path, bool last)
{
    runRequest("deactivateFilter",
               [&] { asIndicationProvider(inner())->deactivateFilter(context, filter, className, path, last); });
}

void ProviderLayer::enableIndications(CmpiContext const& context)
{
    runRequest("enableIndications", [&] { asIndicationProvider(inner())->enableIndications(context); });
}

void ProviderLayer::disableIndications(CmpiContext const& context)
{
    runRequest("disableIndications", [&] { asIndicationProvider(inner())->disableIndications(context); });
}

} // namespace ZMV
