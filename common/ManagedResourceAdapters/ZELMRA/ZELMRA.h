// Access to the hardware event log, which is stored in the BMC. ZELMRA reads the entries, and ZELMRALog changes the
// log.
#pragma once

#include "BmcSession.h"
#include "makeClassLogger.h"

#include <cstdint>
#include <string>

enum class logEntrySeverity : int { unknown = 0, information = 2, repaired = 3, caution = 4, critical = 7 };

// A copy of an entry of the hardware event log. Getters return MRA_VALID. If the entry doesn't contain a valid time,
// getTimestamp() and getUpdateTimestamp() return MRA_NOT_AVAILABLE and leave `out` unchanged.
class ZELMRADataObject {
public:
    ZELMRADataObject() = default;
    ZELMRADataObject(ZELMRADataObject const&) = delete;
    ZELMRADataObject& operator=(ZELMRADataObject const&) = delete;
    virtual ~ZELMRADataObject() = default;

    virtual int getData(std::string& out) const = 0;     // the details of the event; always 320 bytes
    virtual int getTimestamp(long& out) const = 0;       // the time of creation, in seconds since 1970
    virtual int getUpdateTimestamp(long& out) const = 0; // the time of the last change, in seconds since 1970
    virtual int getOccurrenceCount(int& out) const = 0;
    virtual int getSeverity(logEntrySeverity& out) const = 0;
    virtual int getRecordID(std::string& out) const = 0;
    virtual int getDescription(std::string& out) const = 0;
    virtual int getEventNumber(int& out) const = 0;
    virtual int getEventClass(unsigned short& out) const = 0;
    virtual int getEventCode(unsigned short& out) const = 0;
    virtual int getZELData(ZEL_entry_t& out) const = 0;
};

// Reads the entries of the hardware event log. getFirstData() reads the complete log, which may take minutes, and
// returns the first entry. Each call of getNextData() returns the next entry. If an entry can't be read now, but
// has been read before, its previous contents are returned. Both functions return one of these results:
// - MRA_OK: `*out` is a new data object, which the caller owns.
// - MRA_NO_MORE_DATA: There are no more entries.
// - MRA_FAILED: There are no more readable entries, but the log may contain entries that have never been read.
//
// After MRA_NO_MORE_DATA or MRA_FAILED, the next call of getNextData() reads the log again and returns the first entry.
// If the BMC could not be opened or read, the next attempt to read the log opens the BMC again.
class ZELMRA {
public:
    using DataObject = ZELMRADataObject;

    ZELMRA(ZELMRA const&) = delete;
    ZELMRA& operator=(ZELMRA const&) = delete;
    virtual ~ZELMRA() = default;

    virtual int getFirstData(ZELMRADataObject** out) = 0;
    virtual int getNextData(ZELMRADataObject** out) = 0;
    // Returns true if an entry can be read now that couldn't be read when the log was last read. This function only
    // tries one or two of these entries, so it is much faster than reading the log.
    virtual bool canReadMissingEntries() = 0;
    // Makes a running call of getFirstData() or getNextData() stop reading the log. Later calls don't read the log,
    // either. Can be called from any thread.
    virtual void stop() = 0;

protected:
    explicit ZELMRA(Logger const& logger) : _logger(makeClassLogger(logger, "ZELMRA")) {}

    Logger _logger;
};

// Both functions do the same: they create an adapter, which the caller owns.
ZELMRA* ZELMRAFactory(Logger const& logger);
ZELMRA* ZELMRALogEntryFactory(Logger const& logger);

// Changes the hardware event log. All public functions return MRA_OK if they succeed. They return MRA_FAILED if an
// entry can't be read, or if not all changes can be made.
class ZELMRALog {
public:
    ZELMRALog() = default; // no access to the log: all functions return MRA_FAILED
    explicit ZELMRALog(Logger const& logger);

    // Waits until the BMC has responded to a request that changes nothing, even if that takes hours. With this
    // function, the caller can find out how long the BMC has hung, before it changes the log.
    void waitForResponse() const;

    int performClearLog();
    // Marks all entries with the severity "caution" or "critical" as repaired. If an entry can't be changed, continues
    // with the next entry.
    int performRepairLog(ZELMRA* adapter);
    // These functions mark one entry as repaired if its severity is "caution" or "critical". They return MRA_OK without
    // changing the entry if it has another severity.
    int performRepairEntry(int entryNumber);
    int repairLogEntry(ZEL_entry_t entry);
    // Changes the severity of an entry. `severity` is 1 for "critical", 2 for "caution", and any other number for
    // "information".
    int performModifySev(int entryNumber, int severity);
    // Adds an entry with the text "Test Entry" to the log.
    int addEntry();

private:
    // Reads an entry. Returns MRA_OK, MRA_NO_MORE_DATA if there is no entry with this number, or MRA_FAILED if the BMC
    // isn't open or reports an error.
    int _readEntry(int entryNumber, ZEL_entry_t& entry) const;
    int _writeEntry(ZEL_entry_t& entry, uint8_t severity) const;

    Logger _logger;
    ZMV::BmcHandle _bmc;
};
