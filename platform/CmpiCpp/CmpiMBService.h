#pragma once

#include "CmpiValues.h"

class Logger;

namespace ZMV::CmpiCpp {

// Sends requests from a provider to the object manager ("MB" stands for management broker). The functions wait for the
// response, and throw CmpiStatus if the request fails. If "properties" is null, returned instances have all properties.
class CmpiMBService {
public:
    CmpiMBService(CmpiBroker const& broker, Logger const& logger);

    CmpiInstance getInstance(CmpiContext const& context, CmpiObjectPath const& path, char const** properties) const;
    CmpiEnumeration enumInstances(CmpiContext const& context, CmpiObjectPath const& path,
                                  char const** properties) const;
    CmpiObjectPath createInstance(CmpiContext const& context, CmpiObjectPath const& path,
                                  CmpiInstance const& instance) const;
    void deleteInstance(CmpiContext const& context, CmpiObjectPath const& path) const;
    CmpiData invokeMethod(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& method,
                          CmpiArgs const& in, CmpiArgs& out) const;
    void deliverIndication(CmpiContext const& context, CmpiName const& nameSpace, CmpiInstance const& indication) const;

private:
    CmpiBroker const _broker;
};

} // namespace ZMV::CmpiCpp
