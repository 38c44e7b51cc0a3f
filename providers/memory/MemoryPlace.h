#pragma once

#include "Association.h"
#include "Element.h"
#include "orbmc.h"

namespace ZMV {

// Describes where a memory board or a memory module is. A slot or socket has the same MemoryPlace as the board or
// module in it.
struct MemoryPlace {
    physloc_t location; // BMC_physloc_NULL if the location is unknown
    // The number of the board, or the index of the module's socket on its board. Only used for the ID, and only if
    // `location` contains no numbers, or if its type or kind is unknown.
    int fallbackNumber;
    std::optional<unsigned char> processor; // number of the processor that the memory belongs to

    // Returns an ID like "VRT:ZMV_MemoryModule:1-03" for the module in socket 3 of board 1.
    std::string makeId(char const* className) const;
    // Returns elementName followed by the location, for example "Memory Board Slot MemoryBoard=2 on Processor 1". If
    // the location is unknown, the name contains the text unknownLocation instead.
    std::string makeDisplayName(std::string const& elementName,
                                char const* unknownLocation = "Unknown Physical Location") const;
};

// Makes the place of a board or module from its record and from its number (see MemoryPlace::fallbackNumber).
template <class Data>
MemoryPlace makePlace(Data const& data, int fallbackNumber)
{
    return {getValue<physloc_t>(data, &Data::getSlotPhysLoc).value_or(BMC_physloc_NULL), fallbackNumber,
            getValue(data, &Data::getProcNumber)};
}

// The base class of all instances that describe memory boards, memory modules, and the slots and sockets for them.
template <Name ClassName, class Data>
class MemoryElement : public PhysicalElement {
public:
    MemoryElement(Publisher const& publisher, MemoryPlace const& place, Data const& data)
        : PhysicalElement(publisher, ClassName.text, place.makeId(ClassName.text)), _place(place), _data(data)
    {
    }

    std::string const& getId() const { return tag(); }
    Data const& getData() const { return _data; }

protected:
    MemoryPlace const _place;
    Data const _data;
};

} // namespace ZMV
