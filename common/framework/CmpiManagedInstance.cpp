#include "CmpiManagedInstance.h"

#include "Properties.h"
#include "makeClassLogger.h"

#include <algorithm>

using namespace CmpiCpp;

namespace ZMV {

SearchedPath::SearchedPath(CmpiObjectPath sought) : path(std::move(sought)), _className(path.getClassName())
{
    for (unsigned int i = 0; i < path.getKeyCount(); ++i)
        _keys.push_back(path.getKeyAt(i).second.str());
}

bool SearchedPath::mayBelongTo(CmpiName const& className, std::string const& key) const
{
    return className == _className && (key.empty() || std::ranges::find(_keys, key) != _keys.end());
}

CmpiManagedInstance::CmpiManagedInstance(Publisher const& publisher, char const* className)
    : _logger(makeClassLogger(publisher.logger, className)), _nameSpace(publisher.nameSpace), _className(className)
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
    auto instance = makeInstance(getPath());
    addProperties(instance);
    return instance;
}

void CmpiManagedInstance::invokeMethod(CmpiName const&, CmpiArgs const&, CmpiMethodResult&)
{
    throwMethodNotFound();
}

bool CmpiManagedInstance::hasPath(SearchedPath const& sought) const
{
    return sought.mayBelongTo(_className, getDistinguishingKey()) && getPath() == sought.path;
}

std::string const& CmpiManagedInstance::getDistinguishingKey() const
{
    static std::string const none;
    return none;
}

} // namespace ZMV
