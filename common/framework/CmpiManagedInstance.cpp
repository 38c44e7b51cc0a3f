#include "CmpiManagedInstance.h"

#include "Properties.h"
#include "loggerFor.h"

#include <algorithm>

using namespace CmpiCpp;

namespace ZMV {

SoughtPath::SoughtPath(CmpiObjectPath sought) : path(std::move(sought)), _className(path.getClassName())
{
    for (unsigned int i = 0; i < path.getKeyCount(); ++i)
        _keys.push_back(path.getKeyAt(i).second.str());
}

bool SoughtPath::mayBeOf(CmpiName const& className, std::string const& key) const
{
    return className == _className && (key.empty() || std::ranges::find(_keys, key) != _keys.end());
}

CmpiManagedInstance::CmpiManagedInstance(Publisher const& by, char const* className)
    : _logger(loggerFor(by.logger, className)), _nameSpace(by.nameSpace), _className(className)
{
}

CmpiObjectPath CmpiManagedInstance::getPath() const
{
    auto path = makeCmpiObjectPath(ZMVUtil::broker(), _nameSpace, _className, ZMVUtil::getHostName());
    addKeys(path);
    return path;
}

CmpiInstance CmpiManagedInstance::getInstance() const
{
    auto instance = instanceOf(getPath());
    addProperties(instance);
    return instance;
}

void CmpiManagedInstance::invokeMethod(CmpiName const&, CmpiArgs const&, CmpiMethodResult&)
{
    refuseMethod();
}

bool CmpiManagedInstance::hasPath(SoughtPath const& sought) const
{
    return sought.mayBeOf(_className, ownKey()) && getPath() == sought.path;
}

std::string const& CmpiManagedInstance::ownKey() const
{
    static std::string const none;
    return none;
}

} // namespace ZMV
