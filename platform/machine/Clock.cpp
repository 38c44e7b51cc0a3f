#include "Clock.h"

#include <algorithm>

namespace machine {

Clock& Clock::current()
{
    static Clock clock;
    return clock;
}

Clock::Time Clock::passed() const
{
    return std::chrono::steady_clock::now().time_since_epoch() + _movedOn;
}

Clock::Time Clock::now() const
{
    std::lock_guard const lock(_mutex);
    return passed();
}

void Clock::waitUntilQuiet(std::unique_lock<std::mutex>& lock)
{
    _changed.wait(lock, [this] { return std::ranges::all_of(_sleepers, &Sleeper::isQuiet); });
}

void Clock::settle()
{
    std::unique_lock lock(_mutex);
    waitUntilQuiet(lock);
}

void Clock::wait(Time duration)
{
    std::unique_lock lock(_mutex);
    waitUntilQuiet(lock);
    auto const end = passed() + duration;
    for (auto next = Time::zero(); next < end;) {
        next = end;
        for (auto const* sleeper : _sleepers) {
            if (sleeper->_state == Sleeper::State::asleep)
                next = std::min(next, sleeper->_end);
        }
        _movedOn += std::max(next - passed(), Time::zero());
        _changed.notify_all();
        waitUntilQuiet(lock);
    }
}

Clock::Sleeper::Sleeper(Clock& clock) : _clock(clock)
{
    std::lock_guard const lock(_clock._mutex);
    _clock._sleepers.push_back(this);
}

Clock::Sleeper::~Sleeper()
{
    std::lock_guard const lock(_clock._mutex);
    _clock._sleepers.remove(this);
    _clock._changed.notify_all();
}

bool Clock::Sleeper::isQuiet() const
{
    switch (_state) {
    case State::notYet: return false; // its thread is starting
    case State::asleep: return !isDue();
    case State::atWork: return false;
    case State::ended: return true;
    }
    return true;
}

bool Clock::Sleeper::sleep(std::chrono::seconds duration, std::stop_token const& stop)
{
    std::unique_lock lock(_clock._mutex);
    auto const now = _clock.passed();
    bool const inRhythm = !_woken && _end <= now && now < _end + duration;
    _end = (inRhythm ? _end : now) + duration;
    _state = State::asleep;
    _clock._changed.notify_all();
    while (!stop.stop_requested() && !isDue()) {
        // Looks again when the time is moved on, which makes the rest shorter.
        _clock._changed.wait_for(lock, stop, _end - _clock.passed(),
                                 [this, before = _clock._movedOn] { return isDue() || _clock._movedOn != before; });
    }
    _woken = false;
    _state = stop.stop_requested() ? State::ended : State::atWork;
    _clock._changed.notify_all();
    return _state == State::atWork;
}

void Clock::Sleeper::wake()
{
    std::lock_guard const lock(_clock._mutex);
    _woken = true;
    _clock._changed.notify_all();
}

} // namespace machine
