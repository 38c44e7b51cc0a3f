#pragma once

#include "InclusionFilter.h"
#include "PowerSupplyMRA.h"
#include "Provider.h"

#include <memory>
#include <vector>

namespace ZMV {

class ZMV_PowerCollection;
class ZMV_PowerSupply;

// Publishes the server's power supplies as the adapter lists them at the start: later passes hide and show them, but
// neither add nor remove any. Clients may leave single supplies out of the status and of the alerts.
class ZMVPowerSupplyProvider final : public Provider {
public:
    ZMVPowerSupplyProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);
    ~ZMVPowerSupplyProvider() override;

    void modifyInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                        CmpiCpp::CmpiInstance const& instance, char const** properties) override;

private:
    void _cmpiManagedInstanceFactory();
    void publishSupply(int number, PowerSupplyMRADataObject const& data);
    void publishRedundancySet(int number, PowerSupplyMRARedundancyDataObject const& data);
    void publishFirmware(PowerSupplyMRASubsystemDataObject const& data);
    void publishCollection();
    uint32_t _backgroundWorker(CmpiCpp::CmpiContext const& context) override;

    InclusionFilter _inclusion;
    std::unique_ptr<PowerSupplyMRA> const _powerSupplyMRA;
    std::unique_ptr<PowerSupplySubsystemMRA> const _powerSupplySubsystemMRA;
    std::unique_ptr<PowerSupplyRedundancyMRA> const _powerSupplyRedundancyMRA;
    CmpiCpp::CmpiObjectPath const _system;
    CmpiCpp::CmpiObjectPath const _chassis;
    std::vector<ZMV_PowerSupply*> _supplies;
    ZMV_PowerCollection* _collection = nullptr; // only when there is anything to collect
    bool _policyChanged = false;                // since the last pass
};

} // namespace ZMV
