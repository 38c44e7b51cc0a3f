// Reads the processors of the server and their caches.
#pragma once

#include "AbstractMRADataObject.h"
#include "CopyValue.h"
#include "Logger.h"
#include "operationalStatus.h"
#include "orbmc.h"

#include <cstdint>
#include <string>
#include <vector>

struct DmiCache;
struct DmiProcessor;
struct DmiVRTCPUInfo;

// A cache of a processor. Each getter copies its value to `out` and returns 0.
class CPUMRACacheObject {
public:
    CPUMRACacheObject() = default;
    CPUMRACacheObject(DmiCache const& record, unsigned int processorStatus);

    int getSocketDesignation(std::string& out) const { return copyValue(_socketDesignation, out); }
    int getStatus(unsigned int& out) const { return copyValue(_status, out); }
    int getBlockSize(unsigned int& out) const { return copyValue(1, out); }
    int getBlockNum(unsigned int& out) const { return copyValue(_installedSize * 1024, out); }
    int getCacheLevel(unsigned int& out) const { return copyValue(_level, out); }
    int getCurrentCacheType(std::string& out) const { return copyValue(_typeText, out); }
    int getCurrentCacheType(unsigned int& out) const { return copyValue(_type, out); }
    int getAssociativity(unsigned int& out) const { return copyValue(_associativity, out); }
    int getWritePolicy(unsigned int& out) const { return copyValue(_writePolicy, out); }
    int getReadPolicy(unsigned int& out) const { return copyValue(0, out); }
    int getPhysLoc(physloc_t& out) const { return copyValue(_location, out); }
    int getPhysLoc(std::string& out) const;
    // Copies a text like "Level 2 Unified Cache".
    int getCacheDescription(std::string& out) const;

private:
    std::string _socketDesignation;
    unsigned int _status = 0;        // the status of the processor that contains the cache
    unsigned int _installedSize = 0; // in KB
    unsigned int _level = 0;
    std::string _typeText;
    unsigned int _type = 0;
    unsigned int _associativity = 0;
    unsigned int _writePolicy = 0;
    physloc_t _location = {{0x20, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF}};
};

// A processor. Each getter copies its value to `out` and returns 0. If the value is not available, the getter returns 1
// and leaves `out` unchanged.
class CPUMRADataObject : public AbstractMRADataObject {
public:
    explicit CPUMRADataObject(Logger const& logger);
    CPUMRADataObject(Logger const& logger, DmiProcessor const& record, unsigned int number);

    void logData() override {}
    // Adds data from an SMBIOS record that the manufacturer of the server has defined in addition to the standard.
    void addVendorData(DmiVRTCPUInfo const& record);

    int getProcNumber(unsigned int& out) const { return copyValue(_number, out); }
    int getRole(std::string& out) const { return copyValue(_role, out); }
    int getFamily(unsigned int& out) const { return copyValue(_family, out); }
    int getFamilyDescription(std::string& out) const { return copyValue(_familyDescription, out); }
    int getUpgradeMethod(unsigned int& out) const { return copyValue(_upgradeMethod, out); }
    int getMaxClockSpeed(unsigned int& out) const { return copyUnlessZero(_maxClockSpeed, out); }
    int getCurrentClockSpeed(unsigned int& out) const { return copyUnlessZero(_currentClockSpeed, out); }
    int getExternalClock(unsigned int& out) const { return copyUnlessZero(_externalClock, out); }
    int getDataWidth(unsigned int& out) const { return copyValue(_width, out); }
    int getAddressWidth(unsigned int& out) const { return copyValue(_width, out); }
    int get64BitCapable(bool& out) const { return copyValue(_width == 64, out); }
    int getStepping(unsigned int& out) const { return copyValue(_stepping, out); }
    int getStepping(std::string& out) const { return copyValue(std::to_string(_stepping), out); }
    int getModel(unsigned int& out) const { return copyValue(_model, out); }
    int getModel(std::string& out) const { return copyValue(std::to_string(_model), out); }
    int getUniqueID(unsigned int& out) const { return copyValue(_uniqueID, out); }
    int getCpuStatus(unsigned int& out) const { return copyValue(_cpuStatus, out); }
    int getManufacturer(std::string& out) const { return copyValue(_manufacturer, out); }
    int getSerialNumber(std::string& out) const { return copyValue(_serialNumber, out); }
    int getAssetTag(std::string& out) const { return copyValue(_assetTag, out); }
    int getPartNumber(std::string& out) const { return copyValue(_partNumber, out); }
    int getCoreCount(unsigned int& out) const { return copyUnlessZero(_coreCount, out); }
    int getCoreEnabled(unsigned int& out) const { return copyUnlessZero(_coreEnabled, out); }
    int getThreadCount(unsigned int& out) const { return copyUnlessZero(_threadCount, out); }
    int getBootstrap(bool& out) const { return copyValue(_bootstrap, out); }
    int getBootCoreId(unsigned char& out) const { return copyIfSet(_bootCoreId, out); }
    int getOperationalStatus(ZMV::operationalStatus& out) const { return copyValue(_operationalStatus, out); }
    int setOperationalStatus(ZMV::operationalStatus status) { return copyValue(status, _operationalStatus); }
    int getPhysLoc(physloc_t& out) const { return copyValue(_location, out); }
    int getPhysLoc(std::string& out) const;
    int getSocketId(unsigned char& out) const { return copyIfSet(_location.bytes[2], out); }
    int getSlotId(unsigned char& out) const { return copyIfSet(_location.bytes[3], out); }
    // Copies a text like "Manufacturer: Intel(R) Family: Xeon 2.66GHz (x86 Family 179 Model 26 Stepping 5)".
    int getCpuDescription(std::string& out) const;
    // Reads from the BMC whether the virtualisation functions of the processors are enabled. If the BMC doesn't
    // respond, copies the value that was read last. If the BMC has never responded, copies `false`.
    int getVTStatus(bool& out) const;

    int getLoadPercentage(unsigned int&) const { return MRA_NOT_AVAILABLE; }
    int getFirmwareVersion(std::string&) const { return MRA_NOT_AVAILABLE; }
    int getScratchRAMProductName(std::string&) const { return MRA_NOT_AVAILABLE; }
    int getScratchRAMSerialNumber(std::string&) const { return MRA_NOT_AVAILABLE; }
    int getScratchRAMPartNumber(std::string&) const { return MRA_NOT_AVAILABLE; }

    std::vector<CPUMRACacheObject> caches;

private:
    static int copyUnlessZero(unsigned int value, unsigned int& out) { return copyIfAvailable(value != 0, value, out); }
    static int copyIfSet(uint8_t value, unsigned char& out) { return copyIfAvailable(value != 0xFF, value, out); }

    unsigned int _number = 0;
    std::string _role;
    unsigned int _family = 0;
    std::string _familyDescription;
    unsigned int _upgradeMethod = 0;
    unsigned int _maxClockSpeed = 0;     // in MHz
    unsigned int _currentClockSpeed = 0; // in MHz
    unsigned int _externalClock = 0;     // in MHz
    unsigned int _width = 0;             // in bits
    unsigned int _stepping = 0;
    unsigned int _model = 0;
    unsigned int _uniqueID = 0;
    unsigned int _cpuStatus = 0;
    std::string _manufacturer;
    std::string _serialNumber;
    std::string _assetTag;
    std::string _partNumber;
    unsigned int _coreCount = 0;
    unsigned int _coreEnabled = 0;
    unsigned int _threadCount = 0;
    bool _bootstrap = false;
    uint8_t _bootCoreId = 0;
    ZMV::operationalStatus _operationalStatus = ZMV::operationalStatus::unknown;
    physloc_t _location = {{0x11, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF}};
    Logger _logger;
};

class CPUMRA {
public:
    using DataObject = CPUMRADataObject;

    virtual ~CPUMRA() = default;

    // getFirstData() and getNextData() copy the first or next processor to `data` and return 0. If there are no more
    // processors, they return 2. getFirstData() returns 3 if the SMBIOS tables can't be read. The list of processors is
    // read only once, because processors can only be replaced while the server is off.
    //
    // getFirstData() also reads the hardware event log: the first call reads all entries, and later calls read the new
    // entries. If an entry reports a serious problem of a processor, the status of this processor changes to "predicted
    // failure", and doesn't change back while the adapter exists. If reading the log takes more than ten seconds, only
    // a later call changes the status.
    virtual int getFirstData(bool forceGet, CPUMRADataObject& data) = 0;
    virtual int getNextData(bool forceGet, CPUMRADataObject& data) = 0;
    // Does nothing and returns 0, because no value can be changed.
    virtual int commitSet(CPUMRADataObject& data) = 0;
};

// The caller owns the adapter.
CPUMRA* cpuMRAFactory(Logger const& logger);
