#include "CopyValue.h"
#include "MRAProtocol.h"
#include "UnreadLog.h"
#include "ZELMRA.h"
#include "ZELtext.h"
#include "toValidText.h"

#include <algorithm>
#include <cstring>
#include <iterator>
#include <map>
#include <optional>
#include <stop_token>
#include <utility>

namespace {

logEntrySeverity toLogEntrySeverity(uint8_t code)
{
    switch (code) {
    case 2:
    case 3: return logEntrySeverity::information;
    case 6: return logEntrySeverity::repaired;
    case 9: return logEntrySeverity::caution;
    case 15: return logEntrySeverity::critical;
    default: return logEntrySeverity::unknown;
    }
}

std::string getDescriptionText(ZEL_entry_t const& entry)
{
    char text[300] = {};
    ZEL_parse_entry(&entry, text, sizeof text);
    return ZMV::toValidText({text, strnlen(text, sizeof text)});
}

// Copies a time from a log entry. Returns MRA_NOT_AVAILABLE if the value is 0 or -1, because these values mean that the
// entry contains no time. Other negative numbers are times after 2038, because the BMC stores the time as an unsigned
// number.
int copyTime(int32_t timestamp, long& out)
{
    return copyIfAvailable(timestamp != 0 && timestamp != -1, static_cast<uint32_t>(timestamp), out);
}

class ZELMRALogEntryDataObject final : public ZELMRADataObject {
public:
    explicit ZELMRALogEntryDataObject(ZEL_entry_t const& entry) : _entry(entry) {}

    int getData(std::string& out) const override
    {
        return copyValue(std::string(reinterpret_cast<char const*>(_entry.data), sizeof _entry.data), out);
    }
    int getTimestamp(long& out) const override { return copyTime(_entry.creationTime, out); }
    int getUpdateTimestamp(long& out) const override { return copyTime(_entry.updateTime, out); }
    int getOccurrenceCount(int& out) const override { return copyValue(_entry.occurrenceCount, out); }
    int getSeverity(logEntrySeverity& out) const override
    {
        return copyValue(toLogEntrySeverity(_entry.severity), out);
    }
    int getRecordID(std::string& out) const override
    {
        return copyValue(std::to_string(static_cast<uint32_t>(_entry.number)), out);
    }
    int getDescription(std::string& out) const override { return copyValue(getDescriptionText(_entry), out); }
    int getEventNumber(int& out) const override { return copyValue(_entry.number, out); }
    int getEventClass(unsigned short& out) const override { return copyValue(_entry.eventClass, out); }
    int getEventCode(unsigned short& out) const override { return copyValue(_entry.eventCode, out); }
    int getZELData(ZEL_entry_t& out) const override { return copyValue(_entry, out); }

private:
    ZEL_entry_t const _entry;
};

class ZELMRALogEntry final : public ZELMRA {
public:
    explicit ZELMRALogEntry(Logger const& logger) : ZELMRA(logger) {}

    int getFirstData(ZELMRADataObject** out) override
    {
        _readLog();
        _nextEntry = _entries.begin();
        return getNextData(out);
    }
    int getNextData(ZELMRADataObject** out) override
    {
        if (!_nextEntry)
            return getFirstData(out);
        if (*_nextEntry == _entries.end()) {
            _nextEntry.reset();
            return _hasAllEntries() ? MRA_NO_MORE_DATA : MRA_FAILED;
        }
        *out = new ZELMRALogEntryDataObject((*_nextEntry)++->second);
        return MRA_OK;
    }
    bool canReadMissingEntries() override;
    void stop() override { _stop.request_stop(); }

private:
    using Entries = std::map<int32_t, ZEL_entry_t>;

    void _readLog();
    bool _hasAllEntries() const
    {
        return std::ranges::all_of(_unread.ranges, [&](auto const& range) { return _entries.contains(range.last); });
    }

    ZMV::BmcHandle _bmc;
    Entries _entries; // the last known contents of all entries, by number
    UnreadLog _unread;
    // The entry that the next call of getNextData() returns. If this is std::nullopt, the call reads the log again.
    std::optional<Entries::const_iterator> _nextEntry;
    bool _hasLastReadFailed = false;
    std::stop_source _stop;
};

void ZELMRALogEntry::_readLog()
{
    auto const previousEntries = std::exchange(_entries, {});
    _unread = {};
    if (!_bmc)
        _bmc = ZMV::openBmc();
    if (_bmc)
        _unread.read(
            *_bmc, [this](ZEL_entry_t const& entry) { _entries[entry.number] = entry; }, _stop.get_token());
    std::ranges::copy_if(previousEntries, std::inserter(_entries, _entries.end()),
                         [this](auto const& entry) { return _unread.contains(entry.first); });

    bool const hasFailed = _bmc && !_unread.isEmpty() && !_stop.stop_requested();
    if (hasFailed && !_hasLastReadFailed)
        _logger.error("BMC_ZEL_get_entry() failed %s", BMC_strerror(_unread.error));
    _hasLastReadFailed = hasFailed;
    // If the BMC hasn't even reported where the log ends, open it again before the next attempt to read the log.
    if (_unread.isEndUnknown())
        _bmc.reset();
}

bool ZELMRALogEntry::canReadMissingEntries()
{
    if (_unread.isEmpty())
        return false;
    if (!_bmc)
        _bmc = ZMV::openBmc();
    return _bmc && _unread.canReadLastUnreadRange(*_bmc);
}

} // namespace

ZELMRA* ZELMRAFactory(Logger const& logger)
{
    return new ZELMRALogEntry(logger);
}

ZELMRA* ZELMRALogEntryFactory(Logger const& logger)
{
    return new ZELMRALogEntry(logger);
}
