#include "ZMV_ManagementController.h"

namespace ZMV {

void ZMV_ManagementController::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const status = _processor->readState().processor;
    instance.addProperty("Caption", _processor->label());
    instance.addProperty("Description", "JQ Management Processor Controller - " + _processor->product());
    instance.addProperty("ElementName", _processor->label());
    addFixedEnabledState(instance, static_cast<uint16_t>(_processor->enabled()));
    instance.addProperty("ProtocolSupported", uint16_t{20});
    addHealthAndOperationalStatus(instance,
                                  {status, "Management Processor Controller Status: " + opstatusToString(status)});
}

} // namespace ZMV
