#pragma once

#include "ProviderLayer.h"

#include <memory>

namespace ZMV {

// The innermost layer, there only while timing is switched on: logs how long each request took, failed ones too.
class PerfmonDecorator : public ProviderLayer {
public:
    PerfmonDecorator(CmpiCpp::CmpiBroker const& broker, Logger const& logger, ProviderFactory const& factory);
    ~PerfmonDecorator() override;

    CMPIBroker const* getBroker() override { return _broker.toCMPI(); }

protected:
    CmpiCpp::CmpiProvider* inner() override { return _inner.get(); }
    void runRequest(char const* operation, std::function<void()> const& request) override;

private:
    CmpiCpp::CmpiBroker _broker;
    Logger _logger;
    std::unique_ptr<CmpiCpp::CmpiProvider> _inner;
};

} // namespace ZMV
