#pragma once

#include "Association.h"
#include "Element.h"
#include "orbmc.h"

namespace ZMV {

// Where a board or module sits: it tells the same place as its slot.
struct MemoryPlace {
    physloc_t location; // of the slot; the null location: not known
    int number;         // of the board; of a socket its position on the board. It identifies what has no location
    std::optional<unsigned char> processor;

    std::string id(char const* className) const;
    // "Memory Board Slot MemoryBoard=2 on Processor 1"; the last text stands for a location that is not known.
    std::string name(std::string const& element, char const* unplaced = "Unknown Physical Location") const;
};

template <class Data>
MemoryPlace placeOf(Data const& data, int number)
{
    return {getValue<physloc_t>(data, &Data::getSlotPhysLoc).value_or(BMC_physloc_NULL), number,
            getValue(data, &Data::getProcNumber)};
}

// A board, a module, or the slot of one.
template <Name ClassName, class Data>
class MemoryElement : public PhysicalElement {
public:
    MemoryElement(Publisher const& publisher, MemoryPlace const& place, Data const& data)
        : PhysicalElement(publisher, ClassName.text, place.id(ClassName.text)), _place(place), _data(data)
    {
    }

    std::string const& id() const { return tag(); }
    Data const& data() const { return _data; }

protected:
    MemoryPlace const _place;
    Data const _data;
};

} // namespace ZMV
