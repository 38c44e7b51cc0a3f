/*
 * Describes the firmware of an adapter. FcIdentity adds the common properties first, then the
 * model, serial number and firmware version follow.
 */
#include "ZMV_FCHBAFirmwareIdentityFW.h"

namespace ZMV {

void ZMV_FCHBAFirmwareIdentityFW::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    FcIdentity::addProperties(instance);
    auto const& record = *_adapter->record;
    instance.addProperty("Description", "FC HBA Firmware details for " + record.getModel());
    instance.addProperty("SerialNumber", _adapter->serialNumber);
    instance.addProperty("VersionString", record.getFWVersion());
}

} // namespace ZMV
