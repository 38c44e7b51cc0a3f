/*
 * Publishes the processor of an enclosure together with the status of the parts that it monitors.
 * The health state is derived from the overall status alone, while the operational status also
 * lists the fans, the power supplies and the temperature sensors.
 */
#include "ZMV_VZStorageEnclosureProcessor.h"

namespace ZMV {

void ZMV_VZStorageEnclosureProcessor::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t other = 2;
    auto const enclosure = _enclosure->getRecord();
    // The overall status of the record counts only if isStatusKnown() confirms it. Otherwise both
    // HealthState and the first entry of OperationalStatus are based on unknown.
    auto const status = _enclosure->isStatusKnown() ? static_cast<operationalStatus>(enclosure.getOverallStatus())
                                                    : operationalStatus::unknown;
    instance.addProperty("NameFormat", "Other");
    instance.addProperty("ElementName", describeLocation(enclosure));
    instance.addProperty("IdentifyingDescriptions", makeStringArray({"Other Vendor Specific Name"}));
    // If pathsToPortStr() returns "1I" and the box number is 2, for example, this is "1I:2".
    instance.addProperty("OtherIdentifyingInfo", makeStringArray({pathsToPortStr(enclosure.getPaths()) + ':' +
                                                                  std::to_string(enclosure.getBoxNumber())}));
    instance.addProperty("HealthState", ZMVUtil::opstatusToHealthState(status));
    // The position tells which part an entry belongs to: overall, fans, power supplies,
    // temperature sensors. Keep this order.
    instance.addProperty(
        "OperationalStatus",
        makeUint16Array({static_cast<uint16_t>(status), static_cast<uint16_t>(enclosure.getFanStatus()),
                         static_cast<uint16_t>(enclosure.getPowerSupplyStatus()),
                         static_cast<uint16_t>(enclosure.getTempSensorStatus())}));
    addFixedEnabledState(instance);
    instance.addProperty("Dedicated", makeUint16Array({other}));
    instance.addProperty("OtherDedicatedDescriptions", makeStringArray({"SDE"}));
}

} // namespace ZMV
