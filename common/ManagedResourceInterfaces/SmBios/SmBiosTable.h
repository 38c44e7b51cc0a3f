// The table as the firmware lays it out: an entry point that describes it, and one structure after another.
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
    int result;
};

// A structure: fields at fixed offsets, then numbered texts. A field that does not lie within the structure's stated
// length reads as 0 or empty. The table's bytes must outlive it.
class Structure {
public:
    Structure(Bytes fields, std::vector<std::string_view> texts) : _fields(fields), _texts(std::move(texts)) {}

    uint8_t type() const { return u8(0); }
    uint8_t length() const { return u8(1); }
    uint16_t handle() const { return u16(2); }

    bool holds(size_t offset, size_t size) const { return offset + size <= _fields.size(); }
    uint8_t u8(size_t offset) const { return number<uint8_t>(offset); }
    uint16_t u16(size_t offset) const { return number<uint16_t>(offset); }
    uint32_t u32(size_t offset) const { return number<uint32_t>(offset); }

    template <size_t size>
    std::array<uint8_t, size> bytes(size_t offset) const
    {
        std::array<uint8_t, size> result = {};
        if (holds(offset, size))
            std::ranges::copy(_fields.subspan(offset, size), result.begin());
        return result;
    }

    // The text whose number, counted from 1, stands at the offset.
    std::string text(size_t offset) const;
    std::vector<std::string_view> const& texts() const { return _texts; }

private:
    template <class Number>
    Number number(size_t offset) const
    {
        return holds(offset, sizeof(Number)) ? readLittleEndian<Number>(_fields, offset) : Number{0};
    }

    Bytes _fields;
    std::vector<std::string_view> _texts;
};

struct TableExtent {
    size_t bytes;      // at most
    size_t structures; // at most; 0: up to the structure that marks the end
};

TableExtent readEntryPoint(Bytes entryPoint);                       // throws TableError
std::vector<Structure> splitTable(Bytes table, TableExtent extent); // throws TableError
std::unique_ptr<DmiElement> decode(Structure const& structure);     // null for a kind without a record

std::string legible(std::string_view text); // valid, without blanks around it

} // namespace smbios
