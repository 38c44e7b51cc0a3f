#pragma once

#include "CmpiValues.h"

#include <functional>
#include <stop_token>

namespace ZMV {

// The name of a context entry. Requests that have this entry were sent by a thread of the suite itself, not by a
// client.
inline constexpr char const* ownRequestEntry = "zmvexecutive";

// Returns a function for a new thread, which calls work(). The work can use its context to send requests to the object
// manager, even after the current request has ended. The thread must end before the provider is deleted.
//
//     _thread = std::jthread(makeAttachedThread(context, [this](auto const& threadContext, auto const& stop) { ... }));
std::function<void(std::stop_token const&)>
makeAttachedThread(CmpiCpp::CmpiContext const& request,
                   std::function<void(CmpiCpp::CmpiContext const& context, std::stop_token const& stop)> work);

} // namespace ZMV
