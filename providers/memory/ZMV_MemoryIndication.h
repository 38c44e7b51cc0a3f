#pragma once

#include "AlertSender.h"
#include "ZMV_MemoryBoard.h"
#include "ZMV_MemoryModule.h"
#include "ZMV_MemoryRedundancySet.h"

namespace ZMV {

enum MemoryEvent : int {
    memoryModuleDegraded = 1,
    memoryBoardDegraded = 2,
    memoryRedundancyDegraded = 3,
    memoryRedundancyRestored = 4,
};

class ZMV_MemoryIndication final : public AlertSender {
public:
    explicit ZMV_MemoryIndication(Publisher const& by) : AlertSender(by, "ZMV_MemoryIndication", 8) {}

    // That it is degraded; of the set also that it is so no longer.
    void sendIndication(ZMV_MemoryModule const& module, CmpiCpp::CmpiContext const& context);
    void sendIndication(ZMV_MemoryBoard const& board, CmpiCpp::CmpiContext const& context);
    void sendIndication(ZMV_MemoryRedundancySet const& set, bool isRestored, CmpiCpp::CmpiContext const& context);
};

} // namespace ZMV
