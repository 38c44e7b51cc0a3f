/*
 * Publishes the instances of an enclosure and the associations that tie them to each other and to
 * the controller. publishMissingInstances() can be called repeatedly with new records: it creates
 * the basic instances once and adds the firmware as soon as a version is known. publishEnclosure()
 * stores pointers to the processor and the cage in the PublishedEnclosure, where later steps find
 * them.
 */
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

void ZMVRilexProvider::publishMissingInstances(PublishedController const& publishedController,
                                               PublishedEnclosure& publishedEnclosure, RilexEnclosure const& record)
{
    // A null enclosure marks one that hasn't been published yet. This step has to come first,
    // because the firmware association below dereferences the processor that publishEnclosure()
    // stores.
    if (!publishedEnclosure.enclosure) {
        publishedEnclosure.enclosure = std::make_shared<Enclosure>(publishedController.controller, record);
        publishEnclosure(publishedController, publishedEnclosure);
    }
    // The version may be empty in the first record and appear in a later one, so this is checked
    // on each call. The second condition prevents a duplicate firmware instance.
    if (!record.getFWVersion().empty() && hasNoInstanceOf<ZMV_VZEnclosureFirmware>(publishedEnclosure))
        publish<ZMV_VZStorageEnclosureProcessorEnclosureFirmware>(
            *publishedEnclosure.processor, publish<ZMV_VZEnclosureFirmware>(publishedEnclosure.enclosure));
}

void ZMVRilexProvider::publishEnclosure(PublishedController const& publishedController,
                                        PublishedEnclosure& publishedEnclosure)
{
    // Both ends of an association are published before the association itself, which takes
    // references to them.
    auto const& enclosure = publishedEnclosure.enclosure;
    auto const& package = publish<ZMV_VZStorageEnclosure>(enclosure);
    publish<ZMV_VZPhysicalPackageStorageEnclosure>(*publishedController.systemPackage, package);
    publish<ZMV_VZStorageEnclosureEnclosureLocation>(package, publish<ZMV_VZStorageEnclosureLocation>(enclosure));

    auto& processor = publish<ZMV_VZStorageEnclosureProcessor>(enclosure);
    publish<ZMV_VZStorageEnclosureStorageEnclosureProcessor>(package, processor);
    publish<ZMV_VZArraySystemStorageEnclosureProcessor>(*publishedController.arraySystem, processor);

    auto& cage = publish<ZMV_VZDriveCage>(enclosure);
    publish<ZMV_VZStorageEnclosureDriveCage>(package, cage);
    publish<ZMV_VZDriveCageDriveCageLocation>(cage, publish<ZMV_VZDriveCageLocation>(enclosure));

    // publishCageAssociations() dereferences the cage without a null check, just as the firmware
    // step does with the processor.
    publishedEnclosure.processor = &processor;
    publishedEnclosure.cage = &cage;
}

} // namespace ZMV
