#include "ZMV_FCHBASCSIProtocolEndpoint.h"

namespace ZMV {

void ZMV_FCHBASCSIProtocolEndpoint::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t fibreChannel = 57, fibreChannelConnection = 2, initiator = 2;
    // This instance doesn't publish the state of the port. The state is only read for instances that publish it without
    // reading it themselves, such as ZMV_FCHBASCSIProtocolController.
    _port->adapter->updatePortsForClient(_logger);
    instance.addProperty("ElementName", "SCSI Protocol Endpoint");
    addFixedEnabledState(instance);
    instance.addProperty("ProtocolIFType", fibreChannel);
    instance.addProperty("ConnectionType", fibreChannelConnection);
    instance.addProperty("Role", initiator);
}

} // namespace ZMV
