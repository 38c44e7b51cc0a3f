/*
 * Publishes the slot of a memory board, using the same kind of record as the board.
 */
#pragma once

#include "MemoryMRA.h"
#include "MemoryPlace.h"

namespace ZMV {

class ZMV_MemoryBoardSlot final : public MemoryElement<"ZMV_MemoryBoardSlot", MemoryMRAMemBoardSlotObject> {
public:
    using MemoryElement::MemoryElement;

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
};

} // namespace ZMV
