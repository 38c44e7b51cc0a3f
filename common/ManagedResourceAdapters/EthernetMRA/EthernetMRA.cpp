/*
 * Builds a list of network adapters with their ports from kernel and PCI data, and polls the ports
 * for link state, addresses and gateways. rebuildAdapters() groups the kernel's ports by
 * controller, and updateAll() then refreshes each port and compares the result with the previous
 * poll to detect changes. The global address lists are input from the caller, but refreshing also
 * writes the port name into their entries. Callers receive copies of the records, which stay
 * linked to the originals only through each port's SharedData. After a reload, updateAll() must
 * run before the addresses of the new records are filled.
 */
#include "EthernetMRA.h"

#include "LocationText.h"
#include "ZMVPhysloc.h"
#include "host.h"

#include <algorithm>
#include <arpa/inet.h>
#include <fstream>
#include <iterator>
#include <map>
#include <sstream>
#include <tuple>
#include <utility>

std::vector<ethData_st> _ethdata;
std::vector<ipv4Alias_st> _ipv4Addr;
std::vector<ipv6Alias_st> _ipv6Addr;

namespace {

std::string formatAddress(int family, void const* address)
{
    // INET6_ADDRSTRLEN is large enough for both families. If the conversion fails, the buffer
    // stays zeroed and the result is an empty string.
    char text[INET6_ADDRSTRLEN] = {};
    inet_ntop(family, address, text, sizeof text);
    return text;
}

std::string formatSubnetMask(unsigned prefixLength)
{
    uint32_t const mask = htonl(static_cast<uint32_t>(~uint64_t{0} << (32 - std::min(prefixLength, 32U))));
    return formatAddress(AF_INET, &mask);
}

// Returns the IP addresses of all interfaces that use this port. If the port of an interface is still unknown,
// determines it and stores it in allAddresses.
template <class Alias>
std::vector<Alias> findAddressesOfPort(std::string const& port, std::vector<Alias>& allAddresses,
                                       EthernetMRI const& kernel)
{
    std::vector<Alias> addresses;
    for (auto& alias : allAddresses) {
        // The result is stored in the shared list, so the next port doesn't repeat the lookup. An
        // interface for which no port was found stays empty and is looked up again for the next
        // port.
        if (alias.port.empty())
            alias.port = kernel.findPortOfInterface(alias.name);
        if (alias.port == port)
            addresses.push_back(alias);
    }
    return addresses;
}

ZMV::operationalStatus toOperationalStatus(EthernetLink const& link)
{
    using enum ZMV::operationalStatus;
    // The first failed condition decides, so a port that is switched off is dormant even if it
    // also has no carrier. An interface that is up and has a carrier but isn't running is
    // degraded.
    return !link.up ? dormant : !link.carrier ? error : !link.running ? degraded : ok;
}

// Returns the status of a port, or std::nullopt if its driver doesn't respond. Returns "unknown" for a port that has
// been removed, so that the port doesn't keep its previous status.
std::optional<ZMV::operationalStatus> readStatus(std::string const& port)
{
    if (auto const link = readEthernetLink(port))
        return toOperationalStatus(*link);
    // "unknown" is a real value here, so refresh() counts a removed port as read and updateAll()
    // logs no warning for it. Only std::nullopt means that the driver didn't respond.
    return isInterfaceRemoved(port) ? std::optional(ZMV::operationalStatus::unknown) : std::nullopt;
}

std::vector<std::string> splitAtWhitespace(std::string const& line)
{
    std::istringstream stream(line);
    // The second iterator is default-constructed, which marks the end of the stream. Repeated
    // spaces and tabs produce no empty fields, and an empty line gives an empty list.
    return {std::istream_iterator<std::string>(stream), {}};
}

bool hasOnlyZeros(std::string const& digits)
{
    return digits.find_first_not_of('0') == std::string::npos;
}

// Converts "FE800000000000000000000000000001" to "fe80::1".
std::string formatIpv6Address(std::string digits)
{
    // The step is 5 because each inserted colon moves the remaining digits by one. For 32 digits,
    // colons go to positions 4, 9, 14 and so on up to 34, which gives 39 characters.
    for (size_t i = 4; i < digits.size(); i += 5)
        digits.insert(i, 1, ':');
    in6_addr address = {};
    inet_pton(AF_INET6, digits.c_str(), &address);
    return formatAddress(AF_INET6, &address);
}

// The default gateways of the network interfaces, as the kernel reports them.
class Gateways {
public:
    Gateways()
    {
        // Each line contains: interface, destination, gateway, flags, three numbers, mask. The addresses are
        // hexadecimal numbers in the byte order of the host.
        visitFieldsOfEachLine("/proc/net/route", [this](auto const& fields) {
            // A destination and mask of zero identify a default route. A gateway of zero means
            // that the route has no next hop, so it is skipped. The heading line of the file is
            // skipped too, because "Destination" isn't a string of zeros.
            if (fields.size() > 7 && hasOnlyZeros(fields[1]) && hasOnlyZeros(fields[7]) && !hasOnlyZeros(fields[2])) {
                // The number must not be converted with ntohl(), because its bytes in memory are
                // already in network order. Example: on a little-endian host, "0100A8C0" is stored
                // as C0 A8 00 01, which is 192.168.0.1.
                auto const address = static_cast<uint32_t>(std::strtoul(fields[2].c_str(), nullptr, 16));
                // emplace() keeps the existing entry, so the first default route listed for an
                // interface wins.
                _ipv4Gateways.emplace(fields[0], formatAddress(AF_INET, &address));
            }
        });
        // Each line contains: destination address and prefix length, source address and prefix length, gateway, four
        // numbers, interface.
        visitFieldsOfEachLine("/proc/net/ipv6_route", [this](auto const& fields) {
            if (fields.size() > 9 && hasOnlyZeros(fields[0]) && hasOnlyZeros(fields[1]) && !hasOnlyZeros(fields[4]))
                _ipv6Gateways.emplace(fields[9], formatIpv6Address(fields[4]));
        });
    }

    bool hasGateway(std::string const& interface) const
    {
        return _ipv4Gateways.contains(interface) || _ipv6Gateways.contains(interface);
    }

    // Returns the default gateway of the first interface that has a default gateway. IPv4 gateways take precedence.
    std::optional<route_t> findGateway(std::vector<ipv4Alias_st> const& ipv4Addresses,
                                       std::vector<ipv6Alias_st> const& ipv6Addresses) const
    {
        // The search uses the name of the interface, not of the port, because routes belong to
        // interfaces. The mask comes from the interface's own address, as the mask of a default
        // route is zero.
        for (auto const& alias : ipv4Addresses)
            if (auto const found = _ipv4Gateways.find(alias.name); found != _ipv4Gateways.end())
                return route_t{"ipv4", found->second, alias.subnetMask};
        for (auto const& alias : ipv6Addresses)
            if (auto const found = _ipv6Gateways.find(alias.name); found != _ipv6Gateways.end())
                return route_t{"ipv6", found->second, "", alias.prefixLength};
        return std::nullopt;
    }

private:
    template <class Visit>
    static void visitFieldsOfEachLine(char const* file, Visit const& visit)
    {
        // If the file can't be opened, the loop doesn't run and the interfaces simply have no
        // gateways of this family.
        std::ifstream stream(host::resolvePath(file));
        for (std::string line; std::getline(stream, line);)
            visit(splitAtWhitespace(line));
    }

    std::map<std::string, std::string> _ipv4Gateways; // by interface name
    std::map<std::string, std::string> _ipv6Gateways; // by interface name
};

EthPortTypeEnum getTwistedPairType(uint64_t megabits)
{
    using enum EthPortTypeEnum;
    switch (megabits) {
    case 10: return base10T;
    case 100: return base10Or100T;
    case 1000: return base1000T;
    case 2500: return base2500T;
    case 10000: return base10GT;
    default: return other;
    }
}

int copySpeedInBitsPerSecond(std::optional<uint64_t> const& megabits, uint64_t& bitsPerSecond)
{
    // value_or() is needed because the product is computed even if the speed is missing. Example:
    // 1000 megabits become 1,000,000,000 bits per second.
    return copyIfAvailable(megabits.has_value(), megabits.value_or(0) * 1'000'000, bitsPerSecond);
}

std::vector<uint16_t> makeCapabilityList(bool wakeOnLan)
{
    return wakeOnLan ? std::vector<uint16_t>{3} : std::vector<uint16_t>(); // 3: wake on LAN
}

bool areOnSameController(EthernetInterface const& a, EthernetInterface const& b)
{
    // The key leaves out the PCI function, because a controller with several ports can present
    // each port as a separate function of one device. Ports without a PCI device never match, so
    // each of them gets its own adapter.
    auto const getKey = [](PCIFunction const& device) {
        return std::tuple(device.address.segment, device.address.bus, device.address.device);
    };
    return a.device && b.device && getKey(*a.device) == getKey(*b.device);
}

// Keeps the lists of PCI devices in memory as long as this object exists. Without this object, ZMVPhysloc would read
// the lists again for each adapter.
struct PciListsCache {
    PciListsCache() { ZMV::ZMVPhysloc::init(1); }
    ~PciListsCache() { ZMV::ZMVPhysloc::close(1); }
};

} // namespace

void readIpAddressesFromKernel()
{
    auto interfaces = host::getNetworkInterfaces();
    if (interfaces.empty())
        return;
    // The lists are still cleared below if this removes every interface. Only an empty answer from
    // the kernel leaves them unchanged.
    std::erase_if(interfaces, [](auto const& interface) { return interface.loopback || interface.addresses.empty(); });
    // Moves interfaces with hardware to the front and returns the rest. The partition is stable
    // because the order of the addresses later decides which gateway findGateway() returns.
    auto internal = std::ranges::stable_partition(interfaces, isConnectedToHardware, &host::NetworkInterface::name);
    // The kernel doesn't report which port belongs to an interface of Open vSwitch. Therefore, an interface with a
    // default gateway isn't considered internal, even if it seems to have no hardware.
    if (!internal.empty())
        internal = std::ranges::stable_partition(
            internal, [gateways = Gateways()](auto const& interface) { return gateways.hasGateway(interface.name); });
    // The second partition has moved interfaces with a gateway out of the internal range. If that
    // range still starts at the beginning, there is nothing else to report, so the internal
    // interfaces are kept. Example: a container bridge is dropped next to a physical port, but
    // kept if it is the only network.
    bool const areAllInternal = internal.begin() == interfaces.begin();
    if (!areAllInternal)
        interfaces.erase(internal.begin(), internal.end());
    _ipv4Addr.clear();
    _ipv6Addr.clear();
    for (auto const& interface : interfaces)
        for (auto const& address : interface.addresses)
            if (address.isIpv6())
                _ipv6Addr.push_back({interface.name, address.text, address.prefixLength});
            else
                _ipv4Addr.push_back({interface.name, address.text, formatSubnetMask(address.prefixLength)});
}

// The port shares ownership of the kernel object, so copies held by callers can outlive the
// EthernetMRA.
EthernetPort::EthernetPort(std::shared_ptr<EthernetMRI const> const& kernel, EthernetInterface const& interface,
                           size_t number, std::string const& product)
    : _kernel(kernel), _interface(interface), _number(static_cast<uint16_t>(number)), _product(product)
{
    // Sets the starting values of the counters. Rebuilding the adapters creates new ports and
    // therefore new starting values, because copyStateOfSamePort() doesn't copy them.
    getEthStats(stats);
}

void EthernetPort::copyStateOfSamePort(std::vector<EthernetAdapterDataObject> const& previousAdapters)
{
    for (auto const& adapter : previousAdapters)
        for (auto const& port : adapter.ports) {
            auto const& address = port._interface.permanentAddress;
            // An empty previous address is accepted because the address may have become readable
            // since then. If a different known address appears under the same name, it is treated
            // as another port and starts without old state.
            if (port._interface.name == _interface.name &&
                (address.empty() || address == _interface.permanentAddress)) {
                _state = port._state;
                // Sharing the old object keeps earlier copies of this port up to date, and lets
                // isSamePort() recognize them after a reload.
                _shared = port._shared;
            }
        }
}

bool EthernetPort::refresh()
{
    updateEthernetState(_interface.name, _state);
    networkAddresses.clear();
    if (!_state.address.empty())
        networkAddresses.push_back(_state.address);
    // Relies on updateAll() having cleared the port names in the global lists. Otherwise, the
    // names from the previous lookup are used again.
    _ipv4Addresses = findAddressesOfPort(_interface.name, _ipv4Addr, *_kernel);
    _ipv6Addresses = findAddressesOfPort(_interface.name, _ipv6Addr, *_kernel);
    auto const status = readStatus(_interface.name);
    // A missing status isn't recorded here. updateAll() does that when this function returns
    // false, because it needs the result to decide whether to log a warning.
    if (status)
        _shared->status.update(status);
    return status.has_value();
}

int EthernetPort::getPortPciInfo(pcidev_t& address) const
{
    return _interface.device ? copyValue(_interface.device->address, address) : MRA_NOT_AVAILABLE;
}

int EthernetPort::getPortType(EthPortTypeEnum& type) const
{
    // There are three cases: an unknown medium makes the type unavailable, a medium other than
    // twisted pair gives "other", and twisted pair is classified by the maximum speed, for example
    // 1000 as base1000T.
    auto const typeByMaximumSpeed =
        _state.twistedPair == true ? getTwistedPairType(_state.maximumSpeed.value_or(0)) : EthPortTypeEnum::other;
    return copyIfAvailable(_state.twistedPair.has_value(), typeByMaximumSpeed, type);
}

int EthernetPort::getPortSpeed(uint64_t& bitsPerSecond) const
{
    return copySpeedInBitsPerSecond(_state.speed, bitsPerSecond);
}

int EthernetPort::getPortSupportedSpeed(uint64_t& bitsPerSecond) const
{
    // An empty optional compares less than any value, so the current speed is used if the maximum
    // is unknown. The result is unavailable only if both are missing.
    return copySpeedInBitsPerSecond(std::max(_state.maximumSpeed, _state.speed), bitsPerSecond);
}

int EthernetPort::getPortMaxFrameSize(uint64_t& bytes) const
{
    // A value published by the host takes precedence over the one read from the kernel.
    auto const hostData = std::ranges::find(_ethdata, _interface.name, &ethData_st::elementName);
    if (hostData != _ethdata.end())
        return copyValue(hostData->activeMaximumTransmissionUnit, bytes);
    return copyIfAvailable(_state.maximumTransmissionUnit, bytes);
}

int EthernetPort::getEthStats(ethStats_st& statistics) const
{
    auto const folder = host::resolvePath("/sys/class/net/" + _interface.name + "/statistics/");
    // A counter that can't be read becomes 0. Values too large for a 32-bit counter wrap around,
    // for example 4294967301 becomes 5.
    auto const readCounter = [&](char const* name, auto& counter) {
        uint64_t value = 0;
        bool const isRead = static_cast<bool>(std::ifstream(folder + name) >> value);
        counter = static_cast<std::remove_reference_t<decltype(counter)>>(value);
        return isRead;
    };
    statistics = {};
    statistics.time = std::time(nullptr);
    // Only this counter decides whether the statistics are valid. If one of the others is missing,
    // it stays 0 and the result is still valid.
    statistics.valid = readCounter("tx_bytes", statistics.bytesTransmitted);
    readCounter("rx_bytes", statistics.bytesReceived);
    readCounter("tx_packets", statistics.packetsTransmitted);
    readCounter("rx_packets", statistics.packetsReceived);
    readCounter("rx_frame_errors", statistics.alignmentErrors);
    readCounter("rx_crc_errors", statistics.fcsErrors);
    readCounter("tx_window_errors", statistics.lateCollisions);
    readCounter("tx_aborted_errors", statistics.excessiveCollisions);
    readCounter("tx_fifo_errors", statistics.internalMACTransmitErrors);
    readCounter("rx_fifo_errors", statistics.internalMACReceiveErrors);
    return toGetterResult(statistics.valid);
}

std::vector<uint16_t> EthernetPort::getCapabilities() const
{
    return makeCapabilityList(_state.supportsWakeOnLan);
}

std::vector<uint16_t> EthernetPort::getEnabledCapabilities() const
{
    return makeCapabilityList(_state.isWakeOnLanEnabled);
}

int EthernetAdapterDataObject::getModel(std::string& name) const
{
    // The subsystem describes the card, while the device describes the chip on it, so the chip
    // name is only the fallback.
    return copyIfNotEmpty(_names.subsystem.empty() ? _names.device : _names.subsystem, name);
}

int EthernetAdapterDataObject::getHardwareVersion(std::string& version) const
{
    auto const& device = _firstPort.device;
    // The check uses the vendor ID because 0 is a legitimate revision. The revision is written as
    // a decimal number, so 0x10 becomes "16".
    return device && device->vendorId ? copyValue(std::to_string(device->revisionId), version) : MRA_NOT_AVAILABLE;
}

int EthernetAdapterDataObject::getAdapterStatus(ZMV::operationalStatus& status) const
{
    return copyIfAvailable(!_firstPort.driverName.empty(), ZMV::operationalStatus::ok, status);
}

int EthernetAdapterDataObject::getPhysLocStr(std::string& text) const
{
    if (!_location)
        return MRA_NOT_AVAILABLE;
    return copyValue(formatLocation(*_location), text);
}

int EthernetAdapterDataObject::getVendorId(unsigned int& id) const
{
    return _firstPort.device ? copyValue(_firstPort.device->vendorId, id) : MRA_NOT_AVAILABLE;
}

int EthernetAdapterDataObject::getDeviceId(unsigned int& id) const
{
    return _firstPort.device ? copyValue(_firstPort.device->deviceId, id) : MRA_NOT_AVAILABLE;
}

EthernetAdapterDataObject EthernetMRA::makeAdapter(EthernetInterface const& firstPort, PciIds const& ids) const
{
    EthernetAdapterDataObject adapter(_logger);
    adapter._firstPort = firstPort;
    if (!firstPort.device)
        return adapter;
    adapter._names = ids.getNames(*firstPort.device);
    physloc_t location;
    // A failed lookup isn't an error for the adapter. Its location stays empty and the location
    // getters report it as not available.
    if (ZMV::ZMVPhysloc::getPCIPhysloc(firstPort.device->address, location) == 0)
        adapter._location = location;
    return adapter;
}

EthernetMRA::EthernetMRA(Logger const& logger)
    : _logger(makeClassLogger(logger, "EthernetMRA")), _kernel(std::make_shared<EthernetMRI>(_logger))
{
    rebuildAdapters();
    updateAll();
    // The first poll compares its results with empty lists, so any port would look like a change.
    // Resetting the flags makes the first poll the reference for later ones.
    _statusChanged = _addressesChanged = false;
}

void EthernetMRA::rebuildAdapters()
{
    // Must exist until the loop has ended, because makeAdapter() looks up a location for each new
    // adapter.
    PciListsCache const cache;
    PciIds const ids;
    // The old records are kept until the end of the function, so that the new ports can take over
    // their state.
    auto const previousAdapters = std::exchange(_adapters, {});
    for (auto const& interface : _kernel->getPorts()) {
        // Only the last adapter is compared, so ports of one controller must be adjacent in the
        // kernel's list to end up in the same adapter.
        if (_adapters.empty() || !areOnSameController(_adapters.back()._firstPort, interface))
            _adapters.push_back(makeAdapter(interface, ids));
        auto& ports = _adapters.back().ports;
        auto const product = interface.device ? ids.getNames(*interface.device).device : "";
        // emplace_back() wouldn't compile, because the constructor is private and only this class
        // is a friend.
        ports.push_back(EthernetPort(_kernel, interface, ports.size() + 1, product));
        ports.back().copyStateOfSamePort(previousAdapters);
    }
}

int EthernetMRA::getFirstData(bool forceGet, EthernetAdapterDataObject& adapter)
{
    _cursor = {};
    return getNextData(forceGet, adapter);
}

int EthernetMRA::getNextData(bool, EthernetAdapterDataObject& adapter)
{
    return _cursor.visitNext(_adapters, [&](auto const& record, int32_t) { adapter = record; });
}

bool EthernetMRA::forceReload()
{
    if (!_kernel->update())
        return false;
    rebuildAdapters();
    return true;
}

int EthernetMRA::updateAll()
{
    // Forget which port each interface uses, because this may have changed. refresh() determines the port again.
    for (auto& alias : _ipv4Addr)
        alias.port.clear();
    for (auto& alias : _ipv6Addr)
        alias.port.clear();
    // Read once per poll, so all ports are judged by the same routing tables.
    Gateways const gateways;
    decltype(_statuses) statuses;
    decltype(_addresses) addresses;
    for (auto& adapter : _adapters)
        for (auto& port : adapter.ports) {
            if (!port.refresh() && port._shared->status.update(std::nullopt))
                _logger.warn("the state of network port %s can't be read", port._interface.name.c_str());
            // Must follow refresh(), which fills the address lists that are searched here.
            port._shared->defaultGateway = gateways.findGateway(port._ipv4Addresses, port._ipv6Addresses);
            statuses.push_back(port._shared->status.current());
            // Only counts and the gateway's family are compared. Replacing one IPv4 address with
            // another isn't reported as a change, nor is a new gateway of the same family.
            addresses.emplace_back(port._ipv4Addresses.size(), port._ipv6Addresses.size(),
                                   port._shared->defaultGateway.value_or(route_t()).family);
        }
    // The new list is copied into the member, not moved, because it is also the left side of the
    // comparison.
    _statusChanged = statuses != std::exchange(_statuses, statuses);
    _addressesChanged = addresses != std::exchange(_addresses, addresses);
    return MRA_OK;
}

EthernetMRA* ethernetMRAFactory(Logger& logger)
{
    return new EthernetMRA(logger);
}
