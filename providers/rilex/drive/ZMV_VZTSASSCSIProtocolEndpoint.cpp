#include "ZMV_VZTSASSCSIProtocolEndpoint.h"

namespace ZMV {

void ZMV_VZTSASSCSIProtocolEndpoint::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    addSameValue(instance, {"ElementName", "Caption"}, "Protocol Endpoint for " + std::to_string(_path.index));
    addSCSIEndpointProperties(instance, SCSIRole::target);
    instance.addProperty("Path", static_cast<uint16_t>(_path.getStatus()));
}

} // namespace ZMV
