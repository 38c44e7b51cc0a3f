// Short ways to say what instances are made of.
#pragma once

#include "CmpiValues.h"
#include "ZMVUtil.h"

#include <initializer_list>
#include <optional>
#include <string>
#include <vector>

namespace ZMV {

inline CmpiCpp::CmpiArray textArray(std::vector<std::string> const& texts)
{
    auto array = CmpiCpp::makeCmpiArray(ZMVUtil::broker(), static_cast<int>(texts.size()), CMPI_string);
    for (unsigned int i = 0; i < texts.size(); ++i)
        array.setElementAt(i, texts[i]);
    return array;
}

inline CmpiCpp::CmpiArray numberArray(std::vector<uint16_t> const& numbers)
{
    auto array = CmpiCpp::makeCmpiArray(ZMVUtil::broker(), static_cast<int>(numbers.size()), CMPI_uint16);
    for (unsigned int i = 0; i < numbers.size(); ++i)
        array.setElementAt(i, numbers[i]);
    return array;
}

// The same text under several names.
inline void addEach(CmpiCpp::CmpiInstance& instance, std::initializer_list<char const*> names, std::string const& text)
{
    for (auto const* name : names)
        instance.addProperty(name, text);
}

// What a getter of an adapter's record answers, when it has a value.
template <class Value, class Record>
std::optional<Value> valueOf(Record const& record, int (Record::*getter)(Value&) const)
{
    Value value = {};
    return (record.*getter)(value) == 0 ? std::optional(value) : std::nullopt;
}

// The same for an enumeration, as its number.
template <class Value, class Record>
std::optional<int> codeOf(Record const& record, int (Record::*getter)(Value&) const)
{
    auto const value = valueOf(record, getter);
    return value ? std::optional(static_cast<int>(*value)) : std::nullopt;
}

template <class Value>
void addIfKnown(CmpiCpp::CmpiInstance& instance, char const* name, std::optional<Value> const& value)
{
    if (value)
        instance.addProperty(name, *value);
}

template <class Value, class Record>
void addIfKnown(CmpiCpp::CmpiInstance& instance, char const* name, Record const& record,
                int (Record::*getter)(Value&) const)
{
    addIfKnown(instance, name, valueOf(record, getter));
}

// How a status is published.
struct StatusPresentation {
    uint16_t operationalStatus;
    std::string text;
    uint16_t healthState;
    char const* status;
};

inline StatusPresentation okStatus(std::string const& text)
{
    return {2, text, 5, "OK"};
}

inline void addHealth(CmpiCpp::CmpiInstance& instance, StatusPresentation const& presentation)
{
    instance.addProperty("HealthState", presentation.healthState);
    instance.addProperty("Status", presentation.status);
}

inline void addOperationalStatus(CmpiCpp::CmpiInstance& instance, StatusPresentation const& presentation)
{
    instance.addProperty("OperationalStatus", numberArray({presentation.operationalStatus}));
    instance.addProperty("StatusDescriptions", textArray({presentation.text}));
}

inline void addStatus(CmpiCpp::CmpiInstance& instance, StatusPresentation const& presentation)
{
    addHealth(instance, presentation);
    addOperationalStatus(instance, presentation);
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
