#pragma once

#include "InclusionFilter.h"
#include "ZMV_PowerCollection.h"
#include "ZMV_PowerControllerFirmware.h"
#include "ZMV_PowerMeter.h"
#include "ZMV_PowerRedundancySet.h"
#include "ZMV_PowerSupply.h"
#include "ZMV_PowerSupplyLocation.h"
#include "ZMV_PowerSupplyModule.h"
#include "ZMV_PowerSupplySlot.h"

namespace ZMV {

// clang-format off
using ZMV_AssociatedPowerMeter = AssociationOf<"ZMV_AssociatedPowerMeter",
    Role<"Antecedent", ZMV_PowerMeter>, Role<"Dependent", ZMV_PowerSupply>>;
using ZMV_SystemPowerMeter = AssociationOf<"ZMV_SystemPowerMeter",
    Role<"GroupComponent", ComputerSystem>, Role<"PartComponent", ZMV_PowerMeter>>;
using ZMV_RealizesPowerSupply = AssociationOf<"ZMV_RealizesPowerSupply",
    Role<"Dependent", ZMV_PowerSupply>, Role<"Antecedent", ZMV_PowerSupplyModule>>;
using ZMV_PowerSupplyInSlot = AssociationOf<"ZMV_PowerSupplyInSlot",
    Role<"Dependent", ZMV_PowerSupplyModule>, Role<"Antecedent", ZMV_PowerSupplySlot>>;
using ZMV_PowerSupplyElementLocation = AssociationOf<"ZMV_PowerSupplyElementLocation",
    Role<"PhysicalLocation", ZMV_PowerSupplyLocation>, Role<"Element", ZMV_PowerSupplyModule>>;
using ZMV_SystemPowerSupply = AssociationOf<"ZMV_SystemPowerSupply",
    Role<"GroupComponent", ComputerSystem>, Role<"PartComponent", ZMV_PowerSupply>>;
using ZMV_SystemPhysicalPowerSupply = AssociationOf<"ZMV_SystemPhysicalPowerSupply",
    Role<"GroupComponent", Chassis>, Role<"PartComponent", ZMV_PowerSupplyModule>>;
using ZMV_SystemPowerSupplySlot = AssociationOf<"ZMV_SystemPowerSupplySlot",
    Role<"GroupComponent", Chassis>, Role<"PartComponent", ZMV_PowerSupplySlot>>;
using ZMV_HostedPowerRedundancySet = AssociationOf<"ZMV_HostedPowerRedundancySet",
    Role<"OwningElement", ComputerSystem>, Role<"OwnedElement", ZMV_PowerRedundancySet>>;
using ZMV_MemberOfPowerRedundancy = MembershipOf<"ZMV_MemberOfPowerRedundancy",
    Role<"Member", ZMV_PowerSupply>, Role<"Collection", ZMV_PowerRedundancySet>>;
using ZMV_HostedPowerCollection = AssociationOf<"ZMV_HostedPowerCollection",
    Role<"Antecedent", ComputerSystem>, Role<"Dependent", ZMV_PowerCollection>>;
using ZMV_MemberOfPowerCollection = MembershipOf<"ZMV_MemberOfPowerCollection",
    Role<"Member", ZMV_PowerSupply>, Role<"Collection", ZMV_PowerCollection>>;
using ZMV_PowerControllerInstalledFirmwareIdentity = AssociationOf<"ZMV_PowerControllerInstalledFirmwareIdentity",
    Role<"System", ComputerSystem>, Role<"InstalledSoftware", ZMV_PowerControllerFirmware>>;
using ZMV_PowerControllerElementFirmwareIdentity =
    UpgradableFirmwareIdentityOf<"ZMV_PowerControllerElementFirmwareIdentity",
    Role<"Antecedent", ZMV_PowerControllerFirmware>, Role<"Dependent", ComputerSystem>, 2, 6>;
// clang-format on

} // namespace ZMV
