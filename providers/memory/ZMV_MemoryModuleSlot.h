/*
 * Declares the CIM element for a memory module socket, which reads its values from a
 * MemoryMRAMemModuleSlotObject record.
 */
#pragma once

#include "MemoryMRA.h"
#include "MemoryPlace.h"

namespace ZMV {

class ZMV_MemoryModuleSlot final : public MemoryElement<"ZMV_MemoryModuleSlot", MemoryMRAMemModuleSlotObject> {
public:
    using MemoryElement::MemoryElement;

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
};

} // namespace ZMV
