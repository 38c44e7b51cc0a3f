#pragma once

#include "Element.h"
#include "IndicationDB.h"
#include "JQAlertIndication.h"
#include "Logger.h"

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
    std::string oid; // below the enterprise's; empty: it is published without one
};

// Most traps begin with their number, their flags and the host's name.
std::vector<TrapVariable> makeTrap(int number, int flags, std::vector<TrapVariable> const& others = {});

// One alert, as far as the catalogue does not know it.
struct Alert {
    int event;
    std::string device = {};                                        // appended to the description
    bool numbered = false;                                          // the summary ends in the alert's own number
    std::optional<std::string> element = {};                        // the path of the object that the alert is about
    std::vector<TrapVariable> trap = {};                            // empty: no trap goes with it
    std::function<void(CmpiCpp::CmpiInstance&)> addProperties = {}; // what goes before the trap's variables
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
    char const* logText;
};

// While alerts are enabled, calls send with the event of each rule that holds, in their order.
void raiseAlerts(std::span<AlertRule const> rules, Change const& change, Pass const& pass, Logger const& logger,
                 std::function<void(int event)> const& send);

// Sends the alerts of one indication class: takes an event's texts from the catalogue, completes them and hands the
// alert to the object manager. An event that this machine's catalogue does not have is not sent; a refused delivery is
// logged.
class AlertSender {
public:
    // How log lines name the catalogue and the alerts of the class.
    struct Subject {
        char const* catalogue;
        char const* alert;
    };

    // trapSize is the number of variables of the class's longest trap.
    AlertSender(Logger const& logger, std::string const& nameSpace, std::string const& className,
                Subject const& subject, size_t trapSize);
    ~AlertSender();
    AlertSender(AlertSender const&) = delete;
    AlertSender& operator=(AlertSender const&) = delete;

    void send(CmpiCpp::CmpiContext const& context, Alert const& alert);
    void sendHeartbeat(CmpiCpp::CmpiContext const& context);

protected:
    Logger _logger;

private:
    void addTrap(CmpiCpp::CmpiInstance& instance, std::vector<TrapVariable> const& trap) const;
    void deliver(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiInstance const& instance);

    std::string _nameSpace;
    std::string _className;
    Subject _subject;
    size_t _trapSize;
    IndicationDB _indicationDB;
};

} // namespace ZMV
