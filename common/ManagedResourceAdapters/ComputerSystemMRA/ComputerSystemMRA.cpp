#include "ComputerSystemMRA.h"

#include "MRAProtocol.h"
#include "host.h"

#include <algorithm>
#include <mutex>
#include <set>

namespace {

template <class Condition>
int copyMACAddress(Condition condition, unsigned char* mac)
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
    _isThere(!host::getNetworkInterfaces().empty(), "ioctl failed with SIOCGIFCONF");
    return copyMACAddress([](auto const& interface) { return interface.ipv4 && !interface.loopback; }, mac);
}

int ComputerSystemMRA::_getMACAddress(unsigned char* mac) const
{
    if (_getActiveMACAddress(mac) == 0)
        return 0;
    int const result = copyMACAddress([](auto const& interface) { return interface.name == "eth0"; }, mac);
    _isThere(result == 0, "failed to read MAC address using socket ioctl");
    return result;
}

bool ComputerSystemMRA::_isThere(bool isThere, char const* complaint) const
{
    static std::mutex mutex;
    static std::set<std::string> complaints;
    std::lock_guard const lock(mutex);
    if (isThere)
        complaints.erase(complaint);
    else if (complaints.insert(complaint).second)
        _logger.warn("%s", complaint);
    return isThere;
}
