// Makes the alerts about RAID controllers and their drives, volumes and enclosures.
#pragma once

#include "Alert.h"
#include "RilexController.h"

#include <string>
#include <vector>

namespace ZMV {

// The event numbers of the alert catalogue. The same number can mean different events in different enumerations.

enum RilexEvent : int { // events of a controller's cache and battery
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
    wearUnknown = 12, // not in the catalogue, so this event is only logged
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

// The controller that an alert is about, or to which the affected device belongs.
struct AlertedController {
    int index; // starting from 1
    RilexControllerData const& data;
};

struct AlertedChange {
    char const* description; // for example, "ControllerStateChange"
    std::string path;        // the path of the CIM instance that has changed
};

Alert makeCacheAlert(RilexEvent event, AlertedController const& controller, AlertedChange const& change);
Alert makeControllerAlert(RilexControllerEvent event, AlertedController const& controller, AlertedChange const& change);
// `previousStatuses` and `newStatuses` are values of the CIM property "OperationalStatus" of the volume.
Alert makeVolumeAlert(RilexVolumeEvent event, AlertedController const& controller, RilexLogicalDisk const& volume,
                      std::vector<uint16_t> const& previousStatuses, std::vector<uint16_t> const& newStatuses,
                      AlertedChange const& change);
// `status` is the value that has caused the alert: either the new status of the drive, or its new wear status.
Alert makeDriveAlert(RilexDriveEvent event, AlertedController const& controller, RilexPhysicalDisk const& drive,
                     uint32_t status, AlertedChange const& change);
Alert makeEnclosureAlert(RilexEnclosureEvent event, AlertedController const& controller,
                         RilexEnclosure const& enclosure, std::string const& path);

} // namespace ZMV
