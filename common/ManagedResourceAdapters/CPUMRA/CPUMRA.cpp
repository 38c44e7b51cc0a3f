#include "CPUMRA.h"

#include "BackgroundTask.h"
#include "BmcSession.h"
#include "SmBios.h"
#include "UnreadLog.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <map>
#include <vector>

namespace {

std::vector<CPUMRACacheObject> cachesOf(DmiProcessor const& processor, std::vector<DmiCache*> const& records)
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

    int getFirstData(bool, CPUMRADataObject& data) override
    {
        if (!_areListed && !_listProcessors())
            return MRA_FAILED;
        _scanEventLog();
        return _cursor.visitFirst(_cpus, [&](auto const& cpu, int32_t) { data = cpu; });
    }
    int getNextData(bool, CPUMRADataObject& data) override
    {
        return _cursor.visitNext(_cpus, [&](auto const& cpu, int32_t) { data = cpu; });
    }
    int commitSet(CPUMRADataObject&) override { return MRA_OK; }

private:
    bool _listProcessors();
    void _scanEventLog();
    void _markProcessor(uint8_t socketId, uint8_t slotId);

    Logger _logger;
    bool _areListed = false;
    std::vector<CPUMRADataObject> _cpus;
    ListCursor _cursor;
    UnreadLog _unread;                                    // the reader's while it is at work
    BackgroundTask<std::vector<ZEL_entry_t>> _newsReader; // about processors
};

// False when the firmware's tables can't be read.
bool CPUMRAOrBMC::_listProcessors()
{
    SmBios smBios(_logger);
    if (smBios.scan() != 0)
        return false;
    std::vector<DmiProcessor*> processors;
    std::vector<DmiVRTCPUInfo*> additions;
    std::vector<DmiCache*> caches;
    smBios.getProcessors(processors);
    smBios.getJQCPUInfo(additions);
    smBios.getCaches(caches);
    _logger.info("processor # %zu", processors.size());
    _logger.info("cpuinfo # %zu", additions.size());

    for (auto const* processor : processors) {
        if (!processor->socketPopulated)
            continue;
        auto& cpu = _cpus.emplace_back(_logger, *processor, static_cast<unsigned int>(_cpus.size()) + 1);
        if (auto const* addition = findRecord(additions, &DmiVRTCPUInfo::type4Handle, processor->handle))
            cpu.add(*addition);
        cpu.caches = cachesOf(*processor, caches);
    }
    _logger.info("_cpus # %zu", _cpus.size());
    return _areListed = true;
}

// The BMC may count a later event in the newest entry of its kind: one that tells of no harm is looked at again.
void CPUMRAOrBMC::_scanEventLog()
{
    using News = std::optional<std::vector<ZEL_entry_t>>;
    auto const news = _newsReader.getResult(std::chrono::seconds(10), [this](std::stop_token const& stop) -> News {
        std::vector<ZEL_entry_t> entries;
        auto const keep = [&](ZEL_entry_t const& entry) {
            if (entry.eventClass == 5)
                entries.push_back(entry);
        };
        auto const bmc = ZMV::openBmc();
        if (!bmc || !_unread.addNewEntriesOrReset(*bmc))
            return std::nullopt;
        _unread.read(*bmc, keep, stop);
        return entries;
    });
    if (!news)
        return;
    std::map<std::array<int, 3>, int32_t> harmless; // the newest by code, socket and board
    for (auto const& entry : *news) {
        constexpr uint8_t notSet = 0xFF;
        if (entry.severity <= 8) {
            harmless[{entry.eventCode, entry.data[0], entry.data[1]}] = entry.number;
            continue;
        }
        bool const namesProcessor = entry.eventCode == 1 || entry.eventCode == 2;
        _markProcessor(namesProcessor ? entry.data[0] : notSet, namesProcessor ? entry.data[1] : notSet);
    }
    for (auto const& [kind, number] : harmless)
        _unread.markUnread(number);
}

void CPUMRAOrBMC::_markProcessor(uint8_t socketId, uint8_t slotId)
{
    auto const named = std::ranges::find_if(_cpus, [&](auto const& cpu) {
        physloc_t location = {};
        cpu.getPhysLoc(location);
        return location.bytes[2] == socketId && location.bytes[3] == slotId;
    });
    if (named != _cpus.end())
        named->setOperationalStatus(ZMV::operationalStatus::predictedFailure);
}

} // namespace

CPUMRA* cpuMRAFactory(Logger const& logger)
{
    return new CPUMRAOrBMC(logger);
}
