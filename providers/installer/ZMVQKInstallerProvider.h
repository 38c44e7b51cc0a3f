#pragma once

#include "Provider.h"

#include <vector>

namespace ZMV {

class ZMV_QKInstallationService;
class ZMV_QKInstallerConcreteJob;

// Installs update packages, one at a time, for clients whom the host permits it.
class ZMVQKInstallerProvider final : public AlertingProvider {
public:
    ZMVQKInstallerProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger) : AlertingProvider(broker, logger)
    {
    }

private:
    bool _cmpiManagedInstanceFactory() override;
    uint32_t _backgroundWorker(Pass& pass) override;
    void invokeOther(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                     CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                     CmpiCpp::CmpiMethodResult& result) override;

    void requirePermission(CmpiCpp::CmpiContext const& context) const;
    void installFromURI(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                        CmpiCpp::CmpiArgs const& in, CmpiCpp::CmpiMethodResult& result);
    void requireClass(CmpiCpp::CmpiObjectPath const& path, char const* className, std::string const& reason) const;
    CmpiManagedInstance& find(CmpiCpp::CmpiObjectPath const& path, std::string const& reason) const;

    ZMV_QKInstallationService* _service = nullptr;
    std::vector<ZMV_QKInstallerConcreteJob*> _jobs;
    uint32_t _nextJob = 0;
};

} // namespace ZMV
