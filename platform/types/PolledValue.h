// A value that is read from the hardware regularly. A single failed attempt doesn't change it. After two failures
// in a row, current() returns std::nullopt, but lastKnown() still returns the last value.
//
//     PolledValue<int> temperature;
//     if (temperature.poll(readTemperature, sensor))
//         logger.warn("can't read the temperature");
//     if (auto const degrees = temperature.current())
//
// If several values are read separately, use a PolledValue for each of them. Try to read each value every time, even if
// another value could not be read. Otherwise, current() would keep returning the old value, because a skipped attempt
// doesn't count as a failure.
#pragma once

#include <algorithm>
#include <optional>
#include <utility>
#include <variant>

template <class Value>
class PolledValue {
public:
    // Stores the result of an attempt to read the value: the new value, or std::nullopt if the attempt has failed.
    // Returns true if this attempt has failed and the previous attempt hasn't, so that the caller can log each problem
    // once.
    bool update(std::optional<Value> newValue)
    {
        if (newValue) {
            _lastKnown = std::move(newValue);
            _failures = 0;
            return false;
        }
        _failures = std::min(_failures + 1, failuresUntilUnknown);
        return _failures == 1;
    }

    // Reads the value by calling operation(arguments..., value), and stores it. The operation must write to `value`,
    // and return 0 if it has succeeded. Returns the result of update(), which is true if the caller should log the
    // failure.
    bool poll(auto const& operation, auto const&... arguments)
    {
        Value value{};
        return update(operation(arguments..., value) == 0 ? std::optional(std::move(value)) : std::nullopt);
    }

    // Returns the last value that was read. Returns std::nullopt if the value has never been read, or if the last two
    // attempts to read it have failed. Use this function for states, such as a temperature.
    std::optional<Value> current() const { return isKnown() ? _lastKnown : std::nullopt; }
    bool isKnown() const { return _lastKnown && _failures < failuresUntilUnknown; }

    // Returns the last value that was read, even if later attempts have failed. Returns std::nullopt if the value has
    // never been read. Use this function for data that doesn't change when the hardware stops responding, such as a
    // serial number or a list of devices.
    std::optional<Value> const& lastKnown() const { return _lastKnown; }

    // Returns true if the last attempt has failed, or if there has been no attempt yet.
    bool needsRetry() const { return !_lastKnown || _failures > 0; }

    // Returns true if the last two attempts have failed.
    bool hasFailedTwice() const { return _failures >= failuresUntilUnknown; }

private:
    // After this number of failures in a row, the current value is unknown.
    static constexpr int failuresUntilUnknown = 2;

    std::optional<Value> _lastKnown;
    int _failures = 0; // the number of failures since the last success, at most failuresUntilUnknown
};

// Like PolledValue, but for an operation that returns no value and only succeeds or fails.
class PolledOperation : public PolledValue<std::monostate> {
public:
    // Stores whether an attempt has succeeded. Returns true if this attempt has failed and the previous attempt hasn't,
    // so that the caller can log each problem once.
    bool update(bool hasSucceeded)
    {
        return PolledValue::update(hasSucceeded ? std::optional(std::monostate()) : std::nullopt);
    }
};
