#include "SMIFMRI.h"

#include <SimulatedOperation.h>

#include <algorithm>
#include <map>

using machine::Json;
using machine::Machine;

namespace {

// Each encode...() function converts a field of the server's description (see machines/README.md) to the bytes that the
// response contains.

std::string encodeNumber(Json const& field)
{
    return machine::toLittleEndian(machine::toNumber(field), 8);
}

template <unsigned mask>
std::string encodeFlag(Json const& field)
{
    return machine::toLittleEndian(machine::toNumber(field) ? mask : 0, 4);
}

std::string encodeText(Json const& field)
{
    return field.get<std::string>();
}

// In a response, the bytes of an IP address are in reverse order.
std::string encodeIpAddress(Json const& field)
{
    auto const address = machine::toIpAddress(field);
    return {address.rbegin(), address.rend()};
}

// Converts a version such as "1.05" to two bytes. The first byte is the minor version.
std::string encodeVersion(Json const& field)
{
    auto const version = field.get<std::string>();
    return {static_cast<char>(std::stoul(version.substr(version.find('.') + 1))),
            static_cast<char>(std::stoul(version))};
}

// Packs a date into 32 bits. From the highest to the lowest bits: years since 1990 (6 bits), month (4), day (5), hour
// (5), minute (6), second (6).
std::string encodeDate(Json const& field)
{
    auto const seconds = static_cast<time_t>(machine::toSeconds(field));
    std::tm date = {};
    gmtime_r(&seconds, &date);
    auto const years = static_cast<uint32_t>(date.tm_year - 90);
    return machine::toLittleEndian(years << 26 | (date.tm_mon + 1) << 22 | date.tm_mday << 17 | date.tm_hour << 12 |
                                       date.tm_min << 6 | date.tm_sec,
                                   4);
}

// Returns 1 for any value, to show that the server's description contains the field. If the field is missing, this
// function isn't called, and the response contains 0.
std::string encodePresence(Json const&)
{
    return {1};
}

// Describes which bytes of a response contain a field of the server's description.
struct ResponseField {
    char const* pointer; // the JSON pointer of the field, relative to a section such as "/mp"
    size_t offset;       // the position of the first byte in the response
    size_t width;
    std::string (*encode)(Json const& field);
};

using Responses = std::map<uint64_t, std::vector<ResponseField>>;

constexpr size_t hostNameOffset = 12;
constexpr size_t hostNameWidth = 50;

// The fields that the response to each command contains, by the number of the command. Some commands are missing here,
// because processCommand() calls a separate function for each of them.
Responses const responses = {
    {2,
     {{"/loginThresholdPassed", 12, 2, encodeFlag<0x40>},
      {"/firmware", 16, 2, encodeVersion},
      {"/firmwareDate", 18, 4, encodeDate},
      {"/selfTest", 22, 4, encodeNumber},
      {"/hardwareVersion", 30, 4, encodeNumber},
      {"/uniqueId", 34, 30, encodeText},
      {"/selfTestMask", 64, 4, encodeNumber},
      {"/interfaceVersion", 68, 1, encodeNumber},
      {"/generation", 71, 1, encodeNumber}}},
    {4, {{"/hostName", hostNameOffset, hostNameWidth, encodeText}}},
    {50,
     {{"/nic/enabled", 16, 4, encodeFlag<0x01>},
      {"/nic/shared", 16, 4, encodeFlag<0x20>},
      {"/nic/link", 23, 1, encodeNumber},
      {"/nic/mac", 26, 6, machine::toBytes},
      {"/nic/address", 32, 4, encodeIpAddress},
      {"/nic/mask", 36, 4, encodeIpAddress},
      {"/nic/gateway", 40, 4, encodeIpAddress},
      {"/nic/hostName", 48, 228, encodeText}}},
    {93, {{"/loginThreshold", 22, 2, encodeNumber}}},
    {103, {{"/enabled", 20, 4, encodeFlag<0x01>}}},
    {110,
     {{"/licence", 8, 4, encodePresence},
      {"/licence/kinds", 24, 4, encodeNumber},
      {"/licence/key", 36, 100, encodeText}}},
};

// The fields that the response to the memory command contains, by the code of the requested data: 1 for the state of
// the complete memory, 2 for a memory board, 4 for a memory module.
Responses const memoryResponses = {
    {1, {{"", 52, 4, encodeNumber}}},
    {2,
     {{"/state", 92, 4, encodeNumber},
      {"/flags/0", 96, 4, encodeNumber},
      {"/flags/1", 100, 4, encodeNumber},
      {"/flags/2", 104, 4, encodeNumber},
      {"/flags/3", 108, 4, encodeNumber}}},
    {4,
     {{"/present", 100, 4, encodeNumber},
      {"/fault", 104, 4, encodeNumber},
      {"/inUse", 108, 4, encodeNumber},
      {"/redundant", 112, 4, encodeNumber}}},
};

void writeNumber(std::span<uint8_t> response, size_t offset, size_t width, uint64_t number)
{
    machine::writeBytes(response, offset, machine::toLittleEndian(number, width));
}

// Writes fields from the server's description to the response. Skips missing fields.
void writeFields(std::span<uint8_t> response, std::vector<ResponseField> const& fields, Json const& description)
{
    for (auto const& [pointer, offset, width, encode] : fields) {
        if (Json::json_pointer const jsonPointer(pointer); description.contains(jsonPointer)) {
            auto bytes = encode(description.at(jsonPointer)).substr(0, width);
            // Keep the bits that are already set, because several flags may be stored in the same byte.
            for (size_t i = 0; i < bytes.size() && offset + i < response.size(); ++i)
                bytes[i] = static_cast<char>(bytes[i] | response[offset + i]);
            machine::writeBytes(response, offset, bytes);
        }
    }
}

std::string getBytes(std::span<uint8_t const> request, size_t offset, size_t width)
{
    if (request.size() < offset + width)
        throw machine::MachineError("the request is too short");
    auto const bytes = request.subspan(offset, width);
    return {bytes.begin(), bytes.end()};
}

void storeHostName(std::span<uint8_t const> request)
{
    Machine::current().setField("/mp/hostName", getBytes(request, hostNameOffset, hostNameWidth).c_str());
}

// Reads a register of the power controller. The response contains an error code if the register doesn't exist, or if
// the request doesn't contain the correct access word.
void respondToPowerRegisterRequest(std::span<uint8_t const> request, std::span<uint8_t> response)
{
    auto const& machine = Machine::current();
    auto const readNumber = [&](size_t offset, size_t width) {
        return static_cast<unsigned>(machine::readNumber(request, offset, width));
    };
    char name[16];
    std::snprintf(name, sizeof name, "%02X:%u:%02X", readNumber(20, 2), readNumber(22, 1), readNumber(25, 1));
    auto const value = machine.getField(machine::appendToPointer("/mp/powerRegisters", name));
    if (value.is_null() || getBytes(request, 12, 8) != machine::toBytes(machine.getField("/mp/accessWord"))) {
        writeNumber(response, 8, 4, 1);
        return;
    }
    writeNumber(response, 25, 2, machine::toNumber(value));
    writeNumber(response, 27, 1, -(response[25] + response[26]) & 0xFF);
}

// Returns the JSON pointer of the data that a memory request reads: the state of the complete memory, a memory board,
// or a memory module of a board or processor.
std::string getMemoryJsonPointer(std::span<uint8_t const> request)
{
    auto const readUint32 = [&](size_t offset) { return machine::readNumber(request, offset, 4); };
    switch (readUint32(28)) {
    case 1: return "/memory/status";
    case 2: return "/memory/boards/" + std::to_string(readUint32(80));
    default: {
        auto const boardOrProcessor = readUint32(72) == 0xFFFFFFFF ? readUint32(80) : readUint32(72);
        return "/memory/modules/" + std::to_string(boardOrProcessor) + '/' + std::to_string(readUint32(88));
    }
    }
}

// Reads the state of the memory or of a part of it. The response contains three numbers that mark it as valid. If the
// server's description lacks the requested data, these numbers stay 0.
void respondToMemoryRequest(std::span<uint8_t const> request, std::span<uint8_t> response)
{
    auto const description = Machine::current().getField(getMemoryJsonPointer(request));
    if (description.is_null())
        return;
    for (auto const validityOffset : {16, 24, 48})
        writeNumber(response, validityOffset, 4, 1);
    writeFields(response, memoryResponses.at(machine::readNumber(request, 28, 4)), description);
}

void processCommand(unsigned short command, std::span<uint8_t const> request, std::span<uint8_t> response)
{
    switch (command) {
    case 5: return storeHostName(request);
    case 114: return respondToPowerRegisterRequest(request, response);
    case 0x110: return respondToMemoryRequest(request, response);
    default: return writeFields(response, responses.at(command), Machine::current().getField("/mp"));
    }
}

} // namespace

SMIFMRI::SMIFMRI(Logger&) {}

bool SMIFMRI::openMP()
{
    return machine::simulateOperation("openMP", "", [] { return Machine::current().getField("/mp").is_null(); }) == 0;
}

bool SMIFMRI::getResponse(unsigned short command, void* request, unsigned int requestLength, void* response,
                          unsigned int responseLength)
{
    auto const name = std::to_string(command);
    auto const work = [&] {
        std::span const bytes(static_cast<uint8_t*>(response), responseLength);
        std::ranges::fill(bytes, 0);
        processCommand(command, {static_cast<uint8_t const*>(request), requestLength}, bytes);
        // To simulate damaged responses, the server's description can replace single bytes.
        auto const replacedBytes = Machine::current().getField("/mp/disturbed/" + name);
        for (auto const& [offset, byte] : replacedBytes.items())
            writeNumber(bytes, std::stoul(offset), 1, machine::toNumber(byte));
        return 0;
    };
    return machine::simulateOperation("getResponse", name, work) == 0;
}

void SMIFMRI::closeMP() {}
