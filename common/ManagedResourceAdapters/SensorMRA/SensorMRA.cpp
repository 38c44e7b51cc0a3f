#include "SensorMRA.h"

#include "BmcSession.h"
#include "CopyValue.h"
#include "MRAProtocol.h"
#include "SensorRecords.h"
#include "toValidText.h"

#include <algorithm>
#include <initializer_list>
#include <optional>
#include <vector>

namespace {

enum : uint8_t { celsius = 1, fahrenheit = 2 };

// The part of the server to which a sensor belongs, depending on the entity ID of the sensor. The last row applies to
// all entity IDs that are missing from the table.
constexpr struct Place {
    sensorTypeEnum type;
    char const* text;
    std::initializer_list<uint8_t> entityIds;
} places[] = {
    {sensorTypeEnum::systemBoard, "System Board", {17, 34, 36}},
    {sensorTypeEnum::ioBoard, "IO Board", {11, 16}},
    {sensorTypeEnum::cpu, "CPU", {3, 9, 18}},
    {sensorTypeEnum::memoryBoard, "Memory Board", {8, 32}},
    {sensorTypeEnum::powerSupply, "Power Supply", {10, 14, 19}},
    {sensorTypeEnum::externalAir, "External Air", {39}},
    {sensorTypeEnum::bay, "Device/Peripheral/Storage Bay", {22, 26, 27, 28}},
    {sensorTypeEnum::chassis, "Chassis", {}},
};

// The state of a sensor, depending on the highest threshold that the temperature exceeds. `mask` is the bit that the
// sensor sets if the threshold is exceeded. The last row applies if the temperature exceeds no threshold.
constexpr struct StateRule {
    uint16_t mask;
    sensorStateEnum state;
    char const* text;
} stateRules[] = {
    {0x20, sensorStateEnum::deadly, "Deadly"},
    {0x10, sensorStateEnum::caution, "Caution"},
    {0x08, sensorStateEnum::bootFail, "Boot Fail"},
    {0x00, sensorStateEnum::ok, "OK"},
};

// Returns the first row for which matches(row) is true. If no row matches, returns the last row.
template <class Row, size_t size, class Predicate>
Row const& findRowOrLast(Row const (&rows)[size], Predicate matches)
{
    return *std::find_if(rows, rows + size - 1, matches);
}

struct Thresholds {
    float deadly;
    float caution;
    float bootFail;
};

struct sensorData {
    Place const* place;
    std::optional<Thresholds> thresholds;
    SDR_entry_t const* record; // owned by the BMC handle
    BMC_t* bmc;                // the BMC handle of the adapter
};

float convertToCelsius(float value, SDR_entry_t const& record)
{
    return record.baseUnit == fahrenheit ? (value - 32) * 5 / 9 : value;
}

// Returns a threshold in degrees Celsius, or 0 if the value is implausible.
float decodeThresholdOrZero(uint8_t rawValue, SDR_entry_t const& record)
{
    auto const value = convertToCelsius(BMC_sensor_convert_analog(rawValue, &record), record);
    return value >= -80 && value <= 250 ? value : 0;
}

bool isTemperatureSensor(SDR_entry_t const& record)
{
    constexpr uint8_t temperature = 1;
    return isSensorRecord(record) && record.sensorType == temperature && record.eventReadingType == readingThreshold &&
           record.modifierUnit == 0 && (record.baseUnit == celsius || record.baseUnit == fahrenheit);
}

sensorData makeSensorData(SDR_entry_t const& record, BMC_t* bmc)
{
    auto const& place = findRowOrLast(places, [&](Place const& row) {
        return std::find(row.entityIds.begin(), row.entityIds.end(), record.entityId) != row.entityIds.end();
    });
    sensorData sensor = {&place, std::nullopt, &record, bmc};
    if (record.recordType == sdrFull)
        sensor.thresholds = {decodeThresholdOrZero(record.upperNonRecoverable, record),
                             decodeThresholdOrZero(record.upperCritical, record),
                             decodeThresholdOrZero(record.upperNonCritical, record)};
    return sensor;
}

class SensorMRAOrBMCDataObject final : public SensorMRADataObject {
public:
    explicit SensorMRAOrBMCDataObject(sensorData const& sensor) : _sensor(sensor) {}

    int32_t getSensorType(sensorTypeEnum& type) override { return copyValue(_sensor.place->type, type); }
    int32_t getSensorType(sensorTypeEnum& type, std::string& text) override
    {
        text = _sensor.place->text;
        return getSensorType(type);
    }
    int32_t getSensorState(sensorStateEnum& state) override
    {
        std::string text;
        return getSensorState(state, text);
    }
    int32_t getSensorState(sensorStateEnum& state, std::string& text) override
    {
        auto const reading = _read_sensor();
        state = reading ? reading->stateRule.state : sensorStateEnum::unknown;
        if (!reading)
            return MRA_NOT_AVAILABLE;
        return copyValue(reading->stateRule.text, text);
    }
    int32_t getSensorTemperature(float& temperature) override
    {
        auto const reading = _read_sensor();
        if (!reading || !isAnalogSensor(*_sensor.record))
            return MRA_NOT_AVAILABLE;
        return copyValue(reading->temperature, temperature);
    }
    int32_t thresholdsSupported() override { return toGetterResult(_sensor.thresholds.has_value()); }
    int32_t getSensorBootFailThreshold(float& temperature) override
    {
        return copyThreshold(&Thresholds::bootFail, temperature);
    }
    int32_t getSensorCautionThreshold(float& temperature) override
    {
        return copyThreshold(&Thresholds::caution, temperature);
    }
    int32_t getSensorDeadlyThreshold(float& temperature) override
    {
        return copyThreshold(&Thresholds::deadly, temperature);
    }
    int32_t getSensorName(std::string& name) override
    {
        return copyValue(ZMV::toValidText(_sensor.record->name), name);
    }

private:
    struct LiveState {
        StateRule const& stateRule;
        float temperature;
    };

    std::optional<LiveState> _read_sensor() const
    {
        BMC_reading_t reading = {};
        if (ZMV::callBmc(BMC_sensor_read, _sensor.bmc, _sensor.record, &reading))
            return std::nullopt;
        auto const& rule =
            findRowOrLast(stateRules, [&](StateRule const& row) { return row.mask & reading.maskedStates; });
        return LiveState{rule, convertToCelsius(reading.value, *_sensor.record)};
    }

    int32_t copyThreshold(float Thresholds::*threshold, float& temperature) const
    {
        if (_sensor.thresholds)
            temperature = *_sensor.thresholds.*threshold;
        return toGetterResult(_sensor.thresholds.has_value());
    }

    sensorData const _sensor;
};

class SensorMRAOrBMC final : public SensorMRA {
public:
    explicit SensorMRAOrBMC(Logger const& logger) : SensorMRA(logger) { openBmcAndListSensors(&_logger); }

    int32_t getFirstData(SensorMRADataObject** sensor) override
    {
        if (!_bmc && !openBmcAndListSensors())
            return MRA_FAILED;
        _cursor = {};
        return getNextData(sensor);
    }
    int32_t getNextData(SensorMRADataObject** sensor) override
    {
        return _cursor.visitNext(
            _sensors, [&](sensorData const& data, int32_t) { *sensor = new SensorMRAOrBMCDataObject(data); });
    }

private:
    // Returns whether the BMC could be opened. If not, logs the reason, unless errorLogger is null.
    bool openBmcAndListSensors(Logger const* errorLogger = nullptr)
    {
        _bmc = ZMV::openBmc(ZMV::BmcPreload::sensors, errorLogger);
        if (!_bmc)
            return false;
        for (auto const& record : _bmc->sensors)
            if (isTemperatureSensor(record))
                _sensors.push_back(makeSensorData(record, _bmc.get()));
        return true;
    }

    ZMV::BmcHandle _bmc;
    std::vector<sensorData> _sensors;
    ListCursor _cursor;
};

} // namespace

SensorMRA* SensorMRAFactory(Logger const& logger)
{
    return new SensorMRAOrBMC(logger);
}
