// Files and folders by their paths. A failure is told by the result alone.
#pragma once

#include "String.h"

#include <cstdint>

namespace Common {

String withTrailingSlash(String const& path);

bool fileExists(String const& path);      // it can be opened for reading
bool directoryExists(String const& path); // it can be opened; the empty path can
bool isSymbolicLink(String const& path);
int64_t fileSize(String const& path);

// The names in a directory, links counting as what they lead to.
List<String> listFiles(String const& directory);
List<String> listDirectories(String const& directory);

bool removeFile(String const& path);
bool removeDirectory(String const& path); // an empty one
bool removeTree(String const& path);      // links are removed, not followed

// With every parent that is missing, each with mode 0755. Backslashes count as slashes.
bool makeDirectories(String const& path);

} // namespace Common
