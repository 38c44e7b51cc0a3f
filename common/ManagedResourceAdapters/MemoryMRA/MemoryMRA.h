// Adapters for the server's memory. They return records for the memory boards with their sockets and modules, for the
// complete system memory, and for the redundancy of the memory.
//
// The constructor of an adapter reads all records. To read new data, create a new adapter. Use each adapter and each
// data object only in one thread.
//
// The getters of data objects copy a value to `out` and return MRA_VALID. If the value is not available, they return
// MRA_NOT_AVAILABLE and leave `out` unchanged.
#pragma once

#include "CopyValue.h"
#include "LocationText.h"

#include <optional>
#include <string>
#include <vector>

namespace ZMV {

// Values of the CIM properties PackageType and RemovalConditions.
enum class packageType : int { card = 9 };
enum class removalConditions : int { unknown = 0, notApplicable = 2, whenOff = 3, whenOnOrOff = 4 };

} // namespace ZMV

struct MemoryStatus {
    std::optional<unsigned short> healthState;
    std::vector<unsigned short> codes; // values of the CIM property OperationalStatus; the first is the main status
    std::vector<std::string> texts;    // a description of each code
};

// The data that the records of memory boards and of memory modules have in common.
struct MemorySlotData {
    physloc_t slotLocation = BMC_physloc_NULL; // BMC_physloc_NULL: unknown
    std::optional<unsigned char> processor;    // number of the processor that the board or module belongs to
    MemoryStatus status;                       // status of the board or module, not of its slot
};

struct MemoryModuleData : MemorySlotData {
    std::string bankLabel;
    std::optional<unsigned long long> capacity; // in MB; std::nullopt: no memory module or unknown size
    std::optional<unsigned short> dataWidth;    // in bits
    std::optional<unsigned short> totalWidth;   // in bits, including the bits for error correction
    std::optional<unsigned short> formFactor;
    std::optional<unsigned short> memoryType;
    std::optional<ZMV::removalConditions> removalConditions;
    std::string manufacturer;
    std::string partNumber;
    std::string serialNumber;
    std::optional<unsigned int> positionInRow;
    std::optional<unsigned int> interleavePosition;
    std::vector<unsigned char> spd; // the data in which the module describes itself (serial presence detect)
    // The speed of the module in two units. Both values are 0 if the SMBIOS tables list the module, but its speed is
    // unknown. Both are std::nullopt if the socket is empty, or if only the BMC lists the module, without its speed.
    std::optional<unsigned int> speed;      // in ns
    std::optional<unsigned int> maxSpeed;   // in MHz
    std::optional<unsigned short> type;     // the brand of the module, as a number that the firmware defines
    std::optional<unsigned int> minVoltage; // in mV
    std::optional<unsigned short> rank;     // number of ranks
    std::optional<unsigned short> technology;
};

struct MemoryBoardData : MemorySlotData {
    bool hostingBoard = false;
    unsigned short locked = 1; // 1: unknown, 2: locked, 3: not locked
    ZMV::removalConditions removalConditions = ZMV::removalConditions::unknown;
    std::optional<int> availableMemory; // in MB
    std::optional<int> totalMemory;     // in MB
};

struct OsMemoryData {
    unsigned long long size = 0;          // in bytes
    unsigned long long endingAddress = 0; // in KB
    MemoryStatus status;
};

struct MemoryRedundancyData {
    unsigned int availableMemory = 0;  // in MB
    unsigned int totalMemory = 0;      // in MB
    unsigned int operatingSpeed = 0;   // in MHz
    unsigned int operatingVoltage = 0; // in mV
    std::vector<std::string> configurationsAvailable;
    std::string currentConfiguration;
    std::string targetConfiguration;
    std::optional<unsigned short> redundancyStatus; // 2: fully redundant, 3: degraded
    std::vector<unsigned short> typeOfSet;
    std::vector<std::string> otherTypeOfSet;
};

// Base class of the data objects for slots and sockets. getPhysLoc() returns the location of the board or module, and
// getSlotPhysLoc() the location of its slot or socket. The two locations differ only in the low four bits of byte 0.
// For the board or module, these bits have the value partKind.
template <class Record, unsigned char partKind>
class MemorySlotObject {
public:
    MemorySlotObject() = default;
    explicit MemorySlotObject(Logger const&) {}
    explicit MemorySlotObject(Record record) : _record(std::move(record)) {}

    int getProcNumber(unsigned char& out) const { return copyIfAvailable(_record.processor, out); }
    int getPhysLoc(physloc_t& out) const { return copyIfAvailable(hasLocation(), getPartLocation(), out); }
    int getPhysLoc(std::string& out) const
    {
        return copyIfAvailable(hasLocation(), formatLocation(getPartLocation()), out);
    }
    int getHealthState(unsigned short& out) const { return copyIfAvailable(_record.status.healthState, out); }
    int getOperationalStatus(std::vector<unsigned short>& out) const
    {
        return copyIfNotEmpty(_record.status.codes, out);
    }
    int getStatusDescriptions(std::vector<std::string>& out) const { return copyIfNotEmpty(_record.status.texts, out); }

    int getSlotPhysLoc(physloc_t& out) const { return copyIfAvailable(hasLocation(), _record.slotLocation, out); }
    int getSlotPhysLoc(std::string& out) const
    {
        return copyIfAvailable(hasLocation(), formatLocation(_record.slotLocation), out);
    }
    int getConnectorLayout(unsigned short& out) const { return copyValue(1, out); }
    int getSlotHealthState(unsigned short& out) const { return copyValue(5, out); }
    int getSlotOperationalStatus(std::vector<unsigned short>& out) const
    {
        return copyValue(std::vector<unsigned short>{2}, out);
    }

protected:
    bool hasLocation() const { return _record.slotLocation != BMC_physloc_NULL; }

    // Returns the number of the board. If the board is in a cell or blade, the number begins with the number of the
    // cell or blade: 21 is board 1 of cell 2.
    std::optional<unsigned short> getBoardNumber() const
    {
        auto const& [cell, board] = std::pair(_record.slotLocation.bytes[4], _record.slotLocation.bytes[3]);
        if (!hasLocation() || board == 0xFF)
            return std::nullopt;
        return cell == 0xFF ? board : cell * 10 + board;
    }

    Record _record;

private:
    physloc_t getPartLocation() const
    {
        auto location = _record.slotLocation;
        location.bytes[0] = (location.bytes[0] & 0xF0) | partKind;
        return location;
    }
};

class MemoryMRAMemModuleSlotObject : public MemorySlotObject<MemoryModuleData, 0x4> {
public:
    using MemorySlotObject::MemorySlotObject;

    int isPopulated(bool& out) const { return copyValue(_record.capacity.value_or(0) != 0, out); }
    int getBankLabel(std::string& out) const { return copyIfNotEmpty(_record.bankLabel, out); }
    int getCapacity(unsigned long long& out) const { return copyIfAvailable(_record.capacity, out); }
    int getDataWidth(unsigned short& out) const { return copyIfAvailable(_record.dataWidth, out); }
    int getTotalWidth(unsigned short& out) const { return copyIfAvailable(_record.totalWidth, out); }
    int getFormFactor(unsigned short& out) const { return copyIfAvailable(_record.formFactor, out); }
    int getMemoryType(unsigned short& out) const { return copyIfAvailable(_record.memoryType, out); }
    int getRemovalConditions(ZMV::removalConditions& out) const
    {
        return copyIfAvailable(_record.removalConditions, out);
    }
    int getManufacturer(std::string& out) const { return copyIfNotEmpty(_record.manufacturer, out); }
    int getPartNumber(std::string& out) const { return copyIfNotEmpty(_record.partNumber, out); }
    int getSerialNumber(std::string& out) const { return copyIfNotEmpty(_record.serialNumber, out); }
    int getPositionInRow(unsigned int& out) const { return copyIfAvailable(_record.positionInRow, out); }
    int getInterleavePosition(unsigned int& out) const { return copyIfAvailable(_record.interleavePosition, out); }
    int getSpd(std::vector<unsigned char>& out) const { return copyIfNotEmpty(_record.spd, out); }
    int getSpeed(unsigned int& out) const { return copyIfAvailable(_record.speed, out); }
    int getMaxMemSpeed(unsigned int& out) const { return copyIfAvailable(_record.maxSpeed, out); }
    int getType(unsigned short& out) const { return copyIfAvailable(_record.type, out); }
    int getMinVoltage(unsigned int& out) const { return copyIfAvailable(_record.minVoltage, out); }
    int getRank(unsigned short& out) const { return copyIfAvailable(_record.rank, out); }
    int getTechnology(unsigned short& out) const { return copyIfAvailable(_record.technology, out); }
    int getConfiguredSpeed(unsigned int&) const { return MRA_NOT_AVAILABLE; }

    int getSlotStatusDescriptions(std::vector<std::string>& out) const
    {
        return copyValue(std::vector<std::string>{"Memory module slot status: OK"}, out);
    }
    int getSocketNumber(unsigned short& out) const;
    // Returns the number of the board that contains the socket.
    int getSlotNumber(unsigned char& out) const { return copyIfAvailable(getBoardNumber(), out); }
};

class MemoryMRAMemBoardSlotObject : public MemorySlotObject<MemoryBoardData, 0x2> {
public:
    using MemorySlotObject::MemorySlotObject;

    std::vector<MemoryMRAMemModuleSlotObject> memModuleSlots;

    int getHostingBoard(bool& out) const { return copyValue(_record.hostingBoard, out); }
    int getLocked(unsigned short& out) const { return copyValue(_record.locked, out); }
    int getRemovalConditions(ZMV::removalConditions& out) const { return copyValue(_record.removalConditions, out); }
    int getPackageType(ZMV::packageType& out) const { return copyValue(ZMV::packageType::card, out); }
    int getAvailableMemory(int& out) const { return copyIfAvailable(_record.availableMemory, out); }
    int getTotalMemory(int& out) const { return copyIfAvailable(_record.totalMemory, out); }
    int getNumberOfSockets(int& out) const { return copyValue(static_cast<int>(memModuleSlots.size()), out); }
    int getPartNumber(std::string&) const { return MRA_NOT_AVAILABLE; }
    int getSerialNumber(std::string&) const { return MRA_NOT_AVAILABLE; }

    int getSlotStatusDescriptions(std::vector<std::string>& out) const
    {
        return copyValue(std::vector<std::string>{"Memory board slot status: OK"}, out);
    }
    int getNumber(unsigned short& out) const { return copyIfAvailable(getBoardNumber(), out); }
};

class MemoryMRAOsMemoryObject {
public:
    MemoryMRAOsMemoryObject() = default;
    explicit MemoryMRAOsMemoryObject(Logger const&) {}
    explicit MemoryMRAOsMemoryObject(OsMemoryData record) : _record(std::move(record)) {}

    int getPurpose(std::string& out) const { return copyValue("System Memory", out); }
    int getAccess(unsigned short& out) const { return copyValue(3, out); } // 3: readable and writable
    int getBlockSize(unsigned long long& out) const { return copyValue(1, out); }
    int getNumberOfBlocks(unsigned long long& out) const { return copyValue(_record.size, out); }
    int getConsumableBlocks(unsigned long long& out) const { return copyValue(_record.size, out); }
    int getStartingAddress(unsigned long long& out) const { return copyValue(0, out); }
    int getEndingAddress(unsigned long long& out) const { return copyValue(_record.endingAddress, out); }
    int getPrimordial(bool& out) const { return copyValue(true, out); }
    int getSequentialAccess(bool& out) const { return copyValue(false, out); }
    int getVolatile(bool& out) const { return copyValue(true, out); }
    int getHealthState(unsigned short& out) const { return copyIfAvailable(_record.status.healthState, out); }
    int getOperationalStatus(std::vector<unsigned short>& out) const
    {
        return copyIfNotEmpty(_record.status.codes, out);
    }
    int getStatusDescriptions(std::vector<std::string>& out) const { return copyIfNotEmpty(_record.status.texts, out); }

private:
    OsMemoryData _record;
};

class MemoryMRARedundancySetObject {
public:
    MemoryMRARedundancySetObject() = default;
    explicit MemoryMRARedundancySetObject(Logger const&) {}
    explicit MemoryMRARedundancySetObject(MemoryRedundancyData record) : _record(std::move(record)) {}

    int getAvailableMemory(unsigned int& out) const { return copyValue(_record.availableMemory, out); }
    int getTotalMemory(unsigned int& out) const { return copyValue(_record.totalMemory, out); }
    int getOperatingSpeed(unsigned int& out) const { return copyValue(_record.operatingSpeed, out); }
    int getOperatingVoltage(unsigned int& out) const { return copyValue(_record.operatingVoltage, out); }
    int getConfigurationsAvailable(std::vector<std::string>& out) const
    {
        return copyIfNotEmpty(_record.configurationsAvailable, out);
    }
    int getCurrentConfiguration(std::string& out) const { return copyIfNotEmpty(_record.currentConfiguration, out); }
    int getTargetConfiguration(std::string& out) const { return copyIfNotEmpty(_record.targetConfiguration, out); }
    int getRedundancyStatus(unsigned short& out) const { return copyIfAvailable(_record.redundancyStatus, out); }
    int getTypeOfSet(std::vector<unsigned short>& out) const { return copyIfNotEmpty(_record.typeOfSet, out); }
    int getOtherTypeOfSet(std::vector<std::string>& out) const { return copyIfNotEmpty(_record.otherTypeOfSet, out); }

private:
    MemoryRedundancyData _record;
};

// Base class of the adapters. The constructors of the derived classes read all records.
template <class Object>
class MemoryMRA {
public:
    using DataObject = Object;

    // getFirstData() and getNextData() copy the first or next record to `data` and return MRA_OK. If there are no more
    // records, they return MRA_NO_MORE_DATA. The bool parameter is ignored.
    int getFirstData(bool forceGet, Object& data)
    {
        _cursor = {};
        return getNextData(forceGet, data);
    }
    int getNextData(bool, Object& data)
    {
        return _cursor.visitNext(_list, [&](auto const& object, int) { data = object; });
    }
    int commitSet(Object&) { return MRA_OK; } // does nothing, because no property of the memory can be changed

    unsigned int GetCount() const { return static_cast<unsigned int>(_list.size()); }
    Object* operator[](unsigned int index) { return &_list[index]; }

protected:
    explicit MemoryMRA(std::vector<Object> list) : _list(std::move(list)) {}

private:
    std::vector<Object> _list;
    ListCursor _cursor;
};

class MemoryBoardSlotMRA : public MemoryMRA<MemoryMRAMemBoardSlotObject> {
public:
    explicit MemoryBoardSlotMRA(Logger const& logger);
};

// Contains one record that describes the complete system memory, or no record if the memory can't be read.
class MemoryOsMemoryMRA : public MemoryMRA<MemoryMRAOsMemoryObject> {
public:
    explicit MemoryOsMemoryMRA(Logger const& logger);
};

// Contains one record that describes the redundancy of the memory, or no record if the server's ROM doesn't report the
// state of the memory.
class MemoryRedundancySetMRA : public MemoryMRA<MemoryMRARedundancySetObject> {
public:
    explicit MemoryRedundancySetMRA(Logger const& logger);
};

// Starts to monitor the memory through the server's ROM, if the ROM has functions for this. Always returns 0. Before
// this call and after memoryMRA_UnloadMRI(), the adapters only use the SMBIOS tables and the BMC.
unsigned char memoryMRA_LoadMRI();
void memoryMRA_UnloadMRI();

// Returns true if the memory has changed since the last call, or if data that couldn't be read before is available now.
// In this case, create new adapters to get the new data. Returns false if memoryMRA_LoadMRI() hasn't been called.
bool gIsMemoryUpdated();

// Returns true if the state of the memory can't be updated, because the server's ROM has hung for more than five
// minutes.
bool gIsMemoryHanging();

// Returns true if the server's ROM reports the state of the memory, even if the memory isn't redundant. Returns false
// if the adapters only use the SMBIOS tables and the BMC. LMG stands for Layered Memory Guard, a name for redundant
// memory.
bool gSystemIsLMG();

// Returns a value other than 0 if the memory boards belong to processors, and 0 if the boards are independent of the
// processors. The result applies to the boards that the newest MemoryBoardSlotMRA has read. Usually, a board that
// belongs to a processor has the same number as the processor.
int gMem_UseProcessorNumbers();

// Returns true if the server is one of the blade models QB20 and QB40. On these models, the memory provider numbers the
// boards without the number of the blade, unlike MemoryMRAMemBoardSlotObject::getNumber(). Returns false until an
// adapter has opened the server's BMC.
bool gIs_QB20_QB40();

// Returns the name of the memory mode for a value of the CIM property TypeOfSet (TOS): "Advanced ECC" for 1, "RAID" for
// 2, "Mirrored" for 3, "Online Spare" for 4, and "Unknown" for any other number.
std::string GetLMGModeStringFromTOS(unsigned short typeOfSet);
