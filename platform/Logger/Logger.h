#pragma once

#include <functional>
#include <string>

// Writes lines to the log, each with the name of its source. Control characters in the text are replaced by spaces.
// Several threads can write at the same time. This class can already be used while static variables are initialised.
class Logger {
public:
    enum class Level { info, warn, error };
    using Sink = std::function<void(Level, std::string const& source, std::string const& text)>;

    Logger();
    explicit Logger(std::string const& name);
    Logger(Logger const& other);
    Logger& operator=(Logger const& other);
    ~Logger();

    void appendLogSource(std::string const& text);

    void info(char const* format, ...) const __attribute__((format(printf, 2, 3)));
    void warn(char const* format, ...) const __attribute__((format(printf, 2, 3)));
    void error(char const* format, ...) const __attribute__((format(printf, 2, 3)));

    // Sets the function that receives all log lines of this process. The sink is never called on two threads at the
    // same time. It must not write to the log itself. Without a sink, the lines are discarded. Only the simulated
    // version of the library has this function, so the plug-ins must not call it.
    static void setSink(Sink sink);

private:
    std::string _source;
};
