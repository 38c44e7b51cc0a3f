/*
 * Keeps a map from each class to its direct superclass, and a list of the classes that providers
 * publish. The constructor feeds the built-in text and then the sorted files of a folder to one
 * line parser, which passes each class definition to addClass(). That function rejects
 * contradictions and cycles, so the lookups can follow the chain of superclasses to its end.
 * Nothing is added after construction, so the pointers into the list that the find functions
 * return stay valid while the registry exists.
 */
#include "Registry.h"

#include "cimSchema.h"
#include "objects.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <ranges>
#include <sstream>
#include <strings.h>

namespace cimom {

// Names that differ only in case are equivalent keys, so ZMV_Fan and zmv_fan share one entry.
bool Registry::NameOrder::operator()(std::string const& left, std::string const& right) const
{
    return strcasecmp(left.c_str(), right.c_str()) < 0;
}

Registry::Registry(std::filesystem::path const& folder)
{
    std::istringstream standardClasses(hostClasses);
    readClasses(standardClasses, "cim.classes");

    std::vector<std::filesystem::path> files;
    std::error_code ignoredError;
    for (auto const& entry : std::filesystem::directory_iterator(folder, ignoredError))
        if (entry.path().extension() == ".classes")
            files.push_back(entry.path());
    // The directory is iterated in an unspecified order. Sorting makes the order of the published
    // classes, and the line at which a conflict is reported, reproducible.
    std::sort(files.begin(), files.end());
    for (auto const& file : files) {
        std::ifstream text(file);
        readClasses(text, file);
    }
}

void Registry::readClasses(std::istream& text, std::filesystem::path const& file)
{
    // The check of provider names below covers only this many classes. So a provider can have
    // several "provider" lines in one file, for example for two namespaces, but can't reuse a name
    // under which an earlier file publishes classes.
    auto const classesOfOtherFiles = _publishedClasses.size();
    PublishedClass provider; // publishes the classes on the following lines; className isn't used
    std::string line;
    for (int lineNumber = 1; std::getline(text, line); ++lineNumber) {
        std::istringstream withoutComment(line.substr(0, line.find('#')));
        std::vector<std::string> const words{std::istream_iterator<std::string>(withoutComment), {}};
        try {
            if (words.size() == 4 && words[0] == "provider") {
                provider = {{}, words[3], words[1], file.parent_path() / words[2]};
                if (std::ranges::count(_publishedClasses | std::views::take(classesOfOtherFiles), words[1],
                                       &PublishedClass::provider) > 0)
                    throw std::runtime_error(words[1] + " is the name of another provider");
            } else if (words.size() == 1 && words[0] == "host")
                provider = {};
            else if (words.size() == 2)
                addClass({words[0], provider.nameSpace, provider.provider, provider.library}, words[1]);
            else if (!words.empty())
                throw std::runtime_error("expected a class with its superclass, a provider, or \"host\"");
        } catch (std::runtime_error const& error) {
            throw std::runtime_error(file.string() + ":" + std::to_string(lineNumber) + ": " + error.what());
        }
    }
}

void Registry::addClass(PublishedClass const& newClass, std::string const& superclass)
{
    // This check must come before the insertion, because isA() would recurse endlessly in a cycle.
    // If "A B" is registered, the line "B A" fails here, since A is derived from B already.
    if (isA(superclass, newClass.className))
        throw std::runtime_error(newClass.className + " would be its own superclass");
    // Makes the superclass known even if it has no line of its own yet. emplace() leaves an
    // existing entry alone, and a later line can still fill in the empty superclass.
    _superclasses.emplace(superclass, "");
    auto& knownSuperclass = _superclasses[newClass.className];
    if (!knownSuperclass.empty() && !isSameName(knownSuperclass, superclass))
        throw std::runtime_error(newClass.className + " has the superclass " + knownSuperclass + " already");
    knownSuperclass = superclass;
    if (newClass.provider.empty())
        return;
    // A class can be published again in another namespace, but just once in each.
    if (auto const* existing = findPublishedClass(newClass.nameSpace, newClass.className))
        throw std::runtime_error(newClass.className + " is published by " + existing->provider + " already");
    _publishedClasses.push_back(newClass);
}

bool Registry::hasClass(std::string const& className) const
{
    return _superclasses.contains(className);
}

bool Registry::isA(std::string const& className, std::string const& superclass) const
{
    if (isSameName(className, superclass))
        return true;
    auto const found = _superclasses.find(className);
    return found != _superclasses.end() && !found->second.empty() && isA(found->second, superclass);
}

Registry::PublishedClass const* Registry::findPublishedClass(std::string const& nameSpace,
                                                             std::string const& className) const
{
    auto const found = std::ranges::find_if(_publishedClasses, [&](PublishedClass const& published) {
        return isSameName(published.className, className) && isSameName(published.nameSpace, nameSpace);
    });
    return found == _publishedClasses.end() ? nullptr : &*found;
}

std::vector<Registry::PublishedClass const*> Registry::findPublishedSubclasses(std::string const& nameSpace,
                                                                               std::string const& superclass) const
{
    std::vector<PublishedClass const*> subclasses;
    for (auto const& published : _publishedClasses)
        if (isSameName(published.nameSpace, nameSpace) && isA(published.className, superclass))
            subclasses.push_back(&published);
    return subclasses;
}

} // namespace cimom
