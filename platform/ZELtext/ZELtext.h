#pragma once

#include "orbmc.h"

// The readable text of a log entry, cut to the buffer and closed by a zero.
int ZEL_parse_entry(ZEL_entry_t const* entry, char* text, int size);
