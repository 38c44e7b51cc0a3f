#include "MRAProtocol.h"
#include "ZELMRA.h"

#include <cstring>
#include <ctime>
#include <memory>

namespace {

enum SeverityCode : uint8_t { information = 2, repaired = 6, caution = 9, critical = 15 };

int32_t getCurrentTime()
{
    return static_cast<int32_t>(std::time(nullptr));
}

bool needsRepair(ZEL_entry_t const& entry)
{
    return entry.severity == caution || entry.severity == critical;
}

} // namespace

ZELMRALog::ZELMRALog(Logger const& logger) : _logger(logger), _bmc(ZMV::openBmc(ZMV::BmcPreload::none, &_logger)) {}

void ZELMRALog::waitForResponse() const
{
    ZEL_entry_t ignored = {};
    if (_bmc)
        BMC_ZEL_get_entry(_bmc.get(), &ignored, 0);
}

int ZELMRALog::performClearLog()
{
    if (!_bmc)
        return MRA_FAILED;
    if (int const error = BMC_ZEL_clear_entire_log(_bmc.get(), 0)) {
        _logger.error("BMC_ZEL_clear_entire_log() failed %s", BMC_strerror(error));
        return MRA_FAILED;
    }
    return MRA_OK;
}

int ZELMRALog::performRepairLog(ZELMRA* adapter)
{
    if (!_bmc)
        return MRA_FAILED;
    bool hasReadEntry = false;
    bool allRepaired = true;
    ZELMRADataObject* next = nullptr;
    int result = adapter->getFirstData(&next);
    while (result == MRA_OK) {
        std::unique_ptr<ZELMRADataObject const> const dataObject(next);
        hasReadEntry = true;
        ZEL_entry_t entry = {};
        dataObject->getZELData(entry);
        if (needsRepair(entry)) {
            // Read the entry again. The adapter may have read it minutes ago, and the BMC may have changed or removed
            // it in the meantime.
            int const found = _readEntry(entry.number, entry);
            if (found == MRA_FAILED || (found == MRA_OK && repairLogEntry(entry) != MRA_OK))
                allRepaired = false;
        }
        result = adapter->getNextData(&next);
    }
    bool const hasReachedEnd = result == MRA_NO_MORE_DATA;
    if (hasReadEntry && !hasReachedEnd)
        _logger.info("ZEL MRA get entry data object failed!");
    return hasReachedEnd && allRepaired ? MRA_OK : MRA_FAILED;
}

int ZELMRALog::performRepairEntry(int entryNumber)
{
    ZEL_entry_t entry = {};
    return _readEntry(entryNumber, entry) == MRA_OK ? repairLogEntry(entry) : MRA_FAILED;
}

int ZELMRALog::repairLogEntry(ZEL_entry_t entry)
{
    if (!_bmc)
        return MRA_FAILED;
    if (!needsRepair(entry))
        return MRA_OK;
    int const result = _writeEntry(entry, repaired);
    if (result == MRA_OK)
        _logger.info("Updated id[%d] with modify ", entry.number);
    return result;
}

int ZELMRALog::performModifySev(int entryNumber, int severity)
{
    ZEL_entry_t entry = {};
    if (_readEntry(entryNumber, entry) != MRA_OK)
        return MRA_FAILED;
    auto const code = severity == 1 ? critical : severity == 2 ? caution : information;
    _logger.info(" ModifySeverity: Entry[%d] - Severity[0x%x]", entryNumber, code);
    return _writeEntry(entry, code);
}

int ZELMRALog::addEntry()
{
    if (!_bmc)
        return MRA_FAILED;
    ZEL_entry_t entry = {};
    entry.number = -1;
    entry.occurrenceCount = 1;
    entry.creationTime = entry.updateTime = getCurrentTime();
    entry.byte16 = 1;
    entry.severity = critical;
    entry.eventClass = 9;
    entry.eventCode = 1;
    entry.word22 = 100;
    std::memcpy(entry.data, "Test Entry", 10);
    int32_t ignored = 0;
    if (int const error = BMC_ZEL_append_entry(_bmc.get(), &entry, 0, &ignored)) {
        _logger.error("on entry [%d] - BMC_ZEL_append_entry() failed %s", entry.number, BMC_strerror(error));
        return MRA_FAILED;
    }
    return MRA_OK;
}

// If the log has no entry with this number, the BMC returns the next entry instead. In this case, the function returns
// MRA_NO_MORE_DATA, so that its callers don't change the wrong entry.
int ZELMRALog::_readEntry(int entryNumber, ZEL_entry_t& entry) const
{
    if (!_bmc)
        return MRA_FAILED;
    entry.number = entryNumber;
    if (int const error = BMC_ZEL_get_entry(_bmc.get(), &entry, 0)) {
        _logger.error("BMC_ZEL_get_entry() failed %s", BMC_strerror(error));
        return MRA_FAILED;
    }
    if (entryNumber >= 0 && entry.number == entryNumber)
        return MRA_OK;
    _logger.error("on entry [%d] - no such entry", entryNumber);
    return MRA_NO_MORE_DATA;
}

int ZELMRALog::_writeEntry(ZEL_entry_t& entry, uint8_t severity) const
{
    entry.severity = severity;
    entry.updateTime = getCurrentTime();
    if (int const error = BMC_ZEL_modify_entry(_bmc.get(), &entry)) {
        _logger.error("on entry [%d] - BMC_ZEL_modify_entry() failed %s", entry.number, BMC_strerror(error));
        return MRA_FAILED;
    }
    return MRA_OK;
}
