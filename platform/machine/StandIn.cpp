/*
 * Keeps record accesses within the record's end, escapes names for JSON pointers, and turns a
 * std::exception from an operation's work into the result -1.
 */
#include "StandIn.h"

#include <algorithm>

namespace machine {

void write(std::span<uint8_t> record, size_t offset, std::string_view bytes)
{
    // subspan() needs an offset within the record, so one beyond it is lowered to the size and
    // nothing is copied.
    auto const place = record.subspan(std::min(offset, record.size()));
    std::copy_n(bytes.begin(), std::min(bytes.size(), place.size()), place.begin());
}

uint64_t readNumber(std::span<uint8_t const> record, size_t offset, size_t width)
{
    uint64_t number = 0;
    for (auto i = std::min(offset + width, record.size()); i > offset; --i)
        number = number << 8 | record[i - 1];
    return number;
}

std::span<uint8_t const> withoutFinalZeros(std::span<uint8_t const> record)
{
    auto const last = std::find_if(record.rbegin(), record.rend(), [](uint8_t byte) { return byte != 0; });
    return {record.begin(), last.base()};
}

std::string memberOf(std::string const& pointer, std::string const& name)
{
    // The operator escapes special characters: the name "a/b" is appended as "a~1b", not as two
    // levels.
    return (Json::json_pointer(pointer) / name).to_string();
}

int perform(std::string const& operation, std::string const& what, std::function<int()> const& work)
{
    try {
        auto const failure = Machine::current().failure(operation, what);
        return failure ? *failure : work();
    } catch (std::exception const& error) {
        Machine::current().tellFault(MachineError(operation + (what.empty() ? "" : " " + what), error).what());
        return -1;
    }
}

} // namespace machine
