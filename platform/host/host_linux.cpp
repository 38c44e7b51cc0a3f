// The host itself.
#include "host.h"
#include "hostTime.h"

#include <algorithm>
#include <condition_variable>
#include <ifaddrs.h>
#include <memory>
#include <mutex>
#include <net/if.h>
#include <netpacket/packet.h>
#include <set>
#include <sys/ioctl.h>
#include <sys/utsname.h>
#include <thread>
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

int callRom(int device, RomRegisters& registers)
{
    return ioctl(device, 0, &registers);
}

std::chrono::seconds now()
{
    return std::chrono::duration_cast<std::chrono::seconds>(std::chrono::steady_clock::now().time_since_epoch());
}

void pause(std::chrono::milliseconds duration)
{
    std::this_thread::sleep_for(duration);
}

struct Watch::Sleeper {
    std::mutex mutex;
    std::condition_variable_any wake;
    bool woken = false;
    std::chrono::steady_clock::time_point end = {};
};

Watch::Watch() : _sleeper(std::make_unique<Sleeper>()) {}
Watch::~Watch() = default;

bool Watch::sleep(std::chrono::seconds duration, std::stop_token const& stop)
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

void Watch::wake()
{
    std::lock_guard const lock(_sleeper->mutex);
    _sleeper->woken = true;
    _sleeper->wake.notify_all();
}

} // namespace host
