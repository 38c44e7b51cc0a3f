/*
 * Keys an association by the paths of its ends and hides it while any local end is hidden.
 */
#include "Association.h"

using namespace CmpiCpp;

namespace ZMV {

void Association::addKeys(CmpiObjectPath& path) const
{
    for (auto const& end : _ends)
        path.addKey(end.role(), end.path());
}

bool Association::visible() const
{
    return std::ranges::all_of(
        _ends, [](AssociationEnd const& end) { return !end.localObject() || end.localObject()->visible(); });
}

} // namespace ZMV
