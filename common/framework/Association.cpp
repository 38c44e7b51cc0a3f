#include "Association.h"

#include "ZMVUtil.h"

using namespace CmpiCpp;

namespace ZMV {

Association::Association(Logger const& logger, std::string const& nameSpace, std::string const& className,
                         Reference first, Reference second)
    : _self(logger, nameSpace, className), _first(std::move(first)), _second(std::move(second))
{
}

CmpiObjectPath Association::getPath()
{
    auto path = _self.path();
    path.addKey(_first.role, _first.end.path());
    path.addKey(_second.role, _second.end.path());
    return path;
}

CmpiInstance Association::getInstance()
{
    auto instance = makeCmpiInstance(ZMVUtil::broker(), getPath());
    instance.addProperty(_first.role, _first.end.path());
    instance.addProperty(_second.role, _second.end.path());
    addProperties(instance);
    return instance;
}

CmpiObjectPath Association::getAssociatedPath(CmpiObjectPath const& path)
{
    if (_first.end.hasPath(path))
        return _second.end.path();
    if (_second.end.hasPath(path))
        return _first.end.path();
    return makeCmpiObjectPath(ZMVUtil::broker());
}

} // namespace ZMV
