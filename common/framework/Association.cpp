#include "Association.h"

using namespace CmpiCpp;

namespace ZMV {

CmpiObjectPath Association::getPath() const
{
    auto path = makePath();
    for (auto const& end : _ends)
        path.addKey(end.role(), end.path());
    return path;
}

CmpiInstance Association::getInstance() const
{
    auto instance = makeCmpiInstance(ZMVUtil::broker(), getPath());
    for (auto const& end : _ends)
        instance.addProperty(end.role(), end.path());
    addProperties(instance);
    return instance;
}

bool Association::visible() const
{
    return std::ranges::all_of(_ends, [](End const& end) { return !end.member() || end.member()->visible(); });
}

} // namespace ZMV
