#include "ZMV_FCHBASCSIProtocolController.h"

namespace ZMV {

void ZMV_FCHBASCSIProtocolController::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("ElementName", _port->adapter->record->getModelDescription());
    addFixedEnabledState(instance);
    instance.addProperty("MaxUnitsControlled", uint32_t{255});
    instance.addProperty("OperationalStatus", makeUint16Array({static_cast<uint16_t>(_port->getStatus().status)}));
}

} // namespace ZMV
