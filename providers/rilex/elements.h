// Base classes and functions that the CIM classes of RAID controllers, drives, volumes and enclosures share.
#pragma once

#include "Controller.h"
#include "Element.h"

namespace ZMV {

inline constexpr char const* arraySystemClass = "ZMV_VZArraySystem";

// Base class of CIM instances whose keys contain the name of an array system. The array system represents the
// controller to which the instance belongs.
template <class Part>
class ArrayPart : public Part {
public:
    ArrayPart(Publisher const& publisher, char const* className, Controller const& controller, std::string id)
        : Part(publisher, className, std::move(id)), _systemName(controller.uniqueId)
    {
    }

protected:
    SystemName getSystemName() const final { return {arraySystemClass, _systemName}; }

private:
    std::string const _systemName;
};
using ArrayDevice = ArrayPart<DeviceElement>;
using ArrayEndpoint = ArrayPart<EndpointElement>;

// Values of the CIM property "HealthState".
namespace health {
inline constexpr uint16_t unknown = 0, ok = 5, degraded = 10, majorFailure = 20, critical = 25;
}

// The values of the properties "HealthState", "OperationalStatus" and "StatusDescriptions" for a status code of the
// firmware. If `detailText` isn't null, the arrays "OperationalStatus" and "StatusDescriptions" get a second element
// with a more exact status.
template <class Code>
struct StatusMeaning {
    Code code;
    uint16_t healthState;
    operationalStatus status;
    char const* text;
    char const* detailText = nullptr;
    Code detailCode = code;
};

template <class Code>
void addHealthAndOperationalStatus(CmpiCpp::CmpiInstance& instance, StatusMeaning<Code> const& meaning)
{
    std::vector<ElementStatus> statuses = {{meaning.status, meaning.text}};
    if (meaning.detailText)
        statuses.push_back({static_cast<operationalStatus>(meaning.detailCode), meaning.detailText});
    addHealthAndOperationalStatus(instance, meaning.healthState, statuses);
}

inline void addUnlessEmpty(CmpiCpp::CmpiInstance& instance, char const* name, std::string const& text)
{
    if (!text.empty())
        instance.addProperty(name, text);
}

// Adds the properties that all kinds of firmware have, except for the version. Omits the manufacturer if it is empty.
void addFirmwareProperties(CmpiCpp::CmpiInstance& instance, std::string const& title, std::string const& manufacturer);
// Adds the hardware model for which the firmware is made. `category` is the kind of hardware, such as "Storage Device".
void addFirmwareTargetModel(CmpiCpp::CmpiInstance& instance, std::string const& model, std::string const& category);

enum class SCSIRole : uint16_t { initiator = 2, target = 3 };

// Adds the type and the status of a SCSI protocol endpoint. The status is always OK.
void addSCSIEndpointProperties(CmpiCpp::CmpiInstance& instance, SCSIRole role);
// Adds the type and the status of a SAS port. The status is always OK.
void addSASPortProperties(CmpiCpp::CmpiInstance& instance, char const* statusText);

} // namespace ZMV
