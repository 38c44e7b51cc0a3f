#include "ProviderLayer.h"

using namespace CmpiCpp;

namespace ZMV {

namespace {

template <class Interface>
Interface* castTo(CmpiProvider* provider, char const* errorMessage)
{
    auto* const interface = dynamic_cast<Interface*>(provider);
    if (!interface)
        throw CmpiStatus(CMPI_RC_ERROR_SYSTEM, errorMessage);
    return interface;
}

} // namespace

CmpiInstanceProvider* asInstanceProvider(CmpiProvider* provider)
{
    return castTo<CmpiInstanceProvider>(provider, "Not an instance provider");
}

CmpiMethodProvider* asMethodProvider(CmpiProvider* provider)
{
    return castTo<CmpiMethodProvider>(provider, "Not a method provider");
}

CmpiAssociationProvider* asAssociationProvider(CmpiProvider* provider)
{
    return castTo<CmpiAssociationProvider>(provider, "Not an association provider");
}

CmpiIndicationProvider* asIndicationProvider(CmpiProvider* provider)
{
    return castTo<CmpiIndicationProvider>(provider, "Not an indication provider");
}

void ProviderLayer::runRequest(char const*, std::function<void()> const& request)
{
    request();
}

void ProviderLayer::enumInstanceNames(CmpiContext const& context, CmpiObjectPath const& path,
                                      CmpiObjectPathResult& result)
{
    runRequest("enumInstanceNames",
               [&] { asInstanceProvider(getInnerProvider())->enumInstanceNames(context, path, result); });
}

void ProviderLayer::enumInstances(CmpiContext const& context, CmpiObjectPath const& path, char const** properties,
                                  CmpiInstanceResult& result)
{
    runRequest("enumInstances",
               [&] { asInstanceProvider(getInnerProvider())->enumInstances(context, path, properties, result); });
}

void ProviderLayer::getInstance(CmpiContext const& context, CmpiObjectPath const& path, char const** properties,
                                CmpiInstanceResult& result)
{
    runRequest("getInstance",
               [&] { asInstanceProvider(getInnerProvider())->getInstance(context, path, properties, result); });
}

void ProviderLayer::createInstance(CmpiContext const& context, CmpiObjectPath const& path, CmpiInstance const& instance,
                                   CmpiObjectPathResult& result)
{
    runRequest("createInstance",
               [&] { asInstanceProvider(getInnerProvider())->createInstance(context, path, instance, result); });
}

void ProviderLayer::modifyInstance(CmpiContext const& context, CmpiObjectPath const& path, CmpiInstance const& instance,
                                   char const** properties)
{
    runRequest("modifyInstance",
               [&] { asInstanceProvider(getInnerProvider())->modifyInstance(context, path, instance, properties); });
}

void ProviderLayer::deleteInstance(CmpiContext const& context, CmpiObjectPath const& path)
{
    runRequest("deleteInstance", [&] { asInstanceProvider(getInnerProvider())->deleteInstance(context, path); });
}

void ProviderLayer::execQuery(CmpiContext const& context, CmpiObjectPath const& path, std::string const& query,
                              std::string const& language, CmpiObjectPathResult& result)
{
    runRequest("execQuery",
               [&] { asInstanceProvider(getInnerProvider())->execQuery(context, path, query, language, result); });
}

int ProviderLayer::unloadOK(CmpiContext const& context)
{
    int result = 0;
    runRequest("unloadOK", [&] { result = getInnerProvider()->unloadOK(context); });
    return result;
}

void ProviderLayer::cleanup(CmpiContext const& context, bool terminating)
{
    runRequest("cleanup", [&] { getInnerProvider()->cleanup(context, terminating); });
}

void ProviderLayer::invokeMethod(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& method,
                                 CmpiArgs const& in, CmpiMethodResult& result)
{
    runRequest("invokeMethod",
               [&] { asMethodProvider(getInnerProvider())->invokeMethod(context, path, method, in, result); });
}

void ProviderLayer::associators(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& assocClass,
                                CmpiName const& resultClass, CmpiName const& role, CmpiName const& resultRole,
                                char const** properties, CmpiInstanceResult& result)
{
    runRequest("associators", [&] {
        asAssociationProvider(getInnerProvider())
            ->associators(context, path, assocClass, resultClass, role, resultRole, properties, result);
    });
}

void ProviderLayer::associatorNames(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& assocClass,
                                    CmpiName const& resultClass, CmpiName const& role, CmpiName const& resultRole,
                                    CmpiObjectPathResult& result)
{
    runRequest("associatorNames", [&] {
        asAssociationProvider(getInnerProvider())
            ->associatorNames(context, path, assocClass, resultClass, role, resultRole, result);
    });
}

void ProviderLayer::references(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& resultClass,
                               CmpiName const& role, char const** properties, CmpiInstanceResult& result)
{
    runRequest("references", [&] {
        asAssociationProvider(getInnerProvider())->references(context, path, resultClass, role, properties, result);
    });
}

void ProviderLayer::referenceNames(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& resultClass,
                                   CmpiName const& role, CmpiObjectPathResult& result)
{
    runRequest("referenceNames", [&] {
        asAssociationProvider(getInnerProvider())->referenceNames(context, path, resultClass, role, result);
    });
}

void ProviderLayer::authorizeFilter(CmpiContext const& context, _CMPISelectExp const* filter,
                                    std::string const& className, CmpiObjectPath const& path, std::string const& owner)
{
    runRequest("authorizeFilter", [&] {
        asIndicationProvider(getInnerProvider())->authorizeFilter(context, filter, className, path, owner);
    });
}

void ProviderLayer::mustPoll(CmpiContext const& context, _CMPISelectExp const* filter, std::string const& className,
                             CmpiObjectPath const& path)
{
    runRequest("mustPoll",
               [&] { asIndicationProvider(getInnerProvider())->mustPoll(context, filter, className, path); });
}

void ProviderLayer::activateFilter(CmpiContext const& context, _CMPISelectExp const* filter,
                                   std::string const& className, CmpiObjectPath const& path, bool first)
{
    runRequest("activateFilter", [&] {
        asIndicationProvider(getInnerProvider())->activateFilter(context, filter, className, path, first);
    });
}

void ProviderLayer::deactivateFilter(CmpiContext const& context, _CMPISelectExp const* filter,
                                     std::string const& className, CmpiObjectPath const& path, bool last)
{
    runRequest("deactivateFilter", [&] {
        asIndicationProvider(getInnerProvider())->deactivateFilter(context, filter, className, path, last);
    });
}

void ProviderLayer::enableIndications(CmpiContext const& context)
{
    runRequest("enableIndications", [&] { asIndicationProvider(getInnerProvider())->enableIndications(context); });
}

void ProviderLayer::disableIndications(CmpiContext const& context)
{
    runRequest("disableIndications", [&] { asIndicationProvider(getInnerProvider())->disableIndications(context); });
}

} // namespace ZMV
