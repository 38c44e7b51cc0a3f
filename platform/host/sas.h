// Access to the SAS controllers through their driver, and to the devices that are connected to the controllers. The
// devices use the public protocols SCSI and SMP. The parameter `controller` is the index of a controller, from 0. All
// functions return 0 or an error number. ENODEV means that the controller can't be opened.
#pragma once

#include "pcidev.h"

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace host {

struct SasController {
    enum class Status { unknown, good, failed };

    Status status = Status::unknown;
    uint8_t model = 0; // the code of the model, from 2 to 13; other numbers: the model is unknown
    pcidev_t pciAddress = {};
    std::string serialNumber;
    std::array<uint16_t, 4> firmwareVersion = {};
    std::vector<uint32_t> raidSets; // the indexes to pass to readSasRaidSet()
};

using SasAddress = uint64_t;

struct SasRaidSet {
    struct Drive {
        SasAddress address = 0;
        bool spare = false;
        bool rebuilding = false;
    };

    uint8_t type = 0;   // 1: RAID 0, 2: RAID 1, 3: RAID 1+0, 4: RAID 5, 5: RAID 1+5, 8: no RAID
    uint8_t status = 0; // 0: good, 1: degraded, 2: rebuilding, 3: failed, 4: missing
    uint32_t megabytes = 0;
    std::vector<Drive> drives;
    std::string osDeviceName; // such as "/dev/sg3"; empty if the operating system doesn't see the volume
};

// The wear of a solid-state drive.
struct SasWear {
    uint32_t powerOnHours = 0;
    uint32_t enduranceUsed = 0; // in hundredths of a per cent
    bool wornOut = false;
};

// Data from the carrier of a drive (the tray that holds the drive).
struct SasCarrier {
    uint8_t authenticity = 0; // 1: authentic, 255: not authentic, 0: unknown, because this can't be checked
    uint8_t applicationRevision = 0;
    uint8_t bootLoaderRevision = 0;
};

struct SasDevice {
    enum class Kind { sasDrive, sataDrive, tape, enclosure };

    Kind kind = Kind::sasDrive;
    SasAddress address = 0;
    SasAddress enclosure = 0; // the address of the enclosure that contains the device; 0: no enclosure
    unsigned port = 0;        // the index of the device's port on the controller; only valid if portName is empty
    std::string portName;     // such as "1I"; empty if the port has no name
    std::optional<bool> external;
    std::optional<unsigned> bay;
    bool failed = false; // true if the controller no longer uses the device
    std::string osDeviceName;
    std::optional<SasWear> wear;
    std::optional<SasCarrier> carrier; // std::nullopt if the carrier doesn't respond
};

int countSasControllers(unsigned& count); // includes controllers that can't be opened
int readSasController(unsigned controller, SasController& data);
int readSasRaidSet(unsigned controller, uint32_t index, SasRaidSet& raidSet);
int readSasDevices(unsigned controller, std::vector<SasDevice>& devices);

// These functions send a SCSI command to a device, or an SMP request to the expander of an enclosure. If the device
// returns less data than `response` can hold, the rest of `response` stays unchanged.
int sendScsi(unsigned controller, SasAddress device, std::span<uint8_t const> command, std::span<uint8_t> response);
int sendSmp(unsigned controller, SasAddress enclosure, std::span<uint8_t const> request, std::span<uint8_t> response);

} // namespace host
