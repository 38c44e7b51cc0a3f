// The server's memory: boards with their sockets and modules, what the operating system sees of it, and how modules
// back each other up.
//
// An adapter reads the hardware once, when it is made. Adapters and data objects serve one thread each. Getters answer
// 0, or 1 when there is no value, and then leave the target alone.
#pragma once

#include "CopyValue.h"
#include "LocationText.h"

#include <optional>
#include <string>
#include <vector>

namespace ZMV {

// Numbered as CIM does.
enum class packageType : int { card = 9 };
enum class removalConditions : int { unknown = 0, notApplicable = 2, whenOff = 3, whenOnOrOff = 4 };

} // namespace ZMV

struct memoryStatus {
    std::optional<unsigned short> healthState;
    std::vector<unsigned short> codes; // operational statuses, the first one counts
    std::vector<std::string> texts;    // one for each
};

// A slot or socket, and what sits there.
struct memoryPlaceData {
    physloc_t slotLocation = BMC_physloc_NULL; // the null location: not known
    std::optional<unsigned char> processor;    // that it belongs to
    memoryStatus status;                       // of the board or module
};

struct memoryModuleData : memoryPlaceData {
    std::string bankLabel;
    std::optional<unsigned long long> capacity; // MB; none: the socket is empty
    std::optional<unsigned short> dataWidth;    // bits, as the next one
    std::optional<unsigned short> totalWidth;
    std::optional<unsigned short> formFactor;
    std::optional<unsigned short> memoryType;
    std::optional<ZMV::removalConditions> removalConditions;
    std::string manufacturer;
    std::string partNumber;
    std::string serialNumber;
    std::optional<unsigned int> positionInRow;
    std::optional<unsigned int> interleavePosition;
    std::vector<unsigned char> spd;       // in which the module describes itself
    std::optional<unsigned int> speed;    // ns
    std::optional<unsigned int> maxSpeed; // MHz
    std::optional<unsigned short> type;   // of branded memory
    std::optional<unsigned int> minVoltage;
    std::optional<unsigned short> rank;
    std::optional<unsigned short> technology;
};

struct memoryBoardData : memoryPlaceData {
    bool hostingBoard = false;
    unsigned short locked = 1;
    ZMV::removalConditions removalConditions = ZMV::removalConditions::unknown;
    std::optional<int> availableMemory; // MB, as the next one
    std::optional<int> totalMemory;
};

struct osMemoryData {
    unsigned long long size = 0;          // bytes
    unsigned long long endingAddress = 0; // KB
    memoryStatus status;
};

struct memoryRedundancyData {
    unsigned int availableMemory = 0; // MB, as the next one
    unsigned int totalMemory = 0;
    unsigned int operatingSpeed = 0;   // MHz
    unsigned int operatingVoltage = 0; // mV
    std::vector<std::string> configurationsAvailable;
    std::string currentConfiguration;
    std::string targetConfiguration;
    std::optional<unsigned short> redundancyStatus; // 2 fully redundant, 3 degraded
    std::vector<unsigned short> typeOfSet;
    std::vector<std::string> otherTypeOfSet;
};

// A data object over the record of a place. What sits there has the location of the place, but for its kind.
template <class Record, unsigned char kind>
class MemoryPlaceObject {
public:
    MemoryPlaceObject() = default;
    explicit MemoryPlaceObject(Logger const&) {}
    explicit MemoryPlaceObject(Record record) : _record(std::move(record)) {}

    int getProcNumber(unsigned char& out) const { return copyIfAvailable(_record.processor, out); }
    int getPhysLoc(physloc_t& out) const { return copyIfAvailable(isPlaced(), ownLocation(), out); }
    int getPhysLoc(std::string& out) const { return copyIfAvailable(isPlaced(), formatLocation(ownLocation()), out); }
    int getHealthState(unsigned short& out) const { return copyIfAvailable(_record.status.healthState, out); }
    int getOperationalStatus(std::vector<unsigned short>& out) const
    {
        return copyIfNotEmpty(_record.status.codes, out);
    }
    int getStatusDescriptions(std::vector<std::string>& out) const { return copyIfNotEmpty(_record.status.texts, out); }

    int getSlotPhysLoc(physloc_t& out) const { return copyIfAvailable(isPlaced(), _record.slotLocation, out); }
    int getSlotPhysLoc(std::string& out) const
    {
        return copyIfAvailable(isPlaced(), formatLocation(_record.slotLocation), out);
    }
    int getConnectorLayout(unsigned short& out) const { return copyValue(1, out); }
    int getSlotHealthState(unsigned short& out) const { return copyValue(5, out); }
    int getSlotOperationalStatus(std::vector<unsigned short>& out) const
    {
        return copyValue(std::vector<unsigned short>{2}, out);
    }

protected:
    bool isPlaced() const { return _record.slotLocation != BMC_physloc_NULL; }

    // Where a cell or blade is numbered, its number stands before the board's.
    std::optional<unsigned short> boardNumber() const
    {
        auto const& [cell, board] = std::pair(_record.slotLocation.bytes[4], _record.slotLocation.bytes[3]);
        if (!isPlaced() || board == 0xFF)
            return std::nullopt;
        return cell == 0xFF ? board : cell * 10 + board;
    }

    Record _record;

private:
    physloc_t ownLocation() const
    {
        auto location = _record.slotLocation;
        location.bytes[0] = (location.bytes[0] & 0xF0) | kind;
        return location;
    }
};

class MemoryMRAMemModuleSlotObject : public MemoryPlaceObject<memoryModuleData, 0x4> {
public:
    using MemoryPlaceObject::MemoryPlaceObject;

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
    int getSlotNumber(unsigned char& out) const { return copyIfAvailable(boardNumber(), out); } // the board's
};

class MemoryMRAMemBoardSlotObject : public MemoryPlaceObject<memoryBoardData, 0x2> {
public:
    using MemoryPlaceObject::MemoryPlaceObject;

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
    int getNumber(unsigned short& out) const { return copyIfAvailable(boardNumber(), out); }
};

class MemoryMRAOsMemoryObject {
public:
    MemoryMRAOsMemoryObject() = default;
    explicit MemoryMRAOsMemoryObject(Logger const&) {}
    explicit MemoryMRAOsMemoryObject(osMemoryData record) : _record(std::move(record)) {}

    int getPurpose(std::string& out) const { return copyValue("System Memory", out); }
    int getAccess(unsigned short& out) const { return copyValue(3, out); } // to read and to write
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
    osMemoryData _record;
};

class MemoryMRARedundancySetObject {
public:
    MemoryMRARedundancySetObject() = default;
    explicit MemoryMRARedundancySetObject(Logger const&) {}
    explicit MemoryMRARedundancySetObject(memoryRedundancyData record) : _record(std::move(record)) {}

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
    memoryRedundancyData _record;
};

// What the adapters have in common: a list that is read when the adapter is made. The flag changes nothing.
template <class Object>
class MemoryMRA {
public:
    using DataObject = Object;

    // 0 with a record, 2 when there is none or no other one.
    int getFirstData(bool, Object& data)
    {
        return _cursor.visitFirst(_list, [&](auto const& each, int) { data = each; });
    }
    int getNextData(bool, Object& data)
    {
        return _cursor.visitNext(_list, [&](auto const& each, int) { data = each; });
    }
    int commitSet(Object&) { return MRA_OK; } // nothing can be written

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

class MemoryOsMemoryMRA : public MemoryMRA<MemoryMRAOsMemoryObject> {
public:
    explicit MemoryOsMemoryMRA(Logger const& logger); // has one record at most
};

class MemoryRedundancySetMRA : public MemoryMRA<MemoryMRARedundancySetObject> {
public:
    explicit MemoryRedundancySetMRA(Logger const& logger); // has one record at most
};

// Between these two the library watches the memory through the ROM, where there is a way to it. 0: done.
unsigned char memoryMRA_LoadMRI();
void memoryMRA_UnloadMRI();

// Whether the memory has changed since the last call, or more of it can be read now.
bool gIsMemoryUpdated();

// Whether the adapters tell what the ROM says, rather than the firmware's tables and the BMC alone.
bool gSystemIsLMG();

// Not 0: the boards that the adapter told last stand for processors.
int gMem_UseProcessorNumbers();

// Two models of blades, whose boards are numbered without regard to the blade.
bool gIs_QB20_QB40();

// "Advanced ECC", "RAID", "Mirrored" and "Online Spare" for 1 to 4.
std::string GetLMGModeStringFromTOS(unsigned short typeOfSet);
