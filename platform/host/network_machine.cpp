// The simulated kernel's answers about its network interfaces.
#include "host.h"

#include <StandIn.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <linux/ethtool.h>
#include <linux/sockios.h>
#include <net/if.h>
#include <net/if_arp.h>

using machine::Json;
using machine::Machine;
using machine::numberOf;

namespace host {

namespace {

// Null for an interface that isn't there.
Json interfaceFacts(std::string const& name)
{
    auto const facts = Machine::current().facts();
    Json::json_pointer const list("/host/interfaces");
    if (facts->contains(list))
        for (auto const& interface : facts->at(list))
            if (interface.value("name", "") == name)
                return interface;
    return {};
}

template <size_t size>
void copy(char (&field)[size], std::string const& text)
{
    text.copy(field, size - 1);
}

bool isUp(Json const& facts)
{
    return facts.value("up", true);
}

// Whether the link "comes" while its driver is asked.
bool isComing(Json const& facts)
{
    return facts.value("link", Json()) == "comes";
}

bool hasLink(Json const& facts)
{
    return isUp(facts) && !isComing(facts) && facts.value("link", true);
}

void bringLink(std::string const& interface)
{
    auto interfaces = Machine::current().get("/host/interfaces");
    for (auto& each : interfaces)
        if (each.value("name", "") == interface)
            each["link"] = true;
    Machine::current().set("/host/interfaces", interfaces);
}

int answer(Json const& facts, ethtool_drvinfo& info)
{
    copy(info.driver, facts.value("driver", ""));
    copy(info.version, facts.value("driverVersion", ""));
    copy(info.fw_version, facts.value("firmware", ""));
    copy(info.bus_info, facts.contains("pci") ? "0000:" + facts.at("pci").get<std::string>() : "");
    return 0;
}

int answer(Json const& facts, ethtool_perm_addr& address)
{
    auto const bytes = machine::toBytes(facts.value("permanentMac", facts.value("mac", "")));
    if (address.size < bytes.size())
        return EINVAL;
    address.size = static_cast<uint32_t>(bytes.size());
    std::ranges::copy(bytes, address.data);
    return 0;
}

// As some drivers do, it refuses while the interface is switched off.
int answer(Json const& facts, ethtool_value& link)
{
    if (!isUp(facts))
        return EBUSY;
    link.data = hasLink(facts) || isComing(facts);
    if (isComing(facts))
        bringLink(facts.at("name"));
    return 0;
}

int answer(Json const& facts, ethtool_wolinfo& wakeOnLan)
{
    if (!facts.contains("wakeOnLan"))
        return EOPNOTSUPP;
    wakeOnLan.supported = WAKE_MAGIC;
    wakeOnLan.wolopts = facts.at("wakeOnLan").get<bool>() ? WAKE_MAGIC : 0;
    return 0;
}

// Asked without the right length of the bit sets, the kernel tells it and no more.
int answer(Json const& facts, ethtool_link_settings& settings)
{
    constexpr int8_t words = (__ETHTOOL_LINK_MODE_MASK_NBITS + 31) / 32;
    if (settings.link_mode_masks_nwords != words) {
        settings.link_mode_masks_nwords = -words;
        return 0;
    }
    bool const known = hasLink(facts) && facts.contains("speed");
    settings.speed = known ? static_cast<uint32_t>(numberOf(facts, "speed")) : SPEED_UNKNOWN;
    settings.duplex = !known ? DUPLEX_UNKNOWN : facts.value("fullDuplex", true) ? DUPLEX_FULL : DUPLEX_HALF;
    settings.autoneg = facts.value("autoNegotiation", true);
    settings.port = static_cast<uint8_t>(numberOf(facts, "port", PORT_TP));
    for (unsigned const mode : facts.value("modes", Json::array())) {
        if (mode >= 32 * words)
            throw machine::MachineError("there is no link mode " + std::to_string(mode));
        settings.link_mode_masks[mode / 32] |= 1U << mode % 32;
    }
    return 0;
}

// The structure of each ethtool command begins with the command's number.
int answerEthtool(Json const& facts, void* command)
{
    if (!facts.contains("driver"))
        return EOPNOTSUPP;
    switch (*static_cast<uint32_t const*>(command)) {
    case ETHTOOL_GDRVINFO: return answer(facts, *static_cast<ethtool_drvinfo*>(command));
    case ETHTOOL_GPERMADDR: return answer(facts, *static_cast<ethtool_perm_addr*>(command));
    case ETHTOOL_GLINK: return answer(facts, *static_cast<ethtool_value*>(command));
    case ETHTOOL_GWOL: return answer(facts, *static_cast<ethtool_wolinfo*>(command));
    case ETHTOOL_GLINKSETTINGS: return answer(facts, *static_cast<ethtool_link_settings*>(command));
    default: return EOPNOTSUPP;
    }
}

int answerRequest(Json const& facts, unsigned long request, ifreq& argument)
{
    switch (request) {
    case SIOCETHTOOL: return answerEthtool(facts, argument.ifr_data);
    case SIOCGIFMTU: argument.ifr_mtu = static_cast<int>(numberOf(facts, "mtu", 1500)); return 0;
    case SIOCGIFFLAGS:
        argument.ifr_flags = static_cast<short>((isUp(facts) ? IFF_UP : 0) |
                                                (hasLink(facts) && facts.value("running", true) ? IFF_RUNNING : 0));
        return 0;
    case SIOCGIFHWADDR:
        argument.ifr_hwaddr = {};
        argument.ifr_hwaddr.sa_family = facts.value("loopback", false) ? ARPHRD_LOOPBACK : ARPHRD_ETHER;
        copy(argument.ifr_hwaddr.sa_data, machine::toBytes(facts.value("mac", "")));
        return 0;
    default: return EINVAL;
    }
}

} // namespace

int networkRequest(unsigned long request, ifreq& argument)
{
    std::string const name(argument.ifr_name, strnlen(argument.ifr_name, sizeof argument.ifr_name));
    return machine::perform("networkRequest", name, [&] {
        auto const facts = interfaceFacts(name);
        return facts.is_null() ? ENODEV : answerRequest(facts, request, argument);
    });
}

} // namespace host
