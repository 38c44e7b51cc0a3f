// Keeps threads from waiting for hardware that hangs. While the hardware hangs, one thread at a time tries to reach the
// hardware again, at growing intervals. All other calls fail immediately.
//
// A static CircuitBreaker must never be destroyed. Otherwise, a process couldn't end while the hardware hangs, because
// the destructor waits for the threads that use the object.
#pragma once

#include "hostTime.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <optional>

namespace ZMV {

class CircuitBreaker {
public:
    // Runs an operation and returns whether it succeeded. While the hardware hangs, most calls return false without
    // running the operation.
    //
    // An operation that takes long and fails does not prove that the hardware hangs: perhaps only this operation fails.
    // Therefore, `probe` is called next. It tries a basic operation on the same hardware and returns whether the
    // hardware responds. The probe is skipped if another thread has found out in the meantime whether the hardware
    // responds.
    template <class Operation, class Probe>
    bool call(Operation const& operation, Probe const& probe)
    {
        waitForTurn();
        return callIfAllowed(operation, probe);
    }

    // Like call(), but for a basic operation, such as opening a device, which needs no probe. If the operation takes
    // long and fails, the hardware is considered to hang. But if another operation succeeds at the same time, the
    // hardware responds, and only a single request was lost.
    bool callWithoutProbe(auto const& operation)
    {
        RunningCall const runningCall(*this);
        return callIfAllowed(operation, [] { return false; });
    }

private:
    using Time = std::chrono::milliseconds;
    static constexpr Time maxResponseTime = std::chrono::seconds(1);
    // The pause between two attempts during a long hang. The hardware is usually polled every 30 seconds, and each poll
    // may call it several times. With this pause, the first of these calls is an attempt, and the others fail
    // immediately. If an attempt takes longer than retryPause, the pause after this attempt can be as long as the
    // attempt, so that threads don't spend most of their time waiting.
    static constexpr Time retryPause = std::chrono::seconds(20);

    struct Hang {
        Time begin;
        Time nextAttempt;
    };

    // Represents a running call without a probe: _runningCallsWithoutProbe includes the call as long as this object
    // exists. The constructor waits until the call may begin.
    class RunningCall {
    public:
        explicit RunningCall(CircuitBreaker& breaker) : _breaker(breaker)
        {
            auto const lock = _breaker.waitForTurn();
            ++_breaker._runningCallsWithoutProbe;
        }
        ~RunningCall()
        {
            std::lock_guard const lock(_breaker._mutex);
            --_breaker._runningCallsWithoutProbe;
            _breaker._changed.notify_all();
        }
        RunningCall(RunningCall const&) = delete;
        RunningCall& operator=(RunningCall const&) = delete;

    private:
        CircuitBreaker& _breaker;
    };

    // Prevents hardware that hangs from blocking all threads before the hang is detected: while two calls without a
    // probe are running, all other calls wait for their results. They wait for one minute at most, because perhaps only
    // these two calls hang. Nobody waits for calls with a probe, because they may hang although the hardware responds
    // to all other operations. Returns the locked mutex.
    std::unique_lock<std::mutex> waitForTurn()
    {
        return waitForOtherCalls(host::getMonotonicMilliseconds(), std::chrono::minutes(1));
    }

    // If two calls without a probe are running, waits until one of them ends, until any call has shown since `begin`
    // whether the hardware responds, or until the timeout. During a known hang, doesn't wait. Returns the locked mutex.
    std::unique_lock<std::mutex> waitForOtherCalls(Time begin, Time timeout)
    {
        std::unique_lock lock(_mutex);
        _changed.wait_for(lock, timeout, [&] { return _hang || _runningCallsWithoutProbe < 2 || _lastCheck > begin; });
        return lock;
    }

    // Runs the operation, and updates _hang according to the result. During a hang, doesn't run the operation before
    // the next attempt is due. Returns true if the operation was run and succeeded.
    template <class Operation, class Probe>
    bool callIfAllowed(Operation const& operation, Probe const& probe)
    {
        auto const begin = host::getMonotonicMilliseconds();
        if (!tryToStartAttempt(begin))
            return false;
        bool const succeeded = operation();
        bool const tookLong = host::getMonotonicMilliseconds() - begin > maxResponseTime;
        bool responds = succeeded;
        if (!succeeded && tookLong) {
            // Perhaps only this request was lost, and has delayed another call. Wait for the result of that call.
            auto lock = waitForOtherCalls(begin, maxResponseTime);
            bool const isAlreadyChecked = _lastCheck > begin;
            // If the hardware responds to other calls, only this operation has failed.
            if (isAlreadyChecked && !_hang)
                return false;
            lock.unlock();
            responds = !isAlreadyChecked && probe();
        }
        auto const end = host::getMonotonicMilliseconds();
        std::lock_guard const lock(_mutex);
        if (responds || tookLong) {
            _lastCheck = end;
            _changed.notify_all();
        }
        if (responds) {
            _hang.reset();
        } else if (tookLong) {
            // The longer the hang, the longer the pause before the next attempt. After a hang of a few seconds, a long
            // pause would make the hardware seem to hang for much longer than it did.
            auto const since = _hang ? _hang->begin : begin;
            _hang = {since, end + std::min((end - since) / 2, std::max(retryPause, end - begin))};
        } else if (_hang) {
            _hang->nextAttempt = end; // an attempt that fails quickly can be repeated at once
        }
        return succeeded;
    }

    // Returns whether the hardware may be called now. During a hang, only one thread at a time may call the hardware,
    // so this function postpones the next attempt of the other threads.
    bool tryToStartAttempt(Time now)
    {
        std::lock_guard const lock(_mutex);
        if (_hang && now < _hang->nextAttempt)
            return false;
        if (_hang)
            // No other attempt may begin during the next 5 minutes, unless this attempt ends earlier. At its end,
            // callIfAllowed() sets the time of the next attempt, or ends the hang.
            _hang->nextAttempt = now + std::chrono::minutes(5);
        return true;
    }

    std::mutex _mutex;                // protects all members below
    std::condition_variable _changed; // notified when a call without a probe ends and when _lastCheck changes
    int _runningCallsWithoutProbe = 0;
    std::optional<Hang> _hang; // std::nullopt: the hardware isn't known to hang
    Time _lastCheck = {};      // when a call last showed whether the hardware responds
};

} // namespace ZMV
