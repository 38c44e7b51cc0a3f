#include "ZMVRilexProvider.h"
#include "ZMV_VZArrayController.h"
#include "ZMV_VZArraySystem.h"
#include "ZMV_VZISASPort.h"
#include "ZMV_VZISASSCSIProtocolEndpoint.h"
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

    publishPorts(published);
    followDevices(published, nullptr);

    if (!_collection) {
        _collection = &publish<ZMV_VZStorageSpecificCollection>();
        publish<ZMV_VZStorageGroupHostedCollection>(ComputerSystem(), *_collection);
    }
    publish<ZMV_VZStorageSpecificCollectionArraySystem>(*_collection, system);
}

void ZMVRilexProvider::publishPorts(PublishedController& published)
{
    auto const& controller = published.controller;
    auto const& system = *published.arraySystem;
    for (auto const& name :
         valueOf(controller.state->data, &RilexControllerData::getVZPorts).value_or(std::vector<std::string>())) {
        auto const& port = publish<ZMV_VZISASPort>(controller, name);
        publish<ZMV_VZArraySystemISASPort>(system, port);
        auto& initiator = publish<ZMV_VZISASSCSIProtocolEndpoint>(controller, name);
        publish<ZMV_VZArraySystemISASSCSIProtocolEndpoint>(system, initiator);
        publish<ZMV_VZISASPortISASSCSIProtocolEndpoint>(port, initiator);
        published.initiators[name] = &initiator;
    }
}

} // namespace ZMV
