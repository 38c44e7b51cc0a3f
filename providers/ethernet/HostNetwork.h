// Reads the network ports and the IP addresses that the operating system of the host publishes through CIM.
#pragma once

#include "CmpiValues.h"
#include "EthernetMRA.h"

#include <optional>
#include <vector>

namespace ZMV {

struct HostAddresses {
    std::vector<ipv4Alias_st> ipv4;
    std::vector<ipv6Alias_st> ipv6;
};

// These functions read the ports and the addresses from the object manager. They return std::nullopt if the query
// fails.
std::optional<std::vector<ethData_st>> queryHostPorts(CmpiCpp::CmpiContext const& context, Logger const& logger);
std::optional<HostAddresses> queryHostAddresses(CmpiCpp::CmpiContext const& context, Logger const& logger);

} // namespace ZMV
