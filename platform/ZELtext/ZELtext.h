#pragma once

#include "orbmc.h"

// Writes the description of an event log entry to the buffer. A text that is longer than the buffer is truncated. The
// text always ends with a zero. Returns 0.
int ZEL_parse_entry(ZEL_entry_t const* entry, char* text, int size);
