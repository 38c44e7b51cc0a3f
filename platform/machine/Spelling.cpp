#include "Spelling.h"

#include "explanation.h"

#include <regex>
#include <set>

namespace machine {

namespace {

// The words between backquotes and in headings.
std::set<std::string> explainedNames()
{
    std::string const text = explanation;
    std::regex const marked("`[^`]*`|\n## [^\n]*");
    std::regex const word("[A-Za-z]\\w*");
    std::set<std::string> names;
    for (std::sregex_iterator part(text.begin(), text.end(), marked), end; part != end; ++part) {
        auto const marks = part->str();
        names.insert(std::sregex_token_iterator(marks.begin(), marks.end(), word), {});
    }
    return names;
}

// What stands in these has names of its own.
std::set<std::string> const collections = {"sensors",    "frus",   "variables", "files",  "statistics",
                                           "enclosures", "drives", "tapes",     "volumes"};

// These hold values with their types, which whoever reads them checks.
std::set<std::string> const typedValues = {"properties", "keys", "return", "in", "out"};

void addMisspelt(std::vector<std::string>& found, Json const& facts, std::string const& place, bool isCollection)
{
    static auto const explained = explainedNames();
    static std::regex const fact("[a-z][A-Za-z0-9]*");
    bool const areFailures = place == "/failures"; // by operation, and by what is read
    for (auto const& [name, value] : facts.items()) {
        auto const pointer = place + "/" + name;
        bool const isFact = facts.is_object() && !isCollection && (areFailures || std::regex_match(name, fact));
        if (isFact && !explained.contains(name))
            found.push_back(pointer);
        if (value.is_structured() && !typedValues.contains(name))
            addMisspelt(found, value, pointer, !isCollection && (areFailures || collections.contains(name)));
    }
}

} // namespace

std::vector<std::string> findMisspeltFields(Json const& facts)
{
    std::vector<std::string> found;
    addMisspelt(found, facts, "", false);
    return found;
}

} // namespace machine
