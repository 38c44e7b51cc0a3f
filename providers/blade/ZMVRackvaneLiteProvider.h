#pragma once

#include "Enclosure.h"
#include "Provider.h"

#include <memory>
#include <optional>

namespace ZMV {

class ZMV_BladeEnclosureCollection;

// Publishes the enclosure of a blade server; on other servers nothing.
class ZMVRackvaneLiteProvider final : public Provider {
public:
    ZMVRackvaneLiteProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger) : Provider(broker, logger) {}
    int unloadOK(CmpiCpp::CmpiContext const&) override { return 0; }

private:
    bool _cmpiManagedInstanceFactory() override;
    uint32_t _backgroundWorker(Pass& pass) override;
    uint32_t getUnknownMethodResult(CmpiCpp::CmpiName const& method) const override
    {
        throwMethodNotFound(method.str());
    }

    // Nothing when it can't be read.
    std::optional<BladeMRADataObject> readEnclosure();

    // Only on a blade.
    std::shared_ptr<Enclosure> _enclosure;
    ZMV_BladeEnclosureCollection const* _collection = nullptr;
};

} // namespace ZMV
