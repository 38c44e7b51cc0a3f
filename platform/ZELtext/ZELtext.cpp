#include "ZELtext.h"

#include <DerivedData.h>
#include <HexText.h>
#include <SimulatedOperation.h>

#include <algorithm>
#include <cctype>

namespace {

char const* getSeverityText(uint8_t severity)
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

// Returns the data as text if all bytes are printable, otherwise as hexadecimal numbers.
std::string toReadableText(std::span<uint8_t const> data)
{
    bool const isText = std::ranges::all_of(data, [](uint8_t byte) { return std::isprint(byte); });
    return isText ? std::string(data.begin(), data.end()) : toHexDigits(data, " ");
}

machine::DerivedData<machine::MemberIndex> describedEntries([](machine::Json const& server) {
    return machine::indexMembers(server, "/bmc/log");
});

} // namespace

int ZEL_parse_entry(ZEL_entry_t const* entry, char* text, int size)
{
    auto const data = toReadableText(machine::trimTrailingZeros(entry->data));
    auto const defaultText = getSeverityText(entry->severity) + std::string(" event ") +
                             std::to_string(entry->eventCode) + " of class " + std::to_string(entry->eventClass) +
                             (data.empty() ? "" : ": " + data);
    auto const log = describedEntries.get();
    auto const found = log->find(std::to_string(entry->number));
    bool const hasText = found != log->end() && found->second->contains("text");
    auto const describedText = hasText ? found->second->at("text") : machine::Json();
    std::snprintf(text, size, "%s",
                  describedText.is_string() ? describedText.get_ref<std::string const&>().c_str()
                                            : defaultText.c_str());
    return 0;
}
