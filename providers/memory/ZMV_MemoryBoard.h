#pragma once

#include "MemoryMRA.h"
#include "MemoryPlace.h"

namespace ZMV {

// Publishes a memory board. On servers without memory boards, where each processor has its own memory sockets, each
// instance describes the memory of one processor.
class ZMV_MemoryBoard final : public MemoryElement<"ZMV_MemoryBoard", MemoryMRAMemBoardSlotObject> {
public:
    using MemoryElement::MemoryElement;

    std::string getDisplayName() const { return _place.makeDisplayName("Physical Memory ", "System Mainboard"); }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
};

} // namespace ZMV
