// The data of Ethernet adapters and their ports. All CIM instances that describe the same adapter share one
// NetworkAdapter object, and all CIM instances that describe the same port share one NetworkPort object.
#pragma once

#include "EthernetMRA.h"
#include "Properties.h"

#include <ctime>
#include <memory>
#include <optional>
#include <string>

namespace ZMV {

struct NetworkAdapter {
    // Returns an ID like "VRT:ZMV_EthernetPortController:1".
    std::string makeId(char const* className) const;
    // Returns where the adapter is installed, as a value of ZMVPhysloc::Kind. Returns std::nullopt if the location is
    // unknown.
    std::optional<int> getLocationKind() const;

    unsigned int const number; // The adapters of the server are numbered from 1.
    EthernetAdapterDataObject const record;
};

struct NetworkPort {
    std::string makeId(char const* className) const;
    std::string getDescription() const;      // "Ethernet port 2 on ethernet controller 1"
    std::string getProductName() const;      // "Ethernet Port" if the product is unknown
    std::string getPermanentAddress() const; // a MAC address like "02005E100001", or empty if it's unknown
    operationalStatus getStatus() const;     // the status that was last read, or "unknown" if the port doesn't respond

    unsigned int const number; // The ports of all adapters are numbered together, from 1.
    std::shared_ptr<NetworkAdapter const> const adapter;
    EthernetPort record;

    // What the last pass has found. The next pass compares the new status of the port with `status`. Before the first
    // pass, `status` is the status that the port had when it was published.
    struct PassResult {
        std::optional<operationalStatus> status; // std::nullopt if the status has never been read
        time_t timeOfLastStateChange = 0;        // 0 if the status has not changed yet
    } lastPass = {getValue(record, &EthernetPort::getPortStatus)};
};

// Converts a MAC address such as "02:00:5E:10:00:01" to the format of CIM, "02005E100001".
std::string removeColons(std::string address);

} // namespace ZMV
