// What an adapter says in a test: the values of its data objects and its complaints.
#pragma once

#include "Logger.h"

#include <gmock/gmock.h>

#include <string>
#include <utility>
#include <vector>

// The value that a getter delivers as valid.
template <class Value, class Object>
Value valueOf(Object const& object, int (Object::*getter)(Value&) const)
{
    Value value = {};
    EXPECT_EQ((object.*getter)(value), 0);
    return value;
}

// The lines of at least a warning that are logged while the object lives.
class Complaints {
public:
    Complaints()
    {
        Logger::setSink([this](Logger::Level level, std::string const&, std::string const& text) {
            if (level != Logger::Level::info)
                _lines.push_back(text);
        });
    }
    ~Complaints() { Logger::setSink({}); }

    // Those since the last call.
    std::vector<std::string> take() { return std::exchange(_lines, {}); }

private:
    std::vector<std::string> _lines;
};
