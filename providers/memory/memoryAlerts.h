#pragma once

#include "Alert.h"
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

inline constexpr AlertClass memoryIndication = {"ZMV_MemoryIndication", 8};

// That it is degraded; of the set also that it is so no longer.
Alert memoryAlert(ZMV_MemoryModule const& module);
Alert memoryAlert(ZMV_MemoryBoard const& board);
Alert memoryAlert(ZMV_MemoryRedundancySet const& set, bool isRestored);

} // namespace ZMV
