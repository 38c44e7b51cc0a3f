// Creates the list of memory boards for the adapters. If the server's ROM can report the state of the memory, the list
// comes from the ROM. Otherwise, it comes from the SMBIOS tables, and on servers other than x86 also from the BMC.
#pragma once

#include "BmcInventory.h"
#include "MemoryMRA.h"
#include "MemoryModel.h"

struct MemoryBoard {
    MemoryBoardData data;
    std::vector<MemoryModuleData> sockets;
};
using MemoryBoards = std::vector<MemoryBoard>;

MemoryBoards makeBoardsFromRom(MemoryModel const& model);
MemoryBoards makeBoardsOfX86Server(SmBios const& smbios);
MemoryBoards makeBoardsOfNonX86Server(SmBios const& smbios, Logger const& logger);

// Adds the boards and modules that only the BMC reports, and completes the data of those that the SMBIOS tables list.
// If the BMC can't be read completely, the affected boards get the status Unknown.
void addBmcData(MemoryBoards& boards, BmcInventory const& inventory, Logger const& logger);

// Returns whether the boards that makeBoardsOfX86Server() returns are numbered by processor.
bool usesProcessorNumbers(SmBios const& smbios);

// Returns the total size of the memory modules that the BMC reports, in MB.
uint64_t getMegabytesFromBmc(BmcInventory const& inventory);

physloc_t makeBoardSlotLocation(uint8_t board);
physloc_t makeSocketLocation(uint8_t board, uint8_t number);

// Makes a board with the status OK and without sockets. isHostingBoard is true for the system board.
MemoryBoard makeBoard(physloc_t const& slot, bool isHostingBoard);
MemoryStatus makeUnknownBoardStatus();
// Returns the board in a slot. If there is none, adds a board with the status OK. The new board is the system board if
// the location contains no board number, or the number 0.
MemoryBoard& findOrAddBoard(physloc_t const& slot, MemoryBoards& boards);

// Sets the memory size of each board to the total size of its modules.
void updateBoardSizes(MemoryBoards& boards);

// Copies the data of a memory module from the SMBIOS tables to its socket, and sets its status to OK. Does nothing if
// the socket is empty, or if it isn't a socket for a memory module. The pointers may be null.
void addModuleData(MemoryModuleData& socket, DmiMemoryDevice const& device, DmiMemoryDeviceMappedAddress const* address,
                   DmiVRTDIMMAttributes const* attributes);

struct StatusEntry {
    unsigned short code; // a value of the CIM property OperationalStatus
    char const* text;
};

// Makes a status with texts like "Memory board status: OK". For example, makeStatus("Memory board", 5, {{2, "OK"}})
// returns the status of a board without problems.
MemoryStatus makeStatus(char const* partName, unsigned short healthState, std::initializer_list<StatusEntry> entries);
