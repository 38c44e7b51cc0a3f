#pragma once

#include <cmpi.h>

#include <mutex>
#include <string>

namespace cimom {

class ObjectManager;

// The function tables by which a provider sends requests to the object manager and creates CIM objects. Each provider
// has a broker of its own, because only the broker of a provider can send the alerts of this provider.
//
// Like some real object managers, the broker processes the requests and alerts of a provider one after another. While
// the provider waits for a response, all its other requests have to wait, too. After 20 seconds, a waiting request
// fails. This ends deadlocks such as the following: Provider A sends a request to provider B. To process it, B sends a
// request to A. To process that request, A sends another request, which has to wait for the first one.
//
// The section "failures" of the server's description (see machines/README.md) can make requests fail. Each entry in
// this section has an operation and a target. For a request, the operation is its name, such as "getInstance", and the
// target is the class in its path. All four association requests have the name "associations".
struct Broker : CMPIBroker {
    // The object manager must exist as long as the broker.
    explicit Broker(ObjectManager& itsManager, std::string itsProvider = {});

    ObjectManager& manager;
    std::string const provider;
    mutable std::timed_mutex requestMutex; // locked while the object manager processes a request of the provider
};

} // namespace cimom
