#include "ZMV_FCHBASCSIProtocolEndpoint.h"

namespace ZMV {

void ZMV_FCHBASCSIProtocolEndpoint::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t fibreChannel = 57, fibreChannelConnection = 2, initiator = 2;
    // This instance doesn't publish the state of the port. The state is updated here for other instances, such as
    // ZMV_FCHBASCSIProtocolController, because they only publish the state that was last read.
    _port->adapter->updatePortsForClient(_logger);
    instance.addProperty("ElementName", "SCSI Protocol Endpoint");
    addFixedEnabledState(instance);
    instance.addProperty("ProtocolIFType", fibreChannel);
    instance.addProperty("ConnectionType", fibreChannelConnection);
    instance.addProperty("Role", initiator);
}

} // namespace ZMV
