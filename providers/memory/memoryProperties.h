// Short ways to publish what a record of the memory adapters tells.
#pragma once

#include "Properties.h"

namespace ZMV {

// A property that every instance has, in the type that CIM wants.
template <class Cim, class Value, class Data>
void addOr(Cim otherwise, CmpiCpp::CmpiInstance& instance, char const* name, std::type_identity_t<Data> const& data,
           int (Data::*getter)(Value&) const)
{
    auto const value = getValue(data, getter);
    instance.addProperty(name, value ? static_cast<Cim>(*value) : otherwise);
}

// "HealthState", "OperationalStatus" and "StatusDescriptions".
inline void addMemoryStatus(CmpiCpp::CmpiInstance& instance, std::optional<unsigned short> healthState,
                            std::optional<std::vector<unsigned short>> const& codes,
                            std::optional<std::vector<std::string>> const& texts)
{
    std::vector<std::string> const unknown = {"Memory module status: Unknown"};
    instance.addProperty("HealthState", healthState.value_or(0));
    instance.addProperty("OperationalStatus", makeUint16Array(codes.value_or(std::vector<uint16_t>{0})));
    instance.addProperty("StatusDescriptions", makeStringArray(texts.value_or(unknown)));
}

template <class Data>
void addMemoryStatus(CmpiCpp::CmpiInstance& instance, Data const& data)
{
    addMemoryStatus(instance, getValue(data, &Data::getHealthState), getValue(data, &Data::getOperationalStatus),
                    getValue(data, &Data::getStatusDescriptions));
}

// The same of the slot.
template <class Data>
void addSlotStatus(CmpiCpp::CmpiInstance& instance, Data const& data)
{
    addMemoryStatus(instance, getValue(data, &Data::getSlotHealthState),
                    getValue(data, &Data::getSlotOperationalStatus), getValue(data, &Data::getSlotStatusDescriptions));
}

} // namespace ZMV
