#include "driveStatus.h"

#include <algorithm>

namespace ZMV {

namespace {

using Status = RilexPhysicalDiskStatusEnum;
using enum operationalStatus;

constexpr char const* okText = "Physical Disk is operating properly";
constexpr char const* degradedText = "Physical Disk is degraded.";
constexpr char const* failedText = "Physical Disk has failed.";
constexpr char const* predictedFailureText = "Physical Disk is predicted to fail.";
constexpr char const* unknownDetailText = "Physical Disk has unknown extended status.";

constexpr DriveStatusMeaning meanings[] = {
    {Status::ok, health::ok, ok, okText},
    {Status::predictiveFailure, health::degraded, predictedFailure, predictedFailureText},
    {Status::failed, health::critical, error, failedText},
    {Status::failedOnAllPaths, health::critical, error, failedText,
     "Physical Disk has had a failure on all of its paths.", Status::onePathFailed},
    {Status::eraseQueued, health::degraded, degraded, degradedText, "Physical Disk has secure erase queued."},
    {Status::eraseInProgress, health::degraded, degraded, degradedText, "Physical Disk has secure erase in progress."},
    {Status::eraseCompleted, health::degraded, degraded, degradedText, "Physical Disk has completed secure erase."},
    {Status::onePathFailed, health::degraded, degraded, degradedText,
     "Physical Disk has had a failure on one of its paths."},
    {Status::otherCondition, health::degraded, degraded, degradedText, unknownDetailText},
    {Status::rebuilding, health::ok, ok, okText, "Physical Disk data is being rebuilt."},
};

// Returns the entry of the table `meanings` for this status. The table applies both to drives and to their storage
// space. If it doesn't contain the status, returns an entry with the health state and operational status "unknown".
DriveStatusMeaning getCommonStatusMeaning(Status status)
{
    auto const* const found = std::ranges::find(meanings, status, &DriveStatusMeaning::code);
    return found == std::end(meanings) ? DriveStatusMeaning{status, health::unknown, unknown, "Physical Disk Unknown"}
                                       : *found;
}

} // namespace

DriveStatusMeaning getDriveStatusMeaning(RilexPhysicalDisk const& drive)
{
    auto const status = drive.getStatus();
    if (status == Status::wornOut && drive.getSupportsGasGauge())
        return {status, health::degraded, predictedFailure, predictedFailureText,
                "A Solid State wear out has occurred."};
    if (status == Status::notAuthenticated && supportsCarrierAuthentication(drive))
        return {status, health::degraded, degraded, "Physical Disk has Degraded.",
                "The physical drive was not able to be authenticated and could not be validated."};
    return getCommonStatusMeaning(status);
}

DriveStatusMeaning getExtentStatusMeaning(RilexPhysicalDiskStatusEnum status)
{
    return status > Status::rebuilding
               ? DriveStatusMeaning{status, health::degraded, degraded, degradedText, unknownDetailText}
               : getCommonStatusMeaning(status);
}

} // namespace ZMV
