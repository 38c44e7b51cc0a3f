/*
 * Measures the construction, the requests and the destruction of an inner provider, each with a
 * Timer on the stack that logs the elapsed time when its scope ends.
 */
#include "PerfmonDecorator.h"

#include <chrono>

using namespace CmpiCpp;

namespace ZMV {

namespace {

// Logs the time between its construction and its destruction.
class Timer {
public:
    Timer(Logger const& logger, char const* operation) : _logger(logger), _operation(operation) {}
    Timer(Timer const&) = delete;
    Timer& operator=(Timer const&) = delete;
    ~Timer()
    {
        auto const duration = std::chrono::steady_clock::now() - _start;
        // Cuts off the last digit of the milliseconds: 1057 ms become 105 hundredths, logged as
        // "1.05s".
        auto const hundredths = std::chrono::duration_cast<std::chrono::milliseconds>(duration).count() / 10;
        _logger.info("%s completed in %d.%02ds", _operation, static_cast<int>(hundredths / 100),
                     static_cast<int>(hundredths % 100));
    }

private:
    Logger const& _logger;
    char const* _operation;
    std::chrono::steady_clock::time_point _start = std::chrono::steady_clock::now();
};

} // namespace

PerfmonDecorator::PerfmonDecorator(Logger const& logger, ProviderFactory const& factory) : _logger(logger)
{
    _logger.appendLogSource(":perfmon");
    Timer const timer(_logger, "constructor");
    // Passes on the original logger, so that ":perfmon" marks only the messages of this layer.
    _innerProvider = factory(logger);
}

PerfmonDecorator::~PerfmonDecorator()
{
    Timer const timer(_logger, "destructor");
    // Destroys the provider while the timer is running. Otherwise the member would be destroyed
    // after the timer has logged.
    _innerProvider.reset();
}

void PerfmonDecorator::runRequest(char const* operation, std::function<void()> const& request)
{
    Timer const timer(_logger, operation);
    request();
}

} // namespace ZMV
