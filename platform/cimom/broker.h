#pragma once

#include <cmpi.h>

namespace cimom {

class ObjectManager;

// Returns the function tables by which providers send requests to the object manager and create CIM objects. The object
// manager must exist as long as the tables are in use.
// To simulate errors, the section "failures" in the server's description can list requests that fail. The target of a
// request is the class of its path. The four association requests have the common name "associations".
CMPIBroker makeBroker(ObjectManager& manager);

} // namespace cimom
