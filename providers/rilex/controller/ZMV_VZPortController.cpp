/*
 * Publishes a controller's port controller, whose type is given as text because ControllerType is
 * fixed to other.
 */
#include "ZMV_VZPortController.h"

namespace ZMV {

namespace {

char const* getControllerTypeName(controllerTypeEnum type)
{
    switch (type) {
    case controllerTypeEnum::parallelSCSI: return "SCSI";
    case controllerTypeEnum::SAS:
    case controllerTypeEnum::SATA: return "SAS/SATA";
    default: return "Unknown";
    }
}

} // namespace

void ZMV_VZPortController::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t other = 1;
    instance.addProperty("ElementName", _controller.getName());
    addHealthAndOperationalStatus(instance, _controller.getStatus("Port controller"));
    addFixedEnabledState(instance);
    instance.addProperty("ControllerType", other);
    // If the type cannot be read, the property is left out; a type that is read but not listed
    // above gives "Unknown".
    if (auto const type = getValue(_controller.getData(), &RilexControllerData::getControllerType))
        instance.addProperty("OtherControllerType", getControllerTypeName(*type));
}

} // namespace ZMV
