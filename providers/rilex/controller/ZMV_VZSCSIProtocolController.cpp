/*
 * Publishes the protocol controller of an array system with a constant status and unit limit.
 */
#include "ZMV_VZSCSIProtocolController.h"

namespace ZMV {

void ZMV_VZSCSIProtocolController::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("ElementName", _controller.getNameAssumingExternal());
    // The braces make the number a uint32_t rather than an int.
    instance.addProperty("MaxUnitsControlled", uint32_t{32});
    addHealthAndOperationalStatus(instance, {operationalStatus::ok, "Array protocol controller is operating properly"});
    addFixedEnabledState(instance);
}

} // namespace ZMV
