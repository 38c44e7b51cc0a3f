#include "Clock.h"

#include <algorithm>

namespace machine {

Clock& Clock::current()
{
    static Clock clock;
    return clock;
}

Clock::Time Clock::calculateTime() const
{
    return _stopTime.value_or(std::chrono::steady_clock::now().time_since_epoch()) + _advancedBy;
}

Clock::Time Clock::now() const
{
    std::lock_guard const lock(_mutex);
    return calculateTime();
}

void Clock::waitUntilAllIdle(std::unique_lock<std::mutex>& lock)
{
    _sleepersChanged.wait(lock, [this] { return std::ranges::all_of(_sleepers, &Sleeper::isIdle); });
}

void Clock::waitUntilAllSleep()
{
    std::unique_lock lock(_mutex);
    waitUntilAllIdle(lock);
}

void Clock::advance(Time duration)
{
    std::lock_guard const advanceLock(_advanceMutex);
    std::unique_lock lock(_mutex);
    waitUntilAllIdle(lock);
    _stopTime = std::chrono::steady_clock::now().time_since_epoch();
    auto const end = calculateTime() + duration;
    for (auto next = Time::zero(); next < end;) {
        next = end;
        for (auto const* sleeper : _sleepers) {
            if (sleeper->_isAsleep)
                next = std::min(next, sleeper->_end);
        }
        _advancedBy += std::max(next - calculateTime(), Time::zero());
        _timeChanged.notify_all();
        waitUntilAllIdle(lock);
    }
    _advancedBy -= std::chrono::steady_clock::now().time_since_epoch() - *_stopTime;
    _stopTime.reset();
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
    _clock._sleepersChanged.notify_all();
}

bool Clock::Sleeper::sleep(std::chrono::seconds interval, std::stop_token const& stop)
{
    std::unique_lock lock(_clock._mutex);
    auto const now = _clock.calculateTime();
    bool const isOnSchedule = !_isWoken && _end <= now && now < _end + interval;
    _end = (isOnSchedule ? _end : now) + interval;
    _stop = stop;
    _isAsleep = true;
    _clock._sleepersChanged.notify_all();
    while (!stop.stop_requested() && !isDue()) {
        // If the clock is moved forward, the loop must calculate the remaining time again.
        _clock._timeChanged.wait_for(lock, stop, _end - _clock.calculateTime(), [this, previous = _clock._advancedBy] {
            return isDue() || _clock._advancedBy != previous;
        });
    }
    _isWoken = false;
    _isAsleep = false;
    _clock._sleepersChanged.notify_all();
    return !stop.stop_requested();
}

void Clock::Sleeper::wake()
{
    std::lock_guard const lock(_clock._mutex);
    _isWoken = true;
    _clock._timeChanged.notify_all();
}

} // namespace machine
