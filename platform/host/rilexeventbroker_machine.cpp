#include "rilexeventbroker.h"

#include <SimulatedOperation.h>

#include <set>

using machine::Json;
using machine::Machine;

namespace {

Json getControllers()
{
    return Machine::current().getField("/raid", Json::object());
}

// Returns the names of the members that differ between two objects, or exist in only one of them.
std::set<std::string> findChangedMembers(Json const& previous, Json const& current)
{
    std::set<std::string> names;
    for (auto const* object : {&previous, &current})
        for (auto const& [name, member] : object->items())
            if (previous.value(name, Json()) != current.value(name, Json()))
                names.insert(name);
    return names;
}

} // namespace

// Compares the section "raid" of the server's description with its previous content whenever the description has
// changed. Calls the listener once for each controller that has been changed, added or removed.
class RilexEventBroker::Connection {
public:
    explicit Connection(Listener listener) : _listener(std::move(listener)) {}

private:
    void reportChangedControllers()
    {
        auto const previous = std::exchange(_controllers, getControllers());
        for (auto const& address : findChangedMembers(previous, _controllers))
            machine::simulateOperation("RilexEventBroker", address, [&] {
                _listener(machine::toPciAddress(address));
                return 0;
            });
    }

    Listener const _listener;
    Json _controllers = getControllers(); // the section "raid" at the last comparison
    Machine::Listener const _machineListener{[this] { reportChangedControllers(); }};
};

RilexEventBroker::RilexEventBroker(Listener listener) : _connection(std::make_unique<Connection>(std::move(listener)))
{
}

RilexEventBroker::~RilexEventBroker() = default;
