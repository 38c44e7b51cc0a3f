#pragma once

#include <pthread.h>

namespace ZMV {

// Locks a POSIX mutex, and unlocks it at the end of the scope.
class AutoMutex {
public:
    explicit AutoMutex(pthread_mutex_t* mutex) : _mutex(mutex) { pthread_mutex_lock(_mutex); }
    ~AutoMutex() { pthread_mutex_unlock(_mutex); }
    AutoMutex(AutoMutex const&) = delete;
    AutoMutex& operator=(AutoMutex const&) = delete;

private:
    pthread_mutex_t* _mutex;
};

} // namespace ZMV
