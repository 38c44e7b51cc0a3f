#include "flash.h"

#include "admitLibraries.h"
#include "host.h"
#include "loadPackageLibrary.h"
#include "workFiles.h"

#include <dlfcn.h>

#include <algorithm>
#include <filesystem>
#include <memory>

namespace fs = std::filesystem;

namespace ZMV {

namespace {

char const* const plugin = "flash.so";

// The libraries that a package brings along for its plug-in: copied and loaded for as long as the object lives.
class PackageLibraries {
public:
    PackageLibraries(Logger const& logger, std::string const& unpacked, std::string const& flasher) : _logger(logger)
    {
        for (auto const* folder : {"", "/lib"})
            copyFrom(unpacked + folder);
        auto all = _copies;
        all.push_back(flasher);
        _stale = admitLibraries(all);
        if (_stale.empty())
            load();
    }
    ~PackageLibraries()
    {
        std::ranges::for_each(_loaded, dlclose);
        std::error_code ignored;
        for (auto const& copy : _copies)
            fs::remove(copy, ignored);
    }
    PackageLibraries(PackageLibraries const&) = delete;
    PackageLibraries& operator=(PackageLibraries const&) = delete;

    // The name of a library of another package that the plug-in would run with. None is loaded then.
    std::string const& stale() const { return _stale; }

private:
    void copyFrom(std::string const& folder)
    {
        std::error_code error;
        for (fs::directory_iterator file(folder, error), end; file != end; file.increment(error)) {
            auto const name = file->path().filename().string();
            if (name.find(".so") != name.npos && name != plugin && file->is_regular_file(error))
                copy(file->path(), host::path(libraryFolder) + "/" + name);
        }
    }

    void copy(std::string const& source, std::string const& target)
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

    // One may need another, in any order.
    void load()
    {
        bool const isFound = host::path(libraryFolder) == libraryFolder; // by its bare name
        auto waiting = _copies;
        auto const loadOne = [&](fs::path const& copy) {
            auto* const library = loadPackageLibrary(isFound ? copy.filename().c_str() : copy.c_str());
            if (library)
                _loaded.push_back(library);
            return library != nullptr;
        };
        while (std::erase_if(waiting, loadOne) > 0) {
        }
    }

    Logger const& _logger;
    std::string _stale;
    std::vector<std::string> _copies;
    std::vector<void*> _loaded;
};

using EntryPoint = int (*)(int count, char** arguments);

int call(Logger const& logger, EntryPoint entry, std::vector<std::string>& arguments)
{
    std::vector<char*> table;
    for (auto& argument : arguments) {
        argument.resize(longestArgument); // the plug-in may write there
        table.push_back(argument.data());
    }
    table.push_back(nullptr);
    try {
        return entry(static_cast<int>(arguments.size()), table.data());
    } catch (std::exception const& exception) {
        logger.error("Flasher exception %s", exception.what());
    } catch (...) {
        logger.error("Flasher unknown exception");
    }
    return installationFailed;
}

} // namespace

Outcome flash(Logger const& logger, std::string const& unpacked, std::vector<std::string> arguments)
{
    auto const isFile = [](std::string const& path) { return fs::is_regular_file(path); };
    std::string const places[] = {unpacked + "/" + plugin, unpacked + "/lib/" + plugin};
    auto const* const place = std::ranges::find_if(places, isFile);
    if (place == std::end(places))
        return {installationFailed, "Failed to find flasher in FlashParcel"};

    PackageLibraries const libraries(logger, unpacked, *place);
    if (!libraries.stale().empty())
        return {installationFailed, "Restart the object manager first: it still holds an earlier " + libraries.stale()};
    std::unique_ptr<void, int (*)(void*)> const library(dlopen(place->c_str(), RTLD_LAZY), dlclose);
    if (!library)
        return {installationFailed, std::string("Failed to load FlashParcel: ") + dlerror()};
    auto const entry = reinterpret_cast<EntryPoint>(dlsym(library.get(), "esxi_flash"));
    if (!entry)
        return {installationFailed, std::string("Failed to find flasher in FlashParcel: ") + dlerror()};
    int const result = std::min(call(logger, entry, arguments), installationFailed);
    if (result > 0)
        return {result, "Flasher returned error code: " + std::to_string(result)};
    return {};
}

} // namespace ZMV
