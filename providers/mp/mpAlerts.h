#pragma once

#include "Alert.h"
#include "operationalStatus.h"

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

// The data that decides whether to raise an alert about the collection. The provider owns this data, so that the data
// is kept when the provider replaces the collection.
struct MPAlertState {
    bool policyChanged = false;                                // true if the next pass must raise mpPolicyChanged
    operationalStatus lastStatus = operationalStatus::unknown; // the last status that was OK, degraded or error
};

// Makes the alert about a problem of a management processor. The meaning of `value` depends on the event:
// - mpLoginThresholdReached: the allowed number of failed log-ins
// - mpSelfTestFailed: the errors that the self-test has found, one bit for each error
// - mpInterfaceFailed: not used
Alert makeMPAlert(MPEvent event, int32_t value = 0);

} // namespace ZMV
