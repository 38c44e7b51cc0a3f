// What a test makes the system complain of.
#pragma once

#include "Logger.h"

#include <mutex>
#include <string>
#include <utility>
#include <vector>

// The lines of at least a warning that are logged while the object lives.
class Complaints {
public:
    Complaints()
    {
        Logger::setSink([this](Logger::Level level, std::string const&, std::string const& text) {
            std::lock_guard const lock(_mutex);
            if (level != Logger::Level::info)
                _lines.push_back(text);
        });
    }
    ~Complaints() { Logger::setSink({}); }

    // Those since the last call.
    std::vector<std::string> take()
    {
        std::lock_guard const lock(_mutex);
        return std::exchange(_lines, {});
    }

private:
    std::mutex _mutex;
    std::vector<std::string> _lines;
};
