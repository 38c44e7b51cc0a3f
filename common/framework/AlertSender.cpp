/*
 * Sends the alerts of one CIM class, using a logger, a namespace and a catalogue that are set up
 * once in the constructor. send() looks up the event, fills an indication from the record and the
 * alert, converts it to an instance, adds the trap variables and passes it to deliver().
 * makeTrap() and eventsOf() are helpers that prepare the input for this.
 */
#include "AlertSender.h"

#include "CmpiMBService.h"
#include "Properties.h"
#include "ZMVSettings.h"
#include "loggerFor.h"

using namespace CmpiCpp;

namespace ZMV {

std::vector<TrapVariable> makeTrap(int number, int flags, std::vector<TrapVariable> const& others)
{
    // The first three positions are fixed and `others` follows, because addTrap() assigns OIDs by
    // position.
    std::vector<TrapVariable> trap = {{"TrapID", number, ".0." + std::to_string(number)},
                                      {"tlvHoTrapFlags", flags, ""},
                                      {"sysName", ZMVUtil::getHostName(), ""}};
    trap.insert(trap.end(), others.begin(), others.end());
    return trap;
}

std::vector<int> eventsOf(std::span<AlertRule const> rules, Change const& change)
{
    // Keeps the order of the rules and doesn't remove duplicates. The result is empty if no rule
    // holds.
    std::vector<int> events;
    for (auto const& rule : rules) {
        if (rule.holds(change))
            events.push_back(rule.event);
    }
    return events;
}

// _indicationDB is constructed from _logger, so the class must declare _logger first: members are
// initialized in the order of their declaration.
AlertSender::AlertSender(Publisher const& by, char const* className, size_t trapSize)
    : _logger(loggerFor(by.logger, className)),
      _nameSpace(by.nameSpace),
      _className(className),
      _trapSize(trapSize),
      _indicationDB(_logger, className)
{
}

void AlertSender::send(CmpiContext const& context, Alert const& alert)
{
    IndDBRec record;
    // An event without a record is skipped before an indication is created.
    if (_indicationDB.getRecord(alert.event, record) != 0) {
        _logger.info("No DB record for EventID: %d", alert.event);
        return;
    }
    JQAlertIndication indication(_logger, _className, _nameSpace, record.perceivedSeverity());
    if (alert.element) {
        indication.setAlertingManagedElement(*alert.element);
        indication.setAlertingElementFormat(2);
    }
    auto const number = std::to_string(static_cast<unsigned int>(indication.getId()));
    indication.setDescription(record.description() + alert.device);
    indication.setEventID(record.eventIdText());
    indication.setAlertType(record.alertType());
    indication.setProviderName(record.providerName());
    indication.setRecommendedActions(record.recommendedActions());
    indication.setSystemCreationClassName(computerSystemClass);
    indication.setSummary(alert.numbered ? record.summary() + number : record.summary());
    indication.setEventCategory(static_cast<int>(record.eventCategory()));
    if (alert.otherCategory)
        indication.setOtherEventCategory(record.otherEventCategory());
    indication.setProbableCause(record.probableCause());
    indication.setProbableCauseDescription(record.probableCauseDescription());
    // Runs after the values from the catalogue are set and before getInstance(), so the callback
    // can still add to the indication.
    if (alert.describe)
        alert.describe(indication);
    indication.setNetworkIPAddress(context);

    auto instance = indication.getInstance();
    addTrap(instance, alert.trap);
    _logger.info("Sending indication %d", alert.event);
    deliver(context, instance);
}

// "IndicationOIDs" tells the OID of each variable at the variable's position. "-1" stands for none; without a trap only
// the first position says so.
void AlertSender::addTrap(CmpiInstance& instance, std::vector<TrapVariable> const& trap) const
{
    for (auto const& variable : trap)
        std::visit([&](auto const& value) { instance.addProperty(variable.name, value); }, variable.value);
    if (_trapSize == 0)
        return;
    auto oids = makeCmpiArray(ZMVUtil::broker(), static_cast<int>(_trapSize), CMPI_string);
    // With _trapSize 4 and 3 variables, the last element is "-1". A trap must not have more than
    // _trapSize variables, because the loop ends there.
    auto const end = trap.empty() ? 1 : _trapSize;
    for (unsigned int i = 0; i < end; ++i) {
        auto const oid = i < trap.size() ? trap[i].oid : "-1";
        oids.setElementAt(i, oid.starts_with('.') ? settings::enterpriseOid + oid : oid);
    }
    instance.addProperty("IndicationOIDs", oids);
}

void AlertSender::deliver(CmpiContext const& context, CmpiInstance const& instance) const
{
    // A CmpiStatus is only logged, so the caller of send() doesn't learn of a failed delivery.
    // Other exceptions pass through.
    try {
        CmpiMBService(ZMVUtil::getBroker(), _logger).deliverIndication(context, _nameSpace, instance);
    } catch (CmpiStatus const& status) {
        _logger.error("indication send failure: %s", status.str().c_str());
    }
}

} // namespace ZMV
