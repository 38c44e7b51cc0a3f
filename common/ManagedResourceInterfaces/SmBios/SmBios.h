// Reads the SMBIOS tables, in which the firmware describes the server, and decodes them into plain records.
#pragma once

#include "Logger.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

// Base class of all records. Fields that are missing from the tables are 0 or empty. Strings are valid UTF-8 and
// neither begin nor end with spaces.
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
    std::string uuid; // for example "30373237-3132-4D32-3235-303330304D30"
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
    uint16_t externalClock = 0; // in MHz
    uint16_t maxSpeed = 0;      // in MHz
    uint16_t currentSpeed = 0;  // in MHz
    bool socketPopulated = false;
    uint8_t processorStatus = 0; // 1: enabled, 2: disabled by the user, 3: disabled by the firmware, 4: idle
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
    uint16_t characteristics = 0; // bit 2: 64-bit processor
};

struct DmiCache : DmiRecord<7> {
    std::string socketDesignation;
    uint8_t levelBits = 0;       // the cache level minus 1
    uint8_t operationalMode = 0; // 0: write through, 1: write back, 2: varies with the address, 3: unknown
    uint16_t installedSize = 0;  // in KB, or in units of 64 KB if granularity64K is true
    bool granularity64K = false;
    uint8_t systemCacheType = 0;
    std::string systemCacheTypeText;
    uint8_t associativity = 0;
};

struct DmiSystemSlot : DmiRecord<9> {
    uint16_t slotId = 0;
    uint16_t segment = 0;
    uint8_t bus = 0;
    uint8_t devFn = 0; // high five bits: PCI device number, low three bits: function number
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
    uint16_t size = 0; // in MB, or in KB if bit 15 is set; 0x7FFF: 32767 MB or more, see extendedSize
    uint8_t formFactor = 0;
    uint8_t deviceSet = 0;
    std::string deviceLocator;
    std::string bankLocator;
    uint8_t memoryType = 0;
    uint16_t memoryTypeDetails = 0;
    uint16_t speed = 0; // in MHz
    std::string manufacturer;
    std::string serialNumber;
    std::string partNumber;
    uint8_t rank = 0;
    uint32_t extendedSize = 0;         // in MB; missing in tables before SMBIOS 2.7
    uint16_t configuredClockSpeed = 0; // in MHz

    // These functions return the size of the memory module, or 0 if the socket is empty.
    uint64_t getBytes() const
    {
        if (size & 0x8000)
            return (size & 0x7FFFULL) << 10;
        return (size == 0x7FFF ? std::max<uint64_t>(size, extendedSize) : size) << 20;
    }
    uint32_t getMegabytes() const { return static_cast<uint32_t>(getBytes() >> 20); }
};

struct DmiMemoryDeviceMappedAddress : DmiRecord<20> {
    uint16_t memDeviceHandle = 0;
    uint8_t partitionRowPosition = 0;
    uint8_t interleavePosition = 0;
};

// If this record exists, the server has a BMC. The fields of the record are not needed.
struct DmiIpmiDevice : DmiRecord<38> {};

struct DmiSystemPowerSupply : DmiRecord<39> {
    std::string serialNumber;
    std::string modelPartNumber;
};

struct DmiOnboardDevice : DmiRecord<41> {
    uint8_t instance = 0;
    uint16_t segment = 0;
    uint8_t bus = 0;
    uint8_t devFn = 0; // high five bits: PCI device number, low three bits: function number
};

// The following records, whose names contain "VRT", are defined by the maker of the server, not by the SMBIOS standard.

struct DmiVRTRedundantROM : DmiRecord<193> {
    std::string firmwareVersion;
};

struct DmiVRTServerSystemId : DmiRecord<195> {
    std::string serverSystemIdStr;
};

struct DmiVRTCPUInfo : DmiRecord<197> {
    uint16_t type4Handle = 0; // handle of the DmiProcessor record for the same processor
    uint8_t oemStatus = 0;    // bit 0: bootstrap processor
    uint8_t physSlotDesignator = 0;
    uint8_t physSocketDesignator = 0;
};

struct DmiVRTDIMMLocation : DmiRecord<202> {
    uint16_t type17Handle = 0; // handle of the DmiMemoryDevice record for the same socket
    uint8_t boardNumber = 0;   // 0xFF: no board
    uint8_t dimmNumber = 0;
    uint8_t processorNumber = 0; // 0xFF: no processor
};

using MacAddress = std::array<uint8_t, 6>;

struct DmiVRTMacInfo : DmiRecord<209> {
    std::vector<MacAddress> macAddresses;
};

// If this record exists, the ROM's memory functions (VMT) can be called through a device file. The fields of the record
// are not needed.
struct DmiVRTVMT64Info : DmiRecord<212> {};

struct DmiVRTVersionIndicator : DmiRecord<216> {
    uint16_t firmwareType = 0; // 4: firmware of the power controller
    std::string versionText;
};

struct DmiVRTFeatureSupport : DmiRecord<219> {
    uint8_t flags = 0; // bit 0: the ROM's memory functions are called through the management processor (iVMT)
};

struct DmiVRTTPMStatus : DmiRecord<224> {
    uint8_t status = 0;
};

struct DmiVRTVirtualID : DmiRecord<226> {
    std::string serialNumber;
    std::string uuid;
};

struct DmiVRTDIMMAttributes : DmiRecord<232> {
    uint16_t type17Handle = 0; // handle of the DmiMemoryDevice record for the same socket
    uint8_t brandedMemory = 0; // the firmware's code for the brand of the module, from 0 to 3
    uint8_t lrDimm = 0;
    uint16_t DIMMminVoltage = 0;        // in mV
    uint16_t DIMMconfiguredVoltage = 0; // in mV
};

// Reads the SMBIOS tables and owns the records. Call scan() first. All pointers to records become invalid when scan()
// is called again, or when the SmBios object is deleted. Use each object only in one thread.
class SmBios {
public:
    explicit SmBios(Logger const& logger);

    // Reads all tables. After a failure, there are no records. Returns:
    // - 0: success
    // - 1: the files with the tables can't be read
    // - 3: a structure has an invalid length or no end
    // - 4: an anchor string is missing
    // - 5: a checksum is wrong
    int scan();

    // These functions return the last record of a type, or null if there is none.
    DmiBios* getDmiBios() const { return getLastRecord<DmiBios>(); }
    DmiSystem* getDmiSystem() const { return getLastRecord<DmiSystem>(); }
    DmiChassis* getDmiChassis() const { return getLastRecord<DmiChassis>(); }
    DmiOemStrings* getDmiOemStrings() const { return getLastRecord<DmiOemStrings>(); }
    DmiVRTRedundantROM* getVRTRedundantROM() const { return getLastRecord<DmiVRTRedundantROM>(); }
    DmiVRTServerSystemId* getVRTServerSystemId() const { return getLastRecord<DmiVRTServerSystemId>(); }
    DmiVRTMacInfo* getJQMacInfo() const { return getLastRecord<DmiVRTMacInfo>(); }
    DmiVRTTPMStatus* getVRTTPMStatus() const { return getLastRecord<DmiVRTTPMStatus>(); }
    DmiVRTVirtualID* getJQVirtualID() const { return getLastRecord<DmiVRTVirtualID>(); }

    // Returns all records of a type, in the order of the tables.
    template <class Record>
    std::vector<Record*> getAll() const
    {
        std::vector<Record*> list;
        copyRecords(list);
        return list;
    }
    // These functions replace the contents of a list by the result of getAll(). They are for programs outside this
    // repository.
    void getProcessors(std::vector<DmiProcessor*>& list) const { copyRecords(list); }
    void getCaches(std::vector<DmiCache*>& list) const { copyRecords(list); }
    void getSystemSlots(std::vector<DmiSystemSlot*>& list) const { copyRecords(list); }
    void getPhysMemoryArrays(std::vector<DmiPhysMemoryArray*>& list) const { copyRecords(list); }
    void getMemoryDevices(std::vector<DmiMemoryDevice*>& list) const { copyRecords(list); }
    void getMemoryDeviceMappedAddresses(std::vector<DmiMemoryDeviceMappedAddress*>& list) const { copyRecords(list); }
    void getSystemPowerSupplies(std::vector<DmiSystemPowerSupply*>& list) const { copyRecords(list); }
    void getOnboardDevices(std::vector<DmiOnboardDevice*>& list) const { copyRecords(list); }
    void getJQCPUInfo(std::vector<DmiVRTCPUInfo*>& list) const { copyRecords(list); }
    void getVRTDIMMLocations(std::vector<DmiVRTDIMMLocation*>& list) const { copyRecords(list); }
    void getVRTVMT64Info(std::vector<DmiVRTVMT64Info*>& list) const { copyRecords(list); }
    void getVRTVersionIndicator(std::vector<DmiVRTVersionIndicator*>& list) const { copyRecords(list); }
    void getVRTFeatureSupport(std::vector<DmiVRTFeatureSupport*>& list) const { copyRecords(list); }
    void getVRTDIMMAttributes(std::vector<DmiVRTDIMMAttributes*>& list) const { copyRecords(list); }

private:
    template <class Record>
    void copyRecords(std::vector<Record*>& list) const
    {
        list.clear();
        for (auto const& record : _records) {
            if (record->type == Record::typeNumber)
                list.push_back(static_cast<Record*>(record.get()));
        }
    }

    template <class Record>
    Record* getLastRecord() const
    {
        auto const list = getAll<Record>();
        return list.empty() ? nullptr : list.back();
    }

    Logger _logger;
    std::vector<std::unique_ptr<DmiElement>> _records;
};

// Returns the first record whose member `member` contains `value`, or null if there is none. For example,
// findRecord(caches, &DmiCache::handle, 7) finds the cache with the handle 7.
template <class Record, class Field>
Record const* findRecord(std::vector<Record*> const& records, Field member, uint16_t value)
{
    auto const found =
        std::find_if(records.begin(), records.end(), [&](auto const* each) { return each->*member == value; });
    return found == records.end() ? nullptr : *found;
}
