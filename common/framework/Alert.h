// Alerts as plain values: a pass finds them, the framework completes and sends them.
#pragma once

#include "JQAlertIndication.h"

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <variant>
#include <vector>

namespace ZMV {

// An indication class, and the number of variables of its longest trap; 0: it has no "IndicationOIDs".
struct AlertClass {
    char const* name;
    size_t trapSize;
};

// Stands for the first of the server's addresses at the time of sending.
struct ServerAddress {};

// A variable of the SNMP trap that goes with an alert.
struct TrapVariable {
    char const* name; // as management consoles know it, misspelt or not
    std::variant<int32_t, std::string, ServerAddress> value;
    std::string oid; // beginning with a dot: below the enterprise's; empty: it is published without one
};

// Most traps begin with their number, their flags and the host's name.
std::vector<TrapVariable> makeTrap(int number, int flags, std::vector<TrapVariable> const& others = {});

// The hardware that an alert is about; what stays empty is left out.
struct AlertedDevice {
    std::string logicalLocation = {};
    std::string physicalLocation = {};
    std::string controllerLocation = {};
    std::string firmwareVersion = {};
    std::string manufacturer = {};
    std::string serialNumber = {};
    std::string model = {};
    std::vector<uint16_t> status = {};
    std::vector<uint16_t> previousStatus = {};
};

// An alert, as far as the catalogue does not know it.
struct Alert {
    AlertClass alertClass;
    int event;
    std::string suffix = {};                 // appended to the description
    bool hasNumberInSummary = false;         // the summary ends in the alert's own number
    bool usesOtherCategory = false;          // the catalogue has a name for the event's category
    int subCategory = 0;                     // 0: none
    std::optional<std::string> element = {}; // the path of the object that the alert is about
    AlertedDevice device = {};
    std::vector<JQAlertIndication::Variable> variables = {}; // that explain it
    std::vector<TrapVariable> trap = {};                     // empty: no trap goes with it
};

// What providers send with each pass when root wants to see that they work.
inline Alert makeHeartbeatAlert(AlertClass const& alertClass)
{
    return {.alertClass = alertClass, .event = 100, .hasNumberInSummary = true};
}

// Completes alerts by the texts of the catalogue and hands them to the object manager, in their order. An event that
// this machine's catalogue does not have is not sent; one that can't be sent is logged and stops no other.
void sendAlerts(Logger const& logger, CmpiCpp::CmpiContext const& context, std::vector<Alert> const& alerts);

// A change of what an object follows.
struct Change {
    int previous;
    int current;
    bool isFirst; // the first value that could be read
};

// An alert that goes out with a change when its condition holds.
struct AlertRule {
    int event;
    bool (*matches)(Change const& change);
};

// The events that a change raises, in the order of their rules.
std::vector<int> findEvents(std::span<AlertRule const> rules, Change const& change);

} // namespace ZMV
