#include "PowerSupplyMRA.h"

#include "DeviceLibrary.h"
#include "HexText.h"
#include "InventoryRecord.h"
#include "PowerController.h"
#include "SmBios.h"
#include "ZMVSettings.h"

namespace {

constexpr char sourceFile[] = "common/ManagedResourceAdapters/PowerSupplyMRA/PowerSupplyMRA";

using SupplyTables = DeviceTables<powerSupplyData>;

int inventoryOf(SDR_entry_t const& sensor, BMC_t& bmc)
{
    return BMC_FRU_match(&bmc, sensor.entityId, sensor.entityInstance, 16, 0);
}

// The numbers of the supplies as the firmware's tables list them. A supply takes the next complete pair.
class SupplyNumbers {
public:
    explicit SupplyNumbers(SmBios const& smBios) { smBios.getSystemPowerSupplies(_records); }

    void giveTo(powerSupplyData& supply)
    {
        while (_next < _records.size()) {
            auto const& record = *_records[_next++];
            if (record.serialNumber.empty() || record.modelPartNumber.empty())
                continue;
            supply.numbersAtStart = {record.modelPartNumber, record.serialNumber};
            return;
        }
    }

private:
    std::vector<DmiSystemPowerSupply*> _records;
    size_t _next = 0;
};

void takeFruNumbers(powerSupplyData::Numbers& numbers, BMC_t& bmc, SDR_entry_t const& sensor, Logger const& logger)
{
    InventoryRecord const fru(bmc, inventoryOf(sensor, bmc));
    if (fru.error()) {
        logger.info("BMC_FRU_read returned error code %x: %s\n", fru.error(), BMC_strerror(fru.error()));
        return;
    }
    if (auto const number = getText(fru->partNumber); !number.empty())
        numbers.part = number;
    if (auto const number = getText(fru->serialNumber); !number.empty())
        numbers.serial = number;
}

// The firmware's tables and the inventory may fill a number up with blanks.
bool isSameNumber(std::string left, std::string right)
{
    std::erase(left, ' ');
    std::erase(right, ' ');
    return left == right;
}

void addSupply(SupplyTables& tables, int32_t index, SupplyNumbers& numbers, Logger const& logger)
{
    auto const& sensor = tables.bmc->sensors[index];
    powerSupplyData supply = {makeDevice(sensor, index, sensor.oem, 0x01)};
    supply.type = isVirtualDevice(sensor) ? powerSupplyTypeEnum::virtualSupply : powerSupplyTypeEnum::physical;
    numbers.giveTo(supply);
    if (!sensor.oem)
        takeFruNumbers(supply.numbersAtStart, *tables.bmc, sensor, logger);
    supply.numbers = supply.numbersAtStart;
    tables.devices.push_back(std::move(supply));
}

bool isAbout(SDR_other_t const& association, Entity const& entity)
{
    if (association.recordType != sdrEntityAssociation || association.containerId != entity.id)
        return false;
    auto const contained = getContainedEntities(association);
    return association.containerInstance == entity.instance ||
           std::find(contained.begin(), contained.end(), entity) != contained.end();
}

// Only the supplies that stand before the sensor in the list can join.
void addAssociatedGroups(SupplyTables& tables, int32_t index)
{
    auto const& sensor = tables.bmc->sensors[index];
    Entity const entity = {sensor.entityId, static_cast<uint8_t>(sensor.entityInstance & 0x7F)};
    for (auto const& association : tables.bmc->others) {
        if (!isAbout(association, entity))
            continue;
        auto const groupId = static_cast<int32_t>(tables.groups.size());
        if (auto const members = tables.addGroupMembers(association, groupId))
            tables.groups.push_back({.id = groupId,
                                     .minRequired = members,
                                     .minRequiredToRun = std::max(members - 1, 1),
                                     .sensorIndex = index});
    }
}

void addGroups(SupplyTables& tables, int32_t index)
{
    constexpr uint8_t powerUnitEntity = 19;
    auto const& sensor = tables.bmc->sensors[index];
    if (auto const group = parseRedundancyGroup(sensor.oem, index))
        tables.groups.push_back(*group);
    else if (sensor.oem || sensor.entityId == powerUnitEntity)
        addAssociatedGroups(tables, index);
}

void readRecords(SupplyTables& tables, SupplyNumbers numbers, Logger const& logger)
{
    constexpr uint8_t powerSupplySensor = 8, powerUnitSensor = 9, powerSupplyEntity = 10;
    for (int32_t i = 0; i < std::ssize(tables.bmc->sensors); ++i) {
        auto const& sensor = tables.bmc->sensors[i];
        if (sensor.sensorType != powerSupplySensor && sensor.sensorType != powerUnitSensor)
            continue;
        if (sensor.eventReadingType == readingSensorSpecific && sensor.entityId == powerSupplyEntity)
            addSupply(tables, i, numbers, logger);
        else if (sensor.eventReadingType == readingRedundancy)
            addGroups(tables, i);
    }
}

// Empty when the firmware's tables don't tell the power controller's version.
std::string versionFromSmBios(SmBios const& smBios)
{
    constexpr uint16_t powerController = 4;
    std::string version;
    std::vector<DmiVRTVersionIndicator*> indicators;
    smBios.getVRTVersionIndicator(indicators);
    if (indicators.empty()) {
        if (auto const* rom = smBios.getVRTRedundantROM())
            version = rom->firmwareVersion;
    }
    for (auto const* indicator : indicators) {
        if (indicator->firmwareType == powerController)
            version = indicator->versionText;
    }
    return version;
}

std::string controllerVersion; // under the library's lock

// A version that can't be read stays as an earlier opening found it.
void updateControllerVersion(std::string const& fromSmBios, Logger const& logger)
{
    if (fromSmBios.empty() || fromSmBios == "0.0")
        get_pic_version(logger, controllerVersion);
    else
        controllerVersion = fromSmBios;
}

std::unique_ptr<SupplyTables> openLibrary(Logger const& logger)
{
    auto bmc = ZMV::openBmc(ZMV::BmcPreload::sensors);
    if (!bmc)
        return nullptr;
    auto tables = std::make_unique<SupplyTables>(SupplyTables{.bmc = std::move(bmc)});
    SmBios smBios(logger);
    bool const scanned = smBios.scan() == 0;
    readRecords(*tables, SupplyNumbers(smBios), logger);
    tables->updateDeviceCounts();
    updateControllerVersion(scanned ? versionFromSmBios(smBios) : "", logger);
    return tables;
}

SharedDeviceTables<powerSupplyData> library(openLibrary);

powerSupplySubsystemData readSubsystem(SupplyTables const& tables, Logger const& logger)
{
    if (controllerVersion.empty())
        get_pic_version(logger, controllerVersion);
    return {tables.deviceCounts, controllerVersion};
}

using PowerSupplyMRAOrBMC = TableAdapter<PowerSupplyMRA, library, &SupplyTables::devices>;
using PowerSupplySubsystemMRAOrBMC = SingleRecordAdapter<PowerSupplySubsystemMRA, library, readSubsystem>;
using PowerSupplyRedundancyMRAOrBMC = TableAdapter<PowerSupplyRedundancyMRA, library, &SupplyTables::groups>;

bool isOwnController(BMC_t const& bmc, uint8_t firstDevice, uint8_t lastDevice)
{
    return bmc.manufacturerId == ZMV::settings::ipmiManufacturer && bmc.deviceId >= firstDevice &&
           bmc.deviceId <= lastDevice;
}

powerSupplyStatusEnum statusOf(LiveReading const& reading, bool fruPresent, Logger const& logger)
{
    using Status = powerSupplyStatusEnum;
    constexpr MaskRule<Status> troubles[] = {
        {0x04, Status::predictiveFailure}, {0x08, Status::inputLost}, {0x72, Status::failed}};

    if (reading.code == BMC_NOT_READABLE)
        return fruPresent ? Status::ok : Status::notPresent;
    if (reading.code)
        return Status::unknown;
    auto const states = reading.value.maskedStates;
    if (!(states & 0x01) && !fruPresent)
        return Status::notPresent;
    if (auto const trouble = decodeState(troubles, states))
        return *trouble;
    if (fruPresent || states == 0x0001)
        return Status::ok;
    warnOfUnexpectedStates(logger, reading, {sourceFile, __LINE__});
    return Status::unknown;
}

bool givesPower(SDR_entry_t const& sensor)
{
    bool const converts = sensor.recordType == sdrFull && (sensor.factorM || sensor.factorB);
    return isSensorRecord(sensor) && isAnalogSensor(sensor) &&
           (sensor.eventReadingType == readingThreshold || converts);
}

// The extension of a supply's sensor when its power-management device tells an extended status.
std::optional<SDR_OEM_t> extendedStatusSource(int32_t sensorIndex)
{
    auto const tables = library.lock();
    if (!tables || !isOwnController(*tables->bmc, 0x11, 0x13))
        return std::nullopt;
    auto const* sensor = findSensor(tables.get(), sensorIndex);
    if (!sensor || !sensor->oem || !(sensor->oem->bytes[0x2D] & 0x1F) || !(sensor->oem->bytes[0x2A] & 0x02))
        return std::nullopt;
    return *sensor->oem;
}

using Extended = powerSupplyExtendedStatusEnum;

// The first register in the low byte, the second one in the high byte.
constexpr MaskRule<Extended> extendedStatusRules[] = {
    {0x0010, Extended::inputLoss},
    {0x0001, Extended::error},
    {0x00C0, Extended::fanFailure},
    {0x0002, Extended::overVoltage},
    {0x0004, Extended::overCurrent},
    {0x0008, Extended::overTemperature},
    {0x0100, Extended::inputVoltageHigh},
    {0x0200, Extended::inputVoltageLow},
    {0x0400, Extended::outputVoltageHigh},
    {0x0800, Extended::outputVoltageLow},
    {0x1000, Extended::inletTemperatureHigh},
    {0x2000, Extended::internalTemperatureHigh},
    {0x4000, Extended::auxiliaryVoltageHigh},
    {0x8000, Extended::auxiliaryVoltageLow},
};

// Nothing when the registers can't be read.
std::optional<Extended> readExtendedStatus(SDR_OEM_t const& oem, Logger const& logger)
{
    uint16_t const address = oem.bytes[0x10];
    uint8_t const bus = oem.bytes[0x0F] >> 6;
    uint16_t first = 0;
    uint16_t second = 0;
    if (!rd_tumultor_reg(logger, address, bus, oem.bytes[0x2B], first) ||
        !rd_tumultor_reg(logger, address, bus, oem.bytes[0x2C], second))
        return std::nullopt;
    return decodeState(extendedStatusRules, static_cast<uint16_t>((first & 0xFF) | second << 8))
        .value_or(Extended::none);
}

} // namespace

PowerSupplyMRADataObject::LiveState PowerSupplyMRADataObject::liveState() const
{
    auto const tables = library.lock();
    auto const reading = readSensor(tables.get(), _record.sensorIndex, _logger);
    bool const fruTellsPresence = reading.sensor && isOwnController(*tables->bmc, 0x30, 0x33);
    bool const fruPresent =
        fruTellsPresence && !InventoryRecord(*tables->bmc, inventoryOf(*reading.sensor, *tables->bmc)).error();

    LiveState state = {.status = statusOf(reading, fruPresent, _logger)};
    state.isConfirmed =
        reading.code != BMC_NOT_READABLE && !(fruTellsPresence && state.status == powerSupplyStatusEnum::notPresent);
    if (!reading.code && givesPower(*reading.sensor))
        state.outputPower = toIntegerOrZero<uint32_t>(reading.value.value);
    return state;
}

// The supply may have been replaced since the start. Then the inventory tells another serial number, or none while the
// bay is empty.
powerSupplyData::Numbers PowerSupplyMRADataObject::numbers() const
{
    auto const tables = library.lock();
    auto const* const sensor = findSensor(tables.get(), _record.sensorIndex);
    if (!sensor)
        return _record.numbers;
    InventoryRecord const fru(*tables->bmc, inventoryOf(*sensor, *tables->bmc));
    if (fru.error())
        return _record.numbers;
    powerSupplyData::Numbers const told = {getText(fru->partNumber), getText(fru->serialNumber)};
    if (!told.serial.empty() && isSameNumber(told.serial, _record.numbersAtStart.serial))
        _record.numbers = _record.numbersAtStart;
    else if (!told.serial.empty() || _record.numbers.serial.empty())
        _record.numbers = told;
    return _record.numbers;
}

int32_t PowerSupplyMRADataObject::getPowerSupplyStatus(powerSupplyStatusEnum& status) const
{
    return copyAndCheckAvailability({}, liveState().status, status);
}

int32_t PowerSupplyMRADataObject::getPowerSupplyTotalOutputPower(unsigned int& watts) const
{
    auto const power = liveState().outputPower;
    watts = power.value_or(0);
    return toGetterResult(power.has_value());
}

int32_t PowerSupplyMRADataObject::getPowerSupplyExtendedStatus(powerSupplyExtendedStatusEnum& status) const
{
    if (auto const source = extendedStatusSource(_record.sensorIndex))
        _record.extendedStatus = readExtendedStatus(*source, _logger).value_or(_record.extendedStatus);
    return copyValue(_record.extendedStatus, status);
}

int32_t PowerSupplyMRADataObject::getPhysLocStr(std::string& text) const
{
    auto bytes = std::to_array(_record.location.bytes);
    std::reverse(bytes.begin(), bytes.end());
    return copyValue(toHexDigits(bytes, "-"), text);
}

int32_t PowerSupplyMRARedundancyDataObject::getPowerSupplyRedundancyState(powerSupplyRedundancyStateEnum& state) const
{
    auto const tables = library.lock();
    auto const reading = readSensor(tables.get(), _record.sensorIndex, _logger);
    auto const now = decodeRedundancyState(reading, {redundancyRules}, _logger, {sourceFile, __LINE__});
    return copyAndCheckAvailability({}, now, state);
}

PowerSupplyMRA* powerSupplyMRAFactory(Logger const& logger)
{
    return new PowerSupplyMRAOrBMC(logger, "PowerSupplyMRA");
}

PowerSupplySubsystemMRA* powerSupplySubsystemMRAFactory(Logger const& logger)
{
    return new PowerSupplySubsystemMRAOrBMC(logger, "PowerSupplySubsystemMRA");
}

PowerSupplyRedundancyMRA* powerSupplyRedundancyMRAFactory(Logger const& logger)
{
    return new PowerSupplyRedundancyMRAOrBMC(logger, "PowerSupplyRedundancyMRA");
}
