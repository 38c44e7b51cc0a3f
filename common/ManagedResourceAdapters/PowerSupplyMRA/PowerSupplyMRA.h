// The server's power supplies, the groups in which they are redundant, and what the power subsystem needs.
//
// The first adapter opens the BMC and finds the supplies, the last one closes it. Adapters may be used from different
// threads, each of them and each data object from one at a time. Getters answer 0, or 1 when there is no valid value.
// Those marked as live ask the hardware at each call, and find nothing while no adapter exists.
#pragma once

#include "DeviceAdapter.h"

#include <optional>

enum class powerSupplyTypeEnum : int32_t { unknown = 0, physical = 1, virtualSupply = 2 };

enum class powerSupplyStatusEnum : int32_t {
    unknown = 0,
    ok = 1,
    failed = 3,
    inputLost = 4,
    predictiveFailure = 5,
    notPresent = 6
};

enum class powerSupplyExtendedStatusEnum : int32_t {
    none = 0,
    error = 1,
    overVoltage = 2,
    overCurrent = 3,
    overTemperature = 4,
    inputLoss = 5,
    fanFailure = 6,
    inputVoltageHigh = 7,
    inputVoltageLow = 8,
    outputVoltageHigh = 9,
    outputVoltageLow = 10,
    inletTemperatureHigh = 11,
    internalTemperatureHigh = 12,
    auxiliaryVoltageHigh = 13,
    auxiliaryVoltageLow = 14
};

enum class powerSupplyStateEnum : int32_t { unknown = 0 };

using powerSupplyRedundancyStateEnum = redundancyStateEnum;

struct powerSupplyData : SensorDevice {
    struct Numbers { // empty when unknown
        std::string part;
        std::string serial;
    };

    powerSupplyTypeEnum type = powerSupplyTypeEnum::unknown;
    powerSupplyStateEnum enabledState = powerSupplyStateEnum::unknown;
    Numbers numbersAtStart;
    mutable Numbers numbers; // as last told
    // Stays as it was while it can't be read.
    mutable powerSupplyExtendedStatusEnum extendedStatus = powerSupplyExtendedStatusEnum::none;
};

struct powerSupplySubsystemData : DeviceCounts {
    std::string firmwareVersion;
};

using powerSupplyRedundancyData = RedundancyGroup;

class PowerSupplyMRADataObject final : public RecordDataObject<powerSupplyData> {
public:
    PowerSupplyMRADataObject() : RecordDataObject("PowerSupplyMRADataObject") {}
    explicit PowerSupplyMRADataObject(Logger const& logger) : RecordDataObject("PowerSupplyMRADataObject", logger) {}

    int32_t getPowerSupplyID(int& id) const { return copyAndCheckAvailability(-1, _record.id, id); }
    int32_t getPowerSupplyType(powerSupplyTypeEnum& type) const
    {
        return copyAndCheckAvailability({}, _record.type, type);
    }
    int32_t canPowerSupplyStateBeChanged(bool& changeable) const { return copyValue(false, changeable); }
    int32_t getPowerSupplyEnabledState(powerSupplyStateEnum& state) const
    {
        return copyValue(_record.enabledState, state);
    }
    // Changes this object only.
    int32_t setPowerSupplyEnabledState(powerSupplyStateEnum state) { return copyValue(state, _record.enabledState); }
    int32_t powerSupplyHotPluggable(bool& hotPluggable) const
    {
        hotPluggable = _record.hotPluggable;
        return toGetterResult(_record.hasOemRecord);
    }
    int32_t getPhysLoc(physloc_t& location) const { return copyValue(_record.location, location); }
    int32_t getPhysLocStr(std::string& text) const; // "FF-FF-FF-FF-FF-03-FF-41": last byte first
    int32_t getPowerSupplyRedundancyGroupId(int& id) const
    {
        return copyAndCheckAvailability(-1, _record.redundancyGroupId, id);
    }
    int32_t getPowerSupplyName(std::string& name) const { return copyAndCheckAvailability("", _record.name, name); }

    // Live.
    int32_t getPowerSupplyPartNumber(std::string& number) const
    {
        return copyAndCheckAvailability("", numbers().part, number);
    }
    int32_t getPowerSupplySerialNumber(std::string& number) const
    {
        return copyAndCheckAvailability("", numbers().serial, number);
    }
    int32_t getPowerSupplyStatus(powerSupplyStatusEnum& status) const;
    int32_t getPowerSupplyTotalOutputPower(unsigned int& watts) const;
    int32_t getPowerSupplyExtendedStatus(powerSupplyExtendedStatusEnum& status) const;

    struct LiveState {
        powerSupplyStatusEnum status = powerSupplyStatusEnum::unknown;
        bool isConfirmed = true; // false if the BMC may be too busy to read the sensor
        std::optional<uint32_t> outputPower;
    };
    LiveState liveState() const;
    powerSupplyData::Numbers numbers() const; // both with one question; while there is no answer, those last told
};

class PowerSupplyMRASubsystemDataObject final : public RecordDataObject<powerSupplySubsystemData> {
public:
    PowerSupplyMRASubsystemDataObject() : RecordDataObject("PowerSupplyMRASubsystemDataObject") {}
    explicit PowerSupplyMRASubsystemDataObject(Logger const& logger)
        : RecordDataObject("PowerSupplyMRASubsystemDataObject", logger)
    {
    }

    int32_t getPowerSupplyMinRequiredToRun(int& count) const
    {
        return copyAndCheckAvailability(0, _record.minRequiredToRun, count);
    }
    int32_t getPowerSupplyMaxPossible(int& count) const
    {
        return copyAndCheckAvailability(0, _record.maxPossible, count);
    }
    int32_t getPowerControllerPICFirmwareVersion(std::string& version) const
    {
        return copyAndCheckAvailability("", _record.firmwareVersion, version);
    }
};

class PowerSupplyMRARedundancyDataObject final : public RecordDataObject<powerSupplyRedundancyData> {
public:
    PowerSupplyMRARedundancyDataObject() : RecordDataObject("PowerSupplyMRARedundancyDataObject") {}
    explicit PowerSupplyMRARedundancyDataObject(Logger const& logger)
        : RecordDataObject("PowerSupplyMRARedundancyDataObject", logger)
    {
    }

    int32_t getPowerSupplyRedundancyGroupId(int& id) const { return copyValue(_record.id, id); }
    int32_t getPowerSupplyMinRequiredForRedundancy(int& count) const { return copyValue(_record.minRequired, count); }
    int32_t getPowerSupplyMaxSupportedForRedundancy(int& count) const { return copyValue(_record.maxSupported, count); }
    int32_t getPowerSupplyMinRequiredForRedundancyToRun(int& count) const
    {
        return copyValue(_record.minRequiredToRun, count);
    }
    int32_t getPowerSupplyRedundancyState(powerSupplyRedundancyStateEnum& state) const; // live
};

class PowerSupplyMRA : public DeviceAdapter<PowerSupplyMRADataObject> {};
class PowerSupplySubsystemMRA : public DeviceAdapter<PowerSupplyMRASubsystemDataObject> {};
class PowerSupplyRedundancyMRA : public DeviceAdapter<PowerSupplyMRARedundancyDataObject> {};

// The caller owns the adapters.
PowerSupplyMRA* powerSupplyMRAFactory(Logger const& logger);
PowerSupplySubsystemMRA* powerSupplySubsystemMRAFactory(Logger const& logger);
PowerSupplyRedundancyMRA* powerSupplyRedundancyMRAFactory(Logger const& logger);
