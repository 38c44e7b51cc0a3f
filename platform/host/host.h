// The only door to the operating system of the server that is published: its files, its names, its network interfaces.
// Everything else of the system may be run for a simulated server beside others on one machine.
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

// The place of a file of the server: the name itself on a real host, below a folder of its own for a simulated one.
std::string path(std::string const& absolutePath);

// What a secret or a key file holds; nothing unless it is a regular file of root's, itself and no link to it, whose
// mode has none of the forbidden bits.
std::optional<std::string> readRootsFile(std::string const& absolutePath, mode_t forbidden);

// As gethostname and uname: 0, or -1 with errno set.
int getHostName(char* buffer, size_t size);
int getSystemName(utsname& names);

struct IpAddress {
    std::string text;
    uint16_t prefixLength;

    bool isIpv6() const { return text.find(':') != std::string::npos; }
};

struct NetworkInterface {
    std::string name;
    bool loopback = false;
    bool ipv4 = true; // has an IPv4 address
    std::array<uint8_t, 6> macAddress = {};
    std::vector<IpAddress> addresses = {};
};

// In the kernel's order; empty when they can't be read.
std::vector<NetworkInterface> networkInterfaces();

// As ioctl on a socket, with the kernel's own structures: 0 or an error number.
int networkRequest(unsigned long request, ifreq& argument);

// The registers in which the ROM's services take a request and leave their answer.
struct RomRegisters {
    uint32_t eax; // in: the number of the service
    uint32_t ebx;
    uint32_t ecx;
    uint32_t edx;
    uint32_t esi;
    uint32_t edi;
    uint16_t unused[2];
    uint32_t flags; // bit 0: the service has failed
};
static_assert(sizeof(RomRegisters) == 32);

// Calls the ROM through its opened device, "/dev/vrtvmt". Below 0 when there was no call.
int callRom(int device, RomRegisters& registers);

} // namespace host
