#include "ControllerPackage.h"
#include "ZMVRilexProvider.h"
#include "ZMV_VZArraySystem.h"
#include "ZMV_VZDriveCage.h"
#include "ZMV_VZDriveCageLocation.h"
#include "ZMV_VZEnclosureFirmware.h"
#include "ZMV_VZStorageEnclosure.h"
#include "ZMV_VZStorageEnclosureLocation.h"
#include "ZMV_VZStorageEnclosureProcessor.h"
#include "associations.h"

namespace ZMV {

void ZMVRilexProvider::publishEnclosure(PublishedController& published, PublishedEnclosure& device,
                                        RilexEnclosure const& record)
{
    if (device.processor)
        return;
    auto const enclosure = std::make_shared<Enclosure>(published.controller, record);
    auto const& package = publish<ZMV_VZStorageEnclosure>(enclosure);
    publish<ZMV_VZPhysicalPackageStorageEnclosure>(*published.package, package);
    publish<ZMV_VZStorageEnclosureEnclosureLocation>(package, publish<ZMV_VZStorageEnclosureLocation>(enclosure));

    auto& processor = publish<ZMV_VZStorageEnclosureProcessor>(enclosure);
    publish<ZMV_VZStorageEnclosureStorageEnclosureProcessor>(package, processor);
    publish<ZMV_VZArraySystemStorageEnclosureProcessor>(*published.arraySystem, processor);
    if (!record.getFWVersion().empty())
        publish<ZMV_VZStorageEnclosureProcessorEnclosureFirmware>(processor,
                                                                  publish<ZMV_VZEnclosureFirmware>(enclosure));

    auto& cage = publish<ZMV_VZDriveCage>(enclosure);
    publish<ZMV_VZStorageEnclosureDriveCage>(package, cage);
    publish<ZMV_VZDriveCageDriveCageLocation>(cage, publish<ZMV_VZDriveCageLocation>(enclosure));

    device.processor = &processor;
    device.cage = &cage;
}

} // namespace ZMV
