#include "ZMVRilexProvider.h"
#include "ZMV_VZArraySystem.h"
#include "ZMV_VZDriveCage.h"
#include "ZMV_VZDriveCageLocation.h"
#include "ZMV_VZEnclosureFirmware.h"
#include "ZMV_VZPhysicalPackage.h"
#include "ZMV_VZStorageEnclosure.h"
#include "ZMV_VZStorageEnclosureLocation.h"
#include "ZMV_VZStorageEnclosureProcessor.h"
#include "associations.h"

namespace ZMV {

void ZMVRilexProvider::publishMissing(PublishedController const& published, PublishedEnclosure& device,
                                      RilexEnclosure const& record)
{
    if (!device.enclosure) {
        device.enclosure = std::make_shared<Enclosure>(published.controller, record);
        publishEnclosure(published, device);
    }
    if (!record.getFWVersion().empty() && lacks<ZMV_VZEnclosureFirmware>(device))
        publish<ZMV_VZStorageEnclosureProcessorEnclosureFirmware>(*device.processor,
                                                                  publish<ZMV_VZEnclosureFirmware>(device.enclosure));
}

void ZMVRilexProvider::publishEnclosure(PublishedController const& published, PublishedEnclosure& device)
{
    auto const& enclosure = device.enclosure;
    auto const& package = publish<ZMV_VZStorageEnclosure>(enclosure);
    publish<ZMV_VZPhysicalPackageStorageEnclosure>(*published.package, package);
    publish<ZMV_VZStorageEnclosureEnclosureLocation>(package, publish<ZMV_VZStorageEnclosureLocation>(enclosure));

    auto& processor = publish<ZMV_VZStorageEnclosureProcessor>(enclosure);
    publish<ZMV_VZStorageEnclosureStorageEnclosureProcessor>(package, processor);
    publish<ZMV_VZArraySystemStorageEnclosureProcessor>(*published.arraySystem, processor);

    auto& cage = publish<ZMV_VZDriveCage>(enclosure);
    publish<ZMV_VZStorageEnclosureDriveCage>(package, cage);
    publish<ZMV_VZDriveCageDriveCageLocation>(cage, publish<ZMV_VZDriveCageLocation>(enclosure));

    device.processor = &processor;
    device.cage = &cage;
}

} // namespace ZMV
