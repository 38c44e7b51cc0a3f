// Adapters and their ports, as all of their instances see them.
#pragma once

#include "EthernetMRA.h"
#include "Properties.h"

#include <ctime>
#include <memory>
#include <optional>
#include <string>

namespace ZMV {

// An adapter as it was found.
struct NetworkAdapter {
    std::string id(char const* className) const; // "VRT:ZMV_Thing:1"
    std::optional<int> kindOfPlace() const;      // as ZMVPhysloc counts them; nothing when the place isn't known

    unsigned int const number; // from 1
    EthernetAdapterDataObject const record;
};

struct NetworkPort {
    std::string id(char const* className) const;
    std::string description() const;      // "Ethernet port 2 on ethernet controller 1"
    std::string product() const;          // "Ethernet Port" when it isn't known
    std::string permanentAddress() const; // "02005E100001"; empty when there is none
    operationalStatus status() const;     // the library's latest

    unsigned int const number; // from 1, across all adapters
    std::shared_ptr<NetworkAdapter const> const adapter;
    EthernetPort record; // as it was refreshed last

    // What the last pass has found, with which the next one compares. Without a status the port has told none yet.
    struct Found {
        std::optional<operationalStatus> status;
        time_t timeOfLastStateChange = 0;
    } found = {getValue(record, &EthernetPort::getPortStatus)};
};

// A hardware address as CIM writes it.
std::string withoutColons(std::string address);

} // namespace ZMV
