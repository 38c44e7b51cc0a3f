#pragma once

#include "Logger.h"
#include "Outcome.h"

#include <string>
#include <vector>

namespace ZMV {

// No argument of a flash plug-in may be longer.
constexpr size_t longestArgument = 127;

// Lets the flasher, a program of its own, run the flash plug-in of a package that has been unpacked into the folder. It
// holds the lock on the work folders, too, as the plug-in goes on when the object manager is killed.
Outcome flash(Logger const& logger, std::string const& flasher, std::string const& unpacked,
              std::vector<std::string> arguments, int lock);

} // namespace ZMV
