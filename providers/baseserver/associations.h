// How the server's objects hang together.
#pragma once

#include "Association.h"
#include "ComputerSystemMRA.h"
#include "Properties.h"
#include "SFWMRA.h"
#include "Traced.h"

namespace ZMV {

using ZMV_RunningOS = AssociationOf<"ZMV_RunningOS", "Antecedent", "Dependent">;
using ZMV_InstalledOS = AssociationOf<"ZMV_InstalledOS", "PartComponent", "GroupComponent">;
using ZMV_ZMVInstalledSoftwareIdentity =
    AssociationOf<"ZMV_ZMVInstalledSoftwareIdentity", "InstalledSoftware", "System">;
using ZMV_SystemInstalledFirmwareIdentity =
    TracedAssociation<AssociationOf<"ZMV_SystemInstalledFirmwareIdentity", "System", "InstalledSoftware">>;

class ZMV_ComputerSystemPackage final : public AssociationOf<"ZMV_ComputerSystemPackage", "Antecedent", "Dependent"> {
public:
    ZMV_ComputerSystemPackage(Logger const& logger, std::string const& nameSpace, End chassis, End system,
                              ComputerSystemMRADataObject const& data)
        : AssociationOf(logger, nameSpace, std::move(chassis), std::move(system)),
          _platformGuid(valueOf(data, &ComputerSystemMRADataObject::getSystemUUID))
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) override
    {
        addIfKnown(instance, "PlatformGUID", _platformGuid);
    }

    std::optional<std::string> const _platformGuid;
};

// Tells the image in use from the one to fall back to.
class ZMV_SystemElementFirmwareIdentity final
    : public TracedAssociation<AssociationOf<"ZMV_SystemElementFirmwareIdentity", "Antecedent", "Dependent">> {
public:
    ZMV_SystemElementFirmwareIdentity(Logger const& logger, std::string const& nameSpace, End firmware, End system,
                                      SFWMRADataObject const& image)
        : TracedAssociation(logger, nameSpace, std::move(firmware), std::move(system)),
          _active(valueOf(image, &SFWMRADataObject::getSFWActive).value_or(true))
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) override
    {
        constexpr uint16_t installed = 6, current = 2, fallBack = 4;
        instance.addProperty("UpgradeCondition", uint16_t{3}); // by the owner
        instance.addProperty("ElementSoftwareStatus", numberArray({installed, _active ? current : fallBack}));
    }

    bool const _active;
};

} // namespace ZMV
