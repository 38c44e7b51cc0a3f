// The associations between the enclosure, its parts and the server.
#pragma once

#include "Association.h"
#include "ZMV_BladeCSLocation.h"
#include "ZMV_BladeEnclosureCS.h"
#include "ZMV_BladeEnclosureCollection.h"
#include "ZMV_BladeEnclosureFW.h"

namespace ZMV {

// clang-format off
using ZMV_BladeEnclosureGroupHostedCollection = AssociationOf<"ZMV_BladeEnclosureGroupHostedCollection",
    Role<"Antecedent", ComputerSystem>, Role<"Dependent", ZMV_BladeEnclosureCollection>>;
using ZMV_BladeCSElementLocation = AssociationOf<"ZMV_BladeCSElementLocation",
    Role<"Element", ComputerSystem>, Role<"PhysicalLocation", ZMV_BladeCSLocation>>;
using ZMV_RackvaneComponent = AssociationOf<"ZMV_RackvaneComponent",
    Role<"GroupComponent", ZMV_BladeEnclosureCS>, Role<"PartComponent", ComputerSystem>>;
using ZMV_MemberOfBladeEnclosureCollection = AssociationOf<"ZMV_MemberOfBladeEnclosureCollection",
    Role<"Collection", ZMV_BladeEnclosureCollection>, Role<"Member", ZMV_BladeEnclosureCS>>;
using ZMV_BladeEnclosureElementFWIdentity = UpgradableFirmwareIdentityOf<"ZMV_BladeEnclosureElementFWIdentity",
    Role<"Antecedent", ZMV_BladeEnclosureFW>, Role<"Dependent", ZMV_BladeEnclosureCS>, 6, 2>;
using ZMV_BladeEnclosureInstalledFWIdentity = AssociationOf<"ZMV_BladeEnclosureInstalledFWIdentity",
    Role<"System", ZMV_BladeEnclosureCS>, Role<"InstalledSoftware", ZMV_BladeEnclosureFW>>;
// clang-format on

} // namespace ZMV
