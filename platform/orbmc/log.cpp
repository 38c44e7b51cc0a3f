#include "simulatedBmc.h"

#include <HexText.h>

#include <cstring>
#include <map>

using machine::Json;
using machine::Machine;

namespace {

// The fields of a log entry that contain a number. `name` is the name of the field in the server's description.
constexpr struct {
    char const* name;
    size_t offset;
    size_t width;
    uint64_t defaultValue;
} numberFields[] = {
    {"count", 4, 4, 1},     {"created", 8, 4, 0}, {"updated", 12, 4, 0}, {"byte16", 16, 1, 1},
    {"severity", 17, 1, 2}, {"class", 18, 2, 0},  {"code", 20, 2, 0},    {"word22", 22, 2, 0},
};

std::span<uint8_t> viewAsBytes(ZEL_entry_t& entry)
{
    return {reinterpret_cast<uint8_t*>(&entry), sizeof entry};
}

// Converts the field "data", which contains either hexadecimal bytes or a list of numbers and strings. An example of a
// list is [5, "No memory"].
std::string toDataBytes(Json const& field)
{
    if (!field.is_array())
        return machine::toBytes(field);
    std::string data;
    for (auto const& part : field)
        data += part.is_string() ? part.get<std::string>() : machine::toLittleEndian(machine::toNumber(part), 1);
    return data;
}

// Converts a log entry from the server's description to the binary format of the BMC.
ZEL_entry_t makeEntry(int32_t number, Json const& description)
{
    ZEL_entry_t entry = {};
    for (auto const& field : numberFields) {
        auto const value =
            description.contains(field.name) ? machine::toSeconds(description.at(field.name)) : field.defaultValue;
        machine::writeBytes(viewAsBytes(entry), field.offset, machine::toLittleEndian(value, field.width));
    }
    entry.number = number;
    machine::writeBytes(entry.data, 0, toDataBytes(description.value("data", Json::array())));
    return entry;
}

// The fields of each log entry in the server's description, by the number of the entry.
using Log = std::map<int32_t, Json const*>;

// The result of the last call of getLog(), and the description that contains these entries. Both variables are global,
// because other threads may still read the log while the process ends. Global variables are destroyed after these
// threads have ended. Static local variables could be destroyed earlier.
Log lastLog;
std::shared_ptr<Json const> lastDescription;

// Returns the log. Because the log may be long, this function only searches the description again when it has changed.
// Only call this function while the BMC performs a request, so that no other thread calls it at the same time.
Log const& getLog()
{
    auto const description = Machine::current().getDescription();
    if (description == lastDescription)
        return lastLog;
    lastLog.clear();
    if (Json::json_pointer const section("/bmc/log"); description->contains(section))
        for (auto const& [number, fields] : description->at(section).items())
            lastLog.emplace(std::stoi(number), &fields);
    lastDescription = description;
    return lastLog;
}

// Stores an entry in the server's description. Only fields whose value has changed are written, so that the other
// fields keep their original form. For example, a time that was written as a date stays a date.
void storeEntry(ZEL_entry_t entry, Json description)
{
    auto oldEntry = makeEntry(entry.number, description);
    for (auto const& [name, offset, width, defaultValue] : numberFields) {
        auto const value = machine::readNumber(viewAsBytes(entry), offset, width);
        if (value != machine::readNumber(viewAsBytes(oldEntry), offset, width))
            description[name] = value;
    }
    if (std::memcmp(entry.data, oldEntry.data, sizeof entry.data) != 0)
        description["data"] = toHexDigits(machine::trimTrailingZeros(entry.data), " ");
    storeField("log", std::to_string(entry.number), description);
}

} // namespace

int BMC_ZEL_get_entry(BMC_t*, ZEL_entry_t* entry, int)
{
    return performRequest("BMC_ZEL_get_entry", std::to_string(entry->number), [&]() -> int {
        auto const& log = getLog();
        auto const found = log.lower_bound(entry->number);
        if (found == log.end()) {
            entry->number = -1;
            return 0;
        }
        return machine::simulateOperation("BMC_ZEL_get_entry", std::to_string(found->first), [&] {
            *entry = makeEntry(found->first, *found->second);
            return 0;
        });
    });
}

int BMC_ZEL_modify_entry(BMC_t*, ZEL_entry_t const* entry)
{
    return performRequest("BMC_ZEL_modify_entry", std::to_string(entry->number), [&]() -> int {
        auto const& log = getLog();
        auto const found = log.find(entry->number);
        if (found == log.end())
            return BMC_ERROR;
        storeEntry(*entry, *found->second);
        return 0;
    });
}

int BMC_ZEL_append_entry(BMC_t*, ZEL_entry_t const* entry, int, int32_t* result)
{
    return performRequest("BMC_ZEL_append_entry", "", [&] {
        auto const& log = getLog();
        auto added = *entry;
        added.number = log.empty() ? 0 : log.rbegin()->first + 1;
        storeEntry(added, Json::object());
        *result = added.number;
        return 0;
    });
}

int BMC_ZEL_clear_entire_log(BMC_t*, int)
{
    return performRequest("BMC_ZEL_clear_entire_log", "", [] {
        Machine::current().setField("/bmc/log", Json::object());
        return 0;
    });
}
