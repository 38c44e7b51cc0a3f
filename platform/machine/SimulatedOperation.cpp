/*
 * Clips reads and writes to a record's bounds, and turns a configured failure or an exception in a
 * simulated library call into the call's result code.
 */
#include "SimulatedOperation.h"

#include <algorithm>

namespace machine {

void writeBytes(std::span<uint8_t> record, size_t offset, std::string_view bytes)
{
    auto const target = record.subspan(std::min(offset, record.size()));
    std::copy_n(bytes.begin(), std::min(bytes.size(), target.size()), target.begin());
}

uint64_t readNumber(std::span<uint8_t const> record, size_t offset, size_t width)
{
    uint64_t number = 0;
    // Goes from the highest byte down, so that the bytes 34 12 give 0x12 and then 0x1234.
    for (auto i = std::min(offset + width, record.size()); i > offset; --i)
        number = number << 8 | record[i - 1];
    return number;
}

std::span<uint8_t const> trimTrailingZeros(std::span<uint8_t const> record)
{
    // base() points just behind the found byte. If all bytes are 0, it equals begin() and the
    // result is empty.
    auto const last = std::find_if(record.rbegin(), record.rend(), [](uint8_t byte) { return byte != 0; });
    return {record.begin(), last.base()};
}

std::string appendToPointer(std::string const& pointer, std::string const& memberName)
{
    return (Json::json_pointer(pointer) / memberName).to_string();
}

int simulateOperation(std::string const& operation, std::string const& target, std::function<int()> const& work)
{
    try {
        auto const failureCode = Machine::current().getFailureCode(operation, target);
        return failureCode ? *failureCode : work();
    } catch (std::exception const& error) {
        Machine::current().reportError(MachineError(operation + (target.empty() ? "" : " " + target), error).what());
        return -1;
    }
}

} // namespace machine
