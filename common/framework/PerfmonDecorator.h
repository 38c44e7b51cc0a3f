#pragma once

#include "ProviderLayer.h"

#include <memory>

namespace ZMV {

// The innermost layer of a provider (see ProviderLayer.h). It logs how long each request takes, even if the request
// fails. This layer only exists if the measurement was enabled when the plug-in was started (see
// ZMVUtil::PerfmonEnabled()).
class PerfmonDecorator : public ProviderLayer {
public:
    PerfmonDecorator(Logger const& logger, ProviderFactory const& factory);
    ~PerfmonDecorator() override;

protected:
    CmpiCpp::CmpiProvider* getInnerProvider() override { return _innerProvider.get(); }
    void runRequest(char const* operation, std::function<void()> const& request) override;

private:
    Logger _logger;
    std::unique_ptr<CmpiCpp::CmpiProvider> _innerProvider;
};

} // namespace ZMV
