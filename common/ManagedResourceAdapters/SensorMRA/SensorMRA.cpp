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

// Where the sensors of an entity sit; the last row holds for every entity that no other one names.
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

// The state that the highest exceeded threshold stands for; the last row holds when there is none.
constexpr struct Level {
    uint16_t mask;
    sensorStateEnum state;
    char const* text;
} levels[] = {
    {0x20, sensorStateEnum::deadly, "Deadly"},
    {0x10, sensorStateEnum::caution, "Caution"},
    {0x08, sensorStateEnum::bootFail, "Boot Fail"},
    {0x00, sensorStateEnum::ok, "OK"},
};

// The first row that the test holds for, else the last one.
template <class Row, size_t size, class Test>
Row const& firstOrLast(Row const (&rows)[size], Test test)
{
    return *std::find_if(rows, rows + size - 1, test);
}

struct Thresholds {
    float deadly;
    float caution;
    float bootFail;
};

struct sensorData {
    Place const* place;
    std::optional<Thresholds> thresholds;
    SDR_entry_t const* record; // of the adapter's handle, as is the next
    BMC_t* bmc;
};

float toCelsius(float value, SDR_entry_t const& record)
{
    return record.baseUnit == fahrenheit ? (value - 32) * 5 / 9 : value;
}

float threshold(uint8_t raw, SDR_entry_t const& record)
{
    auto const value = toCelsius(BMC_sensor_convert_analog(raw, &record), record);
    return value >= -80 && value <= 250 ? value : 0;
}

bool isTemperatureSensor(SDR_entry_t const& record)
{
    constexpr uint8_t temperature = 1;
    return isSensorRecord(record) && record.sensorType == temperature && record.eventReadingType == readingThreshold &&
           record.modifierUnit == 0 && (record.baseUnit == celsius || record.baseUnit == fahrenheit);
}

sensorData describe(SDR_entry_t const& record, BMC_t* bmc)
{
    auto const& place = firstOrLast(places, [&](Place const& row) {
        return std::find(row.entityIds.begin(), row.entityIds.end(), record.entityId) != row.entityIds.end();
    });
    sensorData sensor = {&place, std::nullopt, &record, bmc};
    if (record.recordType == sdrFull)
        sensor.thresholds = {threshold(record.upperNonRecoverable, record), threshold(record.upperCritical, record),
                             threshold(record.upperNonCritical, record)};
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
        state = reading ? reading->level.state : sensorStateEnum::unknown;
        if (!reading)
            return MRA_NOT_AVAILABLE;
        return copyValue(reading->level.text, text);
    }
    int32_t getSensorTemperature(float& temperature) override
    {
        auto const reading = _read_sensor();
        if (!reading || !isAnalogSensor(*_sensor.record))
            return MRA_NOT_AVAILABLE;
        return copyValue(reading->temperature, temperature);
    }
    int32_t thresholdsSupported() override { return toGetterResult(_sensor.thresholds.has_value()); }
    int32_t getSensorBootFailThreshold(float& temperature) override { return give(&Thresholds::bootFail, temperature); }
    int32_t getSensorCautionThreshold(float& temperature) override { return give(&Thresholds::caution, temperature); }
    int32_t getSensorDeadlyThreshold(float& temperature) override { return give(&Thresholds::deadly, temperature); }
    int32_t getSensorName(std::string& name) override
    {
        return copyValue(ZMV::toValidText(_sensor.record->name), name);
    }

private:
    struct LiveState {
        Level const& level;
        float temperature;
    };

    // Nothing when the sensor can't be read.
    std::optional<LiveState> _read_sensor() const
    {
        BMC_reading_t reading = {};
        if (ZMV::callBmc(BMC_sensor_read, _sensor.bmc, _sensor.record, &reading))
            return std::nullopt;
        auto const& level = firstOrLast(levels, [&](Level const& row) { return row.mask & reading.maskedStates; });
        return LiveState{level, toCelsius(reading.value, *_sensor.record)};
    }

    int32_t give(float Thresholds::*threshold, float& temperature) const
    {
        if (_sensor.thresholds)
            temperature = *_sensor.thresholds.*threshold;
        return toGetterResult(_sensor.thresholds.has_value());
    }

    sensorData const _sensor;
};

class SensorMRAOrBMC final : public SensorMRA {
public:
    explicit SensorMRAOrBMC(Logger const& logger) : SensorMRA(logger) { _open(&_logger); }

    int32_t getFirstData(SensorMRADataObject** sensor) override
    {
        if (!_bmc && !_open())
            return MRA_FAILED;
        _cursor = {};
        return deliver(sensor);
    }
    int32_t getNextData(SensorMRADataObject** sensor) override { return deliver(sensor); }

private:
    bool _open(Logger const* complaints = nullptr)
    {
        _bmc = ZMV::openBmc(ZMV::BmcPreload::sensors, complaints);
        if (!_bmc)
            return false;
        for (auto const& record : _bmc->sensors)
            if (isTemperatureSensor(record))
                _sensors.push_back(describe(record, _bmc.get()));
        return true;
    }

    int32_t deliver(SensorMRADataObject** sensor)
    {
        return _cursor.visitNext(
            _sensors, [&](sensorData const& data, int32_t) { *sensor = new SensorMRAOrBMCDataObject(data); });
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
