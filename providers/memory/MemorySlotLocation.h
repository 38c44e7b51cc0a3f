#pragma once

#include "Location.h"
#include "MemoryMRA.h"
#include "MemoryPlace.h"

namespace ZMV {

// The location of a slot for a memory board, or of a socket for a memory module.
class MemorySlotLocation : public LocationElement {
protected:
    // Clients see a name that begins with elementName, for example "Memory Board Slot Location ", and ends with the
    // location.
    MemorySlotLocation(Publisher const& publisher, char const* className, char const* elementName,
                       MemoryPlace const& place)
        : LocationElement(publisher, className, place.makeId(className), formatLocation(place.location)),
          _elementName(elementName),
          _place(place)
    {
    }

private:
    // Returns the value of the property "ElementLocationTagDesc", which is different for boards and modules.
    virtual uint16_t getLocationTagKind() const = 0;
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    char const* const _elementName;
    MemoryPlace const _place;
};

class ZMV_MemoryBoardSlotLocation final : public MemorySlotLocation {
public:
    ZMV_MemoryBoardSlotLocation(Publisher const& publisher, MemoryPlace const& place)
        : MemorySlotLocation(publisher, "ZMV_MemoryBoardSlotLocation", "Memory Board Slot Location ", place)
    {
    }

private:
    uint16_t getLocationTagKind() const override { return gMem_UseProcessorNumbers() ? 13 : 9; }
};

class ZMV_MemoryModuleSlotLocation final : public MemorySlotLocation {
public:
    ZMV_MemoryModuleSlotLocation(Publisher const& publisher, MemoryPlace const& place)
        : MemorySlotLocation(publisher, "ZMV_MemoryModuleSlotLocation", "Memory Module Socket Location ", place)
    {
    }

private:
    uint16_t getLocationTagKind() const override { return 8; }
};

} // namespace ZMV
