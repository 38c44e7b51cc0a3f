/*
 * Keeps the names, PCI address and port state of an adapter in one place for the instances that
 * describe it. The constructor reads the names once, while updatePorts() and
 * updatePortsForClient() refresh the record, in which an FcPort finds its state by position. Both
 * record their results in _portReadAttempt, which decides whether FcPort::getStatus() reports the
 * last state or "Unknown".
 */
#include "FcAdapter.h"

#include "ZMVPhysloc.h"

namespace ZMV {

namespace {

std::vector<std::string> readPortNames(FcHbaAdapter& adapter)
{
    std::vector<std::string> names;
    for (auto& port : adapter.ports)
        names.push_back(port.portWWNtoString());
    return names;
}

} // namespace

// The other initializers read from record, because adapterRecord has been moved from. This relies
// on record being declared before them in the class.
FcAdapter::FcAdapter(std::shared_ptr<FcHbaAdapter> adapterRecord)
    : record(std::move(adapterRecord)),
      nodeWWN(record->nodeWWNtoString()),
      serialNumber(record->getSerialNumber()),
      portNames(readPortNames(*record))
{
    readMissingPciAddress();
    _portReadAttempt.update(true); // otherwise, isUnresponsive() would return true before the first attempt
}

std::string FcAdapter::getLocationText() const
{
    return "PCI " + ZMVPhysloc::physlocToHWLocation(record->getPhysloc());
}

bool FcAdapter::readMissingPciAddress()
{
    // A known address is kept, so a pass republishes the instances only when an address has just
    // become available.
    if (pciAddress)
        return false;
    pciAddress = getValue(*record, &FcHbaAdapter::getPCIInfo);
    return pciAddress.has_value();
}

void FcAdapter::updatePorts(Logger const& logger) const
{
    if (_portReadAttempt.update(record->updateAll() == 0))
        logger.warn("The ports of %s can't be read", nodeWWN.c_str());
}

void FcAdapter::updatePortsForClient(Logger const& logger) const
{
    // If a pass fails and a query then fails too, only the first failure is recorded. The next
    // failed pass records the second one.
    if (!_portReadAttempt.needsRetry())
        updatePorts(logger);
    else if (record->updateAll() == 0)
        _portReadAttempt.update(true);
}

// The position must be a valid index of both portNames and the ports of the record, because
// neither access is checked. The name is read through the member, since parentAdapter has been
// moved from.
FcPort::FcPort(std::shared_ptr<FcAdapter const> parentAdapter, size_t position)
    : adapter(std::move(parentAdapter)), wwn(adapter->portNames[position]), _position(position)
{
}

ElementStatus FcPort::getStatus() const
{
    return isUnresponsive() ? ElementStatus{operationalStatus::unknown, "Unknown"} : getLastReportedStatus();
}

ElementStatus FcPort::getLastReportedStatus() const
{
    using enum operationalStatus;
    switch (getRecord().getPortState()) {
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

operationalStatus getWorstStatus(FcPorts const& ports)
{
    auto worst = ports.isComplete ? operationalStatus::ok : operationalStatus::unknown;
    for (auto const& port : ports) {
        // getStatus() would hide the last reported state of an unresponsive port, for example an
        // error, so the two facts are evaluated separately.
        auto const reported = port->getLastReportedStatus().status;
        if (port->isUnresponsive())
            worst = getWorseStatus(worst, operationalStatus::unknown);
        // For example, states 2 and 1 in a complete list with responsive adapters give OK, because
        // state 1 maps to "unknown" and is skipped.
        if (reported != operationalStatus::unknown)
            worst = getWorseStatus(worst, reported);
    }
    return worst;
}

} // namespace ZMV
