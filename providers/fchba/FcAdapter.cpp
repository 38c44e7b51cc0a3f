#include "FcAdapter.h"

#include "ZMVPhysloc.h"

namespace ZMV {

std::string FcAdapter::location() const
{
    return "PCI " + ZMVPhysloc::physlocToHWLocation(record->getPhysloc());
}

FcPort::FcPort(std::shared_ptr<FcAdapter const> given, size_t position)
    : adapter(std::move(given)), wwn(adapter->record->ports.at(position).portWWNtoString()), _position(position)
{
}

FcHbaPort FcPort::record() const
{
    auto const& ports = adapter->record->ports;
    return _position < ports.size() ? ports[_position] : FcHbaPort();
}

ElementStatus FcPort::status() const
{
    using enum operationalStatus;
    switch (record().getPortState()) {
    case 2: return {ok, "OK Online"};
    case 3: return {stopped, "Stopped Offline"};
    case 4: return {stopped, "Stopped Bypassed"};
    case 5:
    case 8: return {stopped, "Stopped Diagnostics"};
    case 6: return {stopped, "Stopped Link Down"};
    case 7: return {error, "Error"};
    default: return {unknown, "Unknown"};
    }
}

operationalStatus worstOf(FcPorts const& ports)
{
    auto worst = operationalStatus::ok;
    for (auto const& port : ports)
        worst = updateWorst(worst, port->status().status);
    return worst;
}

} // namespace ZMV
