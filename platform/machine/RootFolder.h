// The folder that stands for the server's root.
#pragma once

#include <filesystem>
#include <map>
#include <string>

namespace machine {

// Content by absolute path.
using Files = std::map<std::string, std::string>;

class RootFolder {
public:
    // Empty: a fresh folder that goes with the object. A given one can't be used by two processes at a time.
    explicit RootFolder(std::filesystem::path const& given);
    ~RootFolder();
    RootFolder(RootFolder const&) = delete;
    RootFolder& operator=(RootFolder const&) = delete;

    std::filesystem::path const& path() const { return _path; }
    bool isTemporary() const { return _temporary; }

    // Writes the files that differ from those given last and removes those that are given no longer. A reader sees a
    // file's old content or its new one, never a part.
    void update(Files files);

private:
    std::filesystem::path place(std::string const& name) const;
    void write(std::string const& name, std::string const& content) const;

    std::filesystem::path _path;
    bool _temporary;
    int _lock = -1;
    Files _files;
};

} // namespace machine
