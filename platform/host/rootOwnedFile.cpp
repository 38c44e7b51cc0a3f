#include "host.h"

#include <algorithm>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace host {

std::optional<std::string> readRootOwnedFile(std::string const& absolutePath, mode_t forbiddenPermissions)
{
    int const file = open(resolvePath(absolutePath).c_str(), O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC);
    if (file < 0)
        return std::nullopt;
    std::optional<std::string> content;
    struct stat status;
    if (fstat(file, &status) == 0 && S_ISREG(status.st_mode) && status.st_uid == 0 &&
        (status.st_mode & forbiddenPermissions) == 0) {
        content.emplace(status.st_size, '\0');
        content->resize(std::max<ssize_t>(read(file, content->data(), content->size()), 0));
    }
    close(file);
    return content;
}

} // namespace host
