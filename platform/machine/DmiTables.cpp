#include "DmiTables.h"

#include "Bytes.h"

#include <algorithm>
#include <functional>
#include <numeric>
#include <string_view>
#include <vector>

namespace machine {

namespace {

// A kind of SMBIOS structure, such as "processors".
struct StructureKind {
    std::string_view name;
    uint8_t type;          // the SMBIOS type
    uint8_t defaultLength; // in bytes
};

StructureKind const structureKinds[] = {
    {"bios", 0, 24},
    {"system", 1, 27},
    {"chassis", 3, 21},
    {"processors", 4, 42},
    {"caches", 7, 19},
    {"systemSlots", 9, 17},
    {"oemStrings", 11, 5},
    {"physMemoryArrays", 16, 15},
    {"memoryDevices", 17, 34},
    {"memoryDeviceMappedAddresses", 20, 19},
    {"ipmiDevice", 38, 18},
    {"systemPowerSupplies", 39, 22},
    {"onboardDevices", 41, 11},
    {"redundantROM", 193, 10},
    {"serverSystemId", 195, 5},
    {"cpuInfo", 197, 12},
    {"dimmLocations", 202, 9},
    {"macInfo", 209, 4},
    {"vmt64Info", 212, 4},
    {"versionIndicators", 216, 23},
    {"featureSupport", 219, 20},
    {"tpmStatus", 224, 12},
    {"virtualId", 226, 21},
    {"dimmAttributes", 232, 14},
};

// How an SMBIOS structure stores the value of a field. A structure begins with the fields, at fixed offsets. The texts
// follow after the fields.
enum class Encoding {
    byte = 1,     // a number of 1 byte
    word = 2,     // a number of 2 bytes
    dword = 4,    // a number of 4 bytes
    text,         // 1 byte: the number of one of the structure's strings, from 1; 0 means no string
    texts,        // 1 byte: the number of texts; the texts themselves follow after the fields
    bytes,        // the bytes from the server's description, unchanged
    uuid,         // 16 bytes; the lowest byte comes first in each of the first three groups
    pciSlot,      // 4 bytes: the segment (2 bytes), the bus, and the device with the function
    macAddresses, // 8 bytes for each address; the first 2 are unused
};
using enum Encoding;

struct FieldLayout {
    uint8_t structureType;
    std::string_view name;
    size_t offset;
    Encoding encoding;
    int lowestBit = 0; // the position of the value's lowest bit in the number at `offset`
};

FieldLayout const fieldLayouts[] = {
    {0, "vendor", 4, text},
    {0, "version", 5, text},
    {0, "releaseDate", 8, text},
    {1, "manufacturer", 4, text},
    {1, "productName", 5, text},
    {1, "version", 6, text},
    {1, "serialNumber", 7, text},
    {1, "uuid", 8, uuid},
    {1, "skuNumber", 25, text},
    {3, "manufacturer", 4, text},
    {3, "chassisType", 5, byte},
    {3, "serialNumber", 7, text},
    {3, "assetTag", 8, text},
    {4, "socketDesignation", 4, text},
    {4, "processorType", 5, byte},
    {4, "family", 6, byte},
    {4, "manufacturer", 7, text},
    {4, "processorId", 8, bytes},
    {4, "version", 16, text},
    {4, "externalClock", 18, word},
    {4, "maxSpeed", 20, word},
    {4, "currentSpeed", 22, word},
    {4, "processorStatus", 24, byte},
    {4, "socketPopulated", 24, byte, 6},
    {4, "upgrade", 25, byte},
    {4, "l1CacheHandle", 26, word},
    {4, "l2CacheHandle", 28, word},
    {4, "l3CacheHandle", 30, word},
    {4, "serialNumber", 32, text},
    {4, "assetTag", 33, text},
    {4, "partNumber", 34, text},
    {4, "coreCount", 35, byte},
    {4, "coreEnabled", 36, byte},
    {4, "threadCount", 37, byte},
    {4, "characteristics", 38, word},
    {7, "socketDesignation", 4, text},
    {7, "levelBits", 5, word},
    {7, "enabled", 5, word, 7},
    {7, "operationalMode", 5, word, 8},
    {7, "maximumSize", 7, word},
    {7, "installedSize", 9, word},
    {7, "granularity64K", 9, word, 15},
    {7, "systemCacheType", 17, byte},
    {7, "associativity", 18, byte},
    {9, "designation", 4, text},
    {9, "slotType", 5, byte},
    {9, "slotId", 9, word},
    {9, "pci", 13, pciSlot},
    {11, "strings", 4, texts},
    {16, "location", 4, byte},
    {16, "use", 5, byte},
    {16, "numberOfMemoryDevices", 13, word},
    {17, "physMemoryArrayHandle", 4, word},
    {17, "totalWidth", 8, word},
    {17, "dataWidth", 10, word},
    {17, "size", 12, word},
    {17, "formFactor", 14, byte},
    {17, "deviceSet", 15, byte},
    {17, "deviceLocator", 16, text},
    {17, "bankLocator", 17, text},
    {17, "memoryType", 18, byte},
    {17, "memoryTypeDetails", 19, word},
    {17, "speed", 21, word},
    {17, "manufacturer", 23, text},
    {17, "serialNumber", 24, text},
    {17, "partNumber", 26, text},
    {17, "rank", 27, byte},
    {17, "extendedSize", 28, dword},
    {17, "configuredClockSpeed", 32, word},
    {20, "memDeviceHandle", 12, word},
    {20, "partitionRowPosition", 16, byte},
    {20, "interleavePosition", 17, byte},
    {39, "serialNumber", 8, text},
    {39, "modelPartNumber", 10, text},
    {41, "designation", 4, text},
    {41, "deviceType", 5, byte},
    {41, "instance", 6, byte},
    {41, "pci", 7, pciSlot},
    {193, "firmwareVersion", 9, text},
    {195, "serverSystemIdStr", 4, text},
    {197, "type4Handle", 4, word},
    {197, "oemStatus", 7, byte},
    {197, "physSlotDesignator", 8, byte},
    {197, "physSocketDesignator", 9, byte},
    {202, "type17Handle", 4, word},
    {202, "boardNumber", 6, byte},
    {202, "dimmNumber", 7, byte},
    {202, "processorNumber", 8, byte},
    {209, "macAddresses", 4, macAddresses},
    {216, "firmwareType", 4, word},
    {216, "versionForm", 8, byte},
    {216, "version", 9, dword},
    {219, "flags", 16, byte},
    {224, "status", 4, byte},
    {226, "uuid", 4, uuid},
    {226, "serialNumber", 20, text},
    {232, "type17Handle", 4, word},
    {232, "attributes", 6, byte},
    {232, "DIMMminVoltage", 10, word},
    {232, "DIMMconfiguredVoltage", 12, word},
};

// Converts a text such as "5A4D5652-0024-4B32-8001-02005E100001" to the 16 bytes of an SMBIOS structure.
std::string toUuid(Json const& value)
{
    auto uuid = toBytes(value);
    if (uuid.size() != 16)
        throw MachineError(value.dump() + " is not a UUID");
    for (auto const& [from, to] : {std::pair(0, 4), std::pair(4, 6), std::pair(6, 8)})
        std::reverse(uuid.begin() + from, uuid.begin() + to);
    return uuid;
}

class Structure {
public:
    Structure(uint64_t type, uint64_t handle, size_t length) : _bytes(length, '\0')
    {
        setBits(0, toLittleEndian(type, 1));
        setBits(2, toLittleEndian(handle, 2));
    }

    void setField(FieldLayout const& layout, Json const& value) { setBits(layout.offset, encodeValue(layout, value)); }

    // Sets the bits that are set in `bytes`. All other bits stay unchanged, because several fields can share a byte.
    void setBits(size_t offset, std::string const& bytes)
    {
        _bytes.resize(std::max(_bytes.size(), offset + bytes.size()));
        std::transform(bytes.begin(), bytes.end(), &_bytes[offset], &_bytes[offset], std::bit_or<char>());
    }

    // Adds a text to the structure, and returns the number by which fields refer to the text. An empty text isn't
    // stored and has the number 0.
    uint64_t addText(Json const& value)
    {
        auto const text = value.get<std::string>();
        if (text.empty())
            return 0;
        _texts += text + '\0';
        return ++_textCount;
    }

    void setLength(size_t length) { _bytes.resize(length); }

    // Returns all bytes of the structure, including its texts.
    std::string assemble()
    {
        setBits(1, toLittleEndian(_bytes.size(), 1));
        return _bytes + _texts + std::string(_texts.empty() ? 2 : 1, '\0');
    }

private:
    // Returns the bytes of a field. If the field is a text, also adds the text to the structure.
    std::string encodeValue(FieldLayout const& layout, Json const& value)
    {
        switch (layout.encoding) {
        case text: return toLittleEndian(addText(value), 1);
        case texts:
            for (auto const& element : value)
                addText(element);
            return toLittleEndian(_textCount, 1);
        case uuid: return toUuid(value);
        case bytes: return toBytes(value);
        case pciSlot: return std::string(2, '\0') + toPciAddressBytes(value.get<std::string>());
        case macAddresses:
            return std::accumulate(value.begin(), value.end(), std::string(),
                                   [](std::string const& encoded, Json const& address) {
                                       return encoded + std::string(2, '\0') + toBytes(address);
                                   });
        default: return toLittleEndian(toNumber(value) << layout.lowestBit, static_cast<size_t>(layout.encoding));
        }
    }

    std::string _bytes; // the structure without its texts
    std::string _texts; // the texts, each followed by a zero byte
    uint64_t _textCount = 0;
};

StructureKind const& findStructureKind(std::string const& name)
{
    auto const kind = std::ranges::find(structureKinds, name, &StructureKind::name);
    if (kind == std::end(structureKinds))
        throw MachineError("no such kind of structure");
    return *kind;
}

FieldLayout const& findFieldLayout(uint8_t structureType, std::string const& name)
{
    auto const layout = std::ranges::find_if(fieldLayouts, [&](FieldLayout const& candidate) {
        return candidate.structureType == structureType && candidate.name == name;
    });
    if (layout == std::end(fieldLayouts))
        throw MachineError("no such field");
    return *layout;
}

// Returns the bytes of a structure whose type isn't in structureKinds.
std::string makeOtherStructure(Json const& fields, uint64_t handle)
{
    Structure structure(toNumber(fields.at("type")), handle, 4);
    structure.setBits(4, toBytes(fields.value("bytes", "")));
    for (auto const& text : fields.value("strings", Json::array()))
        structure.addText(text);
    return structure.assemble();
}

std::string makeStructure(std::string const& kindName, Json const& fields, uint64_t handle)
{
    if (kindName == "other")
        return makeOtherStructure(fields, handle);
    auto const& kind = findStructureKind(kindName);
    Structure structure(kind.type, handle, kind.defaultLength);
    for (auto const& [name, value] : fields.items()) {
        if (name == "handle" || name == "length")
            continue;
        try {
            structure.setField(findFieldLayout(kind.type, name), value);
        } catch (std::exception const& error) {
            throw MachineError(name, error);
        }
    }
    if (fields.contains("length"))
        structure.setLength(toNumber(fields["length"]));
    return structure.assemble();
}

// Returns the byte that must be added to `bytes` so that the sum of all bytes is a multiple of 256.
std::string makeChecksum(std::string const& bytes)
{
    return {static_cast<char>(-std::accumulate(bytes.begin(), bytes.end(), 0))};
}

std::string makeEntryPoint(size_t longestStructure, size_t tableLength, size_t structureCount)
{
    // The address at which the structures begin in memory. The providers ignore this address, but the program dmidecode
    // uses it when it reads a dump file. In such a file, the structures begin at offset 32, after the entry point.
    constexpr int tableAddress = 32;
    auto const tableDescription =
        toLittleEndian(tableLength, 2) + toLittleEndian(tableAddress, 4) + toLittleEndian(structureCount, 2) + '\x27';
    auto const header = "\x1F\x02\x07" + toLittleEndian(longestStructure, 2) + std::string(6, '\0');
    auto const tablePart = "_DMI_" + makeChecksum("_DMI_" + tableDescription) + tableDescription;
    return "_SM_" + makeChecksum("_SM_" + header + tablePart) + header + tablePart;
}

} // namespace

DmiTables makeDmiTables(Json const& smbios)
{
    std::string structures;
    size_t count = 0;
    size_t longest = 0;
    auto const addStructure = [&](std::string const& structure) {
        structures += structure;
        longest = std::max(longest, structure.size());
        ++count;
    };
    uint64_t freeHandle = 0x8000; // for structures without a handle; the handles of other structures must be lower
    for (auto const& [kindName, value] : smbios.items()) {
        auto const list = value.is_array() ? value : Json::array({value});
        for (size_t i = 0; i < list.size(); ++i) {
            try {
                auto const handle = list[i].contains("handle") ? toNumber(list[i]["handle"]) : freeHandle++;
                addStructure(makeStructure(kindName, list[i], handle));
            } catch (std::exception const& error) {
                throw MachineError("/smbios/" + kindName + "/" + std::to_string(i), error);
            }
        }
    }
    addStructure(Structure(127, freeHandle, 4).assemble()); // marks the end of the table
    return {makeEntryPoint(longest, structures.size(), count), structures};
}

} // namespace machine
