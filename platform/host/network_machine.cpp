// The simulated kernel's answers about its network interfaces.
#include "host.h"

#include <SimulatedOperation.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <linux/ethtool.h>
#include <linux/sockios.h>
#include <net/if.h>
#include <net/if_arp.h>

using machine::getNumber;
using machine::Json;
using machine::Machine;

namespace host {

namespace {

// Null for an interface that isn't there.
Json interfaceFacts(std::string const& name)
{
    auto const fields = Machine::current().getDescription();
    Json::json_pointer const list("/host/interfaces");
    if (fields->contains(list))
        for (auto const& interface : fields->at(list))
            if (interface.value("name", "") == name)
                return interface;
    return {};
}

template <size_t size>
void copy(char (&field)[size], std::string const& text)
{
    text.copy(field, size - 1);
}

bool isUp(Json const& fields)
{
    return fields.value("up", true);
}

// Whether the link "comes" while its driver is asked.
bool isComing(Json const& fields)
{
    return fields.value("link", Json()) == "comes";
}

bool hasLink(Json const& fields)
{
    return isUp(fields) && !isComing(fields) && fields.value("link", true);
}

void bringLink(std::string const& interface)
{
    auto interfaces = Machine::current().getField("/host/interfaces");
    for (auto& each : interfaces)
        if (each.value("name", "") == interface)
            each["link"] = true;
    Machine::current().setField("/host/interfaces", interfaces);
}

int answer(Json const& fields, ethtool_drvinfo& info)
{
    copy(info.driver, fields.value("driver", ""));
    copy(info.version, fields.value("driverVersion", ""));
    copy(info.fw_version, fields.value("firmware", ""));
    copy(info.bus_info, fields.contains("pci") ? "0000:" + fields.at("pci").get<std::string>() : "");
    return 0;
}

int answer(Json const& fields, ethtool_perm_addr& address)
{
    auto const bytes = machine::toBytes(fields.value("permanentMac", fields.value("mac", "")));
    if (address.size < bytes.size())
        return EINVAL;
    address.size = static_cast<uint32_t>(bytes.size());
    std::ranges::copy(bytes, address.data);
    return 0;
}

// As some drivers do, it refuses while the interface is switched off.
int answer(Json const& fields, ethtool_value& link)
{
    if (!isUp(fields))
        return EBUSY;
    link.data = hasLink(fields) || isComing(fields);
    if (isComing(fields))
        bringLink(fields.at("name"));
    return 0;
}

int answer(Json const& fields, ethtool_wolinfo& wakeOnLan)
{
    if (!fields.contains("wakeOnLan"))
        return EOPNOTSUPP;
    wakeOnLan.supported = WAKE_MAGIC;
    wakeOnLan.wolopts = fields.at("wakeOnLan").get<bool>() ? WAKE_MAGIC : 0;
    return 0;
}

// Asked without the right length of the bit sets, the kernel tells it and no more.
int answer(Json const& fields, ethtool_link_settings& settings)
{
    constexpr int8_t words = (__ETHTOOL_LINK_MODE_MASK_NBITS + 31) / 32;
    if (settings.link_mode_masks_nwords != words) {
        settings.link_mode_masks_nwords = -words;
        return 0;
    }
    bool const known = hasLink(fields) && fields.contains("speed");
    settings.speed = known ? static_cast<uint32_t>(getNumber(fields, "speed")) : SPEED_UNKNOWN;
    settings.duplex = !known ? DUPLEX_UNKNOWN : fields.value("fullDuplex", true) ? DUPLEX_FULL : DUPLEX_HALF;
    settings.autoneg = fields.value("autoNegotiation", true);
    settings.port = static_cast<uint8_t>(getNumber(fields, "port", PORT_TP));
    for (unsigned const mode : fields.value("modes", Json::array())) {
        if (mode >= 32 * words)
            throw machine::MachineError("there is no link mode " + std::to_string(mode));
        settings.link_mode_masks[mode / 32] |= 1U << mode % 32;
    }
    return 0;
}

// The structure of each ethtool command begins with the command's number.
int answerEthtool(Json const& fields, void* command)
{
    if (!fields.contains("driver"))
        return EOPNOTSUPP;
    switch (*static_cast<uint32_t const*>(command)) {
    case ETHTOOL_GDRVINFO: return answer(fields, *static_cast<ethtool_drvinfo*>(command));
    case ETHTOOL_GPERMADDR: return answer(fields, *static_cast<ethtool_perm_addr*>(command));
    case ETHTOOL_GLINK: return answer(fields, *static_cast<ethtool_value*>(command));
    case ETHTOOL_GWOL: return answer(fields, *static_cast<ethtool_wolinfo*>(command));
    case ETHTOOL_GLINKSETTINGS: return answer(fields, *static_cast<ethtool_link_settings*>(command));
    default: return EOPNOTSUPP;
    }
}

int answerRequest(Json const& fields, unsigned long request, ifreq& argument)
{
    switch (request) {
    case SIOCETHTOOL: return answerEthtool(fields, argument.ifr_data);
    case SIOCGIFMTU: argument.ifr_mtu = static_cast<int>(getNumber(fields, "mtu", 1500)); return 0;
    case SIOCGIFFLAGS:
        argument.ifr_flags = static_cast<short>((isUp(fields) ? IFF_UP : 0) |
                                                (hasLink(fields) && fields.value("running", true) ? IFF_RUNNING : 0));
        return 0;
    case SIOCGIFHWADDR:
        argument.ifr_hwaddr = {};
        argument.ifr_hwaddr.sa_family = fields.value("loopback", false) ? ARPHRD_LOOPBACK : ARPHRD_ETHER;
        copy(argument.ifr_hwaddr.sa_data, machine::toBytes(fields.value("mac", "")));
        return 0;
    default: return EINVAL;
    }
}

} // namespace

int sendNetworkRequest(unsigned long request, ifreq& argument)
{
    std::string const name(argument.ifr_name, strnlen(argument.ifr_name, sizeof argument.ifr_name));
    return machine::simulateOperation("networkRequest", name, [&] {
        auto const fields = interfaceFacts(name);
        return fields.is_null() ? ENODEV : answerRequest(fields, request, argument);
    });
}

} // namespace host
