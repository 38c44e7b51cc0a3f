// What only the host's own CIM model knows of its networks.
#pragma once

#include "CmpiValues.h"
#include "EthernetMRA.h"

namespace ZMV {

struct HostAddresses {
    std::vector<ipv4Alias_st> ipv4;
    std::vector<ipv6Alias_st> ipv6;
};

// Each asks the object manager. What it has told before a failure counts.
std::vector<ethData_st> askHostForPorts(CmpiCpp::CmpiContext const& context, Logger const& logger);
HostAddresses askHostForAddresses(CmpiCpp::CmpiContext const& context, Logger const& logger);

} // namespace ZMV
