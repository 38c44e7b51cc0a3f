#include "attachedThread.h"

#include "ZMVUtil.h"

using namespace CmpiCpp;

namespace ZMV {

std::function<void(std::stop_token const&)>
makeAttachedThread(CmpiContext const& request, std::function<void(CmpiContext const&, std::stop_token const&)> work)
{
    auto const* const broker = ZMVUtil::getBroker();
    CmpiHandle preparedContext(broker->bft->prepareAttachThread(broker, request.toCMPI()));
    return [broker, preparedContext = std::move(preparedContext), work = std::move(work)](std::stop_token const& stop) {
        auto const* const context = static_cast<CMPIContext const*>(preparedContext.get());
        broker->bft->attachThread(broker, context);
        CmpiContext threadContext(context);
        threadContext.addEntry(ownRequestEntry, true);
        work(threadContext, stop);
        broker->bft->detachThread(broker, context);
    };
}

} // namespace ZMV
