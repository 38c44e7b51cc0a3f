#pragma once

#include "Alert.h"

namespace ZMV {

enum MPEvent : int {
    // Clients have excluded a management processor from the status of the collection, or included it again.
    mpPolicyChanged = 1,
    // The status of the collection has changed to OK, degraded or error.
    mpStatusOk = 2,
    mpStatusDegraded = 3,
    mpStatusError = 4,
    // A management processor has reported a problem, or doesn't respond.
    mpLoginThresholdReached = 5,
    mpSelfTestFailed = 6,
    mpInterfaceFailed = 7,
};

inline constexpr AlertClass mpIndication = {"ZMV_MPIndication", 4};

// Makes the alert about a problem of a management processor. The meaning of `value` depends on the event:
// - mpLoginThresholdReached: the allowed number of failed log-ins
// - mpSelfTestFailed: the errors that the self-test has found, one bit for each error
// - mpInterfaceFailed: not used
Alert makeMPAlert(MPEvent event, int32_t value = 0);

} // namespace ZMV
