#include "ZMVZELRecordLogProvider.h"

#include "associations.h"
#include "hostTime.h"

#include <algorithm>

using namespace CmpiCpp;

namespace ZMV {

namespace {

enum : uint32_t { done = 0, notFound = 1, failed = 2 }; // return values of the CIM methods

} // namespace

ZMVZELRecordLogProvider::ZMVZELRecordLogProvider(Logger const& logger)
    : Provider(logger), _zelMRA(ZELMRAFactory(logger)), _server(logger)
{
}

void ZMVZELRecordLogProvider::prepareRequest()
{
    if (_isPublished)
        return;
    auto const lock = _readMutex.lockWithTimeout();
    // Another thread may have published the log while this thread was waiting for the mutex.
    if (!_isPublished)
        readAndPublishLog();
}

void ZMVZELRecordLogProvider::readAndPublishLog()
{
    // If some data of the server can't be read, `_server` keeps the previous values.
    std::unique_ptr<ComputerSystemMRA>(computerSystemMRAFactory(_logger))->getFirstData(false, _server);
    auto entries = readAllRecords(*_zelMRA, _logger);
    _completeReadAttempt.update(entries.complete);
    std::lock_guard const lock(_mutex);
    _instances.clear();
    publishLog(std::move(entries));
    _isPublished = true;
}

void ZMVZELRecordLogProvider::publishLog(Entries entries)
{
    auto const owner = std::make_shared<LogOwner const>(ZMVUtil::getHostName(), _server);
    ZMV_ZELRecordLog::Summary summary = {.isComplete = _completeReadAttempt.current().has_value()};
    std::vector<ZMV_ZELLogEntry const*> published;
    for (auto& entry : entries) {
        using Entry = ZELMRADataObject;
        summary.newestCreationTime =
            std::max(summary.newestCreationTime, getValue(*entry, &Entry::getTimestamp).value_or(0));
        summary.worstSeverity =
            std::max(summary.worstSeverity, getValue(*entry, &Entry::getSeverity).value_or(summary.worstSeverity));
        published.push_back(&publish<ZMV_ZELLogEntry>(std::move(entry), owner));
    }
    summary.entryCount = published.size();
    auto& log = publish<ZMV_ZELRecordLog>(summary);
    publish<ZMV_ZELUseOfLog>(log, ComputerSystem());
    for (auto const* entry : published)
        publish<ZMV_ZELLogManagesRecord>(log, *entry);
}

uint32_t ZMVZELRecordLogProvider::_backgroundWorker(Pass& pass)
{
    pass.lock.unlock();
    refreshLogInBackground();
    return 0;
}

void ZMVZELRecordLogProvider::refreshLogInBackground()
{
    _backgroundReader.getFreshResult(std::chrono::seconds(1), [this](auto const&) { return refreshLogIfDue(), 0; });
}

void ZMVZELRecordLogProvider::refreshLogIfDue()
{
    std::lock_guard const lock(_readMutex);
    auto const now = host::getMonotonicSeconds();
    if (now < _nextReadTime && !_zelMRA->canReadMissingEntries())
        return;
    readAndPublishLog();
    _nextReadTime = now + std::chrono::minutes(2);
}

void ZMVZELRecordLogProvider::invokeProviderMethod(CmpiContext const& context, CmpiObjectPath const& path,
                                                   CmpiName const& method, CmpiArgs const&, CmpiMethodResult& result)
{
    if (!_freeChanges.try_acquire_for(std::chrono::seconds(15)))
        throw CmpiStatus(CMPI_RC_ERR_FAILED, "the hardware doesn't respond");
    struct Releaser {
        std::counting_semaphore<>& freeChanges;
        ~Releaser() { freeChanges.release(); }
    } const releaser{_freeChanges};
    auto const log = openLogForChange(); // before findOperation(), which may also wait until the BMC responds
    auto const operation = findOperation(context, path, method);
    if (!operation) {
        _logger.error(" Error: Method [%s] not found for ZMVZELRecordLog ", method.c_str());
        result.deliver(uint32_t{notFound});
        return;
    }
    bool const succeeded = operation(*log) == 0;
    refreshLogInBackground(); // The client must not wait for this, because the log has already been changed.
    result.deliver(uint32_t{succeeded ? done : failed});
}

std::unique_ptr<ZELMRALog> ZMVZELRecordLogProvider::openLogForChange()
{
    auto log = _logOpener.getFreshResult(std::chrono::seconds(10), [this](auto const&) {
        auto opened = std::make_unique<ZELMRALog>(_logger);
        opened->waitForResponse();
        return std::optional(std::move(opened));
    });
    if (!log)
        throw CmpiStatus(CMPI_RC_ERR_FAILED, "the hardware doesn't respond");
    return std::move(*log);
}

ZMVZELRecordLogProvider::Operation
ZMVZELRecordLogProvider::findOperation(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& method)
{
    auto const lock = lockForRequest(context);
    auto const* const object = _instances.getManagedInstance(ZMVUtil::replaceHostName(path));
    if (auto const* const entry = dynamic_cast<ZMV_ZELLogEntry const*>(object); entry && method == "Repair")
        return [number = entry->getNumber()](ZELMRALog& log) { return log.performRepairEntry(number); };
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
