// The interface that the adapters for power supplies and for fans share.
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
    int32_t minRequired = 0;      // number of devices that the group needs for redundancy
    int32_t maxSupported = 0;     // number of devices that can be plugged in, including those that are not present
    int32_t minRequiredToRun = 0; // smallest number of devices with which the server can run
    int32_t sensorIndex = -1;     // index in BMC_t::sensors
};

// The data that the records of fans and of power supplies have in common.
struct SensorDevice {
    int32_t id = -1;
    int32_t redundancyGroupId = -1; // -1: not in a group
    bool hasOemRecord = false;
    bool hotPluggable = false;
    int32_t sensorIndex = -1; // index in BMC_t::sensors
    std::string name;
    physloc_t location = BMC_physloc_NULL;
};

// Counts the devices of one kind in the complete server: either all fans or all power supplies.
struct DeviceCounts {
    int32_t minRequiredToRun = 0; // smallest number of devices with which the server can run
    int32_t maxPossible = 0;      // number of devices that can be plugged in, including those that are not present
};

// Base class of the data objects that the adapters for fans and power supplies fill. The data is in a plain struct,
// which the getters of the derived classes read.
template <class Record>
class RecordDataObject : public AbstractMRADataObject {
public:
    void logData() override {}
    void setLog(Logger const& logger) { _logger = makeClassLogger(logger, _className); }

    // Called by the adapter. Replaces the data, but keeps the logger.
    void fill(Record const& record, int32_t position)
    {
        _record = record;
        index = position;
    }

protected:
    explicit RecordDataObject(char const* className) : _className(className) {}
    RecordDataObject(char const* className, Logger const& logger)
        : _className(className), _logger(makeClassLogger(logger, className))
    {
    }

private:
    char const* _className;

protected:
    Logger _logger;
    Record _record;
};

// Interface of the adapters for fans and power supplies. Each call of getFirstData() or getNextData() copies one record
// to `data`, and returns one of these results:
// - MRA_OK
// - MRA_NO_MORE_DATA after the last record
// - MRA_FAILED if `data` is null, or if the BMC can't be opened. The next call tries to open the BMC again.
//
// The parameter `forceGet` is ignored.
template <class Object>
class DeviceAdapter {
public:
    using DataObject = Object;

    virtual ~DeviceAdapter() = default;
    virtual int32_t getFirstData(bool forceGet, DataObject* data) = 0;
    virtual int32_t getNextData(bool forceGet, DataObject* data) = 0;
    // Writes nothing, because no property of the devices can be changed. Returns MRA_FAILED if `data` is null.
    virtual int32_t commitSet(DataObject* data) = 0;
};
