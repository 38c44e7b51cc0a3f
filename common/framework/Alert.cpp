/*
 * Turns the alerts of a provider into CIM indications and delivers them one by one. For each
 * alert, sendAlerts() looks up the event in the catalogue of its alert class, makeIndication()
 * merges the record with the alert and the server data, and addTrapProperties() adds the SNMP
 * variables to the finished instance. Catalogues and server data are read on first use and shared
 * by the alerts of one call. Only the last known network addresses outlive a call, and a mutex
 * guards them.
 */
#include "Alert.h"

#include "CmpiMBService.h"
#include "IndicationDB.h"
#include "Properties.h"
#include "ZMVSettings.h"
#include "makeClassLogger.h"

#include <algorithm>
#include <exception>
#include <map>
#include <mutex>

using namespace CmpiCpp;

namespace ZMV {

namespace {

// The data about the server that all alerts contain.
struct ServerData {
    // The first address replaces the ServerAddress placeholders in traps.
    std::vector<std::string> addresses;
    std::shared_ptr<AlertingServer const> server;
};

// Returns the last known addresses if they can't be read now.
std::vector<std::string> readAddresses(CmpiContext const& context, Logger const& logger)
{
    static std::mutex mutex;
    static std::vector<std::string> lastAddresses; // shared by all providers in this process
    // The query runs before the lock is taken, so a slow query doesn't block other threads. The
    // lock also covers the copy that is returned. Until a query has succeeded, the result is an
    // empty list.
    auto addresses = queryNetworkAddresses(context, logger);
    std::lock_guard const lock(mutex);
    if (addresses)
        lastAddresses = std::move(*addresses);
    return lastAddresses;
}

JQAlertIndication makeIndication(Logger const& logger, Alert const& alert, IndDBRec const& record,
                                 ServerData const& serverData)
{
    JQAlertIndication indication(logger, alert.alertClass.name, rootNameSpace, record.perceivedSeverity());
    // The format describes the element, so it is set only together with it.
    if (alert.element) {
        indication.setAlertingManagedElement(*alert.element);
        indication.setAlertingElementFormat(2);
    }
    auto const number = std::to_string(static_cast<unsigned int>(indication.getId()));
    indication.setDescription(record.description() + alert.suffix);
    indication.setEventID(record.eventIdText());
    indication.setAlertType(record.alertType());
    indication.setProviderName(record.providerName());
    indication.setRecommendedActions(record.recommendedActions());
    indication.setSystemCreationClassName(computerSystemClass);
    // Nothing is inserted between the text and the number, so any separator must be part of the
    // summary in the catalogue.
    indication.setSummary(alert.hasNumberInSummary ? record.summary() + number : record.summary());
    indication.setEventCategory(static_cast<int>(record.eventCategory()));
    if (alert.usesOtherCategory)
        indication.setOtherEventCategory(record.otherEventCategory());
    indication.setEventSubCategory(alert.subCategory);
    indication.setProbableCause(record.probableCause());
    indication.setProbableCauseDescription(record.probableCauseDescription());
    indication.setVariables(alert.variables);
    indication.setNetworkAddresses(serverData.addresses);
    indication.setServer(serverData.server);
    indication.setDevice(alert.device);
    return indication;
}

CmpiValue getTrapValue(TrapVariable const& variable, std::string const& serverAddress)
{
    if (auto const* const number = std::get_if<int32_t>(&variable.value))
        return *number;
    auto const* const text = std::get_if<std::string>(&variable.value);
    // A value that is neither a number nor a text is a ServerAddress. Any type added to the
    // variant would also end up here and be replaced by the address.
    return text ? *text : serverAddress;
}

// Adds a property for each variable of the trap. If trapSize is not 0, also adds the array "IndicationOIDs" with the
// OIDs of the variables. If the trap has fewer variables than the array has elements, the remaining elements are "-1".
// But if the alert has no trap, only the first element is "-1", and all others are null.
void addTrapProperties(CmpiInstance& instance, Alert const& alert, std::string const& serverAddress)
{
    auto const& trap = alert.trap;
    for (auto const& variable : trap)
        instance.addProperty(variable.name, getTrapValue(variable, serverAddress));
    if (alert.alertClass.trapSize == 0)
        return;
    // A trap that is longer than trapSize enlarges the array, so no OID is lost. With trapSize 5
    // and 3 variables, the array has 5 elements and the last two are "-1".
    auto const size = std::max(alert.alertClass.trapSize, trap.size());
    auto oids = makeCmpiArray(ZMVUtil::broker(), static_cast<int>(size), CMPI_string);
    auto const end = trap.empty() ? 1 : size;
    for (unsigned int i = 0; i < end; ++i) {
        auto const oid = i < trap.size() ? trap[i].oid : "-1";
        // ".0.7" is appended to the enterprise OID. "-1", an empty string and a complete OID don't
        // begin with a dot and stay as they are.
        oids.setElementAt(i, oid.starts_with('.') ? settings::enterpriseOid + oid : oid);
    }
    instance.addProperty("IndicationOIDs", oids);
}

void sendAlert(Logger const& logger, CmpiContext const& context, Alert const& alert, IndDBRec const& record,
               ServerData const& serverData)
{
    // The trap variables aren't members of the indication class, so they can be added only after
    // getInstance(). Exceptions are left to sendAlerts().
    auto instance = makeIndication(logger, alert, record, serverData).getInstance();
    addTrapProperties(instance, alert, serverData.addresses.empty() ? "" : serverData.addresses.front());
    logger.info("Sending indication %d", alert.event);
    CmpiMBService(ZMVUtil::broker(), logger).deliverIndication(context, rootNameSpace, instance);
}

} // namespace

std::vector<TrapVariable> makeTrap(int number, int flags, std::vector<TrapVariable> const& others)
{
    // The order matters, because "IndicationOIDs" refers to variables by position: `others` begins
    // at position 3. Trap number 7 gets the OID ".0.7".
    std::vector<TrapVariable> trap = {{"TrapID", number, ".0." + std::to_string(number)},
                                      {"tlvHoTrapFlags", flags, ""},
                                      {"sysName", ZMVUtil::getHostName(), ""}};
    trap.insert(trap.end(), others.begin(), others.end());
    return trap;
}

void sendAlerts(Logger const& logger, CmpiContext const& context, std::vector<Alert> const& alerts)
{
    std::optional<ServerData> serverData;           // is read when the first alert is sent
    std::map<std::string, IndicationDB> catalogues; // by alert class
    for (auto const& alert : alerts) {
        auto const alertLogger = makeClassLogger(logger, alert.alertClass.name);
        // The block is inside the loop so that a failure affects only one alert.
        try {
            // Creates the catalogue only for the first alert of a class. Later alerts of this
            // class use the same object.
            auto const& catalogue =
                catalogues.try_emplace(alert.alertClass.name, alertLogger, alert.alertClass.name).first->second;
            IndDBRec record;
            if (catalogue.getRecord(alert.event, record) != 0) {
                alertLogger.info("No DB record for EventID: %d", alert.event);
                continue;
            }
            // If reading fails with an exception, serverData stays empty and the next alert tries
            // again.
            if (!serverData)
                serverData = {readAddresses(context, logger), readAlertingServer(logger)};
            sendAlert(alertLogger, context, alert, record, *serverData);
        } catch (CmpiStatus const& status) {
            alertLogger.error("indication send failure: %s", status.str().c_str());
        } catch (std::exception const& exception) {
            alertLogger.error("indication send failure: %s", exception.what());
        }
    }
}

std::vector<int> findEvents(std::span<AlertRule const> rules, Change const& change)
{
    // Rules are independent, so one change can yield several events, or none. An event occurs
    // twice if two matching rules name it.
    std::vector<int> events;
    for (auto const& rule : rules) {
        if (rule.matches(change))
            events.push_back(rule.event);
    }
    return events;
}

} // namespace ZMV
