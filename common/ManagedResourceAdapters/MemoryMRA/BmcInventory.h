#pragma once

#include "BmcSession.h"
#include "PolledValue.h"

#include <array>
#include <map>

// A memory board or a memory module that has an inventory record in the BMC.
struct MemoryPart {
    // The contents of a module's inventory record. For a board, all fields stay empty, and `attributes` only shows
    // whether the inventory record of the board could be read.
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
    int fruId; // number of the inventory record (FRU: field-replaceable unit)
    PolledValue<Attributes> attributes;
};

// The memory boards and modules that the BMC of a non-x86 server reports. The constructor reads the data from the BMC.
// If some data can't be read, call readMissingData() later to try again.
class BmcInventory {
public:
    explicit BmcInventory(Logger const& logger) : _logger(logger) { readMissingData(); }

    // Tries to read all data that couldn't be read so far. Returns true if some of it could be read now.
    bool readMissingData();

    bool isBmcOpen() const { return _bmc.lastKnown().has_value(); }
    // Returns true if the BMC is open and all cells of the server's partition have been read. For a server without
    // cells, returns true as soon as the BMC is open.
    bool hasReadAllCells() const;

    // Don't call getBmc(), isOneOfProducts() or isCellular() unless isBmcOpen() returns true.
    BMC_t const& getBmc() const { return **_bmc.lastKnown(); }
    // Returns whether the server is one of the products with these IDs. Also checks the manufacturer of the BMC,
    // because other manufacturers may use the same IDs.
    bool isOneOfProducts(std::initializer_list<uint16_t> productIds) const;
    // Returns whether the server consists of cells, each of which has memory of its own.
    bool isCellular() const { return isOneOfProducts({0x1000, 0x1001}); }

    // Returns all boards and modules, in the order of the BMC's inventory.
    std::vector<MemoryPart> const& getParts() const { return _parts; }
    // Returns the cells that belong to the server's partition and have been read.
    std::vector<BMC_cellinfo_t> getCells() const;

private:
    bool openBmcAndListParts();

    Logger const _logger;
    PolledValue<ZMV::BmcHandle> _bmc;
    std::vector<MemoryPart> _parts;
    // The low six bits of byte n are the number of the partition to which cell n belongs.
    PolledValue<std::array<uint8_t, 3072>> _partitionTable;
    std::map<int, PolledValue<BMC_cellinfo_t>> _cells; // by cell number
};
