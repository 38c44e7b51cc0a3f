#include "ZMV_SASSCSIProtocolEndpoint.h"

namespace ZMV {

void ZMV_SASSCSIProtocolEndpoint::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("ElementName", getHbaName(_hba));
    addFixedEnabledState(instance);
    instance.addProperty("ProtocolIFType", uint16_t{0}); // 0: unknown
    instance.addProperty("ConnectionType", uint16_t{1}); // 1: other
    instance.addProperty("OtherConnectionType", "PCI");
    instance.addProperty("Role", uint16_t{4}); // 4: both initiator and target
}

} // namespace ZMV
