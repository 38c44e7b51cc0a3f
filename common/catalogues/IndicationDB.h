// The catalogue of all events for which the providers send alerts. It contains the texts and severities of the alerts.
#pragma once

#include "Logger.h"

#include <cstdint>
#include <string>
#include <vector>

namespace ZMV {

// The catalogue's record of an event. Most functions return the value of the alert property with the same name.
class IndDBRec {
public:
    // All strings must be literals, because they are not copied.
    struct Fields {
        char const* indicationClass = "NONE"; // the CIM class of the alert
        int32_t eventId = 0;                  // identifies the event within its indication class
        char const* providerName = "";        // the source of the alert, for example "JQ Cooling"
        char const* eventIdText = "";         // identifies the kind of event, together with providerName
        int32_t perceivedSeverity = 0;
        uint32_t eventCategory = 0;
        uint16_t probableCause = 0;
        char const* description = "";
        char const* summary = "";
        char const* probableCauseDescription = "";
        char const* recommendedActions = "";
        uint16_t alertType = 5;
        // Alerts don't contain this number. Their property "EventSubCategory" has the value of Alert::subCategory.
        uint32_t eventSubCategory = 0;
        char const* otherEventCategory = "";
    };

    IndDBRec() : IndDBRec(Fields()) {}
    explicit IndDBRec(Fields const& fields) : _fields(fields) {}

    std::string indicationClass() const { return _fields.indicationClass; }
    int32_t eventId() const { return _fields.eventId; }
    std::string providerName() const { return _fields.providerName; }
    std::string eventIdText() const { return _fields.eventIdText; }
    int32_t perceivedSeverity() const { return _fields.perceivedSeverity; }
    std::string description() const { return _fields.description; }
    std::string summary() const { return _fields.summary; }
    uint32_t eventCategory() const { return _fields.eventCategory; }
    uint32_t eventSubCategory() const { return _fields.eventSubCategory; }
    std::string otherEventCategory() const { return _fields.otherEventCategory; }
    uint16_t alertType() const { return _fields.alertType; }
    uint16_t probableCause() const { return _fields.probableCause; }
    std::string probableCauseDescription() const { return _fields.probableCauseDescription; }
    std::string recommendedActions() const { return _fields.recommendedActions; }

private:
    Fields _fields;
};

// The events of one indication class. getRecord() can be called from several threads.
class IndicationDB {
public:
    // Loads the events of an indication class. Omits events that can't occur on this server because of its
    // architecture. If no events are left, the catalogue contains a placeholder with the event ID 0.
    IndicationDB(Logger const& logger, std::string const& indicationClassName);
    // Loads the events of an indication class that can occur on servers with a given architecture. `machineName` is the
    // output of "uname -m" on such a server.
    IndicationDB(Logger const& logger, std::string const& indicationClassName, std::string const& machineName);

    // Copies the record of an event. Returns 0 on success. If there is no such event, returns 4 and doesn't change the
    // record.
    int getRecord(int eventId, IndDBRec& record) const;

private:
    std::vector<IndDBRec> _records;
    Logger _logger;
};

} // namespace ZMV
