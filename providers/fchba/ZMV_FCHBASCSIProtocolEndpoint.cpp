#include "ZMV_FCHBASCSIProtocolEndpoint.h"

namespace ZMV {

void ZMV_FCHBASCSIProtocolEndpoint::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t fibreChannel = 57, fibreChannelConnection = 2, initiator = 2;
    // The properties below don't depend on the state of the ports. The state is updated for other instances, such as
    // ZMV_FCHBASCSIProtocolController, which publish the state that was last read.
    _port->adapter->updatePortsForClient(_logger);
    instance.addProperty("ElementName", "SCSI Protocol Endpoint");
    addFixedEnabledState(instance);
    instance.addProperty("ProtocolIFType", fibreChannel);
    instance.addProperty("ConnectionType", fibreChannelConnection);
    instance.addProperty("Role", initiator);
}

} // namespace ZMV
