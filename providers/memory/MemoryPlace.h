#pragma once

#include "Association.h"
#include "Element.h"
#include "orbmc.h"

namespace ZMV {

// The place of a slot for a memory board, or of a socket for a memory module. It is also the place of the installed
// board or module.
struct MemoryPlace {
    physloc_t location; // of the slot or socket; BMC_physloc_NULL if it's unknown
    int number;         // number of the board, or index of the socket on its board; only used in IDs without a location
    std::optional<unsigned char> processor; // number of the processor that the memory belongs to

    // Returns an ID like "VRT:ZMV_MemoryModule:1-03".
    std::string makeId(char const* className) const;
    // Returns the element's name, followed by its location: "Memory Board Slot MemoryBoard=2 on Processor 1". The last
    // parameter replaces an unknown location.
    std::string makeDisplayName(std::string const& elementName,
                                char const* unknownLocation = "Unknown Physical Location") const;
};

// Returns the place that the record of a board or module contains.
template <class Data>
MemoryPlace getPlace(Data const& data, int number)
{
    return {getValue<physloc_t>(data, &Data::getSlotPhysLoc).value_or(BMC_physloc_NULL), number,
            getValue(data, &Data::getProcNumber)};
}

// The common base class of memory boards, memory modules and their slots.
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
