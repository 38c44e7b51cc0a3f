/*
 * Describes the option ROM of an adapter, by adding its own properties to those that FcIdentity
 * sets for all software of the adapter.
 */
#include "ZMV_FCHBAFirmwareIdentityBIOS.h"

namespace ZMV {

void ZMV_FCHBAFirmwareIdentityBIOS::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    FcIdentity::addProperties(instance);
    auto const& record = *_adapter->record;
    instance.addProperty("Description", "FC HBA Option ROM detail for " + record.getModelDescription());
    instance.addProperty("SerialNumber", _adapter->serialNumber);
    // An option ROM version that is empty is left out, so the instance then gets no version from
    // this call.
    if (auto const version = record.getOptionROMVersion(); !version.empty())
        addVersion(instance, version);
    instance.addProperty("TargetTypes", makeStringArray({"HBA BIOS UNKNOWN"}));
    instance.addProperty("RevisionNumber", uint16_t{0});
}

} // namespace ZMV
