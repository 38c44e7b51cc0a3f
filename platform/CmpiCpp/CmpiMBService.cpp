#include "CmpiMBService.h"

namespace ZMV::CmpiCpp {

CmpiMBService::CmpiMBService(CmpiBroker const& broker, Logger const&) : _broker(broker) {}

CmpiInstance CmpiMBService::getInstance(CmpiContext const& context, CmpiObjectPath const& path,
                                        char const** properties) const
{
    CmpiBroker::Request const request(_broker);
    return CmpiInstance(
        callCMPI(request.broker->bft->getInstance, request.broker, context.toCMPI(), path.toCMPI(), properties));
}

CmpiEnumeration CmpiMBService::enumInstances(CmpiContext const& context, CmpiObjectPath const& path,
                                             char const** properties) const
{
    // Some object managers return an enumeration even if the request has failed, and crash at the end of the thread if
    // nobody has released it.
    CmpiBroker::Request const request(_broker);
    CMPIStatus status = {};
    CmpiEnumeration instances(
        request.broker->bft->enumerateInstances(request.broker, context.toCMPI(), path.toCMPI(), properties, &status));
    if (status.rc != CMPI_RC_OK)
        throw CmpiStatus(status);
    return instances;
}

CmpiObjectPath CmpiMBService::createInstance(CmpiContext const& context, CmpiObjectPath const& path,
                                             CmpiInstance const& instance) const
{
    CmpiBroker::Request const request(_broker);
    return CmpiObjectPath(callCMPI(request.broker->bft->createInstance, request.broker, context.toCMPI(), path.toCMPI(),
                                   instance.toCMPI()));
}

void CmpiMBService::deleteInstance(CmpiContext const& context, CmpiObjectPath const& path) const
{
    CmpiBroker::Request const request(_broker);
    callCMPI(request.broker->bft->deleteInstance, request.broker, context.toCMPI(), path.toCMPI());
}

CmpiData CmpiMBService::invokeMethod(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& method,
                                     CmpiArgs const& in, CmpiArgs& out) const
{
    CmpiBroker::Request const request(_broker);
    return CmpiData::adopt(callCMPI(request.broker->bft->invokeMethod, request.broker, context.toCMPI(), path.toCMPI(),
                                    method.c_str(), in.toCMPI(), out.toCMPI()));
}

void CmpiMBService::deliverIndication(CmpiContext const& context, CmpiName const& nameSpace,
                                      CmpiInstance const& indication) const
{
    // This isn't a CmpiBroker::Request, because the object manager returns at once, without calling other providers.
    auto const* const broker = _broker.toCMPI();
    indication.getPath(); // Throws CmpiStatus if no MOF file declares the class of the alert. SFCB would crash.
    callCMPI(broker->bft->deliverIndication, broker, context.toCMPI(), nameSpace.c_str(), indication.toCMPI());
}

} // namespace ZMV::CmpiCpp
