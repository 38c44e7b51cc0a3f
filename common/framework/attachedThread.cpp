#include "attachedThread.h"

#include "ZMVUtil.h"
#include "hostTime.h"

#include <memory>
#include <utility>

using namespace CmpiCpp;

namespace ZMV {

namespace {

// A context for a new thread. Create it on the thread of a request, and call runAttached() once on the new thread.
class PreparedContext {
public:
    explicit PreparedContext(CmpiContext const& request)
        : _broker(ZMVUtil::broker()),
          _context(_broker.toCMPI()->bft->prepareAttachThread(_broker.toCMPI(), request.toCMPI()))
    {
    }

    // Calls work(context). The current thread is attached to the object manager during the call.
    void runAttached(std::function<void(CmpiContext const&)> const& work)
    {
        struct Detacher {
            ~Detacher()
            {
                try {
                    broker.toCMPI()->bft->detachThread(broker.toCMPI(), context); // also releases the context
                } catch (CmpiStatus const&) { // The object manager has already deleted its broker.
                    CmpiHandle<CMPIContext> const released(context);
                }
            }
            CmpiBroker const broker;
            CMPIContext* const context;
        } const detacher{_broker, _context.release()};
        _broker.toCMPI()->bft->attachThread(_broker.toCMPI(), detacher.context);
        ZMVUtil::setBroker(_broker);
        CmpiContext context(detacher.context);
        context.addEntry(ownRequestEntry, true);
        work(context);
    }

private:
    CmpiBroker _broker;
    CmpiHandle<CMPIContext> _context;
};

} // namespace

std::future<void> startAttachedThread(CmpiContext const& request, std::function<void(CmpiContext const&)> work)
{
    // std::async() copies the function, but object managers can't copy a context. So the copies share the context.
    auto const run = [prepared = std::make_shared<PreparedContext>(request), work = std::move(work)] {
        prepared->runAttached(work);
    };
    return std::async(std::launch::async | std::launch::deferred, run);
}

std::jthread startRepeatingThread(CmpiContext const& request, std::chrono::seconds interval,
                                  std::function<void(CmpiContext const&)> work)
{
    return std::jthread([interval, prepared = PreparedContext(request), work = std::move(work),
                         timer = std::make_unique<host::IntervalTimer>()](std::stop_token const& stop) mutable {
        while (timer->sleep(interval, stop)) {
            auto const runOnce = [&] {
                auto current = std::move(prepared);
                current.runAttached([&](auto const& context) {
                    prepared = PreparedContext(context); // for the next call of work()
                    work(context);
                });
            };
            std::async(std::launch::async | std::launch::deferred, runOnce).wait();
        }
    });
}

} // namespace ZMV
