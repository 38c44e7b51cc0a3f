#include "Bytes.h"

#include <arpa/inet.h>
#include <cctype>
#include <charconv>
#include <cstdio>
#include <ctime>

namespace machine {

namespace {

MachineError notUsable(Json const& fact, char const* expected)
{
    return MachineError(fact.dump() + " is not " + expected);
}

} // namespace

uint64_t toNumber(Json const& fact)
{
    if (fact.is_boolean())
        return fact.get<bool>();
    if (fact.is_number_integer() && fact >= 0)
        return fact.get<uint64_t>();
    auto const text = fact.is_string() ? fact.get<std::string>() : "";
    uint64_t number = 0;
    auto const* const end = text.data() + text.size();
    if (!text.starts_with("0x") || std::from_chars(text.data() + 2, end, number, 16).ptr != end || text.size() == 2)
        throw notUsable(fact, "a number from 0 up");
    return number;
}

uint64_t numberOf(Json const& facts, char const* name, uint64_t otherwise)
{
    return facts.contains(name) ? toNumber(facts.at(name)) : otherwise;
}

uint64_t toSeconds(Json const& fact)
{
    if (!fact.is_string())
        return toNumber(fact);
    std::tm moment = {};
    auto const* const end = strptime(fact.get_ref<std::string const&>().c_str(), "%Y-%m-%d %H:%M:%S", &moment);
    if (!end || *end)
        throw notUsable(fact, "a moment such as \"2012-05-17 13:45:30\"");
    return timegm(&moment);
}

std::string toLittleEndian(uint64_t number, size_t width)
{
    if (width < sizeof number && number >> (8 * width) != 0)
        throw MachineError(std::to_string(number) + " is too big");
    std::string bytes;
    for (size_t i = 0; i < width; ++i)
        bytes += static_cast<char>(number >> (8 * i));
    return bytes;
}

std::string toBytes(Json const& fact)
{
    std::string digits;
    for (unsigned char const character : fact.get<std::string>())
        if (std::isxdigit(character))
            digits += static_cast<char>(character);
        else if (std::isalnum(character))
            throw notUsable(fact, "hexadecimal");
    if (digits.size() % 2 != 0)
        throw notUsable(fact, "made of whole bytes");
    std::string bytes;
    for (size_t i = 0; i < digits.size(); i += 2)
        bytes += static_cast<char>(std::stoul(digits.substr(i, 2), nullptr, 16));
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

std::string toLocation(Json const& fact)
{
    auto bytes = toBytes(fact);
    bytes.resize(8, '\xFF');
    return bytes;
}

std::string toIpAddress(Json const& fact)
{
    std::string bytes(4, '\0');
    if (inet_pton(AF_INET, fact.get_ref<std::string const&>().c_str(), bytes.data()) != 1)
        throw notUsable(fact, "an IPv4 address");
    return bytes;
}

std::string toPciAddress(std::string const& text)
{
    unsigned bus = 0;
    unsigned device = 0;
    unsigned function = 0;
    int length = 0;
    if (std::sscanf(text.c_str(), "%2x:%2x.%1u%n", &bus, &device, &function, &length) != 3 ||
        text.size() != static_cast<size_t>(length) || device > 31 || function > 7)
        throw notUsable(text, "a PCI address such as \"1a:04.2\"");
    return {static_cast<char>(bus), static_cast<char>(device << 3 | function)};
}

pcidev_t toPciDevice(std::string const& text)
{
    auto const address = toPciAddress(text);
    return {0, static_cast<uint8_t>(address[0]), static_cast<uint8_t>(address[1]) >> 3, address[1] & 7};
}

} // namespace machine
