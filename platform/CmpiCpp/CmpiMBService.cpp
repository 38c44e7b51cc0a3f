#include "CmpiMBService.h"

namespace ZMV::CmpiCpp {

CmpiMBService::CmpiMBService(CMPIBroker const* broker, Logger const&) : _broker(broker) {}

CmpiInstance CmpiMBService::getInstance(CmpiContext const& context, CmpiObjectPath const& path,
                                        char const** properties) const
{
    return CmpiInstance(callCMPI(_broker->bft->getInstance, _broker, context.toCMPI(), path.toCMPI(), properties));
}

CmpiEnumeration CmpiMBService::enumInstances(CmpiContext const& context, CmpiObjectPath const& path,
                                             char const** properties) const
{
    // Some object managers return an enumeration even if the request has failed, and crash at the end of the thread if
    // nobody has released it.
    CMPIStatus status = {};
    CmpiEnumeration instances(
        _broker->bft->enumerateInstances(_broker, context.toCMPI(), path.toCMPI(), properties, &status));
    if (status.rc != CMPI_RC_OK)
        throw CmpiStatus(status);
    return instances;
}

CmpiObjectPath CmpiMBService::createInstance(CmpiContext const& context, CmpiObjectPath const& path,
                                             CmpiInstance const& instance) const
{
    return CmpiObjectPath(
        callCMPI(_broker->bft->createInstance, _broker, context.toCMPI(), path.toCMPI(), instance.toCMPI()));
}

void CmpiMBService::deleteInstance(CmpiContext const& context, CmpiObjectPath const& path) const
{
    callCMPI(_broker->bft->deleteInstance, _broker, context.toCMPI(), path.toCMPI());
}

CmpiData CmpiMBService::invokeMethod(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& method,
                                     CmpiArgs const& in, CmpiArgs& out) const
{
    return CmpiData::adopt(callCMPI(_broker->bft->invokeMethod, _broker, context.toCMPI(), path.toCMPI(),
                                    method.c_str(), in.toCMPI(), out.toCMPI()));
}

void CmpiMBService::deliverIndication(CmpiContext const& context, CmpiName const& nameSpace,
                                      CmpiInstance const& indication) const
{
    callCMPI(_broker->bft->deliverIndication, _broker, context.toCMPI(), nameSpace.c_str(), indication.toCMPI());
}

} // namespace ZMV::CmpiCpp
