// The server's clock, and a timer for threads that work regularly. Tests can move the clock of a simulated server
// forward (machine::Clock), so that they don't have to wait for minutes.
#pragma once

#include <chrono>
#include <memory>
#include <stop_token>

namespace host {

// Return the time since an unspecified moment. It never goes back, so it is suitable for measuring durations.
std::chrono::milliseconds getMonotonicMilliseconds();
inline std::chrono::seconds getMonotonicSeconds()
{
    return std::chrono::duration_cast<std::chrono::seconds>(getMonotonicMilliseconds());
}

// Sleeps to let the hardware finish an operation. Returns immediately if the hardware is simulated.
void waitForHardware(std::chrono::milliseconds duration);

// Lets one thread work at regular intervals, or when another thread wakes it. Create the timer immediately before its
// thread: tests that move a simulated server's clock forward wait until the thread calls sleep() for the first time.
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
    // one ended, so that the thread works at regular times. After a call of wake(), or if the thread has worked for
    // longer than an interval, it begins now. Returns false immediately if the thread must stop.
    bool sleep(std::chrono::seconds interval, std::stop_token const& stop);

    // Ends the current sleep, or the next one if the thread isn't sleeping. Can be called from any thread.
    void wake();

private:
    struct Sleeper;
    std::unique_ptr<Sleeper> const _sleeper;
};

} // namespace host
