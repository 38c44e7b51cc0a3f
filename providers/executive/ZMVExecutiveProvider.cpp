/*
 * Answers CIM requests for the statuses of the workers and starts the thread that calls these
 * workers. A request for one of the two autostart classes starts the thread; from then on,
 * ExecutiveLoop::tick runs on it repeatedly. Other requests read the statuses through
 * queryStatuses, whose lock lets them run beside the thread.
 */
#include "ZMVExecutiveProvider.h"

#include "ZMVUtil.h"
#include "attachedThread.h"

using namespace CmpiCpp;

namespace ZMV {

ZMVExecutiveProvider::ZMVExecutiveProvider(Logger const& logger) : _loop(logger) {}

void ZMVExecutiveProvider::enumInstanceNames(CmpiContext const& context, CmpiObjectPath const& path,
                                             CmpiObjectPathResult& result)
{
    // An enumeration of an autostart class only starts the thread and adds nothing to the result.
    if (startThreadIfRequested(context, path))
        return;
    _loop.queryStatuses([&](auto const& statuses) { return statuses.enumInstanceNames(result, context, path); });
}

void ZMVExecutiveProvider::enumInstances(CmpiContext const& context, CmpiObjectPath const& path,
                                         char const** properties, CmpiInstanceResult& result)
{
    if (startThreadIfRequested(context, path))
        return;
    _loop.queryStatuses(
        [&](auto const& statuses) { return statuses.enumInstances(result, context, path, properties); });
}

void ZMVExecutiveProvider::getInstance(CmpiContext const& context, CmpiObjectPath const& path, char const** properties,
                                       CmpiInstanceResult& result)
{
    // The return value is ignored on purpose of the lookup below: unlike the enumerations, this
    // request still needs an instance or an error.
    startThreadIfRequested(context, path);
    if (!_loop.queryStatuses(
            [&](auto const& statuses) { return statuses.getInstance(result, context, path, properties); }))
        throw CmpiStatus(CMPI_RC_ERR_NOT_FOUND);
}

bool ZMVExecutiveProvider::startThreadIfRequested(CmpiContext const& context, CmpiObjectPath const& path)
{
    auto const className = path.getClassName();
    if (className != "ZMV_AutoStart" && className != "ZMV_AutoStartExecutive")
        return false;
    startThread(context);
    return true;
}

void ZMVExecutiveProvider::startThread(CmpiContext const& context)
{
    // Repeated requests don't start a second thread. If starting throws, std::call_once leaves the
    // flag unset, so the next request tries again.
    std::call_once(_startOnce, [&] {
        _thread = startRepeatingThread(context, ExecutiveLoop::tickLength,
                                       [this](auto const& threadContext) { _loop.tick(threadContext); });
    });
}

} // namespace ZMV
