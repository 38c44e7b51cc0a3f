// Functions that create and update a MemoryModel.
#pragma once

#include "MemoryModel.h"
#include "RomDevice.h"

// Creates a model with all sockets that the firmware's tables list. `hasErrorCounter` is true if the BMC counts memory
// errors. If it doesn't count them, the ROM numbers the sockets of all processors consecutively. If hasErrorCounter is
// std::nullopt (unknown), the numbering is guessed from the tables.
MemoryModel createMemoryModel(SmBios const& firmware, std::optional<bool> hasErrorCounter);

// Reads the state of the memory from the ROM. Returns whether anything has changed. A value that can't be read keeps
// its previous state. After two failures in a row, the value is unknown.
//
// `events` contains whether there have been memory events since the last call. After an event, or if the events can't
// be read, this function reads all values that may change. Otherwise, it only reads values that couldn't be read
// before.
bool updateFromRom(MemoryModel& model, RomServices& rom, PolledValue<bool> const& events, Logger const& logger);

// Updates the model according to an event. Call updateFromRom() afterwards, because an event describes only a part of
// the changes.
void applyEvent(RomDevice::Event const& event, MemoryModel& model, RomServices& rom);

// Returns the number by which the ROM identifies a board or a processor. `unit` is the key of this board or processor
// in MemoryModel::units.
uint8_t getRomUnitNumber(MemoryModel const& model, uint8_t unit);
