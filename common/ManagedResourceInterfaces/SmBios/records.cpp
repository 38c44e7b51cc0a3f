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

// The families of servers.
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

// The name of a code, that of code 0 for codes beyond the list.
std::string nameOf(uint8_t code, std::span<std::string_view const> names)
{
    return std::string(names[code < names.size() ? code : 0]);
}

std::string familyName(uint8_t code)
{
    auto const* found = std::ranges::find(processorFamilies, code, [](auto const& family) { return family.code; });
    return found == std::end(processorFamilies) ? "Unknown" : std::string(found->name);
}

std::string formatted(char const* format, auto... values)
{
    char text[64];
    std::snprintf(text, sizeof text, format, values...);
    return text;
}

std::string uuid(Structure const& structure, size_t offset)
{
    if (!structure.holds(offset, 16))
        return {};
    auto const rest = structure.bytes<8>(offset + 8);
    return formatted("%08X-%04X-%04X-%02X%02X-%02X%02X%02X%02X%02X%02X", structure.u32(offset),
                     structure.u16(offset + 4), structure.u16(offset + 6), rest[0], rest[1], rest[2], rest[3], rest[4],
                     rest[5], rest[6], rest[7]);
}

void read(Structure const& structure, DmiBios& record)
{
    if (structure.length() < 18)
        return;
    record.version = structure.text(5);
    record.releaseDate = structure.text(8);
}

void read(Structure const& structure, DmiSystem& record)
{
    record.manufacturer = structure.text(4);
    record.productName = structure.text(5);
    record.version = structure.text(6);
    record.serialNumber = structure.text(7);
    record.uuid = uuid(structure, 8);
    if (structure.length() >= 27)
        record.skuNumber = structure.text(25);
}

void read(Structure const& structure, DmiChassis& record)
{
    record.chassisType = structure.u8(5) & 0x7F;
    record.chassisTypeText = nameOf(record.chassisType, chassisTypes);
    record.assetTag = structure.text(8);
}

void read(Structure const& structure, DmiProcessor& record)
{
    record.socketDesignation = structure.text(4);
    record.processorType = structure.u8(5);
    record.processorTypeText = nameOf(record.processorType, processorTypes);
    record.family = structure.u8(6);
    record.familyText = familyName(record.family);
    record.manufacturer = structure.text(7);
    record.processorId = structure.bytes<8>(8);
    record.externalClock = structure.u16(18);
    record.maxSpeed = structure.u16(20);
    record.currentSpeed = structure.u16(22);
    record.socketPopulated = structure.u8(24) & 0x40;
    record.processorStatus = structure.u8(24) & 0x07;
    record.upgrade = structure.u8(25);
    record.l1CacheHandle = structure.u16(26);
    record.l2CacheHandle = structure.u16(28);
    record.l3CacheHandle = structure.u16(30);
    record.serialNumber = structure.text(32);
    record.assetTag = structure.text(33);
    record.partNumber = structure.text(34);
    record.coreCount = structure.u8(35);
    record.coreEnabled = structure.u8(36);
    record.threadCount = structure.u8(37);
    record.characteristics = structure.u16(38);
}

void read(Structure const& structure, DmiCache& record)
{
    auto const configuration = structure.u16(5);
    auto const size = structure.u16(9);
    record.socketDesignation = structure.text(4);
    record.levelBits = configuration & 0x07;
    record.operationalMode = configuration >> 8 & 0x03;
    record.installedSize = size & 0x7FFF;
    record.granularity64K = size & 0x8000;
    record.systemCacheType = structure.u8(17);
    record.systemCacheTypeText = nameOf(record.systemCacheType, cacheTypes);
    record.associativity = structure.u8(18);
}

void read(Structure const& structure, DmiSystemSlot& record)
{
    record.slotId = structure.u16(9);
    record.segment = structure.u16(13);
    record.bus = structure.u8(15);
    record.devFn = structure.u8(16);
}

void read(Structure const& structure, DmiOemStrings& record)
{
    constexpr std::string_view label = "Product ID: ";
    for (auto const text : structure.texts()) {
        if (auto const position = text.find(label); position != text.npos)
            record.productId = legible(text.substr(position + label.size()));
    }
}

void read(Structure const& structure, DmiPhysMemoryArray& record)
{
    record.location = structure.u8(4);
    record.use = structure.u8(5);
    record.numberOfMemoryDevices = structure.u16(13);
}

void read(Structure const& structure, DmiMemoryDevice& record)
{
    record.physMemoryArrayHandle = structure.u16(4);
    record.totalWidth = structure.u16(8);
    record.dataWidth = structure.u16(10);
    record.size = structure.u16(12);
    record.formFactor = structure.u8(14);
    record.deviceSet = structure.u8(15);
    record.deviceLocator = structure.text(16);
    record.bankLocator = structure.text(17);
    record.memoryType = structure.u8(18);
    record.memoryTypeDetails = structure.u16(19);
    record.speed = structure.u16(21);
    record.manufacturer = structure.text(23);
    record.serialNumber = structure.text(24);
    record.partNumber = structure.text(26);
    record.rank = structure.u8(27) & 0x0F;
    record.extendedSize = structure.u32(28);
    record.configuredClockSpeed = structure.u16(32);
}

void read(Structure const& structure, DmiMemoryDeviceMappedAddress& record)
{
    record.memDeviceHandle = structure.u16(12);
    record.partitionRowPosition = structure.u8(16);
    record.interleavePosition = structure.u8(17);
}

void read(Structure const&, DmiIpmiDevice&) {}

void read(Structure const& structure, DmiSystemPowerSupply& record)
{
    record.serialNumber = structure.text(8);
    record.modelPartNumber = structure.text(10);
}

void read(Structure const& structure, DmiOnboardDevice& record)
{
    record.instance = structure.u8(6);
    record.segment = structure.u16(7);
    record.bus = structure.u8(9);
    record.devFn = structure.u8(10);
}

void read(Structure const& structure, DmiVRTRedundantROM& record)
{
    record.firmwareVersion = structure.text(9);
}

void read(Structure const& structure, DmiVRTServerSystemId& record)
{
    if (structure.length() == 5)
        record.serverSystemIdStr = structure.text(4);
}

void read(Structure const& structure, DmiVRTCPUInfo& record)
{
    record.type4Handle = structure.u16(4);
    record.oemStatus = structure.u8(6);
    record.physSlotDesignator = structure.u8(7);
    record.physSocketDesignator = structure.u8(8);
}

void read(Structure const& structure, DmiVRTDIMMLocation& record)
{
    record.type17Handle = structure.u16(4);
    record.boardNumber = structure.u8(6);
    record.dimmNumber = structure.u8(7);
    record.processorNumber = structure.u8(8);
}

void read(Structure const& structure, DmiVRTMacInfo& record)
{
    for (size_t entry = 4; structure.holds(entry, 8); entry += 8)
        record.macAddresses.push_back(structure.bytes<6>(entry + 2));
}

void read(Structure const&, DmiVRTVMT64Info&) {}

void read(Structure const& structure, DmiVRTVersionIndicator& record)
{
    record.firmwareType = structure.u16(4);
    if (structure.length() >= 23 && structure.u8(8) == 2 && structure.u32(9) != 0)
        record.versionText = formatted("%X.%X", structure.u8(9) >> 4, structure.u8(9) & 0x0F);
}

void read(Structure const& structure, DmiVRTFeatureSupport& record)
{
    if (structure.length() > 19)
        record.flags = structure.u8(16);
}

void read(Structure const& structure, DmiVRTTPMStatus& record)
{
    record.status = structure.u8(4);
}

void read(Structure const& structure, DmiVRTVirtualID& record)
{
    auto const text = structure.text(20);
    record.serialNumber = text.substr(0, text.find(' '));
    record.uuid = uuid(structure, 4);
}

void read(Structure const& structure, DmiVRTDIMMAttributes& record)
{
    constexpr uint8_t brands[] = {1, 2, 0, 3};
    auto const attributes = structure.u8(6);
    record.type17Handle = structure.u16(4);
    record.brandedMemory = brands[attributes & 0x03];
    record.lrDimm = attributes & 0x04 ? attributes >> 3 & 0x01 : 0;
    record.DIMMminVoltage = structure.u16(10);
    record.DIMMconfiguredVoltage = structure.u16(12);
}

template <class Record>
std::unique_ptr<DmiElement> make(Structure const& structure)
{
    auto record = std::make_unique<Record>();
    record->type = structure.type();
    record->length = structure.length();
    record->handle = structure.handle();
    read(structure, *record);
    return record;
}

struct Kind {
    uint8_t typeNumber;
    uint8_t minimumLength;
    std::unique_ptr<DmiElement> (*make)(Structure const&);
};

template <class Record>
constexpr Kind kind(uint8_t minimumLength = 0)
{
    return {Record::typeNumber, minimumLength, make<Record>};
}

constexpr Kind kinds[] = {
    kind<DmiBios>(),
    kind<DmiSystem>(),
    kind<DmiChassis>(),
    kind<DmiProcessor>(),
    kind<DmiCache>(),
    kind<DmiSystemSlot>(),
    kind<DmiOemStrings>(),
    kind<DmiPhysMemoryArray>(),
    kind<DmiMemoryDevice>(),
    kind<DmiMemoryDeviceMappedAddress>(),
    kind<DmiIpmiDevice>(),
    kind<DmiSystemPowerSupply>(),
    kind<DmiOnboardDevice>(),
    kind<DmiVRTRedundantROM>(),
    kind<DmiVRTServerSystemId>(),
    kind<DmiVRTCPUInfo>(),
    kind<DmiVRTDIMMLocation>(),
    kind<DmiVRTMacInfo>(),
    kind<DmiVRTVMT64Info>(),
    kind<DmiVRTVersionIndicator>(),
    kind<DmiVRTFeatureSupport>(),
    kind<DmiVRTTPMStatus>(),
    kind<DmiVRTVirtualID>(),
    kind<DmiVRTDIMMAttributes>(12),
};

} // namespace

std::unique_ptr<DmiElement> decode(Structure const& structure)
{
    for (auto const& known : kinds) {
        if (known.typeNumber == structure.type() && structure.length() >= known.minimumLength)
            return known.make(structure);
    }
    return nullptr;
}

} // namespace smbios
