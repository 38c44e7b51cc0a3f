/*
 * Formats printf-style messages and passes each one as a single line to a sink shared by the whole
 * process. The logging methods differ only in their level and leave the work to write(), which
 * drops the message early if there is no sink. A mutex protects the sink, and setSink() updates it
 * together with the flag that write() tests first.
 */
#include "Logger.h"

#include <algorithm>
#include <atomic>
#include <cctype>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <mutex>

namespace {

// Initialised at compile time, so loggers used by other static initialisers read a valid value.
constinit std::atomic<bool> hasSink = false;

struct Output {
    std::mutex mutex;
    Logger::Sink sink;
};

// Returns an object that is never destroyed, because other libraries may write to the log in their static destructors.
Output& getOutput()
{
    static auto& instance = *new Output;
    return instance;
}

std::string formatText(char const* format, va_list arguments)
{
    char* text = nullptr;
    // After a failure the content of `text` is undefined, so the unformatted message is returned
    // instead.
    if (vasprintf(&text, format, arguments) < 0)
        return format;
    std::unique_ptr<char, decltype(&std::free)> const owner(text, std::free);
    return text;
}

void write(Logger::Level level, std::string const& source, char const* format, va_list arguments)
{
    if (!hasSink)
        return;
    auto text = formatText(format, arguments);
    // Removed before the replacement below, which would turn it into a trailing space: "a\nb\n"
    // becomes "a b".
    if (text.ends_with('\n'))
        text.pop_back();
    // The text may contain data from outside, for example from a client. Without line breaks, this data can't imitate
    // further log lines.
    std::ranges::replace_if(
        text, [](unsigned char character) { return std::iscntrl(character); }, ' ');
    std::lock_guard const lock(getOutput().mutex);
    // Tested again under the lock, because setSink() may have removed the sink since the first
    // test.
    if (getOutput().sink)
        getOutput().sink(level, source, text);
}

} // namespace

Logger::Logger() = default;
Logger::Logger(std::string const& name) : _source(name) {}
Logger::Logger(Logger const& other) = default;
Logger& Logger::operator=(Logger const& other) = default;
Logger::~Logger() = default;

void Logger::appendLogSource(std::string const& text)
{
    _source += text;
}

void Logger::info(char const* format, ...) const
{
    va_list arguments;
    va_start(arguments, format);
    write(Level::info, _source, format, arguments);
    va_end(arguments);
}

void Logger::warn(char const* format, ...) const
{
    va_list arguments;
    va_start(arguments, format);
    write(Level::warn, _source, format, arguments);
    va_end(arguments);
}

void Logger::error(char const* format, ...) const
{
    va_list arguments;
    va_start(arguments, format);
    write(Level::error, _source, format, arguments);
    va_end(arguments);
}

void Logger::setSink(Sink sink)
{
    std::lock_guard const lock(getOutput().mutex);
    getOutput().sink = std::move(sink);
    // Set under the lock, so that the flag matches the sink even if two threads call setSink(). An
    // empty function switches logging off.
    hasSink = getOutput().sink != nullptr;
}
