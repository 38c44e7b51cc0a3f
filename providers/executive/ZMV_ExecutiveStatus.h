#pragma once

#include "Element.h"

#include <chrono>
#include <cstdint>

namespace ZMV {

enum class CallResult : uint16_t { none, succeeded, failed, threw };

// Publishes how often the executive has called a provider, and how these calls have ended.
class ZMV_ExecutiveStatus final : public Element {
public:
    ZMV_ExecutiveStatus(Publisher const& publisher, std::string const& providerName)
        : Element(publisher, "ZMV_ExecutiveStatus"), _providerName(providerName)
    {
    }

    void recordCall(CallResult result, std::chrono::milliseconds duration);

private:
    void addKeys(CmpiCpp::CmpiObjectPath& path) const override;
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::string const _providerName;
    uint32_t _succeeded = 0;
    uint32_t _failed = 0;
    uint32_t _threw = 0;
    uint32_t _lastDuration = 0; // in milliseconds
    CallResult _lastResult = CallResult::none;
};

} // namespace ZMV
