#pragma once

#include "Association.h"
#include "ZMV_Fan.h"
#include "ZMV_FanCollection.h"
#include "ZMV_FanLocation.h"
#include "ZMV_FanModule.h"
#include "ZMV_FanRedundancySet.h"
#include "ZMV_FanSlot.h"
#include "ZMV_FanSpeedSensor.h"

namespace ZMV {

// clang-format off
using ZMV_AssociatedFanSensor = AssociationOf<"ZMV_AssociatedFanSensor",
    Role<"Antecedent", ZMV_FanSpeedSensor>, Role<"Dependent", ZMV_Fan>>;
using ZMV_SystemFanSensor = AssociationOf<"ZMV_SystemFanSensor",
    Role<"GroupComponent", ComputerSystem>, Role<"PartComponent", ZMV_FanSpeedSensor>>;
using ZMV_RealizesFan = AssociationOf<"ZMV_RealizesFan",
    Role<"Dependent", ZMV_Fan>, Role<"Antecedent", ZMV_FanModule>>;
using ZMV_FanInSlot = AssociationOf<"ZMV_FanInSlot",
    Role<"Dependent", ZMV_FanModule>, Role<"Antecedent", ZMV_FanSlot>>;
using ZMV_FanElementLocation = AssociationOf<"ZMV_FanElementLocation",
    Role<"PhysicalLocation", ZMV_FanLocation>, Role<"Element", ZMV_FanModule>>;
using ZMV_SystemFan = AssociationOf<"ZMV_SystemFan",
    Role<"GroupComponent", ComputerSystem>, Role<"PartComponent", ZMV_Fan>>;
using ZMV_SystemPhysicalFan = AssociationOf<"ZMV_SystemPhysicalFan",
    Role<"GroupComponent", Chassis>, Role<"PartComponent", ZMV_FanModule>>;
using ZMV_SystemFanSlot = AssociationOf<"ZMV_SystemFanSlot",
    Role<"GroupComponent", Chassis>, Role<"PartComponent", ZMV_FanSlot>>;
using ZMV_HostedFanRedundancySet = AssociationOf<"ZMV_HostedFanRedundancySet",
    Role<"OwningElement", ComputerSystem>, Role<"OwnedElement", ZMV_FanRedundancySet>>;
using ZMV_MemberOfFanRedundancy = AssociationOf<"ZMV_MemberOfFanRedundancy",
    Role<"Member", ZMV_Fan>, Role<"Collection", ZMV_FanRedundancySet>>;
using ZMV_HostedFanCollection = AssociationOf<"ZMV_HostedFanCollection",
    Role<"Antecedent", ComputerSystem>, Role<"Dependent", ZMV_FanCollection>>;
using ZMV_MemberOfFanCollection = AssociationOf<"ZMV_MemberOfFanCollection",
    Role<"Member", ZMV_Fan>, Role<"Collection", ZMV_FanCollection>>;
// clang-format on

} // namespace ZMV
