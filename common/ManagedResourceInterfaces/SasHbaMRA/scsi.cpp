#include "scsi.h"

#include "validText.h"

#include <algorithm>

namespace scsi {

namespace {

uint64_t number(Answer answer, size_t offset, size_t width)
{
    uint64_t value = 0;
    for (size_t i = offset; i < offset + width; ++i)
        value = value << 8 | (i < answer.size() ? answer[i] : 0);
    return value;
}

uint8_t byte(Answer answer, size_t offset)
{
    return offset < answer.size() ? answer[offset] : 0;
}

std::string text(Answer answer, size_t offset, size_t width)
{
    std::string bytes(width, ' ');
    for (size_t i = 0; i < width; ++i)
        if (auto const character = byte(answer, offset + i))
            bytes[i] = static_cast<char>(character);
    return ZMV::validText(bytes);
}

Identity readIdentity(Answer answer, size_t offset)
{
    return {text(answer, offset, 8), text(answer, offset + 8, 16), text(answer, offset + 24, 4)};
}

void count(uint8_t elementStatus, Elements& elements)
{
    switch (elementStatus & 0x0F) {
    case 1: ++elements.good; break;
    case 2:                           // critical
    case 4: ++elements.failed; break; // unrecoverable
    case 3: ++elements.warning; break;
    case 5: ++elements.absent; break;
    default: ++elements.unknown;
    }
}

void count(uint8_t elementType, uint8_t elementStatus, Enclosure& enclosure)
{
    switch (elementType) {
    case 0x01:                          // a slot
    case 0x17: ++enclosure.bays; break; // a slot of a drive array
    case 0x02: count(elementStatus, enclosure.powerSupplies); break;
    case 0x03: count(elementStatus, enclosure.fans); break;
    case 0x04: count(elementStatus, enclosure.temperatures); break;
    }
}

} // namespace

Identity readInquiry(Answer inquiry)
{
    return readIdentity(inquiry, 8);
}

Identity readManufacturer(Answer smpManufacturerInformation)
{
    return readIdentity(smpManufacturerInformation, 12);
}

std::string readSerialNumber(Answer inquiryPage80)
{
    return text(inquiryPage80, 4, byte(inquiryPage80, 3));
}

std::string trimmed(std::string const& text)
{
    auto const begin = std::min(text.find_first_not_of(' '), text.size());
    return text.substr(begin, text.find_last_not_of(' ') + 1 - begin);
}

std::optional<Capacity> readCapacity10(Answer capacity)
{
    auto const lastBlock = number(capacity, 0, 4);
    if (lastBlock == 0xFFFFFFFF)
        return std::nullopt;
    return Capacity{lastBlock + 1, static_cast<uint32_t>(number(capacity, 4, 4))};
}

Capacity readCapacity16(Answer capacity)
{
    return {number(capacity, 0, 8) + 1, static_cast<uint32_t>(number(capacity, 8, 4))};
}

uint16_t readRotationRate(Answer inquiryPageB1)
{
    return static_cast<uint16_t>(number(inquiryPageB1, 4, 2));
}

bool readFailurePrediction(Answer logPage2F)
{
    return byte(logPage2F, 8) == 0x5D;
}

std::optional<Enclosure> readEnclosure(Answer configurationPage, Answer statusPage)
{
    auto const generation = [](Answer page) { return number(page, 4, 4); };
    if (byte(configurationPage, 0) != 0x01 || byte(statusPage, 0) != 0x02 ||
        generation(configurationPage) != generation(statusPage))
        return std::nullopt;

    // The enclosure and those within it are described first, then the types of their elements.
    size_t type = 8;
    unsigned types = 0;
    for (int enclosures = 1 + byte(configurationPage, 1); enclosures > 0; --enclosures) {
        types += byte(configurationPage, type + 2);
        type += 4 + byte(configurationPage, type + 3);
    }

    Enclosure enclosure;
    size_t element = 8;
    for (; types > 0; --types, type += 4) {
        element += 4; // tells of all elements of the type together
        for (unsigned left = byte(configurationPage, type + 1); left > 0; --left, element += 4)
            count(byte(configurationPage, type), byte(statusPage, element), enclosure);
    }
    return enclosure;
}

} // namespace scsi
