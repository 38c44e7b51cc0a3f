#pragma once

#include "FanMRA.h"
#include "Provider.h"

#include <memory>
#include <vector>

namespace ZMV {

class ZMV_Fan;
class ZMV_FanCollection;

// Publishes the fans of the server. After the provider has read the complete lists of fans and of redundancy groups, it
// doesn't read these lists again. While a fan is missing, clients can only see its slot.
class ZMVFanProvider final : public AlertingProvider {
public:
    explicit ZMVFanProvider(Logger const& logger);

private:
    bool _cmpiManagedInstanceFactory() override;
    ZMV_Fan& publishFan(FanMRADataObject const& record);
    uint32_t _backgroundWorker(Pass& pass) override;

    std::unique_ptr<FanMRA> const _fanMRA;
    std::unique_ptr<FanRedundancyMRA> const _fanRedundancyMRA;
    // Null until the lists of fans and of redundancy groups have been read. Stays null if both are empty.
    ZMV_FanCollection* _collection = nullptr;
};

} // namespace ZMV
