#pragma once

#include "Machine.h"

#include <memory>
#include <mutex>
#include <string>
#include <unordered_map>

namespace machine {

// What a stand-in derives from the facts in order to find something among thousands; made anew when they have changed.
// May be used from any thread.
template <class Value>
class Derived {
public:
    explicit Derived(Value (*derive)(Json const& facts)) : _derive(derive) {}

    // The value may point into the facts: they live as long as it does.
    std::shared_ptr<Value const> now()
    {
        auto const facts = Machine::current().facts();
        std::lock_guard const lock(_mutex);
        if (!_state || _state->facts != facts)
            _state = std::make_shared<State const>(State{facts, _derive(*facts)});
        return {_state, &_state->value};
    }

private:
    struct State {
        std::shared_ptr<Json const> facts;
        Value value;
    };

    Value (*const _derive)(Json const& facts);
    std::mutex _mutex;
    std::shared_ptr<State const> _state;
};

// The members of a long list of facts by their names.
using Members = std::unordered_map<std::string, Json const*>;

inline Members membersOf(Json const& facts, char const* pointer)
{
    Members members;
    if (Json::json_pointer const place(pointer); facts.contains(place))
        for (auto const& [name, fact] : facts.at(place).items())
            members.emplace(name, &fact);
    return members;
}

} // namespace machine
