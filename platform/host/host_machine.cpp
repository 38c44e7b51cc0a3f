// The host of the simulated server.
#include "host.h"

#include <Bytes.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <sys/utsname.h>

using machine::Json;
using machine::Machine;

namespace host {

namespace {

int fail(int error)
{
    errno = error;
    return -1;
}

// Whether the machine asks for a failure, with errno set.
bool fails(char const* operation)
{
    auto const error = Machine::current().failure(operation, "");
    return error && fail(*error) != 0;
}

template <size_t size>
void copy(char (&field)[size], Json const& names, char const* name)
{
    names.value(name, "").copy(field, size - 1);
}

NetworkInterface toInterface(Json const& facts)
{
    NetworkInterface interface;
    interface.name = facts.value("name", "");
    interface.loopback = facts.value("loopback", false);
    interface.ipv4 = facts.value("ipv4", true);
    auto const address = machine::toBytes(facts.value("mac", ""));
    std::copy_n(address.begin(), std::min(address.size(), interface.macAddress.size()), interface.macAddress.begin());
    return interface;
}

} // namespace

std::string path(std::string const& absolutePath)
{
    return Machine::current().root().string() + absolutePath;
}

int getHostName(char* buffer, size_t size)
{
    if (fails("gethostname"))
        return -1;
    auto const name = Machine::current().get<std::string>("/host/name", "localhost");
    if (name.size() >= size)
        return fail(ENAMETOOLONG);
    std::strcpy(buffer, name.c_str());
    return 0;
}

int getSystemName(utsname& names)
{
    if (fails("uname"))
        return -1;
    auto const facts = Machine::current().get("/host/system", Json::object());
    names = {};
    copy(names.sysname, facts, "sysname");
    copy(names.release, facts, "release");
    copy(names.version, facts, "version");
    copy(names.machine, facts, "machine");
    Machine::current().get<std::string>("/host/name", "localhost").copy(names.nodename, sizeof names.nodename - 1);
    return 0;
}

std::vector<NetworkInterface> networkInterfaces()
{
    std::vector<NetworkInterface> interfaces;
    if (!fails("interfaces"))
        for (auto const& facts : Machine::current().get("/host/interfaces"))
            interfaces.push_back(toInterface(facts));
    return interfaces;
}

} // namespace host
