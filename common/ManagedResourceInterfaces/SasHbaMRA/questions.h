// Questions to an adapter and to the devices behind it, which may leave them unanswered.
#pragma once

#include "SasHbaMRA.h"
#include "sas.h"

#include <array>
#include <optional>

// A device behind an adapter.
class Respondent {
public:
    using Command = std::span<uint8_t const>;
    using Answer = std::array<uint8_t, 0x1000>; // has room for whatever is asked

    static constexpr uint8_t inquiry[] = {0x12, 0, 0, 0, 96, 0};
    static constexpr uint8_t serialNumberPage[] = {0x12, 1, 0x80, 0, 255, 0};

    Respondent(SasHbaRecord const& hba, host::SasDevice const& device)
        : _controller(hba.controllerIndex), _address(device.address)
    {
    }

    std::optional<Answer> operator()(Command command) const { return ask(host::sendScsi, command); }
    std::optional<Answer> askExpander(Command request) const { return ask(host::sendSmp, request); }

private:
    std::optional<Answer> ask(auto const& send, Command command) const
    {
        Answer answer = {};
        return send(_controller, _address, command, answer) == 0 ? std::optional(answer) : std::nullopt;
    }

    uint32_t _controller;
    host::SasAddress _address;
};

// Notes the answer to a question, or that there is none.
template <class Value>
void take(SasHbaRecord& hba, Reading<Value>& reading, std::optional<Value> answer, std::string const& question)
{
    if (!answer && hba.isNew) // the caller's first pass reads it twice, which is to count as one failure
        return;
    if (reading.take(std::move(answer)))
        hba.newFailures.insert(question);
}
