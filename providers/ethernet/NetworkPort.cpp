/*
 * Derives IDs, texts and status from the records that adapters and ports hold. Each getter goes
 * through getValue() and supplies its own result for a missing value, so callers needn't check
 * whether the hardware has reported it.
 */
#include "NetworkPort.h"

#include "ZMVPhysloc.h"

namespace ZMV {

std::string NetworkAdapter::makeId(char const* className) const
{
    return makeNumberedId(className, number);
}

std::optional<int> NetworkAdapter::getLocationKind() const
{
    auto const location = getValue(record, &EthernetAdapterDataObject::getPhysLoc);
    return location ? std::optional(ZMVPhysloc::getKind(*location)) : std::nullopt;
}

std::string NetworkPort::makeId(char const* className) const
{
    return makeNumberedId(className, number);
}

std::string NetworkPort::getDescription() const
{
    // The port's number on its adapter is optional. With number 2 on adapter 1 the text is
    // "Ethernet port 2 on ethernet controller 1", without it "Ethernet port on ethernet controller
    // 1".
    auto const numberOnAdapter = getValue(record, &EthernetPort::getPortNumber);
    return "Ethernet port " + (numberOnAdapter ? std::to_string(*numberOnAdapter) + " " : "") +
           "on ethernet controller " + std::to_string(adapter->number);
}

std::string NetworkPort::getProductName() const
{
    return getValue(record, &EthernetPort::getPortPciProductStr).value_or("Ethernet Port");
}

std::string NetworkPort::getPermanentAddress() const
{
    return removeColons(getValue(record, &EthernetPort::getPermanentAddress).value_or(""));
}

operationalStatus NetworkPort::getStatus() const
{
    return getValue(record, &EthernetPort::getPortStatus).value_or(operationalStatus::unknown);
}

std::string removeColons(std::string address)
{
    std::erase(address, ':');
    return address;
}

} // namespace ZMV
