// Functions that set CIM properties from the records of the memory adapters.
#pragma once

#include "Properties.h"

namespace ZMV {

// Converts a value of the record to the type of the CIM property, and adds the property. If the record doesn't have the
// value, adds the default value.
template <class Cim, class Value, class Data>
void addOrDefault(Cim defaultValue, CmpiCpp::CmpiInstance& instance, char const* name,
                  std::type_identity_t<Data> const& data, int (Data::*getter)(Value&) const)
{
    auto const value = getValue(data, getter);
    instance.addProperty(name, value ? static_cast<Cim>(*value) : defaultValue);
}

// Adds "HealthState", "OperationalStatus" and "StatusDescriptions". Values that are std::nullopt are published as
// unknown.
inline void addMemoryStatus(CmpiCpp::CmpiInstance& instance, std::optional<unsigned short> healthState,
                            std::optional<std::vector<unsigned short>> const& codes,
                            std::optional<std::vector<std::string>> const& texts)
{
    std::vector<std::string> const unknownStatusText = {"Memory module status: Unknown"};
    instance.addProperty("HealthState", healthState.value_or(0));
    instance.addProperty("OperationalStatus", makeUint16Array(codes.value_or(std::vector<uint16_t>{0})));
    instance.addProperty("StatusDescriptions", makeStringArray(texts.value_or(unknownStatusText)));
}

// Adds the status of a board, of a module or of the memory as a whole.
template <class Data>
void addMemoryStatus(CmpiCpp::CmpiInstance& instance, Data const& data)
{
    addMemoryStatus(instance, getValue(data, &Data::getHealthState), getValue(data, &Data::getOperationalStatus),
                    getValue(data, &Data::getStatusDescriptions));
}

// Adds the status of the slot or socket that the record describes. The board or module in it has a status of its own.
template <class Data>
void addSlotStatus(CmpiCpp::CmpiInstance& instance, Data const& data)
{
    addMemoryStatus(instance, getValue(data, &Data::getSlotHealthState),
                    getValue(data, &Data::getSlotOperationalStatus), getValue(data, &Data::getSlotStatusDescriptions));
}

} // namespace ZMV
