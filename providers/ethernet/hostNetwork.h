// What only the host's own CIM model knows of its networks.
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

// Each asks the object manager; nothing when that fails.
std::optional<std::vector<ethData_st>> askHostForPorts(CmpiCpp::CmpiContext const& context, Logger const& logger);
std::optional<HostAddresses> askHostForAddresses(CmpiCpp::CmpiContext const& context, Logger const& logger);

} // namespace ZMV
