#include "EthernetMRI.h"

#include "HexText.h"
#include "host.h"
#include "hostTime.h"
#include "toValidText.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <linux/ethtool.h>
#include <linux/sockios.h>
#include <map>
#include <net/if.h>
#include <net/if_arp.h>
#include <ranges>
#include <span>
#include <tuple>

namespace {

std::string folderOf(std::string const& interface)
{
    return host::resolvePath("/sys/class/net/" + interface + "/");
}

// 0, or an error number.
int ask(std::string const& name, unsigned long request, ifreq& argument)
{
    name.copy(argument.ifr_name, sizeof argument.ifr_name - 1);
    return host::sendNetworkRequest(request, argument);
}

// Lets the driver fill a command of the ethtool interface.
template <class Command>
int askDriver(std::string const& name, Command& command)
{
    ifreq argument = {};
    argument.ifr_data = reinterpret_cast<char*>(&command);
    return ask(name, SIOCETHTOOL, argument);
}

bool contains(std::vector<std::string> const& names, std::string const& name)
{
    return std::ranges::find(names, name) != names.end();
}

// All zeros stand for there being none.
std::string emptyIfZero(std::string const& address)
{
    return address.find_first_not_of("0:") == std::string::npos ? "" : address;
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
    return askDriver(name, *command) == 0 ? emptyIfZero(toHexDigits({command->data, 6}, ":")) : "";
}

bool hasHardware(std::string const& interface)
{
    return std::filesystem::exists(folderOf(interface) + "device/uevent");
}

// A virtual function of another port isn't one.
bool isPort(std::string const& interface)
{
    int type = 0;
    std::ifstream(folderOf(interface) + "type") >> type;
    return type == ARPHRD_ETHER && hasHardware(interface) &&
           !std::filesystem::exists(folderOf(interface) + "device/physfn");
}

// The interface itself and all below it, as a bridge has a team and that its ports.
std::vector<std::string> withThoseBelow(std::string const& interface)
{
    std::vector<std::string> found = {interface};
    for (size_t i = 0; i < found.size(); ++i) {
        std::error_code gone;
        for (auto const& entry : std::filesystem::directory_iterator(folderOf(found[i]), gone)) {
            auto const file = entry.path().filename().string();
            if (file.starts_with("lower_") && !contains(found, file.substr(6)))
                found.push_back(file.substr(6));
        }
    }
    return found;
}

template <size_t size>
std::string textOf(char const (&field)[size])
{
    return ZMV::toValidText({field, strnlen(field, size)});
}

// The device of a port, or the one above it where that stands for a PCI function, tells its place.
std::optional<PCIFunction> findDevice(std::string const& name)
{
    for (auto const* file : {"device/uevent", "device/../uevent"}) {
        std::ifstream facts(folderOf(name) + file);
        for (std::string line; std::getline(facts, line);) {
            unsigned segment = 0, bus = 0, device = 0, function = 0;
            if (std::sscanf(line.c_str(), "PCI_SLOT_NAME=%4x:%2x:%2x.%1x", &segment, &bus, &device, &function) == 4)
                return PCIFunction{{static_cast<int32_t>(segment), static_cast<int32_t>(bus),
                                    static_cast<int32_t>(device), static_cast<int32_t>(function)}};
        }
    }
    return std::nullopt;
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
void refreshSettings(std::string const& name, EthernetState& state)
{
    LongCommand<ethtool_link_settings> settings(ETHTOOL_GLINKSETTINGS);
    if (askDriver(name, *settings) != 0)
        return;
    settings->link_mode_masks_nwords = static_cast<int8_t>(-settings->link_mode_masks_nwords);
    if (settings->link_mode_masks_nwords <= 0 || askDriver(name, *settings) != 0)
        return;
    auto const known = [](auto value, bool isKnown) { return isKnown ? std::optional(value) : std::nullopt; };
    state.speed = known(uint64_t{settings->speed}, settings->speed != static_cast<uint32_t>(SPEED_UNKNOWN));
    state.fullDuplex = known(settings->duplex == DUPLEX_FULL, settings->duplex != DUPLEX_UNKNOWN);
    state.autoNegotiation = settings->autoneg == AUTONEG_ENABLE;
    state.twistedPair = settings->port == PORT_TP;
    state.maximumSpeed = fastest({settings->link_mode_masks, static_cast<size_t>(settings->link_mode_masks_nwords)});
}

// Whether the driver has told its name, without which it has told nothing.
bool learnDriver(EthernetInterface& port)
{
    ethtool_drvinfo info = {.cmd = ETHTOOL_GDRVINFO};
    if (askDriver(port.name, info) != 0)
        return false;
    port.driverName = textOf(info.driver);
    port.driverVersion = textOf(info.version);
    port.firmwareVersion = textOf(info.fw_version);
    return !port.driverName.empty();
}

// Asks for what the port hasn't told yet. Whether it has told anything; another permanent address is another port.
bool learn(EthernetInterface& port)
{
    bool news = false;
    if (auto const address = permanentAddressOf(port.name); !address.empty() && address != port.permanentAddress) {
        if (!port.permanentAddress.empty())
            port = {.name = port.name};
        port.permanentAddress = address;
        news = true;
    }
    if (!port.device)
        port.device = findDevice(port.name);
    return (port.driverName.empty() && learnDriver(port)) || news;
}

bool lacksIds(EthernetInterface const& port)
{
    return port.device && port.device->vendorId == 0;
}

// Looks up the ids of devices that the list of PCI devices hadn't told. Whether it has told any.
bool learnIds(std::vector<EthernetInterface>& ports, Logger const& logger)
{
    if (std::ranges::none_of(ports, lacksIds) || !std::filesystem::exists(host::resolvePath("/proc/bus/pci/devices")))
        return false;
    bool news = false;
    for (auto const& device : PCIMRI(logger).devices)
        for (auto& port : ports)
            if (lacksIds(port) && port.device->address == device.address) {
                port.device = device;
                news = true;
            }
    return news;
}

// In the kernel's order.
std::optional<std::vector<std::string>> listInterfaces()
{
    std::map<int, std::string> names;
    std::error_code unreadable;
    for (auto const& entry : std::filesystem::directory_iterator(host::resolvePath("/sys/class/net"), unreadable))
        if (int number = 0; std::ifstream(entry.path() / "ifindex") >> number)
            names[number] = entry.path().filename().string();
    auto const inOrder = std::views::values(names);
    return names.empty() ? std::nullopt : std::optional(std::vector(inOrder.begin(), inOrder.end()));
}

std::string hardwareAddressOf(std::string const& interface)
{
    std::string address;
    std::ifstream(folderOf(interface) + "address") >> address;
    std::ranges::transform(address, address.begin(), [](unsigned char c) { return std::toupper(c); });
    return emptyIfZero(address);
}

// From two questions, between which the link may change.
std::optional<EthernetLink> askForLink(std::string const& name)
{
    ifreq flags = {};
    if (ask(name, SIOCGIFFLAGS, flags) != 0)
        return std::nullopt;
    if (!(flags.ifr_flags & IFF_UP)) // the driver may refuse to answer then
        return EthernetLink{};
    bool const running = flags.ifr_flags & IFF_RUNNING;
    ethtool_value carrier = {.cmd = ETHTOOL_GLINK};
    auto const error = askDriver(name, carrier);
    if (error != 0 && error != EOPNOTSUPP)
        return std::nullopt;
    return EthernetLink{true, error ? running : carrier.data != 0, running};
}

} // namespace

std::optional<EthernetLink> readEthernetLink(std::string const& name)
{
    auto const link = askForLink(name);
    if (!link || link->carrier == link->running)
        return link;
    host::waitForHardware(std::chrono::milliseconds(10)); // the kernel follows the driver a moment later
    return askForLink(name);
}

void refreshEthernetState(std::string const& name, EthernetState& state)
{
    if (auto const address = hardwareAddressOf(name); !address.empty())
        state.address = address;
    refreshSettings(name, state);
    if (ifreq answer = {}; ask(name, SIOCGIFMTU, answer) == 0)
        state.maximumTransmissionUnit = answer.ifr_mtu;
    if (ethtool_wolinfo wakeOnLan = {.cmd = ETHTOOL_GWOL}; askDriver(name, wakeOnLan) == 0) {
        state.canWakeOnLan = wakeOnLan.supported != 0;
        state.wakesOnLan = wakeOnLan.wolopts != 0;
    }
}

bool isGone(std::string const& interface)
{
    return !std::filesystem::exists(folderOf(interface) + "ifindex");
}

bool reachesHardware(std::string const& interface)
{
    return std::ranges::any_of(withThoseBelow(interface), hasHardware);
}

EthernetMRI::EthernetMRI(Logger const& logger) : _logger(logger)
{
    update();
}

bool EthernetMRI::update()
{
    if (_interfaces.update(listInterfaces()))
        _logger.warn("The network interfaces can't be read");
    if (_interfaces.needsRetry())
        return false;

    std::vector<EthernetInterface> ports;
    bool news = false;
    for (auto const& name : *_interfaces.lastKnown()) {
        if (!isPort(name))
            continue;
        auto const known = std::ranges::find(_ports, name, &EthernetInterface::name);
        ports.push_back(known == _ports.end() ? EthernetInterface{.name = name} : *known);
        news |= learn(ports.back()) || known == _ports.end();
    }
    news |= learnIds(ports, _logger) || ports.size() != _ports.size();
    std::ranges::stable_sort(ports, {}, [](EthernetInterface const& port) {
        auto const address = port.device ? port.device->address : pcidev_t{};
        return std::tuple(!port.device, address.segment, address.bus, address.device, address.function);
    });
    _ports = std::move(ports);
    return news;
}

std::string EthernetMRI::portBehind(std::string const& interface) const
{
    if (_ports.empty())
        return "";
    auto const below = withThoseBelow(interface);
    auto port = std::ranges::find_if(_ports, [&](auto const& each) { return contains(below, each.name); });
    if (auto const address = hardwareAddressOf(interface); port == _ports.end() && !address.empty())
        port = std::ranges::find(_ports, address, &EthernetInterface::permanentAddress);
    return port == _ports.end() ? _ports.front().name : port->name;
}
