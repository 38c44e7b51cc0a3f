#pragma once

#include "CmpiValues.h"

#include <functional>
#include <thread>

namespace ZMV {

// By this entry of their context the requests of the system's own threads are known.
inline constexpr char const* ownRequest = "zmvexecutive";

// A thread that may ask the object manager after the request that started it is over. Ending it, which its owner does
// at the latest when it cleans up, asks the work to stop and waits for it.
class AttachedThread {
public:
    using Work = std::function<void(CmpiCpp::CmpiContext const& context, std::stop_token const& stop)>;

    AttachedThread() = default;
    AttachedThread(CmpiCpp::CmpiContext const& request, Work work);

    void requestStop() { _thread.request_stop(); }
    void end() { _thread = {}; }

private:
    std::jthread _thread;
};

} // namespace ZMV
