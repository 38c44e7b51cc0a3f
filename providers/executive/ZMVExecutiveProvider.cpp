#include "ZMVExecutiveProvider.h"

#include "ZMVUtil.h"

#include <condition_variable>

using namespace CmpiCpp;

namespace ZMV {

namespace {

// By this entry of their context the requests of the system's own threads are known.
constexpr char const* ownRequest = "zmvexecutive";

bool isOwnRequest(CmpiContext const& context)
{
    try {
        return context.getEntry(ownRequest).as<bool>();
    } catch (CmpiStatus const&) {
        return false;
    }
}

// Waits for the next tick; false, and at once, when the thread shall stop.
bool nextTick(std::stop_token const& stop)
{
    std::mutex mutex;
    std::condition_variable_any wake;
    std::unique_lock lock(mutex);
    wake.wait_for(lock, stop, ExecutiveLoop::tickLength, [] { return false; });
    return !stop.stop_requested();
}

} // namespace

ZMVExecutiveProvider::ZMVExecutiveProvider(CmpiBroker const& broker, Logger const& logger)
    : _logger(logger), _loop(logger)
{
    ZMVUtil::setBroker(broker);
    _logger.info("cxtor()");
}

CMPIBroker const* ZMVExecutiveProvider::getBroker()
{
    return ZMVUtil::getBroker();
}

void ZMVExecutiveProvider::enumInstanceNames(CmpiContext const& context, CmpiObjectPath const& path,
                                             CmpiObjectPathResult& result)
{
    startIfAsked(context, path);
    _loop.statuses().enumInstanceNames(result, context, path);
}

void ZMVExecutiveProvider::enumInstances(CmpiContext const& context, CmpiObjectPath const& path,
                                         char const** properties, CmpiInstanceResult& result)
{
    startIfAsked(context, path);
    _loop.statuses().enumInstances(result, context, path, properties);
}

void ZMVExecutiveProvider::getInstance(CmpiContext const& context, CmpiObjectPath const& path, char const** properties,
                                       CmpiInstanceResult& result)
{
    startIfAsked(context, path);
    if (!_loop.statuses().getInstance(result, context, path, properties))
        throw CmpiStatus(CMPI_RC_ERR_NOT_FOUND);
}

void ZMVExecutiveProvider::startIfAsked(CmpiContext const& context, CmpiObjectPath const& path)
{
    auto const className = path.getClassName();
    if ((className == "ZMV_AutoStart" || className == "ZMV_AutoStartExecutive") && !isOwnRequest(context))
        start(context);
}

void ZMVExecutiveProvider::start(CmpiContext const& context)
{
    std::call_once(_started, [&] {
        auto const* const broker = getBroker();
        CmpiHandle own(broker->bft->prepareAttachThread(broker, context.toCMPI()));
        CmpiContext(own.get()).addEntry(ownRequest, true);
        _thread = std::jthread([this, own = std::move(own)](std::stop_token const& stop) { run(own.get(), stop); });
    });
}

void ZMVExecutiveProvider::run(CMPIContext const* context, std::stop_token const& stop)
{
    auto const* const broker = getBroker();
    broker->bft->attachThread(broker, context);
    while (nextTick(stop))
        _loop.tick(CmpiContext(context), stop);
    broker->bft->detachThread(broker, context);
}

void ZMVExecutiveProvider::cleanup(CmpiContext const&, bool)
{
    _thread = {};
}

} // namespace ZMV
