#pragma once

#include <Clock.h>
#include <Machine.h>
#include <simulatedBmc.h>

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

// Keeps the simulated BMC busy and calls `request`, which reads the BMC. After a timeout, `request` stops waiting for
// the BMC and returns. Only then does the BMC respond and report a failure. Finally, this function makes the BMC work
// again and moves the clock forward by half a minute.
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
    // Count the threads only after the thread of `busy` has started. When a process starts its first thread, a
    // sanitizer may start another thread of its own. The count must include that thread.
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
