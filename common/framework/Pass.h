#pragma once

#include "Alert.h"

#include <functional>
#include <mutex>
#include <optional>
#include <vector>

namespace ZMV {

// One pass of a provider's worker. It finds, under the provider's lock; when it is done and the lock is free, the
// framework sends the alerts in their order and posts the status.
struct Pass {
    bool const indicationsEnabled;
    std::unique_lock<std::mutex> lock;                    // let go of it for slow reads
    std::vector<Alert> alerts = {};                       // also those that don't ask whether they are enabled
    std::optional<CmpiCpp::CmpiInstance> collection = {}; // whose status is posted
    std::function<void()> afterAlerts = {};               // what may only be done when the alerts are sent

    // Adds an alert unless they are disabled.
    void raise(Alert alert)
    {
        if (indicationsEnabled)
            alerts.push_back(std::move(alert));
    }
};

} // namespace ZMV
