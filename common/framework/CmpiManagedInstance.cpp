#include "CmpiManagedInstance.h"

#include "ZMVUtil.h"
#include "loggerFor.h"

using namespace CmpiCpp;

namespace ZMV {

CmpiManagedInstance::CmpiManagedInstance(Publisher const& by, char const* className)
    : _logger(loggerFor(by.logger, className)), _nameSpace(by.nameSpace), _className(className)
{
}

void CmpiManagedInstance::invokeMethod(CmpiName const&, CmpiArgs const&, CmpiMethodResult&)
{
    refuseMethod();
}

bool CmpiManagedInstance::hasPath(CmpiObjectPath const& path) const
{
    return _className == path.getClassName() && getPath() == path;
}

CmpiObjectPath CmpiManagedInstance::makePath() const
{
    return makeCmpiObjectPath(ZMVUtil::broker(), _nameSpace, _className, ZMVUtil::getHostName());
}

} // namespace ZMV
