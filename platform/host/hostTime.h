// The clock of the server, and a timer for threads that work regularly. Tests don't have to wait for minutes, because
// they can move the clock of a simulated server forward (see machine::Clock).
#pragma once

#include <chrono>
#include <memory>
#include <stop_token>

namespace host {

// Returns the time since an unspecified moment. This time never goes back, so it is suitable for measuring durations.
std::chrono::milliseconds getMonotonicMilliseconds();

// Like getMonotonicMilliseconds(), but in full seconds.
inline std::chrono::seconds getMonotonicSeconds()
{
    return std::chrono::duration_cast<std::chrono::seconds>(getMonotonicMilliseconds());
}

// Sleeps to let the hardware finish an operation. Returns immediately if the hardware is simulated.
void waitForHardware(std::chrono::milliseconds duration);

// Lets a thread work at regular intervals, and whenever another thread wakes it. Each thread needs its own timer.
// Create the timer immediately before the thread: tests that move the clock of a simulated server forward wait until
// the thread has called sleep() for the first time.
//
//     host::IntervalTimer timer;
//     std::jthread thread([&](std::stop_token const& stop) {
//         while (timer.sleep(120s, stop))
//             checkHardware();
//     });
class IntervalTimer {
public:
    IntervalTimer();
    ~IntervalTimer();
    IntervalTimer(IntervalTimer const&) = delete;
    IntervalTimer& operator=(IntervalTimer const&) = delete;

    // Sleeps until the end of the interval, or until another thread calls wake(). The interval begins when the previous
    // interval ended, so the thread works at regular times, however long its work takes. But after a call of wake(), or
    // if the work has taken longer than an interval, the new interval begins now. Returns false as soon as the thread
    // is requested to stop.
    bool sleep(std::chrono::seconds interval, std::stop_token const& stop);

    // Wakes the thread. If it isn't sleeping, its next sleep ends immediately. Can be called from any thread.
    void wake();

private:
    struct Sleeper;
    std::unique_ptr<Sleeper> const _sleeper;
};

} // namespace host
