/*
 * Translates the stored redundancy set record into CIM properties, next to fixed names and a fixed
 * description. Each value is read through a getter of the record, and lists are first converted to
 * CMPI arrays.
 */
#include "ZMV_MemoryRedundancySet.h"

namespace ZMV {

void ZMV_MemoryRedundancySet::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    using Data = MemoryMRARedundancySetObject;
    // Handles getters that fill a list of strings. If getValue() returns no list, the property
    // isn't added to the instance.
    auto const addTextsIfKnown = [&](char const* name, int (Data::*getter)(std::vector<std::string>&) const) {
        if (auto const texts = getValue(_data, getter))
            instance.addProperty(name, makeStringArray(*texts));
    };
    addSameValue(instance, {"Caption", "ElementName"}, "Memory Redundancy Set");
    instance.addProperty("Description", "Memory Redundancy Set for Layered Memory Guard");
    addIfKnown(instance, "OperatingSpeed", _data, &Data::getOperatingSpeed);
    addIfKnown(instance, "AvailableMemory", _data, &Data::getAvailableMemory);
    addIfKnown(instance, "TotalMemory", _data, &Data::getTotalMemory);
    addTextsIfKnown("ConfigurationsAvailable", &Data::getConfigurationsAvailable);
    addIfKnown(instance, "TargetConfiguration", _data, &Data::getTargetConfiguration);
    addIfKnown(instance, "RedundancyStatus", _data, &Data::getRedundancyStatus);
    addIfKnown(instance, "CurrentConfiguration", _data, &Data::getCurrentConfiguration);
    // This getter can't go through addTextsIfKnown(), which accepts only getters for lists of
    // strings, so the same check is repeated here with a numeric array.
    if (auto const type = getValue(_data, &Data::getTypeOfSet))
        instance.addProperty("TypeOfSet", makeUint16Array(*type));
    addTextsIfKnown("OtherTypeOfSet", &Data::getOtherTypeOfSet);
    addIfKnown(instance, "OperatingVoltage", _data, &Data::getOperatingVoltage);
}

} // namespace ZMV
