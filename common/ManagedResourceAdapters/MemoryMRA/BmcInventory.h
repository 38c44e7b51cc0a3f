#pragma once

#include "BmcSession.h"
#include "PolledValue.h"

#include <array>
#include <map>

// A board or a module of which the BMC keeps a record.
struct MemoryPart {
    // As the record tells; of a board only that it can be read.
    struct Facts {
        uint32_t megabytes = 0;
        unsigned short memoryType = 0;
        unsigned short totalWidth = 0;
        std::string partNumber;
        std::string serialNumber;
        std::optional<unsigned int> speed;
        std::optional<unsigned int> maxSpeed;
    };

    bool isModule;
    std::string name;
    physloc_t location;
    int fruId;
    PolledValue<Facts> facts;
};

// What the BMC of a server other than x86 knows of the memory. It is asked each question until it has answered once.
class BmcInventory {
public:
    explicit BmcInventory(Logger const& logger) : _logger(logger) { ask(); }

    // Asks again what is open. Whether there is anything new.
    bool ask();

    bool isOpen() const { return _bmc.lastKnown().has_value(); }
    // Whether it is open and has told of all of its cells, too.
    bool isComplete() const;

    // For the time it is open.
    BMC_t const& bmc() const { return **_bmc.lastKnown(); }
    bool isOwn(std::initializer_list<uint16_t> products) const;
    bool isCellular() const { return isOwn({0x1000, 0x1001}); }
    std::vector<MemoryPart> const& parts() const { return _parts; } // in the inventory's order
    std::vector<BMC_cellinfo_t> cells() const;                      // of the server's partition

private:
    bool open();

    Logger const _logger;
    PolledValue<ZMV::BmcHandle> _bmc;
    std::vector<MemoryPart> _parts;
    PolledValue<std::array<uint8_t, 3072>> _partitions; // by the number of the cell
    std::map<int, PolledValue<BMC_cellinfo_t>> _cells;
};
