#pragma once

#include "CPUMRA.h"
#include "Provider.h"

#include <memory>
#include <vector>

namespace ZMV {

class Processor;
class ZMV_Processor;
class ZMV_ProcessorCollection;

// Publishes the server's processors with their cores, threads and caches. Once published, processors are never added or
// removed, because they can't be replaced while the server is running. Each pass updates their status.
class ZMVCPUProvider final : public AlertingProvider {
public:
    explicit ZMVCPUProvider(Logger const& logger);

private:
    bool _cmpiManagedInstanceFactory() override;
    void publishProcessor(std::shared_ptr<Processor const> const& processor);
    void publishCoresAndThreads(std::shared_ptr<Processor const> const& processor, ZMV_Processor const& element);
    // Returns the number of hardware threads of each core. If the firmware reports a number of threads that isn't a
    // multiple of the number of cores, logs a warning and returns 0.
    unsigned int getThreadsPerCore(Processor const& processor, unsigned int coreCount) const;
    uint32_t _backgroundWorker(Pass& pass) override;
    uint32_t getUnknownMethodResult(CmpiCpp::CmpiName const&) const override { throwMethodNotFound(); }

    std::unique_ptr<CPUMRA> const _cpuMRA;
    std::vector<std::shared_ptr<Processor>> _processors; // in the order of the records of _cpuMRA
    ZMV_ProcessorCollection* _collection = nullptr;      // null until the processors have been read
};

} // namespace ZMV
