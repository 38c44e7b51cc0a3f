#pragma once

#include "Location.h"
#include "MemoryMRA.h"
#include "MemoryPlace.h"

namespace ZMV {

// The common base class of the locations of slots for memory boards and of sockets for memory modules.
class MemorySlotLocation : public LocationElement {
protected:
    // The element name is the first part of the name that clients see, for example "Memory Board Slot Location ".
    MemorySlotLocation(Publisher const& publisher, char const* className, char const* elementName,
                       MemoryPlace const& place)
        : LocationElement(publisher, className, place.makeId(className), formatLocation(place.location)),
          _elementName(elementName),
          _place(place)
    {
    }

private:
    // Returns the property "ElementLocationTagDesc", which shows what kind of location this is.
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
