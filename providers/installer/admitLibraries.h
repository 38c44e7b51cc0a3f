#pragma once

#include <string>
#include <vector>

namespace ZMV {

// To be asked before any library of a package is loaded, with the places of all. Libraries may stay in the process for
// good, so these might run with one of an earlier package: returns its name, or nothing when they may be loaded.
std::string admitLibraries(std::vector<std::string> const& places);

} // namespace ZMV
