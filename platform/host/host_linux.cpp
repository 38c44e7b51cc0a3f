// The host itself.
#include "host.h"

#include <algorithm>
#include <ifaddrs.h>
#include <memory>
#include <net/if.h>
#include <netpacket/packet.h>
#include <set>
#include <sys/utsname.h>
#include <unistd.h>

namespace host {

std::string path(std::string const& absolutePath)
{
    return absolutePath;
}

int getHostName(char* buffer, size_t size)
{
    return gethostname(buffer, size);
}

int getSystemName(utsname& names)
{
    return uname(&names);
}

std::vector<NetworkInterface> networkInterfaces()
{
    ifaddrs* first = nullptr;
    if (getifaddrs(&first) != 0)
        return {};
    std::unique_ptr<ifaddrs, decltype(&freeifaddrs)> const owner(first, freeifaddrs);
    std::vector<NetworkInterface> interfaces;
    std::set<std::string> withAddress;
    for (auto const* each = first; each; each = each->ifa_next) {
        auto const family = each->ifa_addr ? each->ifa_addr->sa_family : AF_UNSPEC;
        if (family == AF_INET)
            withAddress.insert(each->ifa_name);
        if (family != AF_PACKET)
            continue;
        auto const* const address = reinterpret_cast<sockaddr_ll const*>(each->ifa_addr);
        auto& interface = interfaces.emplace_back();
        interface.name = each->ifa_name;
        interface.loopback = (each->ifa_flags & IFF_LOOPBACK) != 0;
        std::copy_n(address->sll_addr, interface.macAddress.size(), interface.macAddress.begin());
    }
    for (auto& interface : interfaces)
        interface.ipv4 = withAddress.contains(interface.name);
    return interfaces;
}

} // namespace host
