#pragma once

#include "Machine.h"

#include <memory>
#include <mutex>
#include <string>
#include <unordered_map>

namespace machine {

// Data that is computed from the description of the simulated server, such as an index of thousands of devices. The
// data is only computed again when the description has changed. Thread-safe.
template <class Value>
class DerivedData {
public:
    explicit DerivedData(Value (*compute)(Json const& description)) : _compute(compute) {}

    // Returns the data for the current description. The data may contain pointers to parts of the description. These
    // stay valid as long as the caller keeps the returned pointer.
    std::shared_ptr<Value const> get()
    {
        auto const description = Machine::current().getDescription();
        std::lock_guard const lock(_mutex);
        if (!_state || _state->description != description)
            _state = std::make_shared<State const>(State{description, _compute(*description)});
        return {_state, &_state->value};
    }

private:
    struct State {
        std::shared_ptr<Json const> description;
        Value value;
    };

    Value (*const _compute)(Json const& description);
    std::mutex _mutex; // protects _state
    std::shared_ptr<State const> _state;
};

// Maps the names of the members of a JSON object to their values.
using MemberIndex = std::unordered_map<std::string, Json const*>;

// Creates an index of the members of the object at a JSON pointer. Returns an empty index if there is no such object.
inline MemberIndex indexMembers(Json const& description, char const* pointer)
{
    MemberIndex members;
    if (Json::json_pointer const position(pointer); description.contains(position))
        for (auto const& [name, member] : description.at(position).items())
            members.emplace(name, &member);
    return members;
}

} // namespace machine
