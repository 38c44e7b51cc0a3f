// Reports failed internal checks, like assert().
#pragma once

#include "Streams.h"

namespace Common {

// Adds a stream to which failed checks are reported, in addition to standard error.
void addCheckOutput(CountedPtr<OutputStream> const& stream);
// Removes all streams that addCheckOutput() has added.
void clearCheckOutputs();

// Reports a failed check and aborts the process. While reports are suppressed, does neither.
void checkFailed(char const* expression, char const* message, char const* file, int line);
void suppressCheckReports();
void allowCheckReports();

} // namespace Common
