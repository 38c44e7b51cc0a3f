/*
 * Implements the ROM interface without the device file, using two sources. The mode functions read
 * one byte of a BMC variable through readModeByte() and compare it with the bit masks below. The
 * other functions build a request in callRom(), send it over the management processor's channel
 * and decode numbers at fixed offsets of the response. Both helpers report failure as
 * std::nullopt, which the public functions pass on, so a caller can tell a failed read from the
 * mode `none`.
 */
#include "RomViaManagementProcessor.h"

#include "LittleEndian.h"
#include "MpChannel.h"
#include "ZMVEVFilters.h"

#include <array>

namespace {

using Record = ZMV::MpChannel::Record;

// The bits that stand for a memory mode in the bytes that readModeByte() returns. Some modes have two bits.
struct ModeBits {
    uint8_t mask;
    MemoryMode mode;
};
constexpr ModeBits advancedEcc = {0x01, MemoryMode::advancedEcc};
constexpr ModeBits onlineSpare = {0x06, MemoryMode::onlineSpare};
constexpr ModeBits mirrored = {0x18, MemoryMode::mirrored};
constexpr ModeBits mode6 = {0x20, MemoryMode::mode6};
constexpr ModeBits lockstep = {0x40, MemoryMode::lockstep};

// Returns the first mode in the list that has a bit set in `bits`.
MemoryMode findFirstMode(uint8_t bits, std::initializer_list<ModeBits> modes)
{
    // The list order is a priority: if bits of several modes are set, the earlier mode wins and
    // the others are ignored.
    for (auto const& [mask, mode] : modes) {
        if (bits & mask)
            return mode;
    }
    return MemoryMode::none;
}

// A 32-bit number in a request.
struct Uint32Field {
    size_t offset;
    uint32_t value;
};
// Stands in fields for which the caller has no number, such as the processor of a module on a
// board. It must be written explicitly, because an omitted field is 0, which is also a valid
// number to ask for.
constexpr uint32_t any = 0xFFFFFFFF;

uint32_t readUint32(Record const& record, size_t offset)
{
    return readLittleEndian<uint32_t>(record, offset);
}

// Writes the lowest byte first, as readUint32() expects it: 0x00000104 becomes 04 01 00 00. The
// offset plus 4 must not exceed the size of the record.
void writeUint32(Record& record, Uint32Field const& field)
{
    for (int i = 0; i < 4; ++i)
        record[field.offset + i] = static_cast<uint8_t>(field.value >> 8 * i);
}

// Calls a memory function of the server's ROM. `code` identifies the function, and `parameters` contains its
// parameters. Missing parameters are 0. Returns the response, or std::nullopt on failure.
std::optional<Record> callRom(Logger const& logger, uint32_t code, size_t requestSize,
                              std::initializer_list<Uint32Field> parameters)
{
    constexpr uint32_t signature = 0x2469564D;
    // The size must cover the highest offset that is written. The fixed fields end at byte 40, and
    // the parameters of readModule(), the highest ones, at byte 92.
    Record request(requestSize);
    using Field = Uint32Field;
    for (auto const& field : {Field{8, signature}, Field{16, 1}, Field{24, 1}, Field{28, code}, Field{36, 1}})
        writeUint32(request, field);
    // Parameters are written after the fixed fields, so one with the same offset would replace a
    // fixed value.
    for (auto const& parameter : parameters)
        writeUint32(request, parameter);
    auto const response = ZMV::MpChannel(logger).send({0x110, requestSize + 4}, std::move(request));
    // The first test protects the others, which dereference the response. A zero at 16, 24 or 48
    // makes the whole response count as failed, so callers don't check these fields again.
    bool const isValid =
        response && readUint32(*response, 16) && readUint32(*response, 24) && readUint32(*response, 48);
    return isValid ? response : std::nullopt;
}

// Reads one byte of the BMC variable that contains the memory modes. Returns std::nullopt on failure.
std::optional<uint8_t> readModeByte(size_t offset)
{
    // The whole variable is fetched for a single byte, so capabilities, configured mode and
    // current mode come from separate reads and may differ in age.
    std::array<uint8_t, 256> variable = {};
    return ZMV::ZMVEVFilters::get_iVMT_EV(variable.data()) == 0 ? std::optional(variable[offset]) : std::nullopt;
}

} // namespace

std::optional<MemoryModel::Capabilities> RomViaManagementProcessor::readCapabilities()
{
    auto const bits = readModeByte(4);
    if (!bits)
        return std::nullopt;
    // Unlike the two mode functions, this tests each mask separately, so several capabilities can
    // be true: 0x42 gives online spare and lockstep.
    return MemoryModel::Capabilities{.onlineSpare = (*bits & onlineSpare.mask) != 0,
                                     .mirrored = (*bits & mirrored.mask) != 0,
                                     .lockstep = (*bits & lockstep.mask) != 0};
}

std::optional<MemoryMode> RomViaManagementProcessor::readConfiguredMode()
{
    auto const bits = readModeByte(6);
    // Advanced ECC comes last, so it is reported only if no bit of the other three modes is set.
    // For example, 0x11 gives mirrored.
    return bits ? std::optional(findFirstMode(*bits, {lockstep, mirrored, onlineSpare, advancedEcc})) : std::nullopt;
}

std::optional<MemoryMode> RomViaManagementProcessor::readCurrentMode()
{
    auto const bits = readModeByte(2);
    // This order differs from the one for the configured mode: with 0x41, advanced ECC wins here,
    // but lockstep wins there.
    return bits ? std::optional(findFirstMode(*bits, {mode6, mirrored, onlineSpare, advancedEcc, lockstep}))
                : std::nullopt;
}

std::optional<uint32_t> RomViaManagementProcessor::readRedundancyStatus()
{
    auto const response = callRom(_logger, 1, 52, {});
    return response ? std::optional(readUint32(*response, 52)) : std::nullopt;
}

std::optional<MemoryModel::BoardState> RomViaManagementProcessor::readBoardState(uint8_t number)
{
    auto const response = callRom(_logger, 2, 112, {{48, any}, {56, any}, {64, any}, {80, number}});
    if (!response)
        return std::nullopt;
    auto const state = readUint32(*response, 92);
    auto const isFlagSet = [&](size_t offset) { return (*response)[offset] != 0; };
    // These state numbers differ from those in RomDevice::readBoardState(), where 5 counts as in
    // use and 3 doesn't, so the two conditions can't be shared.
    return MemoryModel::BoardState{.inUse = state == 0 || state == 3 || state == 4,
                                   .locked = state == 2 || isFlagSet(100),
                                   .removable = !isFlagSet(104) && !isFlagSet(108)};
}

std::optional<MemoryModel::Module> RomViaManagementProcessor::readModule(MemoryModel::Layout layout, uint8_t unit,
                                                                         uint8_t socket)
{
    bool const isOnBoard = layout == MemoryModel::Layout::boards;
    // Unit 2 on a board sends `any` as processor and 2 as board; in other layouts, it sends
    // processor 2 and board 0. The typed zero keeps the conditional expression unsigned, since
    // braces forbid narrowing from int.
    auto const response = callRom(_logger, 4, 124,
                                  {{48, any},
                                   {56, any},
                                   {64, any},
                                   {72, isOnBoard ? any : unit},         // processor
                                   {80, isOnBoard ? unit : uint32_t{0}}, // board
                                   {88, socket}});
    if (!response)
        return std::nullopt;
    // The fault is a number and not a set of bits, so 3 would mean neither degraded nor failed.
    auto const fault = readUint32(*response, 104);
    return MemoryModel::Module{.present = readUint32(*response, 100) != 0,
                               .degraded = fault == 1,
                               .failed = fault == 2,
                               .inUse = readUint32(*response, 108) != 0,
                               .redundant = readUint32(*response, 112) != 0};
}
