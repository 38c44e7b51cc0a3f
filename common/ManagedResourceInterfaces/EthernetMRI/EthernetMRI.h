// The server's Ethernet ports as its kernel knows them. What it doesn't tell is missing, or empty for a text.
#pragma once

#include "Logger.h"
#include "PCIMRI.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

struct EthernetIdentity {
    std::string name;
    std::string permanentAddress; // "02:00:5E:10:00:01"
};

// The ports that are there now: interfaces with hardware behind them that no other interface shares out. Nothing when
// the kernel's interfaces can't be read.
std::optional<std::vector<EthernetIdentity>> listEthernetPorts();

struct EthernetLink {
    bool up; // switched on by the administrator
    bool carrier;
    bool running; // carries data
};
std::optional<EthernetLink> readEthernetLink(std::string const& name);

// The hardware address of any interface of the kernel.
std::string readHardwareAddress(std::string const& name);

// What may change while the port is there.
struct EthernetState {
    std::string address;
    std::optional<EthernetLink> link;
    std::optional<uint64_t> speed; // Mbit/s, as the next one
    std::optional<uint64_t> maximumSpeed;
    std::optional<bool> fullDuplex;
    std::optional<bool> autoNegotiation;
    std::optional<bool> twistedPair;
    std::optional<uint64_t> maximumTransmissionUnit;
    bool canWakeOnLan = false;
    bool wakesOnLan = false;
};
EthernetState readEthernetState(std::string const& name);

struct EthernetInterface : EthernetIdentity {
    std::string driverName;
    std::string driverVersion;
    std::string firmwareVersion;
    std::optional<PCIDevice> device; // without ids when the list of PCI devices has none
    EthernetState state;
};

class EthernetMRI {
public:
    explicit EthernetMRI(Logger const& logger);

    // In the order of their PCI devices, those elsewhere behind.
    std::vector<EthernetInterface> const interfaces;
};
