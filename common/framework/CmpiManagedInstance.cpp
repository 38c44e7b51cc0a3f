/*
 * Builds the path and the CIM instance of a published object on demand, and tests whether the
 * object has a searched path. getInstance() starts from getPath(), so the keys are set before
 * addProperties() runs.
 */
#include "CmpiManagedInstance.h"

#include "Properties.h"
#include "makeClassLogger.h"

#include <algorithm>

using namespace CmpiCpp;

namespace ZMV {

SearchedPath::SearchedPath(CmpiObjectPath searchedPath) : path(std::move(searchedPath)), _className(path.getClassName())
{
    for (unsigned int i = 0; i < path.getKeyCount(); ++i)
        _keyValues.push_back(path.getKeyAt(i).second.str());
}

bool SearchedPath::canMatch(CmpiName const& className, std::string const& keyValue) const
{
    // The value may belong to any key of the path, so a match only means that the full paths are
    // worth comparing.
    return className == _className && (keyValue.empty() || std::ranges::find(_keyValues, keyValue) != _keyValues.end());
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

bool CmpiManagedInstance::hasPath(SearchedPath const& searchedPath) const
{
    // The order matters for speed: getPath() builds a new path, which && skips if the class or the
    // key value already rules the object out.
    return searchedPath.canMatch(_className, getDistinguishingKey()) && getPath() == searchedPath.path;
}

std::string const& CmpiManagedInstance::getDistinguishingKey() const
{
    // Static because the returned reference must stay valid after the call.
    static std::string const noKey;
    return noKey;
}

} // namespace ZMV
