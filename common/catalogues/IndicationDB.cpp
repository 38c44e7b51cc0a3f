#include "IndicationDB.h"

#include "host.h"

#include <algorithm>
#include <mutex>
#include <sys/utsname.h>

namespace ZMV {

namespace {

enum Architectures { both, ia64, other };

struct Event {
    Architectures architectures;
    IndDBRec::Fields fields;
};

constexpr Event events[] = {
#include "events.inc"
};

constexpr IndDBRec::Fields placeholder = {"NONE", 0, "NONE", "NONE", 2};

// Returns the architecture of this server, for example "x86_64". On failure, returns the result of the last successful
// call, or an empty string if there was none. With an empty string, IndicationDB loads the events of x86 servers, so
// that alerts can be sent even if the architecture is unknown.
std::string getMachineName()
{
    static std::mutex mutex;
    static std::string lastName;
    std::lock_guard const lock(mutex);
    utsname names;
    if (host::getSystemName(names) == 0)
        lastName = names.machine;
    return lastName;
}

} // namespace

IndicationDB::IndicationDB(Logger const& logger, std::string const& indicationClassName)
    : IndicationDB(logger, indicationClassName, getMachineName())
{
}

IndicationDB::IndicationDB(Logger const& logger, std::string const& indicationClassName, std::string const& machineName)
    : _logger(logger)
{
    _logger.appendLogSource(":IndicationDB");
    auto const architecture = machineName == "ia64" ? ia64 : other;
    _logger.info(architecture == ia64 ? "making DB for ostrel" : "making DB for non-ostrel");
    for (auto const& event : events) {
        if (event.fields.indicationClass == indicationClassName &&
            (event.architectures == both || event.architectures == architecture))
            _records.emplace_back(event.fields);
    }
    if (_records.empty()) {
        _logger.info("making empty DB for unrecognized provider name %s", indicationClassName.c_str());
        _records.emplace_back(placeholder);
    }
}

int IndicationDB::getRecord(int eventId, IndDBRec& record) const
{
    auto const found = std::ranges::find(_records, eventId, &IndDBRec::eventId);
    if (found == _records.end())
        return 4;
    record = *found;
    return 0;
}

} // namespace ZMV
