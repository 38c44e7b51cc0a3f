// The alerts about RAID controllers and about what hangs on them.
#pragma once

#include "Alert.h"
#include "RilexController.h"

#include <string>
#include <vector>

namespace ZMV {

enum RilexEvent : int { // of the controller's cache and its battery
    batteryOk = 6,
    batteryNotCharged = 7,
    batteryFailed = 8,
    cacheOk = 9,
    cacheTemporarilyDisabled = 10,
    cachePermanentlyDisabled = 11,
};
enum RilexControllerEvent : int { controllerOk = 1, controllerFailed = 2 };
enum RilexVolumeEvent : int { volumeOk = 1, volumeFailed = 2, volumeDegraded = 3 };
enum RilexDriveEvent : int {
    driveOk = 1,
    driveFailed = 2,
    driveRebuilding = 3,
    drivePredictedToFail = 4,
    driveDegraded = 5,
    driveWornOut = 6,
    driveNotAuthenticated = 7,
    wearOk = 8,
    wearTwoPercentLeft = 9,
    wearFivePercentLeft = 10,
    wearFiftySixDaysLeft = 11,
    wearUnknown = 12,
};
enum RilexEnclosureEvent : int {
    powerNotRedundant = 1,
    powerRedundant = 2,
    powerRedundancyDegraded = 3,
    fansOk = 4,
    fansDegraded = 5,
    fansFailed = 6,
    temperatureOk = 7,
    temperatureWarning = 8,
    temperatureCritical = 9,
};

inline constexpr AlertClass rilexIndication = {"ZMV_RilexIndication", 10};

// The controller of which an alert tells: from 1, as the provider numbers them.
struct AlertingController {
    int index;
    RilexControllerData const& data;
};

// A change in words, a part of most alerts, and the path of the object that has changed.
struct AlertedChange {
    char const* tag;
    std::string path;
};

Alert cacheAlert(RilexEvent event, AlertingController const& controller, AlertedChange const& change);
Alert controllerAlert(RilexControllerEvent event, AlertingController const& controller, AlertedChange const& change);
// The statuses are those of CIM.
Alert volumeAlert(RilexVolumeEvent event, AlertingController const& controller, RilexLogicalDisk const& volume,
                  std::vector<uint16_t> const& before, std::vector<uint16_t> const& now, AlertedChange const& change);
// About the drive's status, or the status of its wear.
Alert driveAlert(RilexDriveEvent event, AlertingController const& controller, RilexPhysicalDisk const& drive,
                 uint32_t status, AlertedChange const& change);
Alert enclosureAlert(RilexEnclosureEvent event, AlertingController const& controller, RilexEnclosure const& enclosure,
                     std::string const& path);

} // namespace ZMV
