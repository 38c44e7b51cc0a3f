/*
 * Describes a memory module from its record. Missing values are handled in three ways: some
 * properties get a default number, the texts become "unavailable", and others are left out.
 */
#include "ZMV_MemoryModule.h"

#include "memoryProperties.h"

namespace ZMV {

void ZMV_MemoryModule::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    using Data = MemoryMRAMemModuleSlotObject;
    // Serves the getters that write into a string and return an int. If no text can be read, the
    // property is still published.
    auto const addTextOrUnavailable = [&](char const* name, int (Data::*getter)(std::string&) const) {
        instance.addProperty(name, getValue(_data, getter).value_or("unavailable"));
    };
    addSameValue(instance, {"Name", "Caption", "Description", "ElementName"}, getDisplayName());
    instance.addProperty("FormFactor", uint16_t{8}); // 8: DIMM
    // Publish the speed in MHz as "MaxMemorySpeed" and set "Speed" to 0. If the adapter returns no speed in MHz,
    // publish the speed in nanoseconds as "Speed" and set "MaxMemorySpeed" to 0.
    auto const megahertz = getValue(_data, &Data::getMaxMemSpeed);
    instance.addProperty("MaxMemorySpeed", uint32_t{megahertz.value_or(0)});
    instance.addProperty("IsSpeedInMhz", megahertz.has_value());
    // The speed in nanoseconds is used only without a speed in MHz. If the adapter returns 2933
    // MHz, "MaxMemorySpeed" is 2933, "IsSpeedInMhz" is true and "Speed" is 0, even if a speed in
    // nanoseconds is available.
    instance.addProperty("Speed", uint32_t{megahertz ? 0 : getValue(_data, &Data::getSpeed).value_or(0)});
    addIfKnown(instance, "Type", _data, &Data::getType);
    addValueOrDefault<uint32_t>(0, instance, "MinimumVoltage", _data, &Data::getMinVoltage);
    addValueOrDefault<uint16_t>(0, instance, "Ranks", _data, &Data::getRank);
    addIfKnown(instance, "Technology", _data, &Data::getTechnology);
    addTextOrUnavailable("BankLabel", &Data::getBankLabel);
    instance.addProperty("Model", "unavailable");
    addTextOrUnavailable("SerialNumber", &Data::getSerialNumber);
    addTextOrUnavailable("PartNumber", &Data::getPartNumber);
    addTextOrUnavailable("Manufacturer", &Data::getManufacturer);
    addIfKnown(instance, "InterleavePosition", _data, &Data::getInterleavePosition);
    addIfKnown(instance, "PositionInRow", _data, &Data::getPositionInRow);
    instance.addProperty("SKU", "unavailable");
    // The shift by 20 bits converts mebibytes to bytes: 1024 becomes 1073741824. An unknown
    // capacity is published as 0.
    instance.addProperty("Capacity", uint64_t{getValue(_data, &Data::getCapacity).value_or(0) << 20});
    addValueOrDefault<uint16_t>(0, instance, "DataWidth", _data, &Data::getDataWidth);
    addValueOrDefault<uint16_t>(0, instance, "TotalWidth", _data, &Data::getTotalWidth);
    addValueOrDefault<uint16_t>(0, instance, "RemovalConditions", _data, &Data::getRemovalConditions);
    // There is no default for these bytes: without them, the property is missing.
    if (auto const spd = getValue(_data, &Data::getSpd))
        instance.addProperty("Spd", ZMVUtil::stringToUint8Array({spd->begin(), spd->end()}));
    addValueOrDefault<uint16_t>(0, instance, "MemoryType", _data, &Data::getMemoryType);
    addMemoryStatus(instance, _data);
}

} // namespace ZMV
