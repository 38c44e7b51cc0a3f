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
    // Uses the folder at this path. Creates the folder if it doesn't exist. If the path is empty, creates a temporary
    // folder, which the destructor removes. Throws MachineError if another process uses the folder.
    explicit RootFolder(std::filesystem::path const& path);
    ~RootFolder();
    RootFolder(RootFolder const&) = delete;
    RootFolder& operator=(RootFolder const&) = delete;

    std::filesystem::path const& path() const { return _path; }
    bool isTemporary() const { return _isTemporary; }

    // Writes these files to the folder, except for files that haven't changed since the previous call. Removes files of
    // the previous call that are missing in `files`. Each file is replaced in a single step, so other programs never
    // read an incomplete file.
    void updateFiles(Files files);

private:
    // Returns the path at which a file of the simulated server can be opened.
    std::filesystem::path getRealPath(std::string const& serverPath) const;
    void writeFile(std::string const& serverPath, std::string const& content) const;

    std::filesystem::path _path;
    bool _isTemporary;
    int _lockFile = -1; // the descriptor of the file that locks the folder
    Files _files;       // the files of the latest call of updateFiles()
};

} // namespace machine
