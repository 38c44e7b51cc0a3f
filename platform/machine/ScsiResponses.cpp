#include "ScsiResponses.h"

#include "Bytes.h"

#include <algorithm>

namespace machine {

namespace {

std::string toBigEndian(uint64_t number, size_t width)
{
    auto const bytes = toLittleEndian(number, width);
    return {bytes.rbegin(), bytes.rend()};
}

// Returns the manufacturer, the model and the firmware version of a device, each padded with spaces to a fixed width.
std::string makeIdentification(Json const& device)
{
    std::string text;
    for (auto const& [name, width] : {std::pair("vendor", 8), std::pair("product", 16), std::pair("revision", 4)}) {
        auto field = device.value(name, "");
        field.resize(width, ' ');
        text += field;
    }
    return text;
}

std::string makeInquiryData(ScsiType type, Json const& device)
{
    auto const identification = makeIdentification(device);
    return toBigEndian(static_cast<uint8_t>(type), 1) + toBigEndian(0x0602, 3) +
           toBigEndian(3 + identification.size(), 1) + toBigEndian(0, 3) + identification;
}

std::string prependVitalProductDataHeader(ScsiType type, uint8_t page, std::string const& content)
{
    return toBigEndian(static_cast<uint8_t>(type), 1) + toBigEndian(page, 1) + toBigEndian(content.size(), 2) + content;
}

// Returns a page of vital product data (VPD), or an empty text if the device doesn't have this page.
std::string makeVitalProductDataPage(ScsiType type, Json const& device, uint8_t page)
{
    if (page == 0x80 && device.contains("serialNumber"))
        return prependVitalProductDataHeader(type, page, device["serialNumber"]);
    if (page == 0xB1 && device.contains("rpm"))
        return prependVitalProductDataHeader(type, page,
                                             toBigEndian(toNumber(device["rpm"]), 2) + std::string(58, '\0'));
    return {};
}

// Returns the capacity of a drive: the number of the last block, followed by the size of a block. Returns an empty text
// if the capacity is unknown. `width` is the number of bytes for the last block: 4 for the command READ CAPACITY (10),
// and 8 for READ CAPACITY (16). If the last block doesn't fit in 4 bytes, the response contains 0xFFFFFFFF instead, and
// the caller must send READ CAPACITY (16).
std::string makeCapacityData(Json const& device, size_t width)
{
    if (!device.contains("megabytes"))
        return {};
    auto const blockSize = getNumber(device, "blockSize", 512);
    auto const lastBlock = (toNumber(device["megabytes"]) << 20) / blockSize - 1;
    return toBigEndian(width == 4 ? std::min<uint64_t>(lastBlock, 0xFFFFFFFF) : lastBlock, width) +
           toBigEndian(blockSize, 4);
}

// Returns the log page 0x2F, in which a drive reports whether it expects to fail soon.
std::string makeInformationalExceptionsPage(Json const& device)
{
    uint64_t const failurePredicted = getNumber(device, "failurePredicted") ? 0x5D : 0;
    return toBigEndian(0x2F00, 2) + toBigEndian(8, 2) + toBigEndian(0, 2) + toBigEndian(0x0304, 2) +
           toBigEndian(failurePredicted, 1) + toBigEndian(0, 3);
}

// All parts of an enclosure that have the same type, such as all fans.
struct ElementGroup {
    uint8_t type;
    std::vector<uint8_t> states;
};

std::vector<ElementGroup> getElementGroups(Json const& enclosure)
{
    constexpr uint8_t driveBay = 0x17;
    std::vector<ElementGroup> groups = {{driveBay, std::vector<uint8_t>(getNumber(enclosure, "bays"), 1)}};
    for (auto const& [name, type] :
         {std::pair("powerSupplies", 0x02), std::pair("fans", 0x03), std::pair("temperatures", 0x04)})
        groups.push_back({static_cast<uint8_t>(type), enclosure.value(name, std::vector<uint8_t>())});
    return groups;
}

std::string prependDiagnosticPageHeader(uint8_t page, std::string const& content)
{
    auto const generation = toBigEndian(1, 4); // a real enclosure changes this number if its configuration changes
    return toBigEndian(page, 1) + toBigEndian(0, 1) + toBigEndian(generation.size() + content.size(), 2) + generation +
           content;
}

// Returns the diagnostic page 0x01, which contains the number of elements of each type, for example of fans.
std::string makeEnclosureConfigurationPage(Json const& enclosure)
{
    auto const groups = getElementGroups(enclosure);
    auto const names = toBigEndian(1, 8) + makeIdentification(enclosure);
    auto content = toBigEndian(0x1100, 2) + toBigEndian(groups.size(), 1) + toBigEndian(names.size(), 1) + names;
    for (auto const& [type, states] : groups)
        content += toBigEndian(type, 1) + toBigEndian(states.size(), 1) + toBigEndian(0, 2);
    return prependDiagnosticPageHeader(0x01, content);
}

// Returns the diagnostic page 0x02, which contains the states of all elements. The elements are sorted by type, in the
// same order as in page 0x01.
std::string makeEnclosureStatusPage(Json const& enclosure)
{
    std::string content;
    for (auto const& [type, states] : getElementGroups(enclosure)) {
        content += toBigEndian(0, 4); // the common state of all elements of this type
        for (auto const state : states)
            content += toBigEndian(state, 1) + toBigEndian(0, 3);
    }
    return prependDiagnosticPageHeader(0x02, content);
}

std::string makeDiagnosticPage(Json const& enclosure, uint8_t page)
{
    switch (page) {
    case 0x01: return makeEnclosureConfigurationPage(enclosure);
    case 0x02: return makeEnclosureStatusPage(enclosure);
    default: return {};
    }
}

} // namespace

std::string makeScsiResponse(ScsiType type, Json const& device, std::span<uint8_t const> command)
{
    auto const getByte = [&](size_t offset) { return offset < command.size() ? command[offset] : uint8_t{0}; };
    switch (getByte(0)) {
    case 0x12: return getByte(1) ? makeVitalProductDataPage(type, device, getByte(2)) : makeInquiryData(type, device);
    case 0x1C: return type == ScsiType::enclosure ? makeDiagnosticPage(device, getByte(2)) : "";
    case 0x25: return makeCapacityData(device, 4);
    case 0x4D: return (getByte(2) & 0x3F) == 0x2F ? makeInformationalExceptionsPage(device) : "";
    case 0x9E: return getByte(1) == 0x10 ? makeCapacityData(device, 8) : "";
    default: return {};
    }
}

std::string makeSmpResponse(Json const& enclosure, std::span<uint8_t const> request)
{
    if (request.size() < 2 || request[0] != 0x40 || request[1] != 0x01)
        return {};
    return toBigEndian(0x4101, 2) + std::string(10, '\0') + makeIdentification(enclosure);
}

} // namespace machine
