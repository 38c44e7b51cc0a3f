#include "ZMV_SASStorageEnclosureProcessor.h"

namespace ZMV {

namespace {

// Returns the value for the fans in the property "OperationalStatus". This property contains the condition of the
// enclosure, followed by one vendor-specific value each for the fans, the power supplies and the temperature sensors.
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
    instance.addProperty("Dedicated", makeUint16Array({2})); // 2: other
    instance.addProperty("OtherDedicatedDescriptions", makeStringArray({"SDE"}));
    instance.addProperty("IdentifyingDescriptions", makeStringArray({"Other Vendor Specific Name"}));
    instance.addProperty("OtherIdentifyingInfo", makeStringArray({_box.vendorId + ":" + _box.serialNumber}));
}

} // namespace ZMV
