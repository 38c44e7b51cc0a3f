/*
 * Turns an event on an Ethernet port into an Alert. makeEthernetAlert asks getTrap whether the
 * event has an SNMP trap, and only then lets makeTrapVariables read the adapter and port data that
 * go with it. Nothing is kept between calls.
 */
#include "ethernetAlerts.h"

namespace ZMV {

namespace {

using Adapter = EthernetAdapterDataObject;

struct Trap {
    int number;
    int flags;
    int adapterStatus;
};

// Returns the SNMP trap for the event, or std::nullopt if the event has no trap.
std::optional<Trap> getTrap(int event)
{
    // For example, connectivityLost gives trap 18006 with adapter status 4, whereas portFailed
    // reaches the default and has no trap.
    switch (event) {
    case connectivityLost: return Trap{18006, 12, 4};
    case connectivityRestored: return Trap{18005, 8, 2};
    default: return std::nullopt;
    }
}

std::vector<TrapVariable> makeTrapVariables(Trap const& trap, NetworkPort const& port, Logger const& logger)
{
    auto const& adapter = port.adapter->record;
    auto const location = getValue(adapter, &Adapter::getPhysLoc);
    auto const pciAddress = getValue(port.record, &EthernetPort::getPortPciInfo).value_or(pcidev_t());
    // The port number is the table index at the end: column "5" of port 3 gives ".18.2.3.1.1.5.3".
    auto const makeOid = [&](char const* column) {
        return std::string(".18.2.3.1.1.") + column + "." + std::to_string(port.number);
    };
    return makeTrap(
        trap.number, trap.flags,
        {{"tlvNicIfPhysAdapterSlot", location ? location->bytes[2] : 0, makeOid("5")},
         {"tlvNiccIfPhysAdapterPort", getValue(port.record, &EthernetPort::getPortNumber).value_or(0), makeOid("10")},
         {"tlvSiServerSystemId", ZMVUtil::getServerSystemId(logger), ".2.2.4.17"},
         {"tlvNicIfPhysAdapterStatus", trap.adapterStatus, makeOid("14")},
         {"tlvSePciSlotBoardName", getValue(adapter, &Adapter::getModel).value_or(""),
          ".1.2.13.1.1.5." + std::to_string(pciAddress.bus) + "." + std::to_string(pciAddress.device)},
         {"tlvNicIfPhysAdapterPartNumber", "None", makeOid("32")},
         {"ipAdEntAddr", ServerAddress(), "1.3.6.1.2.1.4.20.1.1"}});
}

} // namespace

Alert makeEthernetAlert(int event, NetworkPort const& port, std::string const& path, Logger const& logger)
{
    constexpr int portStatus = 11;
    // An event without a trap still becomes an alert, but with an empty list of variables. The
    // check below must precede the dereference.
    auto const trap = getTrap(event);
    return {.alertClass = ethernetIndication,
            .event = event,
            .suffix = "(" + port.getDescription() + ")",
            .subCategory = portStatus,
            .element = path,
            .trap = trap ? makeTrapVariables(*trap, port, logger) : std::vector<TrapVariable>()};
}

} // namespace ZMV
