// Functions for files and directories. Errors are reported only by the return value: nothing is logged.
#pragma once

#include "String.h"

#include <cstdint>

namespace Common {

String withTrailingSlash(String const& path);

bool fileExists(String const& path);      // true if the file or directory can be opened for reading
bool directoryExists(String const& path); // true if the directory can be opened, or if the path is empty
bool isSymbolicLink(String const& path);
int64_t fileSize(String const& path); // 0 on failure

// listFiles() returns the names of the files in a directory, and listDirectories() returns the names of its
// subdirectories. A symbolic link to a file is treated as a file, and a link to a directory as a directory.
List<String> listFiles(String const& directory);
List<String> listDirectories(String const& directory);

bool removeFile(String const& path);
bool removeDirectory(String const& path); // fails unless the directory is empty
bool removeTree(String const& path);      // removes symbolic links, but not what they point to

// Creates a directory and its missing parents with mode 0755. Backslashes are treated as slashes. Returns true if the
// directory has been created or already exists.
bool makeDirectories(String const& path);

} // namespace Common
