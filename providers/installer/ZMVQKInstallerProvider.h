#pragma once

#include "Provider.h"

#include <vector>

namespace ZMV {

class ZMV_QKInstallationService;
class ZMV_QKInstallerConcreteJob;

// Installs update packages, one at a time. Users need the permission of the host's authorization service to start an
// installation or to call the methods of its job.
class ZMVQKInstallerProvider final : public AlertingProvider {
public:
    explicit ZMVQKInstallerProvider(Logger const& logger) : AlertingProvider(logger) {}

private:
    bool _cmpiManagedInstanceFactory() override;
    // Updates the jobs and removes those that have expired. Called every 10 seconds.
    uint32_t _backgroundWorker(Pass& pass) override;
    void invokeProviderMethod(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                              CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                              CmpiCpp::CmpiMethodResult& result) override;

    void requirePermission(CmpiCpp::CmpiContext const& context) const;
    void installFromURI(CmpiCpp::CmpiObjectPath const& path, CmpiCpp::CmpiArgs const& in,
                        CmpiCpp::CmpiMethodResult& result);
    // Throws CmpiStatus with `errorMessage` if the path doesn't belong to the class `className`.
    void requireClass(CmpiCpp::CmpiObjectPath const& path, char const* className,
                      std::string const& errorMessage) const;
    // Returns the published instance with this path. Throws CmpiStatus with `errorMessage` if there is no such
    // instance.
    CmpiManagedInstance& requireInstance(CmpiCpp::CmpiObjectPath const& path, std::string const& errorMessage) const;

    ZMV_QKInstallationService* _service = nullptr;
    std::vector<ZMV_QKInstallerConcreteJob*> _jobs;
    uint32_t _nextJobNumber = 0;
};

} // namespace ZMV
