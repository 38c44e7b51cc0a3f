#include "FanMRA.h"

#include "DeviceLibrary.h"
#include "LocationText.h"

namespace {

constexpr char sourceFile[] = "common/ManagedResourceAdapters/FanMRA/FanMRA";

using FanTables = DeviceTables<fanData>;

fanTypeEnum typeAt(physloc_t const& location)
{
    using Type = fanTypeEnum;
    constexpr Type byLocationKind[16] = {
        Type::unknown, Type::processor, Type::processor,   Type::unknown, Type::powerSupplyBays,
        Type::unknown, Type::chassis,   Type::memoryBoard, Type::unknown, Type::memoryBoard,
    };
    return byLocationKind[location.bytes[0] >> 4];
}

fanSpeedUnit speedUnitOf(SDR_entry_t const& sensor)
{
    constexpr uint8_t revolutionsPerMinute = 18;
    if (sensor.baseUnit == revolutionsPerMinute)
        return fanSpeedUnit::revolutionsPerMinute;
    return sensor.units1 & 1 ? fanSpeedUnit::percent : fanSpeedUnit::none;
}

void addFan(FanTables& tables, int32_t index, SDR_OEM_t const* oem)
{
    auto const& sensor = tables.bmc->sensors[index];
    fanData fan = {makeDevice(sensor, index, oem, 0x04)};
    fan.type = isVirtualDevice(sensor) ? fanTypeEnum::softwareDefined : typeAt(sensor.location);
    tables.devices.push_back(std::move(fan));
}

// A fan may have several sensors. Its availability is always told by a sensor of its own; of the others only those for
// performance and severity take the place of the sensor that a known fan is read from.
void addSensor(FanTables& tables, int32_t index)
{
    auto const& sensor = tables.bmc->sensors[index];
    auto const known = std::find_if(tables.devices.begin(), tables.devices.end(),
                                    [&](auto const& fan) { return fan.id == sensor.entityInstance; });
    switch (sensor.eventReadingType) {
    case readingAvailability: return addFan(tables, index, sensor.oem);
    case readingThreshold:
    case readingLimit:
        if (known == tables.devices.end())
            addFan(tables, index, nullptr);
        return;
    case readingPerformance:
    case readingUnspecified:
    case readingSeverity:
        if (known == tables.devices.end())
            addFan(tables, index, nullptr);
        else
            known->sensorIndex = index;
        return;
    case readingRedundancy:
        if (auto const group = parseRedundancyGroup(sensor.oem, index))
            tables.groups.push_back(*group);
        return;
    }
}

// Groups by association are numbered by themselves, whatever numbers the records' own groups have.
void addAssociatedGroups(FanTables& tables, int32_t index, int32_t& nextGroupId)
{
    auto const& sensor = tables.bmc->sensors[index];
    for (auto const& association : tables.bmc->others) {
        if (association.recordType != sdrEntityAssociation || association.containerId != sensor.entityId ||
            association.containerInstance != (sensor.entityInstance & 0x7F))
            continue;
        if (auto const members = tables.addGroupMembers(association, nextGroupId)) {
            auto const required = std::max(members - 1, 1);
            tables.groups.push_back(
                {.id = nextGroupId++, .minRequired = required, .minRequiredToRun = required, .sensorIndex = index});
        }
    }
}

void readRecords(FanTables& tables)
{
    constexpr uint8_t fanSensor = 4, coolingDeviceSensor = 10;
    auto const& sensors = tables.bmc->sensors;
    for (int32_t i = 0; i < std::ssize(sensors); ++i)
        if (isSensorRecord(sensors[i]) && sensors[i].sensorType == fanSensor)
            addSensor(tables, i);
    for (auto& fan : tables.devices)
        fan.speedUnit = speedUnitOf(sensors[fan.sensorIndex]);

    int32_t nextGroupId = 0;
    for (int32_t i = 0; i < std::ssize(sensors); ++i)
        if (isSensorRecord(sensors[i]) && sensors[i].sensorType == coolingDeviceSensor &&
            (sensors[i].eventReadingType == readingRedundancy || sensors[i].eventReadingType == readingSeverity))
            addAssociatedGroups(tables, i, nextGroupId);
}

std::unique_ptr<FanTables> openLibrary(Logger const&)
{
    auto bmc = ZMV::openBmc(ZMV::BmcPreload::sensors);
    if (!bmc)
        return nullptr;
    auto tables = std::make_unique<FanTables>(FanTables{.bmc = std::move(bmc)});
    readRecords(*tables);
    tables->updateDeviceCounts();
    return tables;
}

SharedDeviceTables<fanData> library(openLibrary);

using FanMRAOrBMC = TableAdapter<FanMRA, library, &FanTables::devices>;
using FanSubsystemMRAOrBMC = SingleRecordAdapter<FanSubsystemMRA, library, [](FanTables const& tables, Logger const&) {
    return tables.deviceCounts;
}>;
using FanRedundancyMRAOrBMC = TableAdapter<FanRedundancyMRA, library, &FanTables::groups>;

// Nothing when the states are none that this kind of reading has.
std::optional<fanStatusEnum> statusOf(uint8_t readingType, uint16_t states)
{
    using Status = fanStatusEnum;
    constexpr MaskRule<Status> limit[] = {{0x01, Status::ok}, {0x02, Status::failed}};
    constexpr MaskRule<Status> availability[] = {
        {0x100, Status::notPresent}, {0x10, Status::failed}, {0x40, Status::degraded}, {0x09, Status::ok}};
    constexpr MaskRule<Status> threshold[] = {{0xFB8, Status::failed}, {0x45, Status::degraded}};
    switch (readingType) {
    case readingLimit: return decodeState(limit, states);
    case readingAvailability: return decodeState(availability, states);
    case readingThreshold: return decodeState(threshold, states).value_or(states ? Status::unknown : Status::ok);
    default: return std::nullopt;
    }
}

} // namespace

FanMRADataObject::LiveState FanMRADataObject::liveState() const
{
    auto const tables = library.lock();
    auto const reading = readSensor(tables.get(), _record.sensorIndex, _logger);
    if (!reading.sensor)
        return {};
    if (reading.code == BMC_NOT_READABLE)
        return {.status = fanStatusEnum::notPresent, .isConfirmed = false, .speed = _record.lastSpeed};
    if (reading.code)
        return {.speed = _record.lastSpeed};

    auto const& sensor = *reading.sensor;
    auto const status = statusOf(sensor.eventReadingType, reading.value.maskedStates);
    if (!status)
        warnOfUnexpectedStates(_logger, reading, {sourceFile, __LINE__});
    LiveState state = {.status = status.value_or(fanStatusEnum::unknown)};
    if (_record.speedUnit == fanSpeedUnit::revolutionsPerMinute)
        state.speed = _record.lastSpeed = toIntegerOrZero<int32_t>(reading.value.value + 0.5);
    if (_record.speedUnit == fanSpeedUnit::percent)
        state.percentSpeed = reading.value.value;
    return state;
}

int32_t FanMRADataObject::getFanStatus(fanStatusEnum& status) const
{
    return copyAndCheckAvailability({}, liveState().status, status);
}

int32_t FanMRADataObject::getFanSpeed(int& revolutionsPerMinute) const
{
    auto const speed = _record.speedUnit == fanSpeedUnit::revolutionsPerMinute ? liveState().speed : std::nullopt;
    revolutionsPerMinute = speed.value_or(0);
    return toGetterResult(speed.has_value());
}

int32_t FanMRADataObject::getFanPercentSpeed(float& percent) const
{
    auto const speed = _record.speedUnit == fanSpeedUnit::percent ? liveState().percentSpeed : std::nullopt;
    percent = speed.value_or(0);
    return toGetterResult(speed.has_value());
}

int32_t FanMRADataObject::getPhysLocStr(std::string& text) const
{
    return copyValue(formatLocation(_record.location), text);
}

int32_t FanMRARedundancyDataObject::getFanRedundancyState(fanRedundancyStateEnum& state) const
{
    auto const tables = library.lock();
    auto const reading = readSensor(tables.get(), _record.sensorIndex, _logger);
    auto const now = decodeRedundancyState(reading, {redundancyRules, severityRules}, _logger, {sourceFile, __LINE__});
    return copyAndCheckAvailability({}, now, state);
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
