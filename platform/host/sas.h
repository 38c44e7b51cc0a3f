// The SAS controllers of the server: what only their driver can tell, and the way to what hangs behind them, which
// speaks the public SCSI and SMP protocols. Controllers are numbered from 0. Each operation answers 0 or an error
// number; ENODEV: the controller can't be opened.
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
    uint8_t model = 0; // 2 to 13, others are not known
    pcidev_t pciAddress = {};
    std::string serialNumber;
    std::array<uint16_t, 4> firmwareVersion = {};
    std::vector<uint32_t> raidSets; // their indexes
};

using SasAddress = uint64_t;

struct SasRaidSet {
    struct Drive {
        SasAddress address = 0;
        bool spare = false;
        bool rebuilding = false;
    };

    uint8_t type = 0;   // 1 RAID 0, 2 RAID 1, 3 RAID 1+0, 4 RAID 5, 5 RAID 1+5, 8 a plain volume
    uint8_t status = 0; // 0 good, 1 degraded, 2 rebuilding, 3 failed, 4 missing
    uint32_t megabytes = 0;
    std::vector<Drive> drives;
    std::string osDeviceName; // "/dev/sg3"; empty when the host doesn't see it
};

// What a solid-state drive keeps of its use.
struct SasWear {
    uint32_t powerOnHours = 0;
    uint32_t enduranceUsed = 0; // hundredths of a per cent
    bool wornOut = false;
};

// What the carrier says that holds a drive.
struct SasCarrier {
    uint8_t answer = 0; // 0 nothing to authenticate, 1 authentic, 255 not authentic
    uint8_t applicationRevision = 0;
    uint8_t bootLoaderRevision = 0;
};

struct SasDevice {
    enum class Kind { sasDrive, sataDrive, tape, enclosure };

    Kind kind = Kind::sasDrive;
    SasAddress address = 0;
    SasAddress enclosure = 0; // that holds it; 0: none
    unsigned port = 0;        // of the controller
    std::string portName;     // "1I"; not every port has one
    std::optional<bool> external;
    std::optional<unsigned> bay;
    bool failed = false; // the controller has given it up
    std::string osDeviceName;
    std::optional<SasWear> wear;
    std::optional<SasCarrier> carrier; // none: it doesn't answer
};

int countSasControllers(unsigned& count); // with those that can't be opened
int readSasController(unsigned controller, SasController& facts);
int readSasRaidSet(unsigned controller, uint32_t index, SasRaidSet& facts);
int readSasDevices(unsigned controller, std::vector<SasDevice>& facts);

// Sends a SCSI command to a device, an SMP request to the expander of an enclosure. The answer may be shorter than the
// response has room for, whose rest stays as it was.
int sendScsi(unsigned controller, SasAddress device, std::span<uint8_t const> command, std::span<uint8_t> response);
int sendSmp(unsigned controller, SasAddress enclosure, std::span<uint8_t const> request, std::span<uint8_t> response);

} // namespace host
