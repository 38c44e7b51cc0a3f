/*
 * Turns the firmware's raw counters for a drive into the fields of the struct. One table links
 * each counter's name to its field and its size in bits. The constructor walks this table to fill
 * the fields, and getCounters() hands out the same table, so a row added here takes effect in
 * both.
 */
#include "RilexDiskStats.h"

namespace {

using Stats = RilexDiskStats;

// The constructor sets only fields that have a row here, so a field without one stays
// uninitialized.
constexpr Stats::Counter table[] = {
    {"AbortedCommands", &Stats::AbortedCommands, 16},
    {"BadTargetErrors", &Stats::BadTargetErrors, 16},
    {"ECCRecoveredReadErrors", &Stats::ECCRecoveredReadErrors, 64},
    {"FormatErrors", &Stats::FormatErrors, 16},
    {"HardReadErrors", &Stats::HardReadErrors, 32},
    {"HardWriteErrors", &Stats::HardWriteErrors, 32},
    {"HardwareErrors", &Stats::HardwareErrors, 16},
    {"HotPlugCount", &Stats::HotPlugCount, 32},
    {"MediaFailures", &Stats::MediaFailures, 16},
    {"NotReadyErrors", &Stats::NotReadyErrors, 32},
    {"OtherTimeOuts", &Stats::OtherTimeOuts, 16},
    {"SCSIBusFaults", &Stats::SCSIBusFaults, 32},
    {"SectorsRead", &Stats::SectorsRead, 64},
    {"SectorsWritten", &Stats::SectorsWritten, 64},
    {"SeekCount", &Stats::SeekCount, 64},
    {"SeekErrors", &Stats::SeekErrors, 64},
    {"SpinUpErrors", &Stats::SpinUpErrors, 16},
    {"DRQTimeOuts", &Stats::DRQTimeOuts, 16},
    {"RetryRecoveredReadErrors", &Stats::RetryRecoveredReadErrors, 32},
    {"RetryRecoveredWriteErrors", &Stats::RetryRecoveredWriteErrors, 32},
    {"FailedReadRecovers", &Stats::FailedReadRecovers, 16},
    {"FailedWriteRecovers", &Stats::FailedWriteRecovers, 16},
    {"ServiceHours", &Stats::ServiceHours, 32},
};

} // namespace

RilexDiskStats::RilexDiskStats(std::map<std::string, uint64_t> const& raw)
{
    for (auto const& [name, value, bits] : table) {
        // All bits of a counter are set if the drive doesn't report it.
        auto const found = raw.find(name);
        // The shift gives the largest value that fits into the counter. With 16 bits it is 65535,
        // so 65534 is kept, while 65535 or more counts as not reported.
        auto const reported = found != raw.end() && found->second < notReported >> (64 - bits);
        this->*value = reported ? found->second : notReported;
    }
    // Without this check, the division would turn notReported into an ordinary number. The
    // division rounds down: 150 minutes become 2 hours.
    if (ServiceHours != notReported)
        ServiceHours /= 60;
}

std::span<RilexDiskStats::Counter const> RilexDiskStats::getCounters()
{
    return table;
}
