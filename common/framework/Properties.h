// Functions that add properties to CIM instances, and functions that create values for these properties.
#pragma once

#include "CmpiValues.h"
#include "Records.h"
#include "ZMVUtil.h"

#include <ctime>
#include <initializer_list>
#include <optional>
#include <string>
#include <type_traits>
#include <vector>

namespace ZMV {

inline CmpiCpp::CmpiArray makeStringArray(std::vector<std::string> const& texts)
{
    auto array = CmpiCpp::makeCmpiArray(ZMVUtil::broker(), static_cast<int>(texts.size()), CMPI_string);
    for (unsigned int i = 0; i < texts.size(); ++i)
        array.setElementAt(i, texts[i]);
    return array;
}

inline CmpiCpp::CmpiArray makeUint16Array(std::vector<uint16_t> const& numbers)
{
    auto array = CmpiCpp::makeCmpiArray(ZMVUtil::broker(), static_cast<int>(numbers.size()), CMPI_uint16);
    for (unsigned int i = 0; i < numbers.size(); ++i)
        array.setElementAt(i, numbers[i]);
    return array;
}

// Creates an instance whose only properties are the keys of the path.
inline CmpiCpp::CmpiInstance makeInstance(CmpiCpp::CmpiObjectPath const& path)
{
    auto instance = CmpiCpp::makeCmpiInstance(ZMVUtil::broker(), path);
    for (unsigned int i = 0; i < path.getKeyCount(); ++i) {
        auto const [name, value] = path.getKeyAt(i);
        instance.addProperty(name, value);
    }
    return instance;
}

// Returns the ID of the instance with this number, for example "VRT:ZMV_Fan:1".
inline std::string makeNumberedId(std::string const& className, long number)
{
    return "VRT:" + className + ":" + std::to_string(number);
}

// Adds several properties that have the same value.
inline void addSameValue(CmpiCpp::CmpiInstance& instance, std::initializer_list<char const*> names,
                         CmpiCpp::CmpiValue const& value)
{
    for (auto const* name : names)
        instance.addProperty(name, value);
}

// Values of the property "Classifications".
enum class SoftwareKind : uint16_t { driver = 2, firmware = 10, bios = 11 };
inline void addSoftwareKind(CmpiCpp::CmpiInstance& instance, SoftwareKind kind, std::string const& description)
{
    instance.addProperty("Classifications", makeUint16Array({static_cast<uint16_t>(kind)}));
    instance.addProperty("ClassificationDescriptions", makeStringArray({description}));
}

// Adds the properties that update programs use to identify the software.
inline void addSoftwareIdentity(CmpiCpp::CmpiInstance& instance, std::string const& family, std::string const& category)
{
    instance.addProperty("IdentityInfoValue", makeStringArray({"VRT:" + family, category}));
    instance.addProperty("IdentityInfoType", makeStringArray({"CIM:SoftwareFamily", "VRT:SoftwareCategory"}));
}

template <class Value>
void addIfKnown(CmpiCpp::CmpiInstance& instance, char const* name, std::optional<Value> const& value)
{
    if (value)
        instance.addProperty(name, *value);
}

// Adds a property with a value from an adapter's record. Does nothing if the getter of the record reports that the
// value is unknown.
template <class Value, class Record>
void addIfKnown(CmpiCpp::CmpiInstance& instance, char const* name, std::type_identity_t<Record> const& record,
                int (Record::*getter)(Value&) const)
{
    addIfKnown(instance, name, getValue(record, getter));
}

// Like addIfKnown(), but also converts the value to the type CimType.
template <class CimType, class Value, class Record>
void addIfKnownAs(CmpiCpp::CmpiInstance& instance, char const* name, std::type_identity_t<Record> const& record,
                  int (Record::*getter)(Value&) const)
{
    if (auto const value = getValue(record, getter))
        instance.addProperty(name, static_cast<CimType>(*value));
}

// An operational status, and a text that describes it to users.
struct ElementStatus {
    operationalStatus status;
    std::string text;
};

// Adds two array properties. The property numbersName contains the CIM codes of the statuses, and textsName contains
// the texts that describe them.
inline void addStatuses(CmpiCpp::CmpiInstance& instance, char const* numbersName, char const* textsName,
                        std::vector<ElementStatus> const& statuses)
{
    std::vector<uint16_t> numbers;
    std::vector<std::string> texts;
    for (auto const& [status, text] : statuses) {
        numbers.push_back(static_cast<uint16_t>(status));
        texts.push_back(text);
    }
    instance.addProperty(numbersName, makeUint16Array(numbers));
    instance.addProperty(textsName, makeStringArray(texts));
}

// Adds "OperationalStatus" and "StatusDescriptions". The first status is the general status of the element. Further
// statuses add details.
inline void addOperationalStatus(CmpiCpp::CmpiInstance& instance, std::vector<ElementStatus> const& statuses)
{
    addStatuses(instance, "OperationalStatus", "StatusDescriptions", statuses);
}

// Adds "GroupOperationalStatus" and "GroupStatusDescriptions" to a collection. ZMVUtil::postStatus() sends the first
// status to the base server provider.
inline void addGroupStatus(CmpiCpp::CmpiInstance& instance, std::vector<ElementStatus> const& statuses)
{
    addStatuses(instance, "GroupOperationalStatus", "GroupStatusDescriptions", statuses);
}

// Adds "HealthState", "OperationalStatus" and "StatusDescriptions".
inline void addHealthAndOperationalStatus(CmpiCpp::CmpiInstance& instance, uint16_t healthState,
                                          std::vector<ElementStatus> const& statuses)
{
    instance.addProperty("HealthState", healthState);
    addOperationalStatus(instance, statuses);
}
// Adds "HealthState", "OperationalStatus" and "StatusDescriptions". Calculates the health state from the status.
inline void addHealthAndOperationalStatus(CmpiCpp::CmpiInstance& instance, ElementStatus const& status)
{
    addHealthAndOperationalStatus(instance, ZMVUtil::opstatusToHealthState(status.status), {status});
}

// Adds "HealthState" and "Status", which are calculated from the operational status.
inline void addHealthAndStatus(CmpiCpp::CmpiInstance& instance, operationalStatus status)
{
    instance.addProperty("HealthState", ZMVUtil::opstatusToHealthState(status));
    instance.addProperty("Status", opstatusToString(status));
}

// Adds "HealthState", "Status", "OperationalStatus" and "StatusDescriptions".
inline void addAllStatusProperties(CmpiCpp::CmpiInstance& instance, ElementStatus const& status)
{
    addHealthAndStatus(instance, status.status);
    addOperationalStatus(instance, {status});
}

// Adds "EnabledState", "RequestedState" and "EnabledDefault" for an element that clients can't enable or disable.
// enabledState must be 5 (not applicable) or 2 (enabled).
inline void addFixedEnabledState(CmpiCpp::CmpiInstance& instance, uint16_t enabledState = 5)
{
    instance.addProperty("EnabledState", enabledState);
    instance.addProperty("RequestedState", uint16_t{12}); // not applicable
    instance.addProperty("EnabledDefault", uint16_t{2});  // enabled
}

// Adds "TimeOfLastStateChange". A time of 0 means that the state hasn't changed yet. In this case, the value of the
// property is an interval of 0 instead of a date.
inline void addTimeOfLastStateChange(CmpiCpp::CmpiInstance& instance, time_t time)
{
    auto const broker = ZMVUtil::broker();
    instance.addProperty("TimeOfLastStateChange",
                         time ? CmpiCpp::makeCmpiDateTime(broker, time) : CmpiCpp::makeCmpiDateTime(broker, 0, true));
}

// Adds "VersionString", and a property with a number for each part of the version. partNames are the names of these
// number properties. Adds only "VersionString" if the version is invalid.
inline void addVersion(CmpiCpp::CmpiInstance& instance, std::string const& version,
                       std::initializer_list<char const*> partNames = {"MajorVersion", "MinorVersion"})
{
    instance.addProperty("VersionString", version);
    if (!ZMVUtil::validateVersion(version))
        return;
    for (int part = 0; auto const* name : partNames) {
        unsigned short number = 0;
        if (ZMVUtil::stringVersionGetPart(version, number, part++))
            instance.addProperty(name, number);
    }
}

} // namespace ZMV
