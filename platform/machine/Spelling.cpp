#include "Spelling.h"

#include "explanation.h"

#include <regex>
#include <set>

namespace machine {

namespace {

// Returns all words that machines/README.md contains in backquotes or in a second-level heading ("## ...").
std::set<std::string> readExplainedNames()
{
    std::string const text = explanation;
    std::regex const quoteOrHeading("`[^`]*`|\n## [^\n]*");
    std::regex const word("[A-Za-z]\\w*");
    std::set<std::string> names;
    for (std::sregex_iterator match(text.begin(), text.end(), quoteOrHeading), end; match != end; ++match) {
        auto const matchedText = match->str();
        names.insert(std::sregex_token_iterator(matchedText.begin(), matchedText.end(), word), {});
    }
    return names;
}

// Fields whose members can have any name. An example is "drives", whose members are named by serial numbers or IDs.
std::set<std::string> const fieldsWithFreeNames = {"sensors",    "frus",   "variables", "files",  "statistics",
                                                   "enclosures", "drives", "tapes",     "volumes"};

// Fields of the section "cim" whose members can have any name. The simulated object manager checks the content of these
// fields itself.
std::set<std::string> const uncheckedFields = {"properties", "keys", "return", "in", "out"};

// Adds JSON pointers to `found` for all misspelt fields in a part of a server's description. `pointer` is the JSON
// pointer to this part.
void addMisspeltFields(std::vector<std::string>& found, Json const& part, std::string const& pointer, bool hasFreeNames)
{
    static auto const explainedNames = readExplainedNames();
    // The format of all field names. A member with another name, such as "04:00.0", isn't a field.
    static std::regex const fieldName("[a-z][A-Za-z0-9]*");
    bool const areFailures = pointer == "/failures"; // the members are named after operations, such as "BMC_open"
    for (auto const& [name, value] : part.items()) {
        auto const memberPointer = pointer + "/" + name;
        bool const isField = part.is_object() && !hasFreeNames && (areFailures || std::regex_match(name, fieldName));
        if (isField && !explainedNames.contains(name))
            found.push_back(memberPointer);
        if (value.is_structured() && !uncheckedFields.contains(name))
            addMisspeltFields(found, value, memberPointer,
                              !hasFreeNames && (areFailures || fieldsWithFreeNames.contains(name)));
    }
}

} // namespace

std::vector<std::string> findMisspeltFields(Json const& description)
{
    std::vector<std::string> found;
    addMisspeltFields(found, description, "", false);
    return found;
}

} // namespace machine
