// The associations between the Ethernet adapters, their ports and addresses, and the server.
#pragma once

#include "Association.h"
#include "InclusionFilter.h"
#include "ZMV_EthernetCollection.h"
#include "ZMV_EthernetControllerLocation.h"
#include "ZMV_EthernetLANEndpoint.h"
#include "ZMV_EthernetPort.h"
#include "ZMV_EthernetPortController.h"
#include "ZMV_EthernetPortControllerFirmwareIdentity.h"
#include "ZMV_EthernetPortControllerPhysicalPackage.h"
#include "ZMV_EthernetPortControllerSoftwareIdentity.h"
#include "ZMV_EthernetRemoteServiceAccessPoint.h"
#include "ZMV_EthernetStatistics.h"
#include "ZMV_IPProtocolEndpoint.h"

namespace ZMV {

// Adds the properties of the association between a gateway and an IP address. The values are the same for all
// addresses.
inline void addAccessProperties(CmpiCpp::CmpiInstance& association, ZMV_IPProtocolEndpoint const&)
{
    // AssociationWithProperties takes this function as a template argument, next to the type
    // ZMV_IPProtocolEndpoint const&, in the alias ZMV_EthernetRemoteAccessAvailableToIPEndpoint
    // below. The signature therefore has to stay in step with that alias: first the association to
    // fill in, then the endpoint. The instance is changed in place, so there is nothing to return.
    // The endpoint has no parameter name because neither value depends on it. To let a value
    // differ between addresses, name the parameter and read it here; the alias can stay as it is.
    association.addProperty("IsDefault", true);
    // The braces fix the type as uint16_t. A bare 0 would be an int, so addProperty would be given
    // another type, and CIM properties are typed: the CIM schema declares OrderOfAccess as an
    // unsigned 16-bit integer. Braces also refuse a constant that doesn't fit. For example,
    // uint16_t{65536} doesn't compile, whereas a cast would silently turn it into 0. Since each
    // association gets the same 0, this property ranks no gateway or address before another.
    association.addProperty("OrderOfAccess", uint16_t{0});
}

// clang-format off
using ZMV_EthernetElementFirmwareIdentity = FirmwareIdentityOf<"ZMV_EthernetElementFirmwareIdentity",
    Role<"Dependent", ZMV_EthernetPortController>, Role<"Antecedent", ZMV_EthernetPortControllerFirmwareIdentity>,
    2, 6>;
using ZMV_EthernetElementSoftwareIdentity = FirmwareIdentityOf<"ZMV_EthernetElementSoftwareIdentity",
    Role<"Dependent", ZMV_EthernetPortController>, Role<"Antecedent", ZMV_EthernetPortControllerSoftwareIdentity>,
    2, 6>;
using ZMV_EthernetControllerPhysicalPackageEthernetControllerLocation =
    AssociationOf<"ZMV_EthernetControllerPhysicalPackageEthernetControllerLocation",
    Role<"Element", ZMV_EthernetPortControllerPhysicalPackage>,
    Role<"PhysicalLocation", ZMV_EthernetControllerLocation>>;
using ZMV_EthernetControllerPhysicalPackageEthernetController =
    AssociationOf<"ZMV_EthernetControllerPhysicalPackageEthernetController",
    Role<"Antecedent", ZMV_EthernetPortControllerPhysicalPackage>, Role<"Dependent", ZMV_EthernetPortController>>;

using ZMV_EthernetPortControllerPCIDevice = AssociationOf<"ZMV_EthernetPortControllerPCIDevice",
    Role<"SameElement", ZMV_EthernetPortController>, Role<"SystemElement", PCIDevice>>;
using ZMV_EthernetPortControllerEthernetPort = AssociationOf<"ZMV_EthernetPortControllerEthernetPort",
    Role<"Antecedent", ZMV_EthernetPortController>, Role<"Dependent", ZMV_EthernetPort>>;
using ZMV_EthernetDevice = AssociationOf<"ZMV_EthernetDevice",
    Role<"GroupComponent", ComputerSystem>, Role<"PartComponent", ZMV_EthernetPort>>;
using ZMV_EthernetPortStatisticalData = AssociationOf<"ZMV_EthernetPortStatisticalData",
    Role<"ManagedElement", ZMV_EthernetPort>, Role<"Stats", ZMV_EthernetStatistics>>;

using ZMV_EthernetLANHostedAccessPoint = AssociationOf<"ZMV_EthernetLANHostedAccessPoint",
    Role<"Antecedent", ComputerSystem>, Role<"Dependent", ZMV_EthernetLANEndpoint>>;
using ZMV_EthernetPortToLANEndpoint = AssociationOf<"ZMV_EthernetPortToLANEndpoint",
    Role<"Antecedent", ZMV_EthernetPort>, Role<"Dependent", ZMV_EthernetLANEndpoint>>;
using ZMV_EthIPHostedAccessPoint = AssociationOf<"ZMV_EthIPHostedAccessPoint",
    Role<"Antecedent", ComputerSystem>, Role<"Dependent", ZMV_IPProtocolEndpoint>>;
using ZMV_EthernetRemoteServiceHostedAccessPoint = AssociationOf<"ZMV_EthernetRemoteServiceHostedAccessPoint",
    Role<"Antecedent", ComputerSystem>, Role<"Dependent", ZMV_EthernetRemoteServiceAccessPoint>>;
using ZMV_EthernetRemoteAccessAvailableToIPEndpoint = AssociationWithProperties<
    AssociationOf<"ZMV_EthernetRemoteAccessAvailableToIPEndpoint",
    Role<"Antecedent", ZMV_EthernetRemoteServiceAccessPoint>, Role<"Dependent", ZMV_IPProtocolEndpoint>>,
    ZMV_IPProtocolEndpoint const&, addAccessProperties>;

using ZMV_EthernetGroupHostedCollection = AssociationOf<"ZMV_EthernetGroupHostedCollection",
    Role<"Antecedent", ComputerSystem>, Role<"Dependent", ZMV_EthernetCollection>>;
using ZMV_EthernetMemberOfCollection = MembershipOf<"ZMV_EthernetMemberOfCollection",
    Role<"Member", ZMV_EthernetPort>, Role<"Collection", ZMV_EthernetCollection>>;
// clang-format on

} // namespace ZMV
