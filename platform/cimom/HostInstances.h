// Instances and methods that the simulated object manager publishes itself, without a provider. They come from the
// section "cim" of the server's description (see machines/README.md), which is read anew for each request.
#pragma once

#include "objects.h"

#include <mutex>
#include <string>
#include <vector>

namespace cimom {

std::string getHostName();

// The instances of the server's description, and instances that clients or providers create, such as subscriptions.
// Thread-safe.
class HostInstances {
public:
    std::vector<Instance> getAll() const;
    // Throws CimError with the code CMPI_RC_ERR_NOT_FOUND if there is no such instance.
    Instance get(ObjectPath const& path) const;
    // Returns the path of the new instance. Throws CimError with the code CMPI_RC_ERR_ALREADY_EXISTS if the path is
    // already in use.
    ObjectPath create(ObjectPath path, NamedValues const& properties);
    // Throws CimError with the code CMPI_RC_ERR_NOT_FOUND if there is no such instance.
    void remove(ObjectPath const& path);

private:
    std::vector<Instance> getAllLocked() const; // The caller must hold _mutex.

    mutable std::mutex _mutex; // protects _created and _removedPaths
    std::vector<Instance> _created;
    std::vector<ObjectPath> _removedPaths; // instances of the server's description that have been removed
};

// Simulates a method call. The server's description contains the return value and the output arguments that the method
// has for certain input arguments. Returns this return value, and adds the output arguments to "out". Throws CimError
// with the code CMPI_RC_ERR_METHOD_NOT_FOUND if the description lacks the method or a result for the arguments in "in".
Value invokeHostMethod(std::string const& className, std::string const& method, Args const& in, Args& out);

} // namespace cimom
