/*
 * Runs work on a thread of its own, attached to the object manager for as long as the work lasts.
 */
#include "AttachedThread.h"

#include "ZMVUtil.h"

using namespace CmpiCpp;

namespace ZMV {

AttachedThread::AttachedThread(CmpiContext const& request, Work work)
{
    auto const* const broker = ZMVUtil::getBroker();
    // Must happen on the requesting thread, while the request's context still exists; the new
    // thread then owns the result.
    CmpiHandle own(broker->bft->prepareAttachThread(broker, request.toCMPI()));
    _thread = std::jthread([broker, own = std::move(own), work = std::move(work)](std::stop_token const& stop) {
        auto const* const context = static_cast<CMPIContext const*>(own.get());
        broker->bft->attachThread(broker, context);
        CmpiContext itsContext(context);
        itsContext.addEntry(ownRequest, true);
        work(itsContext, stop);
        broker->bft->detachThread(broker, context);
    });
}

} // namespace ZMV
