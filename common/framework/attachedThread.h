#pragma once

#include "CmpiValues.h"

#include <chrono>
#include <functional>
#include <future>
#include <stop_token>

namespace ZMV {

// The name of an entry in the contexts of the suite's own threads. The suite itself doesn't read this entry.
inline constexpr char const* ownRequestEntry = "zmvexecutive";

// Returns the main function for a new thread. When the thread runs, it calls work() with a context for requests to the
// object manager. This context stays valid after the current request has ended. The thread must end before the provider
// is deleted.
//
//     _thread = std::jthread(makeAttachedThread(context, [this](auto const& threadContext, auto const& stop) { ... }));
std::function<void(std::stop_token const&)>
makeAttachedThread(CmpiCpp::CmpiContext const& request,
                   std::function<void(CmpiCpp::CmpiContext const& context, std::stop_token const& stop)> work);

// Like makeAttachedThread(), but the thread calls work() repeatedly, once in each interval. The thread ends when work()
// returns false, or when the thread is requested to stop. Start the thread immediately (see host::IntervalTimer).
//
// Each call of work() gets its own context and runs on its own thread. After the call, the object manager may free all
// CMPI objects that the thread has created or received, except for copies. Otherwise, the process would need more and
// more memory: OpenPegasus keeps these objects as long as the context is used, and SFCB until the thread ends.
std::function<void(std::stop_token const&)>
makeRepeatingThread(CmpiCpp::CmpiContext const& request, std::chrono::seconds interval,
                    std::function<bool(CmpiCpp::CmpiContext const& context, std::stop_token const& stop)> work);

// Returns whether a thread that was started with std::async() is still running. Returns false if no thread was started.
inline bool isRunning(std::future<void> const& thread)
{
    return thread.valid() && thread.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
}

} // namespace ZMV
