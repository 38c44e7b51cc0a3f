#include "EthernetMRI.h"

#include "host.h"
#include "validText.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <linux/ethtool.h>
#include <linux/sockios.h>
#include <net/if.h>
#include <net/if_arp.h>
#include <span>
#include <tuple>

namespace {

std::optional<ifreq> ask(std::string const& name, unsigned long request, void* command = nullptr)
{
    ifreq argument = {};
    name.copy(argument.ifr_name, sizeof argument.ifr_name - 1);
    argument.ifr_data = static_cast<char*>(command);
    return host::networkRequest(request, argument) == 0 ? std::optional(argument) : std::nullopt;
}

// Lets the driver fill a command of the ethtool interface.
template <class Command>
bool askDriver(std::string const& name, Command& command)
{
    return ask(name, SIOCETHTOOL, &command).has_value();
}

// Empty when it is all zeros, which stands for there being none.
std::string addressText(uint8_t const* bytes)
{
    std::array<uint8_t, 6> constexpr none = {};
    if (std::equal(none.begin(), none.end(), bytes))
        return {};
    char text[18];
    std::snprintf(text, sizeof text, "%02X:%02X:%02X:%02X:%02X:%02X", bytes[0], bytes[1], bytes[2], bytes[3], bytes[4],
                  bytes[5]);
    return text;
}

// A command of the ethtool interface with room for what the driver appends to it.
template <class Command>
class LongCommand {
public:
    explicit LongCommand(uint32_t number) { _words[0] = number; }

    Command* operator->() { return reinterpret_cast<Command*>(_words.data()); }
    Command& operator*() { return *operator->(); }

private:
    std::array<uint32_t, 512> _words = {};
};

std::string permanentAddressOf(std::string const& name)
{
    LongCommand<ethtool_perm_addr> command(ETHTOOL_GPERMADDR);
    command->size = MAX_ADDR_LEN;
    return askDriver(name, *command) ? addressText(command->data) : "";
}

// One that doesn't answer at the moment is still there.
bool isPort(std::string const& name)
{
    auto const device = host::path("/sys/class/net/" + name + "/device/");
    auto const answer = ask(name, SIOCGIFHWADDR);
    return (!answer || answer->ifr_hwaddr.sa_family == ARPHRD_ETHER) && std::filesystem::exists(device + "uevent") &&
           !std::filesystem::exists(device + "physfn");
}

template <size_t size>
std::string textOf(char const (&field)[size])
{
    return ZMV::validText({field, strnlen(field, size)});
}

// "0000:02:00.0", or something else for a device on another bus.
std::optional<pcidev_t> toPciAddress(std::string const& text)
{
    unsigned segment = 0, bus = 0, device = 0, function = 0;
    if (std::sscanf(text.c_str(), "%4x:%2x:%2x.%1x", &segment, &bus, &device, &function) != 4)
        return std::nullopt;
    return pcidev_t{static_cast<int32_t>(segment), static_cast<int32_t>(bus), static_cast<int32_t>(device),
                    static_cast<int32_t>(function)};
}

// The speeds of the kernel's link modes, by their numbers; 0 for what is no speed.
constexpr uint32_t modeSpeeds[] = {
    10,     10,     100,    100,    1000,   1000,   0,      0,      0,      0,      //
    0,      0,      10000,  0,      0,      2500,   0,      1000,   10000,  10000,  //
    10000,  20000,  20000,  40000,  40000,  40000,  40000,  56000,  56000,  56000,  //
    56000,  25000,  25000,  25000,  50000,  50000,  100000, 100000, 100000, 100000, //
    50000,  1000,   10000,  10000,  10000,  10000,  10000,  2500,   5000,   0,      //
    0,      0,      50000,  50000,  50000,  50000,  50000,  100000, 100000, 100000, //
    100000, 100000, 200000, 200000, 200000, 200000, 200000, 100,    1000,   400000, //
    400000, 400000, 400000, 400000, 0,      100000, 100000, 100000, 100000, 100000, //
    200000, 200000, 200000, 200000, 200000, 400000, 400000, 400000, 400000, 400000, //
    100,    100,    10,
};

// Nothing when the driver lists no modes.
std::optional<uint64_t> fastest(std::span<uint32_t const> modes)
{
    uint32_t speed = 0;
    for (size_t i = 0; i < std::min(std::size(modeSpeeds), 32 * modes.size()); ++i)
        if (modes[i / 32] >> i % 32 & 1)
            speed = std::max(speed, modeSpeeds[i]);
    return speed ? std::optional(speed) : std::nullopt;
}

// The first answer tells the length of the bit sets, which the second question must name.
void readSettings(std::string const& name, EthernetState& state)
{
    LongCommand<ethtool_link_settings> settings(ETHTOOL_GLINKSETTINGS);
    if (!askDriver(name, *settings))
        return;
    settings->link_mode_masks_nwords = static_cast<int8_t>(-settings->link_mode_masks_nwords);
    if (settings->link_mode_masks_nwords <= 0 || !askDriver(name, *settings))
        return;
    if (settings->speed != static_cast<uint32_t>(SPEED_UNKNOWN))
        state.speed = settings->speed;
    if (settings->duplex != DUPLEX_UNKNOWN)
        state.fullDuplex = settings->duplex == DUPLEX_FULL;
    state.autoNegotiation = settings->autoneg == AUTONEG_ENABLE;
    state.twistedPair = settings->port == PORT_TP;
    state.maximumSpeed = fastest({settings->link_mode_masks, static_cast<size_t>(settings->link_mode_masks_nwords)});
}

EthernetInterface readInterface(EthernetIdentity const& identity, std::vector<PCIDevice> const& devices)
{
    EthernetInterface interface = {identity};
    ethtool_drvinfo info = {.cmd = ETHTOOL_GDRVINFO};
    if (askDriver(identity.name, info)) {
        interface.driverName = textOf(info.driver);
        interface.driverVersion = textOf(info.version);
        interface.firmwareVersion = textOf(info.fw_version);
    }
    if (auto const address = toPciAddress(textOf(info.bus_info))) {
        auto const device = std::ranges::find(devices, *address, &PCIDevice::address);
        interface.device = device == devices.end() ? PCIDevice{*address} : *device;
    }
    interface.state = readEthernetState(identity.name);
    return interface;
}

std::vector<EthernetInterface> readInterfaces(Logger const& logger)
{
    auto const devices = PCIMRI(logger).devices;
    std::vector<EthernetInterface> interfaces;
    for (auto const& identity : listEthernetPorts().value_or(std::vector<EthernetIdentity>()))
        interfaces.push_back(readInterface(identity, devices));
    std::ranges::stable_sort(interfaces, {}, [](EthernetInterface const& interface) {
        auto const address = interface.device ? interface.device->address : pcidev_t{};
        return std::tuple(!interface.device, address.segment, address.bus, address.device, address.function);
    });
    return interfaces;
}

} // namespace

std::optional<std::vector<EthernetIdentity>> listEthernetPorts()
{
    auto const interfaces = host::networkInterfaces();
    if (interfaces.empty())
        return std::nullopt;
    std::vector<EthernetIdentity> ports;
    for (auto const& interface : interfaces)
        if (isPort(interface.name))
            ports.push_back({interface.name, permanentAddressOf(interface.name)});
    return ports;
}

std::optional<EthernetLink> readEthernetLink(std::string const& name)
{
    auto const answer = ask(name, SIOCGIFFLAGS);
    if (!answer)
        return std::nullopt;
    bool const running = answer->ifr_flags & IFF_RUNNING;
    ethtool_value carrier = {.cmd = ETHTOOL_GLINK, .data = running}; // for a driver that can't tell it
    askDriver(name, carrier);
    return EthernetLink{(answer->ifr_flags & IFF_UP) != 0, carrier.data != 0, running};
}

std::string readHardwareAddress(std::string const& name)
{
    auto const answer = ask(name, SIOCGIFHWADDR);
    return answer ? addressText(reinterpret_cast<uint8_t const*>(answer->ifr_hwaddr.sa_data)) : "";
}

EthernetState readEthernetState(std::string const& name)
{
    EthernetState state;
    state.address = readHardwareAddress(name);
    state.link = readEthernetLink(name);
    readSettings(name, state);
    if (auto const answer = ask(name, SIOCGIFMTU))
        state.maximumTransmissionUnit = answer->ifr_mtu;
    ethtool_wolinfo wakeOnLan = {.cmd = ETHTOOL_GWOL};
    if (askDriver(name, wakeOnLan)) {
        state.canWakeOnLan = wakeOnLan.supported != 0;
        state.wakesOnLan = wakeOnLan.wolopts != 0;
    }
    return state;
}

EthernetMRI::EthernetMRI(Logger const& logger) : interfaces(readInterfaces(logger)) {}
