#include "ZMV_SASSCSIProtocolController.h"

namespace ZMV {

void ZMV_SASSCSIProtocolController::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("ElementName", getHbaName(_hba));
    addOperationalStatusOnly(instance, toOperationalStatus(_hba.controllerStatus));
    addFixedEnabledState(instance);
    instance.addProperty("MaxUnitsControlled", uint32_t{2});
}

} // namespace ZMV
