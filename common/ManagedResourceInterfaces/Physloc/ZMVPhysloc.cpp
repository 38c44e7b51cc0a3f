#include "ZMVPhysloc.h"

#include "BmcSession.h"
#include "PCIMRI.h"
#include "ZMVSettings.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <mutex>
#include <optional>

namespace ZMV {

namespace {

constexpr uint8_t notSet = 0xFF; // value of a byte that contains no number

SharedHandle<std::unique_ptr<PCIMRI>> pci([] { return std::make_unique<PCIMRI>(Logger("ZMVPhysloc")); });

// Returns whether the server consists of cells. Returns std::nullopt until the BMC has responded once.
std::optional<bool> isCellularServer()
{
    static std::mutex mutex;
    static std::optional<bool> hasCells;
    std::lock_guard const lock(mutex);
    if (hasCells)
        return hasCells;
    if (auto const bmc = openBmc())
        hasCells =
            bmc->manufacturerId == settings::ipmiManufacturer && (bmc->productId == 0x1000 || bmc->productId == 0x1001);
    return hasCells;
}

struct Board {
    char const* name;
    unsigned short code;  // the code that createLocationInfoVectors returns for such a board
    bool zeroIsMainboard; // true if the board with the number 0 is the system mainboard
};
constexpr Board processorBoard{"ProcessorBoard=", 0, false};
constexpr Board memoryBoard{"MemoryBoard=", 1, true};

// Describes one sort of part, for example CPU sockets, and how its locations are stored. All these locations have the
// same type. They also have the same kind, unless `kind` is anyKind. Byte 2 of a location is the number of the part,
// and byte 3 is the number of its board.
struct Element {
    int type;
    int kind;
    char const* name;        // null if the location is the board itself
    Board const* board;      // null if the part is not on a board
    unsigned short code = 0; // the code that createLocationInfoVectors returns for such a part
    bool hexadecimal = false;
};
constexpr int anyKind = -1;
constexpr Element elements[] = {
    {1, anyKind, "CPUSocket", &processorBoard, 4},
    {2, anyKind, "CPUSocket", &processorBoard, 4},
    {4, anyKind, "PowerSupplySlot", nullptr, 8},
    {6, 3, "CabinetFan", nullptr, 11, true},
    {6, 4, "CardCageFan", nullptr, 11},
    {7, 0x2, nullptr, &memoryBoard},
    {7, 0x4, "Socket", &memoryBoard, 5, true},
    {7, 0x9, "Socket", &memoryBoard, 5, true},
    {7, 0xA, nullptr, &memoryBoard},
    {8, ZMVPhysloc::inSlot, "Slot", nullptr, 3},
    {8, anyKind, "Embedded Controller", nullptr, 12},
    {9, 5, "CellFan", nullptr, 11},
};

// Something that contains parts of the server, for example a chassis.
struct Enclosure {
    size_t byte; // index of the byte that contains the number of the enclosure
    char const* name;
    unsigned short code; // the code that createLocationInfoVectors returns for such an enclosure
};
constexpr Enclosure blade{4, " Blade=", 14};
constexpr Enclosure cell{4, " Cell=", 10};

// Returns all kinds of enclosures, beginning with the innermost.
std::array<Enclosure, 4> getEnclosureKinds(bool isInCell)
{
    return {isInCell ? cell : blade, {5, " Chassis=", 9}, {6, " Bay=", 2}, {7, " Cabinet=", 7}};
}

int getLocationType(physloc_t const& location)
{
    return location.bytes[0] >> 4;
}

bool isByteSet(physloc_t const& location, size_t byte)
{
    return location.bytes[byte] != notSet;
}

// Returns whether the location is in a cell. Returns std::nullopt if byte 4 contains the number of a cell or blade, but
// the BMC hasn't reported yet whether the server has cells or blades.
std::optional<bool> isInCell(physloc_t const& location)
{
    return isByteSet(location, cell.byte) ? isCellularServer() : false;
}

// Returns null if the type or kind of the location is unknown.
Element const* findElement(physloc_t const& location)
{
    auto const* found = std::ranges::find_if(elements, [&](Element const& element) {
        return element.type == getLocationType(location) &&
               (element.kind == anyKind || element.kind == ZMVPhysloc::getKind(location));
    });
    return found == std::end(elements) ? nullptr : found;
}

// Formats the number of the part that is at a location. Returns an empty string if the location doesn't contain this
// number, or if it is the location of a board.
std::string formatElementNumber(Element const& element, physloc_t const& location)
{
    if (!element.name || !isByteSet(location, 2))
        return {};
    if (!element.hexadecimal)
        return std::to_string(location.bytes[2]);
    // The number of a memory socket may have a third digit, which is in byte 1.
    bool const hasThirdDigit = element.board && isByteSet(location, 1);
    char text[8];
    std::snprintf(text, sizeof text, hasThirdDigit ? "%02X%X" : "%02X", location.bytes[2], location.bytes[1] & 0x0F);
    return text;
}

std::string describeBoard(Board const& board, uint8_t number)
{
    auto const isMainboard = number == notSet || (number == 0 && board.zeroIsMainboard);
    return isMainboard ? "System Mainboard" : board.name + std::to_string(number);
}

// Returns, for example, "CPUSocket=1 on System Mainboard".
std::string describeElement(Element const& element, physloc_t const& location)
{
    auto const number = formatElementNumber(element, location);
    auto const name = number.empty() ? "" : element.name + ("=" + number);
    if (!element.board)
        return number.empty() ? element.name : name;
    auto const isFan = getLocationType(location) <= 2 && ZMVPhysloc::getKind(location) == 2;
    return (isFan ? "Fan for " : "") + name + (number.empty() ? "" : " on ") +
           describeBoard(*element.board, location.bytes[3]);
}

// Returns, for example, " in Cabinet=7 Bay=6", or an empty string if the location contains no number of an enclosure.
std::string describeEnclosures(physloc_t const& location, bool isInCell)
{
    std::string text;
    for (auto const& enclosure : getEnclosureKinds(isInCell)) {
        if (isByteSet(location, enclosure.byte))
            text.insert(0, enclosure.name + std::to_string(location.bytes[enclosure.byte]));
    }
    return text.empty() ? "" : " in" + text;
}

// A number in a location, and a code that shows whether this is, for example, the number of a slot or of a cabinet.
struct NumberedPart {
    std::string number;
    unsigned short code;
};

// Returns the numbers of the location, beginning with the innermost part. Returns an empty list if the type or
// kind of the location is unknown. The parameter `isInCell` influences the codes, but not the numbers.
std::vector<NumberedPart> getNumberedParts(physloc_t const& location, bool isInCell)
{
    std::vector<NumberedPart> parts;
    auto const* element = findElement(location);
    if (!element)
        return parts;
    auto const addIfByteSet = [&](size_t byte, unsigned short code) {
        if (isByteSet(location, byte))
            parts.push_back({std::to_string(location.bytes[byte]), code});
    };
    if (auto const number = formatElementNumber(*element, location); !number.empty())
        parts.push_back({number, element->code});
    if (element->board)
        addIfByteSet(3, element->board->code);
    for (auto const& enclosure : getEnclosureKinds(isInCell))
        addIfByteSet(enclosure.byte, enclosure.code);
    return parts;
}

} // namespace

int ZMVPhysloc::init(int const& flags)
{
    if (flags & 1)
        pci.addUser();
    return flags & 2 && !isCellularServer();
}

int ZMVPhysloc::close(int const& flags)
{
    if (flags & 1)
        pci.removeUser();
    return 0;
}

std::string ZMVPhysloc::physlocToHWLocation(physloc_t const& location)
{
    auto const* element = findElement(location);
    auto const inCell = element ? isInCell(location) : std::nullopt;
    if (!inCell)
        return "Unknown Physical Location";
    return describeElement(*element, location) + describeEnclosures(location, *inCell);
}

int ZMVPhysloc::createLocationInfoVectors(physloc_t const& location, std::vector<std::string>* values,
                                          std::vector<unsigned short>* codes)
{
    auto const inCell = isInCell(location);
    if (!inCell)
        return 2;
    for (auto const& part : getNumberedParts(location, *inCell)) {
        values->push_back(part.number);
        codes->push_back(part.code);
    }
    return 0;
}

int ZMVPhysloc::createLocationInfoVectors(std::string const& location, std::vector<std::string>* values,
                                          std::vector<unsigned short>* codes)
{
    physloc_t record;
    if (BMC_str_to_physloc(location.c_str(), &record) != 0)
        return 1;
    return createLocationInfoVectors(record, values, codes);
}

std::string ZMVPhysloc::physlocToUniqueID(std::string const& name, physloc_t const& location, int const& number)
{
    std::string id;
    auto const parts = getNumberedParts(location, false);
    for (auto const& part : parts)
        id.insert(0, part.number + (id.empty() ? "" : "-"));
    if (getLocationType(location) == 9)
        id += "-CELL";
    if (location.bytes[0] == 0x64)
        id += "-IOC";
    return "VRT:" + name + ":" + id + (parts.empty() ? std::to_string(number) : "");
}

int ZMVPhysloc::getPCIPhysloc(pcidev_t const& address, physloc_t& location)
{
    SharedHandle<std::unique_ptr<PCIMRI>>::User const user(pci);
    auto const lists = pci.open();
    auto const found = std::ranges::find_if(lists->slots, [&](PCISlot const& slot) {
        // A slot contains all PCI functions of its card, so the function number is ignored. On the system board, each
        // function is a separate device.
        auto slotAddress = slot.address;
        if (!slot.embedded)
            slotAddress.function = address.function;
        return slotAddress == address;
    });
    location = BMC_physloc_NULL;
    if (found == lists->slots.end())
        return 1;
    location.bytes[0] = 0x80 | (found->embedded ? embedded : inSlot);
    location.bytes[2] = found->number;
    return 0;
}

} // namespace ZMV
