#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <string>

// What a controller has counted of a drive since it was new.
struct RilexDiskStats {
    static constexpr uint64_t notReported = UINT64_MAX;

    uint64_t AbortedCommands, BadTargetErrors, ECCRecoveredReadErrors, FormatErrors, HardReadErrors, HardWriteErrors,
        HardwareErrors, HotPlugCount, MediaFailures, NotReadyErrors, OtherTimeOuts, SCSIBusFaults, SectorsRead,
        SectorsWritten, SeekCount, SeekErrors, SpinUpErrors, DRQTimeOuts, RetryRecoveredReadErrors,
        RetryRecoveredWriteErrors, FailedReadRecovers, FailedWriteRecovers, ServiceHours;

    // By name, each in the firmware's width for it, which counts the time in service in minutes.
    explicit RilexDiskStats(std::map<std::string, uint64_t> const& raw);

    struct Counter {
        char const* name;
        uint64_t RilexDiskStats::*value;
        int bits; // that the firmware has for it
    };
    static std::span<Counter const> counters();
};
