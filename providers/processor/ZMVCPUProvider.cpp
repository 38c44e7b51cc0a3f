#include "ZMVCPUProvider.h"

#include "associations.h"
#include "cpuAlerts.h"

namespace ZMV {

ZMVCPUProvider::ZMVCPUProvider(Logger const& logger) : AlertingProvider(logger), _cpuMRA(cpuMRAFactory(logger)) {}

bool ZMVCPUProvider::_cmpiManagedInstanceFactory()
{
    auto const records = readAllRecords(*_cpuMRA, _logger);
    if (!records.complete)
        return false;
    for (auto const& record : records)
        _processors.push_back(std::make_shared<Processor>(record));
    _collection = &publish<ZMV_ProcessorCollection>(_processors);
    publish<ZMV_HostedProcessorCollection>(ComputerSystem(), *_collection);
    for (auto const& processor : _processors)
        publishProcessor(processor);
    return true;
}

void ZMVCPUProvider::publishProcessor(std::shared_ptr<Processor const> const& processor)
{
    auto& element = publish<ZMV_Processor>(processor);
    publish<ZMV_SystemProcessor>(ComputerSystem(), element);
    publish<ZMV_MemberOfProcessorCollection>(*_collection, element);
    auto& capabilities = publish<ZMV_ProcessorCapabilities>(processor);
    publish<ZMV_ProcessorElementCapabilities>(element, capabilities);
    auto& chip = publish<ZMV_ProcessorChip>(processor);
    publish<ZMV_RealizesProcessor>(element, chip);
    auto& location = publish<ZMV_ProcessorLocation>(processor);
    publish<ZMV_ProcessorElementLocation>(location, chip);
    publish<ZMV_SystemPhysicalProcessor>(Chassis(), chip);
    for (auto const& cacheRecord : processor->data.caches) {
        auto& cache = publish<ZMV_CacheMemory>(processor, cacheRecord);
        publish<ZMV_AssociatedProcessorCacheMemory>(element, cache);
    }
    publishCoresAndThreads(processor, element);
}

void ZMVCPUProvider::publishCoresAndThreads(std::shared_ptr<Processor const> const& processor,
                                            ZMV_Processor const& element)
{
    auto const coreCount = getValue(processor->data, &CPUMRADataObject::getCoreCount).value_or(0);
    auto const threadsPerCore = coreCount ? getThreadsPerCore(*processor, coreCount) : 0;
    for (unsigned int i = 1; i <= coreCount; ++i) {
        auto& core = publish<ZMV_ProcessorCore>(processor, i);
        publish<ZMV_ProcessorCoreComponent>(element, core);
        for (unsigned int j = 1; j <= threadsPerCore; ++j)
            publish<ZMV_HWThreadComponent>(core, publish<ZMV_HardwareThread>(processor, i, j));
    }
}

unsigned int ZMVCPUProvider::getThreadsPerCore(Processor const& processor, unsigned int coreCount) const
{
    auto const threadCount = getValue(processor.data, &CPUMRADataObject::getThreadCount).value_or(0);
    if (threadCount % coreCount == 0)
        return threadCount / coreCount;
    _logger.warn(threadCount < coreCount
                     ? "threads per processor is less than max cores! threads: %u maxcores: %u proc: %u"
                     : "threads %% cores != 0, threads: %u cores: %u proc: %u",
                 threadCount, coreCount, processor.number);
    return 0;
}

uint32_t ZMVCPUProvider::_backgroundWorker(Pass& pass)
{
    // Read the records again to update the status of the processors. The adapter changes the status of a processor if
    // the hardware event log contains new entries about serious problems.
    auto const records = readAllRecords(*_cpuMRA, _logger);
    for (size_t i = 0; i < _processors.size() && i < records.size(); ++i)
        _processors[i]->data = records[i];

    updateElements(pass);
    raiseHeartbeat(pass, cpuIndication);
    if (_collection)
        pass.collection = _collection->getInstance();
    return 0;
}

} // namespace ZMV
