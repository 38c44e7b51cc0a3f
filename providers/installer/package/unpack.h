#pragma once

#include "Logger.h"

#include <cstdio>
#include <string>

namespace ZMV {

// Unpacks the gzip-compressed tar archive that begins within the package's first 16 KB: its directories and its regular
// files, none of them outside the folder. False at the first failure.
bool unpackPackage(Logger const& logger, std::FILE* package, std::string const& folder);

} // namespace ZMV
