// A question to the simulated BMC whose failure comes when nobody waits for it any longer.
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

// Somebody asks while the BMC is busy, and gives up. Then the question fails, and half a minute later the BMC answers
// again.
inline void failLate(std::function<void()> const& question)
{
    std::promise<void> isBusy;
    std::promise<void> goesOn;
    auto const busy = std::async(std::launch::async, performRequest, "", "", [&] {
        isBusy.set_value();
        goesOn.get_future().wait();
        return 0;
    });
    isBusy.get_future().wait();
    auto const threads = countThreads(); // not before: the first one may bring along one of the sanitizer's own
    machine::Machine::current().setField("/bmc/reachable", false);
    question();
    goesOn.set_value();
    busy.wait();
    while (countThreads() >= threads) // until the question has ended, too
        std::this_thread::yield();
    machine::Machine::current().setField("/bmc/reachable", true);
    machine::Clock::current().advance(std::chrono::seconds(30));
}
