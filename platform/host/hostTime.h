// The server's time, and the sleep of threads that work by it. A simulated server's time can be moved on
// (machine::Clock), so that nobody has to wait for what happens every two minutes.
#pragma once

#include <chrono>
#include <memory>
#include <stop_token>

namespace host {

// For measuring what has passed: since some moment before the first call, and never going back.
std::chrono::milliseconds exactNow();
inline std::chrono::seconds now()
{
    return std::chrono::duration_cast<std::chrono::seconds>(exactNow());
}

// Lets hardware finish before it is asked again. Simulated hardware is always ready: there it takes no time.
void pause(std::chrono::milliseconds duration);

// The sleep of one thread that works at intervals, or when another thread wakes it. Make it right before the thread:
// whoever moves a simulated server's time on waits for its first sleep.
//
//     host::Watch watch;
//     std::jthread thread([&](std::stop_token const& stop) {
//         while (watch.sleep(120s, stop))
//             look();
//     });
class Watch {
public:
    Watch();
    ~Watch();
    Watch(Watch const&) = delete;
    Watch& operator=(Watch const&) = delete;

    // Until the time is over or somebody wakes the thread; false, and at once, when it shall stop. Sleeps of one length
    // keep their rhythm, however long the work between them takes.
    bool sleep(std::chrono::seconds duration, std::stop_token const& stop);

    // Ends the sleep, or the next one when the thread is at work. From any thread.
    void wake();

private:
    struct Sleeper;
    std::unique_ptr<Sleeper> const _sleeper;
};

} // namespace host
