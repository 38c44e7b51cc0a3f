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

// Returns the id of the inventory record of the power supply to which a sensor belongs.
int findInventoryRecordId(SDR_entry_t const& sensor, BMC_t& bmc)
{
    return BMC_FRU_match(&bmc, sensor.entityId, sensor.entityInstance, 16, 0);
}

// The part numbers and serial numbers of power supplies in the SMBIOS tables. The tables don't show which power supply
// has which numbers, so the numbers are assigned in the order of the tables.
class SmBiosPartAndSerialNumbers {
public:
    explicit SmBiosPartAndSerialNumbers(SmBios const& smBios) : _records(smBios.getAll<DmiSystemPowerSupply>()) {}

    // Gives a power supply the part number and the serial number of the next record. Skips records that lack one of
    // these numbers. Does nothing if no other records are left.
    void assignNextPartAndSerialNumber(powerSupplyData& supply)
    {
        while (_next < _records.size()) {
            auto const& record = *_records[_next++];
            if (record.serialNumber.empty() || record.modelPartNumber.empty())
                continue;
            supply.initialNumbers = {record.modelPartNumber, record.serialNumber};
            return;
        }
    }

private:
    std::vector<DmiSystemPowerSupply*> _records;
    size_t _next = 0;
};

using PartAndSerialNumber = powerSupplyData::PartAndSerialNumber;

// Replaces the part number and the serial number by those in the inventory record of the power supply. A number that is
// missing from the record stays unchanged.
void updateNumbersFromInventory(PartAndSerialNumber& numbers, BMC_t& bmc, SDR_entry_t const& sensor,
                                Logger const& logger)
{
    InventoryRecord const inventoryRecord(bmc, findInventoryRecordId(sensor, bmc));
    if (inventoryRecord.error()) {
        logger.info("BMC_FRU_read returned error code %x: %s\n", inventoryRecord.error(),
                    BMC_strerror(inventoryRecord.error()));
        return;
    }
    if (auto const number = getText(inventoryRecord->partNumber); !number.empty())
        numbers.part = number;
    if (auto const number = getText(inventoryRecord->serialNumber); !number.empty())
        numbers.serial = number;
}

// Compares two serial numbers, but ignores blanks. The SMBIOS tables and the inventory may pad the same serial number
// differently.
bool areEqualExceptBlanks(std::string left, std::string right)
{
    std::erase(left, ' ');
    std::erase(right, ' ');
    return left == right;
}

// Adds the power supply to which a sensor belongs.
void addPowerSupply(SupplyTables& tables, int32_t sensorIndex, SmBiosPartAndSerialNumbers& smBiosNumbers,
                    Logger const& logger)
{
    constexpr uint8_t hotPlugBit = 0x01;
    auto const& sensor = tables.bmc->sensors[sensorIndex];
    powerSupplyData supply = {makeDevice(sensor, sensorIndex, sensor.oem, hotPlugBit)};
    supply.type = isVirtualDevice(sensor) ? powerSupplyTypeEnum::virtualSupply : powerSupplyTypeEnum::physical;
    smBiosNumbers.assignNextPartAndSerialNumber(supply);
    if (!sensor.oem)
        updateNumbersFromInventory(supply.initialNumbers, *tables.bmc, sensor, logger);
    supply.lastKnownNumbers = supply.initialNumbers;
    tables.devices.push_back(std::move(supply));
}

// Returns whether an association record defines a redundancy group whose state this sensor reports.
bool definesGroupOfSensor(SDR_other_t const& association, Entity const& sensorEntity)
{
    if (association.recordType != sdrEntityAssociation || association.containerId != sensorEntity.id)
        return false;
    auto const contained = getContainedEntities(association);
    return association.containerInstance == sensorEntity.instance ||
           std::find(contained.begin(), contained.end(), sensorEntity) != contained.end();
}

// Adds the redundancy groups that the BMC's entity association records define for a sensor. Only power supplies that
// are already in the table become members of the groups. These are the power supplies whose sensors come before this
// sensor in the BMC's list.
void addAssociatedGroups(SupplyTables& tables, int32_t sensorIndex)
{
    auto const& sensor = tables.bmc->sensors[sensorIndex];
    Entity const sensorEntity = {sensor.entityId, static_cast<uint8_t>(sensor.entityInstance & 0x7F)};
    for (auto const& association : tables.bmc->others) {
        if (!definesGroupOfSensor(association, sensorEntity))
            continue;
        auto const groupId = static_cast<int32_t>(tables.groups.size());
        if (auto const memberCount = tables.addGroupMembers(association, groupId))
            tables.groups.push_back({.id = groupId,
                                     .minRequired = memberCount,
                                     .minRequiredToRun = std::max(memberCount - 1, 1),
                                     .sensorIndex = sensorIndex});
    }
}

// Adds the redundancy groups whose state a sensor reports. A group is defined either by the OEM extension of the
// sensor's record or by entity association records.
void addRedundancyGroups(SupplyTables& tables, int32_t sensorIndex)
{
    constexpr uint8_t powerUnitEntity = 19;
    auto const& sensor = tables.bmc->sensors[sensorIndex];
    if (auto const group = parseRedundancyGroup(sensor.oem, sensorIndex))
        tables.groups.push_back(*group);
    else if (sensor.oem || sensor.entityId == powerUnitEntity)
        addAssociatedGroups(tables, sensorIndex);
}

// Fills the tables of power supplies and redundancy groups from the BMC's sensor data records.
void fillTables(SupplyTables& tables, SmBiosPartAndSerialNumbers smBiosNumbers, Logger const& logger)
{
    constexpr uint8_t powerSupplySensor = 8, powerUnitSensor = 9, powerSupplyEntity = 10;
    for (int32_t i = 0; i < std::ssize(tables.bmc->sensors); ++i) {
        auto const& sensor = tables.bmc->sensors[i];
        if (sensor.sensorType != powerSupplySensor && sensor.sensorType != powerUnitSensor)
            continue;
        if (sensor.eventReadingType == readingSensorSpecific && sensor.entityId == powerSupplyEntity)
            addPowerSupply(tables, i, smBiosNumbers, logger);
        else if (sensor.eventReadingType == readingRedundancy)
            addRedundancyGroups(tables, i);
    }
}

// Returns the firmware version of the power controller, or an empty string if the SMBIOS tables don't contain it.
std::string findControllerVersion(SmBios const& smBios)
{
    constexpr uint16_t powerController = 4;
    std::string version;
    auto const indicators = smBios.getAll<DmiVRTVersionIndicator>();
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

// The firmware version of the power controller, or an empty string as long as it is unknown. Only used while
// sharedSupplyTables is locked.
std::string controllerVersion;

// Stores the version from the SMBIOS tables in controllerVersion. If the tables contain no version or "0.0", reads the
// version from the power controller. If reading fails, controllerVersion keeps its previous value.
void updateControllerVersion(std::string const& smBiosVersion, Logger const& logger)
{
    if (smBiosVersion.empty() || smBiosVersion == "0.0")
        get_pic_version(logger, controllerVersion);
    else
        controllerVersion = smBiosVersion;
}

std::unique_ptr<SupplyTables> createSupplyTables(Logger const& logger)
{
    auto bmc = ZMV::openBmc(ZMV::BmcPreload::sensors);
    if (!bmc)
        return nullptr;
    auto tables = std::make_unique<SupplyTables>(SupplyTables{.bmc = std::move(bmc)});
    SmBios smBios(logger);
    bool const isSmBiosReadable = smBios.scan() == 0;
    fillTables(*tables, SmBiosPartAndSerialNumbers(smBios), logger);
    tables->updateCounts();
    updateControllerVersion(isSmBiosReadable ? findControllerVersion(smBios) : "", logger);
    return tables;
}

SharedDeviceTables<powerSupplyData> sharedSupplyTables(createSupplyTables);

powerSupplySubsystemData readSubsystemRecord(SupplyTables const& tables, Logger const& logger)
{
    if (controllerVersion.empty())
        get_pic_version(logger, controllerVersion);
    return {tables.deviceCounts, controllerVersion};
}

using PowerSupplyMRAOrBMC = TableAdapter<PowerSupplyMRA, sharedSupplyTables, &SupplyTables::devices>;
using PowerSupplySubsystemMRAOrBMC =
    SingleRecordAdapter<PowerSupplySubsystemMRA, sharedSupplyTables, readSubsystemRecord>;
using PowerSupplyRedundancyMRAOrBMC = TableAdapter<PowerSupplyRedundancyMRA, sharedSupplyTables, &SupplyTables::groups>;

// Returns true if the manufacturer of the server has also made the BMC, and the device id of the BMC is in this range.
bool isServerManufacturersBmcModel(BMC_t const& bmc, uint8_t firstDeviceId, uint8_t lastDeviceId)
{
    return bmc.manufacturerId == ZMV::settings::ipmiManufacturer && bmc.deviceId >= firstDeviceId &&
           bmc.deviceId <= lastDeviceId;
}

// Determines the status of a power supply from the states that its sensor reports. If isInInventory is true, the power
// supply is present, even if the sensor reports that it is missing.
powerSupplyStatusEnum decodeStatus(LiveReading const& reading, bool isInInventory, Logger const& logger)
{
    using Status = powerSupplyStatusEnum;
    constexpr MaskRule<Status> problemRules[] = {
        {0x08, Status::inputLost}, {0x72, Status::failed}, {0x04, Status::predictiveFailure}};

    if (reading.code == BMC_NOT_READABLE)
        return isInInventory ? Status::ok : Status::notPresent;
    if (reading.code)
        return Status::unknown;
    auto const states = reading.value.maskedStates;
    if (!(states & 0x01) && !isInInventory)
        return Status::notPresent;
    if (auto const problem = decodeState(problemRules, states))
        return *problem;
    if (isInInventory || states == 0x0001)
        return Status::ok;
    warnOfNewUnexpectedStates(logger, reading, {sourceFile, __LINE__});
    return Status::unknown;
}

bool measuresOutputPower(SDR_entry_t const& sensor)
{
    bool const hasConversionFactors = sensor.recordType == sdrFull && (sensor.factorM || sensor.factorB);
    return isSensorRecord(sensor) && isAnalogSensor(sensor) &&
           (sensor.eventReadingType == readingThreshold || hasConversionFactors);
}

// Returns the OEM extension of a power supply's sensor record. readExtendedStatus() needs the extension, because it
// contains the addresses of the registers that show the cause of a problem. Returns std::nullopt if the power supply
// has no such registers, or if the connection to the BMC is closed.
std::optional<SDR_OEM_t> findExtensionWithStatusRegisters(int32_t sensorIndex)
{
    auto const tables = sharedSupplyTables.lock();
    if (!tables || !isServerManufacturersBmcModel(*tables->bmc, 0x11, 0x13))
        return std::nullopt;
    auto const* sensor = findSensor(tables.get(), sensorIndex);
    if (!sensor || !sensor->oem || !(sensor->oem->bytes[0x2D] & 0x1F) || !(sensor->oem->bytes[0x2A] & 0x02))
        return std::nullopt;
    return *sensor->oem;
}

using Extended = powerSupplyExtendedStatusEnum;

// The rules for the extended status. In the masks, the low byte belongs to the first status register, and the high byte
// to the second status register.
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

// Reads both registers with the extended status. Returns std::nullopt if one of them can't be read.
std::optional<Extended> readExtendedStatus(SDR_OEM_t const& oem, Logger const& logger)
{
    uint16_t const address = oem.bytes[0x10];
    uint8_t const bus = oem.bytes[0x0F] >> 6;
    uint16_t firstRegister = 0;
    uint16_t secondRegister = 0;
    if (!rd_tumultor_reg(logger, address, bus, oem.bytes[0x2B], firstRegister) ||
        !rd_tumultor_reg(logger, address, bus, oem.bytes[0x2C], secondRegister))
        return std::nullopt;
    return decodeState(extendedStatusRules, static_cast<uint16_t>((firstRegister & 0xFF) | secondRegister << 8))
        .value_or(Extended::none);
}

} // namespace

PowerSupplyMRADataObject::LiveState PowerSupplyMRADataObject::readLiveState() const
{
    auto const tables = sharedSupplyTables.lock();
    auto const reading = readSensor(tables.get(), _record.sensorIndex, _logger);
    // For the server manufacturer's BMC models with the device ids 0x30 to 0x33, a power supply is present if it has an
    // inventory record, even if its sensor reports that it is missing.
    bool const usesInventory = reading.sensor && isServerManufacturersBmcModel(*tables->bmc, 0x30, 0x33);
    bool const isInInventory =
        usesInventory && !InventoryRecord(*tables->bmc, findInventoryRecordId(*reading.sensor, *tables->bmc)).error();

    LiveState state = {.status = decodeStatus(reading, isInInventory, _logger)};
    state.isConfirmed =
        reading.code != BMC_NOT_READABLE && !(usesInventory && state.status == powerSupplyStatusEnum::notPresent);
    if (!reading.code && measuresOutputPower(*reading.sensor))
        state.outputPower = toIntegerOrZero<uint32_t>(reading.value.value);
    return state;
}

// Reads the inventory record at each call, because the power supply may have been replaced. The result depends on the
// serial number in the record:
// - If it is the same as in initialNumbers, except for blanks, returns initialNumbers.
// - If it is another serial number, returns both numbers from the record.
// - If there is no serial number, for example because the bay is empty, returns the last known serial number and its
//   part number. If no serial number has ever been known, returns the part number from the record.
powerSupplyData::PartAndSerialNumber PowerSupplyMRADataObject::readPartAndSerialNumber() const
{
    auto const tables = sharedSupplyTables.lock();
    auto const* const sensor = findSensor(tables.get(), _record.sensorIndex);
    if (!sensor)
        return _record.lastKnownNumbers;
    InventoryRecord const inventoryRecord(*tables->bmc, findInventoryRecordId(*sensor, *tables->bmc));
    if (inventoryRecord.error())
        return _record.lastKnownNumbers;
    PartAndSerialNumber const newNumbers = {getText(inventoryRecord->partNumber),
                                            getText(inventoryRecord->serialNumber)};
    if (!newNumbers.serial.empty() && areEqualExceptBlanks(newNumbers.serial, _record.initialNumbers.serial))
        _record.lastKnownNumbers = _record.initialNumbers;
    else if (!newNumbers.serial.empty() || _record.lastKnownNumbers.serial.empty())
        _record.lastKnownNumbers = newNumbers;
    return _record.lastKnownNumbers;
}

int32_t PowerSupplyMRADataObject::getPowerSupplyStatus(powerSupplyStatusEnum& status) const
{
    return copyAndCheckAvailability({}, readLiveState().status, status);
}

int32_t PowerSupplyMRADataObject::getPowerSupplyTotalOutputPower(unsigned int& watts) const
{
    auto const power = readLiveState().outputPower;
    watts = power.value_or(0);
    return toGetterResult(power.has_value());
}

int32_t PowerSupplyMRADataObject::getPowerSupplyExtendedStatus(powerSupplyExtendedStatusEnum& status) const
{
    if (auto const oemExtension = findExtensionWithStatusRegisters(_record.sensorIndex))
        _record.lastKnownExtendedStatus =
            readExtendedStatus(*oemExtension, _logger).value_or(_record.lastKnownExtendedStatus);
    return copyValue(_record.lastKnownExtendedStatus, status);
}

int32_t PowerSupplyMRADataObject::getPhysLocStr(std::string& text) const
{
    auto bytes = std::to_array(_record.location.bytes);
    std::reverse(bytes.begin(), bytes.end());
    return copyValue(toHexDigits(bytes, "-"), text);
}

int32_t PowerSupplyMRARedundancyDataObject::getPowerSupplyRedundancyState(powerSupplyRedundancyStateEnum& state) const
{
    auto const tables = sharedSupplyTables.lock();
    auto const reading = readSensor(tables.get(), _record.sensorIndex, _logger);
    auto const currentState = decodeRedundancyState(reading, {redundancyRules}, _logger, {sourceFile, __LINE__});
    return copyAndCheckAvailability({}, currentState, state);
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
