#include "MpChannel.h"

#include "Patience.h"

namespace ZMV {

namespace {

Patience patience;

} // namespace

MpChannel::MpChannel(Logger const& logger)
    : _logger(logger), _mp(_logger), _isOpen(patience.ask([this] { return _mp.openMP(); }))
{
}

std::optional<MpChannel::Record> MpChannel::send(Command const& command, Record request)
{
    Record response(command.responseSize);
    auto const ask = [&] {
        return _mp.getResponse(command.number, request.data(), request.size(), response.data(), response.size());
    };
    auto const isAnswering = [&] {
        auto const& other = command.number == readIdentity.number ? readState : readIdentity;
        Record question(8);
        Record answer(other.responseSize);
        return _mp.getResponse(other.number, question.data(), question.size(), answer.data(), answer.size());
    };
    return _isOpen && patience.ask(ask, isAnswering) ? std::optional(std::move(response)) : std::nullopt;
}

} // namespace ZMV
