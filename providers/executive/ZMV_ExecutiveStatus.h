#pragma once

#include "Element.h"

#include <chrono>
#include <cstdint>
#include <mutex>

namespace ZMV {

enum class CallResult : uint16_t { none, succeeded, failed, threw };

// What came of the executive's calls of one worker. It may be asked while the next call runs.
class ZMV_ExecutiveStatus final : public Element {
public:
    ZMV_ExecutiveStatus(Logger const& logger, std::string const& nameSpace, std::string const& providerName)
        : Element(logger, nameSpace, "ZMV_ExecutiveStatus"), _providerName(providerName)
    {
    }

    void record(CallResult result, std::chrono::milliseconds duration);

private:
    void addKeys(CmpiCpp::CmpiObjectPath& path) override;
    void addProperties(CmpiCpp::CmpiInstance& instance) override;

    std::string const _providerName;

    std::mutex _mutex; // of what follows
    uint32_t _succeeded = 0;
    uint32_t _failed = 0;
    uint32_t _threw = 0;
    uint32_t _lastDuration = 0; // milliseconds
    CallResult _lastResult = CallResult::none;
};

} // namespace ZMV
