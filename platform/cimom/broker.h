#pragma once

#include <cmpi.h>

namespace cimom {

class ObjectManager;

// Returns the function tables by which providers send requests to the object manager and create CIM objects. The object
// manager must exist as long as the tables are in use.
//
// The section "failures" of the server's description (see machines/README.md) can make requests fail. Each entry in
// this section has an operation and a target. For a request, the operation is its name, such as "getInstance", and the
// target is the class in its path. All four association requests have the name "associations".
CMPIBroker makeBroker(ObjectManager& manager);

} // namespace cimom
