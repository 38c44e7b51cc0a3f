// What the elements of this provider have in common. All read the records anew at each request.
#pragma once

#include "Element.h"
#include "names.h"

namespace ZMV {

// The storage system that an adapter is.
inline SystemName arraySystemOf(SasHbaRecord const& hba)
{
    return {"ZMV_SASArraySystem", hba.name};
}

operationalStatus statusOf(SasCondition condition);
operationalStatus statusOf(SasDriveStatus status); // of the drive alone, not of its wear or its carrier

// "OperationalStatus" without words.
void addStatusAlone(CmpiCpp::CmpiInstance& instance, operationalStatus status);

// "ExtentStatus" of a volume or a drive.
void addExtentStatus(CmpiCpp::CmpiInstance& instance, bool rebuilding);

// What volumes of a level promise; nothing for a level that is not known.
struct Redundancy {
    uint16_t data;
    uint16_t package;
    bool noSinglePointOfFailure;
    std::optional<uint16_t> faultTolerance;
};
std::optional<Redundancy> redundancyOf(SasRaidLevel level);

// The name, kind and identity of a firmware for a model, which may be empty.
void addFirmware(CmpiCpp::CmpiInstance& instance, std::string const& name, std::string const& model,
                 char const* category = "Storage Device");

// The capacity of an adapter's drives of these usages, in MiB.
uint64_t capacityOf(SasHbaRecord const& hba, std::initializer_list<SasDriveUsage> usages);

// One that doesn't tell whether a carrier holds it counts as having one.
bool hasCarrier(SasPhyDrvRecord const& drive);

// What an adapter says of itself as a system, but for its status and its purpose.
void addAdapterSystem(CmpiCpp::CmpiInstance& instance, SasHbaRecord const& hba);

// A device of an adapter's storage system.
class ArrayDevice : public DeviceElement {
public:
    ArrayDevice(Publisher const& publisher, char const* className, std::string deviceId, SasHbaRecord const& hba)
        : DeviceElement(publisher, className, std::move(deviceId)), _hba(hba)
    {
    }

protected:
    SystemName system() const final { return arraySystemOf(_hba); }

    SasHbaRecord const& _hba;
};

} // namespace ZMV
