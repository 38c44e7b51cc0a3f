// The CIM associations between the instances of this provider, and with instances of other providers.
#pragma once

#include "Association.h"
#include "ZMV_FCHBAComputerSystem.h"
#include "ZMV_FCHBAFCPort.h"
#include "ZMV_FCHBAFCPortStatistics.h"
#include "ZMV_FCHBAFirmwareIdentityBIOS.h"
#include "ZMV_FCHBAFirmwareIdentityFW.h"
#include "ZMV_FCHBAGroupSystemSpecificCollection.h"
#include "ZMV_FCHBALocation.h"
#include "ZMV_FCHBALogicalPortGroup.h"
#include "ZMV_FCHBAPhysicalPackage.h"
#include "ZMV_FCHBAPortController.h"
#include "ZMV_FCHBAProduct.h"
#include "ZMV_FCHBASCSIProtocolController.h"
#include "ZMV_FCHBASCSIProtocolEndpoint.h"
#include "ZMV_FCHBASoftwareIdentityDrv.h"

namespace ZMV {

// clang-format off
using ZMV_FCHBAConcreteIdentity = AssociationOf<"ZMV_FCHBAConcreteIdentity",
    Role<"SystemElement", ComputerSystem>, Role<"SameElement", ZMV_FCHBAComputerSystem>>;
using ZMV_FCHBAGroupHostedCollection = AssociationOf<"ZMV_FCHBAGroupHostedCollection",
    Role<"Dependent", ZMV_FCHBAGroupSystemSpecificCollection>, Role<"Antecedent", ComputerSystem>>;

using ZMV_FCHBAComputerSystemPortController = AssociationOf<"ZMV_FCHBAComputerSystemPortController",
    Role<"GroupComponent", ZMV_FCHBAComputerSystem>, Role<"PartComponent", ZMV_FCHBAPortController>>;
using ZMV_FCHBAPortControllerPCIDevice = AssociationOf<"ZMV_FCHBAPortControllerPCIDevice",
    Role<"SystemElement", PCIDevice>, Role<"SameElement", ZMV_FCHBAPortController>>;
using ZMV_FCHBAPhysicalPackagePortController = AssociationOf<"ZMV_FCHBAPhysicalPackagePortController",
    Role<"Dependent", ZMV_FCHBAPortController>, Role<"Antecedent", ZMV_FCHBAPhysicalPackage>>;
using ZMV_FCHBASystemPackaging = AssociationOf<"ZMV_FCHBASystemPackaging",
    Role<"Dependent", ZMV_FCHBAComputerSystem>, Role<"Antecedent", ZMV_FCHBAPhysicalPackage>>;
using ZMV_FCHBAProductPhysicalComponent = AssociationOf<"ZMV_FCHBAProductPhysicalComponent",
    Role<"GroupComponent", ZMV_FCHBAProduct>, Role<"PartComponent", ZMV_FCHBAPhysicalPackage>>;
using ZMV_FCHBAPhysicalElementLocation = AssociationOf<"ZMV_FCHBAPhysicalElementLocation",
    Role<"PhysicalLocation", ZMV_FCHBALocation>, Role<"Element", ZMV_FCHBAPhysicalPackage>>;

using ZMV_FCHBASoftwareIdentityDrvPortController = AssociationOf<"ZMV_FCHBASoftwareIdentityDrvPortController",
    Role<"Dependent", ZMV_FCHBAPortController>, Role<"Antecedent", ZMV_FCHBASoftwareIdentityDrv>>;
using ZMV_FCHBAComputerSystemSoftwareIdentityDrv = AssociationOf<"ZMV_FCHBAComputerSystemSoftwareIdentityDrv",
    Role<"InstalledSoftware", ZMV_FCHBASoftwareIdentityDrv>, Role<"System", ZMV_FCHBAComputerSystem>>;
using ZMV_FCHBAPortControllerFirmwareIdentityFW = AssociationOf<"ZMV_FCHBAPortControllerFirmwareIdentityFW",
    Role<"Dependent", ZMV_FCHBAPortController>, Role<"Antecedent", ZMV_FCHBAFirmwareIdentityFW>>;
using ZMV_FCHBAPortControllerFirmwareIdentityBIOS = AssociationOf<"ZMV_FCHBAPortControllerFirmwareIdentityBIOS",
    Role<"Dependent", ZMV_FCHBAPortController>, Role<"Antecedent", ZMV_FCHBAFirmwareIdentityBIOS>>;

using ZMV_FCHBAComputerSystemLogicalPortGroup = AssociationOf<"ZMV_FCHBAComputerSystemLogicalPortGroup",
    Role<"Antecedent", ZMV_FCHBAComputerSystem>, Role<"Dependent", ZMV_FCHBALogicalPortGroup>>;
using ZMV_FCHBAFCPortLogicalPortGroup = AssociationOf<"ZMV_FCHBAFCPortLogicalPortGroup",
    Role<"Collection", ZMV_FCHBALogicalPortGroup>, Role<"Member", ZMV_FCHBAFCPort>>;
using ZMV_FCHBAFCPortGroupSystemSpecific = AssociationOf<"ZMV_FCHBAFCPortGroupSystemSpecific",
    Role<"Collection", ZMV_FCHBAGroupSystemSpecificCollection>, Role<"Member", ZMV_FCHBAFCPort>>;

using ZMV_FCHBAPortControllerFCPort = AssociationOf<"ZMV_FCHBAPortControllerFCPort",
    Role<"Dependent", ZMV_FCHBAFCPort>, Role<"Antecedent", ZMV_FCHBAPortController>>;
using ZMV_FCHBAComputerSystemFCPort = AssociationOf<"ZMV_FCHBAComputerSystemFCPort",
    Role<"GroupComponent", ZMV_FCHBAComputerSystem>, Role<"PartComponent", ZMV_FCHBAFCPort>>;
using ZMV_FCHBAFCPortFCPortStatistics = AssociationOf<"ZMV_FCHBAFCPortFCPortStatistics",
    Role<"ManagedElement", ZMV_FCHBAFCPort>, Role<"Stats", ZMV_FCHBAFCPortStatistics>>;

using ZMV_FCHBAComputerSystemSCSIProtocolController = AssociationOf<"ZMV_FCHBAComputerSystemSCSIProtocolController",
    Role<"GroupComponent", ZMV_FCHBAComputerSystem>, Role<"PartComponent", ZMV_FCHBASCSIProtocolController>>;
using ZMV_FCHBASCSIProtocolControllerFCPort = AssociationOf<"ZMV_FCHBASCSIProtocolControllerFCPort",
    Role<"Antecedent", ZMV_FCHBASCSIProtocolController>, Role<"Dependent", ZMV_FCHBAFCPort>>;
using ZMV_FCHBAFCPortSCSIProtocolEndpoint = AssociationOf<"ZMV_FCHBAFCPortSCSIProtocolEndpoint",
    Role<"Antecedent", ZMV_FCHBAFCPort>, Role<"Dependent", ZMV_FCHBASCSIProtocolEndpoint>>;
using ZMV_FCHBASystemServiceAccessPoint = AssociationOf<"ZMV_FCHBASystemServiceAccessPoint",
    Role<"Antecedent", ZMV_FCHBAComputerSystem>, Role<"Dependent", ZMV_FCHBASCSIProtocolEndpoint>>;
// clang-format on

} // namespace ZMV
