#pragma once

#include <cstdio>
#include <memory>
#include <string>
#include <sys/types.h>

namespace ZMV {

using File = std::unique_ptr<std::FILE, int (*)(std::FILE*)>;

// An empty file of exactly that mode in the place of what had its name; null, with errno set, when there can't be one.
File createFile(std::string const& path, mode_t mode);
// Whether everything that was written has arrived.
bool close(File file);

} // namespace ZMV
