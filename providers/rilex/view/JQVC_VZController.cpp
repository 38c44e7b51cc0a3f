/*
 * Publishes the display name and the health of a controller from one copy of its data. Values that
 * can't be read don't prevent publication: the name gets shorter, and the health becomes unknown.
 */
#include "JQVC_VZController.h"

namespace ZMV {

namespace {

uint16_t getHealthState(RilexControllerData const& data)
{
    using enum controllerOperationalStatusEnum;
    switch (getValue(data, &RilexControllerData::getControllerOperationalStatus).value_or(unknown)) {
    case ok: return health::ok;
    case degraded: return health::degraded;
    case error: return health::majorFailure;
    default: return health::unknown;
    }
}

// Returns, for example, " : Embedded" or " : Slot 3". Returns an empty string if the place of the controller is
// unknown.
std::string describePlace(RilexControllerData const& data)
{
    // A missing slot number becomes -1 and is handled like any negative one, with an empty text,
    // because 0 already means embedded.
    auto const slot = getValue(data, &RilexControllerData::getPCISlotNumber).value_or(-1);
    return slot > 0 ? " : Slot " + std::to_string(slot) : slot == 0 ? " : Embedded" : "";
}

} // namespace

void JQVC_VZController::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const data = _controller.hardware.getVZData();
    // With model "X", slot 3 and view name "V", this gives "JQ X Controller : Slot 3 : V".
    instance.addProperty("ElementName", "JQ " + getValue(data, &RilexControllerData::getModel).value_or("") +
                                            " Controller" + describePlace(data) + " : " + makeViewName(_controller));
    instance.addProperty("HealthState", getHealthState(data));
}

} // namespace ZMV
