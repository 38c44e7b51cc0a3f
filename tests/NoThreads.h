#pragma once

#include <pthread.h>

#include <cstddef>

// Prevents the process from starting threads while the object exists. To do this, it sets the default size of their
// stacks to more memory than the computer has.
class NoThreads {
public:
    NoThreads()
    {
        pthread_getattr_default_np(&_originalAttributes);
        pthread_attr_t attributes;
        pthread_attr_init(&attributes);
        pthread_attr_setstacksize(&attributes, size_t{1} << 60);
        pthread_setattr_default_np(&attributes);
        pthread_attr_destroy(&attributes);
    }
    ~NoThreads()
    {
        pthread_setattr_default_np(&_originalAttributes);
        pthread_attr_destroy(&_originalAttributes);
    }
    NoThreads(NoThreads const&) = delete;
    NoThreads& operator=(NoThreads const&) = delete;

private:
    pthread_attr_t _originalAttributes;
};
