#include "RomDevice.h"

#include <fcntl.h>
#include <unistd.h>

namespace {

bool bitOf(uint32_t word, int number)
{
    return word >> number & 1;
}

uint8_t byteOf(uint32_t word, int number)
{
    return static_cast<uint8_t>(word >> 8 * number);
}

MemoryMode modeOf(uint32_t number)
{
    switch (number) {
    case 0x00:
    case 0x02:
    case 0x05:
    case 0x08:
    case 0x88: return MemoryMode::onlineSpare;
    case 0x07:
    case 0x87: return MemoryMode::mirrored;
    case 0x01: return MemoryMode::advancedEcc;
    case 0x06: return MemoryMode::mode6;
    case 0x09: return MemoryMode::lockstep;
    default: return MemoryMode::none;
    }
}

} // namespace

RomDevice::~RomDevice()
{
    if (_device >= 0)
        close(_device);
}

// At the first call, and again after a failure: the driver may be loaded by then.
bool RomDevice::isThere()
{
    if (_device < 0)
        _device = ::open(host::resolvePath("/dev/vrtvmt").c_str(), O_RDWR | O_CLOEXEC);
    return _device >= 0;
}

std::optional<host::RomRegisters> RomDevice::call(uint32_t service, uint32_t ebx)
{
    host::RomRegisters registers = {.eax = service, .ebx = ebx};
    if (!isThere() || host::callRom(_device, registers) < 0 || registers.flags & 1)
        return std::nullopt;
    return registers;
}

std::optional<MemoryModel::Capabilities> RomDevice::capabilities()
{
    auto const answer = call(0x0209);
    if (!answer)
        return std::nullopt;
    auto const bits = answer->eax;
    return MemoryModel::Capabilities{.onlineSpare = bitOf(bits, 0),
                                     .mirrored = bitOf(bits, 1) || bitOf(bits, 4) || bitOf(bits, 6),
                                     .lockstep = bitOf(bits, 7)};
}

std::optional<MemoryMode> RomDevice::configuredMode()
{
    auto const answer = call(0x0215);
    return answer ? std::optional(modeOf(answer->eax)) : std::nullopt;
}

std::optional<MemoryMode> RomDevice::currentMode()
{
    auto const answer = call(0x0201);
    return answer ? std::optional(modeOf(answer->eax)) : std::nullopt;
}

std::optional<uint32_t> RomDevice::redundancy()
{
    auto const answer = call(0x0203);
    return answer ? std::optional(answer->eax) : std::nullopt;
}

std::optional<MemoryModel::BoardState> RomDevice::board(uint8_t number)
{
    auto const answer = call(0x0204, number);
    if (!answer)
        return std::nullopt;
    auto const state = answer->eax;
    return MemoryModel::BoardState{.atWork = state == 0 || state == 4 || state == 5,
                                   .locked = state == 2 || bitOf(answer->ebx, 1),
                                   .removable = !bitOf(answer->ebx, 2) && !bitOf(answer->ebx, 3)};
}

std::optional<MemoryModel::Module> RomDevice::module(MemoryModel::Layout, uint8_t unit, uint8_t number)
{
    auto const answer = call(0x0216, unit | number << 8);
    if (!answer)
        return std::nullopt;
    auto const flags = answer->eax;
    return MemoryModel::Module{.present = bitOf(flags, 0),
                               .degraded = bitOf(flags, 1),
                               .failed = bitOf(flags, 2),
                               .inUse = bitOf(flags, 3),
                               .redundant = bitOf(flags, 4)};
}

bool RomDevice::groupsBoards()
{
    if (auto const groups = call(0x0214))
        return byteOf(groups->eax, 0) != 0xFF;
    // Newer ROMs tell one group a call.
    int last = 1;
    for (int group = 1; group <= last; ++group) {
        auto const answer = call(0x0218, group);
        if (!answer)
            return true;
        if (byteOf(answer->ebx, 0) == group)
            return answer->eax != 0xFFFFFFFF;
        last = std::max<int>(last, byteOf(answer->ebx, 1));
    }
    return true;
}

std::optional<RomDevice::Event> RomDevice::takeEvent()
{
    auto const answer = call(0x0A01);
    if (!answer)
        return std::nullopt;
    return Event{.code = static_cast<uint16_t>(answer->eax),
                 .subCode = static_cast<uint16_t>(answer->eax >> 16),
                 .module = byteOf(answer->ebx, 0),
                 .board = byteOf(answer->ebx, 1),
                 .isOfBoard = bitOf(answer->ebx, 16),
                 .offset = byteOf(answer->ecx, 0),
                 .operation = byteOf(answer->ecx, 1),
                 .operand = byteOf(answer->ecx, 2),
                 .secondOperand = byteOf(answer->ecx, 3)};
}

std::optional<uint8_t> RomDevice::moduleByte(uint8_t unit, uint8_t number, uint8_t offset)
{
    auto const answer = call(0x0206, unit | number << 8 | offset << 16);
    return answer && answer->eax == 0 ? std::optional(byteOf(answer->ebx, 0)) : std::nullopt;
}
