#include "attachedThread.h"

#include "ZMVUtil.h"
#include "hostTime.h"

#include <memory>
#include <system_error>

using namespace CmpiCpp;

namespace ZMV {

namespace {

using PreparedContext = CmpiHandle<CMPIContext>;

PreparedContext prepareContext(CmpiContext const& context)
{
    auto const* const broker = ZMVUtil::getBroker();
    return PreparedContext(broker->bft->prepareAttachThread(broker, context.toCMPI()));
}

// Calls a function with a prepared context. The current thread is attached to the object manager during the call.
template <class Function>
void callAttached(CMPIBroker const* broker, PreparedContext prepared, Function const& function)
{
    CMPIContext const* const context = prepared.release(); // detachThread() releases the context
    broker->bft->attachThread(broker, context);
    ZMVUtil::setBroker(CmpiBroker(broker));
    struct Detacher {
        ~Detacher() { broker->bft->detachThread(broker, context); }
        CMPIBroker const* broker;
        CMPIContext const* context;
    } const detacher{broker, context};
    CmpiContext threadContext(context);
    threadContext.addEntry(ownRequestEntry, true);
    function(threadContext);
}

} // namespace

std::function<void(std::stop_token const&)>
makeAttachedThread(CmpiContext const& request, std::function<void(CmpiContext const&, std::stop_token const&)> work)
{
    // The pointer is shared because object managers can't copy a context.
    return [broker = ZMVUtil::getBroker(), prepared = std::make_shared<PreparedContext>(prepareContext(request)),
            work = std::move(work)](std::stop_token const& stop) {
        callAttached(broker, std::move(*prepared), [&](auto const& context) { work(context, stop); });
    };
}

std::function<void(std::stop_token const&)>
makeRepeatingThread(CmpiContext const& request, std::chrono::seconds interval,
                    std::function<bool(CmpiContext const&, std::stop_token const&)> work)
{
    return [broker = ZMVUtil::getBroker(), interval, prepared = prepareContext(request), work = std::move(work),
            timer = std::make_shared<host::IntervalTimer>()](std::stop_token const& stop) mutable {
        for (bool isDone = false; !isDone && timer->sleep(interval, stop);) {
            auto const callWork = [&] {
                callAttached(broker, std::move(prepared), [&](auto const& context) {
                    isDone = !work(context, stop);
                    prepared = prepareContext(context);
                });
            };
            try {
                std::async(std::launch::async, callWork).wait();
            } catch (std::system_error const&) { // no thread can be created
                callWork();
            }
        }
    };
}

} // namespace ZMV
