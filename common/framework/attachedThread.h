#pragma once

#include "CmpiValues.h"

#include <functional>
#include <stop_token>

namespace ZMV {

// The name of a context entry that marks requests of the suite's own threads. Requests of clients don't have this
// entry.
inline constexpr char const* ownRequestEntry = "zmvexecutive";

// Returns the main function for a new thread. When the thread runs, it calls work() with a context for requests to the
// object manager. This context stays valid after the current request has ended. The thread must end before the provider
// is deleted.
//
//     _thread = std::jthread(makeAttachedThread(context, [this](auto const& threadContext, auto const& stop) { ... }));
std::function<void(std::stop_token const&)>
makeAttachedThread(CMPIBroker const* broker, CmpiCpp::CmpiContext const& request,
                   std::function<void(CmpiCpp::CmpiContext const& context, std::stop_token const& stop)> work);

} // namespace ZMV
