#pragma once

#include "MemoryMRA.h"
#include "MemoryPlace.h"

namespace ZMV {

// A board, or on many servers the sockets of one processor.
class ZMV_MemoryBoard final : public MemoryElement<"ZMV_MemoryBoard", MemoryMRAMemBoardSlotObject> {
public:
    using MemoryElement::MemoryElement;

    std::string getDisplayName() const { return _place.name("Physical Memory ", "System Mainboard"); }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
};

} // namespace ZMV
