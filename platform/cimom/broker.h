#pragma once

#include <cmpi.h>

namespace cimom {

class ObjectManager;

// What plug-ins may ask of an object manager. The machine description can make an upcall fail: "failures" names it (the
// four association requests together "associations") and the class asked for.
CMPIBroker brokerOf(ObjectManager& manager);

} // namespace cimom
