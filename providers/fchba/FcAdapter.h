#pragma once

#include "FcHbaMRA.h"
#include "Properties.h"

#include <memory>
#include <string>
#include <vector>

namespace ZMV {

inline constexpr char fcSystemClass[] = "ZMV_FCHBAComputerSystem";

// One adapter, as all of its instances see it.
class FcAdapter {
public:
    // The number tells the adapters of one card apart.
    FcAdapter(std::unique_ptr<FcHbaAdapter> given, int numberOnCard)
        : record(std::move(given)),
          number(numberOnCard),
          nodeWWN(record->nodeWWNtoString()),
          serialNumber(record->getSerialNumber())
    {
    }

    std::string id() const { return nodeWWN + ":" + std::to_string(number); }
    std::string idWithSerialNumber() const { return nodeWWN + ":" + serialNumber + ":" + std::to_string(number); }
    std::string location() const; // "PCI Slot=4"

    std::unique_ptr<FcHbaAdapter> const record;
    int const number;
    std::string const nodeWWN;
    std::string const serialNumber;
};

// One port, as all of its instances see it. It reads as it was when somebody refreshed its adapter last.
class FcPort {
public:
    FcPort(std::shared_ptr<FcAdapter const> adapter, size_t position);

    std::string id() const { return "VRT:" + adapter->nodeWWN + "-" + wwn; }
    FcHbaPort record() const; // in an unknown state if the library has lost it
    ElementStatus status() const;

    std::shared_ptr<FcAdapter const> const adapter;
    std::string const wwn;

private:
    size_t const _position;
};

using FcPorts = std::vector<std::shared_ptr<FcPort const>>;

operationalStatus worstOf(FcPorts const& ports); // OK without ports

} // namespace ZMV
