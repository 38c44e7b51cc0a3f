// The command language of cimom.
#pragma once

#include "ObjectManager.h"

#include <functional>
#include <iosfwd>
#include <string>
#include <vector>

namespace cimom {

// Asked again and again while the executive is at work: whether it shall end. The program's to set, before the first
// command.
inline std::function<bool()> interrupted = [] { return false; };

// Runs a command and writes what it answers, and each failure as a line that begins with "error". False when it failed.
// Commands may run on several threads.
bool run(ObjectManager& manager, std::vector<std::string> const& words, std::ostream& out, std::ostream& errors);

// The same for a line of words, with failures among the answers, quoted as in a shell, and maybe a comment; only a
// double quote inside a word stays, so that an object path can be given as it was printed. The options hold unless the
// line has its own.
bool run(ObjectManager& manager, std::string const& line, std::ostream& out,
         std::vector<std::string> const& options = {});

// What can be asked, one line for each command.
std::string usage();

} // namespace cimom
