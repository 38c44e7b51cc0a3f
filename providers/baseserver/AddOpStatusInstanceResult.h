#pragma once

#include "CmpiResults.h"

#include <chrono>
#include <cstdint>
#include <map>
#include <string>

namespace ZMV {

struct PostedStatus {
    uint16_t value = 0;
    std::chrono::milliseconds postTime = {}; // a value of host::getMonotonicMilliseconds()
};

// The last status of each area of the server. The key is the class name of the area's collection, for example
// "ZMV_MemoryCollection". If the passes of a provider hang, the executive adds a status with the class name of
// the provider's autostart instance, for example "ZMV_AutoStartMemory".
using PostedStatuses = std::map<std::string, PostedStatus>;

// Delivers instances to the client, and adds the status of the server to instances of ZMV_ComputerSystem. Instances of
// other classes are not changed.
//
// The first value of "OperationalStatus" is the status of the complete server: error, degraded, unknown or OK. The
// posted status of each area follows.
class AddOpStatusInstanceResult final : public CmpiCpp::CmpiInstanceResult {
public:
    // `isMonitoringComplete` must be false if some subsystems may not have been found, or if there are no more passes.
    // The status of the server is then unknown instead of OK.
    AddOpStatusInstanceResult(CmpiCpp::CmpiInstanceResult& result, PostedStatuses const& postedStatuses,
                              bool isMonitoringComplete)
        : _result(result), _postedStatuses(postedStatuses), _isMonitoringComplete(isMonitoringComplete)
    {
    }

    void deliver(CmpiCpp::CmpiInstance const& instance) override;

private:
    CmpiCpp::CmpiInstanceResult& _result;
    PostedStatuses const _postedStatuses;
    bool const _isMonitoringComplete;
};

} // namespace ZMV
