#pragma once

#include "InclusionFilter.h"
#include "PowerSupplyMRA.h"
#include "Provider.h"

#include <memory>

namespace ZMV {

class ZMV_PowerCollection;
class ZMV_PowerSupply;

// Publishes the power supplies of the server. The provider reads the list of power supplies only once. If a power
// supply is removed or inserted later, its CIM instances are hidden or shown again. Clients can exclude single power
// supplies from the status and from alerts.
class ZMVPowerSupplyProvider final : public AlertingProvider {
public:
    ZMVPowerSupplyProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);

    void modifyInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                        CmpiCpp::CmpiInstance const& instance, char const** properties) override;

private:
    bool _cmpiManagedInstanceFactory() override;
    ZMV_PowerSupply& publishSupply(int number, PowerSupplyMRADataObject const& record);
    void publishFirmwareIfKnown();
    uint32_t _backgroundWorker(Pass& pass) override;

    InclusionFilter _inclusionFilter;
    std::unique_ptr<PowerSupplyMRA> const _powerSupplyMRA;
    std::unique_ptr<PowerSupplySubsystemMRA> const _powerSupplySubsystemMRA;
    std::unique_ptr<PowerSupplyRedundancyMRA> const _powerSupplyRedundancyMRA;
    ZMV_PowerCollection* _collection = nullptr; // null if neither power supplies nor redundancy groups are published
    bool _isFirmwarePublished = false;
    bool _hasInclusionChanged = false; // true if clients have excluded or included a power supply since the last pass
};

} // namespace ZMV
