// The alerts that providers raise. A provider describes an alert by an object of the class Alert. The framework adds
// the texts from the catalogue and the data of the server, and sends the alert to the object manager.
#pragma once

#include "JQAlertIndication.h"

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <variant>
#include <vector>

namespace ZMV {

// The CIM class of an alert.
struct AlertClass {
    char const* name;
    // The number of variables in the longest SNMP trap of this class. The array "IndicationOIDs", a property of the
    // alert, has at least this length. 0 means that alerts of this class don't have this property.
    size_t trapSize;
};

// A placeholder for the value of a trap variable. When the alert is sent, the first IP address of the server replaces
// the placeholder.
struct ServerAddress {};

// A variable of the SNMP trap that belongs to an alert.
struct TrapVariable {
    // The name that management consoles expect. Some names are misspelt and must not be corrected.
    char const* name;
    std::variant<int32_t, std::string, ServerAddress> value;
    // An OID that begins with a dot is relative to the enterprise OID. An empty string means that the variable has no
    // OID.
    std::string oid;
};

// Returns the variables of a trap: the trap number, the flags and the host name, followed by `others`.
std::vector<TrapVariable> makeTrap(int number, int flags, std::vector<TrapVariable> const& others = {});

// Describes an alert. The catalogue contains the other data of the alert, such as its texts and its severity.
struct Alert {
    AlertClass alertClass;
    int event;                               // identifies the event within the alert class
    std::string suffix = {};                 // is appended to the description
    bool hasNumberInSummary = false;         // appends the unique number of the alert to the summary
    bool usesOtherCategory = false;          // adds the property "OtherEventCategory" from the catalogue
    int subCategory = 0;                     // 0: no subcategory
    std::optional<std::string> element = {}; // the path of the CIM instance that the alert is about
    AlertedDevice device = {};
    std::vector<JQAlertIndication::Variable> variables = {}; // further values that explain the alert
    std::vector<TrapVariable> trap = {};                     // empty if there is no SNMP trap for the alert
};

// Returns an alert that only shows that the provider works. If heartbeat alerts are enabled, most providers raise such
// an alert in each pass.
inline Alert makeHeartbeatAlert(AlertClass const& alertClass)
{
    return {.alertClass = alertClass, .event = 100, .hasNumberInSummary = true};
}

// Adds the data from the catalogue to the alerts, and sends them to the object manager in the given order. If an event
// isn't in the catalogue or an alert can't be sent, logs this and continues with the next alert.
void sendAlerts(Logger const& logger, CmpiCpp::CmpiContext const& context, std::vector<Alert> const& alerts);

// A change of a status, for example the status of a fan.
struct Change {
    int previous;
    int current;
    // True if `current` is the first status that has been read. In this case, `previous` is only an assumption. Only
    // fans and power supplies set this member.
    bool isFirst;
};

// A rule that assigns an event to certain changes. The event is reported if matches() returns true.
struct AlertRule {
    int event;
    bool (*matches)(Change const& change);
};

// Returns the events of all rules that match the change, in the order of the rules.
std::vector<int> findEvents(std::span<AlertRule const> rules, Change const& change);

} // namespace ZMV
