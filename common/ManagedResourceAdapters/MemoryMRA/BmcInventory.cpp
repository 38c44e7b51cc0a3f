#include "BmcInventory.h"

#include "InventoryRecord.h"
#include "LittleEndian.h"
#include "ZMVSettings.h"

#include <algorithm>

namespace {

constexpr uint8_t beforeDdr3 = 2, ddr3 = 3; // values of FRU_t::memoryKind

// Reads a string of up to 18 characters from the SPD (serial presence detect), the data in which a module describes
// itself.
std::string readSpdText(FRU_t const& fru, size_t offset)
{
    constexpr size_t maxLength = 18;
    auto const* text = reinterpret_cast<char const*>(fru.spd) + offset;
    return ZMV::toValidText({text, strnlen(text, maxLength)});
}

// Returns the serial number of a module as hexadecimal digits, or an empty string if the module has no serial number.
std::string readSerialNumber(FRU_t const& fru, size_t offset)
{
    auto const number = readLittleEndian<uint32_t>(fru.spd, offset);
    char text[16] = {};
    if (number != 0)
        std::snprintf(text, sizeof text, "%010x", number);
    return text;
}

// Calculates the speed of a module from its cycle time, as stored by modules that are older than DDR3. The high four
// bits of cycleTime are nanoseconds. The low four bits are tenths of a nanosecond, but the values 10 to 13 stand for
// the fractions in specialFractions.
void setSpeedFromCycleTime(uint8_t cycleTime, MemoryPart::Attributes& attributes)
{
    constexpr unsigned int specialFractions[] = {250, 330, 660, 750}; // in picoseconds
    unsigned int const fraction = cycleTime & 0x0F;
    bool const isSpecial = fraction >= 10 && fraction < 10 + std::size(specialFractions);
    unsigned int const picoseconds =
        (cycleTime >> 4) * 1000 + (isSpecial ? specialFractions[fraction - 10] : fraction * 100);
    if (picoseconds == 0)
        return;
    attributes.speed = (cycleTime >> 4) + (fraction > 4 ? 1 : 0);
    attributes.maxSpeed = 1000000 / picoseconds;
}

MemoryPart::Attributes parseAttributes(FRU_t const& fru)
{
    constexpr uint8_t cimTypes[] = {0, 2, 5, 0, 17, 10, 18, 20, 21, 21, 21, 24};
    MemoryPart::Attributes attributes;
    if (fru.memoryKind == beforeDdr3 || fru.memoryKind == ddr3)
        attributes.megabytes = static_cast<uint32_t>(fru.memorySize >> 20);
    if (fru.memoryKind == beforeDdr3) {
        attributes.memoryType = fru.spd[2] < std::size(cimTypes) ? cimTypes[fru.spd[2]] : 0;
        attributes.totalWidth = readLittleEndian<uint16_t>(fru.spd, 6);
        attributes.partNumber = readSpdText(fru, 73);
        attributes.serialNumber = readSerialNumber(fru, 95);
        setSpeedFromCycleTime(fru.spd[9], attributes);
    } else if (fru.memoryKind == ddr3) {
        attributes.memoryType = 24;
        attributes.partNumber = readSpdText(fru, 128);
        attributes.serialNumber = readSerialNumber(fru, 122);
    }
    return attributes;
}

// Reads the inventory record of a memory module and updates its attributes. For a memory board, only checks whether its
// record can be read. Returns 0, or the error code of the BMC if the record can't be read. If the record of a module is
// damaged but still parseable, uses its data and logs an error.
int readInventoryRecord(MemoryPart const& part, BMC_t& bmc, MemoryPart::Attributes& attributes, Logger const& logger)
{
    InventoryRecord const fru(bmc, part.fruId);
    if (fru.error() && fru.error() != BMC_FRU_PARSEABLE)
        return fru.error();
    if (!part.isModule) {
        if (getText(fru->productName).empty())
            logger.warn("Unable to read (%s) Memory Riser FRU product name to determine number of DIMM sockets.",
                        part.name.c_str());
        return 0;
    }
    if (fru.error())
        logger.error("Attempting to parse FRU %s despite error (%s). Memory module info may be incorrect",
                     part.name.c_str(), BMC_strerror(fru.error()));
    if (fru->memoryKind != beforeDdr3 && fru->memoryKind != ddr3)
        logger.error("FRU [%s]: unexpected memory FRU type %d. Total Memory size may be incorrect.", part.name.c_str(),
                     fru->memoryKind);
    attributes = parseAttributes(*fru);
    return 0;
}

} // namespace

bool BmcInventory::isOneOfProducts(std::initializer_list<uint16_t> productIds) const
{
    return getBmc().manufacturerId == ZMV::settings::ipmiManufacturer &&
           std::ranges::count(productIds, getBmc().productId) != 0;
}

bool BmcInventory::openBmcAndListParts()
{
    auto handle = ZMV::openBmc(ZMV::BmcPreload::sensors);
    if (_bmc.update(handle ? std::optional(std::move(handle)) : std::nullopt))
        _logger.error("Can't initialize BMC.\tTry /etc/init.d/jqmgmtbase reconfigure");
    if (!isBmcOpen())
        return false;
    constexpr uint8_t inventoryLocator = 0x11, board = 0x08, module = 0x20;
    for (auto const& record : getBmc().others) {
        if (record.recordType != inventoryLocator || (record.entityId != board && record.entityId != module))
            continue;
        if (record.entityId == module && isCellular())
            _logger.warn("DIMM FRU[%s] found on cellular platform OSMemoryMRA may be incorrect", record.name.c_str());
        _parts.push_back({record.entityId == module, record.name, record.location, record.fruId, {}});
    }
    return true;
}

bool BmcInventory::readMissingData()
{
    bool hasNewData = !isBmcOpen() && openBmcAndListParts();
    if (!isBmcOpen())
        return false;
    auto* const bmc = _bmc.lastKnown()->get();
    auto const readIfMissing = [&](auto& polledValue, std::string const& name, auto const& readValue) {
        if (!polledValue.needsRetry())
            return;
        int error = 0;
        if (polledValue.poll([&](auto& value) { return error = readValue(value); }))
            _logger.error("Can't get %s: %s", name.c_str(), BMC_strerror(error));
        hasNewData |= !polledValue.needsRetry();
    };
    if (isCellular()) {
        readIfMissing(_partitionTable, "Group A", [&](auto& table) {
            return ZMV::callBmc(BMC_property_get, bmc, bmc->partitionTable, 0, 0, table.size(), table.data());
        });
        for (int number = 0; number < 16 && !_partitionTable.needsRetry(); ++number) {
            if (((*_partitionTable.lastKnown())[number] & 0x3F) == bmc->partition)
                readIfMissing(_cells[number], "cell " + std::to_string(number),
                              [&](auto& cell) { return ZMV::callBmc(BMC_CellInfo_get, bmc, number, &cell); });
        }
    }
    for (auto& part : _parts)
        readIfMissing(part.attributes, part.name,
                      [&](auto& attributes) { return readInventoryRecord(part, *bmc, attributes, _logger); });
    return hasNewData;
}

bool BmcInventory::hasReadAllCells() const
{
    return isBmcOpen() && (!isCellular() || !_partitionTable.needsRetry()) &&
           std::ranges::none_of(_cells, [](auto const& cell) { return cell.second.needsRetry(); });
}

std::vector<BMC_cellinfo_t> BmcInventory::getCells() const
{
    std::vector<BMC_cellinfo_t> cells;
    for (auto const& [number, cell] : _cells) {
        if (cell.lastKnown())
            cells.push_back(*cell.lastKnown());
    }
    return cells;
}
