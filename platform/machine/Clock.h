// The time of the simulated server: it passes as the real one does, and can be moved on.
#pragma once

#include <chrono>
#include <condition_variable>
#include <list>
#include <mutex>
#include <stop_token>

namespace machine {

class Clock {
public:
    using Time = std::chrono::nanoseconds; // since some moment

    static Clock& current();

    Time now() const;

    // Moves the time on and lets everybody who sleeps meanwhile do what falls due, in its order. Returns when all sleep
    // again.
    void wait(Time duration);

    // Returns when everybody who has been woken sleeps again.
    void settle();

    // A thread that sleeps by this clock.
    class Sleeper {
    public:
        explicit Sleeper(Clock& clock);
        ~Sleeper();
        Sleeper(Sleeper const&) = delete;
        Sleeper& operator=(Sleeper const&) = delete;

        // As host::Watch tells it.
        bool sleep(std::chrono::seconds duration, std::stop_token const& stop);
        void wake();

    private:
        friend class Clock;
        enum class State { notYet, asleep, atWork, ended };

        bool isDue() const { return _woken || _clock.passed() >= _end; }
        bool isQuiet() const;

        Clock& _clock;
        State _state = State::notYet;
        Time _end = {};
        bool _woken = false;
    };

private:
    Time passed() const; // under the lock, as the next one
    void waitUntilQuiet(std::unique_lock<std::mutex>& lock);

    mutable std::mutex _mutex;
    std::condition_variable_any _changed;
    Time _movedOn = {};
    std::list<Sleeper*> _sleepers;
};

} // namespace machine
