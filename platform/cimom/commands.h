// The commands of the program cimom, such as "get PATH".
#pragma once

#include "ObjectManager.h"

#include <functional>
#include <iosfwd>
#include <string>
#include <vector>

namespace cimom {

// Returns whether the command "run" should end. The command calls this function several times per second. A program can
// replace the function before it executes the first command.
inline std::function<bool()> isInterrupted = [] { return false; };

// Executes a command. The words are its name, its arguments and its options. Writes the results to "out" and the errors
// to "errors". Each error is a line that begins with "error". Returns false if there was an error. Thread-safe.
bool runCommand(ObjectManager& manager, std::vector<std::string> const& words, std::ostream& out, std::ostream& errors);

// Executes a command that is written as a line of text. Writes the results and the errors to "out". Returns false if
// there was an error. An empty line does nothing.
// The line may contain quotes, backslashes and a comment as in a shell. There is one difference: a double quote inside
// a word is not removed, so that object paths can be copied from the output of other commands.
// The parameter `options` contains additional options for the command. If an option is also in the line, its value in
// the line is used.
bool runCommandLine(ObjectManager& manager, std::string const& line, std::ostream& out,
                    std::vector<std::string> const& options = {});

// Returns the help text, which explains each command and option in one line.
std::string getUsage();

} // namespace cimom
