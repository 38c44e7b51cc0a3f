/*
 * Asks the host's object manager for Ethernet ports and kernel IP endpoints and converts each
 * instance to a plain struct. Both queries run through forEachInstance(), which turns an exception
 * into a log message. The visitors append straight to the result, so a failure midway returns the
 * entries collected up to then.
 */
#include "HostModel.h"

#include "CmpiMBService.h"
#include "ZMVUtil.h"

#include <atomic>

using namespace CmpiCpp;

namespace ZMV {

namespace {

template <class Visit>
void forEachInstance(char const* className, CmpiContext const& context, Logger const& logger, Visit const& visit)
{
    // Each lambda has its own type, so each caller instantiates its own copy of this function and
    // of the flag.
    static std::atomic<bool> failed = false; // for each class its own; a failure that lasts is told once
    try {
        auto const path = makeCmpiObjectPath(ZMVUtil::broker(), "root/cimv2", className);
        auto instances = CmpiMBService(ZMVUtil::getBroker(), logger).enumInstances(context, path, nullptr);
        while (instances.hasNext())
            visit(instances.getNext().template as<CmpiInstance>());
        failed = false;
    } catch (...) {
        // exchange() sets the flag and returns its old value in one step, so only one of several
        // threads that fail together logs. If calls 1 and 2 fail, 3 succeeds and 4 fails, calls 1
        // and 4 log.
        if (!failed.exchange(true))
            logger.info("catch: %s Upcall failed", className);
    }
}

std::string textOf(CmpiInstance const& instance, char const* property)
{
    auto const value = instance.getProperty(property);
    return value.isNull() ? "" : value.str();
}

} // namespace

std::vector<ethData_st> askHostForPorts(CmpiContext const& context, Logger const& logger)
{
    std::vector<ethData_st> ports;
    forEachInstance("CIM_EthernetPort", context, logger, [&](CmpiInstance const& port) {
        ports.push_back(
            {textOf(port, "ElementName"), port.getProperty("ActiveMaximumTransmissionUnit").as<uint64_t>()});
    });
    return ports;
}

HostAddresses askHostForAddresses(CmpiContext const& context, Logger const& logger)
{
    constexpr uint16_t ipv4 = 4096, ipv6 = 4097;
    HostAddresses addresses;
    forEachInstance("VMware_KernelIPProtocolEndpoint", context, logger, [&](CmpiInstance const& endpoint) {
        auto const name = textOf(endpoint, "Name");
        auto const type = endpoint.getProperty("ProtocolIFType").as<uint16_t>();
        if (type == ipv4)
            addresses.ipv4.push_back({name, textOf(endpoint, "IPv4Address"), textOf(endpoint, "SubnetMask")});
        else if (type == ipv6)
            addresses.ipv6.push_back(
                {name, textOf(endpoint, "IPv6Address"), endpoint.getProperty("PrefixLength").as<uint16_t>()});
    });
    return addresses;
}

} // namespace ZMV
