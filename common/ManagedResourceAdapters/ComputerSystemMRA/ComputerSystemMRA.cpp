#include "ComputerSystemMRA.h"

#include "MRAProtocol.h"
#include "host.h"

#include <algorithm>
#include <mutex>
#include <set>

namespace {

std::mutex mutex; // protects activeWarnings
std::set<std::string> activeWarnings;

template <class Condition>
int copyFirstMatchingMACAddress(Condition condition, unsigned char* mac)
{
    auto const interfaces = host::getNetworkInterfaces();
    auto const found = std::ranges::find_if(interfaces, condition);
    if (found == interfaces.end())
        return -1;
    std::ranges::copy(found->macAddress, mac);
    return 0;
}

} // namespace

int ComputerSystemMRA::_getActiveMACAddress(unsigned char* mac) const
{
    _warnIfMissing(!host::getNetworkInterfaces().empty(), "ioctl failed with SIOCGIFCONF");
    return copyFirstMatchingMACAddress([](auto const& interface) { return interface.ipv4 && !interface.loopback; },
                                       mac);
}

int ComputerSystemMRA::_getMACAddress(unsigned char* mac) const
{
    if (_getActiveMACAddress(mac) == 0)
        return 0;
    int const result = copyFirstMatchingMACAddress([](auto const& interface) { return interface.name == "eth0"; }, mac);
    _warnIfMissing(result == 0, "failed to read MAC address using socket ioctl");
    return result;
}

bool ComputerSystemMRA::_warnIfMissing(bool isPresent, char const* warning) const
{
    std::lock_guard const lock(mutex);
    if (isPresent)
        activeWarnings.erase(warning);
    else if (activeWarnings.insert(warning).second)
        _logger.warn("%s", warning);
    return isPresent;
}
