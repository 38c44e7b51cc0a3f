// The clock of the simulated server. It runs like a real clock, and tests can move it forward.
#pragma once

#include <chrono>
#include <condition_variable>
#include <list>
#include <mutex>
#include <optional>
#include <stop_token>

namespace machine {

class Clock {
public:
    using Time = std::chrono::nanoseconds; // since an unspecified moment

    static Clock& current();

    Time now() const;

    // Moves the clock forward in steps. Each step ends when the next thread has to wake up. Before the next step, this
    // function waits until all threads that have a Sleeper sleep again. Meanwhile, the clock stands still. Otherwise,
    // the threads would wake up less often on a slow computer.
    void advance(Time duration);

    // Waits until each thread that has a Sleeper is asleep. Ignores threads that were requested to stop before this
    // call, because they may hang forever: a provider leaves such a thread behind when it ends.
    void waitUntilAllSleep();

    // Lets a thread sleep until a time of this clock. Each thread needs its own Sleeper.
    class Sleeper {
    public:
        explicit Sleeper(Clock& clock);
        ~Sleeper();
        Sleeper(Sleeper const&) = delete;
        Sleeper& operator=(Sleeper const&) = delete;

        // See host::IntervalTimer, which calls these functions on a simulated server.
        bool sleep(std::chrono::seconds interval, std::stop_token const& stop);
        void wake();

    private:
        friend class Clock;

        bool isDue() const { return _isWoken || _clock.calculateTime() >= _end; }
        // Returns false while advance() and waitUntilAllSleep() must wait for this thread.
        bool isIdle() const { return _isAsleep ? !isDue() : _stop.stop_requested(); }

        Clock& _clock;
        std::stop_token _stop; // the argument of the latest call of sleep()
        bool _isAsleep = false;
        Time _end = {}; // when the latest interval of sleep() ends
        bool _isWoken = false;
    };

private:
    // The caller of calculateTime() and waitUntilAllIdle() must have locked _mutex.
    Time calculateTime() const;
    void waitUntilAllIdle(std::unique_lock<std::mutex>& lock);

    std::mutex _advanceMutex;                     // lets only one thread at a time call advance()
    mutable std::mutex _mutex;                    // protects the members below, and those of each Sleeper
    std::condition_variable_any _timeChanged;     // wakes the threads in Sleeper::sleep()
    std::condition_variable_any _sleepersChanged; // wakes the threads in waitUntilAllIdle()
    Time _advancedBy = {};                        // the difference between this clock and the clock of the computer
    std::optional<Time> _stopTime; // while this clock stands still: the time of the computer's clock when it stopped
    std::list<Sleeper*> _sleepers;
};

} // namespace machine
