// The implementation of host.h and hostTime.h for a simulated server.
#include "host.h"
#include "hostTime.h"

#include <Clock.h>
#include <SimulatedOperation.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <sys/utsname.h>

using machine::copyToField;
using machine::Json;
using machine::Machine;

namespace host {

namespace {

// Simulates a system call by calling `work`, which must return 0 or an error number. Returns 0, or -1 with errno set.
int simulateSystemCall(char const* name, std::function<int()> const& work)
{
    // The empty second argument stands where simulateRequest() in raid_machine.cpp passes the
    // address of a device. The calls simulated here concern the whole server.
    auto const error = machine::simulateOperation(name, "", work);
    if (error == 0)
        return 0;
    // errno must be a positive number, so a negative result is reported as EINVAL.
    errno = error > 0 ? error : EINVAL;
    return -1;
}

// Used for both gethostname() and the nodename of uname(), so that the two agree.
std::string readHostName()
{
    return Machine::current().getField<std::string>("/host/name", "localhost");
}

// Converts an address with a prefix length, such as "192.0.2.10/24".
IpAddress toIpAddress(std::string const& text)
{
    auto const slash = text.find('/');
    if (slash == std::string::npos)
        throw machine::MachineError(text + " has no prefix length");
    return {text.substr(0, slash), static_cast<uint16_t>(std::stoul(text.substr(slash + 1)))};
}

NetworkInterface toNetworkInterface(Json const& fields)
{
    NetworkInterface interface;
    interface.name = fields.value("name", "");
    interface.loopback = fields.value("loopback", false);
    // Here, this is a field of its own and isn't derived from the addresses, as it is on a real
    // server. An interface without any address still has IPv4 unless the field says otherwise.
    interface.ipv4 = fields.value("ipv4", true);
    auto const address = machine::toBytes(fields.value("mac", ""));
    // The smaller size limits the copy, so a longer address can't write beyond the array. A
    // shorter one leaves the remaining bytes unchanged.
    std::copy_n(address.begin(), std::min(address.size(), interface.macAddress.size()), interface.macAddress.begin());
    for (std::string const text : fields.value("addresses", Json::array()))
        interface.addresses.push_back(toIpAddress(text));
    return interface;
}

} // namespace

std::string resolvePath(std::string const& absolutePath)
{
    // The strings are joined without a separator, so absolutePath must begin with a slash. The
    // operator / of std::filesystem::path would drop the root folder, because the right side is
    // absolute.
    return Machine::current().getRootFolder().string() + absolutePath;
}

int getHostName(char* buffer, size_t size)
{
    return simulateSystemCall("gethostname", [&] {
        auto const name = readHostName();
        // The terminating null needs a byte, too: "localhost" has 9 characters, so it fits into 10
        // bytes, but not into 9.
        if (name.size() >= size)
            return ENAMETOOLONG;
        std::memcpy(buffer, name.c_str(), name.size() + 1);
        return 0;
    });
}

int getSystemName(utsname& names)
{
    return simulateSystemCall("uname", [&] {
        auto const fields = Machine::current().getField("/host/system", Json::object());
        // Clears the members that aren't set below.
        names = {};
        copyToField(names.sysname, fields.value("sysname", ""));
        copyToField(names.release, fields.value("release", ""));
        copyToField(names.version, fields.value("version", ""));
        copyToField(names.machine, fields.value("machine", ""));
        copyToField(names.nodename, readHostName());
        return 0;
    });
}

std::vector<NetworkInterface> getNetworkInterfaces()
{
    std::vector<NetworkInterface> interfaces;
    // The result is ignored because callers can't receive an error. They get the interfaces
    // collected so far.
    simulateSystemCall("interfaces", [&] {
        for (auto const& fields : Machine::current().getField("/host/interfaces"))
            interfaces.push_back(toNetworkInterface(fields));
        return 0;
    });
    return interfaces;
}

std::chrono::milliseconds getMonotonicMilliseconds()
{
    return std::chrono::duration_cast<std::chrono::milliseconds>(machine::Clock::current().now());
}

std::chrono::seconds getHardwareTimeLimit(std::chrono::seconds limit)
{
    // The environment is read only at the first call. The mere presence of the variable counts,
    // even if it is empty.
    static bool const isComputerSlow = std::getenv("ZMV_SLOW_COMPUTER") != nullptr;
    return isComputerSlow ? std::chrono::hours(1) : limit;
}

void waitForHardware(std::chrono::milliseconds) {}

// The clock is looked up once, when the timer is created, and not at each sleep.
struct IntervalTimer::Sleeper : machine::Clock::Sleeper {
    Sleeper() : machine::Clock::Sleeper(machine::Clock::current()) {}
};

IntervalTimer::IntervalTimer() : _sleeper(std::make_unique<Sleeper>()) {}
// Must be defined after Sleeper, because std::unique_ptr can only delete a complete type.
IntervalTimer::~IntervalTimer() = default;

bool IntervalTimer::sleep(std::chrono::seconds interval, std::stop_token const& stop)
{
    return _sleeper->sleep(interval, stop);
}

void IntervalTimer::wake()
{
    _sleeper->wake();
}

} // namespace host
