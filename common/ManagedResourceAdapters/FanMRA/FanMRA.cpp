#include "FanMRA.h"

#include "DeviceLibrary.h"
#include "LocationText.h"

namespace {

constexpr char sourceFile[] = "common/ManagedResourceAdapters/FanMRA/FanMRA";

using FanTables = DeviceTables<fanData>;

// Returns the type of a fan, which depends on the kind of part at its location. The upper four bits of the first byte
// of a location contain the kind of part.
fanTypeEnum getFanTypeAt(physloc_t const& location)
{
    using Type = fanTypeEnum;
    constexpr Type typesByPartKind[16] = {
        Type::unknown, Type::processor, Type::processor,   Type::unknown, Type::powerSupplyBays,
        Type::unknown, Type::chassis,   Type::memoryBoard, Type::unknown, Type::memoryBoard,
    };
    return typesByPartKind[location.bytes[0] >> 4];
}

fanSpeedUnit getSpeedUnit(SDR_entry_t const& sensor)
{
    constexpr uint8_t revolutionsPerMinute = 18;
    if (sensor.baseUnit == revolutionsPerMinute)
        return fanSpeedUnit::revolutionsPerMinute;
    return sensor.units1 & 1 ? fanSpeedUnit::percent : fanSpeedUnit::none;
}

// Adds the fan to which a sensor belongs. `oem` is the OEM extension of the sensor's record. If `oem` is null, the data
// of the fan only comes from the standard fields of the record.
void addFan(FanTables& tables, int32_t sensorIndex, SDR_OEM_t const* oem)
{
    constexpr uint8_t hotPlugBit = 0x04;
    auto const& sensor = tables.bmc->sensors[sensorIndex];
    fanData fan = {makeDevice(sensor, sensorIndex, oem, hotPlugBit)};
    fan.type = isVirtualDevice(sensor) ? fanTypeEnum::softwareDefined : getFanTypeAt(sensor.location);
    tables.devices.push_back(std::move(fan));
}

// Adds the fan or the redundancy group that a sensor describes. If a fan has several sensors, its status and its speed
// are read from only one of the sensors.
void addFanOrGroup(FanTables& tables, int32_t sensorIndex)
{
    auto const& sensor = tables.bmc->sensors[sensorIndex];
    auto const knownFan = std::find_if(tables.devices.begin(), tables.devices.end(),
                                       [&](auto const& fan) { return fan.id == sensor.entityInstance; });
    switch (sensor.eventReadingType) {
    case readingAvailability: // each sensor of this kind belongs to a different fan
        return addFan(tables, sensorIndex, sensor.oem);
    case readingThreshold:
    case readingLimit:
        if (knownFan == tables.devices.end())
            addFan(tables, sensorIndex, nullptr);
        return;
    case readingPerformance:
    case readingUnspecified:
    case readingSeverity:
        if (knownFan == tables.devices.end())
            addFan(tables, sensorIndex, nullptr);
        else
            knownFan->sensorIndex = sensorIndex; // read the status and the speed from this sensor
        return;
    case readingRedundancy:
        if (auto const group = parseRedundancyGroup(sensor.oem, sensorIndex))
            tables.groups.push_back(*group);
        return;
    }
}

// Adds the redundancy groups that the BMC's entity association records define for a sensor. Numbers these groups
// consecutively, starting from nextGroupId. A group that is defined by an OEM extension may have the same id as one of
// these groups.
void addAssociatedGroups(FanTables& tables, int32_t sensorIndex, int32_t& nextGroupId)
{
    auto const& sensor = tables.bmc->sensors[sensorIndex];
    for (auto const& association : tables.bmc->others) {
        if (association.recordType != sdrEntityAssociation || association.containerId != sensor.entityId ||
            association.containerInstance != (sensor.entityInstance & 0x7F))
            continue;
        if (auto const memberCount = tables.addGroupMembers(association, nextGroupId)) {
            auto const required = std::max(memberCount - 1, 1);
            tables.groups.push_back({.id = nextGroupId++,
                                     .minRequired = required,
                                     .minRequiredToRun = required,
                                     .sensorIndex = sensorIndex});
        }
    }
}

// Fills the tables of fans and redundancy groups from the BMC's sensor data records.
void fillTables(FanTables& tables)
{
    constexpr uint8_t fanSensor = 4, coolingDeviceSensor = 10;
    auto const& sensors = tables.bmc->sensors;
    for (int32_t i = 0; i < std::ssize(sensors); ++i)
        if (isSensorRecord(sensors[i]) && sensors[i].sensorType == fanSensor)
            addFanOrGroup(tables, i);
    for (auto& fan : tables.devices)
        fan.speedUnit = getSpeedUnit(sensors[fan.sensorIndex]);

    int32_t nextGroupId = 0;
    for (int32_t i = 0; i < std::ssize(sensors); ++i)
        if (isSensorRecord(sensors[i]) && sensors[i].sensorType == coolingDeviceSensor &&
            (sensors[i].eventReadingType == readingRedundancy || sensors[i].eventReadingType == readingSeverity))
            addAssociatedGroups(tables, i, nextGroupId);
}

std::unique_ptr<FanTables> createFanTables(Logger const&)
{
    auto bmc = ZMV::openBmc(ZMV::BmcPreload::sensors);
    if (!bmc)
        return nullptr;
    auto tables = std::make_unique<FanTables>(FanTables{.bmc = std::move(bmc)});
    fillTables(*tables);
    tables->updateCounts();
    return tables;
}

SharedDeviceTables<fanData> sharedFanTables(createFanTables);

using FanMRAOrBMC = TableAdapter<FanMRA, sharedFanTables, &FanTables::devices>;
using FanSubsystemMRAOrBMC =
    SingleRecordAdapter<FanSubsystemMRA, sharedFanTables,
                        [](FanTables const& tables, Logger const&) { return tables.deviceCounts; }>;
using FanRedundancyMRAOrBMC = TableAdapter<FanRedundancyMRA, sharedFanTables, &FanTables::groups>;

// Determines the status of a fan from the states that its sensor reports. Returns std::nullopt if there is no rule for
// the reading type. If there is no rule for the states, returns `ok` or `unknown` for a sensor with thresholds, and
// std::nullopt for other sensors.
std::optional<fanStatusEnum> decodeStatus(uint8_t readingType, uint16_t states)
{
    using Status = fanStatusEnum;
    constexpr MaskRule<Status> limitRules[] = {{0x01, Status::ok}, {0x02, Status::failed}};
    constexpr MaskRule<Status> availabilityRules[] = {
        {0x100, Status::notPresent}, {0x10, Status::failed}, {0x40, Status::degraded}, {0x09, Status::ok}};
    constexpr MaskRule<Status> thresholdRules[] = {{0xFB8, Status::failed}, {0x45, Status::degraded}};
    switch (readingType) {
    case readingLimit: return decodeState(limitRules, states);
    case readingAvailability: return decodeState(availabilityRules, states);
    case readingThreshold: return decodeState(thresholdRules, states).value_or(states ? Status::unknown : Status::ok);
    default: return std::nullopt;
    }
}

} // namespace

FanMRADataObject::LiveState FanMRADataObject::readLiveState() const
{
    auto const tables = sharedFanTables.lock();
    auto const reading = readSensor(tables.get(), _record.sensorIndex, _logger);
    if (!reading.sensor)
        return {};
    if (reading.code == BMC_NOT_READABLE)
        return {.status = fanStatusEnum::notPresent, .isConfirmed = false, .speed = _record.lastSpeed};
    if (reading.code)
        return {.speed = _record.lastSpeed};

    auto const& sensor = *reading.sensor;
    auto const status = decodeStatus(sensor.eventReadingType, reading.value.maskedStates);
    if (!status)
        warnOfNewUnexpectedStates(_logger, reading, {sourceFile, __LINE__});
    LiveState state = {.status = status.value_or(fanStatusEnum::unknown)};
    if (_record.speedUnit == fanSpeedUnit::revolutionsPerMinute)
        state.speed = _record.lastSpeed = toIntegerOrZero<int32_t>(reading.value.value + 0.5);
    if (_record.speedUnit == fanSpeedUnit::percent)
        state.percentSpeed = reading.value.value;
    return state;
}

int32_t FanMRADataObject::getFanStatus(fanStatusEnum& status) const
{
    return copyAndCheckAvailability({}, readLiveState().status, status);
}

int32_t FanMRADataObject::getFanSpeed(int& revolutionsPerMinute) const
{
    auto const speed = _record.speedUnit == fanSpeedUnit::revolutionsPerMinute ? readLiveState().speed : std::nullopt;
    revolutionsPerMinute = speed.value_or(0);
    return toGetterResult(speed.has_value());
}

int32_t FanMRADataObject::getFanPercentSpeed(float& percent) const
{
    auto const speed = _record.speedUnit == fanSpeedUnit::percent ? readLiveState().percentSpeed : std::nullopt;
    percent = speed.value_or(0);
    return toGetterResult(speed.has_value());
}

int32_t FanMRADataObject::getPhysLocStr(std::string& text) const
{
    return copyValue(formatLocation(_record.location), text);
}

int32_t FanMRARedundancyDataObject::getFanRedundancyState(fanRedundancyStateEnum& state) const
{
    auto const tables = sharedFanTables.lock();
    auto const reading = readSensor(tables.get(), _record.sensorIndex, _logger);
    auto const currentState =
        decodeRedundancyState(reading, {redundancyRules, severityRules}, _logger, {sourceFile, __LINE__});
    return copyAndCheckAvailability({}, currentState, state);
}

FanMRA* fanMRAFactory(Logger const& logger)
{
    return new FanMRAOrBMC(logger, "FanMRAOrBMC");
}

FanSubsystemMRA* fanSubsystemMRAFactory(Logger const& logger)
{
    return new FanSubsystemMRAOrBMC(logger, "FanSubsystemMRAOrBMC");
}

FanRedundancyMRA* fanRedundancyMRAFactory(Logger const& logger)
{
    return new FanRedundancyMRAOrBMC(logger, "FanRedundancyMRAOrBMC");
}
