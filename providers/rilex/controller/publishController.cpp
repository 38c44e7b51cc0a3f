#include "ZMVRilexProvider.h"
#include "ZMV_VZArrayController.h"
#include "ZMV_VZArraySystem.h"
#include "ZMV_VZStorageSpecificCollection.h"
#include "associations.h"

namespace ZMV {

void ZMVRilexProvider::publishController(PublishedController& published)
{
    auto const& controller = published.controller;
    auto& system = publish<ZMV_VZArraySystem>(controller);
    published.arraySystem = &system;
    publish<ZMV_VZComputerSystemArraySystem>(ComputerSystem(), system);

    published.arrayController = &publish<ZMV_VZArrayController>(controller);
    publish<ZMV_VZArraySystemArrayController>(system, *published.arrayController);

    followDevices(published, nullptr);

    if (!_collection) {
        _collection = &publish<ZMV_VZStorageSpecificCollection>();
        publish<ZMV_VZStorageGroupHostedCollection>(ComputerSystem(), *_collection);
    }
    publish<ZMV_VZStorageSpecificCollectionArraySystem>(*_collection, system);
}

} // namespace ZMV
