#pragma once

#include "Alert.h"
#include "operationalStatus.h"

namespace ZMV {

enum MPEvent : int {
    mpPolicyChanged = 1, // clients have changed which processors count
    mpStatusOk = 2,      // of all that count, as the next two
    mpStatusDegraded = 3,
    mpStatusError = 4,
    mpLoginThresholdReached = 5,
    mpSelfTestFailed = 6,
    mpInterfaceFailed = 7,
};

inline constexpr AlertClass mpIndication = {"ZMV_MPIndication", 4};

// What alerts tell of all processors together, whoever tells of them.
struct MPNews {
    bool policyChanged = false;                                // and no alert has told it yet
    operationalStatus lastStatus = operationalStatus::unknown; // until the first one that is known
};

// What a processor reports of itself, with the value that explains it: the threshold, the bits of the self-test.
Alert mpAlert(MPEvent event, int32_t value = 0);

} // namespace ZMV
