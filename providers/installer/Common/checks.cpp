#include "checks.h"

#include <cstdlib>

namespace Common {

namespace {

List<CountedPtr<OutputStream>> reportStreams;
bool areReportsSuppressed = false;

} // namespace

void addCheckOutput(CountedPtr<OutputStream> const& stream)
{
    reportStreams.pushBack(stream);
}

void clearCheckOutputs()
{
    reportStreams.clear();
}

void suppressCheckReports()
{
    areReportsSuppressed = true;
}

void allowCheckReports()
{
    areReportsSuppressed = false;
}

void checkFailed(char const* expression, char const* message, char const* file, int line)
{
    if (areReportsSuppressed)
        return;
    char text[512];
    std::snprintf(text, sizeof text, "CHECKX: Expression %s, %s failed in file %s line number %d\n", expression,
                  message, file, line);
    for (auto const& stream : reportStreams)
        *stream << text;
    std::fprintf(stderr, "%s:%d: Assertion `%s, %s' failed.\n", file, line, expression, message);
    std::abort();
}

} // namespace Common
