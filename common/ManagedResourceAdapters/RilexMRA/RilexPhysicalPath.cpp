#include "RilexPhysicalPath.h"

#include "toValidText.h"

#include <algorithm>

namespace {

template <class ToText>
std::string join(std::vector<RilexPhysicalPath> const& paths, ToText toText)
{
    std::string text;
    for (auto const& path : paths)
        text += (text.empty() ? "" : ",") + toText(path);
    return text;
}

} // namespace

std::string RilexPhysicalPath::getPort() const
{
    return ZMV::toValidText(_record.port);
}

RilexPhysicalPath RilexPhysicalPath::copyWithErrorStatus() const
{
    auto path = *this;
    path._record.status = static_cast<uint32_t>(RilexPhysicalPathStatusEnum::error);
    return path;
}

bool isPortInPaths(std::string const& port, std::vector<RilexPhysicalPath> const& paths)
{
    return std::ranges::find(paths, port, &RilexPhysicalPath::getPort) != paths.end();
}

std::string pathsToPortStr(std::vector<RilexPhysicalPath> const& paths)
{
    return join(paths, [](auto const& path) { return path.getPort(); });
}

std::string pathsToUserStr(std::vector<RilexPhysicalPath> const& paths, int bay)
{
    auto const bayText = bay >= 0 ? " Bay: " + std::to_string(bay) : "";
    return join(paths, [&](auto const& path) {
        return "Port: " + path.getPort() + " Box: " + std::to_string(path.getBox()) + bayText;
    });
}
