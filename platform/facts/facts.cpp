#include "facts.h"

#include <algorithm>
#include <arpa/inet.h>
#include <ctime>
#include <iostream>

namespace machine {

uint64_t numberOf(Json const& facts, char const* name, uint64_t otherwise)
{
    return facts.contains(name) ? toNumber(facts.at(name)) : otherwise;
}

uint64_t toSeconds(Json const& fact)
{
    if (!fact.is_string()) {
        return toNumber(fact);
    }
    std::tm moment = {};
    auto const* const end = strptime(fact.get_ref<std::string const&>().c_str(), "%Y-%m-%d %H:%M:%S", &moment);
    if (!end || *end) {
        throw MachineError(fact.dump() + " is not a moment such as \"2012-05-17 13:45:30\"");
    }
    return timegm(&moment);
}

std::string toIpAddress(Json const& fact)
{
    std::string bytes(4, '\0');
    if (inet_pton(AF_INET, fact.get_ref<std::string const&>().c_str(), bytes.data()) != 1) {
        throw MachineError(fact.dump() + " is not an IPv4 address");
    }
    return bytes;
}

std::string toHexText(std::span<uint8_t const> bytes)
{
    std::string text;
    for (auto const byte : bytes) {
        char digits[4];
        std::snprintf(digits, sizeof digits, text.empty() ? "%02X" : " %02X", byte);
        text += digits;
    }
    return text;
}

void write(std::span<uint8_t> record, size_t offset, std::string_view bytes)
{
    auto const place = record.subspan(std::min(offset, record.size()));
    std::copy_n(bytes.begin(), std::min(bytes.size(), place.size()), place.begin());
}

uint64_t readNumber(std::span<uint8_t const> record, size_t offset, size_t width)
{
    uint64_t number = 0;
    for (auto i = std::min(offset + width, record.size()); i > offset; --i) {
        number = number << 8 | record[i - 1];
    }
    return number;
}

std::string memberOf(std::string const& pointer, std::string const& name)
{
    return (Json::json_pointer(pointer) / name).to_string();
}

int perform(std::string const& operation, std::string const& what, std::function<int()> const& work)
{
    try {
        auto const failure = Machine::current().failure(operation, what);
        return failure ? *failure : work();
    } catch (std::exception const& error) {
        std::cerr << MachineError(operation + ' ' + what, error).what() + std::string("\n");
        return -1;
    }
}

} // namespace machine
