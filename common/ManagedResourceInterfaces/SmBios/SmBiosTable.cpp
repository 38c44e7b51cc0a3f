#include "SmBiosTable.h"

#include "toValidText.h"

#include <numeric>

using namespace std::string_view_literals;

namespace smbios {

namespace {

constexpr size_t headerLength = 4;
constexpr uint8_t endOfTable = 127;

std::string_view viewAsText(Bytes bytes)
{
    return {reinterpret_cast<char const*>(bytes.data()), bytes.size()};
}

uint8_t sumBytes(Bytes bytes)
{
    return std::accumulate(bytes.begin(), bytes.end(), uint8_t{0}, std::plus<uint8_t>());
}

// Throws TableError if the length is invalid, or if the sum of the first `length` bytes is not 0.
void checkLengthAndChecksum(Bytes bytes, size_t length, size_t minimumLength)
{
    if (length < minimumLength || length > bytes.size() || sumBytes(bytes.first(length)) != 0)
        throw TableError(5, "entry point with a wrong checksum");
}

// Splits a sequence of strings that are separated by null characters.
std::vector<std::string_view> splitTexts(std::string_view texts)
{
    std::vector<std::string_view> result;
    while (!texts.empty()) {
        auto const end = std::min(texts.find('\0'), texts.size());
        result.push_back(texts.substr(0, end));
        texts.remove_prefix(std::min(end + 1, texts.size()));
    }
    return result;
}

// Parses the first structure in `rest`, the part of the table that has not been parsed yet. Removes the structure from
// `rest` and returns it.
Structure takeFirstStructure(Bytes& rest)
{
    size_t const length = rest.size() < headerLength ? 0 : rest[1];
    if (length < headerLength || length > rest.size())
        throw TableError(3, "structure with a bad length");
    auto const texts = viewAsText(rest.subspan(length));
    auto const end = texts.find("\0\0"sv);
    if (end == texts.npos)
        throw TableError(3, "structure without an end");
    Structure structure(rest.first(length), splitTexts(texts.substr(0, end)));
    rest = rest.subspan(length + end + 2);
    return structure;
}

} // namespace

std::string cleanUpText(std::string_view text)
{
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    return ZMV::toValidText(text.substr(0, text.find_last_not_of(' ') + 1));
}

std::string Structure::readText(size_t offset) const
{
    auto const number = readU8(offset);
    return number == 0 || number > _texts.size() ? "" : cleanUpText(_texts[number - 1]);
}

TableExtent readEntryPoint(Bytes entryPoint)
{
    auto const text = viewAsText(entryPoint);
    if (text.starts_with("_SM3_")) {
        checkLengthAndChecksum(entryPoint, readLittleEndian<uint8_t>(entryPoint, 6), 24);
        return {readLittleEndian<uint32_t>(entryPoint, 12), 0};
    }
    if (!text.starts_with("_SM_"))
        throw TableError(4, "entry point without its anchor");
    checkLengthAndChecksum(entryPoint, readLittleEndian<uint8_t>(entryPoint, 5), 30);
    auto const inner = entryPoint.subspan(16);
    if (!viewAsText(inner).starts_with("_DMI_"))
        throw TableError(4, "entry point without its inner anchor");
    checkLengthAndChecksum(inner, 15, 15);
    return {readLittleEndian<uint16_t>(inner, 6), readLittleEndian<uint16_t>(inner, 12)};
}

std::vector<Structure> splitTable(Bytes table, TableExtent extent)
{
    std::vector<Structure> structures;
    auto rest = table.first(std::min(table.size(), extent.bytes));
    while (!rest.empty()) {
        structures.push_back(takeFirstStructure(rest));
        // If the entry point contains the number of structures, continue after the end-of-table structure, because
        // other structures may follow it.
        if (extent.structures == 0 ? structures.back().type() == endOfTable : structures.size() == extent.structures)
            break;
    }
    return structures;
}

} // namespace smbios
