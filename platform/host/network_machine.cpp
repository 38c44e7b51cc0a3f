// Simulates the requests about network interfaces that the suite sends to the kernel.
#include "host.h"

#include <SimulatedOperation.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <linux/ethtool.h>
#include <linux/sockios.h>
#include <net/if.h>

using machine::copyToField;
using machine::getNumber;
using machine::Json;
using machine::Machine;

namespace host {

namespace {

// Returns the fields of a network interface, or null if there is no such interface.
Json findInterface(std::string const& name)
{
    auto const description = Machine::current().getDescription();
    Json::json_pointer const interfaces("/host/interfaces");
    if (description->contains(interfaces))
        for (auto const& interface : description->at(interfaces))
            if (interface.value("name", "") == name)
                return interface;
    return {};
}

bool isSwitchedOn(Json const& interface)
{
    return interface.value("up", true);
}

bool hasLink(Json const& interface)
{
    return isSwitchedOn(interface) && interface.value("link", true);
}

// The following functions simulate commands of the kernel's ethtool interface. They return 0 or an error number.

int readDriverInfo(Json const& interface, ethtool_drvinfo& info)
{
    copyToField(info.driver, interface.value("driver", ""));
    copyToField(info.version, interface.value("driverVersion", ""));
    copyToField(info.fw_version, interface.value("firmware", ""));
    copyToField(info.bus_info, interface.contains("pci") ? "0000:" + interface.at("pci").get<std::string>() : "");
    return 0;
}

int readPermanentAddress(Json const& interface, ethtool_perm_addr& address)
{
    auto const bytes = machine::toBytes(interface.value("permanentMac", interface.value("mac", "")));
    if (address.size < bytes.size())
        return EINVAL;
    address.size = static_cast<uint32_t>(bytes.size());
    std::ranges::copy(bytes, address.data);
    return 0;
}

// Reads whether the interface has a link. Like some real drivers, fails while the interface is switched off.
int readLinkState(Json const& interface, ethtool_value& link)
{
    link.data = hasLink(interface);
    return isSwitchedOn(interface) ? 0 : EBUSY;
}

int readWakeOnLan(Json const& interface, ethtool_wolinfo& wakeOnLan)
{
    if (!interface.contains("wakeOnLan"))
        return EOPNOTSUPP;
    wakeOnLan.supported = WAKE_MAGIC;
    wakeOnLan.wolopts = interface.at("wakeOnLan").get<bool>() ? WAKE_MAGIC : 0;
    return 0;
}

int readLinkSettings(Json const& interface, ethtool_link_settings& settings)
{
    constexpr int8_t maskWords = 4; // the length in new versions of Linux
    // If the caller has set a wrong length for the bit masks, return only the right length, as a negative number. The
    // caller must then repeat the request with this length.
    if (settings.link_mode_masks_nwords != maskWords) {
        settings.link_mode_masks_nwords = -maskWords;
        return 0;
    }
    bool const isSpeedKnown = hasLink(interface) && interface.contains("speed");
    settings.speed = isSpeedKnown ? static_cast<uint32_t>(getNumber(interface, "speed")) : SPEED_UNKNOWN;
    settings.duplex = !isSpeedKnown ? DUPLEX_UNKNOWN : interface.value("fullDuplex", true) ? DUPLEX_FULL : DUPLEX_HALF;
    settings.autoneg = interface.value("autoNegotiation", true);
    settings.port = static_cast<uint8_t>(getNumber(interface, "port", PORT_TP));
    for (unsigned const mode : interface.value("modes", Json::array())) {
        if (mode >= 32 * maskWords)
            throw machine::MachineError("there is no link mode " + std::to_string(mode));
        settings.link_mode_masks[mode / 32] |= 1U << mode % 32;
    }
    return 0;
}

// Executes an ethtool command. `command` points to a structure that begins with the number of the command.
int executeEthtoolCommand(Json const& interface, void* command)
{
    if (!interface.contains("driver"))
        return EOPNOTSUPP;
    switch (*static_cast<uint32_t const*>(command)) {
    case ETHTOOL_GDRVINFO: return readDriverInfo(interface, *static_cast<ethtool_drvinfo*>(command));
    case ETHTOOL_GPERMADDR: return readPermanentAddress(interface, *static_cast<ethtool_perm_addr*>(command));
    case ETHTOOL_GLINK: return readLinkState(interface, *static_cast<ethtool_value*>(command));
    case ETHTOOL_GWOL: return readWakeOnLan(interface, *static_cast<ethtool_wolinfo*>(command));
    case ETHTOOL_GLINKSETTINGS: return readLinkSettings(interface, *static_cast<ethtool_link_settings*>(command));
    default: return EOPNOTSUPP;
    }
}

int executeNetworkRequest(Json const& interface, unsigned long request, ifreq& argument)
{
    switch (request) {
    case SIOCETHTOOL: return executeEthtoolCommand(interface, argument.ifr_data);
    case SIOCGIFMTU: argument.ifr_mtu = static_cast<int>(getNumber(interface, "mtu", 1500)); return 0;
    case SIOCGIFFLAGS:
        argument.ifr_flags =
            static_cast<short>((isSwitchedOn(interface) ? IFF_UP : 0) |
                               (hasLink(interface) && interface.value("running", true) ? IFF_RUNNING : 0));
        return 0;
    default: return EINVAL;
    }
}

} // namespace

int sendNetworkRequest(unsigned long request, ifreq& argument)
{
    std::string const name(argument.ifr_name, strnlen(argument.ifr_name, sizeof argument.ifr_name));
    return machine::simulateOperation("networkRequest", name, [&] {
        auto const interface = findInterface(name);
        return interface.is_null() ? ENODEV : executeNetworkRequest(interface, request, argument);
    });
}

} // namespace host
