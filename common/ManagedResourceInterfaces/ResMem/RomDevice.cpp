/*
 * Calls numbered ROM services through a device file and translates the returned registers into the
 * types of the memory model. Every service goes through callRom(), which opens the device if
 * necessary and turns each kind of failure into std::nullopt, so the callers only decode eax, ebx
 * and ecx. Numbers of units, sockets and offsets are packed into ebx, one byte each. The file
 * descriptor is the only state that is kept between calls.
 */
#include "RomDevice.h"

#include <fcntl.h>
#include <unistd.h>

namespace {

bool getBit(uint32_t word, int number)
{
    return word >> number & 1;
}

// Byte 0 is the lowest one: for the word 0x00010203, byte 1 is 0x02.
uint8_t getByte(uint32_t word, int number)
{
    return static_cast<uint8_t>(word >> 8 * number);
}

// Several numbers share a mode, and 0 is one of them, so an eax of 0 means online spare and not
// `none`. Unlisted numbers give `none`, which callers can tell from a failed call, because that
// gives std::nullopt.
MemoryMode decodeMode(uint32_t number)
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

// A negative descriptor means that the device was never opened. RomServices forbids copying, so
// two objects can't close the same descriptor.
RomDevice::~RomDevice()
{
    if (_device >= 0)
        close(_device);
}

bool RomDevice::connect()
{
    // If the device can't be opened, each call tries again, because the driver may be loaded later.
    if (_device < 0)
        _device = ::open(host::resolvePath("/dev/vrtvmt").c_str(), O_RDWR | O_CLOEXEC);
    return _device >= 0;
}

std::optional<host::RomRegisters> RomDevice::callRom(uint32_t service, uint32_t ebx)
{
    host::RomRegisters registers = {.eax = service, .ebx = ebx};
    // The order matters: _device is valid only after connect() has succeeded, and the flags are
    // those of the ROM only after the call. A set bit 0 in them counts as failure even if the call
    // itself went through.
    if (!connect() || host::callRom(_device, registers) < 0 || registers.flags & 1)
        return std::nullopt;
    return registers;
}

std::optional<MemoryModel::Capabilities> RomDevice::readCapabilities()
{
    auto const response = callRom(0x0209);
    if (!response)
        return std::nullopt;
    auto const bits = response->eax;
    // Any one of three bits is enough for mirroring. For example, 0x81 means online spare and
    // lockstep without mirroring.
    return MemoryModel::Capabilities{.onlineSpare = getBit(bits, 0),
                                     .mirrored = getBit(bits, 1) || getBit(bits, 4) || getBit(bits, 6),
                                     .lockstep = getBit(bits, 7)};
}

std::optional<MemoryMode> RomDevice::readConfiguredMode()
{
    auto const response = callRom(0x0215);
    return response ? std::optional(decodeMode(response->eax)) : std::nullopt;
}

std::optional<MemoryMode> RomDevice::readCurrentMode()
{
    auto const response = callRom(0x0201);
    return response ? std::optional(decodeMode(response->eax)) : std::nullopt;
}

std::optional<uint32_t> RomDevice::readRedundancyStatus()
{
    auto const response = callRom(0x0203);
    return response ? std::optional(response->eax) : std::nullopt;
}

std::optional<MemoryModel::BoardState> RomDevice::readBoardState(uint8_t number)
{
    auto const response = callRom(0x0204, number);
    if (!response)
        return std::nullopt;
    auto const state = response->eax;
    // The state comes from eax and the flags from ebx, so a board can be both in use and locked:
    // eax 4 with ebx 2 gives this.
    return MemoryModel::BoardState{.inUse = state == 0 || state == 4 || state == 5,
                                   .locked = state == 2 || getBit(response->ebx, 1),
                                   .removable = !getBit(response->ebx, 2) && !getBit(response->ebx, 3)};
}

std::optional<MemoryModel::Module> RomDevice::readModule(MemoryModel::Layout, uint8_t unit, uint8_t socket)
{
    // Unit 2 and socket 5 give 0x0502. The layout isn't needed, because the same byte holds the
    // number of a board or a processor.
    auto const response = callRom(0x0216, unit | socket << 8);
    if (!response)
        return std::nullopt;
    auto const flags = response->eax;
    return MemoryModel::Module{.present = getBit(flags, 0),
                               .degraded = getBit(flags, 1),
                               .failed = getBit(flags, 2),
                               .inUse = getBit(flags, 3),
                               .redundant = getBit(flags, 4)};
}

bool RomDevice::mayHaveMirroredBoards()
{
    if (auto const groups = callRom(0x0214))
        return getByte(groups->eax, 0) != 0xFF;
    // Newer ROMs support the service 0x0218 instead. Each call of this service describes one group of boards, and also
    // returns the highest group number.
    int last = 1;
    // The limit grows while the loop runs. If group 1 answers with ebx 0x0302, the answer
    // describes group 2 and the highest number is 3, so groups 2 and 3 are tried as well. The
    // limit comes from one byte, so the loop ends after 255 calls at the latest.
    for (int group = 1; group <= last; ++group) {
        auto const response = callRom(0x0218, group);
        if (!response)
            return true;
        if (getByte(response->ebx, 0) == group)
            return response->eax != 0xFFFFFFFF;
        last = std::max<int>(last, getByte(response->ebx, 1));
    }
    return true;
}

std::optional<RomDevice::Event> RomDevice::takeEvent()
{
    auto const response = callRom(0x0A01);
    if (!response)
        return std::nullopt;
    // The lower half of eax is the code and the upper half the subcode: 0x00020005 gives code 5
    // and subcode 2. An answer without an event is still returned, with code 0, so that ResMemory
    // can tell it from a failure.
    return Event{.code = static_cast<uint16_t>(response->eax),
                 .subCode = static_cast<uint16_t>(response->eax >> 16),
                 .module = getByte(response->ebx, 0),
                 .board = getByte(response->ebx, 1),
                 .concernsBoard = getBit(response->ebx, 16),
                 .offset = getByte(response->ecx, 0),
                 .operation = getByte(response->ecx, 1),
                 .operand = getByte(response->ecx, 2),
                 .secondOperand = getByte(response->ecx, 3)};
}

std::optional<uint8_t> RomDevice::readSpdByte(uint8_t unit, uint8_t socket, uint8_t offset)
{
    auto const response = callRom(0x0206, unit | socket << 8 | offset << 16);
    // Here eax is a status, and a value other than 0 means that ebx holds no usable byte.
    return response && response->eax == 0 ? std::optional(getByte(response->ebx, 0)) : std::nullopt;
}
