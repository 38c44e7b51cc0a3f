// The server's temperature sensors, with their thresholds and their live state.
#pragma once

#include "makeClassLogger.h"

#include <cstdint>
#include <string>

// Where a sensor sits.
enum class sensorTypeEnum : uint32_t {
    systemBoard = 3,
    ioBoard = 4,
    cpu = 5,
    memoryBoard = 6,
    powerSupply = 9,
    externalAir = 10,
    chassis = 11,
    bay = 22
};

enum class sensorStateEnum : uint32_t { unknown = 0, ok = 1, bootFail = 3, caution = 4, deadly = 5 };

// One sensor, to be used only while the adapter that delivered it exists. Results are 0, or 1 when there is no valid
// value. State and temperature are read from the hardware at each call; temperatures are in degrees Celsius.
class SensorMRADataObject {
public:
    SensorMRADataObject() = default;
    virtual ~SensorMRADataObject() = default;
    SensorMRADataObject(SensorMRADataObject const&) = delete;
    SensorMRADataObject& operator=(SensorMRADataObject const&) = delete;

    virtual int32_t getSensorType(sensorTypeEnum& type) = 0;
    virtual int32_t getSensorType(sensorTypeEnum& type, std::string& text) = 0;
    virtual int32_t getSensorState(sensorStateEnum& state) = 0;
    virtual int32_t getSensorState(sensorStateEnum& state, std::string& text) = 0;
    virtual int32_t getSensorTemperature(float& temperature) = 0;
    virtual int32_t thresholdsSupported() = 0; // 0 when they are
    virtual int32_t getSensorBootFailThreshold(float& temperature) = 0;
    virtual int32_t getSensorCautionThreshold(float& temperature) = 0;
    virtual int32_t getSensorDeadlyThreshold(float& temperature) = 0;
    virtual int32_t getSensorName(std::string& name) = 0;
};

// Delivers the sensors that the BMC described when it was opened: when the adapter was made, or else with the first
// call that can. An adapter and its sensors are used from one thread at a time.
class SensorMRA {
public:
    using DataObject = SensorMRADataObject;

    virtual ~SensorMRA() = default;
    SensorMRA(SensorMRA const&) = delete;
    SensorMRA& operator=(SensorMRA const&) = delete;

    // 0 with a new data object that the caller owns, 2 when no sensor is left, 3 when the BMC can't be opened.
    virtual int32_t getFirstData(SensorMRADataObject** sensor) = 0;
    virtual int32_t getNextData(SensorMRADataObject** sensor) = 0;

protected:
    explicit SensorMRA(Logger const& logger) : _logger(makeClassLogger(logger, "SensorMRA")) {}

    Logger _logger;
};

// The caller owns the adapter.
SensorMRA* SensorMRAFactory(Logger const& logger);
