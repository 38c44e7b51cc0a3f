#include "JQVC_VZStorageExtent.h"
#include "ZMVRilexProvider.h"
#include "ZMV_VZArraySystem.h"
#include "ZMV_VZDiskDrive.h"
#include "ZMV_VZDiskDriveFirmware.h"
#include "ZMV_VZDiskDriveLocation.h"
#include "ZMV_VZDiskPhysicalPackage.h"
#include "ZMV_VZMediaAccessStatData.h"
#include "ZMV_VZSCSIInitiatorTargetLogicalUnitPath.h"
#include "ZMV_VZStorageExtent.h"
#include "ZMV_VZTSASPort.h"
#include "ZMV_VZTSASSCSIProtocolEndpoint.h"
#include "ZMV_VZTallowDriveCarrierAppFirmware.h"
#include "ZMV_VZTallowDriveCarrierBootldrFirmware.h"
#include "associations.h"
#include "view.h"

#include <algorithm>

namespace ZMV {

void ZMVRilexProvider::publishMissingInstances(PublishedController const& publishedController,
                                               PublishedDrive& publishedDrive, RilexPhysicalDisk const& record)
{
    bool const isNew = !publishedDrive.drive;
    if (isNew) {
        publishedDrive.drive = std::make_shared<Drive>(publishedController.controller, record);
        publishDrive(publishedController, publishedDrive);
    }
    publishStatisticsAndFirmware(publishedController, publishedDrive, record);
    auto newPaths = record.getPaths();
    for (auto& knownPath : publishedDrive.drive->paths) {
        auto const found = std::ranges::find(newPaths, knownPath);
        knownPath = found == newPaths.end() ? knownPath.copyWithErrorStatus() : *found;
        // Each known path removes only one path from newPaths. Paths through the same port and box are equal, but a
        // drive may have several of them.
        if (found != newPaths.end())
            newPaths.erase(found);
    }
    for (auto const& path : newPaths) {
        publishDrivePath(publishedController, publishedDrive, path);
        // For a drive that was already published, each pass publishes only one new path.
        if (!isNew)
            return;
    }
}

void ZMVRilexProvider::publishDrive(PublishedController const& publishedController, PublishedDrive& publishedDrive)
{
    auto const& drive = publishedDrive.drive;
    auto const& system = *publishedController.arraySystem;

    auto& diskDrive = publish<ZMV_VZDiskDrive>(drive);
    publish<ZMV_VZArraySystemDiskDrive>(system, diskDrive);

    auto& extent = publish<ZMV_VZStorageExtent>(drive);
    publish<ZMV_VZArraySystemStorageExtent>(system, extent);
    publish<ZMV_VZDiskDriveStorageExtent>(diskDrive, extent);

    auto& package = publish<ZMV_VZDiskPhysicalPackage>(drive);
    publish<ZMV_VZDiskPhysicalPackageDiskDrive>(package, diskDrive);
    publish<ZMV_VZDiskPhysicalPackageDiskDriveLocation>(package, publish<ZMV_VZDiskDriveLocation>(drive));

    publishIn<JQVC_VZStorageExtent>(viewNameSpace, drive);

    publishedDrive.diskDrive = &diskDrive;
    publishedDrive.extent = &extent;
    publishedDrive.package = &package;
}

void ZMVRilexProvider::publishStatisticsAndFirmware(PublishedController const& publishedController,
                                                    PublishedDrive const& publishedDrive,
                                                    RilexPhysicalDisk const& record)
{
    auto const& drive = publishedDrive.drive;
    auto const& diskDrive = *publishedDrive.diskDrive;
    if (record.hasMNPData() && hasNoInstanceOf<ZMV_VZMediaAccessStatData>(publishedDrive))
        publish<ZMV_VZDiskDriveMediaAccessStatData>(diskDrive, publish<ZMV_VZMediaAccessStatData>(drive));
    if (record.getSerialNumber().empty())
        return; // the keys of firmware instances contain the serial number
    if (hasNoInstanceOf<ZMV_VZDiskDriveFirmware>(publishedDrive))
        publish<ZMV_VZDiskDriveDiskDriveFirmware>(diskDrive, publish<ZMV_VZDiskDriveFirmware>(drive));
    if (record.getTallowCarrierAuthStatus() == RilexPhysicalDiskAuthStatusEnum::passed &&
        hasNoInstanceOf<ZMV_VZTallowDriveCarrierAppFirmware>(publishedDrive))
        publishCarrierFirmware(publishedController, publishedDrive);
}

void ZMVRilexProvider::publishCarrierFirmware(PublishedController const& publishedController,
                                              PublishedDrive const& publishedDrive)
{
    auto const& drive = publishedDrive.drive;
    auto const& system = *publishedController.arraySystem;
    auto const& diskDrive = *publishedDrive.diskDrive;
    auto const& application = publish<ZMV_VZTallowDriveCarrierAppFirmware>(drive);
    publish<ZMV_VZTallowDrvCarrierAppElementFirmwareIdentity>(diskDrive, application);
    publish<ZMV_VZTallowDrvCarrierAppInstalledFirmwareIdentity>(system, application);
    auto const& bootLoader = publish<ZMV_VZTallowDriveCarrierBootldrFirmware>(drive);
    publish<ZMV_VZTallowDrvCarrierBootldrElementFirmwareIdentity>(diskDrive, bootLoader);
    publish<ZMV_VZTallowDrvCarrierBootldrInstalledFirmwareIdentity>(system, bootLoader);
}

void ZMVRilexProvider::publishDrivePath(PublishedController const& publishedController, PublishedDrive& publishedDrive,
                                        RilexPhysicalPath const& path)
{
    auto const& system = *publishedController.arraySystem;
    DrivePath const drivePath = {publishedDrive.drive, publishedDrive.drive->paths.size()};
    publishedDrive.drive->paths.push_back(path);

    auto const& port = publish<ZMV_VZTSASPort>(drivePath);
    publish<ZMV_VZArraySystemTSASPort>(system, port);
    auto const& target = publish<ZMV_VZTSASSCSIProtocolEndpoint>(drivePath);
    publish<ZMV_VZArraySystemTSASSCSIProtocolEndpoint>(system, target);
    publish<ZMV_VZTSASPortTSASSCSIProtocolEndpoint>(port, target);
    publish<ZMV_VZDiskDriveTSASSCSIProtocolEndpoint>(*publishedDrive.diskDrive, target);
    if (auto const initiator = publishedController.initiatorsByPort.find(path.getPort());
        initiator != publishedController.initiatorsByPort.end())
        publish<ZMV_VZSCSIInitiatorTargetLogicalUnitPath>(*initiator->second, target, *publishedDrive.extent);
}

} // namespace ZMV
