#include "CmpiManagedInstance.h"

namespace ZMV {

void CmpiManagedInstance::invokeMethod(CmpiCpp::CmpiName const&, CmpiCpp::CmpiArgs const&, CmpiCpp::CmpiMethodResult&)
{
    throw CmpiCpp::CmpiStatus(CMPI_RC_ERR_METHOD_NOT_FOUND);
}

bool CmpiManagedInstance::hasPath(CmpiCpp::CmpiObjectPath const& path)
{
    return getClassName() == path.getClassName() && getPath() == path;
}

} // namespace ZMV
