#pragma once

#include "Location.h"
#include "MemoryMRA.h"
#include "MemoryPlace.h"

namespace ZMV {

// Where a slot is: of a board or of a module.
class MemorySlotLocation : public LocationElement {
protected:
    // The name is followed by the place.
    MemorySlotLocation(Publisher const& publisher, char const* className, char const* name, MemoryPlace const& place)
        : LocationElement(publisher, className, place.id(className), formatLocation(place.location)),
          _name(name),
          _place(place)
    {
    }

private:
    virtual uint16_t tagKind() const = 0; // as "ElementLocationTagDesc" numbers it
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    char const* const _name;
    MemoryPlace const _place;
};

class ZMV_MemoryBoardSlotLocation final : public MemorySlotLocation {
public:
    ZMV_MemoryBoardSlotLocation(Publisher const& publisher, MemoryPlace const& place)
        : MemorySlotLocation(publisher, "ZMV_MemoryBoardSlotLocation", "Memory Board Slot Location ", place)
    {
    }

private:
    uint16_t tagKind() const override { return gMem_UseProcessorNumbers() ? 13 : 9; }
};

class ZMV_MemoryModuleSlotLocation final : public MemorySlotLocation {
public:
    ZMV_MemoryModuleSlotLocation(Publisher const& publisher, MemoryPlace const& place)
        : MemorySlotLocation(publisher, "ZMV_MemoryModuleSlotLocation", "Memory Module Socket Location ", place)
    {
    }

private:
    uint16_t tagKind() const override { return 8; }
};

} // namespace ZMV
