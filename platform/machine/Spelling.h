#pragma once

#include "Machine.h"

#include <string>
#include <vector>

namespace machine {

// The pointers to facts whose names machines/README.md explains nowhere. Names that a description gives by itself, to
// drives, files or variables, may be any.
std::vector<std::string> misspeltFacts(Json const& facts);

} // namespace machine
