#include "ZMV_FCHBASCSIProtocolEndpoint.h"

namespace ZMV {

void ZMV_FCHBASCSIProtocolEndpoint::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t hippi = 57; // no reason is known why this isn't 56, the number for Fibre Channel
    constexpr uint16_t fibreChannel = 2, initiator = 2;
    // Read the state of the port, although this instance doesn't publish it. Other instances, such as
    // ZMV_FCHBASCSIProtocolController, only publish the state that was last read.
    _port->adapter->updatePortsForClient(_logger);
    instance.addProperty("ElementName", "SCSI Protocol Endpoint");
    addFixedEnabledState(instance);
    instance.addProperty("ProtocolIFType", hippi);
    instance.addProperty("ConnectionType", fibreChannel);
    instance.addProperty("Role", initiator);
}

} // namespace ZMV
