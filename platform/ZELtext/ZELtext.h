#pragma once

#include "orbmc.h"

// Describes an event log entry for human readers. Writes the description to the buffer `text`, and truncates it if the
// buffer is too small. The description always ends with a null character. Always returns 0.
extern "C" int ZEL_parse_entry(ZEL_entry_t const* entry, char* text, int size);
