// The server's Ethernet ports as its kernel knows them. What it hasn't told is missing, or empty for a text.
#pragma once

#include "Logger.h"
#include "PCIMRI.h"
#include "PolledValue.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

struct EthernetLink {
    bool up; // switched on by the administrator
    bool carrier;
    bool running; // carries data
};

// What may change while the port is there.
struct EthernetState {
    std::string address;           // "02:00:5E:10:00:01"
    std::optional<uint64_t> speed; // Mbit/s, as the next one
    std::optional<uint64_t> maximumSpeed;
    std::optional<bool> fullDuplex;
    std::optional<bool> autoNegotiation;
    std::optional<bool> twistedPair;
    std::optional<uint64_t> maximumTransmissionUnit;
    bool canWakeOnLan = false;
    bool wakesOnLan = false;
};

// Both ask the driver, which doesn't answer while it resets the port. Then a state keeps what it was.
std::optional<EthernetLink> readEthernetLink(std::string const& name);
void refreshEthernetState(std::string const& name, EthernetState& state);

// Whether the kernel no longer has an interface. One that only doesn't answer is still there.
bool isGone(std::string const& interface);

// What a port is, as far as the kernel has told it.
struct EthernetInterface {
    std::string name;
    std::string permanentAddress;
    std::string driverName;
    std::string driverVersion;
    std::string firmwareVersion;
    std::optional<PCIFunction> device; // without ids while the list of PCI devices has none
};

class EthernetMRI {
public:
    explicit EthernetMRI(Logger const& logger);

    // Interfaces with hardware behind them that no other interface shares out: in the order of their PCI devices, those
    // elsewhere behind.
    std::vector<EthernetInterface> const& ports() const { return _ports; }

    // Looks which ports there are now, and asks them again for what they haven't told. Whether anything is new.
    bool update();

    // The port that carries what comes for an interface: itself, one below it, or the one whose hardware address it has
    // taken over; else the first one. Empty without ports.
    std::string portBehind(std::string const& interface) const;

private:
    Logger const _logger;
    PolledValue<std::vector<std::string>> _interfaces; // all of the kernel's
    std::vector<EthernetInterface> _ports;
};

// Whether an interface leads out of the server: there is hardware behind it, or behind one below it.
bool reachesHardware(std::string const& interface);
