// How the adapters come to their boards: from the ROM, or from the firmware's tables, which the BMC completes on
// servers other than x86.
#pragma once

#include "BmcInventory.h"
#include "MemoryMRA.h"
#include "MemoryModel.h"

struct MemoryBoard {
    memoryBoardData data;
    std::vector<memoryModuleData> sockets;
};
using MemoryBoards = std::vector<MemoryBoard>;

MemoryBoards boardsFromRom(MemoryModel const& model);
MemoryBoards boardsFromLocations(SmBios const& firmware);                    // of x86 servers
MemoryBoards boardsFromArrays(SmBios const& firmware, Logger const& logger); // of others
void completeFromBmc(MemoryBoards& boards, BmcInventory const& inventory, Logger const& logger);

// Whether the places of x86 servers are numbered by processor rather than by board.
bool areOnProcessors(SmBios const& firmware);

// MB, as the BMC of a server other than x86 knows it.
uint64_t megabytesFromBmc(BmcInventory const& inventory);

physloc_t boardSlot(uint8_t board);
physloc_t moduleSocket(uint8_t board, uint8_t number);

// A board that is well. One that hosts others is the system's own.
MemoryBoard makeBoard(physloc_t const& slot, bool isHosting);
memoryStatus unknownBoard();
// The board in a slot. A new one is added; without a number it is the system's own.
MemoryBoard& boardAt(physloc_t const& slot, MemoryBoards& boards);
// Gives each board the size of its modules.
void addUp(MemoryBoards& boards);
// Puts the module into the socket that the firmware describes there, if any; it is well. Null: not known.
void insertModule(memoryModuleData& socket, DmiMemoryDevice const& device, DmiMemoryDeviceMappedAddress const* address,
                  DmiVRTDIMMAttributes const* attributes);

// {"Memory board", 5, {{2, "OK"}}}
struct StatusWord {
    unsigned short code;
    char const* text;
};
memoryStatus makeStatus(char const* element, unsigned short healthState, std::initializer_list<StatusWord> words);
