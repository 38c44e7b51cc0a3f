// Runs work that can take minutes in a separate thread. The caller waits for the result, but only for a limited time.
// If the work takes longer, a later call returns the result. Several threads can use the same task: each call waits
// until the calls of the other threads have returned.
//
// The destructor waits for the end of the work. For a static task, use makeStaticTask(). Otherwise, the process could
// never end while the hardware hangs.
//
//     BackgroundTask<Log> logReader;
//     if (auto const log = logReader.getResult(std::chrono::seconds(10), readLog))
#pragma once

#include <chrono>
#include <cstdlib>
#include <future>
#include <mutex>
#include <optional>
#include <stop_token>
#include <utility>

#include <unistd.h>

template <class Result>
class BackgroundTask {
public:
    BackgroundTask() = default;
    // Requests the end of the work, and waits until it has ended.
    ~BackgroundTask() { _stop.request_stop(); }

    // Requests the end of the work. Returns whether it ends before the timeout.
    bool stop(std::chrono::milliseconds timeout)
    {
        _stop.request_stop();
        return hasEnded(timeout);
    }

    // Starts the work if necessary, and returns its result:
    // - If no work is running, calls work(std::stop_token) in a new thread, and waits for its result until the timeout.
    //   If no thread can be created, calls `work` in the calling thread, without a timeout.
    // - If work that an earlier call has started is still running, returns std::nullopt immediately.
    // - If earlier work has ended and its result hasn't been returned yet, returns this result. If the earlier work has
    //   failed, starts the work again.
    // `work` reports a failure by returning std::nullopt. This function then also returns std::nullopt.
    template <class Work>
    std::optional<Result> getResult(std::chrono::seconds timeout, Work const& work)
    {
        std::lock_guard const lock(_mutex);
        if (!hasEnded())
            return std::nullopt;
        if (auto earlierResult = _result.valid() ? _result.get() : std::nullopt)
            return earlierResult;
        return run(timeout, work);
    }

    // Like getResult(), but never returns the result of work that an earlier call has started. If that work is still
    // running, returns std::nullopt. Otherwise, starts the work again.
    template <class Work>
    std::optional<Result> getFreshResult(std::chrono::seconds timeout, Work const& work)
    {
        std::lock_guard const lock(_mutex);
        if (!hasEnded())
            return std::nullopt;
        _result = {};
        return run(timeout, work);
    }

private:
    // Waits until the work has ended, or until the timeout. Returns true if no work is running any more.
    bool hasEnded(std::chrono::milliseconds timeout = {}) const
    {
        return !_result.valid() || _result.wait_for(timeout) != std::future_status::timeout;
    }

    // Starts the work, and waits for its result until the timeout.
    template <class Work>
    std::optional<Result> run(std::chrono::seconds timeout, Work const& work)
    {
        auto const task = [work, stop = _stop.get_token()]() -> std::optional<Result> { return work(stop); };
        _result = std::async(std::launch::async | std::launch::deferred, task);
        return hasEnded(timeout) ? _result.get() : std::nullopt;
    }

    std::stop_source _stop;
    std::mutex _mutex; // protects _result
    std::future<std::optional<Result>> _result;
};

// Returns a new task that exists until the end of the process. If its work is still running then, and doesn't end
// within 100 ms, ends the process without destroying static objects, because the work may use them. The time is short,
// because SFCB stops the processes of the providers one after another.
template <class Result>
BackgroundTask<Result>& makeStaticTask()
{
    auto const stop = [](int exitStatus, void* task) {
        if (!static_cast<BackgroundTask<Result>*>(task)->stop(std::chrono::milliseconds(100)))
            _exit(exitStatus);
    };
    auto* const task = new BackgroundTask<Result>; // never destroyed, because other threads may still use the task
    on_exit(stop, task);
    return *task;
}
