/*
 * Answers questions about the server's memory over two paths. Modes and capabilities come from
 * single bytes of a BMC variable, which modeByte() fetches and the masks below translate.
 * Redundancy, boards and modules come from ask(), which sends a request record through the
 * management processor and returns the answer, from which the caller picks words at fixed offsets.
 * The class keeps no answers between calls, and a failure on either path reaches the caller as
 * std::nullopt.
 */
#include "RomBehindProcessor.h"

#include "LittleEndian.h"
#include "MpChannel.h"
#include "ZMVEVFilters.h"

#include <array>

namespace {

using Record = ZMV::MpChannel::Record;

// One set bit of a mask is enough: the byte 0x02 matches onlineSpare, whose mask is 0x06.
struct ModeBits {
    uint8_t mask;
    MemoryMode mode;
};
constexpr ModeBits advancedEcc = {0x01, MemoryMode::advancedEcc};
constexpr ModeBits onlineSpare = {0x06, MemoryMode::onlineSpare};
constexpr ModeBits mirrored = {0x18, MemoryMode::mirrored};
constexpr ModeBits mode6 = {0x20, MemoryMode::mode6};
constexpr ModeBits lockstep = {0x40, MemoryMode::lockstep};

// The first of the modes for which a bit is set.
MemoryMode firstMode(uint8_t bits, std::initializer_list<ModeBits> modes)
{
    for (auto const& [mask, mode] : modes) {
        if (bits & mask)
            return mode;
    }
    return MemoryMode::none;
}

struct Word {
    size_t offset;
    uint32_t value;
};
constexpr uint32_t any = 0xFFFFFFFF;

uint32_t word(Record const& record, size_t offset)
{
    return readLittleEndian<uint32_t>(record, offset);
}

// Stores the lowest byte first, whatever the byte order of the machine: 0x00000104 becomes 04 01
// 00 00. The caller must choose an offset whose four bytes lie within the record, as nothing is
// checked here.
void put(Record& record, Word const& word)
{
    for (int i = 0; i < 4; ++i)
        record[word.offset + i] = static_cast<uint8_t>(word.value >> 8 * i);
}

// The answer to a request with these words, the others being 0.
std::optional<Record> ask(Logger const& logger, uint32_t code, size_t requestSize, std::initializer_list<Word> words)
{
    constexpr uint32_t signature = 0x2469564D;
    Record request(requestSize);
    for (auto const& each : {Word{8, signature}, Word{16, 1}, Word{24, 1}, Word{28, code}, Word{36, 1}})
        put(request, each);
    for (auto const& each : words)
        put(request, each);
    auto const response = ZMV::MpChannel(logger).send({0x110, requestSize + 4}, std::move(request));
    // A zero in one of these three words counts as failure, just like a missing answer, so callers
    // only need to test the optional.
    bool const isValid = response && word(*response, 16) && word(*response, 24) && word(*response, 48);
    return isValid ? response : std::nullopt;
}

// A byte of the variable in which the modes stand.
std::optional<uint8_t> modeByte(size_t offset)
{
    std::array<uint8_t, 256> variable = {};
    return ZMV::ZMVEVFilters::get_iVMT_EV(variable.data()) == 0 ? std::optional(variable[offset]) : std::nullopt;
}

} // namespace

std::optional<MemoryModel::Capabilities> RomBehindProcessor::capabilities()
{
    auto const bits = modeByte(4);
    if (!bits)
        return std::nullopt;
    return MemoryModel::Capabilities{.onlineSpare = (*bits & onlineSpare.mask) != 0,
                                     .mirrored = (*bits & mirrored.mask) != 0,
                                     .lockstep = (*bits & lockstep.mask) != 0};
}

std::optional<MemoryMode> RomBehindProcessor::configuredMode()
{
    auto const bits = modeByte(6);
    // The order is a priority. The byte 0x41 gives lockstep here, but advancedEcc in
    // currentMode(), where lockstep comes last.
    return bits ? std::optional(firstMode(*bits, {lockstep, mirrored, onlineSpare, advancedEcc})) : std::nullopt;
}

std::optional<MemoryMode> RomBehindProcessor::currentMode()
{
    auto const bits = modeByte(2);
    return bits ? std::optional(firstMode(*bits, {mode6, mirrored, onlineSpare, advancedEcc, lockstep})) : std::nullopt;
}

std::optional<uint32_t> RomBehindProcessor::redundancy()
{
    auto const answer = ask(_logger, 1, 52, {});
    return answer ? std::optional(word(*answer, 52)) : std::nullopt;
}

std::optional<MemoryModel::BoardState> RomBehindProcessor::board(uint8_t number)
{
    auto const answer = ask(_logger, 2, 112, {{48, any}, {56, any}, {64, any}, {80, number}});
    if (!answer)
        return std::nullopt;
    auto const state = word(*answer, 92);
    auto const flag = [&](size_t offset) { return (*answer)[offset] != 0; };
    return MemoryModel::BoardState{.atWork = state == 0 || state == 3 || state == 4,
                                   .locked = state == 2 || flag(100),
                                   .removable = !flag(104) && !flag(108)};
}

std::optional<MemoryModel::Module> RomBehindProcessor::module(MemoryModel::Layout layout, uint8_t unit, uint8_t number)
{
    bool const onBoard = layout == MemoryModel::Layout::boards;
    // The layout decides which field carries the unit. Unit 2 on a board puts `any` at 72 and 2 at
    // 80; otherwise 2 stands at 72 and 0 at 80.
    auto const answer = ask(_logger, 4, 124,
                            {{48, any},
                             {56, any},
                             {64, any},
                             {72, onBoard ? any : unit},
                             {80, onBoard ? unit : uint32_t{0}},
                             {88, number}});
    if (!answer)
        return std::nullopt;
    // One number holds the fault, so a module is degraded or failed but not both, and values other
    // than 1 and 2 mean neither.
    auto const fault = word(*answer, 104);
    return MemoryModel::Module{.present = word(*answer, 100) != 0,
                               .degraded = fault == 1,
                               .failed = fault == 2,
                               .inUse = word(*answer, 108) != 0,
                               .redundant = word(*answer, 112) != 0};
}
