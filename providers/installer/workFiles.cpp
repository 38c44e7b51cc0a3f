#include "workFiles.h"

#include "ZMVUtil.h"
#include "host.h"

#include <cerrno>
#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace ZMV {

namespace {

std::string const persistentFolder = "/var/tlv/ZMVQKInstaller";
std::string const temporaryFolder = "/tmp/tlv/ZMVQKInstaller";

bool makeFolder(std::string const& name)
{
    auto const path = host::path(name);
    if (mkdir(path.c_str(), 0770) == 0)
        return true;
    if (errno != EEXIST)
        return false;
    // Below "/var" a link can only be root's own.
    auto* const look = name.starts_with("/var/") ? stat : lstat;
    struct stat status;
    return look(path.c_str(), &status) == 0 && S_ISDIR(status.st_mode) && status.st_uid == geteuid() &&
           (status.st_mode & S_IWOTH) == 0;
}

void removeTemporaryFolder()
{
    std::error_code ignored;
    fs::remove_all(host::path(temporaryFolder), ignored);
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

File createFile(std::string const& path, mode_t mode)
{
    unlink(path.c_str());
    int const file = open(path.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, mode);
    if (file >= 0)
        fchmod(file, mode);
    return {file < 0 ? nullptr : fdopen(file, "w+"), std::fclose};
}

bool close(File file)
{
    bool const written = !std::ferror(file.get());
    return std::fclose(file.release()) == 0 && written;
}

bool makeWorkFolders()
{
    if (!makeFolder("/var/tlv") || !makeFolder("/tmp/tlv") || !makeFolder(libraryFolder) ||
        !makeFolder(persistentFolder))
        return false;
    removeTemporaryFolder();
    return makeFolder(temporaryFolder);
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
    removeTemporaryFolder();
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
