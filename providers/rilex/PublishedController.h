#pragma once

#include "CmpiManagedInstanceCollection.h"
#include "Controller.h"
#include "hostTime.h"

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

// An enclosure and the CIM instances that have been published for it.
struct PublishedEnclosure {
    Members instances; // the instances that are removed together with the enclosure
    std::shared_ptr<Enclosure const> enclosure;
    ZMV_VZStorageEnclosureProcessor* processor = nullptr;
    ZMV_VZDriveCage* cage = nullptr;
};

// A drive and the CIM instances that have been published for it.
struct PublishedDrive {
    Members instances; // the instances that are removed together with the drive
    std::shared_ptr<Drive> drive;
    ZMV_VZDiskDrive* diskDrive = nullptr;
    ZMV_VZStorageExtent* extent = nullptr;
    ZMV_VZDiskPhysicalPackage* package = nullptr;
};

// A volume and the CIM instances that have been published for it.
struct PublishedVolume {
    Members instances; // the instances that are removed together with the volume
    std::shared_ptr<Volume const> volume;
    ZMV_VZStorageVolume* storageVolume = nullptr;
    // Null unless updateRedundancySet() has published a redundancy set for the volume.
    ZMV_VZStorageRedundancySet* redundancySet = nullptr;
};

// Returns true if no instance of the class `Element` has been published for the device. Some instances are published
// later than others, because a new drive or enclosure may not report all of its data immediately.
template <class Element>
bool hasNoInstanceOf(auto const& device)
{
    return std::ranges::none_of(device.instances,
                                [](auto const* instance) { return dynamic_cast<Element const*>(instance); });
}

// A controller and its devices, with the CIM instances that have been published for them.
struct PublishedController {
    PublishedController(int index, RilexController& hardware) : controller(index, hardware) {}

    Controller controller;
    // The next pass compares the newest state of the controller with this state, and raises alerts for the differences.
    // Until the first pass, this is the state that was published first, which hasn't been checked yet.
    std::shared_ptr<RilexState const> lastCheckedState = controller.publishedState;
    // The state that was checked before lastCheckedState. It is needed if an enclosure or a volume is missing from
    // lastCheckedState, but listed again in the next state. The new status is then compared with the status in this
    // older state. Null until the first pass. Empty if lastCheckedState is the first state that was checked.
    std::shared_ptr<RilexState const> previousCheckedState;
    std::chrono::seconds lastReadTime = host::getMonotonicSeconds(); // when a pass last found a new state
    ZMV_VZArraySystem* arraySystem = nullptr;
    ZMV_VZArrayController* arrayController = nullptr;
    ZMV_VZPhysicalPackage* systemPackage = nullptr;
    ZMV_VZSCSIProtocolController* protocolController = nullptr;
    ZMV_VZStoragePool* pool = nullptr;
    std::map<std::string, ZMV_VZISASSCSIProtocolEndpoint*> initiatorsByPort;
    std::map<RilexIdentity, PublishedEnclosure> enclosures;
    std::map<RilexIdentity, PublishedDrive> drives;
    std::map<RilexIdentity, PublishedVolume> volumes;
    bool areLicensesPublished = false;
};

} // namespace ZMV
