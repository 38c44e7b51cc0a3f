#include "NetworkPort.h"

#include "ZMVPhysloc.h"

namespace ZMV {

std::string NetworkAdapter::id(char const* className) const
{
    return makeNumberedId(className, number);
}

std::optional<int> NetworkAdapter::kindOfPlace() const
{
    auto const location = getValue(record, &EthernetAdapterDataObject::getPhysLoc);
    return location ? std::optional(ZMVPhysloc::getKind(*location)) : std::nullopt;
}

std::string NetworkPort::id(char const* className) const
{
    return makeNumberedId(className, number);
}

std::string NetworkPort::description() const
{
    auto const numberOnAdapter = getValue(record, &EthernetPort::getPortNumber);
    return "Ethernet port " + (numberOnAdapter ? std::to_string(*numberOnAdapter) + " " : "") +
           "on ethernet controller " + std::to_string(adapter->number);
}

std::string NetworkPort::product() const
{
    return getValue(record, &EthernetPort::getPortPciProductStr).value_or("Ethernet Port");
}

std::string NetworkPort::permanentAddress() const
{
    return withoutColons(getValue(record, &EthernetPort::getPermanentAddress).value_or(""));
}

operationalStatus NetworkPort::status() const
{
    return getValue(record, &EthernetPort::getPortStatus).value_or(operationalStatus::unknown);
}

std::string withoutColons(std::string address)
{
    std::erase(address, ':');
    return address;
}

} // namespace ZMV
