#include "Registry.h"

#include "hostClasses.h"
#include "objects.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <ranges>
#include <sstream>
#include <strings.h>

namespace cimom {

bool Registry::NameOrder::operator()(std::string const& left, std::string const& right) const
{
    return strcasecmp(left.c_str(), right.c_str()) < 0;
}

Registry::Registry(std::filesystem::path const& folder)
{
    std::istringstream standard(hostClasses);
    read(standard, "cim.classes");

    std::vector<std::filesystem::path> files;
    std::error_code none;
    for (auto const& entry : std::filesystem::directory_iterator(folder, none))
        if (entry.path().extension() == ".classes")
            files.push_back(entry.path());
    std::sort(files.begin(), files.end());
    for (auto const& file : files) {
        std::ifstream lines(file);
        read(lines, file);
    }
}

void Registry::read(std::istream& lines, std::filesystem::path const& file)
{
    auto const others = _published.size(); // of other files
    Published entry;
    std::string line;
    for (int number = 1; std::getline(lines, line); ++number) {
        std::istringstream text(line.substr(0, line.find('#')));
        std::vector<std::string> const words{std::istream_iterator<std::string>(text), {}};
        try {
            if (words.size() == 4 && words[0] == "provider") {
                entry = {{}, words[3], words[1], file.parent_path() / words[2]};
                if (std::ranges::count(_published | std::views::take(others), words[1], &Published::provider) > 0)
                    throw std::runtime_error(words[1] + " is the name of another plug-in");
            } else if (words.size() == 1 && words[0] == "host")
                entry = {};
            else if (words.size() == 2)
                add({words[0], entry.nameSpace, entry.provider, entry.library}, words[1]);
            else if (!words.empty())
                throw std::runtime_error("neither a class with its superclass nor a provider");
        } catch (std::runtime_error const& error) {
            throw std::runtime_error(file.string() + ":" + std::to_string(number) + ": " + error.what());
        }
    }
}

void Registry::add(Published const& entry, std::string const& superclass)
{
    if (isA(superclass, entry.className))
        throw std::runtime_error(entry.className + " would stand above itself");
    _superclasses.emplace(superclass, "");
    auto& known = _superclasses[entry.className];
    if (!known.empty() && !sameName(known, superclass))
        throw std::runtime_error(entry.className + " stands below " + known + " already");
    known = superclass;
    if (entry.provider.empty())
        return;
    if (auto const* other = publisher(entry.nameSpace, entry.className))
        throw std::runtime_error(entry.className + " is published by " + other->provider + " already");
    _published.push_back(entry);
}

bool Registry::knows(std::string const& className) const
{
    return _superclasses.contains(className);
}

bool Registry::isA(std::string const& className, std::string const& superclass) const
{
    if (sameName(className, superclass))
        return true;
    auto const found = _superclasses.find(className);
    return found != _superclasses.end() && !found->second.empty() && isA(found->second, superclass);
}

Registry::Published const* Registry::publisher(std::string const& nameSpace, std::string const& className) const
{
    auto const found = std::ranges::find_if(_published, [&](Published const& entry) {
        return sameName(entry.className, className) && sameName(entry.nameSpace, nameSpace);
    });
    return found == _published.end() ? nullptr : &*found;
}

std::vector<Registry::Published const*> Registry::published(std::string const& nameSpace,
                                                            std::string const& superclass) const
{
    std::vector<Published const*> found;
    for (auto const& entry : _published)
        if (sameName(entry.nameSpace, nameSpace) && isA(entry.className, superclass))
            found.push_back(&entry);
    return found;
}

} // namespace cimom
