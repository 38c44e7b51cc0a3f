// The hardware event log that the BMC keeps: its entries one by one, and the operations on the log.
#pragma once

#include "BmcSession.h"
#include "makeClassLogger.h"

#include <cstdint>
#include <string>

enum class logEntrySeverity : int { unknown = 0, information = 2, repaired = 3, caution = 4, critical = 7 };

// An entry as it was when it was read. Getters return 0, or 1 for a time that is not set and then leave `out` alone.
class ZELMRADataObject {
public:
    ZELMRADataObject() = default;
    ZELMRADataObject(ZELMRADataObject const&) = delete;
    ZELMRADataObject& operator=(ZELMRADataObject const&) = delete;
    virtual ~ZELMRADataObject() = default;

    virtual int getData(std::string& out) const = 0; // all 320 bytes
    virtual int getTimestamp(long& out) const = 0;   // of its creation; seconds since 1970, as the next one
    virtual int getUpdateTimestamp(long& out) const = 0;
    virtual int getOccurrenceCount(int& out) const = 0;
    virtual int getSeverity(logEntrySeverity& out) const = 0;
    virtual int getRecordID(std::string& out) const = 0;
    virtual int getDescription(std::string& out) const = 0;
    virtual int getEventNumber(int& out) const = 0;
    virtual int getEventClass(unsigned short& out) const = 0;
    virtual int getEventCode(unsigned short& out) const = 0;
    virtual int getZELData(ZEL_entry_t& out) const = 0;
};

// Walks the log as it is when a walk begins; an entry that can't be read is delivered as it was read last. The results
// are 0 with a new data object that the caller owns, 2 at the log's end, and 3 there when something has never been read
// or the BMC is lost; `out` is set only with 0. After the end getNextData begins anew. A BMC that could not be opened
// or read is opened again by the next walk.
class ZELMRA {
public:
    using DataObject = ZELMRADataObject;

    ZELMRA(ZELMRA const&) = delete;
    ZELMRA& operator=(ZELMRA const&) = delete;
    virtual ~ZELMRA() = default;

    virtual int getFirstData(ZELMRADataObject** out) = 0;
    virtual int getNextData(ZELMRADataObject** out) = 0;
    // Whether something that the last walk could not read has become readable: asks for that alone.
    virtual bool canReadOn() = 0;
    // Ends the reading at a walk's begin, which may take minutes, and reads nothing any more. From any thread.
    virtual void stop() = 0;

protected:
    explicit ZELMRA(Logger const& logger) : _logger(makeClassLogger(logger, "ZELMRA")) {}

    Logger _logger;
};

// The caller owns the adapter.
ZELMRA* ZELMRAFactory(Logger const& logger);
ZELMRA* ZELMRALogEntryFactory(Logger const& logger);

// Changes the log. Every operation returns 0, or 3 when it could not be carried out in full.
class ZELMRALog {
public:
    ZELMRALog() = default; // without access to a log: every operation fails
    explicit ZELMRALog(Logger const& logger);

    int performClearLog();
    // Repairs every entry that the adapter delivers, as it is by then; one that can't be repaired does not keep the
    // others from it.
    int performRepairLog(ZELMRA* adapter);
    int performRepairEntry(int entryNumber);
    // Marks the entry as repaired when its severity calls for it.
    int repairLogEntry(ZEL_entry_t entry);
    // Severity 1: critical, 2: caution, any other: information.
    int performModifySev(int entryNumber, int severity);
    // Appends a test entry.
    int addEntry();

private:
    int _readEntry(int entryNumber, ZEL_entry_t& entry) const; // 2 when there is no such entry
    int _writeEntry(ZEL_entry_t& entry, uint8_t severity) const;

    Logger _logger;
    ZMV::BmcHandle _bmc;
};
