#include "controller.h"

#include <DerivedData.h>

#include <cstring>
#include <map>

using machine::Json;
using machine::Machine;

namespace {

constexpr struct {
    char const* fact;
    size_t offset;
    size_t width;
    uint64_t otherwise;
} fields[] = {
    {"count", 4, 4, 1},     {"created", 8, 4, 0}, {"updated", 12, 4, 0}, {"byte16", 16, 1, 1},
    {"severity", 17, 1, 2}, {"class", 18, 2, 0},  {"code", 20, 2, 0},    {"word22", 22, 2, 0},
};

std::span<uint8_t> bytesOf(ZEL_entry_t& entry)
{
    return {reinterpret_cast<uint8_t*>(&entry), sizeof entry};
}

// Hexadecimal text, or a list of numbers and texts in their order: [5, "No memory"].
std::string toData(Json const& fact)
{
    if (!fact.is_array())
        return machine::toBytes(fact);
    std::string data;
    for (auto const& part : fact)
        data += part.is_string() ? part.get<std::string>() : machine::toLittleEndian(machine::toNumber(part), 1);
    return data;
}

ZEL_entry_t toEntry(int32_t number, Json const& facts)
{
    ZEL_entry_t entry = {};
    for (auto const& field : fields) {
        auto const value = facts.contains(field.fact) ? machine::toSeconds(facts.at(field.fact)) : field.otherwise;
        machine::writeBytes(bytesOf(entry), field.offset, machine::toLittleEndian(value, field.width));
    }
    entry.number = number;
    machine::writeBytes(entry.data, 0, toData(facts.value("data", Json::array())));
    return entry;
}

// In the order of their numbers.
machine::DerivedData<std::map<int32_t, Json const*>> entries([](Json const& facts) {
    std::map<int32_t, Json const*> log;
    for (auto const& [number, entry] : machine::indexMembers(facts, "/bmc/log"))
        log.emplace(std::stoi(number), entry);
    return log;
});

// Changes only the facts that tell something else than the entry; the others stay as their author wrote them.
void store(ZEL_entry_t entry, Json facts)
{
    auto before = toEntry(entry.number, facts);
    for (auto const& [fact, offset, width, otherwise] : fields) {
        auto const value = machine::readNumber(bytesOf(entry), offset, width);
        if (value != machine::readNumber(bytesOf(before), offset, width))
            facts[fact] = value;
    }
    if (std::memcmp(entry.data, before.data, sizeof entry.data) != 0)
        facts["data"] = machine::toHexText(machine::trimTrailingZeros(entry.data));
    keep("log", std::to_string(entry.number), facts);
}

} // namespace

int BMC_ZEL_get_entry(BMC_t*, ZEL_entry_t* entry, int)
{
    return ask("BMC_ZEL_get_entry", std::to_string(entry->number), [&]() -> int {
        auto const log = entries.get();
        auto const found = log->lower_bound(entry->number);
        if (found == log->end()) {
            entry->number = -1;
            return 0;
        }
        return machine::simulateOperation("BMC_ZEL_get_entry", std::to_string(found->first), [&] {
            *entry = toEntry(found->first, *found->second);
            return 0;
        });
    });
}

int BMC_ZEL_modify_entry(BMC_t*, ZEL_entry_t const* entry)
{
    return ask("BMC_ZEL_modify_entry", std::to_string(entry->number), [&]() -> int {
        auto const log = entries.get();
        auto const found = log->find(entry->number);
        if (found == log->end())
            return BMC_ERROR;
        store(*entry, *found->second);
        return 0;
    });
}

int BMC_ZEL_append_entry(BMC_t*, ZEL_entry_t const* entry, int, int32_t* result)
{
    return ask("BMC_ZEL_append_entry", "", [&] {
        auto const log = entries.get();
        auto added = *entry;
        added.number = log->empty() ? 0 : log->rbegin()->first + 1;
        store(added, Json::object());
        *result = added.number;
        return 0;
    });
}

int BMC_ZEL_clear_entire_log(BMC_t*, int)
{
    return ask("BMC_ZEL_clear_entire_log", "", [] {
        Machine::current().setField("/bmc/log", Json::object());
        return 0;
    });
}
