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

constinit std::atomic<bool> listening = false;

struct Output {
    std::mutex mutex;
    Logger::Sink sink;
};

// Never destroyed: other libraries still log from their static destructors.
Output& output()
{
    static auto& instance = *new Output;
    return instance;
}

std::string formatted(char const* format, va_list arguments)
{
    char* text = nullptr;
    if (vasprintf(&text, format, arguments) < 0)
        return format;
    std::unique_ptr<char, decltype(&std::free)> const owner(text, std::free);
    return text;
}

void write(Logger::Level level, std::string const& source, char const* format, va_list arguments)
{
    if (!listening)
        return;
    auto text = formatted(format, arguments);
    if (text.ends_with('\n'))
        text.pop_back();
    // Outside input in a text must not look like a line of its own.
    std::ranges::replace_if(text, [](unsigned char character) { return std::iscntrl(character); }, ' ');
    std::lock_guard const lock(output().mutex);
    if (output().sink)
        output().sink(level, source, text);
}

} // namespace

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
    std::lock_guard const lock(output().mutex);
    output().sink = std::move(sink);
    listening = output().sink != nullptr;
}
