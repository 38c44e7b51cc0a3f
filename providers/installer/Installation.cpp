#include "Installation.h"

#include "PackageTools.h"
#include "attached.h"
#include "flash.h"

#include <dlfcn.h>

#include <algorithm>
#include <array>
#include <filesystem>

namespace ZMV {

namespace {

// The folder of this plug-in. Looked for while that is loaded, as its own name may begin in the working folder.
std::filesystem::path const folder = [] {
    Dl_info plugin;
    std::error_code none;
    dladdr(&folder, &plugin);
    return std::filesystem::canonical(plugin.dli_fname, none).parent_path();
}();

// Null, with the reason in the log, when there are none.
PackageTools const* loadPackageTools(Logger const& logger)
{
    auto const place = folder / PACKAGE_TOOLS;
    auto* const library = dlopen(place.c_str(), RTLD_NOW); // for good: its libraries can't all be unloaded
    auto* const tools = library ? dlsym(library, "packageTools") : nullptr;
    if (!tools)
        logger.error("%s", dlerror());
    return static_cast<PackageTools const*>(tools);
}

// The detached signature beside a package; empty when there is none, or something too long to be one.
std::string downloadSignature(PackageTools const& tools, Logger const& logger, std::string const& address,
                              std::stop_token const& stop)
{
    std::array<char, 4096> bytes;
    File const file(fmemopen(bytes.data(), bytes.size(), "w"), std::fclose);
    if (tools.download(logger, address + ".sig", file.get(), stop).code != 0)
        return {};
    return {bytes.data(), static_cast<size_t>(std::ftell(file.get()))};
}

} // namespace

Installation::Installation(Logger const& logger, CmpiCpp::CmpiContext const& context, InstallRequest const& request)
    : _logger(logger), _request(request)
{
    for (auto const* name :
         {marker::threadAttached, marker::downloadDone, marker::executionDone, marker::cancelRequested})
        marker::remove(name);
    _request.files.prepare();
    _thread = std::jthread(attached(context, [this](auto const&, std::stop_token const& stop) { run(stop); }));
    _phase.wait(Phase::starting);
    marker::remove(marker::threadAttached);
}

void Installation::stop()
{
    marker::put(marker::cancelRequested);
    _thread.request_stop();
}

void Installation::run(std::stop_token const& stop)
{
    marker::put(marker::threadAttached);
    _phase = Phase::downloading;
    _phase.notify_one();

    auto const* const tools = loadPackageTools(_logger);
    auto const package = createFile(_request.files.package, 0700);
    if (!tools)
        _outcome = {downloadFailed, "Failed to setup for download"};
    else if (!package)
        _outcome = {downloadFailed, "Failed to save downloaded file."};
    else
        _outcome = tools->download(_logger, _request.address, package.get(), stop);
    auto const signature = _outcome.code == 0 ? downloadSignature(*tools, _logger, _request.address, stop) : "";

    bool const cancelled = stop.stop_requested();
    if (cancelled) {
        marker::remove(marker::cancelRequested);
    } else {
        marker::put(marker::downloadDone);
        _phase = Phase::installing;
        if (_outcome.code == 0)
            _outcome = install(*tools, package.get(), signature);
    }
    _request.files.cleanUp();
    marker::put(marker::executionDone);
    _phase = cancelled ? Phase::cancelled : Phase::ended;
}

Outcome Installation::install(PackageTools const& tools, std::FILE* package, std::string const& signature) const
{
    auto const& files = _request.files;
    std::vector<std::string> arguments = {files.package, "-y", files.unpacked};
    arguments.insert(arguments.end(), _request.options.begin(), _request.options.end());
    try {
        if (std::ranges::any_of(arguments, [](auto const& each) { return each.size() > longestArgument; }))
            return {installationFailed, "Package name too long"};
        if (!tools.isSigned(_logger, package, signature))
            return {installationFailed, "Failed to verify package"};
        if (!tools.unpackPackage(_logger, package, files.unpacked))
            return {installationFailed, "Failed to unpack"};
        return flash(_logger, folder / "ZMVFlasher", files.unpacked, arguments, fileno(_request.lock.get()));
    } catch (std::exception const& exception) {
        return {installationFailed, std::string("Failed to unpack: ") + exception.what()};
    }
}

} // namespace ZMV
