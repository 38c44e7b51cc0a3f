#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <string>

// The counters that a controller keeps for a drive. Counters that the drive doesn't report have the value notReported.
struct RilexDiskStats {
    static constexpr uint64_t notReported = UINT64_MAX;

    uint64_t AbortedCommands, BadTargetErrors, ECCRecoveredReadErrors, FormatErrors, HardReadErrors, HardWriteErrors,
        HardwareErrors, HotPlugCount, MediaFailures, NotReadyErrors, OtherTimeOuts, SCSIBusFaults, SectorsRead,
        SectorsWritten, SeekCount, SeekErrors, SpinUpErrors, DRQTimeOuts, RetryRecoveredReadErrors,
        RetryRecoveredWriteErrors, FailedReadRecovers, FailedWriteRecovers, ServiceHours;

    // Converts the counters that the firmware reports. `raw` contains the value of each counter by its name. The
    // firmware reports "ServiceHours" in minutes. The constructor converts this value to hours.
    explicit RilexDiskStats(std::map<std::string, uint64_t> const& raw);

    struct Counter {
        char const* name;
        uint64_t RilexDiskStats::*value;
        int bits; // size of the counter in the firmware
    };
    // Returns the descriptions of all counters, so that callers can read the counters in a loop.
    static std::span<Counter const> getCounters();
};
