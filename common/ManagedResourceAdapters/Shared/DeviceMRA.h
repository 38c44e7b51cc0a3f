// What the adapters for power supplies and for fans have in common for those who use them.
#pragma once

#include "AbstractMRADataObject.h"
#include "CopyValue.h"
#include "MRAProtocol.h"
#include "orbmc.h"

#include <cstdint>
#include <string>

enum class redundancyStateEnum : int32_t {
    unknown = 0,
    fullyRedundant = 1,
    degraded = 2,
    nonRedundant = 3,
    insufficientResources = 4
};

struct RedundancyGroup {
    int32_t id = 0;
    int32_t minRequired = 0; // to be redundant
    int32_t maxSupported = 0;
    int32_t minRequiredToRun = 0;
    int32_t sensorIndex = -1;
};

struct SensorDevice {
    int32_t id = -1;
    int32_t redundancyGroupId = -1; // -1: in no group
    bool hasOemRecord = false;
    bool hotPluggable = false;
    int32_t sensorIndex = -1; // in the handle's list
    std::string name;
    physloc_t location = BMC_physloc_NULL;
};

struct SubsystemNeeds {
    int32_t minRequiredToRun = 0;
    int32_t maxPossible = 0;
};

// A data object over a plain record.
template <class Record>
class RecordDataObject : public AbstractMRADataObject {
public:
    void logData() override {}
    void setLog(Logger const& logger) { _logger = loggerFor(logger, _className); }

    // For the adapter: a new record, under the logger that the object has.
    void fill(Record const& record, int32_t place)
    {
        _record = record;
        index = place;
    }

protected:
    explicit RecordDataObject(char const* className) : _className(className) {}
    RecordDataObject(char const* className, Logger const& logger)
        : _className(className), _logger(loggerFor(logger, className))
    {
    }

private:
    char const* _className;

protected:
    Logger _logger;
    Record _record;
};

// An adapter that copies one record a call into the caller's data object. Results: MRA_OK; MRA_NO_MORE_DATA; MRA_FAILED
// while the BMC can't be opened, which each call tries again, and for a null object. The flag changes nothing.
template <class Object>
class DeviceMRA {
public:
    using DataObject = Object;

    virtual ~DeviceMRA() = default;
    virtual int32_t getFirstData(bool forceGet, DataObject* data) = 0;
    virtual int32_t getNextData(bool forceGet, DataObject* data) = 0;
    // Accepts an object, but has nothing to write back.
    virtual int32_t commitSet(DataObject* data) = 0;
};
