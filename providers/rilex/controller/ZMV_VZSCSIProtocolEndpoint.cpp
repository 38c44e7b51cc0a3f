/*
 * Describes the target endpoint of an array system.
 */
#include "ZMV_VZSCSIProtocolEndpoint.h"

namespace ZMV {

void ZMV_VZSCSIProtocolEndpoint::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t other = 1;
    instance.addProperty("ElementName", _controller.getName());
    // The value other refers the reader to OtherConnectionType, which names the real connection.
    instance.addProperty("ConnectionType", other);
    instance.addProperty("OtherConnectionType", "PCI");
    addSCSIEndpointProperties(instance, SCSIRole::target);
}

} // namespace ZMV
