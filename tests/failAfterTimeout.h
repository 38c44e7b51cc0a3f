#pragma once

#include <Clock.h>
#include <Machine.h>
#include <controller.h>

#include <chrono>
#include <filesystem>
#include <functional>
#include <future>
#include <iterator>
#include <thread>

inline auto countThreads()
{
    return std::distance(std::filesystem::directory_iterator("/proc/self/task"), {});
}

// Calls `request`, which reads the simulated BMC with a timeout, while the BMC is busy. The BMC reports a failure only
// after the request has given up waiting. Half a minute later, the BMC responds normally again.
inline void failAfterTimeout(std::function<void()> const& request)
{
    std::promise<void> isBusy;
    std::promise<void> canContinue;
    auto const busy = std::async(std::launch::async, performRequest, "", "", [&] {
        isBusy.set_value();
        canContinue.get_future().wait();
        return 0;
    });
    isBusy.get_future().wait();
    // Count the threads only after the thread of `busy` has started. If this is the first thread of the process, a
    // sanitizer may have started a thread of its own at the same time.
    auto const threadCount = countThreads();
    machine::Machine::current().setField("/bmc/reachable", false);
    request();
    canContinue.set_value();
    busy.wait();
    // `threadCount` includes the thread of `busy`, which has ended. Wait until the thread of the request has ended,
    // too.
    while (countThreads() >= threadCount)
        std::this_thread::yield();
    machine::Machine::current().setField("/bmc/reachable", true);
    machine::Clock::current().advance(std::chrono::seconds(30));
}
