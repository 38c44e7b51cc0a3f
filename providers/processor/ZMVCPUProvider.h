#pragma once

#include "CPUMRA.h"
#include "Provider.h"

#include <memory>
#include <vector>

namespace ZMV {

class Processor;
class ZMV_Processor;
class ZMV_ProcessorCollection;

// Publishes the server's processors with their cores, threads and caches, as the firmware lists them at the start.
class ZMVCPUProvider final : public AlertingProvider {
public:
    ZMVCPUProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);

private:
    bool _cmpiManagedInstanceFactory() override;
    void publishProcessor(std::shared_ptr<Processor const> const& device);
    void publishCores(std::shared_ptr<Processor const> const& device, ZMV_Processor const& processor);
    unsigned int threadsPerCore(Processor const& device, unsigned int cores) const;
    uint32_t _backgroundWorker(Pass& pass) override;
    uint32_t getUnknownMethodResult(CmpiCpp::CmpiName const&) const override { throwMethodNotFound(); }

    std::unique_ptr<CPUMRA> const _cpuMRA;
    std::vector<std::shared_ptr<Processor>> _processors; // in the adapter's order
    ZMV_ProcessorCollection* _collection = nullptr;      // once the processors could be read
};

} // namespace ZMV
