#pragma once

#include "Association.h"
#include "MemorySlotLocation.h"
#include "ZMV_Memory.h"
#include "ZMV_MemoryBoard.h"
#include "ZMV_MemoryBoardSlot.h"
#include "ZMV_MemoryCollection.h"
#include "ZMV_MemoryModule.h"
#include "ZMV_MemoryModuleSlot.h"
#include "ZMV_MemoryRedundancySet.h"

namespace ZMV {

// clang-format off
using ZMV_HostedMemoryRedundancySet = AssociationOf<"ZMV_HostedMemoryRedundancySet",
    Role<"OwningElement", ComputerSystem>, Role<"OwnedElement", ZMV_MemoryRedundancySet>>;
using ZMV_HostedMemoryCollection = AssociationOf<"ZMV_HostedMemoryCollection",
    Role<"Antecedent", ComputerSystem>, Role<"Dependent", ZMV_MemoryCollection>>;
using ZMV_SystemMemory = AssociationOf<"ZMV_SystemMemory",
    Role<"GroupComponent", ComputerSystem>, Role<"PartComponent", ZMV_Memory>>;

using ZMV_MemoryBoardSlotElementLocation = AssociationOf<"ZMV_MemoryBoardSlotElementLocation",
    Role<"PhysicalLocation", ZMV_MemoryBoardSlotLocation>, Role<"Element", ZMV_MemoryBoardSlot>>;
using ZMV_MemberOfMemoryCollection = AssociationOf<"ZMV_MemberOfMemoryCollection",
    Role<"Collection", ZMV_MemoryCollection>, Role<"Member", PhysicalElement>>; // a board or a module
using ZMV_MemberOfMemoryRedundancySet = AssociationOf<"ZMV_MemberOfMemoryRedundancySet",
    Role<"Collection", ZMV_MemoryRedundancySet>, Role<"Member", ZMV_MemoryBoard>>;
using ZMV_SystemMemoryBoard = AssociationOf<"ZMV_SystemMemoryBoard",
    Role<"GroupComponent", Chassis>, Role<"PartComponent", ZMV_MemoryBoard>>;
using ZMV_SystemMemoryBoardSlot = AssociationOf<"ZMV_SystemMemoryBoardSlot",
    Role<"GroupComponent", Chassis>, Role<"PartComponent", ZMV_MemoryBoardSlot>>;
using ZMV_MemoryBoardInSlot = AssociationOf<"ZMV_MemoryBoardInSlot",
    Role<"Antecedent", ZMV_MemoryBoardSlot>, Role<"Dependent", ZMV_MemoryBoard>>;

using ZMV_MemoryModuleSlotElementLocation = AssociationOf<"ZMV_MemoryModuleSlotElementLocation",
    Role<"PhysicalLocation", ZMV_MemoryModuleSlotLocation>, Role<"Element", ZMV_MemoryModuleSlot>>;
using ZMV_MemoryModuleSlotOnBoard = AssociationOf<"ZMV_MemoryModuleSlotOnBoard",
    Role<"GroupComponent", ZMV_MemoryBoard>, Role<"PartComponent", ZMV_MemoryModuleSlot>>;
using ZMV_MemoryModuleOnBoard = AssociationOf<"ZMV_MemoryModuleOnBoard",
    Role<"GroupComponent", ZMV_MemoryBoard>, Role<"PartComponent", ZMV_MemoryModule>>;
using ZMV_RealizesMemoryModule = AssociationOf<"ZMV_RealizesMemoryModule",
    Role<"Dependent", ZMV_Memory>, Role<"Antecedent", ZMV_MemoryModule>>;
using ZMV_SystemMemoryModule = AssociationOf<"ZMV_SystemMemoryModule",
    Role<"GroupComponent", Chassis>, Role<"PartComponent", ZMV_MemoryModule>>;
using ZMV_MemoryModuleInSlot = AssociationOf<"ZMV_MemoryModuleInSlot",
    Role<"Antecedent", ZMV_MemoryModuleSlot>, Role<"Dependent", ZMV_MemoryModule>>;
// clang-format on

} // namespace ZMV
