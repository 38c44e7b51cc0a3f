// Functions and a base class that the CIM classes of this provider share. Each instance refers to the record of its
// device, and always publishes the current values of the record.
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
// Returns "unknown" for drives that are worn out, and for drives in a carrier that is not authentic. ZMV_SASDiskDrive
// publishes other values in these cases.
operationalStatus toOperationalStatus(SasDriveStatus status);

// Adds the property "OperationalStatus", but not "StatusDescriptions".
void addOperationalStatusOnly(CmpiCpp::CmpiInstance& instance, operationalStatus status);

// Adds the property "ExtentStatus" of a volume or a drive.
void addExtentStatus(CmpiCpp::CmpiInstance& instance, bool rebuilding);

// The redundancy of a volume, as values of the properties "DataRedundancy", "PackageRedundancy",
// "NoSinglePointOfFailure" and "FaultTolerance".
struct Redundancy {
    uint16_t data;
    uint16_t package;
    bool noSinglePointOfFailure;
    std::optional<uint16_t> faultTolerance;
};
// Returns std::nullopt if the RAID level is unknown.
std::optional<Redundancy> getRedundancy(SasRaidLevel level);

// Adds the properties that describe a firmware: its name, its kind and, if `model` is not empty, its identity.
void addFirmwareIdentity(CmpiCpp::CmpiInstance& instance, std::string const& name, std::string const& model,
                         char const* category = "Storage Device");

// Returns the total capacity of the adapter's drives that have one of these usages, in MiB.
uint64_t sumDriveCapacities(SasHbaRecord const& hba, std::initializer_list<SasDriveUsage> usages);

// Returns false only if it is known that the drive has no drive carrier.
bool mayHaveCarrier(SasPhyDrvRecord const& drive);

// Adds the properties that ZMV_SASArraySystem and ZMV_SASArrayController share.
void addAdapterSystemProperties(CmpiCpp::CmpiInstance& instance, SasHbaRecord const& hba);

// A device that belongs to the ZMV_SASArraySystem of its adapter.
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
