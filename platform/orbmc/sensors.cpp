#include "controller.h"

#include <DerivedData.h>

#include <algorithm>
#include <cmath>

using machine::getNumber;
using machine::Json;
using machine::Machine;

namespace {

struct Unit {
    char const* name;
    uint8_t units1;
    uint8_t baseUnit;
};

constexpr Unit units[] = {
    {"none", 0xC0, 0}, {"percent", 0x01, 0}, {"C", 0, 1}, {"F", 0, 2}, {"V", 0, 4}, {"W", 0, 6}, {"rpm", 0, 18},
};

struct Kind {
    char const* name;
    char const* unit;
    uint16_t states; // of a healthy device
    uint8_t recordType;
    uint8_t sensorType;
    uint8_t eventReadingType;
    uint8_t entityId;
};

constexpr Kind kinds[] = {
    {"power supply", "W", 1, 1, 0x08, 0x6F, 10},      {"power redundancy", "none", 1, 2, 0x09, 0x0B, 19},
    {"fan", "percent", 1, 1, 0x04, 0x0A, 29},         {"fan speed", "rpm", 0, 1, 0x04, 0x01, 29},
    {"fan redundancy", "none", 1, 2, 0x04, 0x0B, 30}, {"cooling redundancy", "none", 1, 2, 0x0A, 0x0B, 30},
    {"temperature", "C", 0, 1, 0x01, 0x01, 23},       {"identification light", "none", 1, 2, 0x18, 0x03, 23},
    {"memory", "none", 0, 1, 0x0C, 0x6F, 8},
};

constexpr struct {
    char const* fact;
    uint8_t SDR_entry_t::*member;
} recordBytes[] = {
    {"recordType", &SDR_entry_t::recordType},
    {"number", &SDR_entry_t::sensorNumber},
    {"entity", &SDR_entry_t::entityId},
    {"instance", &SDR_entry_t::entityInstance},
    {"sensorType", &SDR_entry_t::sensorType},
    {"readingType", &SDR_entry_t::eventReadingType},
    {"units1", &SDR_entry_t::units1},
    {"baseUnit", &SDR_entry_t::baseUnit},
    {"modifierUnit", &SDR_entry_t::modifierUnit},
};

// Bits of the maker's extension.
constexpr struct {
    char const* fact;
    size_t offset;
    unsigned shift;
    unsigned width;
} extensionBits[] = {
    {"bus", 0x0F, 6, 2},
    {"address", 0x10, 0, 8},
    {"minimumForRedundancy", 0x18, 1, 5},
    {"group", 0x18, 6, 5},
    {"minimumToRun", 0x18, 11, 5},
    {"hotPluggable", 0x2A, 0, 1}, // a power supply
    {"hotPluggable", 0x2A, 2, 1}, // a fan
    {"extendedStatus", 0x2A, 1, 1},
    {"extendedStatus", 0x2D, 0, 1},
    {"statusRegister1", 0x2B, 0, 8},
    {"statusRegister2", 0x2C, 0, 8},
    {"deviceNumber", 0x2F, 2, 6},
};

constexpr char const* otherFacts[] = {"kind",    "states",  "value",    "unit", "thresholds",
                                      "factorM", "factorB", "location", "oem"};

machine::MachineError notKnown(std::string const& name)
{
    return machine::MachineError("\"" + name + "\" is not known");
}

template <class Row, size_t n>
bool hasFact(Row const (&table)[n], std::string const& name)
{
    return std::ranges::any_of(table, [&](Row const& row) { return name == row.fact; });
}

// A misspelt fact would change nothing.
void requireKnownFacts(Json const& sensor)
{
    for (auto const& [name, fact] : sensor.items())
        if (!hasFact(recordBytes, name) && std::ranges::find(otherFacts, name) == std::end(otherFacts))
            throw notKnown(name);
}

template <class Row, size_t n>
Row const& rowNamed(Row const (&table)[n], std::string const& name)
{
    auto const* row = std::ranges::find_if(table, [&](Row const& candidate) { return name == candidate.name; });
    if (row == std::end(table))
        throw notKnown(name);
    return *row;
}

Kind const& kindOf(Json const& sensor)
{
    return rowNamed(kinds, sensor.at("kind").get<std::string>());
}

SDR_OEM_t extension(Json const& facts)
{
    SDR_OEM_t record = {};
    if (facts.is_string()) {
        machine::writeBytes(record.bytes, 0, machine::toBytes(facts));
        return record;
    }
    auto const setBits = [&](size_t offset, unsigned shift, uint64_t value) {
        auto const word = machine::readNumber(record.bytes, offset, 2) | value << shift;
        machine::writeBytes(record.bytes, offset, machine::toLittleEndian(word, 2));
    };
    for (auto const& [name, fact] : facts.items())
        if (!hasFact(extensionBits, name))
            throw notKnown(name);
    for (auto const& field : extensionBits) {
        auto const value = getNumber(facts, field.fact);
        if (value >> field.width)
            throw machine::MachineError(std::string(field.fact) + " is too big");
        setBits(field.offset, field.shift, value);
    }
    setBits(0x18, 0, facts.contains("group"));
    return record;
}

// What the sensor itself tells when its reading, in the record's unit, is this.
float toRaw(float value, SDR_entry_t const& record)
{
    return record.factorM ? (value - static_cast<float>(record.factorB)) / static_cast<float>(record.factorM) : 0;
}

uint8_t rawThreshold(Json const& sensor, char const* name, SDR_entry_t const& record)
{
    auto const thresholds = sensor.value("thresholds", Json::object());
    if (!thresholds.contains(name))
        return 0;
    auto const raw = std::round(toRaw(thresholds.at(name).get<float>(), record));
    if (raw < 0 || raw > 255)
        throw machine::MachineError(std::string("threshold ") + name + " is beyond what factorM and factorB can tell");
    return static_cast<uint8_t>(raw);
}

SDR_entry_t describe(std::string const& name, Json const& sensor, uint8_t position)
{
    requireKnownFacts(sensor);
    auto const& kind = kindOf(sensor);
    auto const& unit = rowNamed(units, sensor.value("unit", kind.unit));
    SDR_entry_t record = {};
    record.recordType = kind.recordType;
    record.sensorNumber = position;
    record.entityId = kind.entityId;
    record.entityInstance = 1;
    record.sensorType = kind.sensorType;
    record.eventReadingType = kind.eventReadingType;
    record.units1 = unit.units1;
    record.baseUnit = unit.baseUnit;
    for (auto const& byte : recordBytes)
        record.*byte.member = static_cast<uint8_t>(getNumber(sensor, byte.fact, record.*byte.member));
    record.factorM = sensor.value<int16_t>("factorM", 1);
    record.factorB = sensor.value<int16_t>("factorB", 0);
    record.upperNonCritical = rawThreshold(sensor, "nonCritical", record);
    record.upperCritical = rawThreshold(sensor, "critical", record);
    record.upperNonRecoverable = rawThreshold(sensor, "nonRecoverable", record);
    record.name = name;
    record.location = locationOf(sensor);
    return record;
}

machine::DerivedData<machine::MemberIndex> sensorFacts([](Json const& facts) {
    return machine::indexMembers(facts, "/bmc/sensors");
});

} // namespace

void describeSensors(Json const& sensors, BMC_t& bmc)
{
    bmc.oem.reserve(sensors.size()); // the records point into it
    for (auto const& [name, sensor] : sensors.items()) {
        try {
            auto& record =
                bmc.sensors.emplace_back(describe(name, sensor, static_cast<uint8_t>(bmc.sensors.size() + 1)));
            if (sensor.contains("oem"))
                record.oem = &bmc.oem.emplace_back(extension(sensor.at("oem")));
        } catch (std::exception const& error) {
            throw machine::MachineError(machine::appendToPointer("/bmc/sensors", name), error);
        }
    }
}

int BMC_sensor_read(BMC_t*, SDR_entry_t const* sensor, BMC_reading_t* reading)
{
    return ask("BMC_sensor_read", sensor->name, [&]() -> int {
        auto const sensors = sensorFacts.get();
        auto const found = sensors->find(sensor->name);
        if (found == sensors->end())
            return BMC_NOT_READABLE;
        auto const& facts = *found->second;
        requireKnownFacts(facts);
        *reading = {};
        reading->maskedStates = static_cast<uint16_t>(getNumber(facts, "states", kindOf(facts).states));
        reading->value = facts.value("value", 0.0F);
        reading->raw[0] = static_cast<uint8_t>(std::clamp(std::round(toRaw(reading->value, *sensor)), 0.0F, 255.0F));
        machine::writeBytes(reading->raw, 2, machine::toLittleEndian(reading->maskedStates, 2));
        return 0;
    });
}

float BMC_sensor_convert_analog(uint8_t raw, SDR_entry_t const* sensor)
{
    return static_cast<float>(sensor->factorM * raw + sensor->factorB);
}
