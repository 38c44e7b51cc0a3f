#include "SmBiosTable.h"

#include <cstdio>

namespace smbios {

namespace {

constexpr std::string_view chassisTypes[] = {"Undefined",
                                             "Other",
                                             "Unknown",
                                             "Desktop",
                                             "Low Profile Desktop",
                                             "Pizza Box",
                                             "Mini Tower",
                                             "Tower",
                                             "Portable",
                                             "LapTop",
                                             "Notebook",
                                             "Hand Held",
                                             "Docking Station",
                                             "All in One",
                                             "Sub Notebook",
                                             "Space-saving",
                                             "Lunch Box",
                                             "Main Server Chassis",
                                             "Expansion Chassis",
                                             "Sub Chassis",
                                             "Bus Expansion Chassis",
                                             "Peripheral Chassis",
                                             "RAID Chassis",
                                             "Rack Mount Chassis",
                                             "Sealed-case PC",
                                             "Multi-system Chassis",
                                             "CompactPCI",
                                             "AdvancedTCA",
                                             "Blade",
                                             "Blade Enclosure"};

constexpr std::string_view processorTypes[] = {"Unknown",        "Other",         "Unknown",        "Central Processor",
                                               "Math Processor", "DSP Processor", "Video Processor"};

constexpr std::string_view cacheTypes[] = {"", "Other", "Unknown", "Instruction", "Data", "Unified"};

// Contains only the families of server processors. The codes are defined by the SMBIOS standard.
constexpr struct {
    uint8_t code;
    std::string_view name;
} processorFamilies[] = {
    {0x01, "Other"},
    {0x3B, "Opteron 6100"},
    {0x3C, "Opteron 4100"},
    {0x3D, "Opteron 6200"},
    {0x3E, "Opteron 4200"},
    {0x4C, "Opteron 4300"},
    {0x4D, "Opteron 6300"},
    {0x4E, "Opteron 3300"},
    {0x6B, "Zen"},
    {0x84, "Opteron"},
    {0x87, "Dual-Core Opteron"},
    {0x8A, "Quad-Core Opteron"},
    {0x8B, "Third-Generation Opteron"},
    {0xA1, "Quad-Core Xeon 3200"},
    {0xA2, "Dual-Core Xeon 3000"},
    {0xA3, "Quad-Core Xeon 5300"},
    {0xA4, "Dual-Core Xeon 5100"},
    {0xA5, "Dual-Core Xeon 5000"},
    {0xA8, "Dual-Core Xeon 7100"},
    {0xA9, "Quad-Core Xeon 5400"},
    {0xAA, "Quad-Core Xeon"},
    {0xAB, "Dual-Core Xeon 5200"},
    {0xAC, "Dual-Core Xeon 7200"},
    {0xAD, "Quad-Core Xeon 7300"},
    {0xAE, "Quad-Core Xeon 7400"},
    {0xAF, "Multi-Core Xeon 7400"},
    {0xB3, "Xeon"},
    {0xB5, "Xeon MP"},
    {0xD6, "Multi-Core Xeon"},
    {0xD7, "Dual-Core Xeon 3xxx"},
    {0xD8, "Quad-Core Xeon 3xxx"},
    {0xDA, "Dual-Core Xeon 5xxx"},
    {0xDB, "Quad-Core Xeon 5xxx"},
    {0xDD, "Dual-Core Xeon 7xxx"},
    {0xDE, "Quad-Core Xeon 7xxx"},
    {0xDF, "Multi-Core Xeon 7xxx"},
    {0xE0, "Multi-Core Xeon 3400"},
    {0xEE, "Six-Core Opteron"},
};

// Returns the name whose index is the code. If the code is too high, returns the first name.
std::string getNameOrFirst(uint8_t code, std::span<std::string_view const> names)
{
    return std::string(names[code < names.size() ? code : 0]);
}

std::string getFamilyName(uint8_t code)
{
    auto const* found = std::ranges::find(processorFamilies, code, [](auto const& family) { return family.code; });
    return found == std::end(processorFamilies) ? "Unknown" : std::string(found->name);
}

std::string formatText(char const* format, auto... values)
{
    char text[64];
    std::snprintf(text, sizeof text, format, values...);
    return text;
}

std::string readUuid(Structure const& structure, size_t offset)
{
    if (!structure.contains(offset, 16))
        return {};
    auto const rest = structure.readBytes<8>(offset + 8);
    return formatText("%08X-%04X-%04X-%02X%02X-%02X%02X%02X%02X%02X%02X", structure.readU32(offset),
                      structure.readU16(offset + 4), structure.readU16(offset + 6), rest[0], rest[1], rest[2], rest[3],
                      rest[4], rest[5], rest[6], rest[7]);
}

void fillRecord(Structure const& structure, DmiBios& record)
{
    if (structure.length() < 18)
        return;
    record.version = structure.readText(5);
    record.releaseDate = structure.readText(8);
}

void fillRecord(Structure const& structure, DmiSystem& record)
{
    record.manufacturer = structure.readText(4);
    record.productName = structure.readText(5);
    record.version = structure.readText(6);
    record.serialNumber = structure.readText(7);
    record.uuid = readUuid(structure, 8);
    if (structure.length() >= 27)
        record.skuNumber = structure.readText(25);
}

void fillRecord(Structure const& structure, DmiChassis& record)
{
    record.chassisType = structure.readU8(5) & 0x7F;
    record.chassisTypeText = getNameOrFirst(record.chassisType, chassisTypes);
    record.assetTag = structure.readText(8);
}

void fillRecord(Structure const& structure, DmiProcessor& record)
{
    record.socketDesignation = structure.readText(4);
    record.processorType = structure.readU8(5);
    record.processorTypeText = getNameOrFirst(record.processorType, processorTypes);
    record.family = structure.readU8(6);
    record.familyText = getFamilyName(record.family);
    record.manufacturer = structure.readText(7);
    record.processorId = structure.readBytes<8>(8);
    record.externalClock = structure.readU16(18);
    record.maxSpeed = structure.readU16(20);
    record.currentSpeed = structure.readU16(22);
    record.socketPopulated = structure.readU8(24) & 0x40;
    record.processorStatus = structure.readU8(24) & 0x07;
    record.upgrade = structure.readU8(25);
    record.l1CacheHandle = structure.readU16(26);
    record.l2CacheHandle = structure.readU16(28);
    record.l3CacheHandle = structure.readU16(30);
    record.serialNumber = structure.readText(32);
    record.assetTag = structure.readText(33);
    record.partNumber = structure.readText(34);
    record.coreCount = structure.readU8(35);
    record.coreEnabled = structure.readU8(36);
    record.threadCount = structure.readU8(37);
    record.characteristics = structure.readU16(38);
}

void fillRecord(Structure const& structure, DmiCache& record)
{
    auto const configuration = structure.readU16(5);
    auto const size = structure.readU16(9);
    record.socketDesignation = structure.readText(4);
    record.levelBits = configuration & 0x07;
    record.operationalMode = configuration >> 8 & 0x03;
    record.installedSize = size & 0x7FFF;
    record.granularity64K = size & 0x8000;
    record.systemCacheType = structure.readU8(17);
    record.systemCacheTypeText = getNameOrFirst(record.systemCacheType, cacheTypes);
    record.associativity = structure.readU8(18);
}

void fillRecord(Structure const& structure, DmiSystemSlot& record)
{
    record.slotId = structure.readU16(9);
    record.segment = structure.readU16(13);
    record.bus = structure.readU8(15);
    record.devFn = structure.readU8(16);
}

void fillRecord(Structure const& structure, DmiOemStrings& record)
{
    constexpr std::string_view label = "Product ID: ";
    for (auto const text : structure.texts()) {
        if (auto const position = text.find(label); position != text.npos)
            record.productId = cleanUpText(text.substr(position + label.size()));
    }
}

void fillRecord(Structure const& structure, DmiPhysMemoryArray& record)
{
    record.location = structure.readU8(4);
    record.use = structure.readU8(5);
    record.numberOfMemoryDevices = structure.readU16(13);
}

void fillRecord(Structure const& structure, DmiMemoryDevice& record)
{
    record.physMemoryArrayHandle = structure.readU16(4);
    record.totalWidth = structure.readU16(8);
    record.dataWidth = structure.readU16(10);
    record.size = structure.readU16(12);
    record.formFactor = structure.readU8(14);
    record.deviceSet = structure.readU8(15);
    record.deviceLocator = structure.readText(16);
    record.bankLocator = structure.readText(17);
    record.memoryType = structure.readU8(18);
    record.memoryTypeDetails = structure.readU16(19);
    record.speed = structure.readU16(21);
    record.manufacturer = structure.readText(23);
    record.serialNumber = structure.readText(24);
    record.partNumber = structure.readText(26);
    record.rank = structure.readU8(27) & 0x0F;
    record.extendedSize = structure.readU32(28);
    record.configuredClockSpeed = structure.readU16(32);
}

void fillRecord(Structure const& structure, DmiMemoryDeviceMappedAddress& record)
{
    record.memDeviceHandle = structure.readU16(12);
    record.partitionRowPosition = structure.readU8(16);
    record.interleavePosition = structure.readU8(17);
}

void fillRecord(Structure const&, DmiIpmiDevice&) {}

void fillRecord(Structure const& structure, DmiSystemPowerSupply& record)
{
    record.serialNumber = structure.readText(8);
    record.modelPartNumber = structure.readText(10);
}

void fillRecord(Structure const& structure, DmiOnboardDevice& record)
{
    record.instance = structure.readU8(6);
    record.segment = structure.readU16(7);
    record.bus = structure.readU8(9);
    record.devFn = structure.readU8(10);
}

void fillRecord(Structure const& structure, DmiVRTRedundantROM& record)
{
    record.firmwareVersion = structure.readText(9);
}

void fillRecord(Structure const& structure, DmiVRTServerSystemId& record)
{
    if (structure.length() == 5)
        record.serverSystemIdStr = structure.readText(4);
}

void fillRecord(Structure const& structure, DmiVRTCPUInfo& record)
{
    record.type4Handle = structure.readU16(4);
    record.oemStatus = structure.readU8(7);
    record.physSlotDesignator = structure.readU8(8);
    record.physSocketDesignator = structure.readU8(9);
}

void fillRecord(Structure const& structure, DmiVRTDIMMLocation& record)
{
    record.type17Handle = structure.readU16(4);
    record.boardNumber = structure.readU8(6);
    record.dimmNumber = structure.readU8(7);
    record.processorNumber = structure.readU8(8);
}

void fillRecord(Structure const& structure, DmiVRTMacInfo& record)
{
    for (size_t entry = 4; structure.contains(entry, 8); entry += 8)
        record.macAddresses.push_back(structure.readBytes<6>(entry + 2));
}

void fillRecord(Structure const&, DmiVRTVMT64Info&) {}

void fillRecord(Structure const& structure, DmiVRTVersionIndicator& record)
{
    record.firmwareType = structure.readU16(4);
    if (structure.length() >= 23 && structure.readU8(8) == 2 && structure.readU32(9) != 0)
        record.versionText = formatText("%X.%X", structure.readU8(9) >> 4, structure.readU8(9) & 0x0F);
}

void fillRecord(Structure const& structure, DmiVRTFeatureSupport& record)
{
    if (structure.length() > 19)
        record.flags = structure.readU8(16);
}

void fillRecord(Structure const& structure, DmiVRTTPMStatus& record)
{
    record.status = structure.readU8(4);
}

void fillRecord(Structure const& structure, DmiVRTVirtualID& record)
{
    auto const text = structure.readText(20);
    record.serialNumber = text.substr(0, text.find(' '));
    record.uuid = readUuid(structure, 4);
}

void fillRecord(Structure const& structure, DmiVRTDIMMAttributes& record)
{
    constexpr uint8_t brands[] = {1, 2, 0, 3};
    auto const attributes = structure.readU8(6);
    record.type17Handle = structure.readU16(4);
    record.brandedMemory = brands[attributes & 0x03];
    record.lrDimm = attributes & 0x04 ? attributes >> 3 & 0x01 : 0;
    record.DIMMminVoltage = structure.readU16(10);
    record.DIMMconfiguredVoltage = structure.readU16(12);
}

template <class Record>
std::unique_ptr<DmiElement> makeRecord(Structure const& structure)
{
    auto record = std::make_unique<Record>();
    record->type = structure.type();
    record->length = structure.length();
    record->handle = structure.handle();
    fillRecord(structure, *record);
    return record;
}

struct RecordType {
    uint8_t typeNumber;
    uint8_t minimumLength; // shorter structures are ignored
    std::unique_ptr<DmiElement> (*makeRecord)(Structure const&);
};

template <class Record>
constexpr RecordType makeRecordType(uint8_t minimumLength = 0)
{
    return {Record::typeNumber, minimumLength, makeRecord<Record>};
}

constexpr RecordType recordTypes[] = {
    makeRecordType<DmiBios>(),
    makeRecordType<DmiSystem>(),
    makeRecordType<DmiChassis>(),
    makeRecordType<DmiProcessor>(),
    makeRecordType<DmiCache>(),
    makeRecordType<DmiSystemSlot>(),
    makeRecordType<DmiOemStrings>(),
    makeRecordType<DmiPhysMemoryArray>(),
    makeRecordType<DmiMemoryDevice>(),
    makeRecordType<DmiMemoryDeviceMappedAddress>(),
    makeRecordType<DmiIpmiDevice>(),
    makeRecordType<DmiSystemPowerSupply>(),
    makeRecordType<DmiOnboardDevice>(),
    makeRecordType<DmiVRTRedundantROM>(),
    makeRecordType<DmiVRTServerSystemId>(),
    makeRecordType<DmiVRTCPUInfo>(),
    makeRecordType<DmiVRTDIMMLocation>(),
    makeRecordType<DmiVRTMacInfo>(),
    makeRecordType<DmiVRTVMT64Info>(),
    makeRecordType<DmiVRTVersionIndicator>(),
    makeRecordType<DmiVRTFeatureSupport>(),
    makeRecordType<DmiVRTTPMStatus>(),
    makeRecordType<DmiVRTVirtualID>(),
    makeRecordType<DmiVRTDIMMAttributes>(12),
};

} // namespace

std::unique_ptr<DmiElement> decodeStructure(Structure const& structure)
{
    for (auto const& type : recordTypes) {
        if (type.typeNumber == structure.type() && structure.length() >= type.minimumLength)
            return type.makeRecord(structure);
    }
    return nullptr;
}

} // namespace smbios
