// The steps in which a model of the memory comes about.
#pragma once

#include "MemoryModel.h"
#include "RomDevice.h"

// The sockets as the firmware's tables list them. Modules of processors are numbered in one row unless the BMC counts
// memory errors; while nobody knows, unless their numbers begin anew with each processor.
MemoryModel describeMemory(SmBios const& firmware, std::optional<bool> errorsAreCounted);

// Asks the ROM what is open, and for everything that may change when there have been events, or nobody tells. What it
// doesn't answer stays as it was. Whether anything has changed.
bool refresh(MemoryModel& model, RomServices& rom, PolledValue<bool> const& events, Logger const& logger);

// Takes over what an event tells. The ROM is asked for the rest by a refresh.
void apply(RomDevice::Event const& event, MemoryModel& model, RomServices& rom);

// The number by which the ROM knows a board or processor.
uint8_t romUnit(MemoryModel const& model, uint8_t unit);
