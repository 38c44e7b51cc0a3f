// The clock of the simulated server. It runs like a real clock, and tests can move it forward.
#pragma once

#include <chrono>
#include <condition_variable>
#include <list>
#include <mutex>
#include <stop_token>

namespace machine {

class Clock {
public:
    using Time = std::chrono::nanoseconds; // since an unspecified moment

    static Clock& current();

    Time now() const;

    // Moves the clock forward. Wakes each sleeping thread when its time has come, in the right order, and waits until
    // all threads sleep again.
    void advance(Time duration);

    // Waits until all threads that have been woken sleep again.
    void waitUntilAllSleep();

    // Lets one thread sleep by this clock.
    class Sleeper {
    public:
        explicit Sleeper(Clock& clock);
        ~Sleeper();
        Sleeper(Sleeper const&) = delete;
        Sleeper& operator=(Sleeper const&) = delete;

        // See host::IntervalTimer.
        bool sleep(std::chrono::seconds duration, std::stop_token const& stop);
        void wake();

    private:
        friend class Clock;
        enum class State { starting, asleep, working, ended };

        bool isDue() const { return _isWoken || _clock.getTime() >= _end; }
        // Returns whether the thread has nothing to do until the clock moves on or another thread wakes it.
        bool isIdle() const;

        Clock& _clock;
        State _state = State::starting;
        Time _end = {}; // when the current or the last sleep ends
        bool _isWoken = false;
    };

private:
    // The caller of these functions must hold _mutex.
    Time getTime() const;
    void waitUntilAllIdle(std::unique_lock<std::mutex>& lock);

    mutable std::mutex _mutex; // protects _advancedBy, _sleepers and the members of each Sleeper
    std::condition_variable_any _changed;
    Time _advancedBy = {}; // the sum of all calls of advance()
    std::list<Sleeper*> _sleepers;
};

} // namespace machine
