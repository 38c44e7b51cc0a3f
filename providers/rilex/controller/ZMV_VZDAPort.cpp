/*
 * Publishes the state of an array port, taking its type from the PCI slot number and its health
 * from the controller status.
 */
#include "ZMV_VZDAPort.h"

namespace ZMV {

namespace {

ElementStatus getPortStatus(RilexControllerData const& data)
{
    // A status that cannot be read ends in the default case.
    switch (getValue(data, &RilexControllerData::getControllerStatus).value_or(controllerStatusEnum::unknown)) {
    case controllerStatusEnum::ok: return {operationalStatus::ok, "Array port is operating properly"};
    case controllerStatusEnum::error: return {operationalStatus::error, "Array port Failed"};
    default: return {operationalStatus::unknown, "Array port Unknown"};
    }
}

} // namespace

void ZMV_VZDAPort::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t other = 1, pci = 81, pciSlot = 82, frontEndOnly = 2;
    // An unknown slot number becomes -1, so slot 3 gives pciSlot, slot 0 gives pci and a missing
    // value gives other.
    auto const slot = getValue(_controller.getData(), &RilexControllerData::getPCISlotNumber).value_or(-1);
    instance.addProperty("ElementName", _controller.getNameAssumingExternal());
    instance.addProperty("PortType", slot > 0 ? pciSlot : slot == 0 ? pci : other);
    addHealthAndOperationalStatus(instance, getPortStatus(_controller.getData()));
    addFixedEnabledState(instance);
    instance.addProperty("UsageRestriction", frontEndOnly);
}

} // namespace ZMV
