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

// Returns the time after which hardware is considered too slow, and callers no longer wait for it. This is the value
// `limit`, except in tests: CTest sets the environment variable ZMV_SLOW_COMPUTER, and the result is then an hour,
// because only the computer is slow. Tests that simulate slow hardware include tests/realTimeLimits.h.
std::chrono::seconds getHardwareTimeLimit(std::chrono::seconds limit);

// Sleeps while the hardware finishes an operation. Returns immediately if the hardware is simulated.
void waitForHardware(std::chrono::milliseconds duration);

// Lets a thread work at regular intervals, and whenever another thread wakes it. Each thread needs its own timer.
//
// Create the timer immediately before the thread. When a test moves the clock of a simulated server forward, it first
// waits until the thread of each timer sleeps. If a timer had no thread, the test would wait forever. If a thread had
// no timer yet, the test wouldn't wait for the thread.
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

    // Sleeps until the end of the interval, or until another thread calls wake(). Returns false as soon as the thread
    // is requested to stop.
    // An interval normally begins when the previous interval has ended, not when sleep() is called. So the thread works
    // at regular times, even if its work takes some time. In two cases, the interval begins at the call of sleep(): if
    // wake() has ended the previous interval, or if the work has taken longer than an interval.
    bool sleep(std::chrono::seconds interval, std::stop_token const& stop);

    // Wakes the thread. If the thread isn't sleeping, its next sleep ends immediately. Can be called from any thread.
    void wake();

private:
    struct Sleeper;
    std::unique_ptr<Sleeper> const _sleeper;
};

} // namespace host
