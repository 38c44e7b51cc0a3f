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

char const* const plugin = "flash.so";

// Those of the C library fit only the loader that they were made with.
constexpr std::string_view hostLibraries[] = {LD_SO,         LIBC_SO,      LIBM_SO,  LIBDL_SO,
                                              LIBPTHREAD_SO, LIBRESOLV_SO, LIBRT_SO, LIBUTIL_SO};

// What a package brings along, to where its plug-in finds it.
void copyLibraries(Logger const& logger, std::string const& folder)
{
    std::error_code error;
    for (fs::directory_iterator file(folder, error), end; file != end; file.increment(error)) {
        auto const name = file->path().filename().string();
        if (name.find(".so") == name.npos || name == plugin || !file->is_regular_file(error) ||
            std::ranges::count(hostLibraries, name) > 0)
            continue;
        auto const target = host::path(libraryFolder) + "/" + name;
        if (!fs::copy_file(file->path(), target, fs::copy_options::overwrite_existing, error)) {
            logger.error("failed to write file %s", target.c_str());
            fs::remove(target, error);
        }
    }
}

// What the flasher answers, or why it hasn't been started. The answer comes through memory: a plug-in may close all
// descriptors or leave a daemon that keeps them, and an exit status may be taken by the object manager.
std::string answerOf(std::vector<std::string> command, int lock)
{
    std::array<char, 4096> answer = {"Flasher ended without an answer"};
    int const memory = memfd_create("answer", 0); // the flasher inherits it
    int error = memory >= 0 && pwrite(memory, answer.data(), answer.size(), 0) > 0 ? 0 : errno;
    command.insert(command.begin() + 1, std::to_string(memory));

    std::vector<char*> words, environment;
    for (auto& word : command)
        words.push_back(word.data());
    words.push_back(nullptr);
    for (char** variable = environ; *variable; ++variable)
        environment.push_back(*variable);
    auto libraries = "LD_LIBRARY_PATH=" + host::path(libraryFolder); // the last one counts
    if (auto const* const others = std::getenv("LD_LIBRARY_PATH"); others && *others)
        libraries += std::string(":") + others;
    environment.insert(environment.end(), {libraries.data(), nullptr});

    posix_spawn_file_actions_t streams;
    posix_spawn_file_actions_init(&streams);
    posix_spawn_file_actions_adddup2(&streams, lock, STDIN_FILENO);
    pid_t flasher;
    if (error == 0)
        error = posix_spawn(&flasher, words[0], &streams, nullptr, words.data(), environment.data());
    posix_spawn_file_actions_destroy(&streams);
    while (error == 0 && waitpid(flasher, nullptr, 0) < 0 && errno == EINTR) {
    }
    if (error == 0 && pread(memory, answer.data(), answer.size(), 0) < 0)
        error = errno;
    ::close(memory);
    return error == 0 ? answer.data() : "Failed to start flasher: " + std::string(std::strerror(error));
}

} // namespace

Outcome flash(Logger const& logger, std::string const& flasher, std::string const& unpacked,
              std::vector<std::string> arguments, int lock)
{
    auto const isFile = [](std::string const& path) { return fs::is_regular_file(path); };
    std::string const places[] = {unpacked + "/" + plugin, unpacked + "/lib/" + plugin};
    auto const* const place = std::ranges::find_if(places, isFile);
    if (place == std::end(places))
        return {installationFailed, "Failed to find flasher in FlashParcel"};

    for (auto const* folder : {"", "/lib"})
        copyLibraries(logger, unpacked + folder);
    arguments.insert(arguments.begin(), {flasher, *place});
    auto const answer = answerOf(arguments, lock);
    int result = 0;
    auto const [rest, error] = std::from_chars(answer.data(), answer.data() + answer.size(), result);
    if (error != std::errc())
        return {installationFailed, answer};
    if (*rest)
        logger.error("%s", rest + 1); // what the plug-in has thrown
    result = std::min(result, installationFailed);
    if (result > 0)
        return {result, "Flasher returned error code: " + std::to_string(result)};
    return {};
}

} // namespace ZMV
