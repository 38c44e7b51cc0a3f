// The ROM of the simulated server. It answers for its memory, and for what is described only.
#include "host.h"

#include <SimulatedOperation.h>

#include <algorithm>

using machine::getNumber;
using machine::Json;
using machine::Machine;

namespace host {

namespace {

Json field(std::string const& place)
{
    return Machine::current().getField("/memory/" + place);
}

uint32_t lowByte(uint32_t number)
{
    return number & 0xFF;
}

uint32_t secondByte(uint32_t number)
{
    return number >> 8 & 0xFF;
}

// The module that a request names: a board or processor, and the module's number there.
Json module(RomRegisters const& request)
{
    return field("modules/" + std::to_string(lowByte(request.ebx)) + '/' + std::to_string(secondByte(request.ebx)));
}

bool tell(char const* name, RomRegisters& registers)
{
    auto const number = field(name);
    if (!number.is_null())
        registers.eax = static_cast<uint32_t>(machine::toNumber(number));
    return !number.is_null();
}

bool tellBoard(RomRegisters& registers)
{
    auto const board = field("boards/" + std::to_string(lowByte(registers.ebx)));
    registers.eax = static_cast<uint32_t>(getNumber(board, "state"));
    registers.ebx = 0;
    auto const flags = board.is_null() ? Json::array() : board.value("flags", Json::array());
    for (size_t i = 0; i < flags.size(); ++i)
        registers.ebx |= static_cast<uint32_t>(machine::toNumber(flags[i]) << i);
    return !board.is_null();
}

bool tellModule(RomRegisters& registers)
{
    auto const fields = module(registers);
    auto const fault = getNumber(fields, "fault");
    registers.eax = static_cast<uint32_t>(getNumber(fields, "present") | (fault == 1) << 1 | (fault == 2) << 2 |
                                          getNumber(fields, "inUse") << 3 | getNumber(fields, "redundant") << 4);
    return !fields.is_null();
}

bool readModuleByte(RomRegisters& registers)
{
    auto const fields = module(registers);
    if (!fields.contains("spd"))
        return false;
    auto const bytes = machine::toBytes(fields["spd"]);
    size_t const offset = registers.ebx >> 16;
    registers.eax = 0;
    registers.ebx = offset < bytes.size() ? static_cast<uint8_t>(bytes[offset]) : 0;
    return true;
}

// The boards that mirror each other, as masks of one byte each; the first one tells whether there are any.
bool tellGroups(RomRegisters& registers)
{
    auto const groups = field("groups");
    registers.eax = groups.empty() ? 0xFF : 0;
    for (size_t i = 0; i < std::min<size_t>(groups.size(), 4); ++i)
        registers.eax |= static_cast<uint32_t>(machine::toNumber(groups[i]) << 8 * i);
    return true;
}

bool tellGroup(RomRegisters& registers)
{
    auto const groups = field("groups");
    auto const number = lowByte(registers.ebx);
    bool const exists = number > 0 && number <= groups.size();
    registers.eax = exists ? static_cast<uint32_t>(machine::toNumber(groups[number - 1])) : 0xFFFFFFFF;
    registers.ebx = number | static_cast<uint32_t>(groups.size()) << 8;
    return true;
}

// The oldest event that nobody has taken yet.
bool takeEvent(RomRegisters& registers)
{
    auto const events = field("events");
    registers.eax = registers.ebx = registers.ecx = 0;
    if (events.empty())
        return true;
    auto const place = [&](std::initializer_list<char const*> names) {
        uint32_t bytes = 0;
        for (auto shift = 0; auto const* name : names)
            bytes |= static_cast<uint32_t>(getNumber(events[0], name)) << std::exchange(shift, shift + 8);
        return bytes;
    };
    registers.eax = place({"code", "", "subCode"});
    registers.ebx = place({"dimm", "board", "wholeBoard"});
    registers.ecx = place({"offset", "operation", "operand", "secondOperand"});
    Machine::current().setField("/memory/events/0", nullptr);
    return true;
}

bool answer(RomRegisters& registers)
{
    switch (registers.eax) {
    case 0x0201: return tell("mode", registers);
    case 0x0203: return tell("status", registers);
    case 0x0204: return tellBoard(registers);
    case 0x0206: return readModuleByte(registers);
    case 0x0209: return tell("capabilities", registers);
    case 0x0214: return tellGroups(registers);
    case 0x0215: return tell("configuredMode", registers);
    case 0x0216: return tellModule(registers);
    case 0x0218: return tellGroup(registers);
    case 0x0A01: return takeEvent(registers);
    default: return false;
    }
}

} // namespace

int callRom(int device, RomRegisters& registers)
{
    char service[8];
    std::snprintf(service, sizeof service, "%04X", registers.eax);
    return machine::simulateOperation("callRom", service, [&] {
        registers.flags = !answer(registers);
        return device < 0 ? -1 : 0;
    });
}

} // namespace host
