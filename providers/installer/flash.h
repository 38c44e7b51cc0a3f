#pragma once

#include "Logger.h"
#include "Outcome.h"

#include <string>
#include <vector>

namespace ZMV {

constexpr size_t maxPluginArgumentLength = 127;

// Runs the flash plug-in of the package in unpackFolder, and waits until it has finished. The flash plug-in is the
// library that installs the update. It runs in its own process, which the program ZMVFlasher starts. ZMVFlasher
// inherits lockDescriptor, which locks the work folders. Therefore, the folders stay locked while the plug-in runs,
// even if the object manager is killed.
Outcome runFlashPlugin(Logger const& logger, std::string const& flasherPath, std::string const& unpackFolder,
                       std::vector<std::string> arguments, int lockDescriptor);

} // namespace ZMV
