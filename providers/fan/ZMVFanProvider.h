#pragma once

#include "FanMRA.h"
#include "Provider.h"

#include <memory>
#include <vector>

namespace ZMV {

class ZMV_Fan;
class ZMV_FanCollection;

// Publishes the server's fans as the adapter lists them at the start: later passes hide and show them, but neither add
// nor remove any.
class ZMVFanProvider final : public AlertingProvider {
public:
    ZMVFanProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);

private:
    bool _cmpiManagedInstanceFactory() override;
    ZMV_Fan& publishFan(FanMRADataObject const& data);
    uint32_t _backgroundWorker(Pass& pass) override;

    std::unique_ptr<FanMRA> const _fanMRA;
    std::unique_ptr<FanRedundancyMRA> const _fanRedundancyMRA;
    ZMV_FanCollection* _collection = nullptr; // only when there is anything to collect
};

} // namespace ZMV
