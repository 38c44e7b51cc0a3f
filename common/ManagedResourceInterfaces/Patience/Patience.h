// For hardware that may hang. Each question would wait for it, and whoever waits for the one who asks. So one asks it
// again once in a while, and the other questions fail at once.
#pragma once

#include "hostTime.h"

#include <algorithm>
#include <chrono>
#include <mutex>
#include <optional>

namespace ZMV {

class Patience {
public:
    // Whether the question succeeded. One that takes long and fails may be the only one: isAnswering(), a simple
    // question, tells, unless another thread has found out meanwhile.
    template <class Question, class Probe>
    bool ask(Question const& question, Probe const& isAnswering)
    {
        auto const begin = host::exactNow();
        if (!isDue(begin))
            return false;
        bool const succeeded = question();
        bool const tookLong = host::exactNow() - begin > limit;
        bool const answers = succeeded || (tookLong && !hasHungSince(begin) && isAnswering());
        auto const end = host::exactNow();
        std::lock_guard const lock(_mutex);
        if (answers) {
            _hang.reset();
        } else if (tookLong) {
            // What hangs for seconds is asked again after seconds, or it would seem to do so for much longer.
            auto const since = _hang ? _hang->begin : begin;
            _hang = {since, end, end + std::min((end - since) / 2, std::max(usualPause, end - begin))};
        } else if (_hang) {
            _hang->nextTry = end; // it costs nobody time
        }
        return succeeded;
    }

    // For a question that tells it by itself.
    bool ask(auto const& question)
    {
        return ask(question, [] { return false; });
    }

private:
    using Time = std::chrono::milliseconds;
    static constexpr Time limit = std::chrono::seconds(1); // longer than an answer takes
    // In a long hang. Shorter than the half minute between two passes, so that each of them waits for one question at
    // most. After a question that takes longer the pause does, too, or somebody would wait most of the time.
    static constexpr Time usualPause = std::chrono::seconds(20);

    struct Hang {
        Time begin;
        Time lastFailure;
        Time nextTry;
    };

    bool hasHungSince(Time moment)
    {
        std::lock_guard const lock(_mutex);
        return _hang && _hang->lastFailure > moment;
    }

    // During a hang one tries at a time.
    bool isDue(Time now)
    {
        std::lock_guard const lock(_mutex);
        if (_hang && now < _hang->nextTry)
            return false;
        if (_hang)
            _hang->nextTry = now + std::chrono::minutes(5); // or when it has ended
        return true;
    }

    std::mutex _mutex;
    std::optional<Hang> _hang; // nothing: it answers, as far as anybody knows
};

} // namespace ZMV
