#include "BmcInventory.h"

#include "InventoryRecord.h"
#include "LittleEndian.h"
#include "ZMVSettings.h"

#include <algorithm>

namespace {

constexpr uint8_t older = 2, ddr3 = 3; // kinds of modules

std::string textAt(FRU_t const& fru, size_t offset)
{
    constexpr size_t longest = 18;
    auto const* text = reinterpret_cast<char const*>(fru.spd) + offset;
    return ZMV::toValidText({text, strnlen(text, longest)});
}

std::string numberAt(FRU_t const& fru, size_t offset)
{
    auto const number = readLittleEndian<uint32_t>(fru.spd, offset);
    char text[16] = {};
    if (number != 0)
        std::snprintf(text, sizeof text, "%010x", number);
    return text;
}

// Of older modules: the cycle time in nanoseconds and a fraction, four bits each.
void readCycleTime(uint8_t byte, MemoryPart::Facts& facts)
{
    constexpr unsigned int oddFractions[] = {250, 330, 660, 750};
    unsigned int const fraction = byte & 0x0F;
    bool const isOdd = fraction >= 10 && fraction < 10 + std::size(oddFractions);
    unsigned int const picoseconds = (byte >> 4) * 1000 + (isOdd ? oddFractions[fraction - 10] : fraction * 100);
    if (picoseconds == 0)
        return;
    facts.speed = (byte >> 4) + (fraction > 4 ? 1 : 0);
    facts.maxSpeed = 1000000 / picoseconds;
}

MemoryPart::Facts factsOf(FRU_t const& fru)
{
    constexpr uint8_t types[] = {0, 2, 5, 0, 17, 10, 18, 20, 21, 21, 21, 24};
    MemoryPart::Facts facts;
    if (fru.memoryKind == older || fru.memoryKind == ddr3)
        facts.megabytes = static_cast<uint32_t>(fru.memorySize >> 20);
    if (fru.memoryKind == older) {
        facts.memoryType = fru.spd[2] < std::size(types) ? types[fru.spd[2]] : 0;
        facts.totalWidth = readLittleEndian<uint16_t>(fru.spd, 6);
        facts.partNumber = textAt(fru, 73);
        facts.serialNumber = numberAt(fru, 95);
        readCycleTime(fru.spd[9], facts);
    } else if (fru.memoryKind == ddr3) {
        facts.memoryType = 24;
        facts.partNumber = textAt(fru, 128);
        facts.serialNumber = numberAt(fru, 122);
    }
    return facts;
}

// 0 when there are facts.
int read(MemoryPart const& part, BMC_t& bmc, MemoryPart::Facts& facts, Logger const& logger)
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
    if (fru->memoryKind != older && fru->memoryKind != ddr3)
        logger.error("FRU [%s]: unexpected memory FRU type %d. Total Memory size may be incorrect.", part.name.c_str(),
                     fru->memoryKind);
    facts = factsOf(*fru);
    return 0;
}

} // namespace

bool BmcInventory::isOwn(std::initializer_list<uint16_t> products) const
{
    return bmc().manufacturerId == ZMV::settings::ipmiManufacturer &&
           std::ranges::count(products, bmc().productId) != 0;
}

bool BmcInventory::open()
{
    auto opened = ZMV::openBmc(ZMV::BmcPreload::sensors);
    if (_bmc.update(opened ? std::optional(std::move(opened)) : std::nullopt))
        _logger.error("Can't initialize BMC.\tTry /etc/init.d/jqmgmtbase reconfigure");
    if (!isOpen())
        return false;
    constexpr uint8_t inventoryLocator = 0x11, board = 0x08, module = 0x20;
    for (auto const& record : bmc().others) {
        if (record.recordType != inventoryLocator || (record.entityId != board && record.entityId != module))
            continue;
        if (record.entityId == module && isCellular())
            _logger.warn("DIMM FRU[%s] found on cellular platform OSMemoryMRA may be incorrect", record.name.c_str());
        _parts.push_back({record.entityId == module, record.name, record.location, record.fruId, {}});
    }
    return true;
}

bool BmcInventory::ask()
{
    bool isNew = !isOpen() && open();
    if (!isOpen())
        return false;
    auto* const bmc = _bmc.lastKnown()->get();
    auto const complete = [&](auto& reading, std::string const& what, auto const& read) {
        if (!reading.needsRetry())
            return;
        int error = 0;
        if (reading.poll([&](auto& answer) { return error = read(answer); }))
            _logger.error("Can't get %s: %s", what.c_str(), BMC_strerror(error));
        isNew |= !reading.needsRetry();
    };
    if (isCellular()) {
        complete(_partitions, "Group A", [&](auto& table) {
            return ZMV::callBmc(BMC_property_get, bmc, bmc->partitionTable, 0, 0, table.size(), table.data());
        });
        for (int number = 0; number < 16 && !_partitions.needsRetry(); ++number) {
            if (((*_partitions.lastKnown())[number] & 0x3F) == bmc->partition)
                complete(_cells[number], "cell " + std::to_string(number),
                         [&](auto& cell) { return ZMV::callBmc(BMC_CellInfo_get, bmc, number, &cell); });
        }
    }
    for (auto& part : _parts)
        complete(part.facts, part.name, [&](auto& facts) { return read(part, *bmc, facts, _logger); });
    return isNew;
}

bool BmcInventory::isComplete() const
{
    return isOpen() && (!isCellular() || !_partitions.needsRetry()) &&
           std::ranges::none_of(_cells, [](auto const& cell) { return cell.second.needsRetry(); });
}

std::vector<BMC_cellinfo_t> BmcInventory::cells() const
{
    std::vector<BMC_cellinfo_t> cells;
    for (auto const& [number, cell] : _cells) {
        if (cell.lastKnown())
            cells.push_back(*cell.lastKnown());
    }
    return cells;
}
