// Functions and a base class that the CIM classes of this provider share. Each CIM instance refers to the record of its
// device. When a client requests the instance, its properties are set from the current values of the record.
#pragma once

#include "Element.h"
#include "names.h"

namespace ZMV {

// Returns the keys of the ZMV_SASArraySystem that represents an adapter.
inline SystemName getArraySystemName(SasHbaRecord const& hba)
{
    return {"ZMV_SASArraySystem", hba.name};
}

operationalStatus toOperationalStatus(SasCondition condition);
// Returns "unknown" for a drive that is worn out or whose carrier is not authentic. While such a drive is present,
// ZMV_SASDiskDrive doesn't call this function, but publishes more exact values.
operationalStatus toOperationalStatus(SasDriveStatus status);

// Adds the property "OperationalStatus", but not "StatusDescriptions".
void addOperationalStatusOnly(CmpiCpp::CmpiInstance& instance, operationalStatus status);

void addExtentStatus(CmpiCpp::CmpiInstance& instance, bool rebuilding);

// The redundancy of a volume. The members contain the values of the CIM properties "DataRedundancy",
// "PackageRedundancy", "NoSinglePointOfFailure" and "FaultTolerance".
struct Redundancy {
    uint16_t data;
    uint16_t package;
    bool noSinglePointOfFailure;
    std::optional<uint16_t> faultTolerance;
};
// Returns std::nullopt if the RAID level is unknown.
std::optional<Redundancy> getRedundancy(SasRaidLevel level);

// Adds the name and the kind of a firmware image. Unless `model` is empty, also adds the properties by which clients
// find updates for this model.
void addFirmwareIdentity(CmpiCpp::CmpiInstance& instance, std::string const& name, std::string const& model,
                         char const* category = "Storage Device");

// Returns the total capacity in MiB of the adapter's drives with one of these usages, such as SasDriveUsage::spare.
uint64_t sumDriveCapacities(SasHbaRecord const& hba, std::initializer_list<SasDriveUsage> usages);

// Returns true if the drive has a drive carrier, or if this is unknown.
bool mayHaveCarrier(SasPhyDrvRecord const& drive);

// Adds the properties that ZMV_SASArraySystem and ZMV_SASArrayController share.
void addAdapterSystemProperties(CmpiCpp::CmpiInstance& instance, SasHbaRecord const& hba);

// Base class of the CIM devices that belong to an adapter. Their keys refer to the adapter's ZMV_SASArraySystem.
class ArrayDevice : public DeviceElement {
public:
    ArrayDevice(Publisher const& publisher, char const* className, std::string deviceId, SasHbaRecord const& hba)
        : DeviceElement(publisher, className, std::move(deviceId)), _hba(hba)
    {
    }

protected:
    SystemName getSystemName() const final { return getArraySystemName(_hba); }

    SasHbaRecord const& _hba;
};

} // namespace ZMV
