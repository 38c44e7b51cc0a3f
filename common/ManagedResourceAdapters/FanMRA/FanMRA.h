// The server's fans and the groups in which they are redundant.
//
// The first adapter opens the BMC and finds the fans, the last one closes it. Adapters may be used from different
// threads, each of them and each data object from one at a time. Getters answer 0, or 1 when there is no valid value.
// Those marked as live ask the hardware at each call, and find nothing while no adapter exists.
#pragma once

#include "DeviceAdapter.h"

#include <optional>

enum class fanTypeEnum : int32_t {
    unknown = 0,
    processor = 1,
    chassis = 2,
    powerSupplyBays = 3,
    memoryBoard = 4,
    softwareDefined = 5
};

enum class fanStatusEnum : int32_t { unknown = 0, ok = 1, degraded = 2, failed = 3, notPresent = 4 };

enum class fanStateEnum : int32_t { unknown = 0 };

using fanRedundancyStateEnum = redundancyStateEnum;

enum class fanSpeedUnit { none, revolutionsPerMinute, percent };

struct fanData : SensorDevice {
    fanTypeEnum type = fanTypeEnum::unknown;
    fanStateEnum enabledState = fanStateEnum::unknown;
    fanSpeedUnit speedUnit = fanSpeedUnit::none;
    mutable std::optional<int32_t> lastSpeed; // revolutions per minute
};

using fanRedundancyData = RedundancyGroup;

class FanMRADataObject final : public RecordDataObject<fanData> {
public:
    explicit FanMRADataObject(Logger const& logger) : RecordDataObject("FanMRADataObject", logger) {}

    int32_t getFanID(int& id) const { return copyAndCheckAvailability(-1, _record.id, id); }
    int32_t getFanType(fanTypeEnum& type) const { return copyAndCheckAvailability({}, _record.type, type); }
    int32_t canFanStateBeChanged(bool& changeable) const { return copyValue(false, changeable); }
    int32_t getFanEnabledState(fanStateEnum& state) const { return copyValue(_record.enabledState, state); }
    // Changes this object only.
    int32_t setFanEnabledState(fanStateEnum state) { return copyValue(state, _record.enabledState); }
    int32_t fanSupportsVariableSpeed(bool& variable) const { return copyValue(true, variable); }
    int32_t fanHotPluggable(bool& hotPluggable) const
    {
        hotPluggable = _record.hotPluggable;
        return toGetterResult(_record.hasOemRecord);
    }
    int32_t getPhysLoc(physloc_t& location) const { return copyValue(_record.location, location); }
    int32_t getPhysLocStr(std::string& text) const; // "41-FF-03-FF-FF-FF-FF-FF"
    int32_t getFanRedundancyGroupId(int& id) const
    {
        return copyAndCheckAvailability(-1, _record.redundancyGroupId, id);
    }
    int32_t getFanName(std::string& name) const { return copyAndCheckAvailability("", _record.name, name); }

    // Live.
    int32_t getFanStatus(fanStatusEnum& status) const;
    int32_t getFanSpeed(int& revolutionsPerMinute) const;
    int32_t getFanPercentSpeed(float& percent) const;

    struct LiveState {
        fanStatusEnum status = fanStatusEnum::unknown;
        bool isConfirmed = true;      // false if the BMC may be too busy to read the sensor
        std::optional<int32_t> speed; // revolutions per minute; while a read fails, as they were read last
        std::optional<float> percentSpeed;
    };
    LiveState liveState() const;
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
    int32_t getFanRedundancyState(fanRedundancyStateEnum& state) const; // live
};

class FanMRA : public DeviceAdapter<FanMRADataObject> {};
class FanSubsystemMRA : public DeviceAdapter<FanMRASubsystemDataObject> {};
class FanRedundancyMRA : public DeviceAdapter<FanMRARedundancyDataObject> {};

// The caller owns the adapters.
FanMRA* fanMRAFactory(Logger const& logger);
FanSubsystemMRA* fanSubsystemMRAFactory(Logger const& logger);
FanRedundancyMRA* fanRedundancyMRAFactory(Logger const& logger);
