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
        _update.update(true);
    }

    std::string getId() const { return nodeWWN + ":" + std::to_string(number); }
    std::string getIdWithSerialNumber() const { return nodeWWN + ":" + serialNumber + ":" + std::to_string(number); }
    std::string getLocationText() const; // "PCI Slot=4"

    // Reads the state of all ports. Each pass calls this function.
    void updatePorts(Logger const& logger) const;
    // Like updatePorts(), but for requests of clients. If the previous attempt has failed, ignores another failure, so
    // that several requests in a short time can't make the adapter unresponsive.
    void updatePortsForClient(Logger const& logger) const;
    // Returns true if two attempts in a row to read the ports have failed.
    bool isUnresponsive() const { return !_update.current(); }

    std::shared_ptr<FcHbaAdapter> const record;
    int const number;
    std::string const nodeWWN;
    std::string const serialNumber;

private:
    mutable PolledOperation _update;
};

// A port of a Fibre Channel adapter. All CIM instances that describe the same port share one FcPort. Its functions
// return the state that FcAdapter::updatePorts() or updatePortsForClient() has read last.
class FcPort {
public:
    FcPort(std::shared_ptr<FcAdapter const> adapter, size_t position);

    std::string getId() const { return "VRT:" + adapter->nodeWWN + "-" + wwn; }
    // If the library no longer returns this port, the record is empty and its state is unknown.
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

// Returns the worst status of all ports, or OK if there are no ports. If a port can't be read, includes both "unknown"
// and the last status that the port has reported. Ignores ports that report an unknown state.
operationalStatus getWorstStatus(FcPorts const& ports);

} // namespace ZMV
