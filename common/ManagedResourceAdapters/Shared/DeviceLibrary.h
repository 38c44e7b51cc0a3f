// Code that the power supply library and the fan library share:
// - tables of the devices and redundancy groups that the BMC's sensor data records describe
// - adapters that return the records of these tables
// - functions that read the sensors
#pragma once

#include "BmcSession.h"
#include "DeviceAdapter.h"
#include "LittleEndian.h"
#include "SensorRecords.h"
#include "hostTime.h"
#include "toValidText.h"

#include <algorithm>
#include <cctype>
#include <chrono>
#include <concepts>
#include <initializer_list>
#include <limits>
#include <map>
#include <memory>
#include <optional>
#include <tuple>
#include <type_traits>
#include <utility>
#include <vector>

inline bool isVirtualDevice(SDR_entry_t const& sensor)
{
    auto name = sensor.name;
    std::transform(name.begin(), name.end(), name.begin(), [](unsigned char c) { return std::toupper(c); });
    return name.find("VIRTUAL") != std::string::npos;
}

// Returns the redundancy group that the OEM extension of a sensor data record defines. Returns std::nullopt if the
// extension defines no group, or if `oem` is null because the record has no extension.
inline std::optional<RedundancyGroup> parseRedundancyGroup(SDR_OEM_t const* oem, int32_t sensorIndex)
{
    auto const word = oem ? readLittleEndian<uint16_t>(oem->bytes, 0x18) : 0;
    if (!(word & 1))
        return std::nullopt;
    return RedundancyGroup{.id = word >> 6 & 0x1F,
                           .minRequired = word >> 1 & 0x1F,
                           .minRequiredToRun = word >> 11 & 0x1F,
                           .sensorIndex = sensorIndex};
}

// Makes a record of the device that a sensor belongs to. `oem` is the OEM extension of the sensor data record, or null.
// hotPlugBit is the bit of the extension that marks this kind of device as hot-pluggable. If `oem` is null, the id of
// the device is its IPMI entity instance.
inline SensorDevice makeDevice(SDR_entry_t const& sensor, int32_t sensorIndex, SDR_OEM_t const* oem, uint8_t hotPlugBit)
{
    SensorDevice device = {.id = sensor.entityInstance,
                           .sensorIndex = sensorIndex,
                           .name = ZMV::toValidText(sensor.name),
                           .location = sensor.location};
    if (oem) {
        auto const group = parseRedundancyGroup(oem, sensorIndex);
        device.id = oem->bytes[0x2F] >> 2;
        device.redundancyGroupId = group ? group->id : -1;
        device.hasOemRecord = true;
        device.hotPluggable = (oem->bytes[0x2A] & hotPlugBit) && !isVirtualDevice(sensor);
    }
    return device;
}

struct Entity {
    uint8_t id;
    uint8_t instance;
    friend bool operator==(Entity const&, Entity const&) = default;
};

// Returns the entities that an association record lists, in the order of the record.
inline std::vector<Entity> getContainedEntities(SDR_other_t const& association)
{
    auto const& ids = association.containedId;
    auto const& instances = association.containedInstance;
    bool const areRanges = association.flags & 0x80;
    std::vector<Entity> entities;
    for (int i = 0; i < 4 && ids[i] != 0; i += areRanges ? 2 : 1)
        for (int instance = instances[i]; instance <= instances[areRanges ? i + 1 : i]; ++instance)
            entities.push_back({ids[i], static_cast<uint8_t>(instance)});
    return entities;
}

// Returns the fields that identify a sensor. The index in the BMC's list doesn't identify a sensor, because the list
// may have another order after a firmware update.
inline auto getIdentifyingFields(SDR_entry_t const& sensor)
{
    return std::tie(sensor.name, sensor.entityId, sensor.entityInstance, sensor.sensorType, sensor.eventReadingType);
}

// Searches a new list for the sensors in the list `known`, and returns their new records in the order of `known`. If a
// sensor is missing from the new list, the result contains an empty record for this sensor.
inline std::vector<SDR_entry_t> findKnownSensors(std::vector<SDR_entry_t> const& known,
                                                 std::vector<SDR_entry_t> newList)
{
    std::vector<SDR_entry_t> foundSensors;
    for (auto const& sensor : known) {
        auto const found = std::ranges::find(newList, getIdentifyingFields(sensor), getIdentifyingFields);
        if (found == newList.end()) {
            foundSensors.emplace_back();
        } else {
            foundSensors.push_back(std::move(*found));
            newList.erase(found);
        }
    }
    return foundSensors;
}

// An open BMC handle, with the devices and redundancy groups that its sensor data records describe.
template <std::derived_from<SensorDevice> Device>
struct DeviceTables {
    ZMV::BmcHandle bmc;
    std::vector<Device> devices;
    std::vector<RedundancyGroup> groups;
    DeviceCounts deviceCounts;
    // The result code and the states that each sensor returned last. The key is the index of the sensor.
    std::map<int32_t, std::pair<int, uint16_t>> lastReadings;
    // The time when a sensor last responded, or the time of the last attempt to reopen the BMC if this attempt was
    // later.
    std::chrono::seconds lastResponse = host::getMonotonicSeconds();

    // Adds the devices of an association record to a redundancy group. Stops at the first device that is not in the
    // table. Returns the number of devices that were added.
    int32_t addGroupMembers(SDR_other_t const& association, int32_t groupId)
    {
        int32_t members = 0;
        for (auto const& entity : getContainedEntities(association)) {
            auto const device = std::find_if(devices.begin(), devices.end(), [&](auto const& candidate) {
                auto const& sensor = bmc->sensors[candidate.sensorIndex];
                return Entity{sensor.entityId, sensor.entityInstance} == entity;
            });
            if (device == devices.end())
                break;
            device->redundancyGroupId = groupId;
            ++members;
        }
        return members;
    }

    int32_t countGroupMembers(int32_t groupId) const
    {
        return std::count_if(devices.begin(), devices.end(),
                             [&](auto const& device) { return device.redundancyGroupId == groupId; });
    }

    // Replaces the BMC handle if no sensor has responded for 90 seconds. This is necessary after a reset of the BMC,
    // for example by a firmware update, because the BMC may ignore handles that were opened before the reset. Keeps the
    // old handle if the new handle doesn't list all sensors that the tables use. Returns whether the handle was
    // replaced.
    bool reopenBmcIfUnresponsive()
    {
        auto const now = host::getMonotonicSeconds();
        if (now - lastResponse < std::chrono::seconds(90))
            return false;
        lastResponse = now;
        auto opened = ZMV::openBmc(ZMV::BmcPreload::sensors);
        if (!opened)
            return false;
        // New firmware may list the sensors in another order. Restore the old order, because the tables refer to the
        // sensors by index.
        opened->sensors = findKnownSensors(bmc->sensors, std::move(opened->sensors));
        auto const isSensorFound = [&](auto const& record) {
            return getIdentifyingFields(opened->sensors[record.sensorIndex]) ==
                   getIdentifyingFields(bmc->sensors[record.sensorIndex]);
        };
        if (!std::ranges::all_of(devices, isSensorFound) || !std::ranges::all_of(groups, isSensorFound))
            return false;
        bmc = std::move(opened);
        return true;
    }

    // Counts all devices and the members of each group, and stores the numbers in deviceCounts and in the groups. Call
    // this function when both tables are complete.
    void updateCounts()
    {
        constexpr int32_t noGroup = -1;
        deviceCounts = {.minRequiredToRun = countGroupMembers(noGroup), .maxPossible = int32_t(devices.size())};
        for (auto& group : groups) {
            group.maxSupported = countGroupMembers(group.id);
            deviceCounts.minRequiredToRun += group.minRequiredToRun;
        }
    }
};

// The tables that all adapters of a library share. If the tables don't exist yet, the first adapter that needs them
// creates them, and logs problems with its own logger.
template <class Device>
using SharedDeviceTables = ZMV::SharedHandle<std::unique_ptr<DeviceTables<Device>>, Logger>;

// The result of reading a sensor.
struct LiveReading {
    static constexpr int noSensor = -22;

    int code = noSensor; // noSensor or the result of BMC_sensor_read
    SDR_entry_t const* sensor = nullptr;
    BMC_reading_t value = {};
    // False if the previous reading of this sensor had the same code and the same states. In this case, don't log
    // problems again.
    bool hasChanged = true;
};

// Returns the sensor with this index, or null in these cases:
// - The BMC handle is closed, so there are no tables.
// - The index is from an earlier BMC handle, which listed more sensors.
// - The index is -1, the initial value in a data object that no adapter has filled yet.
template <class Device>
SDR_entry_t const* findSensor(DeviceTables<Device> const* tables, int32_t index)
{
    bool const exists = tables && index >= 0 && static_cast<size_t>(index) < tables->bmc->sensors.size();
    return exists ? &tables->bmc->sensors[index] : nullptr;
}

// Reads a sensor. If no sensor has responded for 90 seconds, tries to reopen the BMC and to read the sensor again.
template <class Device>
LiveReading readSensor(DeviceTables<Device>* tables, int32_t index, Logger const& logger)
{
    LiveReading reading = {.sensor = findSensor(tables, index)};
    if (reading.sensor) {
        reading.code = ZMV::callBmc(BMC_sensor_read, tables->bmc.get(), reading.sensor, &reading.value);
        if (reading.code == 0 || reading.code == BMC_NOT_READABLE)
            tables->lastResponse = host::getMonotonicSeconds();
        else if (tables->reopenBmcIfUnresponsive())
            return readSensor(tables, index, logger);
        std::pair const codeAndStates(reading.code, reading.value.maskedStates);
        auto const [last, isFirst] = tables->lastReadings.try_emplace(index, codeAndStates);
        reading.hasChanged = isFirst || std::exchange(last->second, codeAndStates) != codeAndStates;
    }
    if (reading.code && reading.hasChanged)
        logger.error("_read_sensor: BMC_sensor_read() return %d\n", reading.code);
    return reading;
}

// The position in the source code that some log messages contain.
struct SourceLine {
    char const* file;
    int line;
};

inline void warnOfNewUnexpectedStates(Logger const& logger, LiveReading const& reading, SourceLine const& source)
{
    if (!reading.hasChanged)
        return;
    logger.warn("Unexpected MaskedStates value 0x%X for sensor # 0x%02X, at %s:%d\n", reading.value.maskedStates,
                reading.sensor->sensorNumber, source.file, source.line);
}

// Describes how sensors with a certain reading type report the state of a redundancy group. There is no rule for full
// redundancy, because all sensors report full redundancy by setting only bit 0.
struct RedundancyRules {
    uint8_t readingType;
    MaskRule<redundancyStateEnum> rules[3];
};
inline constexpr RedundancyRules redundancyRules = {readingRedundancy,
                                                    {{0x20, redundancyStateEnum::insufficientResources},
                                                     {0x1A, redundancyStateEnum::nonRedundant},
                                                     {0xC4, redundancyStateEnum::degraded}}};
inline constexpr RedundancyRules severityRules = {readingSeverity,
                                                  {{0x48, redundancyStateEnum::insufficientResources},
                                                   {0x24, redundancyStateEnum::nonRedundant},
                                                   {0x12, redundancyStateEnum::degraded}}};

inline redundancyStateEnum decodeRedundancyState(LiveReading const& reading,
                                                 std::initializer_list<RedundancyRules> supported, Logger const& logger,
                                                 SourceLine const& source)
{
    if (reading.code)
        return redundancyStateEnum::unknown;
    auto const type = reading.sensor->eventReadingType;
    auto const states = reading.value.maskedStates;
    auto const match =
        std::find_if(supported.begin(), supported.end(), [&](auto const& rules) { return rules.readingType == type; });
    if (match == supported.end()) {
        if (reading.hasChanged)
            logger.warn("Unexpected Event Reading Type 0x%X: MaskedStates=0x%X, at %s:%d\n", type, states, source.file,
                        source.line);
        return redundancyStateEnum::unknown;
    }
    if (states == 0x0001)
        return redundancyStateEnum::fullyRedundant;
    auto const state = decodeState(match->rules, states);
    if (!state)
        warnOfNewUnexpectedStates(logger, reading, source);
    return state.value_or(redundancyStateEnum::unknown);
}

// Returns the value without its fraction, or 0 if the value is not a number or out of range.
template <std::integral Integer>
Integer toIntegerOrZero(double value)
{
    using Limits = std::numeric_limits<Integer>;
    return value > Limits::min() - 1.0 && value < Limits::max() + 1.0 ? static_cast<Integer>(value) : 0;
}

// Base class for the adapters of a library. All these adapters read their data from sharedTables, an object of the type
// SharedDeviceTables. The tables are deleted together with the last adapter.
template <class Interface, auto& sharedTables>
class DeviceTablesAdapter : public Interface {
public:
    using typename Interface::DataObject;

    DeviceTablesAdapter(Logger const& logger, char const* logSource) : _logger(makeClassLogger(logger, logSource)) {}

    int32_t commitSet(DataObject* data) override { return checkNotNull(data) ? MRA_OK : MRA_FAILED; }

protected:
    bool checkNotNull(DataObject const* data) const
    {
        if (!data)
            _logger.error("Passed in object is not expected type");
        return data;
    }

    Logger const _logger;

private:
    typename std::remove_reference_t<decltype(sharedTables)>::User const _user{sharedTables};
};

// An adapter that returns the records of one table.
template <class Interface, auto& sharedTables, auto table>
class TableAdapter final : public DeviceTablesAdapter<Interface, sharedTables> {
public:
    using DeviceTablesAdapter<Interface, sharedTables>::DeviceTablesAdapter;
    using typename Interface::DataObject;

    int32_t getFirstData(bool forceGet, DataObject* data) override
    {
        if (data)
            _cursor = {};
        return getNextData(forceGet, data);
    }
    int32_t getNextData(bool /*forceGet*/, DataObject* data) override
    {
        if (!this->checkNotNull(data))
            return MRA_FAILED;
        auto const tables = sharedTables.open(this->_logger);
        if (!tables)
            return MRA_FAILED;
        return _cursor.visitNext(tables.get()->*table,
                                 [&](auto const& record, int32_t position) { data->fill(record, position); });
    }

private:
    ListCursor _cursor;
};

// An adapter that returns a single record. makeRecord(tables, logger) creates this record from the tables.
template <class Interface, auto& sharedTables, auto makeRecord>
class SingleRecordAdapter final : public DeviceTablesAdapter<Interface, sharedTables> {
public:
    using DeviceTablesAdapter<Interface, sharedTables>::DeviceTablesAdapter;
    using typename Interface::DataObject;

    int32_t getFirstData(bool /*forceGet*/, DataObject* data) override
    {
        if (!this->checkNotNull(data))
            return MRA_FAILED;
        auto const tables = sharedTables.open(this->_logger);
        if (!tables)
            return MRA_FAILED;
        data->fill(makeRecord(*tables.get(), this->_logger), 0);
        return MRA_OK;
    }
    int32_t getNextData(bool /*forceGet*/, DataObject* data) override
    {
        return this->checkNotNull(data) ? MRA_NO_MORE_DATA : MRA_FAILED;
    }
};
