// What the power supply and the fan library are made of: tables of the devices and groups that the BMC's sensor data
// records describe, the adapters over them, and the live readings.
#pragma once

#include "BmcSession.h"
#include "DeviceMRA.h"
#include "LittleEndian.h"
#include "SensorRecords.h"
#include "hostTime.h"
#include "validText.h"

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
#include <utility>
#include <vector>

inline bool isVirtual(SDR_entry_t const& sensor)
{
    auto name = sensor.name;
    std::transform(name.begin(), name.end(), name.begin(), [](unsigned char c) { return std::toupper(c); });
    return name.find("VIRTUAL") != std::string::npos;
}

// The group that the maker's extension of a sensor's record defines, if there are an extension and a group.
inline std::optional<RedundancyGroup> definedGroup(SDR_OEM_t const* oem, int32_t sensorIndex)
{
    auto const word = oem ? littleEndian<uint16_t>(oem->bytes, 0x18) : 0;
    if (!(word & 1))
        return std::nullopt;
    return RedundancyGroup{.id = word >> 6 & 0x1F,
                           .minRequired = word >> 1 & 0x1F,
                           .minRequiredToRun = word >> 11 & 0x1F,
                           .sensorIndex = sensorIndex};
}

// The device behind a sensor. Without the maker's extension its number is its entity's; the extension has a bit for hot
// plugging, another one for each kind of device.
inline SensorDevice describeDevice(SDR_entry_t const& sensor, int32_t index, SDR_OEM_t const* oem, uint8_t hotPlugBit)
{
    SensorDevice device = {.id = sensor.entityInstance,
                           .sensorIndex = index,
                           .name = ZMV::validText(sensor.name),
                           .location = sensor.location};
    if (oem) {
        auto const group = definedGroup(oem, index);
        device.id = oem->bytes[0x2F] >> 2;
        device.redundancyGroupId = group ? group->id : -1;
        device.hasOemRecord = true;
        device.hotPluggable = (oem->bytes[0x2A] & hotPlugBit) && !isVirtual(sensor);
    }
    return device;
}

struct Entity {
    uint8_t id;
    uint8_t instance;
    friend bool operator==(Entity const&, Entity const&) = default;
};

// The entities that an association record lists, in their order.
inline std::vector<Entity> containedEntities(SDR_other_t const& association)
{
    auto const& ids = association.containedId;
    auto const& instances = association.containedInstance;
    bool const ranges = association.flags & 0x80;
    std::vector<Entity> entities;
    for (int i = 0; i < 4 && ids[i] != 0; i += ranges ? 2 : 1)
        for (int instance = instances[i]; instance <= instances[ranges ? i + 1 : i]; ++instance)
            entities.push_back({ids[i], static_cast<uint8_t>(instance)});
    return entities;
}

// What a sensor is, wherever it is listed.
inline auto identityOf(SDR_entry_t const& sensor)
{
    return std::tie(sensor.name, sensor.entityId, sensor.entityInstance, sensor.sensorType, sensor.eventReadingType);
}

// The known sensors as they are listed now, in the order in which they are known. An empty record stands for one that
// isn't listed any more.
inline std::vector<SDR_entry_t> inOrderOf(std::vector<SDR_entry_t> const& known, std::vector<SDR_entry_t> listed)
{
    std::vector<SDR_entry_t> ordered;
    for (auto const& sensor : known) {
        auto const found = std::ranges::find(listed, identityOf(sensor), identityOf);
        if (found == listed.end()) {
            ordered.emplace_back();
        } else {
            ordered.push_back(std::move(*found));
            listed.erase(found);
        }
    }
    return ordered;
}

// An open handle with the devices and groups that its records describe.
template <std::derived_from<SensorDevice> Device>
struct DeviceTables {
    ZMV::BmcHandle bmc;
    std::vector<Device> devices;
    std::vector<RedundancyGroup> groups;
    SubsystemNeeds needs;
    std::map<int32_t, std::pair<int, uint16_t>> lastReadings; // code and states by the sensor's index
    std::chrono::seconds lastAnswer = host::now();            // of any sensor, or the last attempt to have one

    // Puts the listed devices, up to the first one that is not in the table, into a group. Answers their number.
    int32_t join(SDR_other_t const& association, int32_t groupId)
    {
        int32_t members = 0;
        for (auto const& entity : containedEntities(association)) {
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

    int32_t countMembers(int32_t groupId) const
    {
        return std::count_if(devices.begin(), devices.end(),
                             [&](auto const& device) { return device.redundancyGroupId == groupId; });
    }

    // A BMC that was reset, as with each update of its firmware, may answer only those who open it anew. When no sensor
    // answers for several passes, a new handle takes the old one's place if it lists all that are needed. New firmware
    // may list them elsewhere.
    bool openAnew()
    {
        auto const now = host::now();
        if (now - lastAnswer < std::chrono::seconds(90))
            return false;
        lastAnswer = now;
        auto opened = ZMV::openBmc(ZMV::BmcLists::sensors);
        if (!opened)
            return false;
        opened->sensors = inOrderOf(bmc->sensors, std::move(opened->sensors));
        auto const isListed = [&](auto const& record) {
            return identityOf(opened->sensors[record.sensorIndex]) == identityOf(bmc->sensors[record.sensorIndex]);
        };
        if (!std::ranges::all_of(devices, isListed) || !std::ranges::all_of(groups, isListed))
            return false;
        bmc = std::move(opened);
        return true;
    }

    // To be called when both tables are complete.
    void summarise()
    {
        needs = {.minRequiredToRun = countMembers(-1), .maxPossible = int32_t(devices.size())};
        for (auto& group : groups) {
            group.maxSupported = countMembers(group.id);
            needs.minRequiredToRun += group.minRequiredToRun;
        }
    }
};

// The tables of a library, made when its handle is opened; the logger is that of the adapter which causes it.
template <class Device>
using DeviceLibrary = ZMV::Shared<std::unique_ptr<DeviceTables<Device>>, Logger>;

// A sensor as it reads now.
struct LiveReading {
    static constexpr int noSensor = -22;

    int code = noSensor;
    SDR_entry_t const* sensor = nullptr;
    BMC_reading_t value = {};
    bool isNews = true; // not what the sensor read last: only then what is wrong with it is logged
};

// The sensor of a record, null when there is none: the tables are null while the handle is closed, an index beyond the
// list comes from an earlier opening, -1 from a data object that no adapter has filled.
template <class Device>
SDR_entry_t const* sensorAt(DeviceTables<Device> const* tables, int32_t index)
{
    bool const exists = tables && index >= 0 && static_cast<size_t>(index) < tables->bmc->sensors.size();
    return exists ? &tables->bmc->sensors[index] : nullptr;
}

template <class Device>
LiveReading readSensor(DeviceTables<Device>* tables, int32_t index, Logger const& logger)
{
    LiveReading reading = {.sensor = sensorAt(tables, index)};
    if (reading.sensor) {
        reading.code = ZMV::askBmc(BMC_sensor_read, tables->bmc.get(), reading.sensor, &reading.value);
        if (reading.code == 0 || reading.code == BMC_NOT_READABLE)
            tables->lastAnswer = host::now();
        else if (tables->openAnew())
            return readSensor(tables, index, logger);
        std::pair const now(reading.code, reading.value.maskedStates);
        auto const [last, isFirst] = tables->lastReadings.try_emplace(index, now);
        reading.isNews = isFirst || std::exchange(last->second, now) != now;
    }
    if (reading.code && reading.isNews)
        logger.error("_read_sensor: BMC_sensor_read() return %d\n", reading.code);
    return reading;
}

// The place of a check, for the log.
struct SourceLine {
    char const* file;
    int line;
};

inline void warnOfStates(Logger const& logger, LiveReading const& reading, SourceLine const& check)
{
    if (!reading.isNews)
        return;
    logger.warn("Unexpected MaskedStates value 0x%X for sensor # 0x%02X, at %s:%d\n", reading.value.maskedStates,
                reading.sensor->sensorNumber, check.file, check.line);
}

// Which bits of a kind of reading tell the state of a group; exactly bit 0 is full redundancy in all of them.
struct RedundancyReading {
    uint8_t readingType;
    MaskRule<redundancyStateEnum> rules[3];
};
inline constexpr RedundancyReading redundancyReading = {readingRedundancy,
                                                        {{0x20, redundancyStateEnum::insufficientResources},
                                                         {0x1A, redundancyStateEnum::nonRedundant},
                                                         {0xC4, redundancyStateEnum::degraded}}};
inline constexpr RedundancyReading severityReading = {readingSeverity,
                                                      {{0x48, redundancyStateEnum::insufficientResources},
                                                       {0x24, redundancyStateEnum::nonRedundant},
                                                       {0x12, redundancyStateEnum::degraded}}};

inline redundancyStateEnum redundancyState(LiveReading const& reading, std::initializer_list<RedundancyReading> known,
                                           Logger const& logger, SourceLine const& check)
{
    if (reading.code)
        return redundancyStateEnum::unknown;
    auto const type = reading.sensor->eventReadingType;
    auto const states = reading.value.maskedStates;
    auto const kind = std::find_if(known.begin(), known.end(), [&](auto const& k) { return k.readingType == type; });
    if (kind == known.end()) {
        if (reading.isNews)
            logger.warn("Unexpected Event Reading Type 0x%X: MaskedStates=0x%X, at %s:%d\n", type, states, check.file,
                        check.line);
        return redundancyStateEnum::unknown;
    }
    if (states == 0x0001)
        return redundancyStateEnum::fullyRedundant;
    auto const state = firstMatch(kind->rules, states);
    if (!state)
        warnOfStates(logger, reading, check);
    return state.value_or(redundancyStateEnum::unknown);
}

// A reading without its fraction; 0 when it is no number that the integer can hold.
template <std::integral Integer>
Integer truncated(double value)
{
    using Limits = std::numeric_limits<Integer>;
    return value > Limits::min() - 1.0 && value < Limits::max() + 1.0 ? static_cast<Integer>(value) : 0;
}

// An adapter over the tables of its library (a DeviceLibrary), which it uses from its first to its last moment.
template <class Interface, auto& library>
class LibraryMRA : public Interface {
public:
    using DataObject = typename Interface::DataObject;

    LibraryMRA(Logger const& logger, char const* logSource) : _logger(loggerFor(logger, logSource)) { library.begin(); }
    ~LibraryMRA() override { library.end(); }
    LibraryMRA(LibraryMRA const&) = delete;
    LibraryMRA& operator=(LibraryMRA const&) = delete;

    int32_t getFirstData(bool, DataObject* data) override { return isGiven(data) ? deliverFirst(*data) : MRA_FAILED; }
    int32_t getNextData(bool, DataObject* data) override { return isGiven(data) ? deliverNext(*data) : MRA_FAILED; }
    int32_t commitSet(DataObject* data) override { return isGiven(data) ? MRA_OK : MRA_FAILED; }

protected:
    Logger const _logger;

private:
    virtual int32_t deliverFirst(DataObject& data) = 0;
    virtual int32_t deliverNext(DataObject& data) = 0;

    bool isGiven(DataObject const* data) const
    {
        if (!data)
            _logger.error("Passed in object is not expected type");
        return data;
    }
};

// Delivers the records of one of the library's tables.
template <class Interface, auto& library, auto table>
class TableMRA final : public LibraryMRA<Interface, library> {
    using Base = LibraryMRA<Interface, library>;
    using typename Base::DataObject;

public:
    using Base::Base;

private:
    int32_t deliverFirst(DataObject& data) override
    {
        _cursor = {};
        return deliverNext(data);
    }
    int32_t deliverNext(DataObject& data) override
    {
        auto const tables = library.open(this->_logger);
        if (!tables)
            return MRA_FAILED;
        return _cursor.next(tables.get()->*table, [&](auto const& record, int32_t place) { data.fill(record, place); });
    }

    ListCursor _cursor;
};

// Delivers one record for the whole library: what read(tables, logger) makes of its tables.
template <class Interface, auto& library, auto read>
class SingleRecordMRA final : public LibraryMRA<Interface, library> {
    using Base = LibraryMRA<Interface, library>;
    using typename Base::DataObject;

public:
    using Base::Base;

private:
    int32_t deliverFirst(DataObject& data) override
    {
        auto const tables = library.open(this->_logger);
        if (!tables)
            return MRA_FAILED;
        data.fill(read(*tables.get(), this->_logger), 0);
        return MRA_OK;
    }
    int32_t deliverNext(DataObject&) override { return MRA_NO_MORE_DATA; }
};
