#pragma once

#include "BackgroundTask.h"
#include "ComputerSystemMRA.h"
#include "PolledValue.h"
#include "Provider.h"
#include "ZELMRA.h"

#include <atomic>
#include <chrono>
#include <functional>
#include <memory>
#include <semaphore>

namespace ZMV {

// Publishes the hardware event log. Reading a long log from a slow BMC can take minutes. Therefore, clients get the
// entries that were read last, and queries only wait if the log has never been read. A pass waits at most one second.
// Otherwise, it would seem to hang.
class ZMVZELRecordLogProvider final : public Provider {
public:
    explicit ZMVZELRecordLogProvider(Logger const& logger);
    ~ZMVZELRecordLogProvider() override { _zelMRA->stop(); }

private:
    using Entries = Records<std::unique_ptr<ZELMRADataObject>>;
    using Operation = std::function<int(ZELMRALog&)>; // returns 0 on success

    void prepareRequest() override;
    bool _cmpiManagedInstanceFactory() override { return true; } // readAndPublishLog() publishes all instances
    uint32_t _backgroundWorker(Pass& pass) override;
    void invokeProviderMethod(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                              CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                              CmpiCpp::CmpiMethodResult& result) override;

    // Opens the log for a method that changes it. Throws CmpiStatus if the BMC doesn't respond within 10 seconds. This
    // keeps the method from clearing the log hours later, when the client has given up and the log may contain new
    // entries that nobody has read.
    std::unique_ptr<ZELMRALog> openLogForChange();
    // Returns the operation that a method performs on the log, or an empty function if the object doesn't have this
    // method.
    Operation findOperation(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                            CmpiCpp::CmpiName const& method);
    // Reads and publishes the log, unless this function has already done so in the last two minutes. Also reads the log
    // earlier if it contains entries that could not be read the last time, but can be read now.
    void refreshLogIfDue();
    // Calls refreshLogIfDue() on another thread, and waits for one second at most.
    void refreshLogInBackground();
    void readAndPublishLog();
    void publishLog(Entries entries);

    // Limits how many CIM methods change the log at the same time. If the BMC responds to none of them, further calls
    // fail after 15 seconds. Without this limit, each further call would leave behind a thread. The methods don't
    // exclude each other, because the BMC and other programs can also change the log at any time.
    std::counting_semaphore<> _freeChanges{4};
    std::atomic<bool> _isPublished = false;
    HardwareMutex _readMutex; // protects _zelMRA, _server, _completeReadAttempt and _nextReadTime
    std::unique_ptr<ZELMRA> const _zelMRA;
    ComputerSystemMRADataObject _server;
    // Stores whether the last attempts to read the log have read all entries.
    PolledOperation _completeReadAttempt;
    // refreshLogIfDue() reads the log again when host::getMonotonicSeconds() has reached this value.
    std::chrono::seconds _nextReadTime = std::chrono::seconds::min();

    // These tasks must be the last members, so that they are destroyed first: their destructors wait for their threads,
    // which use the other members.
    BackgroundTask<int> _backgroundReader; // see refreshLogInBackground()
    BackgroundTask<std::unique_ptr<ZELMRALog>> _logOpener;
};

} // namespace ZMV
