#pragma once

#include "InclusionFilter.h"
#include "MPMRA.h"
#include "Provider.h"
#include "operationalStatus.h"

#include <memory>

namespace ZMV {

class ManagementProcessor;
class ZMV_ManagementProcessor;
class ZMV_MPCollection;
class ZMV_MPConsolidatedStatusView;

// Publishes the management processors of the server. The data comes from their driver. If the driver wasn't loaded when
// the provider started, the data comes from the BMC until a management processor responds to the driver. Clients can
// exclude individual management processors from the status of the collection.
class DEVIRIzedProvider final : public AlertingProvider {
public:
    explicit DEVIRIzedProvider(Logger const& logger);

    void getInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path, char const** properties,
                     CmpiCpp::CmpiInstanceResult& result) override;
    void modifyInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                        CmpiCpp::CmpiInstance const& instance, char const** properties) override;
    int unloadOK(CmpiCpp::CmpiContext const&) override { return 0; }

private:
    bool _cmpiManagedInstanceFactory() override;
    bool publishFromAdapter(std::unique_ptr<MPMRA>& adapter);
    ZMV_ManagementProcessor& publishProcessor(MPMRADataObject const& record, unsigned int number);
    uint32_t _backgroundWorker(Pass& pass) override;
    void switchToDriverIfResponding(Pass& pass);
    bool isUnresponsive(MPMRA& adapter) const;
    void raiseAlertIfUnresponsive(Pass& pass);
    void updateCollection(Pass& pass);
    void raiseAlertIfStatusChanged(Pass& pass);
    uint32_t getUnknownMethodResult(CmpiCpp::CmpiName const& method) const override
    {
        throwMethodNotFound(method.str());
    }

    InclusionFilter _inclusionFilter;
    bool _usesDriver; // true if _mpMRA reads the data from the driver, false if it reads from the BMC
    std::unique_ptr<MPMRA> _mpMRA;
    // Both pointers are null until the management processors are published.
    ZMV_MPCollection* _collection = nullptr;
    ZMV_MPConsolidatedStatusView const* _statusView = nullptr;
    // The number of passes in a row in which the management processor didn't respond. Only includes passes with alerts
    // enabled.
    int _unresponsivePasses = 0;
    // True if a client has excluded or included a management processor, and no alert has reported this change yet.
    bool _policyChanged = false;
    // The last status of the collection that was OK, degraded or error.
    operationalStatus _lastStatus = operationalStatus::unknown;
};

} // namespace ZMV
