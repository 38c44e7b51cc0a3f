#pragma once

#include "InclusionFilter.h"
#include "PowerSupplyMRA.h"
#include "Provider.h"

#include <memory>

namespace ZMV {

class ZMV_PowerCollection;
class ZMV_PowerSupply;

// Publishes the server's power supplies as the adapter lists them at the start: later passes hide and show them, but
// neither add nor remove any. Clients may leave single supplies out of the status and of the alerts.
class ZMVPowerSupplyProvider final : public AlertingProvider {
public:
    ZMVPowerSupplyProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);

    void modifyInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                        CmpiCpp::CmpiInstance const& instance, char const** properties) override;

private:
    bool _cmpiManagedInstanceFactory() override;
    ZMV_PowerSupply& publishSupply(int number, PowerSupplyMRADataObject const& data);
    void publishFirmware();
    uint32_t _backgroundWorker(Pass& pass) override;

    InclusionFilter _inclusion;
    std::unique_ptr<PowerSupplyMRA> const _powerSupplyMRA;
    std::unique_ptr<PowerSupplySubsystemMRA> const _powerSupplySubsystemMRA;
    std::unique_ptr<PowerSupplyRedundancyMRA> const _powerSupplyRedundancyMRA;
    ZMV_PowerCollection* _collection = nullptr; // only when there is anything to collect
    bool _hasFirmware = false;
    bool _policyChanged = false; // since the last pass
};

} // namespace ZMV
