// What a test makes the system complain of.
#pragma once

#include "Logger.h"

#include <string>
#include <utility>
#include <vector>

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
