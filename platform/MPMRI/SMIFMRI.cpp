#include "SMIFMRI.h"

#include <SimulatedOperation.h>

#include <algorithm>
#include <map>

using machine::Json;
using machine::Machine;

namespace {

std::string asNumber(Json const& fact)
{
    return machine::toLittleEndian(machine::toNumber(fact), 8);
}

template <unsigned mask>
std::string asFlag(Json const& fact)
{
    return machine::toLittleEndian(machine::toNumber(fact) ? mask : 0, 4);
}

std::string asText(Json const& fact)
{
    return fact.get<std::string>();
}

std::string asAddress(Json const& fact)
{
    auto const address = machine::toIpAddress(fact);
    return {address.rbegin(), address.rend()};
}

// "1.05": minor number first.
std::string asVersion(Json const& fact)
{
    auto const version = fact.get<std::string>();
    return {static_cast<char>(std::stoul(version.substr(version.find('.') + 1))),
            static_cast<char>(std::stoul(version))};
}

// Year since 1990, month, day, hour, minute and second in 6, 4, 5, 5, 6 and 6 bits.
std::string asPackedDate(Json const& fact)
{
    auto const seconds = static_cast<time_t>(machine::toSeconds(fact));
    std::tm date = {};
    gmtime_r(&seconds, &date);
    auto const years = static_cast<uint32_t>(date.tm_year - 90);
    return machine::toLittleEndian(years << 26 | (date.tm_mon + 1) << 22 | date.tm_mday << 17 | date.tm_hour << 12 |
                                       date.tm_min << 6 | date.tm_sec,
                                   4);
}

std::string isThere(Json const&)
{
    return {1};
}

// Where a fact stands in a response.
struct Field {
    char const* fact;
    size_t offset;
    size_t width;
    std::string (*encode)(Json const& fact);
};

using Responses = std::map<uint64_t, std::vector<Field>>;

constexpr size_t hostNameOffset = 12;
constexpr size_t hostNameWidth = 50;

// By command number.
Responses const responses = {
    {2,
     {{"/loginThresholdPassed", 12, 2, asFlag<0x40>},
      {"/firmware", 16, 2, asVersion},
      {"/firmwareDate", 18, 4, asPackedDate},
      {"/selfTest", 22, 4, asNumber},
      {"/hardwareVersion", 30, 4, asNumber},
      {"/uniqueId", 34, 30, asText},
      {"/selfTestMask", 64, 4, asNumber},
      {"/interfaceVersion", 68, 1, asNumber},
      {"/generation", 71, 1, asNumber}}},
    {4, {{"/hostName", hostNameOffset, hostNameWidth, asText}}},
    {50,
     {{"/nic/enabled", 16, 4, asFlag<0x01>},
      {"/nic/shared", 16, 4, asFlag<0x20>},
      {"/nic/link", 23, 1, asNumber},
      {"/nic/mac", 26, 6, machine::toBytes},
      {"/nic/address", 32, 4, asAddress},
      {"/nic/mask", 36, 4, asAddress},
      {"/nic/gateway", 40, 4, asAddress},
      {"/nic/hostName", 48, 228, asText}}},
    {93, {{"/loginThreshold", 22, 2, asNumber}}},
    {103, {{"/enabled", 20, 4, asFlag<0x01>}}},
    {110, {{"/licence", 8, 4, isThere}, {"/licence/kinds", 24, 4, asNumber}, {"/licence/key", 36, 100, asText}}},
};

// The memory command's answers, by the code in its request.
Responses const memoryResponses = {
    {1, {{"", 52, 4, asNumber}}},
    {2,
     {{"/state", 92, 4, asNumber},
      {"/flags/0", 96, 4, asNumber},
      {"/flags/1", 100, 4, asNumber},
      {"/flags/2", 104, 4, asNumber},
      {"/flags/3", 108, 4, asNumber}}},
    {4,
     {{"/present", 100, 4, asNumber},
      {"/fault", 104, 4, asNumber},
      {"/inUse", 108, 4, asNumber},
      {"/redundant", 112, 4, asNumber}}},
};

void writeNumber(std::span<uint8_t> response, size_t offset, size_t width, uint64_t number)
{
    machine::writeBytes(response, offset, machine::toLittleEndian(number, width));
}

void fill(std::span<uint8_t> response, std::vector<Field> const& fields, Json const& facts)
{
    for (auto const& [fact, offset, width, encode] : fields) {
        if (Json::json_pointer const place(fact); facts.contains(place)) {
            auto bytes = encode(facts.at(place)).substr(0, width);
            for (size_t i = 0; i < bytes.size() && offset + i < response.size(); ++i)
                bytes[i] = static_cast<char>(bytes[i] | response[offset + i]); // flags share their bytes
            machine::writeBytes(response, offset, bytes);
        }
    }
}

std::string part(std::span<uint8_t const> request, size_t offset, size_t width)
{
    if (request.size() < offset + width)
        throw machine::MachineError("the request is too short");
    auto const bytes = request.subspan(offset, width);
    return {bytes.begin(), bytes.end()};
}

void keepHostName(std::span<uint8_t const> request)
{
    Machine::current().setField("/mp/hostName", part(request, hostNameOffset, hostNameWidth).c_str());
}

// A register of a power-management device, for whoever knows the access word.
void readPowerRegister(std::span<uint8_t const> request, std::span<uint8_t> response)
{
    auto const& machine = Machine::current();
    auto const number = [&](size_t offset, size_t width) {
        return static_cast<unsigned>(machine::readNumber(request, offset, width));
    };
    char name[16];
    std::snprintf(name, sizeof name, "%02X:%u:%02X", number(20, 2), number(22, 1), number(25, 1));
    auto const value = machine.getField(machine::appendToPointer("/mp/powerRegisters", name));
    if (value.is_null() || part(request, 12, 8) != machine::toBytes(machine.getField("/mp/accessWord"))) {
        writeNumber(response, 8, 4, 1);
        return;
    }
    writeNumber(response, 25, 2, machine::toNumber(value));
    writeNumber(response, 27, 1, -(response[25] + response[26]) & 0xFF);
}

// The place of what the request asks for: the memory as a whole, a board, or a module of a board or processor.
std::string memoryPlace(std::span<uint8_t const> request)
{
    auto const word = [&](size_t offset) { return machine::readNumber(request, offset, 4); };
    switch (word(28)) {
    case 1: return "/memory/status";
    case 2: return "/memory/boards/" + std::to_string(word(80));
    default: {
        auto const unit = word(72) == 0xFFFFFFFF ? word(80) : word(72);
        return "/memory/modules/" + std::to_string(unit) + '/' + std::to_string(word(88));
    }
    }
}

// An answer about something that is not described stays marked as invalid.
void readMemory(std::span<uint8_t const> request, std::span<uint8_t> response)
{
    auto const facts = Machine::current().getField(memoryPlace(request));
    if (facts.is_null())
        return;
    for (auto const validityMark : {16, 24, 48})
        writeNumber(response, validityMark, 4, 1);
    fill(response, memoryResponses.at(machine::readNumber(request, 28, 4)), facts);
}

void respond(unsigned short command, std::span<uint8_t const> request, std::span<uint8_t> response)
{
    switch (command) {
    case 5: return keepHostName(request);
    case 114: return readPowerRegister(request, response);
    case 0x110: return readMemory(request, response);
    default: return fill(response, responses.at(command), Machine::current().getField("/mp"));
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
        respond(command, {static_cast<uint8_t const*>(request), requestLength}, bytes);
        auto const disturbed = Machine::current().getField("/mp/disturbed/" + name);
        for (auto const& [offset, byte] : disturbed.items())
            writeNumber(bytes, std::stoul(offset), 1, machine::toNumber(byte));
        return 0;
    };
    return machine::simulateOperation("getResponse", name, work) == 0;
}

void SMIFMRI::closeMP() {}
