#pragma once

#include "CmpiStatus.h"
#include "hostTime.h"

#include <chrono>
#include <condition_variable>
#include <mutex>

namespace ZMV {

// A mutex for threads that access the hardware while they hold it. If the hardware hangs, the mutex may never be
// unlocked. Therefore, a request of a client should use lockWithTimeout(). Otherwise, each request would leave behind a
// thread that waits forever.
//
// A pass uses lock(), which has priority over lockWithTimeout(). Otherwise, clients that poll slow hardware could delay
// the pass, and its alerts, for minutes.
//
// This isn't a std::timed_mutex, because the thread sanitizer only supports its functions with a time limit if they use
// the system clock. That clock can be changed while a thread waits.
class HardwareMutex {
public:
    // Waits as long as necessary.
    void lock()
    {
        std::unique_lock lock(_mutex);
        ++_priorityCount;
        // Don't call wait(): newer compilers use a version of it that is missing in the C++ library of GCC 11.
        _isUnlocked.wait_until(lock, std::chrono::steady_clock::time_point::max(), [this] { return !_isLocked; });
        --_priorityCount;
        _isLocked = true;
    }

    // Throws CmpiStatus if the mutex can't be locked within 15 seconds.
    std::unique_lock<HardwareMutex> lockWithTimeout()
    {
        std::unique_lock lock(_mutex);
        auto const timeout = host::getHardwareTimeLimit(std::chrono::seconds(15));
        if (!_isUnlocked.wait_for(lock, timeout, [this] { return !_isLocked && _priorityCount == 0; }))
            throw CmpiCpp::CmpiStatus(CMPI_RC_ERR_FAILED, "the hardware doesn't respond");
        _isLocked = true;
        return std::unique_lock(*this, std::adopt_lock);
    }

    void unlock()
    {
        std::lock_guard const lock(_mutex);
        _isLocked = false;
        _isUnlocked.notify_all();
    }

private:
    std::mutex _mutex; // protects _isLocked and _priorityCount
    std::condition_variable _isUnlocked;
    bool _isLocked = false;
    int _priorityCount = 0; // the number of threads that wait in lock()
};

} // namespace ZMV
