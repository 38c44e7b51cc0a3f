#pragma once

#include "InclusionFilter.h"
#include "PowerSupplyMRA.h"
#include "Provider.h"

#include <memory>

namespace ZMV {

class ZMV_PowerCollection;
class ZMV_PowerSupply;

// Publishes the power supplies of the server. After the provider has read the complete lists of power supplies and of
// redundancy groups, it doesn't read these lists again. While a power supply is missing, clients can only see its slot.
//
// Clients can exclude individual power supplies from the status of the collection and from alerts.
class ZMVPowerSupplyProvider final : public AlertingProvider {
public:
    explicit ZMVPowerSupplyProvider(Logger const& logger);

    void modifyInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                        CmpiCpp::CmpiInstance const& instance, char const** properties) override;

private:
    bool _cmpiManagedInstanceFactory() override;
    ZMV_PowerSupply& publishPowerSupply(int number, PowerSupplyMRADataObject const& record);
    void publishFirmwareIfKnown();
    uint32_t _backgroundWorker(Pass& pass) override;

    InclusionFilter _inclusionFilter;
    std::unique_ptr<PowerSupplyMRA> const _powerSupplyMRA;
    std::unique_ptr<PowerSupplySubsystemMRA> const _powerSupplySubsystemMRA;
    std::unique_ptr<PowerSupplyRedundancyMRA> const _powerSupplyRedundancyMRA;
    // Null until the lists of power supplies and of redundancy groups have been read. Stays null if both are empty.
    ZMV_PowerCollection* _collection = nullptr;
    bool _isFirmwarePublished = false;
    // True if a client has excluded or included a power supply since the last pass.
    bool _haveExcludedSuppliesChanged = false;
};

} // namespace ZMV
