#include "FcAdapter.h"

#include "ZMVPhysloc.h"

namespace ZMV {

std::string FcAdapter::location() const
{
    return "PCI " + ZMVPhysloc::physlocToHWLocation(record->getPhysloc());
}

void FcAdapter::refresh(Logger const& logger) const
{
    if (_update.update(record->updateAll() == 0))
        logger.warn("The ports of %s can't be read", nodeWWN.c_str());
}

void FcAdapter::refreshForClient(Logger const& logger) const
{
    if (!_update.needsRetry())
        refresh(logger);
    else if (record->updateAll() == 0)
        _update.update(true);
}

FcPort::FcPort(std::shared_ptr<FcAdapter const> given, size_t position)
    : adapter(std::move(given)),
      wwn(position < adapter->record->ports.size() ? adapter->record->ports[position].portWWNtoString() : ""),
      _position(position)
{
}

FcHbaPort FcPort::record() const
{
    auto const& ports = adapter->record->ports;
    return _position < ports.size() ? ports[_position] : FcHbaPort();
}

ElementStatus FcPort::status() const
{
    return isSilent() ? ElementStatus{operationalStatus::unknown, "Unknown"} : lastStatus();
}

ElementStatus FcPort::lastStatus() const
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
    auto worst = ports.complete ? operationalStatus::ok : operationalStatus::unknown;
    for (auto const& port : ports) {
        auto const told = port->lastStatus().status;
        if (port->isSilent())
            worst = getWorseStatus(worst, operationalStatus::unknown);
        if (told != operationalStatus::unknown)
            worst = getWorseStatus(worst, told);
    }
    return worst;
}

} // namespace ZMV
