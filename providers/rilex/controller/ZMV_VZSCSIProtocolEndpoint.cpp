#include "ZMV_VZSCSIProtocolEndpoint.h"

namespace ZMV {

void ZMV_VZSCSIProtocolEndpoint::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t other = 1;
    instance.addProperty("ElementName", _controller.name());
    instance.addProperty("ConnectionType", other);
    instance.addProperty("OtherConnectionType", "PCI");
    addSCSIEndpoint(instance, SCSIRole::target);
}

} // namespace ZMV
