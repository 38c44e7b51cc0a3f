// The CIM associations between the instances that the installer publishes, and with the server.
#pragma once

#include "Association.h"
#include "ZMV_QKInstallationService.h"
#include "ZMV_QKInstallationServiceCapabilities.h"
#include "ZMV_QKInstallerConcreteJob.h"

namespace ZMV {

inline void addCharacteristics(CmpiCpp::CmpiInstance& association, ZMV_QKInstallationServiceCapabilities const&)
{
    association.addProperty("Characteristics", makeUint16Array({2, 3})); // default, current
}

// clang-format off
using ZMV_QKInstallerHostedService = AssociationOf<"ZMV_QKInstallerHostedService",
    Role<"Antecedent", ComputerSystem>, Role<"Dependent", ZMV_QKInstallationService>>;
using ZMV_QKInstallerJobHostedDependency = AssociationOf<"ZMV_QKInstallerJobHostedDependency",
    Role<"Antecedent", ZMV_QKInstallationService>, Role<"Dependent", ZMV_QKInstallerConcreteJob>>;
using ZMV_QKInstallerOwningJobElement = AssociationOf<"ZMV_QKInstallerOwningJobElement",
    Role<"OwningElement", ZMV_QKInstallationService>, Role<"OwnedElement", ZMV_QKInstallerConcreteJob>>;
using ZMV_QKInstallerElementCapabilities = AssociationWithProperties<AssociationOf<"ZMV_QKInstallerElementCapabilities",
    Role<"ManagedElement", ZMV_QKInstallationService>, Role<"Capabilities", ZMV_QKInstallationServiceCapabilities>>,
    ZMV_QKInstallationServiceCapabilities const&, addCharacteristics>;
// clang-format on

} // namespace ZMV
