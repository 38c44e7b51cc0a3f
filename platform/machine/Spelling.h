#pragma once

#include "Machine.h"

#include <string>
#include <vector>

namespace machine {

// The pointers to facts whose names machines/README.md explains nowhere. Names that a description gives by itself, such
// as "Fan 1", "04:00.0" and "/tmp", look otherwise than those of facts.
std::vector<std::string> misspeltFacts(Json const& facts);

} // namespace machine
