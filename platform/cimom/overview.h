#pragma once

#include "ObjectManager.h"

namespace cimom {

// The server and below it each area: its collection, the collection's status, how many devices there are and which of
// them are broken.
std::string overviewOf(ObjectManager& manager, Context const& context);

} // namespace cimom
