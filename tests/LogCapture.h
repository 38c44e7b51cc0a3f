#pragma once

#include "Logger.h"

#include <mutex>
#include <string>
#include <utility>

// Collects the messages that certain loggers write while the object exists.
class LogCapture {
public:
    // Selects the loggers whose names begin with `source`. Each collected message begins with the rest of the logger's
    // name.
    explicit LogCapture(std::string const& source)
    {
        Logger::setSink([this, source](Logger::Level level, std::string const& origin, std::string const& text) {
            static constexpr char const* prefixes[] = {"", "warning: ", "error: "};
            if (!origin.starts_with(source))
                return;
            std::lock_guard const lock(_mutex);
            _lines += origin.substr(source.size()) + " " + prefixes[static_cast<int>(level)] + text + "\n";
        });
    }
    ~LogCapture() { Logger::setSink({}); }
    LogCapture(LogCapture const&) = delete;
    LogCapture& operator=(LogCapture const&) = delete;

    // Returns the messages that were logged after the last call of this function.
    std::string takeLines()
    {
        std::lock_guard const lock(_mutex);
        return std::exchange(_lines, {});
    }

private:
    std::mutex _mutex;
    std::string _lines;
};
