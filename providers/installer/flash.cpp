#include "flash.h"

#include "PackageLibraries.h"

#include <dlfcn.h>

#include <algorithm>
#include <filesystem>

namespace fs = std::filesystem;

namespace ZMV {

namespace {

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
    std::string const places[] = {unpacked + "/flash.so", unpacked + "/lib/flash.so"};
    auto const* const place = std::ranges::find_if(places, isFile);
    if (place == std::end(places))
        return {installationFailed, "Failed to find flasher in FlashParcel"};

    PackageLibraries const libraries(logger, unpacked, *place);
    if (!libraries.stale().empty())
        return {installationFailed, "Restart the object manager first: it still holds an earlier " + libraries.stale()};
    if (!libraries.plugin())
        return {installationFailed, std::string("Failed to load FlashParcel: ") + dlerror()};
    auto const entry = reinterpret_cast<EntryPoint>(dlsym(libraries.plugin(), "esxi_flash"));
    if (!entry)
        return {installationFailed, std::string("Failed to find flasher in FlashParcel: ") + dlerror()};
    int const result = std::min(call(logger, entry, arguments), installationFailed);
    if (result > 0)
        return {result, "Flasher returned error code: " + std::to_string(result)};
    return {};
}

} // namespace ZMV
