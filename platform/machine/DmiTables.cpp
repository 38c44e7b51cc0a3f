#include "DmiTables.h"

#include "Bytes.h"

#include <algorithm>
#include <functional>
#include <numeric>
#include <string_view>
#include <vector>

namespace machine {

namespace {

struct Kind {
    std::string_view name;
    uint8_t type;
    uint8_t length; // of the structure, when it isn't told
};

Kind const kinds[] = {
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
    {"cpuInfo", 197, 9},
    {"dimmLocations", 202, 9},
    {"macInfo", 209, 4},
    {"vmt64Info", 212, 4},
    {"versionIndicators", 216, 23},
    {"featureSupport", 219, 20},
    {"tpmStatus", 224, 12},
    {"virtualId", 226, 21},
    {"dimmAttributes", 232, 14},
};

enum class Form {
    byte = 1,
    word = 2,
    dword = 4,
    text,      // one byte: the number of a string behind the structure
    texts,     // one byte: how many strings there are
    bytes,     // as many as are given
    uuid,      // 16 bytes, the first three groups in little-endian order
    pciSlot,   // segment, bus, device and function
    addresses, // to the end of the structure: entries of 8 bytes, a MAC address at the end of each
};
using enum Form;

struct Field {
    uint8_t type;
    std::string_view name;
    size_t offset;
    Form form;
    int lowestBit = 0;
};

Field const fields[] = {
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
    {197, "oemStatus", 6, byte},
    {197, "physSlotDesignator", 7, byte},
    {197, "physSocketDesignator", 8, byte},
    {202, "type17Handle", 4, word},
    {202, "boardNumber", 6, byte},
    {202, "dimmNumber", 7, byte},
    {202, "processorNumber", 8, byte},
    {209, "macAddresses", 4, addresses},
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

std::string toUuid(Json const& fact)
{
    auto uuid = toBytes(fact);
    if (uuid.size() != 16)
        throw MachineError(fact.dump() + " is not a UUID");
    for (auto const& [from, to] : {std::pair(0, 4), std::pair(4, 6), std::pair(6, 8)})
        std::reverse(uuid.begin() + from, uuid.begin() + to);
    return uuid;
}

class Structure {
public:
    Structure(uint64_t type, uint64_t handle, size_t length) : _bytes(length, '\0')
    {
        put(0, toLittleEndian(type, 1));
        put(2, toLittleEndian(handle, 2));
    }

    void put(Field const& field, Json const& fact) { put(field.offset, encode(field, fact)); }

    // Adds to the bits that stand there already.
    void put(size_t offset, std::string const& bits)
    {
        _bytes.resize(std::max(_bytes.size(), offset + bits.size()));
        std::transform(bits.begin(), bits.end(), &_bytes[offset], &_bytes[offset], std::bit_or<char>());
    }

    // Returns the number by which fields refer to it.
    uint64_t addText(Json const& fact)
    {
        auto const text = fact.get<std::string>();
        if (text.empty())
            return 0;
        _texts += text + '\0';
        return ++_textCount;
    }

    void cut(size_t length) { _bytes.resize(length); }

    std::string finish()
    {
        put(1, toLittleEndian(_bytes.size(), 1));
        return _bytes + _texts + std::string(_texts.empty() ? 2 : 1, '\0');
    }

private:
    std::string encode(Field const& field, Json const& fact)
    {
        switch (field.form) {
        case text: return toLittleEndian(addText(fact), 1);
        case texts:
            for (auto const& each : fact)
                addText(each);
            return toLittleEndian(_textCount, 1);
        case uuid: return toUuid(fact);
        case bytes: return toBytes(fact);
        case pciSlot: return std::string(2, '\0') + toPciAddressBytes(fact.get<std::string>());
        case addresses:
            return std::accumulate(
                fact.begin(), fact.end(), std::string(),
                [](std::string const& all, Json const& one) { return all + std::string(2, '\0') + toBytes(one); });
        default: return toLittleEndian(toNumber(fact) << field.lowestBit, static_cast<size_t>(field.form));
        }
    }

    std::string _bytes;
    std::string _texts;
    uint64_t _textCount = 0;
};

Kind const& findKind(std::string const& name)
{
    auto const kind = std::ranges::find(kinds, name, &Kind::name);
    if (kind == std::end(kinds))
        throw MachineError("no such kind of structure");
    return *kind;
}

Field const& findField(uint8_t type, std::string const& name)
{
    auto const field =
        std::ranges::find_if(fields, [&](Field const& each) { return each.type == type && each.name == name; });
    if (field == std::end(fields))
        throw MachineError("no such field");
    return *field;
}

std::string makeOther(Json const& facts, uint64_t handle)
{
    Structure structure(toNumber(facts.at("type")), handle, 4);
    structure.put(4, toBytes(facts.value("bytes", "")));
    for (auto const& text : facts.value("strings", Json::array()))
        structure.addText(text);
    return structure.finish();
}

std::string makeStructure(std::string const& kindName, Json const& facts, uint64_t handle)
{
    if (kindName == "other")
        return makeOther(facts, handle);
    auto const& kind = findKind(kindName);
    Structure structure(kind.type, handle, kind.length);
    for (auto const& [name, fact] : facts.items()) {
        if (name == "handle" || name == "length")
            continue;
        try {
            structure.put(findField(kind.type, name), fact);
        } catch (std::exception const& error) {
            throw MachineError(name, error);
        }
    }
    if (facts.contains("length"))
        structure.cut(toNumber(facts["length"]));
    return structure.finish();
}

std::string checksum(std::string const& bytes)
{
    return {static_cast<char>(-std::accumulate(bytes.begin(), bytes.end(), 0))};
}

std::string makeEntryPoint(size_t longestStructure, size_t tableLength, size_t structureCount)
{
    // The structures follow at 32 when both parts are put into one dump.
    auto const inner =
        toLittleEndian(tableLength, 2) + toLittleEndian(32, 4) + toLittleEndian(structureCount, 2) + '\x27';
    auto const outer = "\x1F\x02\x07" + toLittleEndian(longestStructure, 2) + std::string(6, '\0');
    auto const innerPart = "_DMI_" + checksum("_DMI_" + inner) + inner;
    return "_SM_" + checksum("_SM_" + outer + innerPart) + outer + innerPart;
}

} // namespace

DmiTables makeDmiTables(Json const& smbios)
{
    std::string structures;
    size_t count = 0;
    size_t longest = 0;
    auto const add = [&](std::string const& structure) {
        structures += structure;
        longest = std::max(longest, structure.size());
        ++count;
    };
    uint64_t freeHandle = 0x8000;
    for (auto const& [kind, facts] : smbios.items()) {
        auto const list = facts.is_array() ? facts : Json::array({facts});
        for (size_t i = 0; i < list.size(); ++i) {
            try {
                auto const handle = list[i].contains("handle") ? toNumber(list[i]["handle"]) : freeHandle++;
                add(makeStructure(kind, list[i], handle));
            } catch (std::exception const& error) {
                throw MachineError("/smbios/" + kind + "/" + std::to_string(i), error);
            }
        }
    }
    add(Structure(127, freeHandle, 4).finish());
    return {makeEntryPoint(longest, structures.size(), count), structures};
}

} // namespace machine
