// Lists the PCI functions of the server, and the slots and onboard devices that the firmware describes.
#pragma once

#include "Logger.h"
#include "pcidev.h"

#include <cstdint>
#include <vector>

struct PCIFunction {
    pcidev_t address;
    uint16_t vendorId;
    uint16_t deviceId;
    uint16_t subVendorId;
    uint16_t subDeviceId;
    uint8_t revisionId;
};

// A PCI slot, or a PCI device that is a part of the system board.
struct PCISlot {
    pcidev_t address;
    uint8_t number; // for an embedded device: its instance number in the SMBIOS tables
    bool embedded;  // true for a device of the system board, false for a slot
};

// The constructor reads the lists `devices` and `slots`, which are not updated later. A list that can't be read is
// empty. The addresses in `devices` always have the segment 0, because the kernel doesn't list the segments.
class PCIMRI {
public:
    explicit PCIMRI(Logger const& logger);

    std::vector<PCIFunction> const devices;
    std::vector<PCISlot> const slots;
};
