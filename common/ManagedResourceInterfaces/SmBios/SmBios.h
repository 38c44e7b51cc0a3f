// The tables that the firmware leaves for the operating system (SMBIOS), decoded into plain records.
#pragma once

#include "Logger.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

// A record's fields are 0 or empty when the structure is too short to hold them. Texts are valid UTF-8
// (ZMV::toValidText) and have no blanks around them.
struct DmiElement {
    virtual ~DmiElement() = default;

    uint8_t type = 0;
    uint8_t length = 0;
    uint16_t handle = 0;
};

template <uint8_t number>
struct DmiRecord : DmiElement {
    static constexpr uint8_t typeNumber = number;
};

struct DmiBios : DmiRecord<0> {
    std::string version;
    std::string releaseDate;
};

struct DmiSystem : DmiRecord<1> {
    std::string manufacturer;
    std::string productName;
    std::string version;
    std::string serialNumber;
    std::string uuid; // "30373237-3132-4D32-3235-303330304D30"
    std::string skuNumber;
};

struct DmiChassis : DmiRecord<3> {
    uint8_t chassisType = 0;
    std::string chassisTypeText;
    std::string assetTag;
};

struct DmiProcessor : DmiRecord<4> {
    std::string socketDesignation;
    uint8_t processorType = 0;
    std::string processorTypeText;
    uint8_t family = 0;
    std::string familyText;
    std::string manufacturer;
    std::array<uint8_t, 8> processorId = {};
    uint16_t externalClock = 0; // MHz, as the other two
    uint16_t maxSpeed = 0;
    uint16_t currentSpeed = 0;
    bool socketPopulated = false;
    uint8_t processorStatus = 0; // 1 enabled, 2 disabled by the user, 3 disabled by the firmware, 4 idle
    uint8_t upgrade = 0;
    uint16_t l1CacheHandle = 0;
    uint16_t l2CacheHandle = 0;
    uint16_t l3CacheHandle = 0;
    std::string serialNumber;
    std::string assetTag;
    std::string partNumber;
    uint8_t coreCount = 0;
    uint8_t coreEnabled = 0;
    uint8_t threadCount = 0;
    uint16_t characteristics = 0; // bit 2: 64-bit
};

struct DmiCache : DmiRecord<7> {
    std::string socketDesignation;
    uint8_t levelBits = 0;       // 0: level 1
    uint8_t operationalMode = 0; // 0 write through, 1 write back, 2 varies with the address, 3 unknown
    uint16_t installedSize = 0;  // in units of 64 KB or 1 KB
    bool granularity64K = false;
    uint8_t systemCacheType = 0;
    std::string systemCacheTypeText;
    uint8_t associativity = 0;
};

struct DmiSystemSlot : DmiRecord<9> {
    uint16_t slotId = 0;
    uint16_t segment = 0;
    uint8_t bus = 0;
    uint8_t devFn = 0; // device number in the high five bits, function in the low three
};

struct DmiOemStrings : DmiRecord<11> {
    std::string productId;
};

struct DmiPhysMemoryArray : DmiRecord<16> {
    uint8_t location = 0; // 3: system board
    uint8_t use = 0;      // 3: system memory
    uint16_t numberOfMemoryDevices = 0;
};

struct DmiMemoryDevice : DmiRecord<17> {
    uint16_t physMemoryArrayHandle = 0;
    uint16_t totalWidth = 0;
    uint16_t dataWidth = 0;
    uint16_t size = 0; // MB; with bit 15 set KB; 0x7FFF: see extendedSize
    uint8_t formFactor = 0;
    uint8_t deviceSet = 0;
    std::string deviceLocator;
    std::string bankLocator;
    uint8_t memoryType = 0;
    uint16_t memoryTypeDetails = 0;
    uint16_t speed = 0; // MHz
    std::string manufacturer;
    std::string serialNumber;
    std::string partNumber;
    uint8_t rank = 0;
    uint32_t extendedSize = 0;         // MB
    uint16_t configuredClockSpeed = 0; // MHz

    // The size whichever way it is told; 0: the socket is empty.
    uint64_t bytes() const
    {
        if (size & 0x8000)
            return (size & 0x7FFFULL) << 10;
        return (size == 0x7FFF ? uint64_t{extendedSize} : size) << 20;
    }
    uint32_t megabytes() const { return static_cast<uint32_t>(bytes() >> 20); }
};

struct DmiMemoryDeviceMappedAddress : DmiRecord<20> {
    uint16_t memDeviceHandle = 0;
    uint8_t partitionRowPosition = 0;
    uint8_t interleavePosition = 0;
};

// A management controller: only its presence counts.
struct DmiIpmiDevice : DmiRecord<38> {};

struct DmiSystemPowerSupply : DmiRecord<39> {
    std::string serialNumber;
    std::string modelPartNumber;
};

struct DmiOnboardDevice : DmiRecord<41> {
    uint8_t instance = 0;
    uint16_t segment = 0;
    uint8_t bus = 0;
    uint8_t devFn = 0;
};

// The records from here on are the maker's own.

struct DmiVRTRedundantROM : DmiRecord<193> {
    std::string firmwareVersion;
};

struct DmiVRTServerSystemId : DmiRecord<195> {
    std::string serverSystemIdStr;
};

struct DmiVRTCPUInfo : DmiRecord<197> {
    uint16_t type4Handle = 0; // the processor record it adds to
    uint8_t oemStatus = 0;    // bit 0: bootstrap processor
    uint8_t physSlotDesignator = 0;
    uint8_t physSocketDesignator = 0;
};

struct DmiVRTDIMMLocation : DmiRecord<202> {
    uint16_t type17Handle = 0; // the memory device it adds to
    uint8_t boardNumber = 0;   // 0xFF: none
    uint8_t dimmNumber = 0;
    uint8_t processorNumber = 0; // 0xFF: none
};

using MacAddress = std::array<uint8_t, 6>;

struct DmiVRTMacInfo : DmiRecord<209> {
    std::vector<MacAddress> macAddresses;
};

// The way to the ROM's services: only its presence counts.
struct DmiVRTVMT64Info : DmiRecord<212> {};

struct DmiVRTVersionIndicator : DmiRecord<216> {
    uint16_t firmwareType = 0; // 4: power controller
    std::string versionText;
};

struct DmiVRTFeatureSupport : DmiRecord<219> {
    uint8_t flags = 0; // bit 0: the ROM's services are reached through the management processor
};

struct DmiVRTTPMStatus : DmiRecord<224> {
    uint8_t status = 0;
};

struct DmiVRTVirtualID : DmiRecord<226> {
    std::string serialNumber;
    std::string uuid;
};

struct DmiVRTDIMMAttributes : DmiRecord<232> {
    uint16_t type17Handle = 0;
    uint8_t brandedMemory = 0; // 0 to 3, numbered as the ROM's services do
    uint8_t lrDimm = 0;
    uint16_t DIMMminVoltage = 0; // mV, as the next one
    uint16_t DIMMconfiguredVoltage = 0;
};

// Reads the tables on request. Records belong to the reader: they end with its next scan and with the reader itself.
// One reader serves one thread.
class SmBios {
public:
    explicit SmBios(Logger const& logger);

    // 0 when all is read; 1 tables not readable, 3 structure with a bad length, 4 anchor missing, 5 checksum wrong.
    // After a failure there are no records.
    int scan();

    // The last record of its kind, null when there is none.
    DmiBios* getDmiBios() const { return last<DmiBios>(); }
    DmiSystem* getDmiSystem() const { return last<DmiSystem>(); }
    DmiChassis* getDmiChassis() const { return last<DmiChassis>(); }
    DmiOemStrings* getDmiOemStrings() const { return last<DmiOemStrings>(); }
    DmiVRTRedundantROM* getVRTRedundantROM() const { return last<DmiVRTRedundantROM>(); }
    DmiVRTServerSystemId* getVRTServerSystemId() const { return last<DmiVRTServerSystemId>(); }
    DmiVRTMacInfo* getJQMacInfo() const { return last<DmiVRTMacInfo>(); }
    DmiVRTTPMStatus* getVRTTPMStatus() const { return last<DmiVRTTPMStatus>(); }
    DmiVRTVirtualID* getJQVirtualID() const { return last<DmiVRTVirtualID>(); }

    // All records of a kind, in the table's order.
    template <class Record>
    std::vector<Record*> all() const
    {
        std::vector<Record*> list;
        select(list);
        return list;
    }
    // The same in place of what a list held.
    void getProcessors(std::vector<DmiProcessor*>& list) const { select(list); }
    void getCaches(std::vector<DmiCache*>& list) const { select(list); }
    void getSystemSlots(std::vector<DmiSystemSlot*>& list) const { select(list); }
    void getPhysMemoryArrays(std::vector<DmiPhysMemoryArray*>& list) const { select(list); }
    void getMemoryDevices(std::vector<DmiMemoryDevice*>& list) const { select(list); }
    void getMemoryDeviceMappedAddresses(std::vector<DmiMemoryDeviceMappedAddress*>& list) const { select(list); }
    void getSystemPowerSupplies(std::vector<DmiSystemPowerSupply*>& list) const { select(list); }
    void getOnboardDevices(std::vector<DmiOnboardDevice*>& list) const { select(list); }
    void getJQCPUInfo(std::vector<DmiVRTCPUInfo*>& list) const { select(list); }
    void getVRTDIMMLocations(std::vector<DmiVRTDIMMLocation*>& list) const { select(list); }
    void getVRTVMT64Info(std::vector<DmiVRTVMT64Info*>& list) const { select(list); }
    void getVRTVersionIndicator(std::vector<DmiVRTVersionIndicator*>& list) const { select(list); }
    void getVRTFeatureSupport(std::vector<DmiVRTFeatureSupport*>& list) const { select(list); }
    void getVRTDIMMAttributes(std::vector<DmiVRTDIMMAttributes*>& list) const { select(list); }

private:
    template <class Record>
    void select(std::vector<Record*>& list) const
    {
        list.clear();
        for (auto const& record : _records) {
            if (record->type == Record::typeNumber)
                list.push_back(static_cast<Record*>(record.get()));
        }
    }

    template <class Record>
    Record* last() const
    {
        auto const list = all<Record>();
        return list.empty() ? nullptr : list.back();
    }

    Logger _logger;
    std::vector<std::unique_ptr<DmiElement>> _records;
};

// The first of the records whose member has the value, null when there is none.
template <class Record, class Field>
Record const* findRecord(std::vector<Record*> const& records, Field member, uint16_t value)
{
    auto const found =
        std::find_if(records.begin(), records.end(), [&](auto const* each) { return each->*member == value; });
    return found == records.end() ? nullptr : *found;
}
