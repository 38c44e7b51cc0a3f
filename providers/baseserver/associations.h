// The associations between the server, its chassis, its operating system and its firmware.
#pragma once

#include "Association.h"
#include "ZMV_ComputerSystem.h"
#include "ZMV_ComputerSystemChassis.h"
#include "ZMV_OperatingSystem.h"
#include "ZMV_SystemFirmware.h"
#include "ZMV_ZMVSoftwareIdentity.h"

namespace ZMV {

inline void addPlatformGuid(CmpiCpp::CmpiInstance& association, ServerData serverData)
{
    addIfKnown(association, "PlatformGUID", *serverData, &ComputerSystemMRADataObject::getSystemUUID);
}

inline void addFirmwareStatus(CmpiCpp::CmpiInstance& association, ZMV_SystemFirmware const& firmware)
{
    constexpr uint16_t installed = 6, current = 2, fallBack = 4;
    association.addProperty("UpgradeCondition", uint16_t{3}); // the owner of the server can upgrade the firmware
    association.addProperty("ElementSoftwareStatus",
                            makeUint16Array({installed, firmware.isActive() ? current : fallBack}));
}

// clang-format off
using ZMV_RunningOS = AssociationOf<"ZMV_RunningOS",
    Role<"Antecedent", ZMV_OperatingSystem>, Role<"Dependent", ZMV_ComputerSystem>>;
using ZMV_InstalledOS = AssociationOf<"ZMV_InstalledOS",
    Role<"PartComponent", ZMV_OperatingSystem>, Role<"GroupComponent", ZMV_ComputerSystem>>;
using ZMV_ZMVInstalledSoftwareIdentity = AssociationOf<"ZMV_ZMVInstalledSoftwareIdentity",
    Role<"InstalledSoftware", ZMV_ZMVSoftwareIdentity>, Role<"System", ZMV_ComputerSystem>>;
using ZMV_SystemInstalledFirmwareIdentity = AssociationOf<"ZMV_SystemInstalledFirmwareIdentity",
    Role<"System", ZMV_ComputerSystem>, Role<"InstalledSoftware", ZMV_SystemFirmware>>;
using ZMV_ComputerSystemPackage = AssociationWithProperties<AssociationOf<"ZMV_ComputerSystemPackage",
    Role<"Antecedent", ZMV_ComputerSystemChassis>, Role<"Dependent", ZMV_ComputerSystem>>,
    ServerData, addPlatformGuid>;
using ZMV_SystemElementFirmwareIdentity = AssociationWithProperties<AssociationOf<"ZMV_SystemElementFirmwareIdentity",
    Role<"Antecedent", ZMV_SystemFirmware>, Role<"Dependent", ZMV_ComputerSystem>>,
    ZMV_SystemFirmware const&, addFirmwareStatus>;
// clang-format on

} // namespace ZMV
