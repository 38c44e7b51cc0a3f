/*
 * Declares the memory events and the functions that turn a published memory element into an alert.
 */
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

Alert makeDegradedAlert(ZMV_MemoryModule const& module);
Alert makeDegradedAlert(ZMV_MemoryBoard const& board);
// The flag isRestored selects the event, the suffix and the trap together, so they always match.
Alert makeRedundancyAlert(ZMV_MemoryRedundancySet const& set, bool isRestored);

} // namespace ZMV
