#pragma once

#include "Alert.h"
#include "HardwareMutex.h"

#include <functional>
#include <mutex>
#include <optional>
#include <vector>

namespace ZMV {

// A regular check of a provider's hardware. Provider::_backgroundWorker() checks the hardware and stores the results in
// this structure. Afterwards, Provider releases the lock, sends the alerts, and sends the status of the collection to
// the base server provider.
struct Pass {
    bool const indicationsEnabled; // whether alerts are enabled (see AlertingProvider)
    // The lock of the provider. _backgroundWorker() can release it during slow operations, so that clients don't have
    // to wait.
    std::unique_lock<HardwareMutex> lock;
    // The alerts, in the order in which they will be sent. Add alerts with raise(), which does nothing while alerts are
    // disabled. An alert that is added to this list directly is always sent.
    std::vector<Alert> alerts = {};
    // The collection whose status is sent to the base server provider. Its status summarises the hardware of the
    // provider.
    std::optional<CmpiCpp::CmpiInstance> collection = {};
    // Called after the alerts and the status have been sent. The lock is free during the call.
    std::function<void()> afterAlerts = {};

    void raise(Alert alert)
    {
        if (indicationsEnabled)
            alerts.push_back(std::move(alert));
    }
};

} // namespace ZMV
