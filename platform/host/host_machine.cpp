// The host of the simulated server.
#include "host.h"
#include "hostTime.h"

#include <Clock.h>
#include <SimulatedOperation.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <sys/utsname.h>

using machine::Json;
using machine::Machine;

namespace host {

namespace {

// Does the work of a system call, which gives 0 or an error number.
int call(char const* name, std::function<int()> const& work)
{
    auto const error = machine::simulateOperation(name, "", work);
    if (error == 0)
        return 0;
    errno = error > 0 ? error : EINVAL;
    return -1;
}

std::string hostName()
{
    return Machine::current().getField<std::string>("/host/name", "localhost");
}

template <size_t size>
void copy(char (&field)[size], std::string const& text)
{
    text.copy(field, size - 1);
}

// "192.0.2.10/24"
IpAddress toAddress(std::string const& text)
{
    auto const slash = text.find('/');
    if (slash == std::string::npos)
        throw machine::MachineError(text + " has no prefix length");
    return {text.substr(0, slash), static_cast<uint16_t>(std::stoul(text.substr(slash + 1)))};
}

NetworkInterface toInterface(Json const& fields)
{
    NetworkInterface interface;
    interface.name = fields.value("name", "");
    interface.loopback = fields.value("loopback", false);
    interface.ipv4 = fields.value("ipv4", true);
    auto const address = machine::toBytes(fields.value("mac", ""));
    std::copy_n(address.begin(), std::min(address.size(), interface.macAddress.size()), interface.macAddress.begin());
    for (std::string const text : fields.value("addresses", Json::array()))
        interface.addresses.push_back(toAddress(text));
    return interface;
}

} // namespace

std::string resolvePath(std::string const& absolutePath)
{
    return Machine::current().getRootFolder().string() + absolutePath;
}

int getHostName(char* buffer, size_t size)
{
    return call("gethostname", [&] {
        auto const name = hostName();
        if (name.size() >= size)
            return ENAMETOOLONG;
        std::memcpy(buffer, name.c_str(), name.size() + 1);
        return 0;
    });
}

int getSystemName(utsname& names)
{
    return call("uname", [&] {
        auto const fields = Machine::current().getField("/host/system", Json::object());
        names = {};
        copy(names.sysname, fields.value("sysname", ""));
        copy(names.release, fields.value("release", ""));
        copy(names.version, fields.value("version", ""));
        copy(names.machine, fields.value("machine", ""));
        copy(names.nodename, hostName());
        return 0;
    });
}

std::vector<NetworkInterface> getNetworkInterfaces()
{
    std::vector<NetworkInterface> interfaces;
    call("interfaces", [&] {
        for (auto const& fields : Machine::current().getField("/host/interfaces"))
            interfaces.push_back(toInterface(fields));
        return 0;
    });
    return interfaces;
}

std::chrono::milliseconds getMonotonicMilliseconds()
{
    return std::chrono::duration_cast<std::chrono::milliseconds>(machine::Clock::current().now());
}

void waitForHardware(std::chrono::milliseconds) {}

struct IntervalTimer::Sleeper : machine::Clock::Sleeper {
    Sleeper() : machine::Clock::Sleeper(machine::Clock::current()) {}
};

IntervalTimer::IntervalTimer() : _sleeper(std::make_unique<Sleeper>()) {}
IntervalTimer::~IntervalTimer() = default;

bool IntervalTimer::sleep(std::chrono::seconds duration, std::stop_token const& stop)
{
    return _sleeper->sleep(duration, stop);
}

void IntervalTimer::wake()
{
    _sleeper->wake();
}

} // namespace host
