// How the power supplies' objects hang together.
#pragma once

#include "InclusionFilter.h"
#include "Properties.h"

namespace ZMV {

using ZMV_AssociatedPowerMeter = AssociationOf<"ZMV_AssociatedPowerMeter", "Antecedent", "Dependent">;
using ZMV_SystemPowerMeter = AssociationOf<"ZMV_SystemPowerMeter", "GroupComponent", "PartComponent">;
using ZMV_RealizesPowerSupply = AssociationOf<"ZMV_RealizesPowerSupply", "Dependent", "Antecedent">;
using ZMV_PowerSupplyInSlot = AssociationOf<"ZMV_PowerSupplyInSlot", "Dependent", "Antecedent">;
using ZMV_PowerSupplyElementLocation = AssociationOf<"ZMV_PowerSupplyElementLocation", "PhysicalLocation", "Element">;
using ZMV_SystemPowerSupply = AssociationOf<"ZMV_SystemPowerSupply", "GroupComponent", "PartComponent">;
using ZMV_SystemPhysicalPowerSupply = AssociationOf<"ZMV_SystemPhysicalPowerSupply", "GroupComponent", "PartComponent">;
using ZMV_SystemPowerSupplySlot = AssociationOf<"ZMV_SystemPowerSupplySlot", "GroupComponent", "PartComponent">;
using ZMV_HostedPowerRedundancySet = AssociationOf<"ZMV_HostedPowerRedundancySet", "OwningElement", "OwnedElement">;
using ZMV_MemberOfPowerRedundancy = MembershipOf<"ZMV_MemberOfPowerRedundancy">;
using ZMV_HostedPowerCollection = AssociationOf<"ZMV_HostedPowerCollection", "Antecedent", "Dependent">;
using ZMV_MemberOfPowerCollection = MembershipOf<"ZMV_MemberOfPowerCollection">;
using ZMV_PowerControllerInstalledFirmwareIdentity =
    AssociationOf<"ZMV_PowerControllerInstalledFirmwareIdentity", "System", "InstalledSoftware">;

class ZMV_PowerControllerElementFirmwareIdentity final
    : public AssociationOf<"ZMV_PowerControllerElementFirmwareIdentity", "Antecedent", "Dependent"> {
public:
    using AssociationOf::AssociationOf;

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) override
    {
        instance.addProperty("UpgradeCondition", uint16_t{3});              // by the owner
        instance.addProperty("ElementSoftwareStatus", numberArray({2, 6})); // current, installed
    }
};

} // namespace ZMV
