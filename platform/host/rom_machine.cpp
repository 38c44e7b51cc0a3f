// The ROM of the simulated server. Its services return the data in the section "memory" of the server's description.
#include "host.h"

#include <SimulatedOperation.h>

#include <algorithm>

using machine::getNumber;
using machine::Json;
using machine::Machine;

namespace host {

namespace {

Json getMemoryField(std::string const& pointer)
{
    return Machine::current().getField("/memory/" + pointer);
}

uint32_t getLowByte(uint32_t number)
{
    return number & 0xFF;
}

uint32_t getSecondByte(uint32_t number)
{
    return number >> 8 & 0xFF;
}

// Returns the fields of the memory module that a request refers to. The low byte of ebx contains the number of the
// board or processor to which the module belongs. The second byte contains the number of the module's socket.
Json findModule(RomRegisters const& request)
{
    return getMemoryField("modules/" + std::to_string(getLowByte(request.ebx)) + '/' +
                          std::to_string(getSecondByte(request.ebx)));
}

// The following functions are services of the ROM. They read their arguments from the registers and write their results
// to the registers. They return false on failure, for example if the server's description lacks the requested data.

bool readNumericField(char const* fieldName, RomRegisters& registers)
{
    auto const number = getMemoryField(fieldName);
    if (!number.is_null())
        registers.eax = static_cast<uint32_t>(machine::toNumber(number));
    return !number.is_null();
}

bool readBoardState(RomRegisters& registers)
{
    auto const board = getMemoryField("boards/" + std::to_string(getLowByte(registers.ebx)));
    registers.eax = static_cast<uint32_t>(getNumber(board, "state"));
    registers.ebx = 0;
    auto const flags = board.is_null() ? Json::array() : board.value("flags", Json::array());
    for (size_t i = 0; i < flags.size(); ++i)
        registers.ebx |= static_cast<uint32_t>(machine::toNumber(flags[i]) << i);
    return !board.is_null();
}

bool readModuleState(RomRegisters& registers)
{
    auto const fields = findModule(registers);
    auto const fault = getNumber(fields, "fault");
    registers.eax = static_cast<uint32_t>(getNumber(fields, "present") | (fault == 1) << 1 | (fault == 2) << 2 |
                                          getNumber(fields, "inUse") << 3 | getNumber(fields, "redundant") << 4);
    return !fields.is_null();
}

// Reads one byte of the SPD data, in which a memory module describes itself. The upper half of ebx is the offset of the
// byte.
bool readModuleByte(RomRegisters& registers)
{
    auto const fields = findModule(registers);
    if (!fields.contains("spd"))
        return false;
    auto const bytes = machine::toBytes(fields["spd"]);
    size_t const offset = registers.ebx >> 16;
    registers.eax = 0;
    registers.ebx = offset < bytes.size() ? static_cast<uint8_t>(bytes[offset]) : 0;
    return true;
}

// Reads the first four mirror groups. The memory boards of a mirror group contain the same data. Each byte of eax
// stands for a group, and has one bit for each board. If there are no groups, the lowest byte is 0xFF.
bool readFirstMirrorGroups(RomRegisters& registers)
{
    auto const groups = getMemoryField("groups");
    registers.eax = groups.empty() ? 0xFF : 0;
    for (size_t i = 0; i < std::min<size_t>(groups.size(), 4); ++i)
        registers.eax |= static_cast<uint32_t>(machine::toNumber(groups[i]) << 8 * i);
    return true;
}

// Reads the mirror group whose number is in the low byte of ebx. Sets one bit of eax for each memory board in the
// group, or all bits if there is no such group. The second byte of ebx becomes the total number of mirror groups.
bool readMirrorGroup(RomRegisters& registers)
{
    auto const groups = getMemoryField("groups");
    auto const number = getLowByte(registers.ebx);
    bool const exists = number > 0 && number <= groups.size();
    registers.eax = exists ? static_cast<uint32_t>(machine::toNumber(groups[number - 1])) : 0xFFFFFFFF;
    registers.ebx = number | static_cast<uint32_t>(groups.size()) << 8;
    return true;
}

// Reads the oldest memory event and removes it from the list. If there is no event, eax, ebx and ecx are 0.
bool takeEvent(RomRegisters& registers)
{
    auto const events = getMemoryField("events");
    registers.eax = registers.ebx = registers.ecx = 0;
    if (events.empty())
        return true;
    // Returns a register that contains one field of the event in each byte. The first field is in the lowest byte.
    auto const makeRegister = [&](std::initializer_list<char const*> fieldNames) {
        uint32_t bytes = 0;
        for (auto shift = 0; auto const* name : fieldNames)
            bytes |= static_cast<uint32_t>(getNumber(events[0], name)) << std::exchange(shift, shift + 8);
        return bytes;
    };
    registers.eax = makeRegister({"code", "", "subCode"}); // the second byte is unused
    registers.ebx = makeRegister({"dimm", "board", "wholeBoard"});
    registers.ecx = makeRegister({"offset", "operation", "operand", "secondOperand"});
    Machine::current().setField("/memory/events/0", nullptr);
    return true;
}

bool executeService(RomRegisters& registers)
{
    switch (registers.eax) {
    case 0x0201: return readNumericField("mode", registers);
    case 0x0203: return readNumericField("status", registers);
    case 0x0204: return readBoardState(registers);
    case 0x0206: return readModuleByte(registers);
    case 0x0209: return readNumericField("capabilities", registers);
    case 0x0214: return readFirstMirrorGroups(registers);
    case 0x0215: return readNumericField("configuredMode", registers);
    case 0x0216: return readModuleState(registers);
    case 0x0218: return readMirrorGroup(registers);
    case 0x0A01: return takeEvent(registers);
    default: return false;
    }
}

} // namespace

int callRom(int device, RomRegisters& registers)
{
    char serviceNumber[8];
    std::snprintf(serviceNumber, sizeof serviceNumber, "%04X", registers.eax);
    return machine::simulateOperation("callRom", serviceNumber, [&] {
        registers.flags = !executeService(registers);
        return device < 0 ? -1 : 0;
    });
}

} // namespace host
