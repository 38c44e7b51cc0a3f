#pragma once

#include <functional>
#include <string>

// Writes log lines under the name of their source. A copy logs like its origin; a source appended to the copy leaves
// the origin alone. Control characters in a text become blanks. Every operation may be called from any thread and from
// static initialisers.
class Logger {
public:
    enum class Level { info, warn, error };
    using Sink = std::function<void(Level, std::string const& source, std::string const& text)>;

    Logger() = default;
    explicit Logger(std::string const& name) : _source(name) {}

    void appendLogSource(std::string const& text) { _source += text; }

    void info(char const* format, ...) const __attribute__((format(printf, 2, 3)));
    void warn(char const* format, ...) const __attribute__((format(printf, 2, 3)));
    void error(char const* format, ...) const __attribute__((format(printf, 2, 3)));

    // Where the lines of this process go, one call at a time; it must not log. Without a sink they are dropped.
    static void setSink(Sink sink);

private:
    std::string _source;
};
