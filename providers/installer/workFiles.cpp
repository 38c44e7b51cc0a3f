#include "workFiles.h"

#include "ZMVUtil.h"
#include "host.h"
#include "requestErrors.h"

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

// Returns the reason why other users can change the content of a folder, or null if they can't. Also returns a reason
// if the path is not a folder. Members of this process's group don't count as other users.
//
// The rules for a parent folder of a work folder are less strict:
// - It may belong to root instead of the current user.
// - It may be a symbolic link. Only the owner of the link is checked, not the folder that it points to.
// - Other users may create files in it if its sticky bit is set, as in "/tmp". The sticky bit prevents users from
//   renaming or deleting each other's files.
char const* findPermissionProblem(fs::path const& folder, bool isParentFolder)
{
    struct stat status;
    if (lstat(folder.c_str(), &status) != 0)
        return std::strerror(errno);
    bool const isLink = isParentFolder && S_ISLNK(status.st_mode);
    if (!S_ISDIR(status.st_mode) && !isLink)
        return "it isn't a folder";
    if (status.st_uid != geteuid() && !(isParentFolder && status.st_uid == 0))
        return "it belongs to another user";
    bool const isShared = (status.st_mode & S_IWOTH) || ((status.st_mode & S_IWGRP) && status.st_gid != getegid());
    bool const protectsEntries = isParentFolder && (status.st_mode & S_ISVTX);
    return isShared && !protectsEntries && !isLink ? "other users can write to it" : nullptr;
}

// Returns the path with its first symbolic link replaced by the link's target, or an empty path if it contains no link.
fs::path resolveFirstLink(fs::path const& path)
{
    fs::path resolved;
    for (auto component = path.begin(); component != path.end(); ++component) {
        resolved /= *component;
        if (fs::is_symlink(resolved)) {
            resolved = resolved.parent_path() / fs::read_symlink(resolved);
            while (++component != path.end())
                resolved /= *component;
            return resolved;
        }
    }
    return {};
}

// Returns false and logs the reason if other users can change the content of a work folder or replace the folder.
bool isProtectedFromOtherUsers(Logger const& logger, std::string const& workFolder)
{
    auto const hasPermissionProblem = [&](fs::path const& folder, bool isParentFolder) {
        auto const* const problem = findPermissionProblem(folder, isParentFolder);
        if (problem)
            logger.error("can't use the work folder %s: %s: %s", workFolder.c_str(), folder.c_str(), problem);
        return problem != nullptr;
    };
    auto const root = fs::path(host::resolvePath(""));
    auto const path = fs::path(host::resolvePath(workFolder));
    std::error_code linkError;
    // A work folder below "/var" may be a symbolic link to another folder. A work folder below "/tmp" must not be a
    // link, because any user can create links in "/tmp".
    auto const target = workFolder.starts_with("/var/") ? fs::canonical(path, linkError) : path;
    if (hasPermissionProblem(linkError ? path : target, false) || linkError)
        return false;
    // A user who can replace a parent folder, or a symbolic link in the path, can also replace the work folder.
    for (auto route = path; !route.empty(); route = resolveFirstLink(route))
        for (auto component = route; component != root && component.has_relative_path();
             component = component.parent_path())
            if (hasPermissionProblem(component, true))
                return false;
    return true;
}

// Creates a work folder if it is missing. Throws CmpiStatus if that fails or if other users could change its content.
void ensureProtectedWorkFolder(Logger const& logger, std::string const& folder)
{
    bool const exists = mkdir(host::resolvePath(folder).c_str(), 0770) == 0 || errno == EEXIST;
    if (!exists)
        logger.error("can't use the work folder %s: %s", folder.c_str(), std::strerror(errno));
    if (!exists || !isProtectedFromOtherUsers(logger, folder))
        logAndThrow(logger, CMPI_RC_ERROR_SYSTEM, "_invokeMethod InstallFromURI() failed to create directory!");
}

// Unmounts the file system that was mounted last at this path, and all file systems that are mounted below it. Their
// files are not touched. Returns false on failure, for example if nothing is mounted at the path.
bool unmountRecursively(char const* path)
{
    // Make the mounts private first. Otherwise, the kernel could also unmount the same file system at other paths. For
    // example, if a plug-in has mounted "/dev" recursively at this path, the host would lose its own "/dev/pts".
    return mount(nullptr, path, nullptr, MS_REC | MS_PRIVATE, nullptr) == 0 &&
           umount2(path, MNT_DETACH | UMOUNT_NOFOLLOW) == 0;
}

// Deletes everything in a folder. File systems that a flash plug-in has left mounted in it are unmounted first, so that
// their files are kept.
void removeFolderContents(fs::path const& folder)
{
    // The entries are accessed through a descriptor of the folder, not through its path. On a disk that the
    // administrator has mounted, some folders may belong to other users. These users could replace a folder with a
    // symbolic link while this function deletes its entries.
    int const descriptor = open(folder.c_str(), O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
    std::unique_ptr<DIR, int (*)(DIR*)> const entries(fdopendir(descriptor), closedir);
    while (auto const* const entry = entries ? readdir(entries.get()) : nullptr) {
        std::string const name = entry->d_name;
        if (name == "." || name == "..")
            continue;
        auto const path = "/proc/self/fd/" + std::to_string(descriptor) + "/" + name;
        std::error_code error;
        // Several file systems may be mounted at the same path. Each call of unmountRecursively() unmounts the one that
        // was mounted last.
        while (!fs::remove(path, error) && error == std::errc::device_or_resource_busy &&
               unmountRecursively(path.c_str())) {
        }
        if (error != std::errc::directory_not_empty)
            continue;
        removeFolderContents(path);
        fs::remove(path, error);
    }
}

// Deletes all files of a job except for its results. A disk that the administrator has mounted at the temporary folder
// stays mounted.
void removeTemporaryFiles()
{
    auto const folder = host::resolvePath(temporaryFolder);
    std::error_code error;
    fs::remove(folder, error);
    // A disk may be mounted at the folder. If other users can write to this disk, don't empty it: they could create
    // symbolic links that make this function delete files elsewhere. No job uses such a disk, because
    // ensureProtectedWorkFolder() rejects it.
    if (error != std::errc::device_or_resource_busy || !findPermissionProblem(folder, false)) {
        removeFolderContents(folder);
        fs::remove(folder, error);
    }
    // The library folder may be a symbolic link that root has created. The "/." at the end of the path makes sure that
    // the content of the link's target is removed.
    removeFolderContents(host::resolvePath(libraryFolder) + "/.");
}

// Returns the path of the log that every flash plug-in writes while it runs.
std::string getPluginLogPath()
{
    return host::resolvePath("/var/tlv/Component.log");
}

// Returns the part of a URL after the last slash. Credentials are masked, since a URL without a path, such as
// "http://user:password@host", contains them in this part.
std::string getPackageName(std::string const& url)
{
    auto const maskedUrl = maskCredentials(url);
    return maskedUrl.substr(maskedUrl.rfind('/') + 1);
}

} // namespace

File acquireWorkFolders(Logger const& logger)
{
    for (std::string const folder : {"/var/tlv", "/tmp/tlv", libraryFolder, persistentFolder.c_str()})
        ensureProtectedWorkFolder(logger, folder);
    File lock(std::fopen(host::resolvePath(persistentFolder).c_str(), "re"), [](std::FILE* folder) {
        // Closing the folder is not enough to unlock it: a process that the object manager has forked in the meantime
        // would keep the lock.
        flock(fileno(folder), LOCK_UN);
        return std::fclose(folder);
    });
    if (!lock || flock(fileno(lock.get()), LOCK_EX | LOCK_NB) != 0) {
        logger.error("can't use the work folder %s: %s", persistentFolder.c_str(),
                     errno == EWOULDBLOCK ? "an earlier update is still running" : std::strerror(errno));
        return {nullptr, std::fclose};
    }
    removeTemporaryFiles();
    ensureProtectedWorkFolder(logger, temporaryFolder);
    return lock;
}

JobFiles::JobFiles(std::string const& url, uint32_t jobNumber)
    : packageFile(host::resolvePath(temporaryFolder + "/" + getPackageName(url))),
      unpackFolder(host::resolvePath(temporaryFolder + "/UnpackDir_" + std::to_string(jobNumber))),
      pluginInputFile(host::resolvePath(temporaryFolder + "/VRTDiscoveryUse_" + std::to_string(jobNumber))),
      discoveryFile(host::resolvePath(persistentFolder + "/VRTDiscovery_" + std::to_string(jobNumber))),
      savedPluginLog(host::resolvePath(persistentFolder + "/VRTStatus_" + std::to_string(jobNumber)))
{
}

void JobFiles::removeOldResults() const
{
    removeResults();
    unlink(getPluginLogPath().c_str());
}

void JobFiles::savePluginLogAndCleanUp() const
{
    std::rename(getPluginLogPath().c_str(), savedPluginLog.c_str());
    removeTemporaryFiles();
}

void JobFiles::removeResults() const
{
    unlink(discoveryFile.c_str());
    unlink(savedPluginLog.c_str());
}

void marker::create(char const* path)
{
    createFile(host::resolvePath(path), 0600);
}

void marker::remove(char const* path)
{
    unlink(host::resolvePath(path).c_str());
}

} // namespace ZMV
