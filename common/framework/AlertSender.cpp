#include "AlertSender.h"

#include "CmpiMBService.h"
#include "ZMVSettings.h"
#include "ZMVUtil.h"

using namespace CmpiCpp;

namespace ZMV {

namespace {

Logger begin(Logger logger, std::string const& className, char const* catalogue)
{
    logger.info("Creating %sIndication object", catalogue);
    logger.appendLogSource(":");
    logger.appendLogSource(className);
    logger.info("cxtor");
    logger.info("Creating %s Indication DB", catalogue);
    return logger;
}

} // namespace

std::vector<TrapVariable> makeTrap(int number, int flags, std::vector<TrapVariable> const& others)
{
    std::vector<TrapVariable> trap = {{"TrapID", number, ".0." + std::to_string(number)},
                                      {"tlvHoTrapFlags", flags, ""},
                                      {"sysName", ZMVUtil::getHostName(), ""}};
    trap.insert(trap.end(), others.begin(), others.end());
    return trap;
}

void raiseAlerts(std::span<AlertRule const> rules, Change const& change, Pass const& pass, Logger const& logger,
                 std::function<void(int event)> const& send)
{
    if (!pass.indicationsEnabled)
        return;
    for (auto const& rule : rules) {
        if (!rule.holds(change))
            continue;
        logger.info("%s", rule.logText);
        send(rule.event);
    }
}

AlertSender::AlertSender(Logger const& logger, std::string const& nameSpace, std::string const& className,
                         Subject const& subject, size_t trapSize)
    : _logger(begin(logger, className, subject.catalogue)),
      _nameSpace(nameSpace),
      _className(className),
      _subject(subject),
      _trapSize(trapSize),
      _indicationDB(_logger, className)
{
    logger.info("Done creating %sIndication object", subject.catalogue);
}

AlertSender::~AlertSender()
{
    _logger.info("dxtor");
}

void AlertSender::send(CmpiContext const& context, Alert const& alert)
{
    IndDBRec record;
    if (_indicationDB.getRecord(alert.event, record) != 0) {
        _logger.info("No DB record for EventID: %d", alert.event);
        return;
    }
    _logger.info("Send %s indication: %d", _subject.alert, alert.event);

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
    indication.setProbableCause(record.probableCause());
    indication.setProbableCauseDescription(record.probableCauseDescription());
    indication.setNetworkIPAddress(context);

    auto instance = indication.getInstance();
    if (alert.addProperties)
        alert.addProperties(instance);
    addTrap(instance, alert.trap);
    _logger.info("Sending indication %d", alert.event);
    deliver(context, instance);
}

void AlertSender::sendHeartbeat(CmpiContext const& context)
{
    send(context, {.event = 100, .numbered = true});
}

// "IndicationOIDs" tells the OID of each variable at the variable's position. "-1" stands for none; without a trap only
// the first position says so.
void AlertSender::addTrap(CmpiInstance& instance, std::vector<TrapVariable> const& trap) const
{
    auto oids = makeCmpiArray(ZMVUtil::broker(), static_cast<int>(_trapSize), CMPI_string);
    for (unsigned int i = 0; i < trap.size(); ++i) {
        auto const& [name, value, oid] = trap[i];
        std::visit([&, property = name](auto const& exact) { instance.addProperty(property, exact); }, value);
        oids.setElementAt(i, oid.empty() ? "" : settings::enterpriseOid + oid);
    }
    auto const end = trap.empty() ? 1 : _trapSize;
    for (auto i = trap.size(); i < end; ++i)
        oids.setElementAt(static_cast<unsigned int>(i), "-1");
    instance.addProperty("IndicationOIDs", oids);
}

void AlertSender::deliver(CmpiContext const& context, CmpiInstance const& instance)
{
    try {
        CmpiMBService(ZMVUtil::getBroker(), _logger).deliverIndication(context, _nameSpace, instance);
    } catch (CmpiStatus const& status) {
        _logger.error("indication send failure: %s", status.str().c_str());
    }
}

} // namespace ZMV
