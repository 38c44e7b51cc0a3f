#include "IndicationDB.h"

#include "host.h"

#include <algorithm>
#include <mutex>
#include <sys/utsname.h>

namespace ZMV {

namespace {

enum Machines { both, ia64, other };

struct Event {
    Machines machines;
    IndDBRec::Fields fields;
};

constexpr Event events[] = {
#include "events.inc"
};

constexpr IndDBRec::Fields placeholder = {"NONE", 0, "NONE", "NONE", 2};

// As it was told last. A server that has never told it counts as an x86 one: without a catalogue no alert could be
// sent.
std::string thisMachine()
{
    static std::mutex mutex;
    static std::string last;
    std::lock_guard const lock(mutex);
    utsname names;
    if (host::getSystemName(names) == 0)
        last = names.machine;
    return last;
}

} // namespace

IndicationDB::IndicationDB(Logger const& logger, std::string const& indicationClassName)
    : IndicationDB(logger, indicationClassName, thisMachine())
{
}

IndicationDB::IndicationDB(Logger const& logger, std::string const& indicationClassName, std::string const& machineName)
    : _logger(logger)
{
    _logger.appendLogSource(":IndicationDB");
    auto const machine = machineName == "ia64" ? ia64 : other;
    _logger.info(machine == ia64 ? "making DB for ostrel" : "making DB for non-ostrel");
    for (auto const& event : events) {
        if (event.fields.indicationClass == indicationClassName &&
            (event.machines == both || event.machines == machine))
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
