// The host itself.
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

NetworkInterface toInterface(ifaddrs const& link)
{
    auto const* const address = reinterpret_cast<sockaddr_ll const*>(link.ifa_addr);
    NetworkInterface interface;
    interface.name = link.ifa_name;
    interface.loopback = (link.ifa_flags & IFF_LOOPBACK) != 0;
    std::copy_n(address->sll_addr, interface.macAddress.size(), interface.macAddress.begin());
    return interface;
}

// An IPv4 address may have a label in place of its interface's name: "eth0:1".
std::string withoutLabel(std::string const& name)
{
    return name.substr(0, name.find(':'));
}

template <class SocketAddress, class Address>
IpAddress toIpAddress(ifaddrs const& each, Address SocketAddress::*address)
{
    auto const at = [address](sockaddr const* place) {
        return &(reinterpret_cast<SocketAddress const*>(place)->*address);
    };
    char text[INET6_ADDRSTRLEN] = {};
    inet_ntop(each.ifa_addr->sa_family, at(each.ifa_addr), text, sizeof text);
    uint16_t prefixLength = 0;
    for (auto const byte : std::span(reinterpret_cast<uint8_t const*>(at(each.ifa_netmask)), sizeof(Address)))
        prefixLength += std::popcount(byte);
    return {text, prefixLength};
}

} // namespace

std::vector<NetworkInterface> getNetworkInterfaces()
{
    ifaddrs* first = nullptr;
    if (getifaddrs(&first) != 0)
        return {};
    std::unique_ptr<ifaddrs, decltype(&freeifaddrs)> const owner(first, freeifaddrs);
    std::vector<NetworkInterface> interfaces;
    std::map<std::string, std::vector<IpAddress>> addresses;
    for (auto const* each = first; each; each = each->ifa_next) {
        auto const family = each->ifa_addr ? each->ifa_addr->sa_family : AF_UNSPEC;
        if (family == AF_PACKET)
            interfaces.push_back(toInterface(*each));
        else if (family == AF_INET && each->ifa_netmask)
            addresses[withoutLabel(each->ifa_name)].push_back(toIpAddress(*each, &sockaddr_in::sin_addr));
        else if (family == AF_INET6 && each->ifa_netmask)
            addresses[each->ifa_name].push_back(toIpAddress(*each, &sockaddr_in6::sin6_addr));
    }
    for (auto& interface : interfaces) {
        interface.addresses = std::move(addresses[interface.name]);
        interface.ipv4 =
            std::ranges::any_of(interface.addresses, [](auto const& address) { return !address.isIpv6(); });
    }
    return interfaces;
}

int sendNetworkRequest(unsigned long request, ifreq& argument)
{
    int const descriptor = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    if (descriptor < 0)
        return errno;
    int const error = ioctl(descriptor, request, &argument) < 0 ? errno : 0;
    close(descriptor);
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

void waitForHardware(std::chrono::milliseconds duration)
{
    std::this_thread::sleep_for(duration);
}

struct IntervalTimer::Sleeper {
    std::mutex mutex;
    std::condition_variable_any wake;
    bool woken = false;
    std::chrono::steady_clock::time_point end = {};
};

IntervalTimer::IntervalTimer() : _sleeper(std::make_unique<Sleeper>()) {}
IntervalTimer::~IntervalTimer() = default;

bool IntervalTimer::sleep(std::chrono::seconds duration, std::stop_token const& stop)
{
    std::unique_lock lock(_sleeper->mutex);
    auto const now = std::chrono::steady_clock::now();
    bool const inRhythm = _sleeper->end <= now && now < _sleeper->end + duration;
    _sleeper->end = (inRhythm ? _sleeper->end : now) + duration;
    if (_sleeper->wake.wait_until(lock, stop, _sleeper->end, [this] { return _sleeper->woken; }))
        _sleeper->end = {};
    _sleeper->woken = false;
    return !stop.stop_requested();
}

void IntervalTimer::wake()
{
    std::lock_guard const lock(_sleeper->mutex);
    _sleeper->woken = true;
    _sleeper->wake.notify_all();
}

} // namespace host
