#pragma once

#include "CmpiProviders.h"
#include "ExecutiveLoop.h"

#include <mutex>
#include <thread>

namespace ZMV {

// Drives all other providers from a thread of its own, which starts when indications are enabled or somebody asks for
// an autostart class, and ends with the provider.
class ZMVExecutiveProvider final : public CmpiCpp::CmpiInstanceProvider, public CmpiCpp::CmpiIndicationProvider {
public:
    ZMVExecutiveProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger);

    void enumInstanceNames(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                           CmpiCpp::CmpiObjectPathResult& result) override;
    void enumInstances(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                       char const** properties, CmpiCpp::CmpiInstanceResult& result) override;
    void getInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path, char const** properties,
                     CmpiCpp::CmpiInstanceResult& result) override;

    void enableIndications(CmpiCpp::CmpiContext const& context) override { start(context); }
    void disableIndications(CmpiCpp::CmpiContext const&) override {}
    void authorizeFilter(CmpiCpp::CmpiContext const&, _CMPISelectExp const*, std::string const&,
                         CmpiCpp::CmpiObjectPath const&, std::string const&) override
    {
    }
    void mustPoll(CmpiCpp::CmpiContext const&, _CMPISelectExp const*, std::string const&,
                  CmpiCpp::CmpiObjectPath const&) override
    {
    }
    void activateFilter(CmpiCpp::CmpiContext const&, _CMPISelectExp const*, std::string const&,
                        CmpiCpp::CmpiObjectPath const&, bool) override
    {
    }
    void deactivateFilter(CmpiCpp::CmpiContext const&, _CMPISelectExp const*, std::string const&,
                          CmpiCpp::CmpiObjectPath const&, bool) override
    {
    }

    CMPIBroker const* getBroker() override;
    int unloadOK(CmpiCpp::CmpiContext const&) override { return 2; }

private:
    void startIfAsked(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path);
    void start(CmpiCpp::CmpiContext const& context);

    ExecutiveLoop _loop;
    std::once_flag _started;
    std::jthread _thread;
};

} // namespace ZMV
