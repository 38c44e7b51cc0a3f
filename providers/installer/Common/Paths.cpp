#include "Paths.h"

#include <cstdio>
#include <dirent.h>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace Common {

namespace {

String normalizeSlashes(String const& path)
{
    return path.replacedAll("\\", "/").replacedAll("//", "/");
}

template <class Predicate>
List<String> listEntries(String const& directory, Predicate const& isWanted)
{
    List<String> names;
    std::error_code ignored;
    for (fs::directory_iterator entry(withTrailingSlash(directory).c_str(), ignored), end; entry != end;
         entry.increment(ignored)) {
        if (isWanted(*entry))
            names.pushBack(entry->path().filename().c_str());
    }
    return names;
}

} // namespace

String withTrailingSlash(String const& path)
{
    return !path.isEmpty() && *path.at(path.length() - 1) == '/' ? path : path + "/";
}

bool fileExists(String const& path)
{
    auto* const file = std::fopen(path.c_str(), "rb");
    return file && std::fclose(file) == 0;
}

bool directoryExists(String const& path)
{
    if (path.isEmpty())
        return true;
    auto* const directory = opendir(path.c_str());
    return directory && closedir(directory) == 0;
}

bool isSymbolicLink(String const& path)
{
    std::error_code ignored;
    return fs::is_symlink(path.c_str(), ignored);
}

int64_t fileSize(String const& path)
{
    struct stat status;
    return stat(path.c_str(), &status) == 0 ? status.st_size : 0;
}

List<String> listFiles(String const& directory)
{
    return listEntries(directory, [](fs::directory_entry const& entry) {
        std::error_code ignored;
        return entry.is_regular_file(ignored);
    });
}

List<String> listDirectories(String const& directory)
{
    return listEntries(directory, [](fs::directory_entry const& entry) {
        std::error_code ignored;
        return entry.is_directory(ignored);
    });
}

bool removeFile(String const& path)
{
    return std::remove(path.c_str()) == 0;
}

bool removeDirectory(String const& path)
{
    return rmdir(path.c_str()) == 0;
}

bool removeTree(String const& path)
{
    std::error_code error;
    return fs::remove_all(normalizeSlashes(path).c_str(), error) > 0 && !error;
}

bool makeDirectories(String const& path)
{
    auto const directory = normalizeSlashes(withTrailingSlash(path));
    if (directory == "/")
        return true;
    auto const parent = directory.substr(0, directory.rfind("/", directory.length() - 2) + 1);
    if (!directoryExists(parent) && !makeDirectories(parent))
        return false;
    std::error_code ignored;
    return mkdir(directory.c_str(), 0755) == 0 || fs::is_directory(directory.c_str(), ignored);
}

} // namespace Common
