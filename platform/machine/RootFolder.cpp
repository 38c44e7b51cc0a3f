#include "RootFolder.h"

#include "Machine.h"

#include <cerrno>
#include <cstdlib>
#include <fcntl.h>
#include <fstream>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace machine {

namespace {

// Locks a folder for this process. The lock is released when the process ends, even if it is killed. Returns the file
// descriptor of the lock file, or -1 with errno set. EAGAIN means that another process has locked the folder.
int lockFolder(fs::path const& folder, int extraOpenFlags = 0)
{
    int const file = open((folder / ".lock").c_str(), O_RDWR | O_CLOEXEC | O_NOFOLLOW | extraOpenFlags, 0600);
    if (file < 0 || lockf(file, F_TLOCK, 0) == 0)
        return file;
    close(file);
    errno = EAGAIN;
    return -1;
}

bool isFolderOfCurrentUser(fs::path const& path)
{
    struct stat status;
    return lstat(path.c_str(), &status) == 0 && S_ISDIR(status.st_mode) && status.st_uid == geteuid();
}

// The extension of temporary folders. A process locks its temporary folder before it adds this extension. So if a
// folder with the extension isn't locked, the process that created the folder has ended without removing it.
char const* const temporaryExtension = ".zmv-temporary";

// Removes a temporary folder. Keeps it if something is mounted in it, because the files there may belong to the real
// computer. An update that has been interrupted can leave such a mount behind.
void removeTemporaryFolder(fs::path const& folder)
{
    std::ifstream mounts("/proc/self/mountinfo");
    for (std::string line; std::getline(mounts, line);)
        if (line.find("/" + folder.filename().string() + "/") != line.npos)
            return;
    std::error_code ignored;
    fs::remove_all(folder, ignored);
}

// Removes temporary folders left behind by processes that were killed.
void removeAbandonedFolders()
{
    std::error_code ignored;
    for (auto const& entry : fs::directory_iterator(fs::temp_directory_path(), ignored)) {
        if (entry.path().extension() != temporaryExtension || !isFolderOfCurrentUser(entry.path()))
            continue;
        if (int const file = lockFolder(entry.path()); file >= 0) {
            removeTemporaryFolder(entry.path());
            close(file);
        }
    }
}

fs::path makeTemporaryFolder()
{
    // Only remove abandoned folders before this process creates its first temporary folder. Later,
    // removeAbandonedFolders() would also remove the folders of this process, because their locks only keep out other
    // processes.
    [[maybe_unused]] static bool const areAbandonedFoldersRemoved = (removeAbandonedFolders(), true);
    auto path = (fs::temp_directory_path() / "server-XXXXXX").string();
    if (!mkdtemp(path.data()))
        throw MachineError(path + ": can't be created");
    return fs::canonical(path);
}

// Creates a folder of the server, and the folders that contain it. Throws MachineError if the path contains a symbolic
// link, because the link could lead to files that don't belong to the simulated server.
void makeFolder(fs::path const& folder)
{
    if (fs::weakly_canonical(folder) != folder)
        throw MachineError(folder.string() + ": a link leads elsewhere");
    fs::create_directories(folder);
}

} // namespace

RootFolder::RootFolder(fs::path const& path)
    : _path(path.empty() ? makeTemporaryFolder() : fs::weakly_canonical(fs::absolute(path))), _isTemporary(path.empty())
{
    if (_path == "/")
        throw MachineError(path.string() + ": a simulated server needs a folder of its own");
    for (auto const* folder : {"etc/cim", "proc/bus", "sys/bus", "sys/class", "tmp", "var"})
        makeFolder(_path / folder);
    _lockFile = lockFolder(_path, O_CREAT);
    if (_lockFile < 0)
        throw MachineError(_path.string() + (errno == EAGAIN ? ": another server runs there" : ": can't be written"));
    if (_isTemporary) {
        auto const newFolder = _path;
        fs::rename(newFolder, _path += temporaryExtension);
    }
    // Remove files that an earlier run has left behind in these folders, because they may describe devices that the
    // server no longer has. On a real server, the kernel provides these files.
    for (auto const* folder : {"proc/bus/pci", "sys/bus/pci", "sys/class/net"})
        fs::remove_all(_path / folder);
}

RootFolder::~RootFolder()
{
    close(_lockFile);
    if (_isTemporary)
        removeTemporaryFolder(_path);
}

void RootFolder::updateFiles(Files files)
{
    for (auto const& [name, content] : files)
        if (auto const oldFile = _files.find(name); oldFile == _files.end() || oldFile->second != content)
            writeFile(name, content);
    for (auto const& [name, content] : _files)
        if (!files.contains(name))
            fs::remove(getRealPath(name));
    _files = std::move(files);
}

fs::path RootFolder::getRealPath(std::string const& serverPath) const
{
    return _path / fs::path("/" + serverPath).lexically_normal().relative_path();
}

void RootFolder::writeFile(std::string const& serverPath, std::string const& content) const
{
    auto const file = getRealPath(serverPath);
    makeFolder(file.parent_path());
    auto const newFile = _path / ".new";
    close(open(newFile.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0600)); // creates a file that only its owner can read
    std::ofstream stream(newFile, std::ios::binary);
    if (!(stream << content).flush())
        throw MachineError(file.string() + ": can't be written");
    fs::rename(newFile, file);
}

} // namespace machine
