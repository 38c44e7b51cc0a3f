// Where the report of a failed internal check goes before it ends the process.
#pragma once

#include "Streams.h"

namespace Common {

void addCheckOutput(CountedPtr<OutputStream> const& output);
void clearCheckOutputs();
void suppressCheckReports(); // a failed check then does nothing at all
void allowCheckReports();

void checkFailed(char const* expression, char const* message, char const* file, int line);

} // namespace Common
