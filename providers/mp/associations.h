#pragma once

#include "InclusionFilter.h"
#include "ZMV_MPCollection.h"
#include "ZMV_MPConsolidatedStatusView.h"
#include "ZMV_MPFirmware.h"
#include "ZMV_ManagementController.h"
#include "ZMV_ManagementProcessor.h"

namespace ZMV {

// clang-format off
using ZMV_MPControllerMP = AssociationOf<"ZMV_MPControllerMP",
    Role<"GroupComponent", ZMV_ManagementProcessor>, Role<"PartComponent", ZMV_ManagementController>>;
using ZMV_MPControllerPCIDevice = AssociationOf<"ZMV_MPControllerPCIDevice",
    Role<"SystemElement", PCIDevice>, Role<"SameElement", ZMV_ManagementController>>;
using ZMV_MPElementFirmwareIdentity = UpgradableFirmwareIdentityOf<"ZMV_MPElementFirmwareIdentity",
    Role<"Antecedent", ZMV_MPFirmware>, Role<"Dependent", ZMV_ManagementProcessor>, 6, 2>;
using ZMV_MPInstalledFirmwareIdentity = AssociationOf<"ZMV_MPInstalledFirmwareIdentity",
    Role<"System", ZMV_ManagementProcessor>, Role<"InstalledSoftware", ZMV_MPFirmware>>;
using ZMV_MPHostedCollection = AssociationOf<"ZMV_MPHostedCollection",
    Role<"Antecedent", ComputerSystem>, Role<"Dependent", ZMV_MPCollection>>;
using ZMV_MPComponentCS = AssociationOf<"ZMV_MPComponentCS",
    Role<"GroupComponent", ComputerSystem>, Role<"PartComponent", ZMV_ManagementProcessor>>;
using ZMV_MPMemberOfCollection = MembershipOf<"ZMV_MPMemberOfCollection",
    Role<"Member", ZMV_ManagementProcessor>, Role<"Collection", ZMV_MPCollection>>;
using ZMV_MPScopedConsolidatedStatusView = AssociationOf<"ZMV_MPScopedConsolidatedStatusView",
    Role<"Dependent", ZMV_MPConsolidatedStatusView>, Role<"Antecedent", ComputerSystem>>;
// clang-format on

} // namespace ZMV
