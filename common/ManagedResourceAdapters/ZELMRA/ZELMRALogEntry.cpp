#include "CopyValue.h"
#include "MRAProtocol.h"
#include "ZELMRA.h"
#include "ZELtext.h"
#include "validText.h"

#include <cstring>
#include <limits>

namespace {

logEntrySeverity severityOf(uint8_t code)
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

std::string textOf(ZEL_entry_t const& entry)
{
    char text[300] = {};
    ZEL_parse_entry(&entry, text, sizeof text);
    return ZMV::validText({text, strnlen(text, sizeof text)});
}

class ZELMRALogEntryDataObject final : public ZELMRADataObject {
public:
    explicit ZELMRALogEntryDataObject(ZEL_entry_t const& entry) : _entry(entry) {}

    int getData(std::string& out) const override
    {
        return copyValue(std::string(reinterpret_cast<char const*>(_entry.data), sizeof _entry.data), out);
    }
    int getTimestamp(long& out) const override
    {
        return copyValueIf(_entry.creationTime > 0, _entry.creationTime, out);
    }
    int getUpdateTimestamp(long& out) const override
    {
        return copyValueIf(_entry.updateTime > 0, _entry.updateTime, out);
    }
    int getOccurrenceCount(int& out) const override { return copyValue(_entry.occurrenceCount, out); }
    int getSeverity(logEntrySeverity& out) const override { return copyValue(severityOf(_entry.severity), out); }
    int getRecordID(std::string& out) const override
    {
        return copyValue(std::to_string(static_cast<uint32_t>(_entry.number)), out);
    }
    int getDescription(std::string& out) const override { return copyValue(textOf(_entry), out); }
    int getEventNumber(int& out) const override { return copyValue(_entry.number, out); }
    int getEventClass(unsigned short& out) const override { return copyValue(_entry.eventClass, out); }
    int getEventCode(unsigned short& out) const override { return copyValue(_entry.eventCode, out); }
    int getZELData(ZEL_entry_t& out) const override { return copyValue(_entry, out); }

private:
    ZEL_entry_t const _entry;
};

class ZELMRALogEntry final : public ZELMRA {
public:
    explicit ZELMRALogEntry(Logger const& logger) : ZELMRA(logger), _bmc(ZMV::openBmc(97, &_logger)) {}

    int getFirstData(ZELMRADataObject** out) override
    {
        if (!_bmc)
            _bmc = ZMV::openBmc(97);
        _number = 0;
        return _deliver(out);
    }
    int getNextData(ZELMRADataObject** out) override
    {
        if (_number == std::numeric_limits<int32_t>::max()) {
            _number = endOfLog;
            return MRA_NO_MORE_DATA;
        }
        ++_number;
        return _deliver(out);
    }

private:
    static constexpr int32_t endOfLog = -1;

    int _deliver(ZELMRADataObject** out);

    ZMV::BmcHandle _bmc;
    int32_t _number = 0; // of the entry delivered last
};

int ZELMRALogEntry::_deliver(ZELMRADataObject** out)
{
    if (!_bmc)
        return MRA_FAILED;
    ZEL_entry_t entry = {};
    entry.number = _number;
    if (int const error = BMC_ZEL_get_entry(_bmc.get(), &entry, 0)) {
        _logger.error("BMC_ZEL_get_entry() failed %s", BMC_strerror(error));
        _bmc.reset(); // the next walk opens it anew, and says nothing while it can't
        return MRA_FAILED;
    }
    // An entry before the wanted one would keep the caller's walk running for ever.
    _number = entry.number < _number ? endOfLog : entry.number;
    if (_number == endOfLog)
        return MRA_NO_MORE_DATA;
    *out = new ZELMRALogEntryDataObject(entry);
    return MRA_OK;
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
