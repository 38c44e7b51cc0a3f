#pragma once

#include "Enclosure.h"
#include "Provider.h"

#include <memory>
#include <optional>

namespace ZMV {

class ZMV_BladeEnclosureCollection;

// Publishes the enclosure in which a blade server is installed. Publishes nothing on other servers.
class ZMVRackvaneLiteProvider final : public Provider {
public:
    explicit ZMVRackvaneLiteProvider(Logger const& logger) : Provider(logger) {}
    int unloadOK(CmpiCpp::CmpiContext const&) override { return 0; } // can be unloaded at any time

private:
    bool _cmpiManagedInstanceFactory() override;
    uint32_t _backgroundWorker(Pass& pass) override;
    uint32_t getUnknownMethodResult(CmpiCpp::CmpiName const& method) const override
    {
        throwMethodNotFound(method.str());
    }

    std::optional<BladeMRADataObject> readEnclosure();

    // Both pointers are null if the server is not a blade, and until the enclosure has been read for the first time.
    std::shared_ptr<Enclosure> _enclosure;
    ZMV_BladeEnclosureCollection const* _collection = nullptr;
};

} // namespace ZMV
