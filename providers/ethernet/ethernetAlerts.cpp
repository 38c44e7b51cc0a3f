#include "ethernetAlerts.h"

namespace ZMV {

namespace {

using Adapter = EthernetAdapterDataObject;

struct Trap {
    int number;
    int flags;
    int adapterStatus;
};

// The other events have none.
std::optional<Trap> trapOf(int event)
{
    switch (event) {
    case connectivityLost: return Trap{18006, 12, 4};
    case connectivityRestored: return Trap{18005, 8, 2};
    default: return std::nullopt;
    }
}

std::vector<TrapVariable> variablesOf(Trap const& trap, NetworkPort const& port, Logger const& logger)
{
    auto const& adapter = port.adapter->record;
    auto const location = getValue(adapter, &Adapter::getPhysLoc);
    auto const place = getValue(port.record, &EthernetPort::getPortPciInfo).value_or(pcidev_t());
    auto const column = [&](char const* number) {
        return std::string(".18.2.3.1.1.") + number + "." + std::to_string(port.number);
    };
    return makeTrap(
        trap.number, trap.flags,
        {{"tlvNicIfPhysAdapterSlot", location ? location->bytes[2] : 0, column("5")},
         {"tlvNiccIfPhysAdapterPort", getValue(port.record, &EthernetPort::getPortNumber).value_or(0), column("10")},
         {"tlvSiServerSystemId", ZMVUtil::getServerSystemId(logger), ".2.2.4.17"},
         {"tlvNicIfPhysAdapterStatus", trap.adapterStatus, column("14")},
         {"tlvSePciSlotBoardName", getValue(adapter, &Adapter::getModel).value_or(""),
          ".1.2.13.1.1.5." + std::to_string(place.bus) + "." + std::to_string(place.device)},
         {"tlvNicIfPhysAdapterPartNumber", "None", column("32")},
         {"ipAdEntAddr", ServerAddress(), "1.3.6.1.2.1.4.20.1.1"}});
}

} // namespace

Alert ethernetAlert(int event, NetworkPort const& port, std::string const& path, Logger const& logger)
{
    constexpr int portStatus = 11;
    auto const trap = trapOf(event);
    return {.alertClass = ethernetIndication,
            .event = event,
            .suffix = "(" + port.description() + ")",
            .subCategory = portStatus,
            .element = path,
            .trap = trap ? variablesOf(*trap, port, logger) : std::vector<TrapVariable>()};
}

} // namespace ZMV
