#include "ZMV_FCHBAFCPort.h"

namespace ZMV {

namespace {

// The flags of a set of speeds, the one that counts first; the first says that none has been negotiated.
struct Speed {
    uint32_t flag;
    uint64_t gigabits;
};
constexpr Speed speeds[] = {{0x8000, 0}, {0x20, 16}, {0x04, 10}, {0x10, 8}, {0x08, 4}, {0x02, 2}, {0x01, 1}};

uint64_t portSpeedToBitsPerSecond(uint32_t flags)
{
    for (auto const& [flag, gigabits] : speeds)
        if (flags & flag)
            return gigabits * 1'000'000'000;
    return 0;
}

char const* typeText(uint32_t type)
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
    _port->adapter->refreshForClient(_logger);
    auto const& adapter = *_port->adapter->record;
    auto const port = _port->record();
    auto const number = adapter.ports.size() > 1 ? "-" + std::to_string(port.getPortNumber()) : "";

    instance.addProperty("PortNumber", port.getPortNumber());
    instance.addProperty("ElementName", "Fibre Channel Port " + std::to_string(_port->adapter->number) + number);
    addOperationalStatus(instance, {_port->status()});
    addFixedEnabledState(instance);
    instance.addProperty("MaxSpeed", portSpeedToBitsPerSecond(port.getPortSupportedSpeed()));
    instance.addProperty("PortType", other);
    instance.addProperty("OtherPortType", typeText(port.getPortType()));
    instance.addProperty("Speed", portSpeedToBitsPerSecond(port.getPortSpeed()));
    instance.addProperty("UsageRestriction", notRestricted);
    instance.addProperty("LinkTechnology", fibreChannel);
    instance.addProperty("PermanentAddress", _port->wwn);
    instance.addProperty("SupportedMaximumTransmissionUnit", uint64_t{port.getPortMaxFrameSize()});
}

} // namespace ZMV
