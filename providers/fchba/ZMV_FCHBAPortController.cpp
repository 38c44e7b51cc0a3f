#include "ZMV_FCHBAPortController.h"

namespace ZMV {

void ZMV_FCHBAPortController::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t fibreChannel = 4;
    addSameValue(instance, {"Caption", "Description"}, "Fibre Channel Port Controller");
    instance.addProperty("ElementName", _adapter->record->getModelDescription());
    instance.addProperty("Name", _adapter->nodeWWN);
    addFixedEnabledState(instance);
    instance.addProperty("ControllerType", fibreChannel);
}

} // namespace ZMV
