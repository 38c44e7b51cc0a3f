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

// Takes a folder for this process, however it ends. -1 with errno set when it can't be had.
int lock(fs::path const& folder, int flags = 0)
{
    int const file = open((folder / ".lock").c_str(), O_RDWR | O_CLOEXEC | O_NOFOLLOW | flags, 0600);
    if (file < 0 || lockf(file, F_TLOCK, 0) == 0)
        return file;
    close(file);
    errno = EAGAIN;
    return -1;
}

bool isOwn(fs::path const& folder)
{
    struct stat facts;
    return lstat(folder.c_str(), &facts) == 0 && S_ISDIR(facts.st_mode) && facts.st_uid == geteuid();
}

// Marks a folder that goes with its process, as soon as the process has locked it.
char const* const temporary = ".zmv-temporary";

// Of processes that were killed.
void removeAbandonedFolders()
{
    std::error_code ignored;
    for (auto const& entry : fs::directory_iterator(fs::temp_directory_path(), ignored)) {
        if (entry.path().extension() != temporary || !isOwn(entry.path()))
            continue;
        if (int const file = lock(entry.path()); file >= 0) {
            fs::remove_all(entry.path(), ignored);
            close(file);
        }
    }
}

fs::path makeTemporaryFolder()
{
    // Before this process has one, which it would not see as locked.
    [[maybe_unused]] static bool const once = (removeAbandonedFolders(), true);
    auto name = (fs::temp_directory_path() / "server-XXXXXX").string();
    if (!mkdtemp(name.data()))
        throw MachineError(name + ": can't be created");
    return fs::canonical(name);
}

// Below a server's root, where no link may lead out to the real host.
void makeFolder(fs::path const& folder)
{
    if (fs::weakly_canonical(folder) != folder)
        throw MachineError(folder.string() + ": a link leads elsewhere");
    fs::create_directories(folder);
}

} // namespace

RootFolder::RootFolder(fs::path const& given)
    : _path(given.empty() ? makeTemporaryFolder() : fs::weakly_canonical(fs::absolute(given))),
      _isTemporary(given.empty())
{
    if (_path == "/")
        throw MachineError(given.string() + ": a simulated server needs a folder of its own");
    for (auto const* folder : {"etc/cim", "proc/bus", "sys/class", "tmp", "var"})
        makeFolder(_path / folder);
    _lock = lock(_path, O_CREAT);
    if (_lock < 0)
        throw MachineError(_path.string() + (errno == EAGAIN ? ": another server runs there" : ": can't be written"));
    if (_isTemporary) {
        auto const fresh = _path;
        fs::rename(fresh, _path += temporary);
    }
    // What the kernel serves doesn't outlive it.
    fs::remove_all(_path / "proc/bus/pci");
    fs::remove_all(_path / "sys/class/net");
}

RootFolder::~RootFolder()
{
    close(_lock);
    if (_isTemporary) {
        std::error_code ignored;
        fs::remove_all(_path, ignored);
    }
}

void RootFolder::update(Files files)
{
    for (auto const& [name, content] : files)
        if (auto const old = _files.find(name); old == _files.end() || old->second != content)
            writeFile(name, content);
    for (auto const& [name, content] : _files)
        if (!files.contains(name))
            fs::remove(getHostPath(name));
    _files = std::move(files);
}

fs::path RootFolder::getHostPath(std::string const& serverPath) const
{
    return _path / fs::path("/" + serverPath).lexically_normal().relative_path();
}

void RootFolder::writeFile(std::string const& serverPath, std::string const& content) const
{
    auto const file = getHostPath(serverPath);
    makeFolder(file.parent_path());
    auto const fresh = _path / ".new";
    close(open(fresh.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0600)); // for the owner only
    std::ofstream stream(fresh, std::ios::binary);
    if (!(stream << content).flush())
        throw MachineError(file.string() + ": can't be written");
    fs::rename(fresh, file);
}

} // namespace machine
