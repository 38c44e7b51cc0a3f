#pragma once

#include "Logger.h"

#include <cstdio>
#include <string>

namespace ZMV {

// Unpacks a package, which is a gzip-compressed tar archive, to a folder. The archive may follow other data, such as a
// script, but must begin within the first 16 KB. Only directories and regular files are unpacked. Members with a folder
// ".." in their path are skipped, since they could lead outside the folder.
// Returns false if the archive is damaged or incomplete, or if a file can't be written or is larger than 2 GB.
bool unpackPackage(Logger const& logger, std::FILE* package, std::string const& folder);

} // namespace ZMV
