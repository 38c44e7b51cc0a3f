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
    std::promise<void> goesOn;
    auto const busy = std::async(std::launch::async, performRequest, "", "", [&] {
        isBusy.set_value();
        goesOn.get_future().wait();
        return 0;
    });
    isBusy.get_future().wait();
    auto const threads =
        countThreads(); // count now, because a sanitizer may have started a thread of its own with the first thread
    machine::Machine::current().setField("/bmc/reachable", false);
    request();
    goesOn.set_value();
    busy.wait();
    while (countThreads() >= threads) // wait until the thread of the request has ended, too
        std::this_thread::yield();
    machine::Machine::current().setField("/bmc/reachable", true);
    machine::Clock::current().advance(std::chrono::seconds(30));
}
