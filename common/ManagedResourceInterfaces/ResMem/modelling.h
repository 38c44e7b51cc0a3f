// The steps in which a model of the memory comes about.
#pragma once

#include "MemoryModel.h"
#include "RomDevice.h"

// The sockets as the firmware's tables list them. Modules of processors are numbered in one row unless the BMC counts
// memory errors.
MemoryModel describeMemory(SmBios const& firmware, bool errorsAreCounted);

// Asks the ROM for everything that may change. What it doesn't answer stays as it was; the result is how many questions
// these are.
size_t refresh(MemoryModel& model, RomServices& rom);

// Takes over what an event tells. The ROM is asked for the rest by a refresh.
void apply(RomDevice::Event const& event, MemoryModel& model, RomServices& rom);

// The number by which the ROM knows a board or processor.
uint8_t romUnit(MemoryModel const& model, uint8_t unit);
