#include "checks.h"

#include <cstdlib>

namespace Common {

namespace {

List<CountedPtr<OutputStream>> outputs;
bool suppressed = false;

} // namespace

void addCheckOutput(CountedPtr<OutputStream> const& output)
{
    outputs.pushBack(output);
}

void clearCheckOutputs()
{
    outputs.clear();
}

void suppressCheckReports()
{
    suppressed = true;
}

void allowCheckReports()
{
    suppressed = false;
}

void checkFailed(char const* expression, char const* message, char const* file, int line)
{
    if (suppressed)
        return;
    char text[512];
    std::snprintf(text, sizeof text, "CHECKX: Expression %s, %s failed in file %s line number %d\n", expression,
                  message, file, line);
    for (auto const& output : outputs)
        *output << text;
    std::fprintf(stderr, "%s:%d: Assertion `%s, %s' failed.\n", file, line, expression, message);
    std::abort();
}

} // namespace Common
