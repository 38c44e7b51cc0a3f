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

void ZMVRilexProvider::publishMissing(PublishedController const& published, PublishedDrive& device,
                                      RilexPhysicalDisk const& record)
{
    bool const isNew = !device.drive;
    if (isNew) {
        device.drive = std::make_shared<Drive>(published.controller, record);
        publishDrive(published, device);
    }
    publishLateFacts(published, device, record);
    auto paths = record.getPaths();
    for (auto& known : device.drive->paths) {
        auto const found = std::ranges::find(paths, known);
        known = found == paths.end() ? known.lost() : *found;
        if (found != paths.end())
            paths.erase(found); // another one may lead through the same port and box
    }
    for (auto const& path : paths) {
        publishPath(published, device, path);
        if (!isNew)
            return; // a drive that stays gains one path with each pass
    }
}

void ZMVRilexProvider::publishDrive(PublishedController const& published, PublishedDrive& device)
{
    auto const& drive = device.drive;
    auto const& system = *published.arraySystem;

    auto& diskDrive = publish<ZMV_VZDiskDrive>(drive);
    publish<ZMV_VZArraySystemDiskDrive>(system, diskDrive);

    auto& extent = publish<ZMV_VZStorageExtent>(drive);
    publish<ZMV_VZArraySystemStorageExtent>(system, extent);
    publish<ZMV_VZDiskDriveStorageExtent>(diskDrive, extent);

    auto& package = publish<ZMV_VZDiskPhysicalPackage>(drive);
    publish<ZMV_VZDiskPhysicalPackageDiskDrive>(package, diskDrive);
    publish<ZMV_VZDiskPhysicalPackageDiskDriveLocation>(package, publish<ZMV_VZDiskDriveLocation>(drive));

    publishIn<JQVC_VZStorageExtent>(viewNameSpace, drive);

    device.diskDrive = &diskDrive;
    device.extent = &extent;
    device.package = &package;
}

void ZMVRilexProvider::publishLateFacts(PublishedController const& published, PublishedDrive const& device,
                                        RilexPhysicalDisk const& record)
{
    auto const& drive = device.drive;
    auto const& diskDrive = *device.diskDrive;
    if (record.hasMNPData() && lacks<ZMV_VZMediaAccessStatData>(device))
        publish<ZMV_VZDiskDriveMediaAccessStatData>(diskDrive, publish<ZMV_VZMediaAccessStatData>(drive));
    if (record.getSerialNumber().empty())
        return; // there is nothing to know firmware by
    if (lacks<ZMV_VZDiskDriveFirmware>(device))
        publish<ZMV_VZDiskDriveDiskDriveFirmware>(diskDrive, publish<ZMV_VZDiskDriveFirmware>(drive));
    if (record.getTallowCarrierAuthStatus() == RilexPhysicalDiskAuthStatusEnum::passed &&
        lacks<ZMV_VZTallowDriveCarrierAppFirmware>(device))
        publishCarrierFirmware(published, device);
}

void ZMVRilexProvider::publishCarrierFirmware(PublishedController const& published, PublishedDrive const& device)
{
    auto const& drive = device.drive;
    auto const& system = *published.arraySystem;
    auto const& diskDrive = *device.diskDrive;
    auto const& application = publish<ZMV_VZTallowDriveCarrierAppFirmware>(drive);
    publish<ZMV_VZTallowDrvCarrierAppElementFirmwareIdentity>(diskDrive, application);
    publish<ZMV_VZTallowDrvCarrierAppInstalledFirmwareIdentity>(system, application);
    auto const& bootLoader = publish<ZMV_VZTallowDriveCarrierBootldrFirmware>(drive);
    publish<ZMV_VZTallowDrvCarrierBootldrElementFirmwareIdentity>(diskDrive, bootLoader);
    publish<ZMV_VZTallowDrvCarrierBootldrInstalledFirmwareIdentity>(system, bootLoader);
}

void ZMVRilexProvider::publishPath(PublishedController const& published, PublishedDrive& device,
                                   RilexPhysicalPath const& path)
{
    auto const& system = *published.arraySystem;
    DrivePath const drivePath = {device.drive, device.drive->paths.size()};
    device.drive->paths.push_back(path);

    auto const& port = publish<ZMV_VZTSASPort>(drivePath);
    publish<ZMV_VZArraySystemTSASPort>(system, port);
    auto const& target = publish<ZMV_VZTSASSCSIProtocolEndpoint>(drivePath);
    publish<ZMV_VZArraySystemTSASSCSIProtocolEndpoint>(system, target);
    publish<ZMV_VZTSASPortTSASSCSIProtocolEndpoint>(port, target);
    publish<ZMV_VZDiskDriveTSASSCSIProtocolEndpoint>(*device.diskDrive, target);
    if (auto const initiator = published.initiators.find(path.getPort()); initiator != published.initiators.end())
        publish<ZMV_VZSCSIInitiatorTargetLogicalUnitPath>(*initiator->second, target, *device.extent);
}

} // namespace ZMV
