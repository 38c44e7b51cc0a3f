/*
 * Creates the elements that represent a controller and the associations between them.
 * publishController() first publishes the array system and the array controller and stores
 * pointers to them in the PublishedController entry; the helpers for packages, the server
 * connection and the SAS ports read these pointers, and some add their own. The order of the calls
 * therefore matters. Licenses are handled separately by publishLicenses(), which can be called
 * repeatedly until they are known and publishes them once.
 */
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

#include <utility>

namespace ZMV {

PublishedController& ZMVRilexProvider::publishController(int index, RilexController& hardware)
{
    // The published elements keep references to this controller, so the entry must stay at the
    // same address while they exist. If the index is already present, try_emplace() keeps the old
    // entry and ignores the hardware argument.
    auto& publishedController = _controllers.try_emplace(index, index, hardware).first->second;
    auto const& controller = publishedController.controller;
    auto& system = publish<ZMV_VZArraySystem>(controller);
    publishedController.arraySystem = &system;
    publish<ZMV_VZComputerSystemArraySystem>(ComputerSystem(), system);

    auto& arrayController = publish<ZMV_VZArrayController>(controller);
    publishedController.arrayController = &arrayController;
    publish<ZMV_VZArraySystemArrayController>(system, arrayController);

    auto const& firmware = publish<ZMV_VZFirmware>(controller);
    publish<ZMV_VZArraySystemFirmware>(system, firmware);
    publish<ZMV_VZFirmwareArraySystem>(system, firmware);

    // Must precede publishSASPorts(), which dereferences the systemPackage pointer that is set
    // here.
    publishPackages(publishedController);
    publishServerConnection(publishedController);
    publishSASPorts(publishedController);
    publishPools(publishedController);
    publish<ZMV_VZStorageSpecificCollectionArraySystem>(*_collection, system);
    publishViews(controller);
    // Comes last, when the pointers and the initiators of the ports have been stored.
    updateDevices(publishedController);
    return publishedController;
}

// Needs the arrayController pointer, so publishController() must have stored it before.
void ZMVRilexProvider::publishLicenses(PublishedController& publishedController)
{
    auto const& licenses = publishedController.controller.publishedState->licenses.lastKnown();
    // The order of the two conditions matters: the flag is set only once the licenses are known. A
    // call without licenses leaves it false, the first call with them sets it and goes on, and
    // later calls return here. An empty list sets it too.
    if (!licenses || std::exchange(publishedController.areLicensesPublished, true))
        return;
    for (int number = 0; auto const& record : *licenses) {
        // Numbers start at 1 and follow the order of the list; they become part of the license's
        // key.
        auto const& license = publish<ZMV_VZLicense>(publishedController.controller, ++number, record);
        publish<ZMV_VZArrayControllerLicense>(license, *publishedController.arrayController);
    }
}

void ZMVRilexProvider::publishPackages(PublishedController& publishedController)
{
    auto const& controller = publishedController.controller;
    auto& systemPackage = publish<ZMV_VZPhysicalPackage>(controller);
    publishedController.systemPackage = &systemPackage;
    publish<ZMV_VZPhysicalPackageArraySystem>(systemPackage, *publishedController.arraySystem);
    // The product is published as an argument, so it exists before the association that refers to
    // it.
    publish<ZMV_VZProductPhysicalPackage>(publish<ZMV_VZProduct>(controller), systemPackage);
    publish<ZMV_VZPhysicalPackageArraySystemLocation>(systemPackage, publish<ZMV_VZArraySystemLocation>(controller));

    auto const& controllerPackage = publish<ZMV_VZArrayControllerPhysicalPackage>(controller);
    publish<ZMV_VZArrayControllerPhysicalPackageArrayController>(controllerPackage,
                                                                 *publishedController.arrayController);
    publish<ZMV_VZPhysicalPackageArrayControllerPhysicalPackage>(systemPackage, controllerPackage);
    publish<ZMV_VZArrayControllerPhysicalPackageArrayControllerLocation>(
        controllerPackage, publish<ZMV_VZArrayControllerLocation>(controller));
}

void ZMVRilexProvider::publishServerConnection(PublishedController& publishedController)
{
    auto const& controller = publishedController.controller;
    auto const& system = *publishedController.arraySystem;
    auto const& port = publish<ZMV_VZDAPort>(controller);
    publish<ZMV_VZArraySystemDAPort>(system, port);
    auto const& endpoint = publish<ZMV_VZSCSIProtocolEndpoint>(controller);
    publish<ZMV_VZArraySystemSCSIProtocolEndpoint>(system, endpoint);
    publish<ZMV_VZDAPortSCSIProtocolEndpoint>(port, endpoint);

    auto& protocolController = publish<ZMV_VZSCSIProtocolController>(controller);
    publishedController.protocolController = &protocolController;
    publish<ZMV_VZArraySystemSCSIProtocolController>(system, protocolController);
    publish<ZMV_VZSCSIProtocolEndpointSCSIProtocolController>(endpoint, protocolController);
}

void ZMVRilexProvider::publishSASPorts(PublishedController& publishedController)
{
    auto const& controller = publishedController.controller;
    auto const& system = *publishedController.arraySystem;
    auto const& portController = publish<ZMV_VZPortController>(controller);
    publish<ZMV_VZComputerSystemPortController>(ComputerSystem(), portController);
    publish<ZMV_VZArraySystemPortController>(system, portController);
    publish<ZMV_VZPhysicalPackagePortController>(*publishedController.systemPackage, portController);
    // If the PCI address is unknown, the port controller is published without a link to its PCI
    // device.
    if (auto const pci = getValue(controller.getData(), &RilexControllerData::getPCIInfo))
        publish<ZMV_VZPortControllerPCIDevice>(
            PCIDevice{static_cast<int>(pci->domain), pci->bus, pci->device, pci->function}, portController);

    // value_or() returns the list by value, so it lives until the loop ends. Unknown ports give an
    // empty list and no iterations.
    for (auto const& portName :
         getValue(controller.getData(), &RilexControllerData::getVZPorts).value_or(std::vector<std::string>())) {
        auto const& port = publish<ZMV_VZISASPort>(controller, portName);
        publish<ZMV_VZArraySystemISASPort>(system, port);
        publish<ZMV_VZPortControllerISASPort>(portController, port);
        auto& initiator = publish<ZMV_VZISASSCSIProtocolEndpoint>(controller, portName);
        publish<ZMV_VZArraySystemISASSCSIProtocolEndpoint>(system, initiator);
        publish<ZMV_VZISASPortISASSCSIProtocolEndpoint>(port, initiator);
        // Filed under the plain port name, such as "1I". If a name occurred twice, the later
        // initiator would replace the earlier one.
        publishedController.initiatorsByPort[portName] = &initiator;
    }
}

} // namespace ZMV
