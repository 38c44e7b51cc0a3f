// The implementation of host.h and hostTime.h for a real server.
#include "BackgroundTask.h"
#include "host.h"
#include "hostTime.h"

#include <algorithm>
#include <arpa/inet.h>
#include <bit>
#include <cerrno>
#include <condition_variable>
#include <ifaddrs.h>
#include <map>
#include <memory>
#include <mutex>
#include <net/if.h>
#include <netpacket/packet.h>
#include <span>
#include <sys/ioctl.h>
#include <sys/utsname.h>
#include <thread>
#include <unistd.h>

namespace host {

std::string resolvePath(std::string const& absolutePath)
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

namespace {

// Converts an entry of getifaddrs() that describes a network interface. Other entries describe IP addresses.
NetworkInterface toNetworkInterface(ifaddrs const& entry)
{
    auto const* const address = reinterpret_cast<sockaddr_ll const*>(entry.ifa_addr);
    NetworkInterface interface;
    interface.name = entry.ifa_name;
    interface.loopback = (entry.ifa_flags & IFF_LOOPBACK) != 0;
    std::copy_n(address->sll_addr, interface.macAddress.size(), interface.macAddress.begin());
    return interface;
}

// Returns the name of the interface to which an IPv4 address belongs. The kernel may return a label such as "eth0:1"
// instead of the name "eth0".
std::string getInterfaceName(std::string const& label)
{
    return label.substr(0, label.find(':'));
}

// Converts an entry of getifaddrs() that describes an IP address. `addressMember` is the member of the socket address
// that contains the IP address.
template <class SocketAddress, class Address>
IpAddress toIpAddress(ifaddrs const& entry, Address SocketAddress::*addressMember)
{
    auto const getAddress = [addressMember](sockaddr const* socketAddress) {
        return &(reinterpret_cast<SocketAddress const*>(socketAddress)->*addressMember);
    };
    char text[INET6_ADDRSTRLEN] = {};
    inet_ntop(entry.ifa_addr->sa_family, getAddress(entry.ifa_addr), text, sizeof text);
    uint16_t prefixLength = 0;
    for (auto const byte : std::span(reinterpret_cast<uint8_t const*>(getAddress(entry.ifa_netmask)), sizeof(Address)))
        prefixLength += std::popcount(byte);
    return {text, prefixLength};
}

std::vector<NetworkInterface> readNetworkInterfaces()
{
    ifaddrs* first = nullptr;
    if (getifaddrs(&first) != 0)
        return {};
    std::unique_ptr<ifaddrs, decltype(&freeifaddrs)> const owner(first, freeifaddrs);
    std::vector<NetworkInterface> interfaces;
    std::map<std::string, std::vector<IpAddress>> addresses; // by interface name
    for (auto const* entry = first; entry; entry = entry->ifa_next) {
        auto const family = entry->ifa_addr ? entry->ifa_addr->sa_family : AF_UNSPEC;
        if (family == AF_PACKET)
            interfaces.push_back(toNetworkInterface(*entry));
        else if (family == AF_INET && entry->ifa_netmask)
            addresses[getInterfaceName(entry->ifa_name)].push_back(toIpAddress(*entry, &sockaddr_in::sin_addr));
        else if (family == AF_INET6 && entry->ifa_netmask)
            addresses[entry->ifa_name].push_back(toIpAddress(*entry, &sockaddr_in6::sin6_addr));
    }
    for (auto& interface : interfaces) {
        interface.addresses = std::move(addresses[interface.name]);
        interface.ipv4 =
            std::ranges::any_of(interface.addresses, [](auto const& address) { return !address.isIpv6(); });
    }
    return interfaces;
}

} // namespace

// getifaddrs() waits while any network driver processes a request. If the driver hangs, getifaddrs() hangs, too.
std::vector<NetworkInterface> getNetworkInterfaces()
{
    static auto& task = makeStaticTask<std::vector<NetworkInterface>>();
    auto const read = [](auto const&) { return std::optional(readNetworkInterfaces()); };
    return task.getFreshResult(std::chrono::seconds(3), read).value_or(std::vector<NetworkInterface>());
}

int sendNetworkRequest(unsigned long request, ifreq& argument)
{
    int const socketDescriptor = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    if (socketDescriptor < 0)
        return errno;
    int const error = ioctl(socketDescriptor, request, &argument) < 0 ? errno : 0;
    close(socketDescriptor);
    return error;
}

int callRom(int device, RomRegisters& registers)
{
    return ioctl(device, 0, &registers);
}

std::chrono::milliseconds getMonotonicMilliseconds()
{
    return std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::steady_clock::now().time_since_epoch());
}

std::chrono::seconds getHardwareTimeLimit(std::chrono::seconds limit)
{
    return limit;
}

void waitForHardware(std::chrono::milliseconds duration)
{
    std::this_thread::sleep_for(duration);
}

struct IntervalTimer::Sleeper {
    std::mutex mutex;
    std::condition_variable_any wakeCondition;
    bool isWoken = false;
    std::chrono::steady_clock::time_point end = {}; // the end of the latest interval; 0 if wake() has interrupted it
};

IntervalTimer::IntervalTimer() : _sleeper(std::make_unique<Sleeper>()) {}
IntervalTimer::~IntervalTimer() = default;

bool IntervalTimer::sleep(std::chrono::seconds interval, std::stop_token const& stop)
{
    std::unique_lock lock(_sleeper->mutex);
    auto const now = std::chrono::steady_clock::now();
    bool const isOnSchedule = _sleeper->end <= now && now < _sleeper->end + interval;
    _sleeper->end = (isOnSchedule ? _sleeper->end : now) + interval;
    if (_sleeper->wakeCondition.wait_until(lock, stop, _sleeper->end, [this] { return _sleeper->isWoken; }))
        _sleeper->end = {}; // the next interval begins when sleep() is called again
    _sleeper->isWoken = false;
    return !stop.stop_requested();
}

void IntervalTimer::wake()
{
    std::lock_guard const lock(_sleeper->mutex);
    _sleeper->isWoken = true;
    _sleeper->wakeCondition.notify_all();
}

} // namespace host
