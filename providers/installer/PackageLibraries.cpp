#include "PackageLibraries.h"

#include "host.h"
#include "loadPackageLibrary.h"
#include "workFiles.h"

#include <dlfcn.h>
#include <link.h>

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <map>
#include <ranges>
#include <set>
#include <sstream>

namespace fs = std::filesystem;

namespace ZMV {

namespace {

struct Remainder {
    std::string name; // relative to the folder of its package, unless it was copied
    std::ifstream file;
};

// The libraries of earlier packages that are still in the process, by their places. C++ libraries often stay, whatever
// is closed. The loader gives them to whoever needs a library of that name, and a variable of their inline functions to
// whoever has one of that name.
std::map<std::string, Remainder> remainders;

int remember(dl_phdr_info* library, size_t, void* package)
{
    std::string const place = library->dlpi_name;
    auto const folder = *static_cast<std::string const*>(package) + "/";
    bool const isUnpacked = place.starts_with(folder);
    if (isUnpacked || place.starts_with(host::path(libraryFolder) + "/"))
        remainders.emplace(place, Remainder{isUnpacked ? place.substr(folder.size()) : place, std::ifstream(place)});
    return 0;
}

bool isLoaded(std::string const& place)
{
    auto* const library = dlopen(place.c_str(), RTLD_LAZY | RTLD_NOLOAD);
    return library && dlclose(library) == 0;
}

void forgetWhatHasGone()
{
    // Some stay until their thread has ended and a library is closed then, which the first look does.
    std::erase_if(remainders, [](auto const& each) { return !isLoaded(each.first) || !isLoaded(each.first); });
}

// False when one of them can't be read.
bool areEqual(std::ifstream& one, std::ifstream const& other)
{
    std::ostringstream first, second;
    one.seekg(0);
    first << one.rdbuf();
    second << other.rdbuf();
    return first && second && first.view() == second.view();
}

// Variables of the standard library are the same for all.
bool isStandard(char const* name)
{
    return std::strncmp(name, "_Z", 2) == 0 && name[2 + std::strspn(name + 2, "GKNVZ")] == 'S';
}

// The places of a library and of those that it takes anything from.
std::set<std::string> sourcesOf(void* library)
{
    link_map const* self = nullptr;
    dlinfo(library, RTLD_DI_LINKMAP, &self);
    std::map<ElfW(Sxword), ElfW(Addr)> header;
    for (auto const* entry = self->l_ld; entry->d_tag != DT_NULL; ++entry)
        header[entry->d_tag] = entry->d_un.d_ptr;

    std::set<std::string> places = {self->l_name};
    auto const* name = reinterpret_cast<char const*>(header[DT_STRTAB]);
    for (auto const* const end = name + header[DT_STRSZ]; name < end; name += std::strlen(name) + 1)
        if (Dl_info source; !isStandard(name) && dladdr(dlsym(library, name), &source) != 0)
            places.insert(source.dli_fname);
    return places;
}

} // namespace

PackageLibraries::PackageLibraries(Logger const& logger, std::string const& unpacked, std::string const& plugin)
    : _logger(logger), _unpacked(unpacked)
{
    forgetWhatHasGone();
    for (auto const* folder : {"", "/lib"})
        copyFrom(unpacked + folder);

    bool const isFound = host::path(libraryFolder) == libraryFolder; // by its bare name
    auto const loadOne = [&](std::string const& place) {
        return load(isFound ? fs::path(place).filename().string() : place) != nullptr;
    };
    auto waiting = _copies;
    while (std::erase_if(waiting, loadOne) > 0) { // one may need another, in any order
    }
    _plugin = load(plugin);
}

PackageLibraries::~PackageLibraries()
{
    std::ranges::for_each(_loaded | std::views::reverse, dlclose);
    dl_iterate_phdr(remember, &_unpacked);
    std::error_code ignored;
    for (auto const& copy : _copies)
        fs::remove(copy, ignored);
}

void PackageLibraries::copyFrom(std::string const& folder)
{
    std::error_code error;
    for (fs::directory_iterator file(folder, error), end; file != end; file.increment(error)) {
        auto const name = file->path().filename().string();
        if (name.find(".so") != name.npos && name != "flash.so" && file->is_regular_file(error))
            copy(file->path(), host::path(libraryFolder) + "/" + name);
    }
}

void PackageLibraries::copy(std::string const& source, std::string const& target)
{
    std::error_code error;
    fs::remove(target, error);
    if (fs::copy_file(source, target, error)) {
        _copies.push_back(target);
        return;
    }
    _logger.error("failed to write file %s", target.c_str());
    fs::remove(target, error);
}

void* PackageLibraries::load(std::string const& name)
{
    auto* const library = _stale.empty() ? loadPackageLibrary(name.c_str()) : nullptr;
    if (library) {
        _loaded.push_back(library);
        _stale = findStale(library);
    }
    return library;
}

std::string PackageLibraries::findStale(void* library) const
{
    for (auto const& place : sourcesOf(library)) {
        auto const earlier = remainders.find(place);
        if (earlier != remainders.end() &&
            !areEqual(earlier->second.file, std::ifstream(fs::path(_unpacked) / earlier->second.name)))
            return fs::path(place).filename();
    }
    return "";
}

} // namespace ZMV
