#include "simulatedBmc.h"

#include <algorithm>
#include <cmath>

using machine::getNumber;
using machine::Json;
using machine::Machine;

namespace {

// A unit of measurement, and the values by which a sensor data record identifies it.
struct Unit {
    char const* name;
    uint8_t units1;
    uint8_t baseUnit;
};

constexpr Unit units[] = {
    {"none", 0xC0, 0}, {"percent", 0x01, 0}, {"C", 0, 1}, {"F", 0, 2}, {"V", 0, 4}, {"W", 0, 6}, {"rpm", 0, 18},
};

// A kind of sensor with the default values of its fields.
struct Kind {
    char const* name;
    char const* unit;
    uint16_t states; // the default for BMC_reading_t::maskedStates, which means that the device is OK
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

// Fields of a sensor in the server's description that are stored unchanged in its sensor data record.
constexpr struct {
    char const* name;
    uint8_t SDR_entry_t::*member;
} recordFields[] = {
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

// The members that the field "oem" of a sensor can have, and the bits in which they are stored in the manufacturer's
// part of a sensor data record.
constexpr struct {
    char const* name;
    size_t offset;  // in bytes
    unsigned shift; // the position of the lowest bit in the 16-bit number at `offset`
    unsigned width; // in bits
} oemFields[] = {
    {"bus", 0x0F, 6, 2},
    {"address", 0x10, 0, 8},
    {"minimumForRedundancy", 0x18, 1, 5},
    {"group", 0x18, 6, 5},
    {"minimumToRun", 0x18, 11, 5},
    {"hotPluggable", 0x2A, 0, 1}, // the bit for power supplies
    {"hotPluggable", 0x2A, 2, 1}, // the bit for fans
    {"extendedStatus", 0x2A, 1, 1},
    {"extendedStatus", 0x2D, 0, 1},
    {"statusRegister1", 0x2B, 0, 8},
    {"statusRegister2", 0x2C, 0, 8},
    {"deviceNumber", 0x2F, 2, 6},
};

constexpr char const* otherFieldNames[] = {"kind",    "states",  "value",    "unit", "thresholds",
                                           "factorM", "factorB", "location", "oem"};

machine::MachineError makeUnknownNameError(std::string const& name)
{
    return machine::MachineError("\"" + name + "\" is unknown");
}

template <class Row, size_t n>
bool containsName(Row const (&table)[n], std::string const& name)
{
    return std::ranges::any_of(table, [&](Row const& row) { return name == row.name; });
}

// Throws MachineError if a sensor has an unknown field, so that misspelt names are noticed.
void requireKnownFields(Json const& sensor)
{
    for (auto const& [name, field] : sensor.items())
        if (!containsName(recordFields, name) && std::ranges::find(otherFieldNames, name) == std::end(otherFieldNames))
            throw makeUnknownNameError(name);
}

// Returns the row with this name. Throws MachineError if there is no such row.
template <class Row, size_t n>
Row const& findRow(Row const (&table)[n], std::string const& name)
{
    auto const* row = std::ranges::find_if(table, [&](Row const& candidate) { return name == candidate.name; });
    if (row == std::end(table))
        throw makeUnknownNameError(name);
    return *row;
}

Kind const& getKind(Json const& sensor)
{
    return findRow(kinds, sensor.at("kind").get<std::string>());
}

// Makes the manufacturer's part of a sensor data record from the field "oem". This field is either a text with
// hexadecimal bytes, or an object with members from the table oemFields.
SDR_OEM_t makeOemRecord(Json const& oem)
{
    SDR_OEM_t record = {};
    if (oem.is_string()) {
        machine::writeBytes(record.bytes, 0, machine::toBytes(oem));
        return record;
    }
    auto const setBits = [&](size_t offset, unsigned shift, uint64_t value) {
        auto const word = machine::readNumber(record.bytes, offset, 2) | value << shift;
        machine::writeBytes(record.bytes, offset, machine::toLittleEndian(word, 2));
    };
    for (auto const& [name, value] : oem.items())
        if (!containsName(oemFields, name))
            throw makeUnknownNameError(name);
    for (auto const& field : oemFields) {
        auto const value = getNumber(oem, field.name);
        if (value >> field.width)
            throw machine::MachineError(std::string(field.name) + " is too big");
        setBits(field.offset, field.shift, value);
    }
    setBits(0x18, 0, oem.contains("group"));
    return record;
}

// Converts a value to the raw reading of the sensor. This is the inverse of BMC_sensor_convert_analog().
float toRawReading(float value, SDR_entry_t const& record)
{
    return record.factorM ? (value - static_cast<float>(record.factorB)) / static_cast<float>(record.factorM) : 0;
}

uint8_t getRawThreshold(Json const& sensor, char const* name, SDR_entry_t const& record)
{
    auto const thresholds = sensor.value("thresholds", Json::object());
    if (!thresholds.contains(name))
        return 0;
    auto const raw = std::round(toRawReading(thresholds.at(name).get<float>(), record));
    if (raw < 0 || raw > 255)
        throw machine::MachineError(std::string("threshold ") + name +
                                    " is too high or too low for factorM and factorB");
    return static_cast<uint8_t>(raw);
}

SDR_entry_t makeSensorRecord(std::string const& name, Json const& sensor, uint8_t defaultNumber)
{
    requireKnownFields(sensor);
    auto const& kind = getKind(sensor);
    auto const unit = findRow(units, sensor.value("unit", kind.unit));
    SDR_entry_t record = {};
    record.recordType = kind.recordType;
    record.sensorNumber = defaultNumber;
    record.entityId = kind.entityId;
    record.entityInstance = 1;
    record.sensorType = kind.sensorType;
    record.eventReadingType = kind.eventReadingType;
    record.units1 = unit.units1;
    record.baseUnit = unit.baseUnit;
    for (auto const& field : recordFields)
        record.*field.member = static_cast<uint8_t>(getNumber(sensor, field.name, record.*field.member));
    record.factorM = sensor.value<int16_t>("factorM", 1);
    record.factorB = sensor.value<int16_t>("factorB", 0);
    record.upperNonCritical = getRawThreshold(sensor, "nonCritical", record);
    record.upperCritical = getRawThreshold(sensor, "critical", record);
    record.upperNonRecoverable = getRawThreshold(sensor, "nonRecoverable", record);
    record.name = name;
    record.location = readLocation(sensor);
    return record;
}

} // namespace

void addSensorRecords(Json const& sensors, BMC_t& bmc)
{
    // The sensor records will point to elements of bmc.oem. Reserve enough memory, so that these elements never move.
    bmc.oem.reserve(sensors.size());
    for (auto const& [name, sensor] : sensors.items()) {
        try {
            auto& record =
                bmc.sensors.emplace_back(makeSensorRecord(name, sensor, static_cast<uint8_t>(bmc.sensors.size() + 1)));
            if (sensor.contains("oem"))
                record.oem = &bmc.oem.emplace_back(makeOemRecord(sensor.at("oem")));
        } catch (std::exception const& error) {
            throw machine::MachineError(machine::appendToPointer("/bmc/sensors", name), error);
        }
    }
}

int BMC_sensor_read(BMC_t*, SDR_entry_t const* sensor, BMC_reading_t* reading)
{
    return performRequest("BMC_sensor_read", sensor->name, [&]() -> int {
        auto const description = Machine::current().getField(machine::appendToPointer("/bmc/sensors", sensor->name));
        if (description.is_null())
            return BMC_NOT_READABLE;
        requireKnownFields(description);
        *reading = {};
        reading->maskedStates = static_cast<uint16_t>(getNumber(description, "states", getKind(description).states));
        reading->value = description.value("value", 0.0F);
        reading->raw[0] =
            static_cast<uint8_t>(std::clamp(std::round(toRawReading(reading->value, *sensor)), 0.0F, 255.0F));
        machine::writeBytes(reading->raw, 2, machine::toLittleEndian(reading->maskedStates, 2));
        return 0;
    });
}

float BMC_sensor_convert_analog(uint8_t raw, SDR_entry_t const* sensor)
{
    return static_cast<float>(sensor->factorM * raw + sensor->factorB);
}
