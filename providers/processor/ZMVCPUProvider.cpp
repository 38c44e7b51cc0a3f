#include "ZMVCPUProvider.h"

#include "associations.h"
#include "cpuAlerts.h"

namespace ZMV {

ZMVCPUProvider::ZMVCPUProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger)
    : AlertingProvider(broker, logger), _cpuMRA(cpuMRAFactory(logger))
{
}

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

void ZMVCPUProvider::publishProcessor(std::shared_ptr<Processor const> const& device)
{
    auto& processor = publish<ZMV_Processor>(device);
    publish<ZMV_SystemProcessor>(ComputerSystem(), processor);
    publish<ZMV_MemberOfProcessorCollection>(*_collection, processor);
    auto& capabilities = publish<ZMV_ProcessorCapabilities>(device);
    publish<ZMV_ProcessorElementCapabilities>(processor, capabilities);
    auto& chip = publish<ZMV_ProcessorChip>(device);
    publish<ZMV_RealizesProcessor>(processor, chip);
    auto& location = publish<ZMV_ProcessorLocation>(device);
    publish<ZMV_ProcessorElementLocation>(location, chip);
    publish<ZMV_SystemPhysicalProcessor>(Chassis(), chip);
    for (auto const& cache : device->data.caches) {
        auto& memory = publish<ZMV_CacheMemory>(device, cache);
        publish<ZMV_AssociatedProcessorCacheMemory>(processor, memory);
    }
    publishCores(device, processor);
}

void ZMVCPUProvider::publishCores(std::shared_ptr<Processor const> const& device, ZMV_Processor const& processor)
{
    auto const cores = getValue(device->data, &CPUMRADataObject::getCoreCount).value_or(0);
    auto const threads = cores ? threadsPerCore(*device, cores) : 0;
    for (unsigned int i = 1; i <= cores; ++i) {
        auto& core = publish<ZMV_ProcessorCore>(device, i);
        publish<ZMV_ProcessorCoreComponent>(processor, core);
        for (unsigned int j = 1; j <= threads; ++j)
            publish<ZMV_HWThreadComponent>(core, publish<ZMV_HardwareThread>(device, i, j));
    }
}

// None when the firmware's numbers don't fit together.
unsigned int ZMVCPUProvider::threadsPerCore(Processor const& device, unsigned int cores) const
{
    auto const threads = getValue(device.data, &CPUMRADataObject::getThreadCount).value_or(0);
    if (threads % cores == 0)
        return threads / cores;
    _logger.warn(threads < cores ? "threads per processor is less than max cores! threads: %u maxcores: %u proc: %u"
                                 : "threads %% cores != 0, threads: %u cores: %u proc: %u",
                 threads, cores, device.number);
    return 0;
}

uint32_t ZMVCPUProvider::_backgroundWorker(Pass& pass)
{
    // The event log may tell of another failure.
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
