#include "flash.h"

#include "host.h"
#include "workFiles.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <charconv>
#include <cstdlib>
#include <cstring>
#include <filesystem>

#include <gnu/lib-names.h>
#include <spawn.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace ZMV {

namespace {

char const* const pluginName = "flash.so";

// The libraries that belong to the C library. They only work with the dynamic loader that was built together with them.
// Flash plug-ins always run with the host's loader, so these libraries are never copied from a package.
constexpr std::string_view hostLibraries[] = {LD_SO,         LIBC_SO,      LIBM_SO,  LIBDL_SO,
                                              LIBPTHREAD_SO, LIBRESOLV_SO, LIBRT_SO, LIBUTIL_SO};

// Copies the package's shared libraries from sourceFolder to libraryFolder, where the flash plug-in finds them.
void copyLibraries(Logger const& logger, std::string const& sourceFolder)
{
    std::error_code error;
    for (fs::directory_iterator file(sourceFolder, error), end; file != end; file.increment(error)) {
        auto const name = file->path().filename().string();
        if (name.find(".so") == name.npos || name == pluginName || !file->is_regular_file(error) ||
            std::ranges::count(hostLibraries, name) > 0)
            continue;
        auto const target = host::resolvePath(libraryFolder) + "/" + name;
        if (!fs::copy_file(file->path(), target, fs::copy_options::overwrite_existing, error)) {
            logger.error("failed to write file %s", target.c_str());
            fs::remove(target, error);
        }
    }
}

// Runs ZMVFlasher with this command line and waits until it exits. Returns the answer of ZMVFlasher, whose format is
// described in flasher/main.cpp. If ZMVFlasher can't be started, or if the plug-in ends without an answer, returns an
// error message.
//
// The answer is passed in shared memory. A pipe is not suitable, because a plug-in may close all descriptors, or start
// a daemon that keeps them open. The exit status is not suitable either, because other code in the object manager may
// collect it first.
std::string runFlasher(std::vector<std::string> command, int lockDescriptor)
{
    std::array<char, 4096> answer = {"Flasher ended without an answer"};
    int const sharedMemory = memfd_create("answer", 0); // without MFD_CLOEXEC, since ZMVFlasher inherits it
    int error = sharedMemory >= 0 && pwrite(sharedMemory, answer.data(), answer.size(), 0) > 0 ? 0 : errno;
    command.insert(command.begin() + 1, std::to_string(sharedMemory));

    std::vector<char*> arguments, environment;
    for (auto& argument : command)
        arguments.push_back(argument.data());
    arguments.push_back(nullptr);
    for (char** variable = environ; *variable; ++variable)
        environment.push_back(*variable);
    // Add LD_LIBRARY_PATH at the end of the environment. If the object manager also has this variable, the environment
    // contains it twice, and the dynamic loader uses the last value. ZMVFlasher removes the last entry again, so that
    // programs started by the plug-in get the same environment as the object manager.
    auto libraryPath = "LD_LIBRARY_PATH=" + host::resolvePath(libraryFolder);
    if (auto const* const ownPath = std::getenv("LD_LIBRARY_PATH"); ownPath && *ownPath)
        libraryPath += std::string(":") + ownPath;
    environment.insert(environment.end(), {libraryPath.data(), nullptr});

    posix_spawn_file_actions_t fileActions;
    posix_spawn_file_actions_init(&fileActions);
    posix_spawn_file_actions_adddup2(&fileActions, lockDescriptor, STDIN_FILENO);
    pid_t flasher;
    if (error == 0)
        error = posix_spawn(&flasher, arguments[0], &fileActions, nullptr, arguments.data(), environment.data());
    posix_spawn_file_actions_destroy(&fileActions);
    while (error == 0 && waitpid(flasher, nullptr, 0) < 0 && errno == EINTR) {
    }
    if (error == 0 && pread(sharedMemory, answer.data(), answer.size(), 0) < 0)
        error = errno;
    ::close(sharedMemory);
    return error == 0 ? answer.data() : "Failed to start flasher: " + std::string(std::strerror(error));
}

} // namespace

Outcome runFlashPlugin(Logger const& logger, std::string const& flasherPath, std::string const& unpackFolder,
                       std::vector<std::string> arguments, int lockDescriptor)
{
    auto const isFile = [](std::string const& path) { return fs::is_regular_file(path); };
    std::string const possiblePaths[] = {unpackFolder + "/" + pluginName, unpackFolder + "/lib/" + pluginName};
    auto const* const pluginPath = std::ranges::find_if(possiblePaths, isFile);
    if (pluginPath == std::end(possiblePaths))
        return {installationFailed, "Failed to find flasher in FlashParcel"};

    for (auto const* subfolder : {"", "/lib"})
        copyLibraries(logger, unpackFolder + subfolder);
    arguments.insert(arguments.begin(), {flasherPath, *pluginPath});
    auto const answer = runFlasher(arguments, lockDescriptor);
    int result = 0;
    auto const [resultEnd, error] = std::from_chars(answer.data(), answer.data() + answer.size(), result);
    if (error != std::errc())
        return {installationFailed, answer}; // not a number, but a message: the plug-in wasn't called or didn't return
    if (*resultEnd)
        logger.error("%s", resultEnd + 1); // the exception that the plug-in has thrown
    // The highest error code that is reported for a plug-in is 7 (installationFailed).
    result = std::min(result, installationFailed);
    if (result > 0)
        return {result, "Flasher returned error code: " + std::to_string(result)};
    return {};
}

} // namespace ZMV
