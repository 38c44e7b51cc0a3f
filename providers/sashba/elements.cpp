#include "elements.h"

#include <algorithm>

namespace ZMV {

operationalStatus toOperationalStatus(SasCondition condition)
{
    switch (condition) {
    case SasCondition::ok: return operationalStatus::ok;
    case SasCondition::degraded: return operationalStatus::degraded;
    case SasCondition::failed: return operationalStatus::error;
    default: return operationalStatus::unknown;
    }
}

operationalStatus toOperationalStatus(SasDriveStatus status)
{
    switch (status) {
    case SasDriveStatus::ok: return operationalStatus::ok;
    case SasDriveStatus::failurePredicted: return operationalStatus::predictedFailure;
    case SasDriveStatus::other:
    case SasDriveStatus::wornOut:
    case SasDriveStatus::wornOutGone:
    case SasDriveStatus::notAuthentic:
    case SasDriveStatus::notAuthenticGone: return operationalStatus::unknown;
    default: return operationalStatus::error;
    }
}

void addOperationalStatusOnly(CmpiCpp::CmpiInstance& instance, operationalStatus status)
{
    instance.addProperty("OperationalStatus", makeUint16Array({static_cast<uint16_t>(status)}));
}

void addExtentStatus(CmpiCpp::CmpiInstance& instance, bool rebuilding)
{
    constexpr uint16_t notApplicable = 2, rebuild = 11;
    instance.addProperty("ExtentStatus", makeUint16Array({rebuilding ? rebuild : notApplicable}));
}

std::optional<Redundancy> getRedundancy(SasRaidLevel level)
{
    switch (level) {
    case SasRaidLevel::raid0: return Redundancy{1, 0, false, 1};
    case SasRaidLevel::raid1: return Redundancy{2, 1, true, 2};
    case SasRaidLevel::raid01: return Redundancy{2, 1, true, 3};
    case SasRaidLevel::raid5: return Redundancy{1, 1, true, 5};
    case SasRaidLevel::raid15: return Redundancy{2, 1, true, 6};
    case SasRaidLevel::plainVolume: return Redundancy{1, 0, false, std::nullopt};
    default: return std::nullopt;
    }
}

void addFirmwareIdentity(CmpiCpp::CmpiInstance& instance, std::string const& name, std::string const& model,
                         char const* category)
{
    addSameValue(instance, {"Name", "Caption", "Description"}, name);
    addSoftwareKind(instance, SoftwareKind::firmware, name);
    if (!model.empty())
        addSoftwareIdentity(instance, model, category);
}

uint64_t sumDriveCapacities(SasHbaRecord const& hba, std::initializer_list<SasDriveUsage> usages)
{
    uint64_t sum = 0;
    for (auto const& drive : hba.phyDrvList)
        if (drive.listed && std::ranges::find(usages, drive.driveUsage) != usages.end())
            sum += drive.capacityMiB;
    return sum;
}

bool mayHaveCarrier(SasPhyDrvRecord const& drive)
{
    return drive.carrierAuthStatus != SasCarrierStatus::none;
}

void addAdapterSystemProperties(CmpiCpp::CmpiInstance& instance, SasHbaRecord const& hba)
{
    instance.addProperty("ElementName", getHbaName(hba));
    addFixedEnabledState(instance);
    instance.addProperty("NameFormat", "Other");
    instance.addProperty("IdentifyingDescriptions", makeStringArray({"Other Vendor Specific Name"}));
    instance.addProperty("OtherIdentifyingInfo", makeStringArray({hba.serialNumber}));
}

} // namespace ZMV
