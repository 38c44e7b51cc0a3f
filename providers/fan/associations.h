// How the fans' objects hang together.
#pragma once

#include "Association.h"

namespace ZMV {

using ZMV_AssociatedFanSensor = AssociationOf<"ZMV_AssociatedFanSensor", "Antecedent", "Dependent">;
using ZMV_SystemFanSensor = AssociationOf<"ZMV_SystemFanSensor", "GroupComponent", "PartComponent">;
using ZMV_RealizesFan = AssociationOf<"ZMV_RealizesFan", "Dependent", "Antecedent">;
using ZMV_FanInSlot = AssociationOf<"ZMV_FanInSlot", "Dependent", "Antecedent">;
using ZMV_FanElementLocation = AssociationOf<"ZMV_FanElementLocation", "PhysicalLocation", "Element">;
using ZMV_SystemFan = AssociationOf<"ZMV_SystemFan", "GroupComponent", "PartComponent">;
using ZMV_SystemPhysicalFan = AssociationOf<"ZMV_SystemPhysicalFan", "GroupComponent", "PartComponent">;
using ZMV_SystemFanSlot = AssociationOf<"ZMV_SystemFanSlot", "GroupComponent", "PartComponent">;
using ZMV_HostedFanRedundancySet = AssociationOf<"ZMV_HostedFanRedundancySet", "OwningElement", "OwnedElement">;
using ZMV_MemberOfFanRedundancy = AssociationOf<"ZMV_MemberOfFanRedundancy", "Member", "Collection">;
using ZMV_HostedFanCollection = AssociationOf<"ZMV_HostedFanCollection", "Antecedent", "Dependent">;
using ZMV_MemberOfFanCollection = AssociationOf<"ZMV_MemberOfFanCollection", "Member", "Collection">;

} // namespace ZMV
