#pragma once

#include "Machine.h"

#include <string>
#include <vector>

namespace machine {

// Returns JSON pointers to the fields of a server's description that machines/README.md doesn't explain. Ignores names
// that the author of the description can choose, such as the names of drives, files and variables.
std::vector<std::string> findMisspeltFields(Json const& description);

} // namespace machine
