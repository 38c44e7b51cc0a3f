#pragma once

#include "CmpiManagedInstance.h"
#include "IndicationDB.h"
#include "JQAlertIndication.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <variant>
#include <vector>

namespace ZMV {

// A variable of the SNMP trap that goes with an alert.
struct TrapVariable {
    char const* name;
    std::variant<int32_t, std::string> value;
    std::string oid; // beginning with a dot: below the enterprise's; empty: it is published without one
};

// Most traps begin with their number, their flags and the host's name.
std::vector<TrapVariable> makeTrap(int number, int flags, std::vector<TrapVariable> const& others = {});

// One alert, as far as the catalogue does not know it.
struct Alert {
    int event;
    std::string device = {};                               // appended to the description
    bool numbered = false;                                 // the summary ends in the alert's own number
    bool otherCategory = false;                            // the catalogue has a name for the event's category
    std::optional<std::string> element = {};               // the path of the object that the alert is about
    std::function<void(JQAlertIndication&)> describe = {}; // the hardware, and whatever else differs from the catalogue
    std::vector<TrapVariable> trap = {};                   // empty: no trap goes with it
};

// A change of what an object follows.
struct Change {
    int before;
    int now;
    bool atStart; // the first value that could be read
};

// An alert that goes out with a change when its condition holds.
struct AlertRule {
    int event;
    bool (*holds)(Change const& change);
};

// The events that a change raises, in the order of their rules.
std::vector<int> eventsOf(std::span<AlertRule const> rules, Change const& change);

// Sends the alerts of one indication class: takes an event's texts from the catalogue, completes them and hands the
// alert to the object manager. An event that this machine's catalogue does not have is not sent; a refused delivery is
// logged.
class AlertSender {
public:
    // trapSize is the number of variables of the class's longest trap; 0: the class has no "IndicationOIDs".
    AlertSender(Publisher const& by, char const* className, size_t trapSize);
    AlertSender(AlertSender const&) = delete;
    AlertSender& operator=(AlertSender const&) = delete;

    void send(CmpiCpp::CmpiContext const& context, Alert const& alert);
    void sendHeartbeat(CmpiCpp::CmpiContext const& context) { send(context, {.event = 100, .numbered = true}); }

protected:
    Logger const _logger;

private:
    void addTrap(CmpiCpp::CmpiInstance& instance, std::vector<TrapVariable> const& trap) const;
    void deliver(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiInstance const& instance) const;

    char const* const _nameSpace;
    char const* const _className;
    size_t const _trapSize;
    IndicationDB const _indicationDB;
};

} // namespace ZMV
