#include "ZMVRilexProvider.h"
#include "ZMV_VZArrayController.h"
#include "ZMV_VZArrayControllerLocation.h"
#include "ZMV_VZArrayControllerPhysicalPackage.h"
#include "ZMV_VZArraySystem.h"
#include "ZMV_VZArraySystemLocation.h"
#include "ZMV_VZDAPort.h"
#include "ZMV_VZFirmware.h"
#include "ZMV_VZISASPort.h"
#include "ZMV_VZISASSCSIProtocolEndpoint.h"
#include "ZMV_VZLicense.h"
#include "ZMV_VZPhysicalPackage.h"
#include "ZMV_VZPortController.h"
#include "ZMV_VZProduct.h"
#include "ZMV_VZSCSIProtocolController.h"
#include "ZMV_VZSCSIProtocolEndpoint.h"
#include "ZMV_VZStorageSpecificCollection.h"
#include "associations.h"

namespace ZMV {

PublishedController& ZMVRilexProvider::publishController(int index, RilexController& hardware)
{
    auto& published = _controllers.try_emplace(index, index, hardware).first->second;
    auto const& controller = published.controller;
    auto& system = publish<ZMV_VZArraySystem>(controller);
    published.arraySystem = &system;
    publish<ZMV_VZComputerSystemArraySystem>(ComputerSystem(), system);

    auto& arrayController = publish<ZMV_VZArrayController>(controller);
    published.arrayController = &arrayController;
    publish<ZMV_VZArraySystemArrayController>(system, arrayController);

    auto const& firmware = publish<ZMV_VZFirmware>(controller);
    publish<ZMV_VZArraySystemFirmware>(system, firmware);
    publish<ZMV_VZFirmwareArraySystem>(system, firmware);

    publishPackages(published);
    publishServerSide(published);
    publishDriveSide(published);
    publishPools(published);
    publish<ZMV_VZStorageSpecificCollectionArraySystem>(*_collection, system);
    publishViews(controller);
    followDevices(published, {});
    return published;
}

void ZMVRilexProvider::publishLicenses(PublishedController const& published, std::vector<RilexLicense> const& licenses)
{
    for (int number = 0; auto const& record : licenses) {
        auto const& license = publish<ZMV_VZLicense>(published.controller, ++number, record);
        publish<ZMV_VZArrayControllerLicense>(license, *published.arrayController);
    }
}

void ZMVRilexProvider::publishPackages(PublishedController& published)
{
    auto const& controller = published.controller;
    auto& package = publish<ZMV_VZPhysicalPackage>(controller);
    published.package = &package;
    publish<ZMV_VZPhysicalPackageArraySystem>(package, *published.arraySystem);
    publish<ZMV_VZProductPhysicalPackage>(publish<ZMV_VZProduct>(controller), package);
    publish<ZMV_VZPhysicalPackageArraySystemLocation>(package, publish<ZMV_VZArraySystemLocation>(controller));

    auto const& itsController = publish<ZMV_VZArrayControllerPhysicalPackage>(controller);
    publish<ZMV_VZArrayControllerPhysicalPackageArrayController>(itsController, *published.arrayController);
    publish<ZMV_VZPhysicalPackageArrayControllerPhysicalPackage>(package, itsController);
    publish<ZMV_VZArrayControllerPhysicalPackageArrayControllerLocation>(
        itsController, publish<ZMV_VZArrayControllerLocation>(controller));
}

void ZMVRilexProvider::publishServerSide(PublishedController& published)
{
    auto const& controller = published.controller;
    auto const& system = *published.arraySystem;
    auto const& port = publish<ZMV_VZDAPort>(controller);
    publish<ZMV_VZArraySystemDAPort>(system, port);
    auto const& endpoint = publish<ZMV_VZSCSIProtocolEndpoint>(controller);
    publish<ZMV_VZArraySystemSCSIProtocolEndpoint>(system, endpoint);
    publish<ZMV_VZDAPortSCSIProtocolEndpoint>(port, endpoint);

    auto& protocolController = publish<ZMV_VZSCSIProtocolController>(controller);
    published.protocolController = &protocolController;
    publish<ZMV_VZArraySystemSCSIProtocolController>(system, protocolController);
    publish<ZMV_VZSCSIProtocolEndpointSCSIProtocolController>(endpoint, protocolController);
}

void ZMVRilexProvider::publishDriveSide(PublishedController& published)
{
    auto const& controller = published.controller;
    auto const& system = *published.arraySystem;
    auto const& portController = publish<ZMV_VZPortController>(controller);
    publish<ZMV_VZComputerSystemPortController>(ComputerSystem(), portController);
    publish<ZMV_VZArraySystemPortController>(system, portController);
    publish<ZMV_VZPhysicalPackagePortController>(*published.package, portController);
    if (auto const pci = getValue(controller.data(), &RilexControllerData::getPCIInfo))
        publish<ZMV_VZPortControllerPCIDevice>(
            PCIDevice{static_cast<int>(pci->domain), pci->bus, pci->device, pci->function}, portController);

    for (auto const& name :
         getValue(controller.data(), &RilexControllerData::getVZPorts).value_or(std::vector<std::string>())) {
        auto const& port = publish<ZMV_VZISASPort>(controller, name);
        publish<ZMV_VZArraySystemISASPort>(system, port);
        publish<ZMV_VZPortControllerISASPort>(portController, port);
        auto& initiator = publish<ZMV_VZISASSCSIProtocolEndpoint>(controller, name);
        publish<ZMV_VZArraySystemISASSCSIProtocolEndpoint>(system, initiator);
        publish<ZMV_VZISASPortISASSCSIProtocolEndpoint>(port, initiator);
        published.initiators[name] = &initiator;
    }
}

} // namespace ZMV
