// Readers of what the devices behind a SAS adapter answer, in the public formats of SCSI, of its enclosure services and
// of SMP. Any bytes will do: what an answer doesn't hold is blank or 0.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>

namespace scsi {

using Answer = std::span<uint8_t const>;

// Texts as long as their fields, with the blanks at the end.
struct Identity {
    std::string vendor;
    std::string product;
    std::string revision;
};
Identity readInquiry(Answer inquiry);
Identity readManufacturer(Answer smpManufacturerInformation);
std::string readSerialNumber(Answer inquiryPage80);
std::string trimmed(std::string const& text); // without the blanks around it

struct Capacity {
    uint64_t blockCount = 0;
    uint32_t blockSize = 0;
};
// None: there are more blocks than this answer can tell.
std::optional<Capacity> readCapacity10(Answer capacity);
Capacity readCapacity16(Answer capacity);

// Revolutions per minute; 0 not told, 1 solid state.
uint16_t readRotationRate(Answer inquiryPageB1);
bool readFailurePrediction(Answer logPage2F);

// How many of an enclosure's elements of one type are in which state.
struct Elements {
    unsigned good = 0;
    unsigned warning = 0;
    unsigned failed = 0;
    unsigned absent = 0;
    unsigned unknown = 0;
};
struct Enclosure {
    unsigned bays = 0;
    Elements powerSupplies;
    Elements fans;
    Elements temperatures;
};
// None when the pages don't belong together.
std::optional<Enclosure> readEnclosure(Answer configurationPage, Answer statusPage);

} // namespace scsi
