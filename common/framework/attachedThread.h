// Threads that send requests to the object manager. Each of them has a context of its own, which stays valid after the
// current request has ended. The threads must end before the provider is deleted.
#pragma once

#include "CmpiValues.h"

#include <chrono>
#include <functional>
#include <future>
#include <thread>

namespace ZMV {

// The name of an entry in the contexts of these threads. Object managers and other providers can recognise the requests
// of the suite by it.
inline constexpr char const* ownRequestEntry = "zmvexecutive";

// Calls work(context) on a new thread. If no thread can be created, calls it when somebody waits for the future. The
// future contains the exception if work() throws one. Its destructor waits until the thread has ended.
std::future<void> startAttachedThread(CmpiCpp::CmpiContext const& request,
                                      std::function<void(CmpiCpp::CmpiContext const& context)> work);

// Starts a thread that calls work() repeatedly, once in each interval, until the thread is requested to stop.
//
// Each call of work() gets its own context and runs on its own thread. After the call, the object manager may free all
// CMPI objects that the thread has created or received, except for copies. Otherwise, the process would need more and
// more memory: OpenPegasus keeps these objects as long as the context is used, and SFCB until the thread ends.
std::jthread startRepeatingThread(CmpiCpp::CmpiContext const& request, std::chrono::seconds interval,
                                  std::function<void(CmpiCpp::CmpiContext const& context)> work);

} // namespace ZMV
