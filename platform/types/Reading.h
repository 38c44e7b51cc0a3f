// What the hardware has answered to one question. One failure is no news, two in a row make a state unknown; what a
// thing is, and which things there are, stays as it was last told.
//
//     Reading<int> temperature;
//     if (temperature.ask(host::readTemperature, sensor))
//         logger.warn("can't read the temperature");
//     if (auto const degrees = temperature.now())
//
// Each question has a reading of its own, and none is a condition of another.
#pragma once

#include <algorithm>
#include <optional>
#include <utility>
#include <variant>

template <class Value>
class Reading {
public:
    // An answer, or nothing for a failure. True when a failure begins, which is the time to log it.
    bool take(std::optional<Value> answer)
    {
        if (answer) {
            _last = std::move(answer);
            _failures = 0;
            return false;
        }
        _failures = std::min(_failures + 1, unknownFrom);
        return _failures == 1;
    }

    // The same for an operation that fills in the answer, its last argument, and returns 0.
    bool ask(auto const& operation, auto const&... of)
    {
        Value answer{};
        return take(operation(of..., answer) == 0 ? std::optional(std::move(answer)) : std::nullopt);
    }

    // For states: nothing when it was never answered, or failed twice in a row.
    std::optional<Value> now() const { return isKnown() ? _last : std::nullopt; }
    bool isKnown() const { return _last && _failures < unknownFrom; }

    // For what a thing is and which things there are: the last answer ever.
    std::optional<Value> const& last() const { return _last; }

    // Failed, or never asked: the next pass asks again.
    bool isOpen() const { return !_last || _failures > 0; }

    // Failed twice in a row: nobody should wait for the answer any longer.
    bool isSilent() const { return _failures >= unknownFrom; }

private:
    static constexpr int unknownFrom = 2; // failures in a row

    std::optional<Value> _last;
    int _failures = 0;
};

// The same for what has nothing to tell but that it succeeded.
class Attempt : public Reading<std::monostate> {
public:
    bool take(bool succeeded) { return Reading::take(succeeded ? std::optional(std::monostate()) : std::nullopt); }
};
