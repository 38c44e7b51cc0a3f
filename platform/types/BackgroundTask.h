// Runs slow work, which may take minutes, in a separate thread. The caller waits for the result for a limited time. If
// the work takes longer, a later call returns the result. Not thread-safe.
//
//     BackgroundTask<Log> logReader;
//     if (auto const log = logReader.getResult(std::chrono::seconds(10), readLog))
#pragma once

#include <chrono>
#include <future>
#include <optional>
#include <stop_token>
#include <utility>

template <class Result>
class BackgroundTask {
public:
    BackgroundTask() = default;
    // Requests running work to stop, and waits until it has ended.
    ~BackgroundTask() { _stop.request_stop(); }

    // If an earlier call has started work, returns the result of this work, or std::nullopt if it is still running. If
    // there is no earlier work, or if it has failed, starts work(std::stop_token) and waits for the result until the
    // timeout. Returns std::nullopt if the timeout expires, or if `work` reports a failure by returning std::nullopt.
    // If no thread can be created, the calling thread does the work, without a timeout.
    template <class Work>
    std::optional<Result> getResult(std::chrono::seconds timeout, Work const& work)
    {
        auto earlierResult = takeResult();
        if (earlierResult || _result.valid())
            return earlierResult;
        auto const task = [work, stop = _stop.get_token()]() -> std::optional<Result> { return work(stop); };
        _result = std::async(std::launch::async | std::launch::deferred, task);
        return takeResult(timeout);
    }

    // Like getResult(), but if earlier work has ended, ignores its result and does the work again.
    template <class Work>
    std::optional<Result> getFreshResult(std::chrono::seconds timeout, Work const& work)
    {
        if (_result.valid() && _result.wait_for(std::chrono::seconds(0)) == std::future_status::timeout)
            return std::nullopt;
        _result = {};
        return getResult(timeout, work);
    }

    // Returns the result of the work that an earlier call has started, without starting new work. Each result is
    // returned only once. Returns std::nullopt if there is no result before the timeout, or if the work has failed.
    std::optional<Result> takeResult(std::chrono::seconds timeout = {})
    {
        if (!_result.valid() || _result.wait_for(timeout) == std::future_status::timeout)
            return std::nullopt;
        return _result.get();
    }

private:
    std::stop_source _stop;
    std::future<std::optional<Result>> _result;
};
