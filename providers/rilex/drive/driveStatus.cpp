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
    {Status::ok, 5, ok, isFine},
    {Status::predictiveFailure, 10, predictedFailure, willFail},
    {Status::failed, 25, error, hasFailed},
    {Status::failedOnAllPaths, 25, error, hasFailed, Status::onePathFailed,
     "Physical Disk has had a failure on all of its paths."},
    {Status::eraseQueued, 10, degraded, isDegraded, Status::eraseQueued, "Physical Disk has secure erase queued."},
    {Status::eraseInProgress, 10, degraded, isDegraded, Status::eraseInProgress,
     "Physical Disk has secure erase in progress."},
    {Status::eraseCompleted, 10, degraded, isDegraded, Status::eraseCompleted,
     "Physical Disk has completed secure erase."},
    {Status::onePathFailed, 10, degraded, isDegraded, Status::onePathFailed,
     "Physical Disk has had a failure on one of its paths."},
    {Status::otherCondition, 10, degraded, isDegraded, Status::otherCondition, isUnclear},
    {Status::rebuilding, 5, ok, isFine, Status::rebuilding, "Physical Disk data is being rebuilt."},
};

DriveMeaning meaningOf(Status status)
{
    auto const* const found = std::ranges::find(meanings, status, &DriveMeaning::code);
    return found == std::end(meanings) ? DriveMeaning{status, 0, unknown, "Physical Disk Unknown"} : *found;
}

} // namespace

DriveMeaning driveMeaning(RilexPhysicalDisk const& drive)
{
    auto const status = drive.getStatus();
    if (status == Status::wornOut && drive.getSupportsGasGauge())
        return {status, 10, predictedFailure, willFail, status, "A Solid State wear out has occurred."};
    if (status == Status::notAuthenticated && hasCarrierStatus(drive))
        return {status,   10,
                degraded, "Physical Disk has Degraded.",
                status,   "The physical drive was not able to be authenticated and could not be validated."};
    return meaningOf(status);
}

DriveMeaning extentMeaning(RilexPhysicalDiskStatusEnum status)
{
    return status > Status::rebuilding ? DriveMeaning{status, 10, degraded, isDegraded, status, isUnclear}
                                       : meaningOf(status);
}

} // namespace ZMV
