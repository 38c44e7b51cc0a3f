#pragma once

#include "CmpiStatus.h"

#include <chrono>
#include <condition_variable>
#include <mutex>

namespace ZMV {

// A mutex for threads that access the hardware while they hold it. If the hardware hangs, the mutex may never be
// unlocked. Therefore, lock() only waits for a limited time and then throws CmpiStatus. Otherwise, each request of a
// client would leave behind a thread that waits forever.
//
// This isn't a std::timed_mutex, because the thread sanitizer only supports its functions with a time limit if they use
// the system clock. That clock can be changed while a thread waits.
class HardwareMutex {
public:
    void lock()
    {
        std::unique_lock lock(_mutex);
        if (!_isUnlocked.wait_for(lock, std::chrono::seconds(15), [this] { return !_isLocked; }))
            throw CmpiCpp::CmpiStatus(CMPI_RC_ERR_FAILED, "the hardware doesn't respond");
        _isLocked = true;
    }

    // Like lock(), but waits without a limit. Only use this on a single thread at a time, which no client waits for.
    void lockForPass()
    {
        std::unique_lock lock(_mutex);
        _isUnlocked.wait(lock, [this] { return !_isLocked; });
        _isLocked = true;
    }

    void unlock()
    {
        std::lock_guard const lock(_mutex);
        _isLocked = false;
        _isUnlocked.notify_one();
    }

private:
    std::mutex _mutex; // protects _isLocked
    std::condition_variable _isUnlocked;
    bool _isLocked = false;
};

} // namespace ZMV
