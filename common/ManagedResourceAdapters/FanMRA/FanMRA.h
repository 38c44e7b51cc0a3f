// Adapters that read the server's fans and their redundancy groups from the BMC.
//
// The adapters for fans share one connection to the BMC. An adapter opens the connection when it reads a record and the
// connection isn't open yet. The connection is closed when the last adapter is deleted. Several threads may use
// different adapters and data objects at the same time, but each adapter and each data object may only be used by one
// thread at a time.
//
// The getters of data objects return MRA_VALID, or MRA_NOT_AVAILABLE if there is no valid value. Some getters read a
// sensor at each call. These getters have no value while the connection to the BMC is closed.
#pragma once

#include "DeviceAdapter.h"

#include <optional>

// The part of the server that a fan cools.
enum class fanTypeEnum : int32_t {
    unknown = 0,
    processor = 1,
    chassis = 2,
    powerSupplyBays = 3,
    memoryBoard = 4,
    softwareDefined = 5 // a virtual fan
};

enum class fanStatusEnum : int32_t { unknown = 0, ok = 1, degraded = 2, failed = 3, notPresent = 4 };

// Shows whether a fan is enabled. The adapter doesn't read this from the hardware, but always returns `unknown`.
enum class fanStateEnum : int32_t { unknown = 0 };

using fanRedundancyStateEnum = redundancyStateEnum;

// The unit in which the sensor of a fan reports the speed.
enum class fanSpeedUnit { none, revolutionsPerMinute, percent };

struct fanData : SensorDevice {
    fanTypeEnum type = fanTypeEnum::unknown;
    fanStateEnum enabledState = fanStateEnum::unknown;
    fanSpeedUnit speedUnit = fanSpeedUnit::none;
    mutable std::optional<int32_t> lastSpeed; // in revolutions per minute; empty if never read
};

using fanRedundancyData = RedundancyGroup;

class FanMRADataObject final : public RecordDataObject<fanData> {
public:
    explicit FanMRADataObject(Logger const& logger) : RecordDataObject("FanMRADataObject", logger) {}

    int32_t getFanID(int& id) const { return copyAndCheckAvailability(-1, _record.id, id); }
    int32_t getFanType(fanTypeEnum& type) const { return copyAndCheckAvailability({}, _record.type, type); }
    int32_t canFanStateBeChanged(bool& changeable) const { return copyValue(false, changeable); }
    int32_t getFanEnabledState(fanStateEnum& state) const { return copyValue(_record.enabledState, state); }
    // Changes only this data object, not the fan.
    int32_t setFanEnabledState(fanStateEnum state) { return copyValue(state, _record.enabledState); }
    int32_t fanSupportsVariableSpeed(bool& variable) const { return copyValue(true, variable); }
    int32_t fanHotPluggable(bool& hotPluggable) const
    {
        hotPluggable = _record.hotPluggable;
        return toGetterResult(_record.hasOemRecord);
    }
    int32_t getPhysLoc(physloc_t& location) const { return copyValue(_record.location, location); }
    int32_t getPhysLocStr(std::string& text) const; // for example "41-FF-03-FF-FF-FF-FF-FF"
    int32_t getFanRedundancyGroupId(int& id) const
    {
        return copyAndCheckAvailability(-1, _record.redundancyGroupId, id);
    }
    int32_t getFanName(std::string& name) const { return copyAndCheckAvailability("", _record.name, name); }

    // These getters read the fan's sensor at each call. The sensor reports the speed either in revolutions per minute
    // or as a percentage of the highest speed, so at most one of the getters getFanSpeed() and getFanPercentSpeed() has
    // a value.
    int32_t getFanStatus(fanStatusEnum& status) const;
    int32_t getFanSpeed(int& revolutionsPerMinute) const;
    int32_t getFanPercentSpeed(float& percent) const;

    struct LiveState {
        fanStatusEnum status = fanStatusEnum::unknown;
        bool isConfirmed = true;      // false if the status may be wrong because of a busy BMC
        std::optional<int32_t> speed; // in revolutions per minute; the last known speed if the sensor can't be read
        std::optional<float> percentSpeed;
    };
    LiveState readLiveState() const;
};

class FanMRASubsystemDataObject final : public RecordDataObject<DeviceCounts> {
public:
    explicit FanMRASubsystemDataObject(Logger const& logger) : RecordDataObject("FanMRASubsystemDataObject", logger) {}

    int32_t getFanMinRequiredToRun(int& count) const
    {
        return copyAndCheckAvailability(0, _record.minRequiredToRun, count);
    }
    int32_t getFanMaxPossible(int& count) const { return copyAndCheckAvailability(0, _record.maxPossible, count); }
};

class FanMRARedundancyDataObject final : public RecordDataObject<fanRedundancyData> {
public:
    explicit FanMRARedundancyDataObject(Logger const& logger) : RecordDataObject("FanMRARedundancyDataObject", logger)
    {
    }

    int32_t getFanRedundancyGroupId(int& id) const { return copyValue(_record.id, id); }
    int32_t getFanMinRequiredForRedundancy(int& count) const { return copyValue(_record.minRequired, count); }
    int32_t getFanMaxSupportedForRedundancy(int& count) const { return copyValue(_record.maxSupported, count); }
    int32_t getFanMinRequiredForRedundancyToRun(int& count) const { return copyValue(_record.minRequiredToRun, count); }
    int32_t getFanRedundancyState(fanRedundancyStateEnum& state) const; // reads the group's sensor at each call
};

class FanMRA : public DeviceAdapter<FanMRADataObject> {};
class FanSubsystemMRA : public DeviceAdapter<FanMRASubsystemDataObject> {};
class FanRedundancyMRA : public DeviceAdapter<FanMRARedundancyDataObject> {};

// These functions create an adapter, which the caller must delete.
FanMRA* fanMRAFactory(Logger const& logger);
FanSubsystemMRA* fanSubsystemMRAFactory(Logger const& logger);
FanRedundancyMRA* fanRedundancyMRAFactory(Logger const& logger);
