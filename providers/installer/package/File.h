#pragma once

#include <cstdio>
#include <memory>
#include <string>
#include <sys/types.h>

namespace ZMV {

using File = std::unique_ptr<std::FILE, int (*)(std::FILE*)>;

// Creates an empty file for reading and writing. The file gets exactly this mode, because the umask is ignored. An
// existing file at this path is deleted first. Returns null and sets errno on failure.
File createFile(std::string const& path, mode_t mode);
// Closes the file. Returns false if any of the data written to it could not be stored.
bool close(File file);

} // namespace ZMV
