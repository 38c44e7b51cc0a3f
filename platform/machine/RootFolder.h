// The folder that contains the files of the simulated server. The file "/etc/hosts" of the server, for example, is
// "etc/hosts" in this folder.
#pragma once

#include <filesystem>
#include <map>
#include <string>

namespace machine {

// The contents of files by their absolute paths on the simulated server.
using Files = std::map<std::string, std::string>;

class RootFolder {
public:
    // Uses an existing folder, or creates it. If the path is empty, creates a temporary folder, which is removed
    // together with this object. Throws MachineError if another process uses the folder.
    explicit RootFolder(std::filesystem::path const& path);
    ~RootFolder();
    RootFolder(RootFolder const&) = delete;
    RootFolder& operator=(RootFolder const&) = delete;

    std::filesystem::path const& path() const { return _path; }
    bool isTemporary() const { return _isTemporary; }

    // Writes the files that differ from those of the last call, and removes the files that are no longer included. Each
    // file is replaced in one step, so a reader sees either its old or its new content.
    void update(Files files);

private:
    std::filesystem::path getHostPath(std::string const& serverPath) const;
    void writeFile(std::string const& serverPath, std::string const& content) const;

    std::filesystem::path _path;
    bool _isTemporary;
    int _lock = -1; // the open lock file
    Files _files;
};

} // namespace machine
