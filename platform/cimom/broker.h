#pragma once

#include <cmpi.h>

namespace cimom {

class ObjectManager;

// Returns the function tables by which providers send requests to the object manager and create CIM objects. The object
// manager must exist as long as the tables are in use.
// A request fails if the section "failures" of the server's description lists its name, such as "getInstance", and its
// target, which is the class of its path. All four association requests have the name "associations".
CMPIBroker makeBroker(ObjectManager& manager);

} // namespace cimom
