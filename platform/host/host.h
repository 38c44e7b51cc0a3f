// Access to the files, the names, the network interfaces and the ROM of the server that the suite monitors. This is
// either the real server on which the suite runs, or a simulated server. Use these functions instead of calling the
// operating system directly. Otherwise, the data of a simulated server would be mixed with that of the real server.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <sys/types.h>
#include <vector>

struct ifreq;
struct utsname;

namespace host {

// Returns the path at which a file of the server can be opened. On a real server, this is the path itself. The files of
// a simulated server are in a separate folder.
std::string resolvePath(std::string const& absolutePath);

// Returns the content of a file such as a key or a password. To make sure that only root can have written the file,
// returns std::nullopt if it isn't a regular file, if it doesn't belong to root, or if its mode contains one of the
// forbidden permission bits. Also returns std::nullopt for a symbolic link, and if the file can't be opened.
std::optional<std::string> readRootOwnedFile(std::string const& absolutePath, mode_t forbiddenPermissions);

// Like gethostname(). Returns 0, or -1 with errno set.
int getHostName(char* buffer, size_t size);

// Like uname(). Returns 0, or -1 with errno set.
int getSystemName(utsname& names);

struct IpAddress {
    std::string text;
    uint16_t prefixLength;

    bool isIpv6() const { return text.find(':') != std::string::npos; }
};

struct NetworkInterface {
    std::string name;
    bool loopback = false;
    // True if the interface has an IPv4 address. On a simulated server, `addresses` may lack this address.
    bool ipv4 = true;
    std::array<uint8_t, 6> macAddress = {};
    std::vector<IpAddress> addresses = {};
};

// Returns the network interfaces in the order in which the kernel lists them. Returns an empty list if the interfaces
// can't be read, for example while a driver hangs.
std::vector<NetworkInterface> getNetworkInterfaces();

// Sends a request about a network interface to the kernel, like ioctl() with a socket. Returns 0 or an error number.
int sendNetworkRequest(unsigned long request, ifreq& argument);

// The processor registers for a call of a ROM service. They contain the arguments of the service, and afterwards its
// results.
struct RomRegisters {
    uint32_t eax; // before the call: the number of the service
    uint32_t ebx;
    uint32_t ecx;
    uint32_t edx;
    uint32_t esi;
    uint32_t edi;
    uint16_t unused[2];
    uint32_t flags; // after the call: bit 0 is set if the service has failed
};
static_assert(sizeof(RomRegisters) == 32);

// Calls a service of the ROM. `device` is the file descriptor of the open file "/dev/vrtvmt". Returns a negative number
// if the ROM can't be called.
int callRom(int device, RomRegisters& registers);

} // namespace host
