/*
 * Describes a port as a LAN endpoint with a label, a MAC address and a status. The status depends
 * on earlier calls: updatePublishedStatus() compares the port with the status kept in this
 * instance.
 */
#include "ZMV_EthernetLANEndpoint.h"

#include <utility>

namespace ZMV {

using Port = EthernetPort;

std::string ZMV_EthernetLANEndpoint::makeLabel() const
{
    auto const product = getValue(_port->record, &Port::getPortPciProductStr);
    auto const number = getValue(_port->record, &Port::getPortNumber);
    return "LAN Endpoint(" + std::to_string(_number) + ") for:" + (product ? " " + *product : "") +
           (number ? " port " + std::to_string(*number) : "unknown ethernet port");
}

operationalStatus ZMV_EthernetLANEndpoint::updatePublishedStatus() const
{
    auto const status = _port->getStatus();
    // The first call leaves _lastStatus as the constructor set it. If the port was "ok" then and
    // is "degraded" now, this call returns "degraded" and the next one "error".
    if (std::exchange(_firstReport, false) || status == _lastStatus)
        return status;
    // Because "error" is stored, a port that stays "degraded" differs again on the next call and
    // is still published as "error".
    _lastStatus = status == operationalStatus::degraded ? operationalStatus::error : status;
    return _lastStatus;
}

void ZMV_EthernetLANEndpoint::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    constexpr uint16_t unknown = 0, ethernet = 6;
    auto const status = updatePublishedStatus();
    // A link type that can't be read doesn't equal ethernet, so ProtocolIFType becomes 0.
    bool const isEthernet = getValue(_port->record, &Port::getPortLinkType) == EthPortLinkEnum::ethernet;
    addSameValue(instance, {"Caption", "ElementName"}, makeLabel());
    instance.addProperty(
        "Description",
        getValue(_port->record, &Port::getOsDeviceName).value_or("LAN Endpoint " + std::to_string(_number)));
    instance.addProperty("MACAddress", _port->getPermanentAddress());
    instance.addProperty("ProtocolIFType", isEthernet ? ethernet : unknown);
    addHealthAndOperationalStatus(instance, {status, opstatusToString(status)});
}

} // namespace ZMV
