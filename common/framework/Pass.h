#pragma once

#include "Alert.h"

#include <functional>
#include <mutex>
#include <optional>
#include <vector>

namespace ZMV {

// A regular check of a provider's hardware. Provider::_backgroundWorker() does the work and stores the results here.
// When it has returned, Provider releases the lock, sends the alerts, and sends the status of the collection to the
// base server provider.
struct Pass {
    bool const indicationsEnabled; // whether alerts are enabled (see AlertingProvider)
    // The lock of the provider. Release it during slow operations, so that clients don't have to wait.
    std::unique_lock<std::mutex> lock;
    // The alerts to be sent, in this order. Use raise() to add an alert. An alert that is added directly is sent even
    // if alerts are disabled.
    std::vector<Alert> alerts = {};
    // The collection that has the status of the provider's hardware. The base server provider gets this status.
    std::optional<CmpiCpp::CmpiInstance> collection = {};
    // Called when the alerts have been sent.
    std::function<void()> afterAlerts = {};

    // Adds an alert if alerts are enabled.
    void raise(Alert alert)
    {
        if (indicationsEnabled)
            alerts.push_back(std::move(alert));
    }
};

} // namespace ZMV
