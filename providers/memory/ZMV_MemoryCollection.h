#pragma once

#include "Element.h"
#include "MemoryMRA.h"

namespace ZMV {

// All of the memory, with its status as one.
class ZMV_MemoryCollection final : public IdentifiedElement {
public:
    ZMV_MemoryCollection(Publisher const& publisher, std::vector<MemoryMRAMemBoardSlotObject> const& boards);

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    operationalStatus const _status;
};

} // namespace ZMV
