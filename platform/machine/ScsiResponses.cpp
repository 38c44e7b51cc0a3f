#include "ScsiResponses.h"

#include "Bytes.h"

#include <algorithm>

namespace machine {

namespace {

std::string number(uint64_t value, size_t width)
{
    auto const bytes = toLittleEndian(value, width);
    return {bytes.rbegin(), bytes.rend()};
}

std::string identity(Json const& device)
{
    std::string text;
    for (auto const& [name, width] : {std::pair("vendor", 8), std::pair("product", 16), std::pair("revision", 4)}) {
        auto field = device.value(name, "");
        field.resize(width, ' ');
        text += field;
    }
    return text;
}

std::string inquiry(ScsiType type, Json const& device)
{
    auto const answer = identity(device);
    return number(static_cast<uint8_t>(type), 1) + number(0x0602, 3) + number(3 + answer.size(), 1) + number(0, 3) +
           answer;
}

std::string vitalProductData(ScsiType type, uint8_t page, std::string const& content)
{
    return number(static_cast<uint8_t>(type), 1) + number(page, 1) + number(content.size(), 2) + content;
}

std::string inquiryPage(ScsiType type, Json const& device, uint8_t page)
{
    if (page == 0x80 && device.contains("serialNumber"))
        return vitalProductData(type, page, device["serialNumber"]);
    if (page == 0xB1 && device.contains("rpm"))
        return vitalProductData(type, page, number(toNumber(device["rpm"]), 2) + std::string(58, '\0'));
    return {};
}

// The last block and the size of each; of more blocks than 32 bits can tell only that they are more.
std::string capacity(Json const& device, size_t width)
{
    if (!device.contains("megabytes"))
        return {};
    auto const blockSize = getNumber(device, "blockSize", 512);
    auto const lastBlock = (toNumber(device["megabytes"]) << 20) / blockSize - 1;
    return number(width == 4 ? std::min<uint64_t>(lastBlock, 0xFFFFFFFF) : lastBlock, width) + number(blockSize, 4);
}

std::string informationalExceptions(Json const& device)
{
    uint64_t const failurePredicted = getNumber(device, "failurePredicted") ? 0x5D : 0;
    return number(0x2F00, 2) + number(8, 2) + number(0, 2) + number(0x0304, 2) + number(failurePredicted, 1) +
           number(0, 3);
}

struct Elements {
    uint8_t type;
    std::vector<uint8_t> states;
};

std::vector<Elements> elementsOf(Json const& enclosure)
{
    std::vector<Elements> elements = {{0x17, std::vector<uint8_t>(getNumber(enclosure, "bays"), 1)}};
    for (auto const& [name, type] :
         {std::pair("powerSupplies", 0x02), std::pair("fans", 0x03), std::pair("temperatures", 0x04)})
        elements.push_back({static_cast<uint8_t>(type), enclosure.value(name, std::vector<uint8_t>())});
    return elements;
}

std::string enclosurePage(uint8_t page, std::string const& content)
{
    auto const generation = number(1, 4);
    return number(page, 1) + number(0, 1) + number(generation.size() + content.size(), 2) + generation + content;
}

std::string enclosureConfiguration(Json const& enclosure)
{
    auto const elements = elementsOf(enclosure);
    auto const names = number(1, 8) + identity(enclosure);
    auto content = number(0x1100, 2) + number(elements.size(), 1) + number(names.size(), 1) + names;
    for (auto const& [type, states] : elements)
        content += number(type, 1) + number(states.size(), 1) + number(0, 2);
    return enclosurePage(0x01, content);
}

std::string enclosureStatus(Json const& enclosure)
{
    std::string content;
    for (auto const& [type, states] : elementsOf(enclosure)) {
        content += number(0, 4); // of all elements of the type together
        for (auto const state : states)
            content += number(state, 1) + number(0, 3);
    }
    return enclosurePage(0x02, content);
}

std::string diagnosticPage(Json const& enclosure, uint8_t page)
{
    switch (page) {
    case 0x01: return enclosureConfiguration(enclosure);
    case 0x02: return enclosureStatus(enclosure);
    default: return {};
    }
}

} // namespace

std::string makeScsiResponse(ScsiType type, Json const& device, std::span<uint8_t const> command)
{
    auto const byte = [&](size_t offset) { return offset < command.size() ? command[offset] : uint8_t{0}; };
    switch (byte(0)) {
    case 0x12: return byte(1) ? inquiryPage(type, device, byte(2)) : inquiry(type, device);
    case 0x1C: return type == ScsiType::enclosure ? diagnosticPage(device, byte(2)) : "";
    case 0x25: return capacity(device, 4);
    case 0x4D: return (byte(2) & 0x3F) == 0x2F ? informationalExceptions(device) : "";
    case 0x9E: return byte(1) == 0x10 ? capacity(device, 8) : "";
    default: return {};
    }
}

std::string makeSmpResponse(Json const& enclosure, std::span<uint8_t const> request)
{
    if (request.size() < 2 || request[0] != 0x40 || request[1] != 0x01)
        return {};
    return number(0x4101, 2) + std::string(10, '\0') + identity(enclosure);
}

} // namespace machine
