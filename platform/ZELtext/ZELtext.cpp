/*
 * Turns an event log entry into text in the caller's buffer. A text that the machine's description
 * gives for the entry's number takes precedence over one built from the entry's severity, code,
 * class and data.
 */
#include "ZELtext.h"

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

} // namespace

int ZEL_parse_entry(ZEL_entry_t const* entry, char* text, int size)
{
    // Trailing zeros go first, because a zero byte isn't printable and would turn padded text into
    // hexadecimal numbers. Empty data counts as text and adds no suffix: severity 6, code 5 and
    // class 2 give "Repaired event 5 of class 2".
    auto const data = toReadableText(machine::trimTrailingZeros(entry->data));
    auto const defaultText = getSeverityText(entry->severity) + std::string(" event ") +
                             std::to_string(entry->eventCode) + " of class " + std::to_string(entry->eventClass) +
                             (data.empty() ? "" : ": " + data);
    auto const describedText =
        machine::Machine::current().getField("/bmc/log/" + std::to_string(entry->number) + "/text");
    std::snprintf(text, size, "%s",
                  describedText.is_string() ? describedText.get_ref<std::string const&>().c_str()
                                            : defaultText.c_str());
    return 0;
}
