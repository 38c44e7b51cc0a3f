/*
 * Fills in the CIM properties of the management processor in its role as a device. The processor
 * state is read once at each call, so that the health, the operational status and the status text
 * all describe the same reading.
 */
#include "ZMV_ManagementController.h"

namespace ZMV {

void ZMV_ManagementController::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const status = _processor->readState().processorStatus;
    instance.addProperty("Caption", _processor->getLabel());
    instance.addProperty("Description", "JQ Management Processor Controller - " + _processor->getProductName());
    instance.addProperty("ElementName", _processor->getLabel());
    addFixedEnabledState(instance, static_cast<uint16_t>(_processor->getEnabledState()));
    instance.addProperty("ProtocolSupported", uint16_t{20});
    addHealthAndOperationalStatus(instance,
                                  {status, "Management Processor Controller Status: " + opstatusToString(status)});
}

} // namespace ZMV
