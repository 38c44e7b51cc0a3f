#include "ZMV_SASDiskDrive.h"

namespace ZMV {

namespace {

// Returns the values of the property "OperationalStatus". The values 0x8006 (worn out) and 0x8007 (drive carrier not
// authentic) are specific to this class.
std::vector<uint16_t> getOperationalStatuses(SasDriveStatus status)
{
    switch (status) {
    case SasDriveStatus::wornOut: return {5, 0x8006};
    case SasDriveStatus::notAuthentic: return {3, 0x8007};
    default: return {static_cast<uint16_t>(toOperationalStatus(status))};
    }
}

std::pair<uint16_t, char const*> getDriveInterface(SasPhyDrvRecord const& drive)
{
    switch (drive.interface) {
    case SasInterface::sata: return {2, "SATA"};
    case SasInterface::sas: return {3, "SAS"};
    default: return {0, "Unknown"};
    }
}

uint16_t getDrivePlacement(SasPhyDrvRecord const& drive)
{
    switch (drive.placement) {
    case SasPlacement::internal: return 1;
    case SasPlacement::external: return 2;
    default: return 0;
    }
}

} // namespace

void ZMV_SASDiskDrive::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    instance.addProperty("Name", _drive.formatAddress());
    instance.addProperty("ElementName", _drive.locationText);
    instance.addProperty("OperationalStatus", makeUint16Array(getOperationalStatuses(_drive.driveStatus)));
    addFixedEnabledState(instance);
    if (_drive.solidState) {
        instance.addProperty("SSDTotalPowerOnHours", uint64_t{_drive.powerOnHours});
        instance.addProperty("SSDPercentageEnduranceUsed", uint64_t{_drive.enduranceUsed});
        instance.addProperty("SSDLifeRemaining", uint64_t{_drive.lifeRemaining});
        instance.addProperty("SSDWearStatus", static_cast<uint16_t>(_drive.wearStatus));
    }
    if (mayHaveCarrier(_drive))
        instance.addProperty("TallowDriveCarrierAuthStatus", static_cast<uint16_t>(_drive.carrierAuthStatus));
    instance.addProperty("DriveConfiguration", static_cast<uint16_t>(_drive.driveUsage));
    instance.addProperty("DriveHasMNPData", false);
    auto const [interfaceNumber, interfaceName] = getDriveInterface(_drive);
    instance.addProperty("DriveInterface", interfaceNumber);
    instance.addProperty("Description", interfaceName);
    instance.addProperty("DrivePlacement", getDrivePlacement(_drive));
    if (_drive.rotationalSpeed != 0)
        instance.addProperty("DriveRotationalSpeed", _drive.rotationalSpeed);
    instance.addProperty("NegotiatedDataWidth", uint32_t{0});
    instance.addProperty("NegotiatedSpeed", uint64_t{0});
}

} // namespace ZMV
