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

std::string addressText(int family, void const* address)
{
    char text[INET6_ADDRSTRLEN] = {};
    inet_ntop(family, address, text, sizeof text);
    return text;
}

std::string maskText(unsigned prefixLength)
{
    uint32_t const mask = htonl(static_cast<uint32_t>(~uint64_t{0} << (32 - std::min(prefixLength, 32U))));
    return addressText(AF_INET, &mask);
}

template <class Alias>
std::vector<Alias> addressesOf(std::string const& port, std::vector<Alias>& all, EthernetMRI const& kernel)
{
    std::vector<Alias> addresses;
    for (auto& alias : all) {
        if (alias.port.empty())
            alias.port = kernel.findPortOfInterface(alias.name);
        if (alias.port == port)
            addresses.push_back(alias);
    }
    return addresses;
}

ZMV::operationalStatus statusOf(EthernetLink const& link)
{
    using enum ZMV::operationalStatus;
    return !link.up ? dormant : !link.carrier ? error : !link.running ? degraded : ok;
}

// Nothing when the port doesn't answer. One that has been pulled never will: it is unknown at once.
std::optional<ZMV::operationalStatus> readStatus(std::string const& port)
{
    if (auto const link = readEthernetLink(port))
        return statusOf(*link);
    return isInterfaceRemoved(port) ? std::optional(ZMV::operationalStatus::unknown) : std::nullopt;
}

std::vector<std::string> fieldsOf(std::string const& line)
{
    std::istringstream stream(line);
    return {std::istream_iterator<std::string>(stream), {}};
}

bool isZero(std::string const& digits)
{
    return digits.find_first_not_of('0') == std::string::npos;
}

// "FE800000000000000000000000000001"
std::string ipv6Text(std::string digits)
{
    for (size_t i = 4; i < digits.size(); i += 5)
        digits.insert(i, 1, ':');
    in6_addr address = {};
    inet_pton(AF_INET6, digits.c_str(), &address);
    return addressText(AF_INET6, &address);
}

// The default gateways by the interface that leads there.
class Gateways {
public:
    Gateways()
    {
        // Interface, destination, gateway, flags, three numbers, mask; addresses as numbers of the host.
        forEachLine("/proc/net/route", [this](auto const& fields) {
            if (fields.size() > 7 && isZero(fields[1]) && isZero(fields[7]) && !isZero(fields[2])) {
                auto const address = static_cast<uint32_t>(std::strtoul(fields[2].c_str(), nullptr, 16));
                _ipv4.emplace(fields[0], addressText(AF_INET, &address));
            }
        });
        // Destination and source, each with its prefix length, gateway, four numbers, interface.
        forEachLine("/proc/net/ipv6_route", [this](auto const& fields) {
            if (fields.size() > 9 && isZero(fields[0]) && isZero(fields[1]) && !isZero(fields[4]))
                _ipv6.emplace(fields[9], ipv6Text(fields[4]));
        });
    }

    std::optional<route_t> from(std::vector<ipv4Alias_st> const& addresses,
                                std::vector<ipv6Alias_st> const& ipv6Addresses) const
    {
        for (auto const& alias : addresses)
            if (auto const found = _ipv4.find(alias.name); found != _ipv4.end())
                return route_t{"ipv4", found->second, alias.subnetMask};
        for (auto const& alias : ipv6Addresses)
            if (auto const found = _ipv6.find(alias.name); found != _ipv6.end())
                return route_t{"ipv6", found->second, "", alias.prefixLength};
        return std::nullopt;
    }

private:
    template <class Visit>
    static void forEachLine(char const* file, Visit const& visit)
    {
        std::ifstream stream(host::resolvePath(file));
        for (std::string line; std::getline(stream, line);)
            visit(fieldsOf(line));
    }

    std::map<std::string, std::string> _ipv4;
    std::map<std::string, std::string> _ipv6;
};

EthPortTypeEnum twistedPairType(uint64_t megabits)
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

int copySpeed(std::optional<uint64_t> const& megabits, uint64_t& bitsPerSecond)
{
    return copyIfAvailable(megabits.has_value(), megabits.value_or(0) * 1'000'000, bitsPerSecond);
}

std::vector<uint16_t> capabilities(bool wakeOnLan)
{
    return wakeOnLan ? std::vector<uint16_t>{3} : std::vector<uint16_t>();
}

bool sameController(EthernetInterface const& one, EthernetInterface const& other)
{
    auto const key = [](PCIFunction const& device) {
        return std::tuple(device.address.segment, device.address.bus, device.address.device);
    };
    return one.device && other.device && key(*one.device) == key(*other.device);
}

// While there is one, the PCI lists aren't read for each adapter.
struct PciListsUse {
    PciListsUse() { ZMV::ZMVPhysloc::init(1); }
    ~PciListsUse() { ZMV::ZMVPhysloc::close(1); }
};

} // namespace

void readKernelAddresses()
{
    auto interfaces = host::getNetworkInterfaces();
    if (interfaces.empty())
        return;
    std::erase_if(interfaces, [](auto const& each) { return each.loopback || each.addresses.empty(); });
    auto const within = std::ranges::stable_partition(interfaces, isConnectedToHardware, &host::NetworkInterface::name);
    if (within.begin() != interfaces.begin())
        interfaces.erase(within.begin(), within.end());
    _ipv4Addr.clear();
    _ipv6Addr.clear();
    for (auto const& interface : interfaces)
        for (auto const& address : interface.addresses)
            if (address.isIpv6())
                _ipv6Addr.push_back({interface.name, address.text, address.prefixLength});
            else
                _ipv4Addr.push_back({interface.name, address.text, maskText(address.prefixLength)});
}

EthernetPort::EthernetPort(std::shared_ptr<EthernetMRI const> const& kernel, EthernetInterface const& interface,
                           size_t number, std::string const& product)
    : _kernel(kernel), _interface(interface), _number(static_cast<uint16_t>(number)), _product(product)
{
    getEthStats(stats);
}

void EthernetPort::continueFrom(std::vector<EthernetAdapterDataObject> const& before)
{
    for (auto const& adapter : before)
        for (auto const& port : adapter.ports) {
            auto const& address = port._interface.permanentAddress;
            if (port._interface.name == _interface.name &&
                (address.empty() || address == _interface.permanentAddress)) {
                _state = port._state;
                _latest = port._latest;
            }
        }
}

bool EthernetPort::refresh()
{
    updateEthernetState(_interface.name, _state);
    networkAddresses.clear();
    if (!_state.address.empty())
        networkAddresses.push_back(_state.address);
    _ipv4Addresses = addressesOf(_interface.name, _ipv4Addr, *_kernel);
    _ipv6Addresses = addressesOf(_interface.name, _ipv6Addr, *_kernel);
    auto const status = readStatus(_interface.name);
    if (status)
        _latest->status.update(status);
    return status.has_value();
}

int EthernetPort::getPortPciInfo(pcidev_t& address) const
{
    return _interface.device ? copyValue(_interface.device->address, address) : MRA_NOT_AVAILABLE;
}

int EthernetPort::getPortType(EthPortTypeEnum& type) const
{
    auto const fastest =
        _state.twistedPair == true ? twistedPairType(_state.maximumSpeed.value_or(0)) : EthPortTypeEnum::other;
    return copyIfAvailable(_state.twistedPair.has_value(), fastest, type);
}

int EthernetPort::getPortSpeed(uint64_t& bitsPerSecond) const
{
    return copySpeed(_state.speed, bitsPerSecond);
}

int EthernetPort::getPortSupportedSpeed(uint64_t& bitsPerSecond) const
{
    return copySpeed(std::max(_state.maximumSpeed, _state.speed), bitsPerSecond);
}

int EthernetPort::getPortMaxFrameSize(uint64_t& bytes) const
{
    auto const described = std::ranges::find(_ethdata, _interface.name, &ethData_st::elementName);
    if (described != _ethdata.end())
        return copyValue(described->activeMaximumTransmissionUnit, bytes);
    return copyIfAvailable(_state.maximumTransmissionUnit, bytes);
}

int EthernetPort::getEthStats(ethStats_st& statistics) const
{
    auto const folder = host::resolvePath("/sys/class/net/" + _interface.name + "/statistics/");
    auto const read = [&](char const* name, auto& count) {
        uint64_t number = 0;
        bool const known = static_cast<bool>(std::ifstream(folder + name) >> number);
        count = static_cast<std::remove_reference_t<decltype(count)>>(number);
        return known;
    };
    statistics = {};
    statistics.time = std::time(nullptr);
    statistics.valid = read("tx_bytes", statistics.bytesTransmitted);
    read("rx_bytes", statistics.bytesReceived);
    read("tx_packets", statistics.packetsTransmitted);
    read("rx_packets", statistics.packetsReceived);
    read("rx_frame_errors", statistics.alignmentErrors);
    read("rx_crc_errors", statistics.fcsErrors);
    read("tx_window_errors", statistics.lateCollisions);
    read("tx_aborted_errors", statistics.excessiveCollisions);
    read("tx_fifo_errors", statistics.internalMACTransmitErrors);
    read("rx_fifo_errors", statistics.internalMACReceiveErrors);
    return toGetterResult(statistics.valid);
}

std::vector<uint16_t> EthernetPort::getCapabilities() const
{
    return capabilities(_state.supportsWakeOnLan);
}

std::vector<uint16_t> EthernetPort::getEnabledCapabilities() const
{
    return capabilities(_state.isWakeOnLanEnabled);
}

int EthernetAdapterDataObject::getModel(std::string& name) const
{
    return copyIfNotEmpty(_names.subsystem.empty() ? _names.device : _names.subsystem, name);
}

int EthernetAdapterDataObject::getHardwareVersion(std::string& version) const
{
    auto const& device = _controller.device;
    return device && device->vendorId ? copyValue(std::to_string(device->revisionId), version) : MRA_NOT_AVAILABLE;
}

int EthernetAdapterDataObject::getAdapterStatus(ZMV::operationalStatus& status) const
{
    return copyIfAvailable(!_controller.driverName.empty(), ZMV::operationalStatus::ok, status);
}

int EthernetAdapterDataObject::getPhysLocStr(std::string& text) const
{
    if (!_location)
        return MRA_NOT_AVAILABLE;
    return copyValue(formatLocation(*_location), text);
}

int EthernetAdapterDataObject::getVendorId(unsigned int& id) const
{
    return _controller.device ? copyValue(_controller.device->vendorId, id) : MRA_NOT_AVAILABLE;
}

int EthernetAdapterDataObject::getDeviceId(unsigned int& id) const
{
    return _controller.device ? copyValue(_controller.device->deviceId, id) : MRA_NOT_AVAILABLE;
}

EthernetAdapterDataObject EthernetMRA::describe(EthernetInterface const& firstPort, PciIds const& ids) const
{
    EthernetAdapterDataObject adapter(_logger);
    adapter._controller = firstPort;
    if (!firstPort.device)
        return adapter;
    adapter._names = ids.namesOf(*firstPort.device);
    physloc_t location;
    if (ZMV::ZMVPhysloc::getPCIPhysloc(firstPort.device->address, location) == 0)
        adapter._location = location;
    return adapter;
}

EthernetMRA::EthernetMRA(Logger const& logger)
    : _logger(makeClassLogger(logger, "EthernetMRA")), _kernel(std::make_shared<EthernetMRI>(_logger))
{
    describeAdapters();
    updateAll();
    _statusChanged = _addressesChanged = false;
}

void EthernetMRA::describeAdapters()
{
    PciListsUse const use;
    PciIds const ids;
    auto const before = std::exchange(_adapters, {});
    for (auto const& interface : _kernel->getPorts()) {
        if (_adapters.empty() || !sameController(_adapters.back()._controller, interface))
            _adapters.push_back(describe(interface, ids));
        auto& ports = _adapters.back().ports;
        auto const product = interface.device ? ids.namesOf(*interface.device).device : "";
        ports.push_back(EthernetPort(_kernel, interface, ports.size() + 1, product));
        ports.back().continueFrom(before);
    }
}

int EthernetMRA::getFirstData(bool, EthernetAdapterDataObject& adapter)
{
    return _cursor.visitFirst(_adapters, [&](auto const& found, int32_t) { adapter = found; });
}

int EthernetMRA::getNextData(bool, EthernetAdapterDataObject& adapter)
{
    return _cursor.visitNext(_adapters, [&](auto const& found, int32_t) { adapter = found; });
}

bool EthernetMRA::forceReload()
{
    if (!_kernel->update())
        return false;
    describeAdapters();
    return true;
}

int EthernetMRA::updateAll()
{
    for (auto& alias : _ipv4Addr) // another port may carry it now
        alias.port.clear();
    for (auto& alias : _ipv6Addr)
        alias.port.clear();
    Gateways const gateways;
    decltype(_statuses) statuses;
    decltype(_addresses) addresses;
    for (auto& adapter : _adapters)
        for (auto& port : adapter.ports) {
            if (!port.refresh() && port._latest->status.update(std::nullopt))
                _logger.warn("%s doesn't answer", port._interface.name.c_str());
            port._latest->defaultGateway = gateways.from(port._ipv4Addresses, port._ipv6Addresses);
            statuses.push_back(port._latest->status.current());
            addresses.emplace_back(port._ipv4Addresses.size(), port._ipv6Addresses.size(),
                                   port._latest->defaultGateway.value_or(route_t()).family);
        }
    _statusChanged = statuses != std::exchange(_statuses, statuses);
    _addressesChanged = addresses != std::exchange(_addresses, addresses);
    return MRA_OK;
}

EthernetMRA* ethernetMRAFactory(Logger& logger)
{
    return new EthernetMRA(logger);
}
