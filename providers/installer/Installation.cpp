#include "Installation.h"

#include "PackageTools.h"
#include "ZMVUtil.h"
#include "flash.h"

#include <dlfcn.h>

#include <algorithm>
#include <array>
#include <filesystem>

namespace ZMV {

namespace {

// The folder of the provider's own library. It is determined while the library is loaded, because the library's path
// may be relative to the working folder, which can change later.
std::filesystem::path const providerFolder = [] {
    Dl_info library;
    std::error_code ignored;
    dladdr(&providerFolder, &library);
    return std::filesystem::canonical(library.dli_fname, ignored).parent_path();
}();

// Loads the library ZMVPackageTools. Returns null and logs the reason if the library can't be loaded.
PackageTools const* loadPackageTools(Logger const& logger)
{
    auto const path = providerFolder / PACKAGE_TOOLS;
    // The library is never closed, since some of the libraries that it depends on can't be unloaded.
    auto* const library = dlopen(path.c_str(), RTLD_NOW);
    auto* const tools = library ? dlsym(library, "packageTools") : nullptr;
    if (!tools)
        logger.error("%s", dlerror());
    return static_cast<PackageTools const*>(tools);
}

// Downloads the detached signature of a package. Returns an empty string if the download fails or if the file is too
// long for a signature.
std::string downloadSignature(PackageTools const& tools, Logger const& logger, std::string const& packageUrl,
                              std::stop_token const& stop)
{
    std::array<char, 4096> buffer;
    File const file(fmemopen(buffer.data(), buffer.size(), "w"), std::fclose);
    if (tools.download(logger, packageUrl + ".sig", file.get(), stop).code != 0)
        return {};
    return {buffer.data(), static_cast<size_t>(std::ftell(file.get()))};
}

} // namespace

Installation::Installation(Logger const& logger, InstallRequest const& request) : _logger(logger), _request(request)
{
    for (auto const* path :
         {marker::threadAttached, marker::downloadDone, marker::executionDone, marker::cancelRequested})
        marker::remove(path);
    _request.files.removeOldResults();
    _thread = std::jthread([this](std::stop_token const& stop) { downloadAndInstall(stop); });
    _phase.wait(Phase::starting);
    marker::remove(marker::threadAttached);
}

void Installation::cancelDownload()
{
    marker::create(marker::cancelRequested);
    _thread.request_stop();
}

void Installation::downloadAndInstall(std::stop_token const& stop)
{
    marker::create(marker::threadAttached);
    _phase = Phase::downloading;
    _phase.notify_one();

    auto const* const tools = loadPackageTools(_logger);
    auto const package = createFile(_request.files.packageFile, 0700);
    if (!tools)
        _outcome = {downloadFailed, "Failed to setup for download"};
    else if (!package)
        _outcome = {downloadFailed, "Failed to save downloaded file."};
    else
        _outcome = tools->download(_logger, _request.url, package.get(), stop);
    auto const signature = _outcome.code == 0 ? downloadSignature(*tools, _logger, _request.url, stop) : "";

    CmpiCpp::CmpiBroker::Work const work(_broker);
    bool const isCancelled = stop.stop_requested() || !work.isAllowed();
    if (isCancelled) {
        marker::remove(marker::cancelRequested);
    } else {
        marker::create(marker::downloadDone);
        _phase = Phase::installing;
        if (_outcome.code == 0)
            _outcome = installPackage(*tools, package.get(), signature);
    }
    _request.files.savePluginLogAndCleanUp();
    marker::create(marker::executionDone);
    _phase = isCancelled ? Phase::cancelled : Phase::ended;
}

Outcome Installation::installPackage(PackageTools const& tools, std::FILE* package, std::string const& signature) const
{
    auto const& files = _request.files;
    std::vector<std::string> arguments = {files.packageFile, "-y", files.unpackFolder};
    arguments.insert(arguments.end(), _request.pluginArguments.begin(), _request.pluginArguments.end());
    try {
        if (std::ranges::any_of(arguments,
                                [](auto const& argument) { return argument.size() > maxPluginArgumentLength; }))
            return {installationFailed, "Package name too long"};
        if (!tools.hasValidSignature(_logger, package, signature))
            return {installationFailed, "Failed to verify package"};
        if (!tools.unpackPackage(_logger, package, files.unpackFolder))
            return {installationFailed, "Failed to unpack"};
        return runFlashPlugin(_logger, providerFolder / "ZMVFlasher", files.unpackFolder, arguments,
                              fileno(_request.lock.get()));
    } catch (std::exception const& exception) {
        return {installationFailed, std::string("Failed to unpack: ") + exception.what()};
    }
}

} // namespace ZMV
