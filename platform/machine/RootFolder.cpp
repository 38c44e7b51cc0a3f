#include "RootFolder.h"

#include "Machine.h"

#include <cstdlib>
#include <fcntl.h>
#include <fstream>
#include <unistd.h>

namespace fs = std::filesystem;

namespace machine {

namespace {

fs::path makeTemporaryFolder()
{
    auto name = (fs::temp_directory_path() / "server-XXXXXX").string();
    if (!mkdtemp(name.data()))
        throw MachineError(name + ": can't be created");
    return name;
}

} // namespace

RootFolder::RootFolder(fs::path const& given)
    : _path(given.empty() ? makeTemporaryFolder() : fs::absolute(given)), _temporary(given.empty())
{
    if (_path.lexically_normal() == "/")
        throw MachineError("/: a simulated server needs a folder of its own");
    for (auto const* folder : {"etc/cim", "tmp", "var"})
        fs::create_directories(_path / folder);
    _lock = open((_path / ".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (_lock < 0)
        throw MachineError(_path.string() + ": can't be written");
    if (lockf(_lock, F_TLOCK, 0) != 0)
        throw MachineError(_path.string() + ": another server runs there");
    // What the kernel serves doesn't outlive it.
    fs::remove_all(_path / "proc/bus/pci");
}

RootFolder::~RootFolder()
{
    close(_lock);
    if (_temporary) {
        std::error_code ignored;
        fs::remove_all(_path, ignored);
    }
}

void RootFolder::update(Files files)
{
    for (auto const& [name, content] : files)
        if (auto const old = _files.find(name); old == _files.end() || old->second != content)
            write(name, content);
    for (auto const& [name, content] : _files)
        if (!files.contains(name))
            fs::remove(place(name));
    _files = std::move(files);
}

fs::path RootFolder::place(std::string const& name) const
{
    return _path / fs::path("/" + name).lexically_normal().relative_path();
}

void RootFolder::write(std::string const& name, std::string const& content) const
{
    auto const file = place(name);
    fs::create_directories(file.parent_path());
    auto fresh = (_path / ".new-XXXXXX").string();
    if (auto const descriptor = mkstemp(fresh.data()); descriptor >= 0)
        close(descriptor);
    std::ofstream stream(fresh, std::ios::binary);
    if (!(stream << content).flush())
        throw MachineError(file.string() + ": can't be written");
    fs::rename(fresh, file);
}

} // namespace machine
