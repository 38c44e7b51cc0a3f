// For hardware that may hang. Each question would wait for it, and whoever waits for the one who asks. So one asks it
// again once in a while, and the other questions fail at once.
#pragma once

#include "hostTime.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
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
        awaitTurn();
        return askNow(question, isAnswering);
    }

    // For a simple question, which tells it by itself, unless it got lost and another one is answered.
    bool ask(auto const& question)
    {
        SimpleQuestion const counted(*this);
        auto const begin = host::exactNow();
        return askNow(question, [&] { return isOtherAnswered(begin); });
    }

private:
    using Time = std::chrono::milliseconds;
    static constexpr Time limit = std::chrono::seconds(1); // longer than an answer takes
    // In a long hang. Shorter than the half minute between two passes, so that each of them waits for one question at
    // most. After a question that takes longer the pause does, too, or somebody would wait most of the time.
    static constexpr Time usualPause = std::chrono::seconds(20);

    struct Hang {
        Time begin;
        Time nextTry;
    };

    class SimpleQuestion {
    public:
        explicit SimpleQuestion(Patience& of) : _of(of)
        {
            auto const lock = _of.awaitTurn();
            ++_of._simpleQuestions;
        }
        ~SimpleQuestion()
        {
            std::lock_guard const lock(_of._mutex);
            --_of._simpleQuestions;
            _of._changed.notify_all();
        }
        SimpleQuestion(SimpleQuestion const&) = delete;
        SimpleQuestion& operator=(SimpleQuestion const&) = delete;

    private:
        Patience& _of;
    };

    // While two simple questions are open, the others wait until one of them tells whether the hardware answers, or all
    // would queue up before hardware that hangs. But not for ever: these two alone may do so.
    std::unique_lock<std::mutex> awaitTurn()
    {
        auto const begin = host::exactNow();
        std::unique_lock lock(_mutex);
        _changed.wait_for(lock, std::chrono::minutes(1),
                          [&] { return _hang || _simpleQuestions < 2 || _lastConclusion > begin; });
        return lock;
    }

    // The other simple question may have waited for one that got lost, and is answered now.
    bool isOtherAnswered(Time begin)
    {
        std::unique_lock lock(_mutex);
        _changed.wait_for(lock, limit, [&] { return _simpleQuestions < 2 || _lastFinding > begin; });
        return _lastFinding > begin && !_hang;
    }

    template <class Question, class Probe>
    bool askNow(Question const& question, Probe const& isAnswering)
    {
        auto const begin = host::exactNow();
        if (!isDue(begin))
            return false;
        bool const succeeded = question();
        bool const tookLong = host::exactNow() - begin > limit;
        auto const found = foundSince(begin);
        bool const answers = succeeded || (tookLong && (found ? *found : isAnswering()));
        auto const end = host::exactNow();
        std::lock_guard const lock(_mutex);
        if (answers || tookLong) {
            _lastConclusion = end;
            if (succeeded || found != true) // else it follows from another one's answer
                _lastFinding = end;
            _changed.notify_all();
        }
        if (answers) {
            _hang.reset();
        } else if (tookLong) {
            // What hangs for seconds is asked again after seconds, or it would seem to do so for much longer.
            auto const since = _hang ? _hang->begin : begin;
            _hang = {since, end + std::min((end - since) / 2, std::max(usualPause, end - begin))};
        } else if (_hang) {
            _hang->nextTry = end; // it costs nobody time
        }
        return succeeded;
    }

    // Whether it answers, if another thread has found out since then.
    std::optional<bool> foundSince(Time moment)
    {
        std::lock_guard const lock(_mutex);
        return _lastFinding > moment ? std::optional(!_hang) : std::nullopt;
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
    std::condition_variable _changed; // one of these
    int _simpleQuestions = 0;         // that are being asked
    std::optional<Hang> _hang;        // nothing: it answers, as far as anybody knows
    Time _lastConclusion = {};        // whether it does
    Time _lastFinding = {};           // the same, but not from another one's answer
};

} // namespace ZMV
