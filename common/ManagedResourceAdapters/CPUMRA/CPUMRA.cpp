#include "CPUMRA.h"

#include "BackgroundTask.h"
#include "BmcSession.h"
#include "Records.h"
#include "SmBios.h"
#include "UnreadLog.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <map>
#include <vector>

namespace {

// Makes the data objects for the caches of a processor. Leaves out caches with the size 0.
std::vector<CPUMRACacheObject> makeCacheObjects(DmiProcessor const& processor, std::vector<DmiCache*> const& records)
{
    std::vector<CPUMRACacheObject> caches;
    for (auto const handle : {processor.l1CacheHandle, processor.l2CacheHandle, processor.l3CacheHandle}) {
        auto const* record = findRecord(records, &DmiCache::handle, handle);
        if (record && record->installedSize != 0)
            caches.emplace_back(*record, processor.processorStatus);
    }
    return caches;
}

class CPUMRAOrBMC final : public CPUMRA {
public:
    explicit CPUMRAOrBMC(Logger const& logger) : _logger(makeClassLogger(logger, "CPUMRA")) {}

    int getFirstData(bool forceGet, CPUMRADataObject& data) override
    {
        if (!_areProcessorsRead && !_readProcessors())
            return MRA_FAILED;
        _updateStatusFromEventLog();
        _cursor = {};
        return getNextData(forceGet, data);
    }
    int getNextData(bool, CPUMRADataObject& data) override
    {
        return _cursor.visitNext(_cpus, [&](auto const& cpu, int32_t) { data = cpu; });
    }
    int commitSet(CPUMRADataObject&) override { return MRA_OK; }

private:
    bool _readProcessors();
    void _updateStatusFromEventLog();
    void _setPredictedFailure(uint8_t socketId, uint8_t slotId);

    Logger _logger;
    bool _areProcessorsRead = false;
    std::vector<CPUMRADataObject> _cpus;
    ListCursor _cursor;
    UnreadLog _unread; // While _processorEventReader is running, only its thread may access _unread.
    BackgroundTask<std::vector<ZEL_entry_t>> _processorEventReader;
};

// Reads the list of processors from the SMBIOS tables. Returns false if the tables can't be read.
bool CPUMRAOrBMC::_readProcessors()
{
    SmBios smBios(_logger);
    if (smBios.scan() != 0)
        return false;
    auto const processors = smBios.getAll<DmiProcessor>();
    auto const vendorRecords = smBios.getAll<DmiVRTCPUInfo>();
    auto const caches = smBios.getAll<DmiCache>();
    _logger.info("processor # %zu", processors.size());
    _logger.info("cpuinfo # %zu", vendorRecords.size());

    for (auto const* processor : processors) {
        if (!processor->socketPopulated)
            continue;
        auto& cpu = _cpus.emplace_back(_logger, *processor, static_cast<unsigned int>(_cpus.size()) + 1);
        if (auto const* vendorRecord = findRecord(vendorRecords, &DmiVRTCPUInfo::type4Handle, processor->handle))
            cpu.addVendorData(*vendorRecord);
        cpu.caches = makeCacheObjects(*processor, caches);
    }
    _logger.info("_cpus # %zu", _cpus.size());
    return _areProcessorsRead = true;
}

// Reads all unread entries of the hardware event log (see UnreadLog). Sets the status of processors with serious
// problems to "predicted failure".
void CPUMRAOrBMC::_updateStatusFromEventLog()
{
    using Events = std::optional<std::vector<ZEL_entry_t>>;
    auto const newEvents =
        _processorEventReader.getResult(std::chrono::seconds(10), [this](std::stop_token const& stop) -> Events {
            std::vector<ZEL_entry_t> entries;
            auto const addIfProcessorEvent = [&](ZEL_entry_t const& entry) {
                if (entry.eventClass == 5)
                    entries.push_back(entry);
            };
            auto const bmc = ZMV::openBmc();
            if (!bmc || !_unread.addNewEntriesOrReset(*bmc))
                return std::nullopt;
            _unread.read(*bmc, addIfProcessorEvent, stop);
            return entries;
        });
    if (!newEvents)
        return;
    // When a harmless event occurs again, the BMC may increase the severity of the existing entry instead of logging a
    // new entry. So mark the newest entry about each harmless event as unread. The next call then checks its severity
    // again.
    std::map<std::array<int, 3>, int32_t> newestHarmlessEntries; // key: event code, socket ID and slot ID
    for (auto const& entry : *newEvents) {
        constexpr uint8_t notSet = 0xFF;
        if (entry.severity <= 8) {
            newestHarmlessEntries[{entry.eventCode, entry.data[0], entry.data[1]}] = entry.number;
            continue;
        }
        bool const namesProcessor = entry.eventCode == 1 || entry.eventCode == 2;
        _setPredictedFailure(namesProcessor ? entry.data[0] : notSet, namesProcessor ? entry.data[1] : notSet);
    }
    for (auto const& [kind, number] : newestHarmlessEntries)
        _unread.markUnread(number);
}

// Sets the status of the processor with these socket and slot IDs to "predicted failure", unless the processor has
// already failed. If both IDs are 0xFF, changes the status of the first processor whose location is unknown.
void CPUMRAOrBMC::_setPredictedFailure(uint8_t socketId, uint8_t slotId)
{
    auto const found = std::ranges::find_if(_cpus, [&](auto const& cpu) {
        physloc_t location = {};
        cpu.getPhysLoc(location);
        return location.bytes[2] == socketId && location.bytes[3] == slotId;
    });
    using enum ZMV::operationalStatus;
    if (found != _cpus.end() && getValue(*found, &CPUMRADataObject::getOperationalStatus) != error)
        found->setOperationalStatus(predictedFailure);
}

} // namespace

CPUMRA* cpuMRAFactory(Logger const& logger)
{
    return new CPUMRAOrBMC(logger);
}
