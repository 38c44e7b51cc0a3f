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

constexpr uint8_t notSet = 0xFF;

SharedHandle<std::unique_ptr<PCIMRI>> pci([] { return std::make_unique<PCIMRI>(Logger("ZMVPhysloc")); });

// Whether the server has cells, or else blades; nothing until the BMC has told it once.
std::optional<bool> hasCells()
{
    static std::mutex mutex;
    static std::optional<bool> known;
    std::lock_guard const lock(mutex);
    if (known)
        return known;
    if (auto const server = openBmc())
        known = server->manufacturerId == settings::ipmiManufacturer &&
                (server->productId == 0x1000 || server->productId == 0x1001);
    return known;
}

struct Board {
    char const* name;
    unsigned short code;
    bool zeroIsMainboard;
};
constexpr Board processorBoard{"ProcessorBoard=", 0, false};
constexpr Board memoryBoard{"MemoryBoard=", 1, true};

// What byte 2 numbers in a record of a type and kind, and the sort of board that byte 3 numbers.
struct Element {
    int type;
    int kind;
    char const* name; // null: nothing but the board
    Board const* board;
    unsigned short code = 0;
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

// What the element sits in, from the inside out: the byte that numbers it, and how it is called.
struct Enclosure {
    size_t byte;
    char const* name;
    unsigned short code;
};
constexpr Enclosure blade{4, " Blade=", 14};
constexpr Enclosure cell{4, " Cell=", 10};

std::array<Enclosure, 4> enclosures(bool inCell)
{
    return {inCell ? cell : blade, {5, " Chassis=", 9}, {6, " Bay=", 2}, {7, " Cabinet=", 7}};
}

int typeOf(physloc_t const& location)
{
    return location.bytes[0] >> 4;
}

bool isSet(physloc_t const& location, size_t byte)
{
    return location.bytes[byte] != notSet;
}

// Whether the location's number of a cell or blade is that of a cell. Without that number there is nothing to ask.
std::optional<bool> isInCell(physloc_t const& location)
{
    return isSet(location, cell.byte) ? hasCells() : false;
}

// Null for a record that names no element.
Element const* elementOf(physloc_t const& location)
{
    auto const* found = std::ranges::find_if(elements, [&](Element const& element) {
        return element.type == typeOf(location) &&
               (element.kind == anyKind || element.kind == ZMVPhysloc::kindOf(location));
    });
    return found == std::end(elements) ? nullptr : found;
}

// Empty when there is none.
std::string elementNumber(Element const& element, physloc_t const& location)
{
    if (!element.name || !isSet(location, 2))
        return {};
    if (!element.hexadecimal)
        return std::to_string(location.bytes[2]);
    bool const hasThirdDigit = element.board && isSet(location, 1); // only a memory socket's number may have one
    char text[8];
    std::snprintf(text, sizeof text, hasThirdDigit ? "%02X%X" : "%02X", location.bytes[2], location.bytes[1] & 0x0F);
    return text;
}

std::string boardText(Board const& board, uint8_t number)
{
    auto const mainboard = number == notSet || (number == 0 && board.zeroIsMainboard);
    return mainboard ? "System Mainboard" : board.name + std::to_string(number);
}

std::string elementText(Element const& element, physloc_t const& location)
{
    auto const number = elementNumber(element, location);
    auto const name = number.empty() ? "" : element.name + ("=" + number);
    if (!element.board)
        return number.empty() ? element.name : name;
    auto const fan = typeOf(location) <= 2 && ZMVPhysloc::kindOf(location) == 2;
    return (fan ? "Fan for " : "") + name + (number.empty() ? "" : " on ") +
           boardText(*element.board, location.bytes[3]);
}

std::string enclosureText(physloc_t const& location, bool inCell)
{
    std::string text;
    for (auto const& enclosure : enclosures(inCell)) {
        if (isSet(location, enclosure.byte))
            text.insert(0, enclosure.name + std::to_string(location.bytes[enclosure.byte]));
    }
    return text.empty() ? "" : " in" + text;
}

// A number of the location and the code of what it numbers.
struct Part {
    std::string value;
    unsigned short code;
};

// From the inside out; none for a record that names no element. The kind of server changes nothing but a code.
std::vector<Part> partsOf(physloc_t const& location, bool inCell)
{
    std::vector<Part> parts;
    auto const* element = elementOf(location);
    if (!element)
        return parts;
    auto const add = [&](size_t byte, unsigned short code) {
        if (isSet(location, byte))
            parts.push_back({std::to_string(location.bytes[byte]), code});
    };
    if (auto const number = elementNumber(*element, location); !number.empty())
        parts.push_back({number, element->code});
    if (element->board)
        add(3, element->board->code);
    for (auto const& enclosure : enclosures(inCell))
        add(enclosure.byte, enclosure.code);
    return parts;
}

} // namespace

int ZMVPhysloc::init(int const& flags)
{
    if (flags & 1)
        pci.addUser();
    int const failedLists = flags & 1 && !pci.open();
    int const failedBmc = flags & 2 && !hasCells();
    return failedLists + failedBmc;
}

int ZMVPhysloc::close(int const& flags)
{
    if (flags & 1)
        pci.removeUser();
    return 0;
}

std::string ZMVPhysloc::physlocToHWLocation(physloc_t const& location)
{
    auto const* element = elementOf(location);
    auto const inCell = element ? isInCell(location) : std::nullopt;
    if (!inCell)
        return "Unknown Physical Location";
    return elementText(*element, location) + enclosureText(location, *inCell);
}

int ZMVPhysloc::createLocationInfoVectors(physloc_t const& location, std::vector<std::string>* values,
                                          std::vector<unsigned short>* codes)
{
    auto const inCell = isInCell(location);
    if (!inCell)
        return 2;
    for (auto const& part : partsOf(location, *inCell)) {
        values->push_back(part.value);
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
    auto const parts = partsOf(location, false);
    for (auto const& part : parts)
        id.insert(0, part.value + (id.empty() ? "" : "-"));
    if (typeOf(location) == 9)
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
        // A card's functions share its slot; each onboard function is a device of its own.
        auto place = slot.address;
        if (!slot.embedded)
            place.function = address.function;
        return place == address;
    });
    location = BMC_physloc_NULL;
    if (found == lists->slots.end())
        return 1;
    location.bytes[0] = 0x80 | (found->embedded ? embedded : inSlot);
    location.bytes[2] = found->slotNumber;
    return 0;
}

} // namespace ZMV
