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

// What is published of a device: all instances, which go with it, and those of them that others refer to.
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
    ZMV_VZStorageRedundancySet* redundancySet = nullptr; // from its first spare until it lists none
};

// Whether a device has no instance of this class yet: it may tell what that is about some time after it was plugged in.
template <class Element>
bool lacks(auto const& device)
{
    return std::ranges::none_of(device.instances,
                                [](auto const* instance) { return dynamic_cast<Element const*>(instance); });
}

// The same of a controller, which stays.
struct PublishedController {
    PublishedController(int index, RilexController& hardware) : controller(index, hardware) {}

    Controller controller;
    bool isNew = true;                                         // no pass has seen it yet
    std::shared_ptr<RilexState const> told = controller.state; // alerts tell what has changed since
    std::shared_ptr<RilexState const> toldEarlier = told;      // before that: what has gone since may come back
    ZMV_VZArraySystem* arraySystem = nullptr;
    ZMV_VZArrayController* arrayController = nullptr;
    ZMV_VZPhysicalPackage* package = nullptr;
    ZMV_VZSCSIProtocolController* protocolController = nullptr;
    ZMV_VZStoragePool* pool = nullptr;
    std::map<std::string, ZMV_VZISASSCSIProtocolEndpoint*> initiators; // by port
    std::map<RilexIdentity, PublishedEnclosure> enclosures;
    std::map<RilexIdentity, PublishedDrive> drives;
    std::map<RilexIdentity, PublishedVolume> volumes;
    Members links; // between them
};

} // namespace ZMV
