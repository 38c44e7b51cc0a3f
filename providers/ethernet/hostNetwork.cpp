/*
 * Asks the object manager for the host's Ethernet ports and IP addresses, and copies them into
 * plain structures. Both queries run through forEachInstance, which hands each CIM instance to a
 * callback that appends to a local list. The list is returned only if the enumeration reached its
 * end.
 */
#include "HostModel.h"

#include "CmpiMBService.h"
#include "ZMVUtil.h"

#include <utility>

using namespace CmpiCpp;

namespace ZMV {

namespace {

// False when the object manager fails. An instance without what it should tell hides no other.
template <class Visit>
bool forEachInstance(char const* className, CmpiContext const& context, Logger const& logger, Visit const& visit)
{
    try {
        auto const path = makeCmpiObjectPath(ZMVUtil::broker(), "root/cimv2", className);
        auto instances = CmpiMBService(ZMVUtil::getBroker(), logger).enumInstances(context, path, nullptr);
        while (instances.hasNext()) {
            auto const instance = instances.getNext().template as<CmpiInstance>();
            // This inner block keeps a CmpiStatus from ending the loop, so only the current
            // instance is skipped. Other exceptions go to the outer block and end the enumeration.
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

std::string textOf(CmpiInstance const& instance, char const* property)
{
    auto const value = instance.getProperty(property);
    return value.isNull() ? "" : value.str();
}

} // namespace

std::optional<std::vector<ethData_st>> askHostForPorts(CmpiContext const& context, Logger const& logger)
{
    std::vector<ethData_st> ports;
    bool const told = forEachInstance("CIM_EthernetPort", context, logger, [&](CmpiInstance const& port) {
        // Both values are read before the element is added, so a failed read leaves no half-filled
        // port.
        ports.push_back(
            {textOf(port, "ElementName"), port.getProperty("ActiveMaximumTransmissionUnit").as<uint64_t>()});
    });
    // An empty list means that the host reported no usable ports; std::nullopt means that the
    // request failed. Ports collected before a failure are dropped.
    return told ? std::optional(std::move(ports)) : std::nullopt;
}

std::optional<HostAddresses> askHostForAddresses(CmpiContext const& context, Logger const& logger)
{
    constexpr uint16_t ipv4 = 4096, ipv6 = 4097;
    HostAddresses addresses;
    auto const add = [&](CmpiInstance const& endpoint) {
        auto const name = textOf(endpoint, "Name");
        auto const type = endpoint.getProperty("ProtocolIFType").as<uint16_t>();
        // Endpoints of another type, such as 4098, are ignored.
        if (type == ipv4)
            addresses.ipv4.push_back({name, textOf(endpoint, "IPv4Address"), textOf(endpoint, "SubnetMask")});
        else if (type == ipv6)
            addresses.ipv6.push_back(
                {name, textOf(endpoint, "IPv6Address"), endpoint.getProperty("PrefixLength").as<uint16_t>()});
    };
    bool const told = forEachInstance("VMware_KernelIPProtocolEndpoint", context, logger, add);
    return told ? std::optional(std::move(addresses)) : std::nullopt;
}

} // namespace ZMV
