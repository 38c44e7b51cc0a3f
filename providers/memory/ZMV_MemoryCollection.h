#pragma once

#include "Element.h"
#include "MemoryMRA.h"

namespace ZMV {

// Publishes the group of all memory boards and modules. The status of the group is the worst status of its members.
class ZMV_MemoryCollection final : public IdentifiedElement {
public:
    ZMV_MemoryCollection(Publisher const& publisher, std::vector<MemoryMRAMemBoardSlotObject> const& boards);

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    operationalStatus const _status;
};

} // namespace ZMV
