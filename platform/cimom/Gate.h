#pragma once

#include "objects.h"

#include <condition_variable>
#include <mutex>

namespace cimom {

// Lets requests into the plug-ins until it is closed.
class Gate {
public:
    // One request inside; refused with CimError once the gate is closed.
    class Passage {
    public:
        explicit Passage(Gate& gate) : _gate(gate)
        {
            std::lock_guard const lock(_gate._mutex);
            if (_gate._closed)
                throw CimError(CMPI_RC_ERR_FAILED, "the object manager is shutting down");
            ++_gate._inside;
        }
        ~Passage()
        {
            std::lock_guard const lock(_gate._mutex);
            if (--_gate._inside == 0)
                _gate._left.notify_all();
        }
        Passage(Passage const&) = delete;
        Passage& operator=(Passage const&) = delete;

    private:
        Gate& _gate;
    };

    // Returns when nobody is inside any more.
    void close()
    {
        std::unique_lock lock(_mutex);
        _closed = true;
        _left.wait(lock, [this] { return _inside == 0; });
    }

private:
    std::mutex _mutex;
    std::condition_variable _left;
    unsigned _inside = 0;
    bool _closed = false;
};

} // namespace cimom
