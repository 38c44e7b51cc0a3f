#include "ZMV_FCHBAFCPort.h"

namespace ZMV {

namespace {

// Assigns speeds to the flags of the Fibre Channel library. The flag 0x8000 means that no speed has been negotiated.
// The other flags are sorted from the highest speed to the lowest, because portSpeedToBitsPerSecond() uses the first
// flag that is set.
struct Speed {
    uint32_t flag;
    uint64_t gigabitsPerSecond;
};
constexpr Speed speeds[] = {{0x8000, 0}, {0x20, 16}, {0x04, 10}, {0x10, 8}, {0x08, 4}, {0x02, 2}, {0x01, 1}};

uint64_t portSpeedToBitsPerSecond(uint32_t flags)
{
    for (auto const& [flag, gigabitsPerSecond] : speeds)
        if (flags & flag)
            return gigabitsPerSecond * 1'000'000'000;
    return 0;
}

char const* getPortTypeText(uint32_t type)
{
    switch (type) {
    case 2: return "Other";
    case 3: return "Not Present";
    case 5: return "Fabric";
    case 6: return "Public Loop";
    case 7: return "FL Port";
    case 8: return "Fabric Port";
    case 9: return "Fabric Expansion Port";
    case 10: return "Generic Fabric Port";
    case 20: return "Private Loop";
    case 21: return "Point to Point";
    default: return "Unknown";
    }
}

} // namespace

void ZMV_FCHBAFCPort::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t other = 1, fibreChannel = 4, notRestricted = 4;
    _port->adapter->updatePortsForClient(_logger);
    auto const& adapter = *_port->adapter->record;
    auto const& port = _port->getRecord();
    auto const number = adapter.ports.size() > 1 ? "-" + std::to_string(port.getPortNumber()) : "";

    instance.addProperty("PortNumber", port.getPortNumber());
    instance.addProperty("ElementName", "Fibre Channel Port " + std::to_string(_port->adapter->number) + number);
    addOperationalStatus(instance, {_port->getStatus()});
    addFixedEnabledState(instance);
    instance.addProperty("MaxSpeed", portSpeedToBitsPerSecond(port.getPortSupportedSpeed()));
    instance.addProperty("PortType", other);
    instance.addProperty("OtherPortType", getPortTypeText(port.getPortType()));
    instance.addProperty("Speed", portSpeedToBitsPerSecond(port.getPortSpeed()));
    instance.addProperty("UsageRestriction", notRestricted);
    instance.addProperty("LinkTechnology", fibreChannel);
    instance.addProperty("PermanentAddress", _port->wwn);
    instance.addProperty("SupportedMaximumTransmissionUnit", uint64_t{port.getPortMaxFrameSize()});
}

} // namespace ZMV
