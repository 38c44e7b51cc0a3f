// Parses the SMBIOS data of the firmware. The data consists of a table, which is a sequence of structures, and an entry
// point, which contains the size of the table.
#pragma once

#include "LittleEndian.h"
#include "SmBios.h"

#include <algorithm>
#include <stdexcept>
#include <string_view>

namespace smbios {

using Bytes = std::span<uint8_t const>;

struct TableError : std::runtime_error {
    TableError(int scanResult, std::string const& text) : std::runtime_error(text), result(scanResult) {}
    int result; // what SmBios::scan() returns for this error
};

// A structure of the table. It consists of fields at fixed offsets, followed by strings. Fields beyond the length of
// the structure are read as 0 or empty. This object refers to the bytes of the table and doesn't copy them.
class Structure {
public:
    Structure(Bytes fields, std::vector<std::string_view> texts) : _fields(fields), _texts(std::move(texts)) {}

    uint8_t type() const { return readU8(0); }
    uint8_t length() const { return readU8(1); } // length of the fields in bytes, without the strings
    uint16_t handle() const { return readU16(2); }

    bool contains(size_t offset, size_t size) const { return offset + size <= _fields.size(); }
    uint8_t readU8(size_t offset) const { return readNumber<uint8_t>(offset); }
    uint16_t readU16(size_t offset) const { return readNumber<uint16_t>(offset); }
    uint32_t readU32(size_t offset) const { return readNumber<uint32_t>(offset); }

    template <size_t size>
    std::array<uint8_t, size> readBytes(size_t offset) const
    {
        std::array<uint8_t, size> result = {};
        if (contains(offset, size))
            std::ranges::copy(_fields.subspan(offset, size), result.begin());
        return result;
    }

    // Returns the string whose number is stored in the field at this offset. The first string has the number 1. Returns
    // an empty string if there is no string with this number.
    std::string readText(size_t offset) const;
    std::vector<std::string_view> const& texts() const { return _texts; }

private:
    template <class Number>
    Number readNumber(size_t offset) const
    {
        return contains(offset, sizeof(Number)) ? readLittleEndian<Number>(_fields, offset) : Number{0};
    }

    Bytes _fields;
    std::vector<std::string_view> _texts;
};

// Describes where the table ends. `bytes` is an upper limit: the table may end earlier.
struct TableExtent {
    size_t bytes;
    size_t structures; // number of structures; 0: unknown, so an end-of-table structure marks the end
};

// Reads from the entry point where the table ends. Throws TableError if the entry point is invalid.
TableExtent readEntryPoint(Bytes entryPoint);
// Splits the table into its structures. Throws TableError if a structure is invalid.
std::vector<Structure> splitTable(Bytes table, TableExtent extent);

// Converts a structure to a record. Returns null if there is no record class for this type of structure, or if the
// structure is too short.
std::unique_ptr<DmiElement> decodeStructure(Structure const& structure);

// Removes spaces at both ends, and escapes control characters and invalid UTF-8.
std::string cleanUpText(std::string_view text);

} // namespace smbios
