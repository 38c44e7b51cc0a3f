// Reads the Ethernet adapters of the server and their ports from the kernel.
//
// Some hosts publish further data about their networks through CIM. This library doesn't read that data. Its callers
// must store the data in the global lists _ethdata, _ipv4Addr and _ipv6Addr before they create an EthernetMRA, and
// again whenever the data changes.
//
// Getters return 0, or 1 if the value is not available. The library is not thread-safe: only one thread at a time may
// use its objects and the global lists.
#pragma once

#include "CopyValue.h"
#include "EthernetMRI.h"
#include "PciIds.h"
#include "operationalStatus.h"
#include "orbmc.h"

#include <cstdint>
#include <ctime>
#include <memory>
#include <optional>
#include <string>
#include <tuple>
#include <vector>

// Data that the host publishes about a port through CIM.
struct ethData_st {
    std::string elementName;
    uint64_t activeMaximumTransmissionUnit = 0;
};

// An IPv4 address of a network interface. An interface with several addresses has one object for each address.
struct ipv4Alias_st {
    std::string name; // name of the interface
    std::string address;
    std::string subnetMask;
    std::string port = {}; // name of the port that the interface uses; set by EthernetPort::refresh()
};
// An IPv6 address of a network interface. An interface with several addresses has one object for each address.
struct ipv6Alias_st {
    std::string name; // name of the interface
    std::string address;
    uint16_t prefixLength = 0;
    std::string port = {}; // name of the port that the interface uses; set by EthernetPort::refresh()
};

extern std::vector<ethData_st> _ethdata;
extern std::vector<ipv4Alias_st> _ipv4Addr;
extern std::vector<ipv6Alias_st> _ipv6Addr;

// Reads the IP addresses from the kernel into _ipv4Addr and _ipv6Addr. Use this for hosts that don't publish their
// addresses through CIM. Ignores networks inside the server, such as the networks of containers, unless the server has
// no other networks. If the kernel returns no interfaces, the lists stay unchanged.
void readIpAddressesFromKernel();

// Values of the CIM properties PortType, LinkTechnology and AddressOrigin.
enum class EthPortTypeEnum : uint16_t {
    unknown = 0,
    other = 1,
    base10T = 50,
    base10Or100T = 51,
    base1000T = 53,
    base2500T = 54,
    base10GT = 55
};
enum class EthPortLinkEnum : uint16_t { unknown = 0, other = 1, ethernet = 2 };
enum class EthAddressOriginEnum : uint16_t { unknown = 0 };

struct route_t {
    std::string family; // "ipv4" or "ipv6"
    std::string gateway;
    std::string netmask;       // only set if the family is "ipv4"
    uint16_t prefixLength = 0; // only set if the family is "ipv6"
};

struct ethStats_st {
    uint64_t bytesTransmitted = 0;
    uint64_t bytesReceived = 0;
    uint64_t packetsTransmitted = 0;
    uint64_t packetsReceived = 0;
    uint32_t alignmentErrors = 0;
    uint32_t fcsErrors = 0;
    uint32_t singleCollisionFrames = 0;
    uint32_t multipleCollisionFrames = 0;
    uint32_t deferredTransmissions = 0;
    uint32_t lateCollisions = 0;
    uint32_t excessiveCollisions = 0;
    uint32_t internalMACTransmitErrors = 0;
    uint32_t internalMACReceiveErrors = 0;
    bool valid = false;
    time_t time = 0;
};

class EthernetAdapterDataObject;

// An Ethernet port. All copies of this object share the status and the default gateway of the port. All other data may
// differ between the copies, because refresh() updates this data only in the copy for which it is called. The status is
// unknown if the port hasn't responded during two calls of EthernetMRA::updateAll() in a row.
class EthernetPort {
public:
    std::vector<std::string> networkAddresses; // MAC addresses, such as "02:00:5E:10:00:01"
    ethStats_st stats;                         // the counters when this object was created

    // Reads the current state of the port. Returns false if the driver of the port doesn't respond.
    bool refresh();
    bool isSamePort(EthernetPort const& other) const { return _shared == other._shared; }

    int getPortNumber(uint16_t& number) const { return copyValue(_number, number); } // starts from 1 on each adapter
    int getVirtualPortNumber(uint16_t&) const { return MRA_NOT_AVAILABLE; }
    int getPortPciInfo(pcidev_t& address) const;
    int getPortPciProductStr(std::string& product) const { return copyIfNotEmpty(_product, product); }
    int getOsDeviceName(std::string& name) const { return copyValue(_interface.name, name); }
    int getPermanentAddress(std::string& address) const { return copyIfNotEmpty(_interface.permanentAddress, address); }
    int getPortStatus(ZMV::operationalStatus& status) const
    {
        return copyIfAvailable(_shared->status.current(), status);
    }
    int getPortType(EthPortTypeEnum& type) const;
    int getPortLinkType(EthPortLinkEnum& type) const { return copyValue(EthPortLinkEnum::ethernet, type); }
    int getPortSpeed(uint64_t& bitsPerSecond) const;
    int getPortSupportedSpeed(uint64_t& bitsPerSecond) const;
    int getPortMaxFrameSize(uint64_t& bytes) const;
    int getAutoSense(bool& senses) const { return copyIfAvailable(_state.autoNegotiation, senses); }
    int getFullDuplex(bool& fullDuplex) const { return copyIfAvailable(_state.fullDuplex, fullDuplex); }
    int getAddressOrigin(EthAddressOriginEnum&) const { return MRA_NOT_AVAILABLE; }
    int getDefaultGateway(route_t& route) const { return copyIfAvailable(_shared->defaultGateway, route); }
    int getEthStats(ethStats_st& statistics) const; // reads the current counters from the kernel

    // getCapabilities() returns {3} if the port supports wake on LAN. getEnabledCapabilities() returns {3} if wake on
    // LAN is enabled. Otherwise, the functions return an empty list. The number 3 is the CIM value for wake on LAN.
    std::vector<uint16_t> getCapabilities() const;
    std::vector<uint16_t> getEnabledCapabilities() const;
    std::vector<ipv4Alias_st> getIPv4Addresses() const { return _ipv4Addresses; }
    std::vector<ipv6Alias_st> getIPv6Addresses() const { return _ipv6Addresses; }

private:
    friend class EthernetMRA;

    struct SharedData {
        PolledValue<ZMV::operationalStatus> status;
        std::optional<route_t> defaultGateway;
    };

    EthernetPort(std::shared_ptr<EthernetMRI const> const& kernel, EthernetInterface const& interface, size_t number,
                 std::string const& product);
    // Copies the state of this port from the previous adapters, and uses the same SharedData as before. Does nothing if
    // the previous adapters don't contain this port.
    void copyStateOfSamePort(std::vector<EthernetAdapterDataObject> const& previousAdapters);

    std::shared_ptr<EthernetMRI const> _kernel;
    EthernetInterface _interface;
    EthernetState _state;
    uint16_t _number;
    std::string _product;
    std::vector<ipv4Alias_st> _ipv4Addresses;
    std::vector<ipv6Alias_st> _ipv6Addresses;
    std::shared_ptr<SharedData> _shared = std::make_shared<SharedData>();
};

// A network controller with its ports.
class EthernetAdapterDataObject {
public:
    explicit EthernetAdapterDataObject(Logger const&) {}

    std::vector<EthernetPort> ports;

    int getManufacturer(std::string& name) const { return copyIfNotEmpty(_names.vendor, name); }
    int getModel(std::string& name) const;
    int getHardwareVersion(std::string& version) const;
    int getDriverName(std::string& name) const { return copyIfNotEmpty(_firstPort.driverName, name); }
    int getDriverVersion(std::string& version) const { return copyIfNotEmpty(_firstPort.driverVersion, version); }
    int getFirmwareVersion(std::string& version) const { return copyIfNotEmpty(_firstPort.firmwareVersion, version); }
    int getAdapterStatus(ZMV::operationalStatus& status) const; // OK, or not available if the driver is unknown
    int getPhysLoc(physloc_t& location) const { return copyIfAvailable(_location, location); }
    int getPhysLocStr(std::string& text) const; // for example "85-FF-03-FF-FF-FF-FF-FF"
    int getNumberOfPorts(unsigned int& count) const { return copyValue(ports.size(), count); }
    int getVendorId(unsigned int& id) const;
    int getDeviceId(unsigned int& id) const;

private:
    friend class EthernetMRA;

    EthernetInterface _firstPort; // also contains the data of the controller
    PciNames _names;
    std::optional<physloc_t> _location;
};

class EthernetMRA {
public:
    using DataObject = EthernetAdapterDataObject;

    explicit EthernetMRA(Logger const& logger);
    virtual ~EthernetMRA() = default;

    // getFirstData() and getNextData() copy the first or next record to `adapter` and return MRA_OK. If there are no
    // more records, they return MRA_NO_MORE_DATA. The parameter forceGet is ignored.
    int getFirstData(bool forceGet, EthernetAdapterDataObject& adapter);
    int getNextData(bool forceGet, EthernetAdapterDataObject& adapter);

    // Searches for added and removed ports, and reads properties that could not be read before. If anything has
    // changed, creates new records for all adapters and returns true. Call updateAll() afterwards to read the state of
    // the ports.
    bool forceReload();
    // Reads the state of all ports, and returns MRA_OK. If forceReload() has returned true since the previous call,
    // ignore ethEventDetected() and haveAddressesChanged(), because they compare ports by their positions in the list.
    int updateAll();
    // Returns whether the last call of updateAll() has found that the status of a port has changed.
    bool ethEventDetected() const { return _statusChanged; }
    // Returns whether the last call of updateAll() has found one of these changes:
    // - The number of IPv4 or IPv6 addresses of a port has changed.
    // - A port has gained or lost its default gateway, or the gateway has changed between IPv4 and IPv6.
    bool haveAddressesChanged() const { return _addressesChanged; }

private:
    void rebuildAdapters();
    EthernetAdapterDataObject makeAdapter(EthernetInterface const& firstPort, PciIds const& ids) const;

    Logger _logger;
    std::shared_ptr<EthernetMRI> _kernel;
    std::vector<EthernetAdapterDataObject> _adapters;
    ListCursor _cursor;
    // The status of each port during the last call of updateAll().
    std::vector<std::optional<ZMV::operationalStatus>> _statuses;
    // Data of each port during the last call of updateAll(): the number of IPv4 addresses, the number of IPv6
    // addresses, and the address family of the default gateway.
    std::vector<std::tuple<size_t, size_t, std::string>> _addresses;
    bool _statusChanged = false;
    bool _addressesChanged = false;
};

// The caller owns the adapter.
EthernetMRA* ethernetMRAFactory(Logger& logger);
