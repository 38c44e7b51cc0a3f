#include "Publication.h"

#include "ZMVUtil.h"

namespace ZMV {

Publication::Publication(Logger const& logger, std::string const& nameSpace, std::string const& className)
    : _logger(logger), _nameSpace(nameSpace), _className(className)
{
    _logger.appendLogSource(":");
    _logger.appendLogSource(className);
    _logger.info("cxtor()");
}

Publication::~Publication()
{
    _logger.info("dxtor()");
}

CmpiCpp::CmpiObjectPath Publication::path() const
{
    return CmpiCpp::makeCmpiObjectPath(ZMVUtil::broker(), _nameSpace, _className, ZMVUtil::getHostName());
}

} // namespace ZMV
