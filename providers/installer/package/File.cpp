#include "File.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace ZMV {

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

} // namespace ZMV
