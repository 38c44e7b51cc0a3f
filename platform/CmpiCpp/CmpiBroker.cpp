#include "CmpiBroker.h"

#include "CmpiStatus.h"

#include <chrono>
#include <condition_variable>
#include <mutex>

using std::chrono::seconds;
using std::chrono::steady_clock;

namespace ZMV::CmpiCpp {

namespace {

std::mutex mutex; // protects lastEndTime, and those variables of all connections that aren't atomic
// When a provider was last ended. While a provider is being ended, this is a time in the future.
steady_clock::time_point lastEndTime;

// Wakes the threads that wait for a change of these variables. It is never destroyed, because a thread may still wait
// at the end of the process.
auto& changed = *new std::condition_variable;

CmpiStatus makeError()
{
    return CmpiStatus(CMPI_RC_ERR_FAILED, "the object manager has ended this provider");
}

} // namespace

struct CmpiBroker::Connection {
    std::atomic<CMPIBroker const*> broker;
    steady_clock::time_point const creationTime = steady_clock::now();
    bool isEnding = false;
    int runningRequests = 0;
    int runningWork = 0;
};

CmpiBroker::CmpiBroker(CMPIBroker const* broker) : _connection(new Connection{broker}) {}

CMPIBroker const* CmpiBroker::toCMPI() const
{
    if (auto const* const broker = _connection ? _connection->broker.load() : nullptr)
        return broker;
    throw makeError();
}

bool CmpiBroker::isEnding() const
{
    std::lock_guard const lock(mutex);
    return _connection->isEnding;
}

CmpiBroker::Request::Request(CmpiBroker const& itsBroker)
    : broker(itsBroker.toCMPI()), _connection(*itsBroker._connection)
{
    // An object manager that is shutting down begins to end the next provider within this time. The delay doesn't apply
    // to new providers (see End).
    constexpr seconds delay(3);
    std::unique_lock lock(mutex);
    while (!_connection.isEnding && _connection.creationTime < lastEndTime && steady_clock::now() < lastEndTime + delay)
        changed.wait_until(lock, lastEndTime + delay);
    if (_connection.isEnding)
        throw makeError();
    ++_connection.runningRequests;
}

CmpiBroker::Request::~Request()
{
    std::lock_guard const lock(mutex);
    --_connection.runningRequests;
    changed.notify_all();
}

CmpiBroker::Work::Work(CmpiBroker const& broker)
    : _connection(*broker._connection), _isAllowed([this] {
          std::lock_guard const lock(mutex);
          _connection.runningWork += !_connection.isEnding;
          return !_connection.isEnding;
      }())
{
}

CmpiBroker::Work::~Work()
{
    std::lock_guard const lock(mutex);
    _connection.runningWork -= _isAllowed;
    changed.notify_all();
}

CmpiBroker::End::End(CmpiBroker const& broker) : _connection(broker._connection)
{
    std::unique_lock lock(mutex);
    _connection->isEnding = true;
    lastEndTime = steady_clock::now() + std::chrono::hours(24); // The destructor corrects this time.
    changed.notify_all();
    // Don't call wait(): newer compilers use a version of it that is missing in the C++ library of GCC 11.
    changed.wait_until(lock, steady_clock::time_point::max(), [&] { return _connection->runningWork == 0; });
    // The providers of this suite respond to each other within 15 seconds.
    changed.wait_for(lock, seconds(20), [&] { return _connection->runningRequests == 0; });
}

CmpiBroker::End::~End()
{
    std::lock_guard const lock(mutex);
    _connection->broker = nullptr;
    lastEndTime = steady_clock::now();
    changed.notify_all();
}

} // namespace ZMV::CmpiCpp
