#include "Bytes.h"

#include <arpa/inet.h>
#include <cctype>
#include <charconv>
#include <cstdio>
#include <ctime>

namespace machine {

namespace {

MachineError makeInvalidValueError(Json const& field, char const* expected)
{
    return MachineError(field.dump() + " is not " + expected);
}

} // namespace

uint64_t toNumber(Json const& field)
{
    if (field.is_boolean())
        return field.get<bool>();
    if (field.is_number_integer() && field >= 0)
        return field.get<uint64_t>();
    auto const text = field.is_string() ? field.get<std::string>() : "";
    uint64_t number = 0;
    auto const* const end = text.data() + text.size();
    if (!text.starts_with("0x") || std::from_chars(text.data() + 2, end, number, 16).ptr != end || text.size() == 2)
        throw makeInvalidValueError(field, "a number from 0 up");
    return number;
}

uint64_t getNumber(Json const& object, char const* name, uint64_t defaultValue)
{
    return object.contains(name) ? toNumber(object.at(name)) : defaultValue;
}

uint64_t toSeconds(Json const& field)
{
    if (!field.is_string())
        return toNumber(field);
    std::tm time = {};
    auto const* const end = strptime(field.get_ref<std::string const&>().c_str(), "%Y-%m-%d %H:%M:%S", &time);
    if (!end || *end)
        throw makeInvalidValueError(field, "a time such as \"2012-05-17 13:45:30\"");
    return timegm(&time);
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

std::string toBytes(Json const& field)
{
    std::string digits;
    for (unsigned char const character : field.get<std::string>())
        if (std::isxdigit(character))
            digits += static_cast<char>(character);
        else if (std::isalnum(character))
            throw makeInvalidValueError(field, "hexadecimal");
    if (digits.size() % 2 != 0)
        throw makeInvalidValueError(field, "a text with two digits for each byte");
    std::string bytes;
    for (size_t i = 0; i < digits.size(); i += 2)
        bytes += static_cast<char>(std::stoul(digits.substr(i, 2), nullptr, 16));
    return bytes;
}

std::string toLocation(Json const& field)
{
    auto bytes = toBytes(field);
    bytes.resize(8, '\xFF');
    return bytes;
}

std::string toIpAddress(Json const& field)
{
    std::string bytes(4, '\0');
    if (inet_pton(AF_INET, field.get_ref<std::string const&>().c_str(), bytes.data()) != 1)
        throw makeInvalidValueError(field, "an IPv4 address");
    return bytes;
}

std::string toPciAddressBytes(std::string const& text)
{
    unsigned bus = 0;
    unsigned device = 0;
    unsigned function = 0;
    int length = 0;
    if (std::sscanf(text.c_str(), "%2x:%2x.%1u%n", &bus, &device, &function, &length) != 3 ||
        text.size() != static_cast<size_t>(length) || device > 31 || function > 7)
        throw makeInvalidValueError(text, "a PCI address such as \"1a:04.2\"");
    return {static_cast<char>(bus), static_cast<char>(device << 3 | function)};
}

pcidev_t toPciAddress(std::string const& text)
{
    auto const address = toPciAddressBytes(text);
    return {0, static_cast<uint8_t>(address[0]), static_cast<uint8_t>(address[1]) >> 3, address[1] & 7};
}

} // namespace machine
