#pragma once

#include "ObjectManager.h"

namespace cimom {

// Returns the status screen of the command "run". The first line describes the server. Then there is a line for each
// hardware area with its status and the numbers of its devices, followed by a line for each device that is not OK.
std::string makeOverview(ObjectManager& manager, Context const& context);

} // namespace cimom
