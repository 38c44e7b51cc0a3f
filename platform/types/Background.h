// Work that may take minutes, or fail. Whoever begins it waits for a while only, and comes back for its result.
//
//     Background<Log> reader;
//     if (auto const log = reader.run(std::chrono::seconds(10), readLog))
#pragma once

#include <chrono>
#include <future>
#include <optional>
#include <stop_token>
#include <utility>

template <class Result>
class Background {
public:
    Background() = default;
    ~Background() { _stop.request_stop(); } // and waits

    // The result of work(std::stop_token), which begins unless it is being done; nothing when it isn't ready in time,
    // or when the work has failed, which it tells by returning nothing. A result that comes late is for the next call;
    // after a failure that comes late the next call begins anew. Only the call that begins the work waits for it, and
    // does it by itself when no thread can be had.
    template <class Work>
    std::optional<Result> run(std::chrono::seconds patience, Work const& work)
    {
        auto late = take();
        if (late || _result.valid())
            return late;
        auto const task = [work, stop = _stop.get_token()]() -> std::optional<Result> { return work(stop); };
        _result = std::async(std::launch::async | std::launch::deferred, task);
        return take(patience);
    }

    // The same where a result of earlier work would be too old; nothing while that is being done.
    template <class Work>
    std::optional<Result> runAnew(std::chrono::seconds patience, Work const& work)
    {
        if (_result.valid() && _result.wait_for(std::chrono::seconds(0)) == std::future_status::timeout)
            return std::nullopt;
        _result = {};
        return run(patience, work);
    }

    // The result of work that an earlier call has begun; nothing when there is none yet, or the work has failed.
    std::optional<Result> take(std::chrono::seconds patience = {})
    {
        if (!_result.valid() || _result.wait_for(patience) == std::future_status::timeout)
            return std::nullopt;
        return _result.get();
    }

private:
    std::stop_source _stop;
    std::future<std::optional<Result>> _result;
};
