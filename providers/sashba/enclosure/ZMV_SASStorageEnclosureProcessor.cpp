#include "ZMV_SASStorageEnclosureProcessor.h"

namespace ZMV {

namespace {

// The property "OperationalStatus" contains the condition of the enclosure, followed by three vendor-specific values
// for its fans, its power supplies and its temperature sensors. Each toVendorSpecificStatus function returns one of
// the vendor-specific values.
uint16_t toVendorSpecificStatus(SasFanStatus status)
{
    switch (status) {
    case SasFanStatus::ok: return 0x8001;
    case SasFanStatus::degraded: return 0x8002;
    case SasFanStatus::failed: return 0x8003;
    default: return 0x8000;
    }
}

uint16_t toVendorSpecificStatus(SasPowerStatus status)
{
    switch (status) {
    case SasPowerStatus::notRedundant: return 0x8005;
    case SasPowerStatus::redundant: return 0x8006;
    case SasPowerStatus::degraded: return 0x8007;
    default: return 0x8004;
    }
}

uint16_t toVendorSpecificStatus(SasTempSensorStatus status)
{
    switch (status) {
    case SasTempSensorStatus::ok: return 0x8009;
    case SasTempSensorStatus::warning: return 0x800A;
    case SasTempSensorStatus::critical: return 0x800B;
    default: return 0x8008;
    }
}

} // namespace

void ZMV_SASStorageEnclosureProcessor::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("ElementName", _box.locationText);
    instance.addProperty(
        "OperationalStatus",
        makeUint16Array({static_cast<uint16_t>(toOperationalStatus(_box.boxCondition)),
                         toVendorSpecificStatus(_box.fanStatus), toVendorSpecificStatus(_box.powerStatus),
                         toVendorSpecificStatus(_box.tempSensorStatus)}));
    addFixedEnabledState(instance);
    instance.addProperty("NameFormat", "other");
    instance.addProperty("Dedicated", makeUint16Array({2})); // other
    instance.addProperty("OtherDedicatedDescriptions", makeStringArray({"SDE"}));
    instance.addProperty("IdentifyingDescriptions", makeStringArray({"Other Vendor Specific Name"}));
    instance.addProperty("OtherIdentifyingInfo", makeStringArray({_box.vendorId + ":" + _box.serialNumber}));
}

} // namespace ZMV
