#pragma once

#include <cmpi.h>

namespace cimom {

class ObjectManager;

// Returns the function tables by which providers send requests to the object manager and create CIM objects. The object
// manager must exist as long as the tables are in use.
//
// The section "failures" of the server's description can make requests fail. There, the operation is the name of the
// request, such as "getInstance", and the target is the class of the request's path. All four association requests have
// the name "associations".
CMPIBroker makeBroker(ObjectManager& manager);

} // namespace cimom
