// Short ways to say what instances are made of.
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

// With its keys as its first properties.
inline CmpiCpp::CmpiInstance makeInstance(CmpiCpp::CmpiObjectPath const& path)
{
    auto instance = CmpiCpp::makeCmpiInstance(ZMVUtil::broker(), path);
    for (unsigned int i = 0; i < path.getKeyCount(); ++i) {
        auto const [name, value] = path.getKeyAt(i);
        instance.addProperty(name, value);
    }
    return instance;
}

// "VRT:ZMV_Thing:1"
inline std::string makeNumberedId(std::string const& className, long number)
{
    return "VRT:" + className + ":" + std::to_string(number);
}

// The same value under several names.
inline void addSameValue(CmpiCpp::CmpiInstance& instance, std::initializer_list<char const*> names,
                         CmpiCpp::CmpiValue const& value)
{
    for (auto const* name : names)
        instance.addProperty(name, value);
}

// What kind of software something is, as CIM counts them, and the same in words.
enum class SoftwareKind : uint16_t { driver = 2, firmware = 10, bios = 11 };
inline void addSoftwareKind(CmpiCpp::CmpiInstance& instance, SoftwareKind kind, std::string const& description)
{
    instance.addProperty("Classifications", makeUint16Array({static_cast<uint16_t>(kind)}));
    instance.addProperty("ClassificationDescriptions", makeStringArray({description}));
}

// What programs that look for updates know a piece of software by.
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

template <class Value, class Record>
void addIfKnown(CmpiCpp::CmpiInstance& instance, char const* name, std::type_identity_t<Record> const& record,
                int (Record::*getter)(Value&) const)
{
    addIfKnown(instance, name, getValue(record, getter));
}

// The same in the type that CIM wants.
template <class Cim, class Value, class Record>
void addIfKnownAs(CmpiCpp::CmpiInstance& instance, char const* name, std::type_identity_t<Record> const& record,
                  int (Record::*getter)(Value&) const)
{
    if (auto const value = getValue(record, getter))
        instance.addProperty(name, static_cast<Cim>(*value));
}

// A status with the words that explain it.
struct ElementStatus {
    operationalStatus status;
    std::string text;
};

// Statuses as two properties, numbers and texts.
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

// "OperationalStatus" and "StatusDescriptions": the element's own status first.
inline void addOperationalStatus(CmpiCpp::CmpiInstance& instance, std::vector<ElementStatus> const& statuses)
{
    addStatuses(instance, "OperationalStatus", "StatusDescriptions", statuses);
}

// "GroupOperationalStatus" and "GroupStatusDescriptions" of a collection: the status that is posted first.
inline void addGroupStatus(CmpiCpp::CmpiInstance& instance, std::vector<ElementStatus> const& statuses)
{
    addStatuses(instance, "GroupOperationalStatus", "GroupStatusDescriptions", statuses);
}

// "HealthState", "OperationalStatus" and "StatusDescriptions"; the health follows from the status unless it is given.
inline void addHealthAndOperationalStatus(CmpiCpp::CmpiInstance& instance, uint16_t healthState,
                                          std::vector<ElementStatus> const& statuses)
{
    instance.addProperty("HealthState", healthState);
    addOperationalStatus(instance, statuses);
}
inline void addHealthAndOperationalStatus(CmpiCpp::CmpiInstance& instance, ElementStatus const& status)
{
    addHealthAndOperationalStatus(instance, ZMVUtil::opstatusToHealthState(status.status), {status});
}

// "HealthState" and "Status", as they follow from the operational status.
inline void addHealthAndStatus(CmpiCpp::CmpiInstance& instance, operationalStatus status)
{
    instance.addProperty("HealthState", ZMVUtil::opstatusToHealthState(status));
    instance.addProperty("Status", opstatusToString(status));
}

// "HealthState", "Status", "OperationalStatus" and "StatusDescriptions".
inline void addAllStatusProperties(CmpiCpp::CmpiInstance& instance, ElementStatus const& status)
{
    addHealthAndStatus(instance, status.status);
    addOperationalStatus(instance, {status});
}

// "EnabledState", "RequestedState" and "EnabledDefault" of what clients can't switch. 5: not applicable, 2: enabled.
inline void addFixedEnabledState(CmpiCpp::CmpiInstance& instance, uint16_t enabledState = 5)
{
    instance.addProperty("EnabledState", enabledState);
    instance.addProperty("RequestedState", uint16_t{12}); // not applicable
    instance.addProperty("EnabledDefault", uint16_t{2});  // enabled
}

// A time of 0: it has not changed yet.
inline void addTimeOfLastStateChange(CmpiCpp::CmpiInstance& instance, time_t time)
{
    auto const broker = ZMVUtil::broker();
    instance.addProperty("TimeOfLastStateChange",
                         time ? CmpiCpp::makeCmpiDateTime(broker, time) : CmpiCpp::makeCmpiDateTime(broker, 0, true));
}

// "VersionString", and the numbers of its parts when it is a well-formed version.
inline void addVersion(CmpiCpp::CmpiInstance& instance, std::string const& version,
                       std::initializer_list<char const*> parts = {"MajorVersion", "MinorVersion"})
{
    instance.addProperty("VersionString", version);
    if (!ZMVUtil::validateVersion(version))
        return;
    for (int part = 0; auto const* name : parts) {
        unsigned short number = 0;
        if (ZMVUtil::stringVersionGetPart(version, number, part++))
            instance.addProperty(name, number);
    }
}

} // namespace ZMV
