#pragma once

#include "Logger.h"
#include "Outcome.h"

#include <cstdio>
#include <stop_token>

namespace ZMV {

// Fetches what stands at an HTTP address into the file. Gives up when it shall stop, after ten minutes without data and
// beyond 2 GB.
Outcome download(Logger const& logger, std::string const& address, std::FILE* file, std::stop_token const& stop);

} // namespace ZMV
