#include "File.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace ZMV {

File createFile(std::string const& path, mode_t mode)
{
    unlink(path.c_str());
    int const descriptor = open(path.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, mode);
    if (descriptor >= 0)
        fchmod(descriptor, mode);
    return {descriptor < 0 ? nullptr : fdopen(descriptor, "w+"), std::fclose};
}

bool close(File file)
{
    bool const isWritten = !std::ferror(file.get());
    return std::fclose(file.release()) == 0 && isWritten;
}

} // namespace ZMV
