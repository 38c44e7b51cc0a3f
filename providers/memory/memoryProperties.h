// Functions that add properties to the CIM instances of the memory. The values come from the records of MemoryMRA.
#pragma once

#include "Properties.h"

namespace ZMV {

// Reads a value from the record `data`, and adds it as a property of the type `Cim`. If the record doesn't contain the
// value, the property has the default value.
template <class Cim, class Value, class Data>
void addValueOrDefault(Cim defaultValue, CmpiCpp::CmpiInstance& instance, char const* name,
                       std::type_identity_t<Data> const& data, int (Data::*getter)(Value&) const)
{
    auto const value = getValue(data, getter);
    instance.addProperty(name, value ? static_cast<Cim>(*value) : defaultValue);
}

// Adds the properties "HealthState", "OperationalStatus" and "StatusDescriptions" with the values `healthState`,
// `codes` and `texts`. A value that is std::nullopt is published as "unknown".
inline void addMemoryStatus(CmpiCpp::CmpiInstance& instance, std::optional<unsigned short> healthState,
                            std::optional<std::vector<unsigned short>> const& codes,
                            std::optional<std::vector<std::string>> const& texts)
{
    std::vector<std::string> const unknownStatusText = {"Memory module status: Unknown"};
    instance.addProperty("HealthState", healthState.value_or(0));
    instance.addProperty("OperationalStatus", makeUint16Array(codes.value_or(std::vector<uint16_t>{0})));
    instance.addProperty("StatusDescriptions", makeStringArray(texts.value_or(unknownStatusText)));
}

// Adds the status of a memory board, of a memory module or of the complete memory.
template <class Data>
void addMemoryStatus(CmpiCpp::CmpiInstance& instance, Data const& data)
{
    addMemoryStatus(instance, getValue(data, &Data::getHealthState), getValue(data, &Data::getOperationalStatus),
                    getValue(data, &Data::getStatusDescriptions));
}

// Adds the status of a slot or socket. This is independent of the status of the board or module in the slot or socket.
template <class Data>
void addSlotStatus(CmpiCpp::CmpiInstance& instance, Data const& data)
{
    addMemoryStatus(instance, getValue(data, &Data::getSlotHealthState),
                    getValue(data, &Data::getSlotOperationalStatus), getValue(data, &Data::getSlotStatusDescriptions));
}

} // namespace ZMV
