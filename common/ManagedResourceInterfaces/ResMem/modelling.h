// Functions that create and update a MemoryModel.
#pragma once

#include "MemoryModel.h"
#include "RomDevice.h"

// Creates a model with all sockets that the firmware's tables list. Whether the BMC has a counter of memory errors
// decides how the sockets of processors are numbered. If hasErrorCounter is std::nullopt, the tables decide.
MemoryModel createMemoryModel(SmBios const& firmware, std::optional<bool> hasErrorCounter);

// Reads the state of the memory from the ROM. Returns whether anything has changed. A value that can't be read keeps
// its previous state.
//
// `events` is whether there have been memory events since the last call. If there have been none, only values that
// couldn't be read before are read. If this is unknown, all values that may change are read.
bool updateFromRom(MemoryModel& model, RomServices& rom, Reading<bool> const& events, Logger const& logger);

// Updates the model according to an event. Call updateFromRom afterwards, because an event doesn't describe everything
// that has changed.
void applyEvent(RomDevice::Event const& event, MemoryModel& model, RomServices& rom);

// Returns the number that the ROM uses for a board or a processor.
uint8_t getRomUnitNumber(MemoryModel const& model, uint8_t unit);
