#include "attachedThread.h"

using namespace CmpiCpp;

namespace ZMV {

std::function<void(std::stop_token const&)>
makeAttachedThread(CMPIBroker const* broker, CmpiContext const& request,
                   std::function<void(CmpiContext const&, std::stop_token const&)> work)
{
    CmpiHandle preparedContext(broker->bft->prepareAttachThread(broker, request.toCMPI()));
    return [broker, preparedContext = std::move(preparedContext),
            work = std::move(work)](std::stop_token const& stop) mutable {
        CMPIContext const* const context = preparedContext.release(); // detachThread() releases the context
        broker->bft->attachThread(broker, context);
        CmpiContext threadContext(context);
        threadContext.addEntry(ownRequestEntry, true);
        work(threadContext, stop);
        broker->bft->detachThread(broker, context);
    };
}

} // namespace ZMV
