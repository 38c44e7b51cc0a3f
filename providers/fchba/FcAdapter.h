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
    // A card may contain several adapters. numberOnCard starts from 1 for each card.
    FcAdapter(std::shared_ptr<FcHbaAdapter> adapterRecord, int numberOnCard)
        : record(std::move(adapterRecord)),
          number(numberOnCard),
          nodeWWN(record->nodeWWNtoString()),
          serialNumber(record->getSerialNumber())
    {
        _portReadAttempt.update(true); // otherwise, isUnresponsive() would return true before the first attempt
    }

    std::string getId() const { return nodeWWN + ":" + std::to_string(number); }
    std::string getIdWithSerialNumber() const { return nodeWWN + ":" + serialNumber + ":" + std::to_string(number); }
    std::string getLocationText() const; // for example "PCI Slot=4"

    // Reads the state of all ports. Called once in each pass.
    void updatePorts(Logger const& logger) const;
    // Reads the state of all ports when a client queries one of them. If the previous attempt has already failed, a new
    // failure is ignored, so that two queries during a short interruption don't make the adapter unresponsive.
    void updatePortsForClient(Logger const& logger) const;
    // Returns true if a pass could not read the ports, and the previous attempt had already failed. The previous
    // attempt may have been made by a pass or for a client.
    bool isUnresponsive() const { return !_portReadAttempt.current(); }

    std::shared_ptr<FcHbaAdapter> const record;
    int const number;
    std::string const nodeWWN;
    std::string const serialNumber;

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
    // Returns the data of the port. If the library no longer returns this port, the data is empty, and the state of the
    // port is unknown.
    FcHbaPort getRecord() const;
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

// Returns the worst of these statuses, or OK if there are none:
// - the last status that each port has reported, unless this status is unknown
// - "unknown" if the adapter of a port is unresponsive
// - "unknown" if some adapters or ports could not be read
operationalStatus getWorstStatus(FcPorts const& ports);

} // namespace ZMV
