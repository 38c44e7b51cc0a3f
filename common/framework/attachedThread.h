#pragma once

#include "CmpiValues.h"

#include <functional>
#include <stop_token>

namespace ZMV {

// By this entry of their context the requests of the system's own threads are known.
inline constexpr char const* ownRequestEntry = "zmvexecutive";

// Work for a thread of its own, which may ask the object manager after the request that starts it is over. Its owner
// waits for it when the provider cleans up, at the latest.
//
//     _thread = std::jthread(makeAttachedThread(context, [this](auto const& own, auto const& stop) { ... }));
std::function<void(std::stop_token const&)>
makeAttachedThread(CmpiCpp::CmpiContext const& request,
                   std::function<void(CmpiCpp::CmpiContext const& context, std::stop_token const& stop)> work);

} // namespace ZMV
