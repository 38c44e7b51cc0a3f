// Adapters that read the server's power supplies, their redundancy groups, and data about all power supplies together.
//
// The adapters for power supplies share one connection to the BMC. An adapter opens the connection when it reads a
// record and the connection isn't open yet. The connection is closed when the last adapter is deleted. Several threads
// may use different adapters and data objects at the same time, but each adapter and each data object may only be used
// by one thread at a time.
//
// The getters of data objects return MRA_VALID, or MRA_NOT_AVAILABLE if there is no valid value. Some getters read the
// hardware at each call. While the connection to the BMC is closed, these getters have no value or return the last
// known value.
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

// The reason why a power supply doesn't work properly.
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

// Shows whether a power supply is enabled. The adapter doesn't read this from the hardware, but always returns
// `unknown`.
enum class powerSupplyStateEnum : int32_t { unknown = 0 };

using powerSupplyRedundancyStateEnum = redundancyStateEnum;

struct powerSupplyData : SensorDevice {
    struct PartAndSerialNumber { // an unknown number is empty
        std::string part;
        std::string serial;
    };

    powerSupplyTypeEnum type = powerSupplyTypeEnum::unknown;
    powerSupplyStateEnum enabledState = powerSupplyStateEnum::unknown;
    PartAndSerialNumber initialNumbers;           // read when the list of power supplies was created
    mutable PartAndSerialNumber lastKnownNumbers; // updated by readPartAndSerialNumber()
    // Updated by getPowerSupplyExtendedStatus().
    mutable powerSupplyExtendedStatusEnum lastKnownExtendedStatus = powerSupplyExtendedStatusEnum::none;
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
    // Changes only this data object, not the power supply.
    int32_t setPowerSupplyEnabledState(powerSupplyStateEnum state) { return copyValue(state, _record.enabledState); }
    int32_t powerSupplyHotPluggable(bool& hotPluggable) const
    {
        hotPluggable = _record.hotPluggable;
        return toGetterResult(_record.hasOemRecord);
    }
    int32_t getPhysLoc(physloc_t& location) const { return copyValue(_record.location, location); }
    int32_t getPhysLocStr(std::string& text) const; // begins with the last byte: "FF-FF-FF-FF-FF-03-FF-41"
    int32_t getPowerSupplyRedundancyGroupId(int& id) const
    {
        return copyAndCheckAvailability(-1, _record.redundancyGroupId, id);
    }
    int32_t getPowerSupplyName(std::string& name) const { return copyAndCheckAvailability("", _record.name, name); }

    // These getters read the hardware at each call. If reading fails, the getters of the part number, the serial number
    // and the extended status return the last known value.
    int32_t getPowerSupplyPartNumber(std::string& number) const
    {
        return copyAndCheckAvailability("", readPartAndSerialNumber().part, number);
    }
    int32_t getPowerSupplySerialNumber(std::string& number) const
    {
        return copyAndCheckAvailability("", readPartAndSerialNumber().serial, number);
    }
    int32_t getPowerSupplyStatus(powerSupplyStatusEnum& status) const;
    int32_t getPowerSupplyTotalOutputPower(unsigned int& watts) const;
    int32_t getPowerSupplyExtendedStatus(powerSupplyExtendedStatusEnum& status) const;

    struct LiveState {
        powerSupplyStatusEnum status = powerSupplyStatusEnum::unknown;
        bool isConfirmed = true;             // false if the status may be wrong because of a busy BMC
        std::optional<uint32_t> outputPower; // in watts
    };
    LiveState readLiveState() const;
    // Reads both numbers from the inventory record of the power supply. Returns the last known numbers if the record
    // can't be read.
    powerSupplyData::PartAndSerialNumber readPartAndSerialNumber() const;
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
    // Reads the group's sensor at each call.
    int32_t getPowerSupplyRedundancyState(powerSupplyRedundancyStateEnum& state) const;
};

class PowerSupplyMRA : public DeviceAdapter<PowerSupplyMRADataObject> {};
class PowerSupplySubsystemMRA : public DeviceAdapter<PowerSupplyMRASubsystemDataObject> {};
class PowerSupplyRedundancyMRA : public DeviceAdapter<PowerSupplyMRARedundancyDataObject> {};

// These functions create an adapter, which the caller must delete.
PowerSupplyMRA* powerSupplyMRAFactory(Logger const& logger);
PowerSupplySubsystemMRA* powerSupplySubsystemMRAFactory(Logger const& logger);
PowerSupplyRedundancyMRA* powerSupplyRedundancyMRAFactory(Logger const& logger);
