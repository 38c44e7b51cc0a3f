#include "EthernetMRI.h"

#include "BackgroundTask.h"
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
#include <memory>
#include <net/if.h>
#include <net/if_arp.h>
#include <ranges>
#include <span>
#include <string_view>
#include <tuple>

namespace {

std::string getSysfsFolder(std::string const& interface)
{
    return host::resolvePath("/sys/class/net/" + interface + "/");
}

// Sends a request about a network interface to the kernel. `data` is the part of the argument to which `ifr_data`
// points. Returns 0 or an error number. If the driver hangs, returns ETIMEDOUT after three seconds, and all further
// requests fail immediately until the driver responds again.
int sendRequest(std::string const& name, unsigned long request, ifreq& argument, std::span<char> data = {})
{
    // The thread keeps its own copy, because the caller doesn't wait for the end of a hang.
    struct Copy {
        ifreq argument;
        std::vector<char> data;
    };
    auto const copy = std::make_shared<Copy>(Copy{argument, {data.begin(), data.end()}});
    name.copy(copy->argument.ifr_name, sizeof argument.ifr_name - 1);
    if (!data.empty())
        copy->argument.ifr_data = copy->data.data();

    static auto& task = makeStaticTask<int>();
    auto const error = task.getFreshResult(std::chrono::seconds(3), [request, copy](auto const&) {
        return std::optional(host::sendNetworkRequest(request, copy->argument));
    });
    if (!error)
        return ETIMEDOUT;
    std::ranges::copy(copy->data, data.begin());
    argument = copy->argument;
    return *error;
}

// A command of the ethtool interface, with space for data that the driver appends to it.
template <class Command>
class LongCommand {
public:
    explicit LongCommand(uint32_t number) { _words[0] = number; }

    Command* operator->() { return reinterpret_cast<Command*>(_words.data()); }

private:
    std::array<uint32_t, 512> _words = {};
};

// Sends a command of the ethtool interface to the driver, which writes its response into the command. Returns 0 or an
// error number.
template <class Command>
int sendEthtoolCommand(std::string const& name, Command& command)
{
    ifreq argument = {};
    return sendRequest(name, SIOCETHTOOL, argument, {reinterpret_cast<char*>(&command), sizeof command});
}

bool contains(std::vector<std::string> const& names, std::string const& name)
{
    return std::ranges::find(names, name) != names.end();
}

// Returns an empty string if all digits of the address are 0, which means that the interface has no hardware address.
// Otherwise, returns the address unchanged.
std::string discardZeroAddress(std::string const& address)
{
    return address.find_first_not_of("0:") == std::string::npos ? "" : address;
}

std::string readPermanentAddress(std::string const& name)
{
    LongCommand<ethtool_perm_addr> command(ETHTOOL_GPERMADDR);
    command->size = MAX_ADDR_LEN;
    return sendEthtoolCommand(name, command) == 0 ? discardZeroAddress(toHexDigits({command->data, 6}, ":")) : "";
}

bool hasHardware(std::string const& interface)
{
    return std::filesystem::exists(getSysfsFolder(interface) + "device/uevent");
}

// Returns whether an interface is a physical Ethernet port. A virtual function, which shares the hardware of another
// port, is not a physical port.
bool isPhysicalPort(std::string const& interface)
{
    int type = 0;
    std::ifstream(getSysfsFolder(interface) + "type") >> type;
    return type == ARPHRD_ETHER && hasHardware(interface) &&
           !std::filesystem::exists(getSysfsFolder(interface) + "device/physfn");
}

// Returns the interface itself and all interfaces on which it is based. For example, a bridge can be based on a team,
// and the team on its ports.
std::vector<std::string> getInterfaceAndLowerInterfaces(std::string const& interface)
{
    std::vector<std::string> found = {interface};
    for (size_t i = 0; i < found.size(); ++i) {
        std::error_code gone;
        for (auto const& entry : std::filesystem::directory_iterator(getSysfsFolder(found[i]), gone)) {
            auto const file = entry.path().filename().string();
            if (file.starts_with("lower_") && !contains(found, file.substr(6)))
                found.push_back(file.substr(6));
        }
    }
    return found;
}

template <size_t size>
std::string getText(char const (&field)[size])
{
    return ZMV::toValidText({field, strnlen(field, size)});
}

// Returns the PCI function with this address, such as "0000:02:00.0". IDs that can't be read are 0.
std::optional<PCIFunction> readPciFunction(std::string const& address)
{
    unsigned segment = 0, bus = 0, device = 0, function = 0;
    if (std::sscanf(address.c_str(), "%x:%2x:%2x.%1x", &segment, &bus, &device, &function) != 4)
        return std::nullopt;
    auto const readId = [folder = host::resolvePath("/sys/bus/pci/devices/" + address + "/")](char const* file) {
        uint16_t id = 0;
        std::ifstream(folder + file) >> std::hex >> id;
        return id;
    };
    return PCIFunction{
        .address = {static_cast<int32_t>(segment), static_cast<int32_t>(bus), static_cast<int32_t>(device),
                    static_cast<int32_t>(function)},
        .vendorId = readId("vendor"),
        .deviceId = readId("device"),
        .subVendorId = readId("subsystem_vendor"),
        .subDeviceId = readId("subsystem_device"),
        .revisionId = static_cast<uint8_t>(readId("revision")),
    };
}

// Returns the PCI function of a port. If the device of the port isn't a PCI function, returns its parent device.
std::optional<PCIFunction> findPciFunction(std::string const& name)
{
    constexpr std::string_view key = "PCI_SLOT_NAME=";
    for (auto const* file : {"device/uevent", "device/../uevent"}) {
        std::ifstream properties(getSysfsFolder(name) + file);
        for (std::string line; std::getline(properties, line);)
            if (line.starts_with(key))
                return readPciFunction(line.substr(key.size()));
    }
    return std::nullopt;
}

// Speeds of the kernel's link modes in Mbit/s. The index is the number of the link mode. The speed 0 marks modes that
// don't determine a speed.
constexpr uint32_t modeSpeeds[] = {
    10,     10,      100,     100,     1000,    1000,   0,      0,      0,      0,      // modes 0 to 9
    0,      0,       10000,   0,       0,       2500,   0,      1000,   10000,  10000,  // modes 10 to 19
    10000,  20000,   20000,   40000,   40000,   40000,  40000,  56000,  56000,  56000,  // modes 20 to 29
    56000,  25000,   25000,   25000,   50000,   50000,  100000, 100000, 100000, 100000, // modes 30 to 39
    50000,  1000,    10000,   10000,   10000,   10000,  10000,  2500,   5000,   0,      // modes 40 to 49
    0,      0,       50000,   50000,   50000,   50000,  50000,  100000, 100000, 100000, // modes 50 to 59
    100000, 100000,  200000,  200000,  200000,  200000, 200000, 100,    1000,   400000, // modes 60 to 69
    400000, 400000,  400000,  400000,  0,       100000, 100000, 100000, 100000, 100000, // modes 70 to 79
    200000, 200000,  200000,  200000,  200000,  400000, 400000, 400000, 400000, 400000, // modes 80 to 89
    100,    100,     10,      800000,  800000,  800000, 800000, 800000, 800000, 10,     // modes 90 to 99
    10,     10,      10,      200000,  200000,  200000, 200000, 200000, 200000, 400000, // modes 100 to 109
    400000, 400000,  400000,  400000,  400000,  800000, 800000, 800000, 800000, 800000, // modes 110 to 119
    800000, 1600000, 1600000, 1600000, 1600000,
};

// Returns the highest speed in a bit set of link modes, or std::nullopt if the bit set contains no speed.
std::optional<uint64_t> findHighestSpeed(std::span<uint32_t const> modes)
{
    uint32_t speed = 0;
    for (size_t i = 0; i < std::min(std::size(modeSpeeds), 32 * modes.size()); ++i)
        if (modes[i / 32] >> i % 32 & 1)
            speed = std::max(speed, modeSpeeds[i]);
    return speed ? std::optional(speed) : std::nullopt;
}

void updateLinkSettings(std::string const& name, EthernetState& state)
{
    // The command must be sent twice. The first response contains the negated length of the bit sets that the kernel
    // uses. The second command must contain this length.
    LongCommand<ethtool_link_settings> settings(ETHTOOL_GLINKSETTINGS);
    if (sendEthtoolCommand(name, settings) != 0)
        return;
    settings->link_mode_masks_nwords = static_cast<int8_t>(-settings->link_mode_masks_nwords);
    if (settings->link_mode_masks_nwords <= 0 || sendEthtoolCommand(name, settings) != 0)
        return;
    auto const makeOptional = [](auto value, bool isKnown) { return isKnown ? std::optional(value) : std::nullopt; };
    // Some drivers report 0 or the highest 16-bit number instead of SPEED_UNKNOWN.
    uint32_t const unknownSpeeds[] = {static_cast<uint32_t>(SPEED_UNKNOWN), 0, 0xFFFF};
    bool const isSpeedKnown = std::ranges::find(unknownSpeeds, settings->speed) == std::end(unknownSpeeds);
    state.speed = makeOptional(uint64_t{settings->speed}, isSpeedKnown);
    state.fullDuplex = makeOptional(settings->duplex == DUPLEX_FULL, settings->duplex != DUPLEX_UNKNOWN);
    state.autoNegotiation = settings->autoneg == AUTONEG_ENABLE;
    state.twistedPair = settings->port == PORT_TP;
    state.maximumSpeed =
        findHighestSpeed({settings->link_mode_masks, static_cast<size_t>(settings->link_mode_masks_nwords)});
}

// Reads the name and version of the driver, and the version of the firmware. Returns false if the driver doesn't report
// its name.
bool readDriverInfo(EthernetInterface& port)
{
    ethtool_drvinfo info = {.cmd = ETHTOOL_GDRVINFO};
    if (sendEthtoolCommand(port.name, info) != 0)
        return false;
    port.driverName = getText(info.driver);
    port.driverVersion = getText(info.version);
    port.firmwareVersion = getText(info.fw_version);
    return !port.driverName.empty();
}

// Reads the properties of a port that are still unknown. If the permanent address has changed, the interface name now
// belongs to another port, and all properties are read again. Returns true if this call has found the name of the
// driver, the PCI function or a new permanent address.
bool readMissingProperties(EthernetInterface& port)
{
    bool hasChanged = false;
    if (auto const address = readPermanentAddress(port.name); !address.empty() && address != port.permanentAddress) {
        if (!port.permanentAddress.empty())
            port = {.name = port.name};
        port.permanentAddress = address;
        hasChanged = true;
    }
    if (!port.device && (port.device = findPciFunction(port.name)))
        hasChanged = true;
    if (port.driverName.empty() && readDriverInfo(port))
        hasChanged = true;
    return hasChanged;
}

// Returns the names of all network interfaces, in the order of their kernel indexes, or std::nullopt on failure.
std::optional<std::vector<std::string>> listInterfaces()
{
    std::map<int, std::string> names;
    std::error_code unreadable;
    for (auto const& entry : std::filesystem::directory_iterator(host::resolvePath("/sys/class/net"), unreadable))
        if (int index = 0; std::ifstream(entry.path() / "ifindex") >> index)
            names[index] = entry.path().filename().string();
    auto const sortedNames = std::views::values(names);
    return names.empty() ? std::nullopt : std::optional(std::vector(sortedNames.begin(), sortedNames.end()));
}

std::string readHardwareAddress(std::string const& interface)
{
    std::string address;
    std::ifstream(getSysfsFolder(interface) + "address") >> address;
    std::ranges::transform(address, address.begin(), [](unsigned char c) { return std::toupper(c); });
    return discardZeroAddress(address);
}

// Reads the state of a link. This needs two requests. If the link changes between the requests, `carrier` and `running`
// may contradict each other.
std::optional<EthernetLink> readLinkOnce(std::string const& name)
{
    ifreq flags = {};
    if (sendRequest(name, SIOCGIFFLAGS, flags) != 0)
        return std::nullopt;
    if (!(flags.ifr_flags & IFF_UP)) // don't send the second request, which the driver may reject in this state
        return EthernetLink{};
    bool const running = flags.ifr_flags & IFF_RUNNING;
    ethtool_value carrier = {.cmd = ETHTOOL_GLINK};
    auto const error = sendEthtoolCommand(name, carrier);
    if (error != 0 && error != EOPNOTSUPP)
        return std::nullopt;
    return EthernetLink{true, error ? running : carrier.data != 0, running};
}

} // namespace

std::optional<EthernetLink> readEthernetLink(std::string const& name)
{
    auto const link = readLinkOnce(name);
    if (!link || link->carrier == link->running)
        return link;
    // For a moment after the link has changed, `carrier` is up to date and `running` is not. Wait, and read both again.
    host::waitForHardware(std::chrono::milliseconds(10));
    return readLinkOnce(name);
}

void updateEthernetState(std::string const& name, EthernetState& state)
{
    if (auto const address = readHardwareAddress(name); !address.empty())
        state.address = address;
    updateLinkSettings(name, state);
    if (ifreq response = {}; sendRequest(name, SIOCGIFMTU, response) == 0)
        state.maximumTransmissionUnit = response.ifr_mtu;
    if (ethtool_wolinfo wakeOnLan = {.cmd = ETHTOOL_GWOL}; sendEthtoolCommand(name, wakeOnLan) == 0) {
        state.supportsWakeOnLan = wakeOnLan.supported != 0;
        state.isWakeOnLanEnabled = wakeOnLan.wolopts != 0;
    }
}

bool isInterfaceRemoved(std::string const& interface)
{
    return !std::filesystem::exists(getSysfsFolder(interface) + "ifindex");
}

bool isConnectedToHardware(std::string const& interface)
{
    return std::ranges::any_of(getInterfaceAndLowerInterfaces(interface), hasHardware);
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
    bool hasChanged = false;
    for (auto const& name : *_interfaces.lastKnown()) {
        if (!isPhysicalPort(name))
            continue;
        auto const known = std::ranges::find(_ports, name, &EthernetInterface::name);
        ports.push_back(known == _ports.end() ? EthernetInterface{.name = name} : *known);
        hasChanged |= readMissingProperties(ports.back()) || known == _ports.end();
    }
    hasChanged |= ports.size() != _ports.size();
    std::ranges::stable_sort(ports, {}, [](EthernetInterface const& port) {
        auto const address = port.device ? port.device->address : pcidev_t{};
        return std::tuple(!port.device, address.segment, address.bus, address.device, address.function);
    });
    _ports = std::move(ports);
    return hasChanged;
}

std::string EthernetMRI::findPortOfInterface(std::string const& interface) const
{
    if (_ports.empty())
        return "";
    auto const candidates = getInterfaceAndLowerInterfaces(interface);
    auto port = std::ranges::find_if(_ports, [&](auto const& each) { return contains(candidates, each.name); });
    if (auto const address = readHardwareAddress(interface); port == _ports.end() && !address.empty())
        port = std::ranges::find(_ports, address, &EthernetInterface::permanentAddress);
    return port == _ports.end() ? _ports.front().name : port->name;
}
