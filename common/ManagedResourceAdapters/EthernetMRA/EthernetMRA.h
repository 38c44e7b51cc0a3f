// The server's Ethernet adapters and their ports.
//
// The hardware is asked through the kernel; what else the host knows of its networks stands in the three lists, to be
// filled before an EthernetMRA is made. Getters answer 0, or 1 when there is no value. The lists and all objects
// together serve one thread at a time.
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

// A port in the host's own CIM model.
struct ethData_st {
    std::string elementName;
    uint64_t activeMaximumTransmissionUnit = 0;
};

// An address of one of the kernel's IP interfaces.
struct ipv4Alias_st {
    std::string name; // the interface's
    std::string address;
    std::string subnetMask;
    std::string port = {}; // that carries it, found by the library
};
struct ipv6Alias_st {
    std::string name;
    std::string address;
    uint16_t prefixLength = 0;
    std::string port = {};
};

extern std::vector<ethData_st> _ethdata;
extern std::vector<ipv4Alias_st> _ipv4Addr;
extern std::vector<ipv6Alias_st> _ipv6Addr;

// Fills the lists of addresses from the kernel: for a host whose CIM model knows none. Networks within the server, as
// its containers have them, count only when there is no other. While the kernel can't tell, the lists stay as they are.
void readKernelAddresses();

// Codes of CIM.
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
    std::string netmask;       // IPv4
    uint16_t prefixLength = 0; // IPv6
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

// A copy keeps what its own last refresh found. Only status and default gateway are the latest that the library knows;
// the status is unknown when the port hasn't answered in two updates in a row.
class EthernetPort {
public:
    std::vector<std::string> networkAddresses; // of the hardware: "02:00:5E:10:00:01"
    ethStats_st stats;                         // as the port was found

    bool refresh(); // whether the port has told its status
    bool isSamePort(EthernetPort const& other) const { return _latest == other._latest; }

    int getPortNumber(uint16_t& number) const { return copyValue(_number, number); } // on the adapter, from 1
    int getVirtualPortNumber(uint16_t&) const { return MRA_NOT_AVAILABLE; }
    int getPortPciInfo(pcidev_t& address) const;
    int getPortPciProductStr(std::string& product) const { return copyIfNotEmpty(_product, product); }
    int getOsDeviceName(std::string& name) const { return copyValue(_interface.name, name); }
    int getPermanentAddress(std::string& address) const { return copyIfNotEmpty(_interface.permanentAddress, address); }
    int getPortStatus(ZMV::operationalStatus& status) const
    {
        return copyIfAvailable(_latest->status.current(), status);
    }
    int getPortType(EthPortTypeEnum& type) const;
    int getPortLinkType(EthPortLinkEnum& type) const { return copyValue(EthPortLinkEnum::ethernet, type); }
    int getPortSpeed(uint64_t& bitsPerSecond) const;
    int getPortSupportedSpeed(uint64_t& bitsPerSecond) const;
    int getPortMaxFrameSize(uint64_t& bytes) const;
    int getAutoSense(bool& senses) const { return copyIfAvailable(_state.autoNegotiation, senses); }
    int getFullDuplex(bool& fullDuplex) const { return copyIfAvailable(_state.fullDuplex, fullDuplex); }
    int getAddressOrigin(EthAddressOriginEnum&) const { return MRA_NOT_AVAILABLE; }
    int getDefaultGateway(route_t& route) const { return copyIfAvailable(_latest->defaultGateway, route); }
    int getEthStats(ethStats_st& statistics) const; // as they are now

    // Codes of CIM: 3 for waking by a packet.
    std::vector<uint16_t> getCapabilities() const;
    std::vector<uint16_t> getEnabledCapabilities() const;
    std::vector<ipv4Alias_st> getIPv4Addresses() const { return _ipv4Addresses; }
    std::vector<ipv6Alias_st> getIPv6Addresses() const { return _ipv6Addresses; }

private:
    friend class EthernetMRA;

    struct Latest {
        PolledValue<ZMV::operationalStatus> status;
        std::optional<route_t> defaultGateway;
    };

    EthernetPort(std::shared_ptr<EthernetMRI const> const& kernel, EthernetInterface const& interface, size_t number,
                 std::string const& product);
    void continueFrom(std::vector<EthernetAdapterDataObject> const& before); // when it was there

    std::shared_ptr<EthernetMRI const> _kernel;
    EthernetInterface _interface;
    EthernetState _state;
    uint16_t _number;
    std::string _product;
    std::vector<ipv4Alias_st> _ipv4Addresses;
    std::vector<ipv6Alias_st> _ipv6Addresses;
    std::shared_ptr<Latest> _latest = std::make_shared<Latest>();
};

// A network controller, as it was found.
class EthernetAdapterDataObject {
public:
    explicit EthernetAdapterDataObject(Logger const&) {}

    std::vector<EthernetPort> ports;

    int getManufacturer(std::string& name) const { return copyIfNotEmpty(_names.vendor, name); }
    int getModel(std::string& name) const;
    int getHardwareVersion(std::string& version) const;
    int getDriverName(std::string& name) const { return copyIfNotEmpty(_controller.driverName, name); }
    int getDriverVersion(std::string& version) const { return copyIfNotEmpty(_controller.driverVersion, version); }
    int getFirmwareVersion(std::string& version) const { return copyIfNotEmpty(_controller.firmwareVersion, version); }
    int getAdapterStatus(ZMV::operationalStatus& status) const; // well while its driver answers
    int getPhysLoc(physloc_t& location) const { return copyIfAvailable(_location, location); }
    int getPhysLocStr(std::string& text) const; // "85-FF-03-FF-FF-FF-FF-FF"
    int getNumberOfPorts(unsigned int& count) const { return copyValue(ports.size(), count); }
    int getVendorId(unsigned int& id) const;
    int getDeviceId(unsigned int& id) const;

private:
    friend class EthernetMRA;

    EthernetInterface _controller; // as its first port shows it
    PciNames _names;
    std::optional<physloc_t> _location;
};

class EthernetMRA {
public:
    using DataObject = EthernetAdapterDataObject;

    explicit EthernetMRA(Logger const& logger);
    virtual ~EthernetMRA() = default;

    // MRA_OK with the next adapter copied out, MRA_NO_MORE_DATA after the last one. The flag changes nothing.
    int getFirstData(bool forceGet, EthernetAdapterDataObject& adapter);
    int getNextData(bool forceGet, EthernetAdapterDataObject& adapter);

    // Whether ports have come or gone, or tell something that they didn't tell before: then there are new records,
    // which the next update fills.
    bool forceReload();
    int updateAll(); // reads all ports again
    // Whether the last update found another status at any port than the one before it.
    bool ethEventDetected() const { return _statusChanged; }
    // Whether it found more or fewer addresses at any port, or another way out.
    bool addressesChanged() const { return _addressesChanged; }

private:
    void describeAdapters();
    EthernetAdapterDataObject describe(EthernetInterface const& firstPort, PciIds const& ids) const;

    Logger _logger;
    std::shared_ptr<EthernetMRI> _kernel;
    std::vector<EthernetAdapterDataObject> _adapters;
    ListCursor _cursor;
    // Of all ports, at the last update.
    std::vector<std::optional<ZMV::operationalStatus>> _statuses;
    std::vector<std::tuple<size_t, size_t, std::string>> _addresses; // number of each family, family of the gateway
    bool _statusChanged = false;
    bool _addressesChanged = false;
};

EthernetMRA* ethernetMRAFactory(Logger& logger); // the caller's
