// Functions that create the list of memory boards for the adapters. The data comes from the SMBIOS tables. If the
// server's ROM can report the state of the memory, the state comes from the ROM. Otherwise, the BMC of a non-x86 server
// provides additional data.
#pragma once

#include "BmcInventory.h"
#include "MemoryMRA.h"
#include "MemoryModel.h"

struct MemoryBoard {
    MemoryBoardData data;
    std::vector<MemoryModuleData> sockets;
};
using MemoryBoards = std::vector<MemoryBoard>;

MemoryBoards makeBoardsFromModel(MemoryModel const& model);
MemoryBoards makeBoardsOfX86Server(SmBios const& smbios);
MemoryBoards makeBoardsOfNonX86Server(SmBios const& smbios, Logger const& logger);

// Completes the list of boards with data from the BMC of a non-x86 server. Also adds boards and sockets that are
// missing from the SMBIOS tables. If some data can't be read from the BMC, boards may get the status "Unknown".
void addBmcData(MemoryBoards& boards, BmcInventory const& inventory, Logger const& logger);

// Returns true if makeBoardsOfX86Server() numbers the boards by processor, so that board 2 contains the memory of
// processor 2.
bool usesProcessorNumbers(SmBios const& smbios);

// Returns the total size of the memory modules that the BMC reports, in MB.
uint64_t getTotalMegabytes(BmcInventory const& inventory);

physloc_t makeBoardSlotLocation(uint8_t board);
physloc_t makeSocketLocation(uint8_t board, uint8_t socket);

// Makes a board with the status OK and without sockets. Set isHostingBoard to true for the system board.
MemoryBoard makeBoard(physloc_t const& slot, bool isHostingBoard);
MemoryStatus makeUnknownBoardStatus();
// Returns the board in a slot. If the list doesn't contain this board, adds a board with the status OK. The new board
// is marked as the system board if the location of the slot contains the board number 0 or no board number.
MemoryBoard& findOrAddBoard(physloc_t const& slot, MemoryBoards& boards);

// Sets the memory size of each board to the total size of its modules.
void updateBoardSizes(MemoryBoards& boards);

// Copies the data of a memory module from its SMBIOS records to the data of its socket, and sets the status of the
// module to OK. Does nothing if `device` describes an empty socket or a device that isn't a memory module. `address`
// and `attributes` may be null.
void addModuleData(MemoryModuleData& socket, DmiMemoryDevice const& device, DmiMemoryDeviceMappedAddress const* address,
                   DmiVRTDIMMAttributes const* attributes);

struct StatusEntry {
    unsigned short code; // a value of the CIM property OperationalStatus
    char const* text;
};

// Makes a status with descriptions that begin with partName. For example, makeStatus("Memory board", 5, {{2, "OK"}})
// returns the status of a healthy board, with the description "Memory board status: OK".
MemoryStatus makeStatus(char const* partName, unsigned short healthState, std::initializer_list<StatusEntry> entries);
