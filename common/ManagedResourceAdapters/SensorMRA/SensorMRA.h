// An adapter that reads the server's temperature sensors.
#pragma once

#include "makeClassLogger.h"

#include <cstdint>
#include <string>

// The part of the server whose temperature a sensor measures.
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

// The highest threshold that the temperature exceeds, or `ok` if it exceeds none. `bootFail` is the lowest threshold,
// and `deadly` the highest one.
enum class sensorStateEnum : uint32_t { unknown = 0, ok = 1, bootFail = 3, caution = 4, deadly = 5 };

// A temperature sensor. Only use this object while the adapter that created it exists. All functions return 0, or 1 if
// there is no valid value. The state and the temperature are read from the hardware at each call. All temperatures are
// in degrees Celsius. An implausible threshold is replaced by 0 degrees.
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
    virtual int32_t thresholdsSupported() = 0; // returns 0 if the thresholds are known, otherwise 1
    virtual int32_t getSensorBootFailThreshold(float& temperature) = 0;
    virtual int32_t getSensorCautionThreshold(float& temperature) = 0;
    virtual int32_t getSensorDeadlyThreshold(float& temperature) = 0;
    virtual int32_t getSensorName(std::string& name) = 0;
};

// The adapter reads the list of sensors from the BMC when it is created. If this fails, getFirstData() tries again. An
// adapter and its sensors may only be used by one thread at a time.
class SensorMRA {
public:
    using DataObject = SensorMRADataObject;

    virtual ~SensorMRA() = default;
    SensorMRA(SensorMRA const&) = delete;
    SensorMRA& operator=(SensorMRA const&) = delete;

    // These functions set `*sensor` to a new data object and return 0. The caller must delete the object. After the
    // last sensor, the functions return 2. getFirstData() returns 3 if the BMC can't be opened.
    virtual int32_t getFirstData(SensorMRADataObject** sensor) = 0;
    virtual int32_t getNextData(SensorMRADataObject** sensor) = 0;

protected:
    explicit SensorMRA(Logger const& logger) : _logger(makeClassLogger(logger, "SensorMRA")) {}

    Logger _logger;
};

// Creates an adapter, which the caller must delete.
SensorMRA* SensorMRAFactory(Logger const& logger);
