// What the elements of the RAID controllers have in common: their keys and the form of their status.
#pragma once

#include "Controller.h"
#include "Element.h"

namespace ZMV {

inline constexpr char const* arraySystemClass = "ZMV_VZArraySystem";

// A part of a controller's array system.
template <class Part>
class ArrayPart : public Part {
public:
    ArrayPart(Publisher const& publisher, char const* className, Controller const& controller, std::string id)
        : Part(publisher, className, std::move(id)), _systemName(controller.uniqueId)
    {
    }

protected:
    SystemName system() const final { return {arraySystemClass, _systemName}; }

private:
    std::string const _systemName;
};
using ArrayDevice = ArrayPart<DeviceElement>;
using ArrayEndpoint = ArrayPart<EndpointElement>;

// States of health, as CIM counts them.
namespace health {
inline constexpr uint16_t unknown = 0, ok = 5, degraded = 10, majorFailure = 20, critical = 25;
}

// What a status of the firmware means: the element's health and operational status, and where there is more to say, a
// second status that explains it.
template <class Code>
struct StatusMeaning {
    Code code;
    uint16_t healthState;
    operationalStatus status;
    char const* text;
    char const* detailText = nullptr;
    Code detail = code;
};

template <class Code>
void addHealthAndOperationalStatus(CmpiCpp::CmpiInstance& instance, StatusMeaning<Code> const& meaning)
{
    std::vector<ElementStatus> statuses = {{meaning.status, meaning.text}};
    if (meaning.detailText)
        statuses.push_back({static_cast<operationalStatus>(meaning.detail), meaning.detailText});
    addHealthAndOperationalStatus(instance, meaning.healthState, statuses);
}

inline void addUnlessEmpty(CmpiCpp::CmpiInstance& instance, char const* name, std::string const& text)
{
    if (!text.empty())
        instance.addProperty(name, text);
}

// What the firmware of all devices tells of itself: a title, and a manufacturer unless that is empty.
void addFirmware(CmpiCpp::CmpiInstance& instance, std::string const& title, std::string const& manufacturer);
// The model that it is made for, of a category: "Storage Device".
void addFirmwareTarget(CmpiCpp::CmpiInstance& instance, std::string const& model, std::string const& category);

enum class SCSIRole : uint16_t { initiator = 2, target = 3 };

// The type and the state of a SCSI protocol endpoint, which is always well.
void addSCSIEndpoint(CmpiCpp::CmpiInstance& instance, SCSIRole role);
// The same of a SAS port; the text explains its status.
void addSASPort(CmpiCpp::CmpiInstance& instance, char const* statusText);

} // namespace ZMV
