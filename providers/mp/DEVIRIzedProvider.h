#pragma once

#include "InclusionFilter.h"
#include "MPMRA.h"
#include "Provider.h"
#include "mpAlerts.h"

#include <memory>

namespace ZMV {

class ManagementProcessor;
class ZMV_ManagementProcessor;
class ZMV_MPCollection;

// Publishes the server's management processors as the adapter lists them at the start, or when their driver is loaded.
// Clients may leave single ones out of the status.
class DEVIRIzedProvider final : public AlertingProvider {
public:
    DEVIRIzedProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);

    void getInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path, char const** properties,
                     CmpiCpp::CmpiInstanceResult& result) override;
    void modifyInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                        CmpiCpp::CmpiInstance const& instance, char const** properties) override;
    int unloadOK(CmpiCpp::CmpiContext const&) override { return 0; }

private:
    bool _cmpiManagedInstanceFactory() override;
    bool publishFrom(std::unique_ptr<MPMRA>& adapter);
    ZMV_ManagementProcessor& publishProcessor(MPMRADataObject const& record, unsigned int number);
    uint32_t _backgroundWorker(Pass& pass) override;
    void followDriver(Pass& pass);
    bool isSilent(MPMRA& adapter) const;
    void reportSilence(Pass& pass);
    uint32_t getUnknownMethodResult(CmpiCpp::CmpiName const& method) const override
    {
        throwMethodNotFound(method.str());
    }

    InclusionFilter _inclusion;
    bool _hasDriver; // else the BMC tells of the processors
    std::unique_ptr<MPMRA> _mpMRA;
    ZMV_MPCollection* _collection = nullptr; // once it is known which processors there are
    int _failedReadings = 0;                 // in a row
    MPNews _news;
};

} // namespace ZMV
