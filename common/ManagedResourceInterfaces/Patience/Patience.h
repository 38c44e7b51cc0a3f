// For hardware that may hang. Each question would wait for it, and whoever waits for the one who asks. So it is asked
// once in a while, and the other questions fail at once.
#pragma once

#include "hostTime.h"

#include <atomic>
#include <chrono>

namespace ZMV {

class Patience {
public:
    // Whether the question succeeded. One that takes long and fails may be the only one: isAnswering(), a simple
    // question, tells.
    template <class Question, class Probe>
    bool ask(Question const& question, Probe const& isAnswering)
    {
        // Longer than an answer takes; shorter than the half minute between two passes, so that a short hang costs each
        // of them one reading at most.
        constexpr std::chrono::seconds limit(1), pause(20);
        if (host::exactNow() < _nextTry.load())
            return false;
        auto const begin = host::exactNow();
        bool const succeeded = question();
        if (!succeeded && host::exactNow() - begin > limit && !isAnswering())
            _nextTry = host::exactNow() + pause;
        return succeeded;
    }

    // For a question that tells it by itself.
    bool ask(auto const& question)
    {
        return ask(question, [] { return false; });
    }

private:
    std::atomic<std::chrono::milliseconds> _nextTry{};
};

} // namespace ZMV
