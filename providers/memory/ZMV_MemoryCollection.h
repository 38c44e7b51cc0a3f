#pragma once

#include "Element.h"
#include "MemoryMRA.h"

namespace ZMV {

// Publishes the group of all memory boards and modules. The status of the group is the worst status of its members.
// While new memory errors can't be read, the status is "unknown" instead of "OK".
class ZMV_MemoryCollection final : public IdentifiedElement {
public:
    ZMV_MemoryCollection(Publisher const& publisher, std::vector<MemoryMRAMemBoardSlotObject> const& boards);

    void setMemoryHanging(bool isHanging) { _isMemoryHanging = isHanging; } // see gIsMemoryHanging()

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    operationalStatus const _status; // the worst status of the members
    bool _isMemoryHanging = false;
};

} // namespace ZMV
