// Parses the responses of devices behind a SAS adapter, in the public formats of SCSI, SCSI enclosure services and SMP.
// The functions accept responses of any length and content. If a response is too short, the missing fields are blank
// or 0.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>

namespace scsi {

using Response = std::span<uint8_t const>;

// The strings are padded with blanks to the lengths of their fields.
struct Identity {
    std::string vendor;
    std::string product;
    std::string revision;
};
Identity parseInquiry(Response inquiry);
Identity parseManufacturer(Response smpManufacturerInformation);
std::string parseSerialNumber(Response inquiryPage80);
std::string trim(std::string const& text); // removes blanks at both ends

struct Capacity {
    uint64_t blockCount = 0;
    uint32_t blockSize = 0;
};
// Parses the response to READ CAPACITY (10). Returns std::nullopt if the drive has too many blocks for this response.
// In this case, send READ CAPACITY (16) and call parseCapacity16().
std::optional<Capacity> parseCapacity10(Response capacity);
Capacity parseCapacity16(Response capacity);

// Returns the revolutions per minute, 0 if the drive doesn't report them, or 1 for a solid-state drive.
uint16_t parseRotationRate(Response inquiryPageB1);
bool isFailurePredicted(Response logPage2F);

// Counts the elements of one type in an enclosure by their state. For fans, for example, `failed` is the number of
// failed fans.
struct ElementCounts {
    unsigned good = 0;
    unsigned warning = 0;
    unsigned failed = 0;
    unsigned absent = 0;
    unsigned unknown = 0;
};
struct Enclosure {
    unsigned bays = 0;
    ElementCounts powerSupplies;
    ElementCounts fans;
    ElementCounts temperatures;
};
// Returns std::nullopt if a response doesn't contain the expected page, or if the configuration of the enclosure has
// changed between the two responses.
std::optional<Enclosure> parseEnclosure(Response configurationPage, Response statusPage);

} // namespace scsi
