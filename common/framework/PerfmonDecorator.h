#pragma once

#include "ProviderLayer.h"

#include <memory>

namespace ZMV {

// The innermost layer of a provider (see ProviderLayer.h). It logs how long each request takes, even if the request
// fails. This layer only exists if the measurement was enabled when the plug-in was started (see
// ZMVUtil::PerfmonEnabled()).
class PerfmonDecorator : public ProviderLayer {
public:
    PerfmonDecorator(CmpiCpp::CmpiBroker const& broker, Logger const& logger, ProviderFactory const& factory);
    ~PerfmonDecorator() override;

    CMPIBroker const* getBroker() override { return _broker.toCMPI(); }

protected:
    CmpiCpp::CmpiProvider* getInnerProvider() override { return _innerProvider.get(); }
    void runRequest(char const* operation, std::function<void()> const& request) override;

private:
    CmpiCpp::CmpiBroker _broker;
    Logger _logger;
    std::unique_ptr<CmpiCpp::CmpiProvider> _innerProvider;
};

} // namespace ZMV
