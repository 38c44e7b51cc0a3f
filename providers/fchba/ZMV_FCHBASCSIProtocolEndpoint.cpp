#include "ZMV_FCHBASCSIProtocolEndpoint.h"

namespace ZMV {

void ZMV_FCHBASCSIProtocolEndpoint::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t fibreChannel = 57, fibreChannelConnection = 2, initiator = 2;
    // All properties of this instance are constant. The update is only useful for the instances that publish the state
    // of the port without reading it, such as ZMV_FCHBASCSIProtocolController.
    _port->adapter->updatePortsForClient(_logger);
    instance.addProperty("ElementName", "SCSI Protocol Endpoint");
    addFixedEnabledState(instance);
    instance.addProperty("ProtocolIFType", fibreChannel);
    instance.addProperty("ConnectionType", fibreChannelConnection);
    instance.addProperty("Role", initiator);
}

} // namespace ZMV
