#include "rilexeventbroker.h"

#include <SimulatedOperation.h>

#include <set>

using machine::Json;
using machine::Machine;

namespace {

Json controllers()
{
    return Machine::current().getField("/raid", Json::object());
}

std::set<std::string> changedMembers(Json const& before, Json const& now)
{
    std::set<std::string> names;
    for (auto const* side : {&before, &now})
        for (auto const& [name, field] : side->items())
            if (before.value(name, Json()) != now.value(name, Json()))
                names.insert(name);
    return names;
}

} // namespace

// Each field that changes below a controller is an event.
class RilexEventBroker::Connection {
public:
    explicit Connection(Listener listener) : _listener(std::move(listener)) {}

private:
    void raiseEvents()
    {
        auto const before = std::exchange(_known, controllers());
        for (auto const& address : changedMembers(before, _known))
            machine::simulateOperation("RilexEventBroker", address, [&] {
                _listener(machine::toPciAddress(address));
                return 0;
            });
    }

    Listener const _listener;
    Json _known = controllers();
    Machine::Listener const _machine{[this] { raiseEvents(); }};
};

RilexEventBroker::RilexEventBroker(Listener listener) : _connection(std::make_unique<Connection>(std::move(listener)))
{
}

RilexEventBroker::~RilexEventBroker() = default;
