#pragma once

#include "Logger.h"

#include <string>
#include <vector>

namespace ZMV {

// The flash plug-in of a package that has been unpacked into a folder, and the libraries that the package brings along
// for it: copied and loaded for as long as the object lives.
class PackageLibraries {
public:
    PackageLibraries(Logger const& logger, std::string const& unpacked, std::string const& plugin);
    ~PackageLibraries();
    PackageLibraries(PackageLibraries const&) = delete;
    PackageLibraries& operator=(PackageLibraries const&) = delete;

    // The name of a library of another package, still in the process, that would run in the place of one of these.
    // Empty when there is none.
    std::string const& stale() const { return _stale; }
    // Null when it can't be loaded, and dlerror tells why.
    void* plugin() const { return _plugin; }

private:
    void copyFrom(std::string const& folder);
    void copy(std::string const& source, std::string const& target);
    void* load(std::string const& name);
    std::string findStale(void* library) const;

    Logger const& _logger;
    std::string _unpacked;
    std::vector<std::string> _copies;
    std::vector<void*> _loaded;
    std::string _stale;
    void* _plugin = nullptr;
};

} // namespace ZMV
