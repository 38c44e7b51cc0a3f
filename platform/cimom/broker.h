#pragma once

#include <cmpi.h>

#include <string>

namespace cimom {

class ObjectManager;

// The function tables by which a provider sends requests to the object manager and creates CIM objects. Each provider
// has a broker of its own, because only the broker of a provider can send the alerts of this provider.
//
// The section "failures" of the server's description (see machines/README.md) can make requests fail. Each entry in
// this section has an operation and a target. For a request, the operation is its name, such as "getInstance", and the
// target is the class in its path. All four association requests have the name "associations".
struct Broker : CMPIBroker {
    // The object manager must exist as long as the broker.
    explicit Broker(ObjectManager& itsManager, std::string itsProvider = {});

    ObjectManager& manager;
    std::string provider;
};

} // namespace cimom
