#pragma once

#include "FcHbaMRA.h"
#include "PolledValue.h"
#include "Properties.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace ZMV {

inline constexpr char fcSystemClassName[] = "ZMV_FCHBAComputerSystem";

// A Fibre Channel adapter. All CIM instances that describe the same adapter share one FcAdapter.
class FcAdapter {
public:
    explicit FcAdapter(std::shared_ptr<FcHbaAdapter> adapterRecord);

    std::string getId() const { return nodeWWN + ":" + std::to_string(number); }
    std::string getIdWithSerialNumber() const { return nodeWWN + ":" + serialNumber + ":" + std::to_string(number); }
    std::string getLocationText() const; // for example "PCI Slot=4"

    // If the PCI address is unknown, tries to read it. Returns true if this call has read the address.
    bool readMissingPciAddress();

    // Reads the state of all ports. Called once in each pass.
    void updatePorts(Logger const& logger) const;
    // Reads the state of all ports when a client queries one of them. A failure is only recorded if the previous
    // attempt has succeeded. Otherwise, two queries during a short interruption would make the adapter unresponsive.
    void updatePortsForClient(Logger const& logger) const;
    // Returns true if the last two recorded attempts to read the ports have failed. The second of these attempts was
    // always made by a pass, because updatePortsForClient() doesn't record a second failure.
    bool isUnresponsive() const { return !_portReadAttempt.current(); }

    std::shared_ptr<FcHbaAdapter> const record;
    std::string const nodeWWN; // world wide name; empty if it could not be read
    std::string const serialNumber;
    std::vector<std::string> const portNames; // world wide names of the ports; empty strings if they could not be read
    std::optional<pcidev_t> pciAddress;       // std::nullopt if it could not be read yet
    int number = 1; // A card may contain several adapters. The first adapter of each card has the number 1.

private:
    mutable PolledOperation _portReadAttempt;
};

// A port of a Fibre Channel adapter. All CIM instances that describe the same port share one FcPort. The functions of
// this class don't access the hardware. They return the state that was last read by updatePorts() or
// updatePortsForClient() of the adapter.
class FcPort {
public:
    FcPort(std::shared_ptr<FcAdapter const> adapter, size_t position);

    std::string getId() const { return "VRT:" + adapter->nodeWWN + "-" + wwn; }
    FcHbaPort const& getRecord() const { return adapter->record->ports[_position]; }
    // Returns "unknown" if the adapter is unresponsive.
    ElementStatus getStatus() const;
    // Returns the status that was read last, even if the adapter has become unresponsive since then.
    ElementStatus getLastReportedStatus() const;
    bool isUnresponsive() const { return adapter->isUnresponsive(); }

    std::shared_ptr<FcAdapter const> const adapter;
    std::string const wwn; // world wide name; empty if it could not be read

private:
    size_t const _position;
};

// The Fibre Channel ports of the server.
struct FcPorts : std::vector<std::shared_ptr<FcPort const>> {
    bool isComplete = true; // false if some adapters or ports could not be read
};

// Returns the worst status that the ports have last reported, or OK if there are no ports. Ignores ports that have
// reported no known status. If the adapter of a port is unresponsive, or if some adapters or ports could not be read,
// returns "unknown" instead of OK.
operationalStatus getWorstStatus(FcPorts const& ports);

} // namespace ZMV
