#pragma once

#include "ObjectManager.h"

namespace cimom {

// The server and below it each area: its collection, the collection's status and how many devices there are.
std::string overviewOf(ObjectManager& manager, Context const& context);

} // namespace cimom
