#pragma once

#include "CmpiManagedInstanceCollection.h"
#include "Controller.h"

#include <algorithm>
#include <map>

namespace ZMV {

class Drive;
class Enclosure;
class Volume;
class ZMV_VZArrayController;
class ZMV_VZArraySystem;
class ZMV_VZDiskDrive;
class ZMV_VZDiskPhysicalPackage;
class ZMV_VZDriveCage;
class ZMV_VZISASSCSIProtocolEndpoint;
class ZMV_VZPhysicalPackage;
class ZMV_VZSCSIProtocolController;
class ZMV_VZStorageEnclosureProcessor;
class ZMV_VZStorageExtent;
class ZMV_VZStoragePool;
class ZMV_VZStorageRedundancySet;
class ZMV_VZStorageVolume;

using Members = CmpiManagedInstanceCollection::Members;

// The CIM instances that have been published for a device. The member `instances` contains all that are removed
// together with the device. The raw pointers lead to the instances that associations and alerts refer to.
struct PublishedEnclosure {
    Members instances;
    std::shared_ptr<Enclosure const> enclosure;
    ZMV_VZStorageEnclosureProcessor* processor = nullptr;
    ZMV_VZDriveCage* cage = nullptr;
};
struct PublishedDrive {
    Members instances;
    std::shared_ptr<Drive> drive;
    ZMV_VZDiskDrive* diskDrive = nullptr;
    ZMV_VZStorageExtent* extent = nullptr;
    ZMV_VZDiskPhysicalPackage* package = nullptr;
};
struct PublishedVolume {
    Members instances;
    std::shared_ptr<Volume const> volume;
    ZMV_VZStorageVolume* storageVolume = nullptr;
    // Published as soon as a spare drive of the volume is present, and removed when the volume has no spares any more.
    ZMV_VZStorageRedundancySet* redundancySet = nullptr;
};

// Returns true if no instance of the class has been published for the device. Some instances are published later than
// the device, because a new drive or enclosure doesn't report all of its data immediately.
template <class Element>
bool hasNoInstanceOf(auto const& device)
{
    return std::ranges::none_of(device.instances,
                                [](auto const* instance) { return dynamic_cast<Element const*>(instance); });
}

// A controller with all of its devices. Controllers are never removed.
struct PublishedController {
    PublishedController(int index, RilexController& hardware) : controller(index, hardware) {}

    Controller controller;
    bool isNew = true; // true until the first pass
    // The next pass compares the newest state of the controller with this state, and raises alerts for the differences.
    std::shared_ptr<RilexState const> lastCheckedState = controller.publishedState;
    // The value that lastCheckedState had before. If a device is missing in lastCheckedState and then returns, its
    // status is compared with this older state.
    std::shared_ptr<RilexState const> previousCheckedState = lastCheckedState;
    ZMV_VZArraySystem* arraySystem = nullptr;
    ZMV_VZArrayController* arrayController = nullptr;
    ZMV_VZPhysicalPackage* systemPackage = nullptr;
    ZMV_VZSCSIProtocolController* protocolController = nullptr;
    ZMV_VZStoragePool* pool = nullptr;
    std::map<std::string, ZMV_VZISASSCSIProtocolEndpoint*> initiatorsByPort;
    std::map<RilexIdentity, PublishedEnclosure> enclosures;
    std::map<RilexIdentity, PublishedDrive> drives;
    std::map<RilexIdentity, PublishedVolume> volumes;
    Members deviceAssociations; // associations that lead from one device to another
};

} // namespace ZMV
