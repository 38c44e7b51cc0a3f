#include "ZMV_SASPortController.h"

namespace ZMV {

void ZMV_SASPortController::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("ElementName", getHbaName(_hba));
    addFixedEnabledState(instance);
    instance.addProperty("ControllerType", uint16_t{1}); // 1: other
    instance.addProperty("OtherControllerType", "SAS/SATA");
}

} // namespace ZMV
