#pragma once

#include "Logger.h"

#include <mutex>
#include <string>
#include <utility>
#include <vector>

// Collects the warnings and errors that are logged while the object exists.
class WarningCapture {
public:
    WarningCapture()
    {
        Logger::setSink([this](Logger::Level level, std::string const&, std::string const& text) {
            std::lock_guard const lock(_mutex);
            if (level != Logger::Level::info)
                _lines.push_back(text);
        });
    }
    ~WarningCapture() { Logger::setSink({}); }

    // Returns the messages that were logged after the last call of this function.
    std::vector<std::string> takeLines()
    {
        std::lock_guard const lock(_mutex);
        return std::exchange(_lines, {});
    }

private:
    std::mutex _mutex;
    std::vector<std::string> _lines;
};
