#pragma once

#include "objects.h"

#include <condition_variable>
#include <mutex>

#include <unistd.h>

namespace cimom {

// Counts the requests that are running in providers. When the object manager shuts down, it waits until all requests
// have ended, and then unloads the providers.
class RunningRequests {
public:
    // Counts a request as running while this object exists. The constructor throws CimError if the object manager is
    // already shutting down. After ignoreNewRequests(), it never returns.
    class Scope {
    public:
        explicit Scope(RunningRequests& requests) : _requests(requests)
        {
            std::unique_lock lock(_requests._mutex);
            if (_requests._areNewRequestsIgnored) {
                lock.unlock();
                for (;;)
                    pause();
            }
            if (_requests._isShuttingDown)
                throw CimError(CMPI_RC_ERR_FAILED, "the object manager is shutting down");
            ++_requests._count;
        }
        ~Scope()
        {
            std::lock_guard const lock(_requests._mutex);
            if (--_requests._count == 0)
                _requests._allFinished.notify_all();
        }
        Scope(Scope const&) = delete;
        Scope& operator=(Scope const&) = delete;

    private:
        RunningRequests& _requests;
    };

    // Makes the constructor of Scope refuse all further requests, and waits until all running requests have ended.
    void refuseNewRequestsAndWait()
    {
        std::unique_lock lock(_mutex);
        _isShuttingDown = true;
        _allFinished.wait(lock, [this] { return _count == 0; });
    }

    // Makes the constructor of Scope wait forever instead of throwing an exception.
    void ignoreNewRequests()
    {
        std::lock_guard const lock(_mutex);
        _areNewRequestsIgnored = true;
    }

private:
    std::mutex _mutex;
    std::condition_variable _allFinished;
    unsigned _count = 0;
    bool _isShuttingDown = false;
    bool _areNewRequestsIgnored = false;
};

} // namespace cimom
