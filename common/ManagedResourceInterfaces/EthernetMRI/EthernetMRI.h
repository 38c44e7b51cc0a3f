// Reads the Ethernet ports of the server from the kernel. Unknown values are std::nullopt or empty.
#pragma once

#include "Logger.h"
#include "PCIMRI.h"
#include "PolledValue.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

struct EthernetLink {
    bool up;      // true if an administrator has enabled the port
    bool carrier; // true if the driver detects a physical link
    bool running; // true if the kernel considers the port ready to transfer data
};

// Properties of a port that may change while the server is running.
struct EthernetState {
    std::string address;                  // for example "02:00:5E:10:00:01"
    std::optional<uint64_t> speed;        // in Mbit/s
    std::optional<uint64_t> maximumSpeed; // in Mbit/s
    std::optional<bool> fullDuplex;
    std::optional<bool> autoNegotiation;
    std::optional<bool> twistedPair;
    std::optional<uint64_t> maximumTransmissionUnit;
    bool supportsWakeOnLan = false;
    bool isWakeOnLanEnabled = false;
};

// Reads the state of a port's link. Returns std::nullopt if the port has been removed, or if its driver doesn't
// respond, for example while it resets the port.
std::optional<EthernetLink> readEthernetLink(std::string const& name);
// Updates the properties of a port. A property that can't be read keeps its previous value.
void updateEthernetState(std::string const& name, EthernetState& state);

// Returns whether a network interface no longer exists. Returns false if the interface exists, but its driver doesn't
// respond.
bool isInterfaceRemoved(std::string const& interface);

// Properties of a port that don't change.
struct EthernetInterface {
    std::string name;
    std::string permanentAddress;
    std::string driverName;
    std::string driverVersion;
    std::string firmwareVersion;
    std::optional<PCIFunction> device;
};

class EthernetMRI {
public:
    explicit EthernetMRI(Logger const& logger);

    // Returns all physical ports, in the order of their PCI addresses. Ports without a PCI device are at the end.
    std::vector<EthernetInterface> const& getPorts() const { return _ports; }

    // Updates the list of ports, and reads properties that are still unknown. Returns whether anything has changed.
    bool update();

    // Returns the name of the physical port through which a network interface receives data, the first match of:
    // - the interface itself, or a port on which it is based, as a bridge is based on its ports
    // - the port whose permanent address is the hardware address of the interface
    // - the first port of the server
    // Returns an empty string if the server has no ports.
    std::string findPortOfInterface(std::string const& interface) const;

private:
    Logger const _logger;
    PolledValue<std::vector<std::string>> _interfaces; // the names of all network interfaces
    std::vector<EthernetInterface> _ports;
};

// Returns whether a network interface has hardware, or is based on an interface that has hardware. For example, a
// bridge can be based on a physical port. Interfaces without hardware are normally used only within the server.
bool isConnectedToHardware(std::string const& interface);
