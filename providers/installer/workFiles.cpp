#include "workFiles.h"

#include "ZMVUtil.h"
#include "host.h"
#include "refuse.h"

#include <cerrno>
#include <cstring>
#include <dirent.h>
#include <fcntl.h>
#include <filesystem>
#include <memory>
#include <sys/file.h>
#include <sys/mount.h>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace ZMV {

namespace {

std::string const persistentFolder = "/var/tlv/ZMVQKInstaller";
std::string const temporaryFolder = "/tmp/tlv/ZMVQKInstaller";

// Why others could change what stands in a folder; null when they can't. In one on the way to it they may make names of
// their own, as in "/tmp", but not take others away. A link on the way counts for itself, not for where it leads.
char const* weaknessOf(fs::path const& folder, bool isOnTheWay)
{
    struct stat status;
    if (lstat(folder.c_str(), &status) != 0)
        return std::strerror(errno);
    bool const isLink = isOnTheWay && S_ISLNK(status.st_mode);
    if (!S_ISDIR(status.st_mode) && !isLink)
        return "it is no folder";
    if (status.st_uid != geteuid() && !(isOnTheWay && status.st_uid == 0))
        return "it belongs to another user";
    bool const isShared = (status.st_mode & S_IWOTH) || ((status.st_mode & S_IWGRP) && status.st_gid != getegid());
    bool const keepsNames = isOnTheWay && (status.st_mode & S_ISVTX);
    return isShared && !keepsNames && !isLink ? "others may write there" : nullptr;
}

// The path with the first link in it replaced by where that leads; empty when there is none.
fs::path followFirstLink(fs::path const& path)
{
    fs::path way;
    for (auto part = path.begin(); part != path.end(); ++part) {
        way /= *part;
        if (fs::is_symlink(way)) {
            way = way.parent_path() / fs::read_symlink(way);
            while (++part != path.end())
                way /= *part;
            return way;
        }
    }
    return {};
}

// Whether only this process can change what stands in a folder of the host. If not, the log tells why.
bool isSafe(Logger const& logger, std::string const& name)
{
    auto const isWeak = [&](fs::path const& folder, bool isOnTheWay) {
        auto const* const weakness = weaknessOf(folder, isOnTheWay);
        if (weakness)
            logger.error("no work folder %s: %s: %s", name.c_str(), folder.c_str(), weakness);
        return weakness != nullptr;
    };
    auto const root = fs::path(host::path(""));
    auto const path = fs::path(host::path(name));
    std::error_code leadsNowhere;
    // Below "/var" a link can only be root's own.
    auto const place = name.starts_with("/var/") ? fs::canonical(path, leadsNowhere) : path;
    if (isWeak(leadsNowhere ? path : place, false) || leadsNowhere)
        return false;
    for (auto way = path; !way.empty(); way = followFirstLink(way))
        for (auto each = way; each != root && each.has_relative_path(); each = each.parent_path())
            if (isWeak(each, true))
                return false;
    return true;
}

void makeFolder(Logger const& logger, std::string const& name)
{
    bool const exists = mkdir(host::path(name).c_str(), 0770) == 0 || errno == EEXIST;
    if (!exists)
        logger.error("no work folder %s: %s", name.c_str(), std::strerror(errno));
    if (!exists || !isSafe(logger, name))
        refuse(logger, CMPI_RC_ERROR_SYSTEM, "_invokeMethod InstallFromURI() failed to create directory!");
}

// Takes away what is mounted there, but nothing of what is on it.
bool unmount(char const* place)
{
    // Private first: with "/dev" mounted there, the host would lose all that is mounted below its own.
    return mount(nullptr, place, nullptr, MS_REC | MS_PRIVATE, nullptr) == 0 &&
           umount2(place, MNT_DETACH | UMOUNT_NOFOLLOW) == 0;
}

// Removes what a folder holds, but nothing of a disk that a flash plug-in or its programs have left mounted there.
void removeEntries(fs::path const& folder)
{
    // Held open: on a disk of the administrator others may own folders, and swap them for links meanwhile.
    int const held = open(folder.c_str(), O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
    std::unique_ptr<DIR, int (*)(DIR*)> const entries(fdopendir(held), closedir);
    while (auto const* const entry = entries ? readdir(entries.get()) : nullptr) {
        std::string const name = entry->d_name;
        if (name == "." || name == "..")
            continue;
        auto const path = "/proc/self/fd/" + std::to_string(held) + "/" + name;
        std::error_code failure;
        while (!fs::remove(path, failure) && failure == std::errc::device_or_resource_busy && unmount(path.c_str())) {
        }
        if (failure != std::errc::directory_not_empty)
            continue;
        removeEntries(path);
        fs::remove(path, failure);
    }
}

// All that a job works with, other than its results. A disk that the administrator has mounted there stays.
void removeWork()
{
    auto const temporary = host::path(temporaryFolder);
    std::error_code error;
    fs::remove(temporary, error);
    // Where others may write, they could lead the removal elsewhere; such a disk is refused.
    if (error != std::errc::device_or_resource_busy || !weaknessOf(temporary, false)) {
        removeEntries(temporary);
        fs::remove(temporary, error);
    }
    removeEntries(host::path(libraryFolder) + "/."); // it may be root's link
}

// Where every plug-in tells of its work while it runs.
std::string runningStatusFile()
{
    return host::path("/var/tlv/Component.log");
}

// The last part of the address; its credentials don't count, even when there is nothing else.
std::string packageName(std::string const& address)
{
    auto const shown = maskCredentials(address);
    return shown.substr(shown.rfind('/') + 1);
}

} // namespace

File takeWorkFolders(Logger const& logger)
{
    for (std::string const name : {"/var/tlv", "/tmp/tlv", libraryFolder, persistentFolder.c_str()})
        makeFolder(logger, name);
    File lock(std::fopen(host::path(persistentFolder).c_str(), "re"), [](std::FILE* folder) {
        flock(fileno(folder), LOCK_UN); // a process that the object manager has forked meanwhile would keep it
        return std::fclose(folder);
    });
    if (!lock || flock(fileno(lock.get()), LOCK_EX | LOCK_NB) != 0) {
        logger.error("no work folder %s: %s", persistentFolder.c_str(),
                     errno == EWOULDBLOCK ? "an earlier update is still at work" : std::strerror(errno));
        return {nullptr, std::fclose};
    }
    removeWork();
    makeFolder(logger, temporaryFolder);
    return lock;
}

JobFiles::JobFiles(std::string const& address, uint32_t number)
    : package(host::path(temporaryFolder + "/" + packageName(address))),
      unpacked(host::path(temporaryFolder + "/UnpackDir_" + std::to_string(number))),
      use(host::path(temporaryFolder + "/VRTDiscoveryUse_" + std::to_string(number))),
      discovery(host::path(persistentFolder + "/VRTDiscovery_" + std::to_string(number))),
      status(host::path(persistentFolder + "/VRTStatus_" + std::to_string(number)))
{
}

void JobFiles::prepare() const
{
    removeResults();
    unlink(runningStatusFile().c_str());
}

void JobFiles::cleanUp() const
{
    std::rename(runningStatusFile().c_str(), status.c_str());
    removeWork();
}

void JobFiles::removeResults() const
{
    unlink(discovery.c_str());
    unlink(status.c_str());
}

void marker::put(char const* name)
{
    createFile(host::path(name), 0600);
}

void marker::remove(char const* name)
{
    unlink(host::path(name).c_str());
}

} // namespace ZMV
