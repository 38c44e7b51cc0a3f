// The fixed content of the alerts that the providers send.
#pragma once

#include "Logger.h"

#include <cstdint>
#include <string>
#include <vector>

namespace ZMV {

// What an alert says about its event. A default record says nothing.
class IndDBRec {
public:
    struct Fields { // all texts are literals
        char const* indicationClass = "NONE";
        int32_t eventId = 0;
        char const* providerName = "";
        char const* eventIdText = ""; // numbers the events of a provider name
        int32_t perceivedSeverity = 0;
        uint32_t eventCategory = 0;
        uint16_t probableCause = 0;
        char const* description = "";
        char const* summary = "";
        char const* probableCauseDescription = "";
        char const* recommendedActions = "";
        uint16_t alertType = 5;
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

// The events of one indication class. It never changes, so any thread may look up.
class IndicationDB {
public:
    // The events that this machine has; only a placeholder, event 0, when it has none of that class.
    IndicationDB(Logger const& logger, std::string const& indicationClassName);
    // The same for a machine of that architecture, as uname names it.
    IndicationDB(Logger const& logger, std::string const& indicationClassName, std::string const& machineName);

    // 0, or 4 when there is no such event; the record is then left as it was.
    int getRecord(int eventId, IndDBRec& record) const;

private:
    std::vector<IndDBRec> _records;
    Logger _logger;
};

} // namespace ZMV
