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

namespace ZMV {

// Publishes the hardware event log as it was when it was read last. The log can be long and the BMC slow: only the
// first reading holds up requests, and none the passes, for which the end of the object manager waits.
class ZMVZELRecordLogProvider final : public Provider {
public:
    ZMVZELRecordLogProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);
    ~ZMVZELRecordLogProvider() override { _zelMRA->stop(); }

private:
    using Entries = Records<std::unique_ptr<ZELMRADataObject>>;
    using Operation = std::function<int(ZELMRALog&)>; // 0 when it was carried out

    void _prepareRequest() override;
    bool _cmpiManagedInstanceFactory() override { return true; } // the log is published whenever it has been read
    uint32_t _backgroundWorker(Pass& pass) override;
    void invokeProviderMethod(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                              CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                              CmpiCpp::CmpiMethodResult& result) override;

    // What a method does to the log; nothing when the object has no such method.
    Operation operationOf(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                          CmpiCpp::CmpiName const& method);
    void refresh(); // at most every two minutes, or when what could not be read can be
    void readLog();
    void publishLog(Entries entries);

    std::atomic<bool> _isPublished = false;
    std::mutex _refreshing; // of what follows
    std::unique_ptr<ZELMRA> const _zelMRA;
    ComputerSystemMRADataObject _server;
    // Whether all of the log is known.
    PolledOperation _isWhole;
    std::chrono::seconds _nextReading = std::chrono::seconds::min(); // by a pass

    BackgroundTask<int> _reader; // of the passes; ends before the others
};

} // namespace ZMV
