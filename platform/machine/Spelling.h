#pragma once

#include "Machine.h"

#include <string>
#include <vector>

namespace machine {

// Returns JSON pointers to the fields whose names don't occur in machines/README.md. Ignores names that the author of a
// description can choose, such as those of drives, files and variables.
std::vector<std::string> findMisspeltFields(Json const& description);

} // namespace machine
