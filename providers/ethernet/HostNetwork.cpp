/*
 * Queries the object manager for Ethernet ports and kernel IP endpoints, and distinguishes a
 * failed query from one that finds nothing. A broken instance costs only that instance, while a
 * failed enumeration discards the whole result. The caller can then keep what it knew before
 * instead of taking a partial list for the complete one.
 */
#include "HostNetwork.h"

#include "CmpiMBService.h"
#include "ZMVUtil.h"

#include <utility>

using namespace CmpiCpp;

namespace ZMV {

namespace {

// Calls `visit` for each instance of the class. Skips an instance if `visit` throws CmpiStatus, for example because a
// property is missing. Returns false if the object manager can't deliver the instances.
template <class Visit>
bool forEachInstance(char const* className, CmpiContext const& context, Logger const& logger, Visit const& visit)
{
    try {
        auto const path = makeCmpiObjectPath(ZMVUtil::broker(), "root/cimv2", className);
        auto instances = CmpiMBService(ZMVUtil::broker(), logger).enumInstances(context, path, nullptr);
        while (instances.hasNext()) {
            auto const instance = instances.getNext().template as<CmpiInstance>();
            // The inner try keeps the loop going after a CmpiStatus from one instance. Other
            // exceptions reach the outer handler and end the query.
            try {
                visit(instance);
            } catch (CmpiStatus const&) {
            }
        }
        return true;
    } catch (...) {
        return false;
    }
}

std::string getPropertyText(CmpiInstance const& instance, char const* property)
{
    auto const value = instance.getProperty(property);
    return value.isNull() ? "" : value.str();
}

// The CIM schema defines the property as uint8, but some hosts publish it as uint16.
uint16_t readPrefixLength(CmpiInstance const& endpoint)
{
    auto const length = endpoint.getProperty("PrefixLength");
    // The value is read with the type that it carries. Widening uint8 to uint16 loses nothing, so
    // a prefix length of 64 stays 64 either way.
    return length.getType() == CMPI_uint16 ? length.as<uint16_t>() : length.as<uint8_t>();
}

} // namespace

std::optional<std::vector<ethData_st>> queryHostPorts(CmpiContext const& context, Logger const& logger)
{
    std::vector<ethData_st> ports;
    bool const hasSucceeded = forEachInstance("CIM_EthernetPort", context, logger, [&](CmpiInstance const& port) {
        // The whole entry is built before push_back() runs, so a property that throws leaves no
        // half-filled port in the list.
        ports.push_back(
            {getPropertyText(port, "ElementName"), port.getProperty("ActiveMaximumTransmissionUnit").as<uint64_t>()});
    });
    // An empty vector is a valid answer: the query worked and the host has no such ports.
    return hasSucceeded ? std::optional(std::move(ports)) : std::nullopt;
}

std::optional<HostAddresses> queryHostAddresses(CmpiContext const& context, Logger const& logger)
{
    constexpr uint16_t ipv4 = 4096, ipv6 = 4097;
    HostAddresses addresses;
    auto const add = [&](CmpiInstance const& endpoint) {
        auto const name = getPropertyText(endpoint, "Name");
        auto const type = endpoint.getProperty("ProtocolIFType").as<uint16_t>();
        // Endpoints of other types are ignored.
        if (type == ipv4)
            addresses.ipv4.push_back(
                {name, getPropertyText(endpoint, "IPv4Address"), getPropertyText(endpoint, "SubnetMask")});
        else if (type == ipv6)
            addresses.ipv6.push_back({name, getPropertyText(endpoint, "IPv6Address"), readPrefixLength(endpoint)});
    };
    bool const hasSucceeded = forEachInstance("VMware_KernelIPProtocolEndpoint", context, logger, add);
    return hasSucceeded ? std::optional(std::move(addresses)) : std::nullopt;
}

} // namespace ZMV
