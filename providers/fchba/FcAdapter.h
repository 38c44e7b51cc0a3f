#pragma once

#include "FcHbaMRA.h"
#include "PolledValue.h"
#include "Properties.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace ZMV {

inline constexpr char fcSystemClass[] = "ZMV_FCHBAComputerSystem";

// One adapter, as all of its instances see it.
class FcAdapter {
public:
    // The number tells the adapters of one card apart.
    FcAdapter(std::shared_ptr<FcHbaAdapter> given, int numberOnCard)
        : record(std::move(given)),
          number(numberOnCard),
          nodeWWN(record->nodeWWNtoString()),
          serialNumber(record->getSerialNumber())
    {
        _update.update(true);
    }

    std::string id() const { return nodeWWN + ":" + std::to_string(number); }
    std::string idWithSerialNumber() const { return nodeWWN + ":" + serialNumber + ":" + std::to_string(number); }
    std::string location() const; // "PCI Slot=4"

    // Read the ports: with each pass, and for each client who asks. Of clients' failures in a row only the first
    // counts.
    void refresh(Logger const& logger) const;
    void refreshForClient(Logger const& logger) const;
    bool isSilent() const { return !_update.current(); }

    std::shared_ptr<FcHbaAdapter> const record;
    int const number;
    std::string const nodeWWN;
    std::string const serialNumber;

private:
    mutable PolledOperation _update;
};

// One port, as all of its instances see it. It reads as it was when somebody refreshed its adapter last.
class FcPort {
public:
    FcPort(std::shared_ptr<FcAdapter const> adapter, size_t position);

    std::string id() const { return "VRT:" + adapter->nodeWWN + "-" + wwn; }
    FcHbaPort record() const; // in an unknown state if the library has lost it
    ElementStatus status() const;
    ElementStatus lastStatus() const; // that it has told
    bool isSilent() const { return adapter->isSilent(); }

    std::shared_ptr<FcAdapter const> const adapter;
    std::string const wwn; // empty when it couldn't be read

private:
    size_t const _position;
};

// All ports of the server, or those that could be found.
struct FcPorts : std::vector<std::shared_ptr<FcPort const>> {
    bool complete = true;
};

// OK without ports; unknown when that is only because one can't be read.
operationalStatus worstOf(FcPorts const& ports);

} // namespace ZMV
