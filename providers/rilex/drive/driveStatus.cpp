#include "driveStatus.h"

#include <algorithm>

namespace ZMV {

namespace {

using Status = RilexPhysicalDiskStatusEnum;
using enum operationalStatus;

constexpr char const* isFine = "Physical Disk is operating properly";
constexpr char const* isDegraded = "Physical Disk is degraded.";
constexpr char const* hasFailed = "Physical Disk has failed.";
constexpr char const* willFail = "Physical Disk is predicted to fail.";
constexpr char const* isUnclear = "Physical Disk has unknown extended status.";

constexpr DriveMeaning meanings[] = {
    {Status::ok, health::ok, ok, isFine},
    {Status::predictiveFailure, health::degraded, predictedFailure, willFail},
    {Status::failed, health::critical, error, hasFailed},
    {Status::failedOnAllPaths, health::critical, error, hasFailed,
     "Physical Disk has had a failure on all of its paths.", Status::onePathFailed},
    {Status::eraseQueued, health::degraded, degraded, isDegraded, "Physical Disk has secure erase queued."},
    {Status::eraseInProgress, health::degraded, degraded, isDegraded, "Physical Disk has secure erase in progress."},
    {Status::eraseCompleted, health::degraded, degraded, isDegraded, "Physical Disk has completed secure erase."},
    {Status::onePathFailed, health::degraded, degraded, isDegraded,
     "Physical Disk has had a failure on one of its paths."},
    {Status::otherCondition, health::degraded, degraded, isDegraded, isUnclear},
    {Status::rebuilding, health::ok, ok, isFine, "Physical Disk data is being rebuilt."},
};

DriveMeaning meaningOf(Status status)
{
    auto const* const found = std::ranges::find(meanings, status, &DriveMeaning::code);
    return found == std::end(meanings) ? DriveMeaning{status, health::unknown, unknown, "Physical Disk Unknown"}
                                       : *found;
}

} // namespace

DriveMeaning driveMeaning(RilexPhysicalDisk const& drive)
{
    auto const status = drive.getStatus();
    if (status == Status::wornOut && drive.getSupportsGasGauge())
        return {status, health::degraded, predictedFailure, willFail, "A Solid State wear out has occurred."};
    if (status == Status::notAuthenticated && hasCarrierStatus(drive))
        return {status, health::degraded, degraded, "Physical Disk has Degraded.",
                "The physical drive was not able to be authenticated and could not be validated."};
    return meaningOf(status);
}

DriveMeaning extentMeaning(RilexPhysicalDiskStatusEnum status)
{
    return status > Status::rebuilding ? DriveMeaning{status, health::degraded, degraded, isDegraded, isUnclear}
                                       : meaningOf(status);
}

} // namespace ZMV
