#include "admitLibraries.h"

#include <dlfcn.h>
#include <link.h>

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <span>
#include <sstream>

namespace ZMV {

namespace {

// The loader goes by names: whoever asks for one is given what is in the process already, wherever that has come from.
struct Library {
    size_t content;               // a hash of it
    std::set<std::string> names;  // its own, and those of variables that headers define
    std::set<std::string> needed; // those of other libraries
};

// Those of the packages so far, by their places. C++ libraries often stay in the process, whatever is closed.
std::map<std::string, Library> earlier;

bool isLoaded(std::string const& place)
{
    auto* const library = dlopen(place.c_str(), RTLD_LAZY | RTLD_NOLOAD);
    return library && dlclose(library) == 0;
}

// None when they don't lie in the file.
template <class Entry>
std::span<Entry const> entries(std::string const& file, size_t offset, size_t size)
{
    if (offset % alignof(Entry) != 0 || offset > file.size() || size > file.size() - offset)
        return {};
    return {reinterpret_cast<Entry const*>(file.data() + offset), size / sizeof(Entry)};
}

// Variables of the standard library are the same for all, "_ZNSt..." and the like. Only the tables of std::visit are
// not: they lead to the visitors.
bool isStandard(std::string const& variable)
{
    return variable.starts_with("_Z") && variable[2 + std::strspn(&variable[2], "GKNVZ")] == 'S' &&
           !variable.ends_with("_S_vtableE");
}

Library read(std::string const& place)
{
    std::ostringstream content;
    content << std::ifstream(place).rdbuf();
    auto const file = std::move(content).str();
    auto const fileName = std::filesystem::path(place).filename();
    bool const isPlugin = fileName == "flash.so"; // loaded by its path, so nobody asks for its own names
    Library library = {std::hash<std::string>()(file), {}, {}};
    if (!isPlugin)
        library.names.insert(fileName);

    std::span<ElfW(Shdr) const> sections;
    for (auto const& header : entries<ElfW(Ehdr)>(file, 0, sizeof(ElfW(Ehdr))))
        sections = entries<ElfW(Shdr)>(file, header.e_shoff, header.e_shnum * sizeof(ElfW(Shdr)));
    for (auto const& section : sections) {
        auto const nameAt = [&](size_t offset) -> std::string {
            auto const names = section.sh_link < sections.size() ? sections[section.sh_link].sh_offset : 0;
            return file.c_str() + std::min(names + offset, file.size());
        };
        if (section.sh_type == SHT_DYNAMIC)
            for (auto const& entry : entries<ElfW(Dyn)>(file, section.sh_offset, section.sh_size)) {
                if (entry.d_tag == DT_NEEDED)
                    library.needed.insert(nameAt(entry.d_un.d_val));
                if (entry.d_tag == DT_SONAME && !isPlugin)
                    library.names.insert(nameAt(entry.d_un.d_val));
            }
        if (section.sh_type == SHT_DYNSYM)
            for (auto const& symbol : entries<ElfW(Sym)>(file, section.sh_offset, section.sh_size))
                if (ELF64_ST_BIND(symbol.st_info) == STB_GNU_UNIQUE && !isStandard(nameAt(symbol.st_name)))
                    library.names.insert(nameAt(symbol.st_name));
    }
    return library;
}

} // namespace

std::string admitLibraries(std::vector<std::string> const& places)
{
    // Some stay until their thread has ended and a library is closed then, which the first look does.
    std::erase_if(earlier, [](auto const& each) { return !isLoaded(each.first) || !isLoaded(each.first); });

    std::map<std::string, Library> libraries;
    for (auto const& place : places)
        libraries.emplace(place, read(place));
    for (auto const& [place, old] : earlier) {
        auto const isSame = [&](auto const& each) { return each.second.content == old.content; };
        auto const isOld = [&](std::string const& name) { return old.names.contains(name); };
        auto const asksForIt = [&](auto const& each) {
            return std::ranges::any_of(each.second.names, isOld) || std::ranges::any_of(each.second.needed, isOld);
        };
        if (std::ranges::none_of(libraries, isSame) && std::ranges::any_of(libraries, asksForIt))
            return std::filesystem::path(place).filename();
    }
    earlier.merge(libraries);
    return "";
}

} // namespace ZMV
