// The associations between the server, its chassis, its operating system and its firmware.
#pragma once

#include "Association.h"
#include "ZMV_ComputerSystem.h"
#include "ZMV_ComputerSystemChassis.h"
#include "ZMV_OperatingSystem.h"
#include "ZMV_SystemFirmware.h"
#include "ZMV_ZMVSoftwareIdentity.h"

namespace ZMV {

// clang-format off
using ZMV_RunningOS = AssociationOf<"ZMV_RunningOS",
    Role<"Antecedent", ZMV_OperatingSystem>, Role<"Dependent", ZMV_ComputerSystem>>;
using ZMV_InstalledOS = AssociationOf<"ZMV_InstalledOS",
    Role<"PartComponent", ZMV_OperatingSystem>, Role<"GroupComponent", ZMV_ComputerSystem>>;
using ZMV_ZMVInstalledSoftwareIdentity = AssociationOf<"ZMV_ZMVInstalledSoftwareIdentity",
    Role<"InstalledSoftware", ZMV_ZMVSoftwareIdentity>, Role<"System", ZMV_ComputerSystem>>;
using ZMV_SystemInstalledFirmwareIdentity = AssociationOf<"ZMV_SystemInstalledFirmwareIdentity",
    Role<"System", ZMV_ComputerSystem>, Role<"InstalledSoftware", ZMV_SystemFirmware>>;

using ComputerSystemPackage = AssociationOf<"ZMV_ComputerSystemPackage",
    Role<"Antecedent", ZMV_ComputerSystemChassis>, Role<"Dependent", ZMV_ComputerSystem>>;
using SystemElementFirmwareIdentity = AssociationOf<"ZMV_SystemElementFirmwareIdentity",
    Role<"Antecedent", ZMV_SystemFirmware>, Role<"Dependent", ZMV_ComputerSystem>>;
// clang-format on

class ZMV_ComputerSystemPackage final : public ComputerSystemPackage {
public:
    ZMV_ComputerSystemPackage(Publisher const& publisher, ZMV_ComputerSystemChassis const& chassis,
                              ZMV_ComputerSystem const& system, ServerData serverData)
        : ComputerSystemPackage(publisher, chassis, system), _serverData(std::move(serverData))
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override
    {
        addIfKnown(instance, "PlatformGUID", *_serverData, &ComputerSystemMRADataObject::getSystemUUID);
    }

    ServerData const _serverData;
};

// Connects the server with one of its firmware images. Shows whether the image is in use or is a backup.
class ZMV_SystemElementFirmwareIdentity final : public SystemElementFirmwareIdentity {
public:
    ZMV_SystemElementFirmwareIdentity(Publisher const& publisher, ZMV_SystemFirmware const& firmware,
                                      ZMV_ComputerSystem const& system, SFWMRADataObject const& image)
        : SystemElementFirmwareIdentity(publisher, firmware, system),
          _isActive(getValue(image, &SFWMRADataObject::getSFWActive).value_or(true))
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override
    {
        constexpr uint16_t installed = 6, current = 2, fallBack = 4;
        instance.addProperty("UpgradeCondition", uint16_t{3}); // the owner of the server can upgrade the firmware
        instance.addProperty("ElementSoftwareStatus", makeUint16Array({installed, _isActive ? current : fallBack}));
    }

    bool const _isActive;
};

} // namespace ZMV
