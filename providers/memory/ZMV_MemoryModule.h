/*
 * Publishes a memory module. The constructor, inherited from MemoryElement, stores the place and
 * the record that the properties are made from.
 */
#pragma once

#include "MemoryMRA.h"
#include "MemoryPlace.h"

namespace ZMV {

class ZMV_MemoryModule final : public MemoryElement<"ZMV_MemoryModule", MemoryMRAMemModuleSlotObject> {
public:
    using MemoryElement::MemoryElement;

    std::string getDisplayName() const { return _place.makeDisplayName("Physical Memory Module "); }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
};

} // namespace ZMV
