#pragma once

#include "BmcSession.h"
#include "PolledValue.h"

#include <array>
#include <map>

// A memory board or a memory module that has an inventory record in the BMC.
struct MemoryPart {
    // The contents of a module's inventory record. The attributes of a board stay empty, because it only matters
    // whether its record can be read.
    struct Attributes {
        uint32_t megabytes = 0;
        unsigned short memoryType = 0; // a value of the CIM property MemoryType
        unsigned short totalWidth = 0; // in bits
        std::string partNumber;
        std::string serialNumber;
        std::optional<unsigned int> speed;    // in ns
        std::optional<unsigned int> maxSpeed; // in MHz
    };

    bool isModule; // false for a board
    std::string name;
    physloc_t location;
    int fruId; // number of the inventory record
    PolledValue<Attributes> attributes;
};

// The memory boards and modules that the BMC of a server other than x86 reports. The constructor reads them.
// readMissingData() tries again to read what couldn't be read before.
class BmcInventory {
public:
    explicit BmcInventory(Logger const& logger) : _logger(logger) { readMissingData(); }

    // Returns whether new data could be read.
    bool readMissingData();

    bool isBmcOpen() const { return _bmc.lastKnown().has_value(); }
    // Returns true if the BMC is open and, on a server with cells, all cells of the partition have been read.
    bool hasReadAllCells() const;

    // Call getBmc(), hasProductId() and isCellular() only if isBmcOpen() returns true.
    BMC_t const& getBmc() const { return **_bmc.lastKnown(); }
    // Returns whether the BMC has one of these product ids, and also the manufacturer id of the supported servers.
    bool hasProductId(std::initializer_list<uint16_t> productIds) const;
    // Returns whether the server consists of cells, each of which has memory of its own.
    bool isCellular() const { return hasProductId({0x1000, 0x1001}); }

    std::vector<MemoryPart> const& getParts() const { return _parts; } // in the order of the BMC's inventory
    std::vector<BMC_cellinfo_t> getCells() const;                      // only cells of the server's own partition

private:
    bool openBmcAndListParts();

    Logger const _logger;
    PolledValue<ZMV::BmcHandle> _bmc;
    std::vector<MemoryPart> _parts;
    // Byte n contains the partition of cell n in its low six bits.
    PolledValue<std::array<uint8_t, 3072>> _partitionTable;
    std::map<int, PolledValue<BMC_cellinfo_t>> _cells; // by cell number
};
