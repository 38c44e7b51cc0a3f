#pragma once

#include "Machine.h"

#include <string>
#include <vector>

namespace machine {

// Returns JSON pointers to the fields whose names machines/README.md doesn't contain. Ignores names that the author of
// a description can choose, such as the names of drives, files and variables.
std::vector<std::string> findMisspeltFields(Json const& description);

} // namespace machine
