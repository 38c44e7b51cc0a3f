/*
 * Turns raw response bytes into identities, capacities and enclosure counts, without any shared
 * state. The parsers fetch bytes through readByte(), directly or by way of the helpers for numbers
 * and text, so a length or count taken from a response can't lead outside it. parseEnclosure()
 * walks two pages in step and hands each element to countElement(), which sorts it by type and
 * then by state.
 */
#include "scsi.h"

#include "toValidText.h"

#include <algorithm>

namespace scsi {

namespace {

uint8_t readByte(Response response, size_t offset)
{
    return offset < response.size() ? response[offset] : 0;
}

uint64_t readBigEndian(Response response, size_t offset, size_t width)
{
    uint64_t value = 0;
    for (size_t i = offset; i < offset + width; ++i)
        value = value << 8 | readByte(response, i);
    return value;
}

std::string readText(Response response, size_t offset, size_t width)
{
    // Zero bytes and bytes past the end leave the blank in place, so toValidText() gets no zero
    // characters.
    std::string bytes(width, ' ');
    for (size_t i = 0; i < width; ++i)
        if (auto const character = readByte(response, offset + i))
            bytes[i] = static_cast<char>(character);
    return ZMV::toValidText(bytes);
}

Identity parseIdentity(Response response, size_t offset)
{
    return {readText(response, offset, 8), readText(response, offset + 8, 16), readText(response, offset + 24, 4)};
}

void countElement(uint8_t elementStatus, ElementCounts& counts)
{
    // The state is in the low four bits. The flags above them are masked out, so 0x41 counts as
    // good, like 0x01.
    switch (elementStatus & 0x0F) {
    case 1: ++counts.good; break;
    case 2:                         // critical
    case 4: ++counts.failed; break; // unrecoverable
    case 3: ++counts.warning; break;
    case 5: ++counts.absent; break;
    default: ++counts.unknown;
    }
}

void countElement(uint8_t elementType, uint8_t elementStatus, Enclosure& enclosure)
{
    switch (elementType) {
    case 0x01:                          // device slot
    case 0x17: ++enclosure.bays; break; // array device slot
    case 0x02: countElement(elementStatus, enclosure.powerSupplies); break;
    case 0x03: countElement(elementStatus, enclosure.fans); break;
    case 0x04: countElement(elementStatus, enclosure.temperatures); break;
    }
}

} // namespace

Identity parseInquiry(Response inquiry)
{
    return parseIdentity(inquiry, 8);
}

Identity parseManufacturer(Response smpManufacturerInformation)
{
    return parseIdentity(smpManufacturerInformation, 12);
}

std::string parseSerialNumber(Response inquiryPage80)
{
    return readText(inquiryPage80, 4, readByte(inquiryPage80, 3));
}

std::string trim(std::string const& text)
{
    // If the text has only blanks, begin is its size and the count below wraps around, which
    // substr() cuts down to an empty string.
    auto const begin = std::min(text.find_first_not_of(' '), text.size());
    return text.substr(begin, text.find_last_not_of(' ') + 1 - begin);
}

std::optional<Capacity> parseCapacity10(Response capacity)
{
    auto const lastBlock = readBigEndian(capacity, 0, 4);
    if (lastBlock == 0xFFFFFFFF)
        return std::nullopt;
    // The response holds the address of the last block, so 999 means 1000 blocks.
    return Capacity{lastBlock + 1, static_cast<uint32_t>(readBigEndian(capacity, 4, 4))};
}

Capacity parseCapacity16(Response capacity)
{
    return {readBigEndian(capacity, 0, 8) + 1, static_cast<uint32_t>(readBigEndian(capacity, 8, 4))};
}

uint16_t parseRotationRate(Response inquiryPageB1)
{
    return static_cast<uint16_t>(readBigEndian(inquiryPageB1, 4, 2));
}

bool isFailurePredicted(Response logPage2F)
{
    return readByte(logPage2F, 8) == 0x5D;
}

std::optional<Enclosure> parseEnclosure(Response configurationPage, Response statusPage)
{
    auto const getGeneration = [](Response page) { return readBigEndian(page, 4, 4); };
    if (readByte(configurationPage, 0) != 0x01 || readByte(statusPage, 0) != 0x02 ||
        getGeneration(configurationPage) != getGeneration(statusPage))
        return std::nullopt;

    // The configuration page describes the enclosure and its subenclosures, then the types of their elements.
    size_t typeOffset = 8;
    unsigned typeCount = 0;
    // The length in a descriptor leaves out its first four bytes, so 36 moves typeOffset by 40.
    // After the loop, typeOffset is at the first type.
    for (int enclosures = 1 + readByte(configurationPage, 1); enclosures > 0; --enclosures) {
        typeCount += readByte(configurationPage, typeOffset + 2);
        typeOffset += 4 + readByte(configurationPage, typeOffset + 3);
    }

    Enclosure enclosure;
    size_t elementOffset = 8;
    for (; typeCount > 0; --typeCount, typeOffset += 4) {
        // The status page has this entry even for a type without elements. With two types of 2 and
        // 3 elements, the first has its elements at 12 and 16, and the second at 24, 28 and 32.
        elementOffset += 4; // skip the overall status of this type
        for (unsigned count = readByte(configurationPage, typeOffset + 1); count > 0; --count, elementOffset += 4)
            countElement(readByte(configurationPage, typeOffset), readByte(statusPage, elementOffset), enclosure);
    }
    return enclosure;
}

} // namespace scsi
