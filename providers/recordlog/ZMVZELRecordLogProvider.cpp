#include "ZMVZELRecordLogProvider.h"

#include "associations.h"
#include "hostTime.h"

#include <algorithm>

using namespace CmpiCpp;

namespace ZMV {

namespace {

enum : uint32_t { done = 0, notFound = 1, failed = 2 }; // what methods answer

} // namespace

ZMVZELRecordLogProvider::ZMVZELRecordLogProvider(CmpiBroker const& broker, Logger const& logger)
    : Provider(broker, logger), _zelMRA(ZELMRAFactory(logger)), _server(logger)
{
}

void ZMVZELRecordLogProvider::_prepareRequest()
{
    if (_isPublished)
        return;
    std::lock_guard const refreshing(_refreshing);
    if (!_isPublished) // by a pass
        readLog();
}

void ZMVZELRecordLogProvider::readLog()
{
    // What can't be read of the server stays as it was.
    std::unique_ptr<ComputerSystemMRA>(computerSystemMRAFactory(_logger))->getFirstData(false, _server);
    auto entries = readAllRecords(*_zelMRA, _logger);
    _isWhole.update(entries.complete);
    std::lock_guard const lock(_mutex);
    _instances.clear();
    publishLog(std::move(entries));
    _isPublished = true;
}

void ZMVZELRecordLogProvider::publishLog(Entries entries)
{
    auto const owner = std::make_shared<LogOwner const>(ZMVUtil::getHostName(), _server);
    ZMV_ZELRecordLog::Summary summary = {.isWhole = _isWhole.current().has_value()};
    std::vector<ZMV_ZELLogEntry const*> published;
    for (auto& entry : entries) {
        using Entry = ZELMRADataObject;
        summary.newest = std::max(summary.newest, valueOf(*entry, &Entry::getTimestamp).value_or(0));
        summary.worst = std::max(summary.worst, valueOf(*entry, &Entry::getSeverity).value_or(summary.worst));
        published.push_back(&publish<ZMV_ZELLogEntry>(std::move(entry), owner));
    }
    summary.entries = published.size();
    auto& log = publish<ZMV_ZELRecordLog>(summary);
    publish<ZMV_ZELUseOfLog>(log, ComputerSystem());
    for (auto const* entry : published)
        publish<ZMV_ZELLogManagesRecord>(log, *entry);
}

uint32_t ZMVZELRecordLogProvider::_backgroundWorker(Pass& pass)
{
    pass.lock.unlock();
    return _reader.getResult(std::chrono::seconds(1), [this](auto const&) { return refresh(), 0; }).value_or(0);
}

void ZMVZELRecordLogProvider::refresh()
{
    std::lock_guard const refreshing(_refreshing);
    auto const now = host::getMonotonicSeconds();
    if (now < _nextReading && !_zelMRA->canReadOn())
        return;
    readLog();
    _nextReading = now + std::chrono::minutes(2);
}

void ZMVZELRecordLogProvider::invokeProviderMethod(CmpiContext const& context, CmpiObjectPath const& path,
                                                   CmpiName const& method, CmpiArgs const&, CmpiMethodResult& result)
{
    auto const operation = operationOf(context, path, method);
    if (!operation) {
        _logger.error(" Error: Method [%s] not found for ZMVZELRecordLog ", method.c_str());
        result.deliver(uint32_t{notFound});
        return;
    }
    ZELMRALog log(_logger);
    bool const succeeded = operation(log) == 0;
    refresh();
    result.deliver(uint32_t{succeeded ? done : failed});
}

ZMVZELRecordLogProvider::Operation
ZMVZELRecordLogProvider::operationOf(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& method)
{
    auto const lock = lockForRequest(context);
    auto const* const object = _instances.getManagedInstance(ZMVUtil::replaceHostName(path));
    if (auto const* const entry = dynamic_cast<ZMV_ZELLogEntry const*>(object); entry && method == "Repair")
        return [number = entry->number()](ZELMRALog& log) { return log.performRepairEntry(number); };
    if (!dynamic_cast<ZMV_ZELRecordLog const*>(object))
        return nullptr;
    if (method == "ClearLog")
        return &ZELMRALog::performClearLog;
    if (method == "RepairAll")
        return [this](ZELMRALog& log) {
            return log.performRepairLog(std::unique_ptr<ZELMRA>(ZELMRAFactory(_logger)).get());
        };
    return nullptr;
}

} // namespace ZMV
