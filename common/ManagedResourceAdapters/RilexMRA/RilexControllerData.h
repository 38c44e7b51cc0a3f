#pragma once

#include "CopyValue.h"
#include "orbmc.h"
#include "raid.h"

#include <string>
#include <vector>

enum class controllerTypeEnum : uint32_t { unknown, parallelSCSI, SAS, SATA };
enum class controllerStatusEnum : uint32_t { unknown, other, ok, error };
enum class controllerOperationalStatusEnum : uint32_t { unknown, ok, degraded, error, removed };
enum class VTNSupportedTypeEnum : uint32_t { unknown, yes, no, notAvailable };
enum class rebuildPriorityEnum : uint32_t { unknown, low, medium, high, notAvailable };
enum class expandPriorityEnum : uint32_t { unknown, low, medium, high, notAvailable };
enum class cacheBoardPresentEnum : uint32_t { unknown, yes, no, notAvailable };
enum class cacheHasBatteryEnum : uint32_t { unknown, yes, no, notAvailable };
enum class batteryStatusEnum : uint32_t { unknown, ok, failed, notFullyCharged, notPresent };
enum class cacheStatusEnum : uint32_t { unknown, ok, temporarilyDisabled, permanentlyDisabled, notConfigured };
enum class readCacheStatusEnum : uint32_t { unknown, ok, allocationError };
enum class cacheBackupPowerSourceEnum : uint32_t { unknown, battery, capacitor, notAvailable };
enum class cacheStateEnum : uint32_t { none, ok }; // see cacheStateToStr() for the values from 2 to 33

struct RilexControllerPCIInfo {
    uint32_t boardId;
    uint32_t domain;
    uint8_t bus;
    uint8_t device;
    uint8_t function;
};

// The properties that all controllers of a model have in common. The adapter has a table of all models that it
// supports.
struct RilexBoard {
    uint32_t boardId;
    char const* model;
    char const* manufacturer;
    controllerTypeEnum type;
    uint16_t internalPorts;
    uint16_t externalPorts;
    bool canAuthenticateCarriers; // true if the controller can check whether drive carriers are authentic
};

// The data of a RAID controller, without its drives, volumes and enclosures. Each getter with a parameter stores the
// value in this parameter and returns MRA_VALID.
class RilexControllerData {
public:
    RilexControllerData(host::RaidController const& record, RilexBoard const& board, pcidev_t const& address);

    // The serial number contains no blanks. If the controller doesn't report a serial number, the string consists of
    // "NoSerialNum" and the PCI address.
    int getControllerSerialNumber(std::string& text) const { return copyValue(_record.serialNumber, text); }
    int getModel(std::string& text) const { return copyValue(_board->model, text); }
    int getManufacturer(std::string& text) const { return copyValue(_board->manufacturer, text); }
    int getFWVersion(std::string& text) const { return copyValue(_record.fwVersion, text); }
    int getControllerType(controllerTypeEnum& type) const { return copyValue(_board->type, type); }

    int getPCIInfo(RilexControllerPCIInfo& info) const;
    int getPhysloc(physloc_t& location) const { return copyValue(_location, location); }
    int getPCISlotNumber(int& slot) const; // -1: unknown; 0: the controller isn't in a slot

    // Lists the internal ports, such as "1I" and "2I", and then the external ports, such as "1E".
    int getVZPorts(std::vector<std::string>& ports) const;
    int getNumberOfSASInternalPorts(uint16_t& count) const { return copyValue(_board->internalPorts, count); }
    int getNumberOfSASExternalPorts(uint16_t& count) const { return copyValue(_board->externalPorts, count); }
    int getNumberOfSASPorts(uint16_t& count) const;
    int getNumberOfSCSIBuses(uint16_t& count) const { return copyValue(_record.numberOfSCSIBuses, count); }

    int getControllerStatus(controllerStatusEnum& status) const { return copyCode(_record.status, status); }
    int getControllerOperationalStatus(controllerOperationalStatusEnum& status) const
    {
        return copyCode(_record.operationalStatus, status);
    }
    int getVTNSupportedType(VTNSupportedTypeEnum& type) const { return copyCode(_record.vtnSupportedType, type); }
    int getRebuildPriority(rebuildPriorityEnum& priority) const { return copyCode(_record.rebuildPriority, priority); }
    int getExpandPriority(expandPriorityEnum& priority) const { return copyCode(_record.expandPriority, priority); }
    int getControllerTemperature(int& degrees) const { return copyValue(_record.controllerTemperature, degrees); }

    int getCacheBoardPresent(cacheBoardPresentEnum& present) const
    {
        return copyCode(_record.cacheBoardPresent, present);
    }
    int getCacheSerialNumber(std::string& text) const { return copyValue(_record.cacheSerialNumber, text); }
    int getCacheStatus(cacheStatusEnum& status) const { return copyCode(_record.cacheStatus, status); }
    int getCacheState(cacheStateEnum& state) const { return copyCode(_record.cacheState, state); }
    int getReadCacheStatus(readCacheStatusEnum& status) const { return copyCode(_record.readCacheStatus, status); }
    int getCacheSizeInBytes(uint32_t& bytes) const { return copyValue(_record.cacheSizeInBytes, bytes); }
    int getCacheReadPercent(uint16_t& percent) const { return copyValue(_record.cacheReadPercent, percent); }
    int getCacheWritePercent(uint16_t& percent) const { return copyValue(_record.cacheWritePercent, percent); }
    int getCacheParityReadErrors(uint32_t& count) const { return copyValue(_record.cacheParityReadErrors, count); }
    int getCacheParityWriteErrors(uint32_t& count) const { return copyValue(_record.cacheParityWriteErrors, count); }
    int getCacheModuleTemperature(int& degrees) const { return copyValue(_record.cacheModuleTemperature, degrees); }

    // Returns true if the cache is split into a part for reading and a part for writing. Otherwise, the values of
    // getCacheSizeTotal(), getSplitReadSize() and getSplitWriteSize() are not valid.
    bool checkSplitCacheSupported() const { return _record.splitCacheSupported; }
    int getCacheSizeTotal(uint32_t& size) const { return copyValue(_record.cacheSizeTotal, size); }
    int getSplitReadSize(uint32_t& size) const { return copyValue(_record.splitReadSize, size); }
    int getSplitWriteSize(uint32_t& size) const { return copyValue(_record.splitWriteSize, size); }

    int getCacheHasBattery(cacheHasBatteryEnum& present) const { return copyCode(_record.cacheHasBattery, present); }
    int getBatteryStatus(batteryStatusEnum& status) const { return copyCode(_record.batteryStatus, status); }
    int getCacheBackupPowerSource(cacheBackupPowerSourceEnum& source) const
    {
        return copyCode(_record.cacheBackupPowerSource, source);
    }
    int getSuperCapTemperature(int& degrees) const { return copyValue(_record.superCapTemperature, degrees); }

    // Returns a copy in which the status of the controller, its cache and its battery is unknown. Use this if the
    // controller doesn't respond.
    RilexControllerData copyWithUnknownStatus() const;
    // Returns a copy in which the serial number is replaced by "NoSerialNum" and the PCI address. Use this if another
    // controller reports the same serial number.
    RilexControllerData copyWithSubstituteSerialNumber() const;

    static std::string controllerStatusToStr(controllerStatusEnum status);
    static std::string operationalStatusToStr(controllerOperationalStatusEnum status);
    static std::string batteryStatusToStr(batteryStatusEnum status);
    static std::string cacheBoardPresentToStr(cacheBoardPresentEnum present);
    static std::string cacheHasBatteryToStr(cacheHasBatteryEnum present);
    static std::string cacheStatusToStr(cacheStatusEnum status);
    static std::string cacheStateToStr(cacheStateEnum state);
    static std::string rebuildPriorityToStr(rebuildPriorityEnum priority);
    static std::string expandPriorityToStr(expandPriorityEnum priority);

private:
    template <class Code>
    static int copyCode(uint32_t number, Code& code)
    {
        return copyValue(static_cast<Code>(number), code);
    }

    host::RaidController _record;
    RilexBoard const* _board;
    pcidev_t _address;
    physloc_t _location = BMC_physloc_NULL;
};
