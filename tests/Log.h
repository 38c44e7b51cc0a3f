// What a test makes the system log.
#pragma once

#include "Logger.h"

#include <mutex>
#include <string>
#include <utility>

// The lines that are logged while the object lives: what a source adds to the given one, and the text.
class Log {
public:
    explicit Log(std::string const& source)
    {
        Logger::setSink([this, source](Logger::Level level, std::string const& origin, std::string const& text) {
            static constexpr char const* marks[] = {"", "warning: ", "error: "};
            if (!origin.starts_with(source))
                return;
            std::lock_guard const lock(_mutex);
            _lines += origin.substr(source.size()) + " " + marks[static_cast<int>(level)] + text + "\n";
        });
    }
    ~Log() { Logger::setSink({}); }
    Log(Log const&) = delete;
    Log& operator=(Log const&) = delete;

    // Those since the last call.
    std::string take()
    {
        std::lock_guard const lock(_mutex);
        return std::exchange(_lines, {});
    }

private:
    std::mutex _mutex;
    std::string _lines;
};
