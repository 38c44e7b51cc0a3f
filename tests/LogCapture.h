#pragma once

#include "Logger.h"

#include <mutex>
#include <string>
#include <utility>

// Collects log messages while the object exists. Includes only messages whose source begins with a given text, and
// removes this text from them.
class LogCapture {
public:
    explicit LogCapture(std::string const& source)
    {
        Logger::setSink([this, source](Logger::Level level, std::string const& origin, std::string const& text) {
            static constexpr char const* marks[] = {"", "warning: ", "error: "};
            if (!origin.starts_with(source))
                return;
            std::lock_guard const lock(_mutex);
            _lines += origin.substr(source.size()) + " " + marks[static_cast<int>(level)] + text + "\n";
        });
    }
    ~LogCapture() { Logger::setSink({}); }
    LogCapture(LogCapture const&) = delete;
    LogCapture& operator=(LogCapture const&) = delete;

    // Returns the messages since the last call.
    std::string takeLines()
    {
        std::lock_guard const lock(_mutex);
        return std::exchange(_lines, {});
    }

private:
    std::mutex _mutex;
    std::string _lines;
};
