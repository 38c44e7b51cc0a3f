#include "ComputerSystemMRA.h"

#include "MRAProtocol.h"
#include "host.h"

#include <algorithm>

namespace {

template <class Condition>
int copyMACAddress(Condition condition, unsigned char* mac)
{
    auto const interfaces = host::networkInterfaces();
    auto const found = std::ranges::find_if(interfaces, condition);
    if (found == interfaces.end())
        return -1;
    std::ranges::copy(found->macAddress, mac);
    return 0;
}

} // namespace

int ComputerSystemMRA::_getActiveMACAddress(unsigned char* mac) const
{
    if (host::networkInterfaces().empty())
        _logger.warn("ioctl failed with SIOCGIFCONF");
    return copyMACAddress([](auto const& interface) { return interface.ipv4 && !interface.loopback; }, mac);
}

int ComputerSystemMRA::_getMACAddress(unsigned char* mac) const
{
    if (_getActiveMACAddress(mac) == 0)
        return 0;
    int const result = copyMACAddress([](auto const& interface) { return interface.name == "eth0"; }, mac);
    if (result != 0)
        _logger.warn("failed to read MAC address using socket ioctl");
    return result;
}
