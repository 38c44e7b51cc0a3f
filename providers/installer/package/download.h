#pragma once

#include "Logger.h"
#include "Outcome.h"

#include <cstdio>
#include <stop_token>

namespace ZMV {

// Downloads an HTTP URL to the file. Fails when a stop is requested, when no data has arrived for ten minutes, or when
// more than 2 GB have arrived.
Outcome download(Logger const& logger, std::string const& url, std::FILE* file, std::stop_token const& stop);

} // namespace ZMV
