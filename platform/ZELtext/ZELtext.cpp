#include "ZELtext.h"

#include <DerivedData.h>
#include <SimulatedOperation.h>

#include <algorithm>
#include <cctype>

namespace {

char const* severityText(uint8_t severity)
{
    switch (severity) {
    case 2:
    case 3: return "Informational";
    case 6: return "Repaired";
    case 9: return "Caution";
    case 15: return "Critical";
    default: return "Unclassified";
    }
}

std::string legible(std::span<uint8_t const> data)
{
    bool const isText = std::ranges::all_of(data, [](uint8_t byte) { return std::isprint(byte); });
    return isText ? std::string(data.begin(), data.end()) : machine::toHexText(data);
}

machine::DerivedData<machine::MemberIndex> entries([](machine::Json const& facts) {
    return machine::indexMembers(facts, "/bmc/log");
});

} // namespace

int ZEL_parse_entry(ZEL_entry_t const* entry, char* text, int size)
{
    auto const data = legible(machine::trimTrailingZeros(entry->data));
    auto const general = severityText(entry->severity) + std::string(" event ") + std::to_string(entry->eventCode) +
                         " of class " + std::to_string(entry->eventClass) + (data.empty() ? "" : ": " + data);
    auto const log = entries.get();
    auto const found = log->find(std::to_string(entry->number));
    bool const hasOwn = found != log->end() && found->second->contains("text");
    auto const own = hasOwn ? found->second->at("text") : machine::Json();
    std::snprintf(text, size, "%s", own.is_string() ? own.get_ref<std::string const&>().c_str() : general.c_str());
    return 0;
}
