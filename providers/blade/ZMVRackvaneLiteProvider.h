#pragma once

#include "Provider.h"

namespace ZMV {

class ZMV_BladeEnclosureCollection;

// Publishes the enclosure of a blade server as it was found at the start; on other servers nothing.
class ZMVRackvaneLiteProvider final : public Provider {
public:
    ZMVRackvaneLiteProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger) : Provider(broker, logger) {}
    int unloadOK(CmpiCpp::CmpiContext const&) override { return 0; }

private:
    bool _cmpiManagedInstanceFactory() override;
    uint32_t _backgroundWorker(Pass& pass) override;
    uint32_t unknownMethod(CmpiCpp::CmpiName const& method) const override { refuseMethod(method.str()); }

    ZMV_BladeEnclosureCollection* _collection = nullptr; // only on a blade
};

} // namespace ZMV
