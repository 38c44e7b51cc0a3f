/*
 * Answers calls to the BMC from the section "/bmc" of the simulated server's description.
 * BMC_open() converts this section to a handle, whose lists are a snapshot, while later requests
 * look up the current description again. BMC_FRU_match() and BMC_FRU_read() find their records in
 * the handle's list, so they need a handle that was opened with the lists. Operations that consult
 * the description run inside performRequest(), which admits one at a time and turns exceptions
 * into error codes.
 */
#include "simulatedBmc.h"

#include "ZMVSettings.h"

#include <HexText.h>

#include <algorithm>
#include <charconv>
#include <cstring>
#include <mutex>

using machine::getNumber;
using machine::Json;
using machine::Machine;

namespace {

// makeHandle() gives this number to the caller, who passes it back to BMC_property_get(). That
// function rejects other numbers.
constexpr int partitionTable = 1;
constexpr uint8_t entityAssociation = 8;
constexpr uint8_t fruLocator = 0x11;

std::string getText(Json const& description, char const* name)
{
    return description.value(name, "");
}

// Unused places stay 0: the parts [[7, 1], [7, 2]] give the IDs 7, 7, 0, 0 and the instances 1, 2,
// 0, 0. A missing "container" or "contained" throws, so that BMC_open() fails.
SDR_other_t makeAssociationRecord(Json const& description)
{
    SDR_other_t record = {};
    record.recordType = entityAssociation;
    record.containerId = description.at("container").at(0);
    record.containerInstance = description.at("container").at(1);
    record.flags = description.value("ranges", false) ? 0x80 : 0;
    auto const& contained = description.at("contained");
    // The loop below would write beyond the two arrays if there were more parts than places.
    if (contained.size() > std::size(record.containedId))
        throw machine::MachineError("an association contains at most four parts, or two ranges of parts");
    for (size_t i = 0; i < contained.size(); ++i) {
        record.containedId[i] = contained[i].at(0);
        record.containedInstance[i] = contained[i].at(1);
    }
    return record;
}

SDR_other_t makeFruRecord(std::string const& name, Json const& description, int id)
{
    SDR_other_t record = {};
    record.recordType = fruLocator;
    record.entityId = static_cast<uint8_t>(getNumber(description, "entity"));
    record.entityInstance = static_cast<uint8_t>(getNumber(description, "instance", 1));
    // BMC_FRU_read() uses this ID as an index into BMC_t::others, so it must be the position at
    // which the caller appends the record.
    record.fruId = id;
    record.name = name;
    record.location = readLocation(description);
    return record;
}

BMC_nic_t makeNic(Json const& description)
{
    BMC_nic_t nic = {};
    nic.address = description.value("address", "0.0.0.0");
    machine::writeBytes(nic.ipAddress, 0, machine::toIpAddress(nic.address));
    machine::writeBytes(nic.subnetMask, 0, machine::toIpAddress(description.value("mask", "0.0.0.0")));
    machine::writeBytes(nic.gateway, 0, machine::toIpAddress(description.value("gateway", "0.0.0.0")));
    machine::writeBytes(nic.macAddress, 0, machine::toBytes(description.value("mac", "")));
    // A network interface counts as enabled unless the description says otherwise.
    nic.state = description.value("enabled", true) ? 2 : 0;
    nic.hostName = getText(description, "hostName");
    nic.url = getText(description, "url");
    return nic;
}

BMC_t makeHandle(Json const& description, bool withLists)
{
    BMC_t bmc = {};
    bmc.manufacturerId = static_cast<uint32_t>(getNumber(description, "manufacturer", ZMV::settings::ipmiManufacturer));
    bmc.productId = static_cast<uint16_t>(getNumber(description, "product"));
    bmc.deviceId = static_cast<uint8_t>(getNumber(description, "device"));
    bmc.isBlade = description.value("isBlade", false);
    bmc.partition = static_cast<uint8_t>(getNumber(description, "partition"));
    bmc.partitionTable = partitionTable;
    // BMC_open() passes bit 1 of its flags here: 98 (0x62) has it, 97 (0x61) doesn't. Without the
    // lists, BMC_FRU_match() finds nothing.
    if (!withLists)
        return bmc;
    addSensorRecords(description.value("sensors", Json::object()), bmc);
    for (auto const& association : description.value("associations", Json::array()))
        bmc.others.push_back(makeAssociationRecord(association));
    // Must append to the same list as the associations, because the size of the list is the next
    // ID. After two associations, the first inventory record gets the ID 2.
    auto const frus = description.value("frus", Json::object());
    for (auto const& [name, fru] : frus.items())
        bmc.others.push_back(makeFruRecord(name, fru, static_cast<int>(bmc.others.size())));
    for (auto const& image : description.value("firmware", Json::array())) {
        bmc.firmware.push_back({image.at("name"), image.at("version"), static_cast<uint8_t>(getNumber(image, "flag1")),
                                static_cast<uint8_t>(getNumber(image, "flag2"))});
    }
    for (auto const& nic : description.value("nics", Json::array()))
        bmc.nics.push_back(makeNic(nic));
    return bmc;
}

// Makes a field of an inventory record. As on a real server, the string isn't followed by a zero, but by other bytes of
// the record.
FRU_field_t makeInventoryField(std::string const& text)
{
    constexpr uint8_t endOfFields = 0xC1;
    FRU_field_t field;
    // The length must fit into the lower six bits of typeLength, so longer texts are cut to 63
    // characters.
    auto const length = std::min<size_t>(text.size(), 63);
    // The upper two bits are set for a text that isn't empty: "AB12" gives 0xC4, and an empty text
    // gives 0.
    field.typeLength = static_cast<uint8_t>(length ? 0xC0 | length : 0);
    std::memset(field.text, endOfFields, sizeof field.text);
    std::copy_n(text.begin(), length, field.text);
    return field;
}

// Returns the response to the request D8 01 <number> 01 00 00 00, which reads the state of a light. The server's
// description contains either the state of the light, or the bytes of the complete response. Returns an empty string if
// the description contains neither.
std::string makeLightResponse(uint8_t number)
{
    auto const light = Machine::current().getField("/bmc/leds/" + std::to_string(number));
    // Anything but a number is taken as the complete response, and null means that the light isn't
    // described.
    if (!light.is_number())
        return light.is_null() ? "" : machine::toBytes(light);
    // The light 3 with the state 1 gives the three bytes 03 00 01.
    return {static_cast<char>(number), 0, light.get<char>()};
}

// Returns the response to the request D8 07 01 <processor> <module> <offset> <count>, which reads some of the bytes in
// which a memory module describes itself (serial presence detect). Returns an empty string if the server's description
// lacks these bytes.
std::string makeSpdResponse(std::span<uint8_t const> request)
{
    // The caller has checked that the request has seven bytes, so the indexes up to 6 are valid.
    auto const module = "/memory/modules/" + std::to_string(request[3]) + '/' + std::to_string(request[4]);
    auto const spd = Machine::current().getField(module + "/spd");
    if (spd.is_null())
        return "";
    auto bytes = machine::toBytes(spd);
    // Offset and count are single bytes, so with this size substr() can always return the full
    // count, filled up with zeros. For example, offset 0xF0 and count 0x20 end at 272, within the
    // 288 bytes. Without it, an offset beyond the data would throw.
    bytes.resize(256 + request[6]);
    // The leading zero byte comes in addition to the count. It also keeps a response with the
    // count 0 from being empty, which would mean a rejection.
    return '\0' + bytes.substr(request[5], request[6]);
}

// Returns the response to a raw request. Returns an empty string if the BMC rejects the request.
std::string makeResponse(std::span<uint8_t const> request)
{
    // The exact length protects the accesses to single bytes in the functions called below.
    if (request.size() != 7 || request[0] != 0xD8)
        return "";
    switch (request[1]) {
    case 0x01: return makeLightResponse(request[2]);
    case 0x07: return makeSpdResponse(request);
    default: return "";
    }
}

} // namespace

// `work` must not call performRequest() again, because the mutex isn't recursive. The lock is
// shared by all handles, and getLog() relies on it to protect its cached entries.
int performRequest(char const* operation, std::string const& target, std::function<int()> const& work)
{
    static std::mutex mutex;
    std::lock_guard const lock(mutex);
    // A failure configured for the operation takes precedence over an unreachable BMC, and `work`
    // runs only if neither applies.
    return machine::simulateOperation(
        operation, target, [&] { return Machine::current().getField("/bmc/reachable", true) ? work() : BMC_ERROR; });
}

// Call this only from the work of a request, so that no other request comes between the check for
// the section and the writing.
void storeField(std::string const& section, std::string const& name, Json const& value)
{
    auto& machine = Machine::current();
    if (machine.getField("/bmc/" + section).is_null())
        machine.setField("/bmc/" + section, Json::object());
    // Only the name is escaped. The section becomes part of the pointer as it is.
    machine.setField(machine::appendToPointer("/bmc/" + section, name), value);
}

physloc_t readLocation(Json const& part)
{
    // Starts with the unset location, so that bytes missing at the end stay 0xFF: "85-FF-03" is
    // followed by five bytes 0xFF.
    auto location = BMC_physloc_NULL;
    if (part.contains("location"))
        machine::writeBytes(location.bytes, 0, machine::toLocation(part.at("location")));
    return location;
}

void BMC_physloc_to_str(physloc_t const* location, char* text)
{
    auto const& bytes = location->bytes;
    // Eight bytes with two digits each, seven hyphens and the final zero need exactly 24 bytes.
    std::snprintf(text, 24, "%02X-%02X-%02X-%02X-%02X-%02X-%02X-%02X", bytes[0], bytes[1], bytes[2], bytes[3], bytes[4],
                  bytes[5], bytes[6], bytes[7]);
}

int BMC_str_to_physloc(char const* text, physloc_t* location)
{
    // Eight bytes take 23 characters. This check also ensures that the loop doesn't read beyond
    // the end of the text.
    if (std::strlen(text) != 3 * sizeof location->bytes - 1)
        return BMC_ERROR;
    // Collects the bytes separately, so that `location` keeps its value if the text turns out to
    // be invalid.
    physloc_t result;
    for (auto& byte : result.bytes) {
        auto const [end, error] = std::from_chars(text, text + 2, byte, 16);
        // Both characters must be digits, so "8-" is rejected. A hyphen or, after the last byte,
        // the final zero must follow.
        if (error != std::errc() || end != text + 2 || (*end && *end != '-'))
            return BMC_ERROR;
        text = end + 1;
    }
    *location = result;
    return 0;
}

int BMC_open(BMC_t* bmc, int, int flags)
{
    // The flags are the target, so a failure can be configured for one way of opening only. If
    // anything fails, the caller's handle stays unchanged, because it is assigned only after
    // makeHandle() has finished.
    return performRequest("BMC_open", std::to_string(flags), [&]() -> int {
        auto const description = Machine::current().getField("/bmc");
        if (description.is_null())
            return BMC_ERROR;
        *bmc = makeHandle(description, flags & 2);
        return 0;
    });
}

// Replacing the handle destroys its lists, so pointers into them, such as SDR_entry_t::oem, become
// invalid.
void BMC_close(BMC_t* bmc)
{
    *bmc = {};
}

char const* BMC_strerror(int code)
{
    switch (code) {
    case 0: return "Success";
    case BMC_ERROR: return "No usable answer from the management controller";
    case BMC_NO_SUCH_VARIABLE: return "No such variable";
    case BMC_NOT_READABLE: return "Not readable at present";
    case BMC_FRU_PARSEABLE: return "Inventory record read with an error";
    default: return "Unknown error";
    }
}

int BMC_FRU_match(BMC_t* bmc, uint8_t entityId, uint8_t entityInstance, int, int)
{
    // The record type must be compared too: association records are in the same list, and their
    // entity ID and instance are 0.
    auto const record = std::ranges::find_if(bmc->others, [&](SDR_other_t const& other) {
        return other.recordType == fruLocator && other.entityId == entityId && other.entityInstance == entityInstance;
    });
    return record == bmc->others.end() ? -1 : record->fruId;
}

int BMC_FRU_read(BMC_t* bmc, int fruId, int, FRU_t* fru)
{
    // Also rejects the -1 that BMC_FRU_match() returns for a part without a record. This happens
    // before the request, because the name of the record is needed as its target.
    if (fruId < 0 || static_cast<size_t>(fruId) >= bmc->others.size())
        return BMC_ERROR;
    auto const& name = bmc->others[fruId].name;
    return performRequest("BMC_FRU_read", name, [&]() -> int {
        // Only the name comes from the handle. A part that has left the description since
        // BMC_open() gives BMC_ERROR.
        auto const description = Machine::current().getField(machine::appendToPointer("/bmc/frus", name));
        if (description.is_null())
            return BMC_ERROR;
        fru->productName = makeInventoryField(getText(description, "product"));
        fru->partNumber = makeInventoryField(getText(description, "part"));
        fru->serialNumber = makeInventoryField(getText(description, "serial"));
        fru->memoryKind = static_cast<uint8_t>(getNumber(description, "memoryKind"));
        // Converts megabytes to bytes: 16384 becomes 17179869184.
        fru->memorySize = static_cast<uint64_t>(getNumber(description, "megabytes")) << 20;
        // The caller's record may contain old data, and writeBytes() leaves the bytes after a
        // short text of SPD data untouched.
        std::ranges::fill(fru->spd, 0);
        machine::writeBytes(fru->spd, 0, machine::toBytes(description.value("spd", "")));
        // The fields are filled in even for a damaged record, so callers can use them despite the
        // code.
        return description.value("damaged", false) ? BMC_FRU_PARSEABLE : 0;
    });
}

// Nothing to release, because FRU_t holds all its data in its own arrays.
void BMC_FRU_free(FRU_t*) {}

int BMC_EV_get(BMC_t*, char const* name, void* buffer, unsigned short* size)
{
    return performRequest("BMC_EV_get", name, [&]() -> int {
        auto const variable = Machine::current().getField(machine::appendToPointer("/bmc/variables", name));
        if (variable.is_null())
            return BMC_NO_SUCH_VARIABLE;
        // A value longer than the buffer is cut: with a size of 4, a value of ten bytes gives four
        // bytes and the result 0.
        auto const value = machine::toBytes(variable);
        *size = static_cast<unsigned short>(std::min<size_t>(*size, value.size()));
        std::copy_n(value.begin(), *size, static_cast<uint8_t*>(buffer));
        return 0;
    });
}

int BMC_EV_set(BMC_t*, char const* name, void const* buffer, unsigned short size)
{
    return performRequest("BMC_EV_set", name, [&] {
        // Stored as hexadecimal text, which BMC_EV_get() converts back to bytes.
        storeField("variables", name, toHexDigits({static_cast<uint8_t const*>(buffer), size}, " "));
        return 0;
    });
}

int BMC_CmdRsp(BMC_t*, uint8_t const* request, int length, uint8_t* response, int capacity)
{
    std::span const bytes(request, length);
    // The target is the whole request in hexadecimal digits, so a failure can be configured for a
    // single request.
    return performRequest("BMC_CmdRsp", toHexDigits(bytes, " "), [&] {
        auto const responseBytes = makeResponse(bytes);
        // The caller doesn't learn the length of the response. Bytes of the buffer after it keep
        // their values, and a response beyond the capacity is cut.
        machine::writeBytes({response, static_cast<size_t>(capacity)}, 0, responseBytes);
        return responseBytes.empty() ? BMC_ERROR : 0;
    });
}

int BMC_property_get(BMC_t*, int property, int, int, int size, void* buffer)
{
    return performRequest("BMC_property_get", std::to_string(property), [&]() -> int {
        auto const cells = Machine::current().getField("/bmc/cells");
        if (property != partitionTable || cells.is_null())
            return BMC_ERROR;
        constexpr char noPartition = 0x3F;
        // Cells 0 and 2 in the partitions 0 and 1 give 00 3F 01, followed by 3F. A cell number
        // above 15 makes at() throw, and the request returns -1.
        std::string table(16, noPartition); // one byte for each cell number
        for (auto const& [cell, description] : cells.items())
            table.at(std::stoul(cell)) = static_cast<char>(getNumber(description, "partition"));
        machine::writeBytes({static_cast<uint8_t*>(buffer), static_cast<size_t>(size)}, 0, table);
        return 0;
    });
}

int BMC_CellInfo_get(BMC_t*, int cell, BMC_cellinfo_t* info)
{
    return performRequest("BMC_CellInfo_get", std::to_string(cell), [&]() -> int {
        auto const description = Machine::current().getField("/bmc/cells/" + std::to_string(cell));
        if (description.is_null())
            return BMC_ERROR;
        *info = {};
        info->location = readLocation(description);
        for (auto const& dimm : description.value("dimms", Json::array())) {
            // Checked before each module is added, since the index below would otherwise leave the
            // array. After this exception `info` is partly filled, so use it only if the result is
            // 0.
            if (info->count == std::size(info->dimms))
                throw machine::MachineError("a cell has at most 64 memory sockets");
            info->dimms[info->count++] = {
                static_cast<uint8_t>(getNumber(dimm, "id")), static_cast<uint8_t>(getNumber(dimm, "sizeExponent")),
                static_cast<uint8_t>(getNumber(dimm, "kind")), static_cast<uint8_t>(getNumber(dimm, "marker"))};
        }
        return 0;
    });
}
