// The server's PCI functions, and the places that the firmware gives some of them.
#pragma once

#include "Logger.h"
#include "pcidev.h"

#include <cstdint>
#include <vector>

struct PCIFunction {
    pcidev_t address; // segment 0
    uint16_t vendorId;
    uint16_t deviceId;
    uint16_t subVendorId;
    uint16_t subDeviceId;
    uint8_t revisionId;
};

struct PCISlot {
    pcidev_t address;
    uint8_t slotNumber;
    bool embedded; // no slot but a device of the system board
};

// Both lists as they are when the object is built; empty when their source can't be read.
class PCIMRI {
public:
    explicit PCIMRI(Logger const& logger);

    std::vector<PCIFunction> const devices;
    std::vector<PCISlot> const slots;
};
