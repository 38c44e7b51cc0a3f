#include "MpChannel.h"

#include "CircuitBreaker.h"

#include <utility>

namespace ZMV {

namespace {

// These objects are never destroyed; see CircuitBreaker.
auto& openBreaker = *new CircuitBreaker;
auto& commandBreaker = *new CircuitBreaker;

} // namespace

MpChannel::MpChannel(Logger const& logger)
    : _logger(logger), _mp(_logger), _isOpen(openBreaker.callWithoutProbe([this] { return _mp.openMP(); }))
{
}

std::optional<MpChannel::Record> MpChannel::send(Command const& command, Record request)
{
    std::optional<Record> response;
    auto const sendCommand = [&] { return (response = sendAndReceive(command, std::move(request))).has_value(); };
    // If the command takes long and fails, otherCommand is sent to check whether the management processor hangs.
    auto const& otherCommand = command.number == readIdentity.number ? readState : readIdentity;
    if (_isOpen)
        commandBreaker.call(sendCommand, [&] { return sendAndReceive(otherCommand, Record(8)).has_value(); });
    return response;
}

std::optional<MpChannel::Record> MpChannel::sendAndReceive(Command const& command, Record request)
{
    Record response(command.responseSize);
    if (!_mp.getResponse(command.number, request.data(), request.size(), response.data(), response.size()))
        return std::nullopt;
    return response;
}

} // namespace ZMV
