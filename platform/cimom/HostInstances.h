// What the host itself publishes, without a plug-in: the instances and methods of the machine description, read live at
// "/cim", and the instances that plug-ins create.
#pragma once

#include "objects.h"

#include <mutex>
#include <string>
#include <vector>

namespace cimom {

std::string hostName();

// Every operation may be called from any thread.
class HostInstances {
public:
    std::vector<Instance> all() const;
    Instance get(ObjectPath const& path) const;                    // throws code 6
    ObjectPath create(ObjectPath path, Members const& properties); // throws code 11
    void remove(ObjectPath const& path);                           // throws code 6

private:
    std::vector<Instance> list() const; // the mutex is held

    mutable std::mutex _mutex;
    std::vector<Instance> _created;
    std::vector<ObjectPath> _removed; // of those described
};

// The described answer of a method to these arguments; throws code 17 when there is none.
Value invokeHostMethod(std::string const& className, std::string const& method, Args const& in, Args& out);

} // namespace cimom
