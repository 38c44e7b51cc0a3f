#pragma once

#include "ComputerSystemMRA.h"
#include "Provider.h"
#include "Reading.h"
#include "ZELMRA.h"

#include <chrono>
#include <functional>
#include <memory>

namespace ZMV {

// Publishes the hardware event log as it was when it was read last. The log can be long and the BMC slow: only the
// first reading holds up requests.
class ZMVZELRecordLogProvider final : public Provider {
public:
    ZMVZELRecordLogProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);

private:
    using Entries = Records<std::unique_ptr<ZELMRADataObject>>;
    using Operation = std::function<int(ZELMRALog&)>; // 0 when it was carried out

    bool _cmpiManagedInstanceFactory() override;
    uint32_t _backgroundWorker(Pass& pass) override;
    void invokeOther(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                     CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                     CmpiCpp::CmpiMethodResult& result) override;

    // What a method does to the log; nothing when the object has no such method.
    Operation operationOf(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                          CmpiCpp::CmpiName const& method);
    Entries readLog();
    void publishLog(Entries entries);
    void refresh(bool hasChanged); // at most every two minutes, or when what could not be read can be

    std::mutex _refreshing; // of what follows, once all is published
    std::unique_ptr<ZELMRA> const _zelMRA;
    ComputerSystemMRADataObject _server;
    // Whether all of the log is known.
    Attempt _isWhole;
    std::chrono::seconds _lastReading = std::chrono::seconds::min(); // by the first request, which may be a pass
    std::chrono::seconds _nextReading = std::chrono::seconds::min(); // by a pass
};

} // namespace ZMV
