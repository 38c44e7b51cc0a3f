#pragma once

#include "MemoryMRA.h"
#include "MemoryPlace.h"

namespace ZMV {

// Publishes a memory board. On servers whose memory belongs to the processors, each instance stands for the memory of
// one processor.
class ZMV_MemoryBoard final : public MemoryElement<"ZMV_MemoryBoard", MemoryMRAMemBoardSlotObject> {
public:
    using MemoryElement::MemoryElement;

    std::string getDisplayName() const { return _place.makeDisplayName("Physical Memory ", "System Mainboard"); }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
};

} // namespace ZMV
