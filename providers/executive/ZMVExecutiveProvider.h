#pragma once

#include "CmpiProviders.h"
#include "ExecutiveLoop.h"

#include <mutex>
#include <thread>

namespace ZMV {

// Calls all other providers regularly, on a separate thread. The thread starts with the first request for the class
// ZMV_AutoStartExecutive or ZMV_AutoStart. Clients needn't send this request, because each of the other providers does
// so when it is used for the first time (see Provider::startRegularPasses). The thread also starts if the object
// manager calls enableIndications(). It runs until this provider is destroyed.
class ZMVExecutiveProvider final : public CmpiCpp::CmpiInstanceProvider, public CmpiCpp::CmpiIndicationProvider {
public:
    explicit ZMVExecutiveProvider(Logger const& logger);

    void enumInstanceNames(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                           CmpiCpp::CmpiObjectPathResult& result) override;
    void enumInstances(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                       char const** properties, CmpiCpp::CmpiInstanceResult& result) override;
    void getInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path, char const** properties,
                     CmpiCpp::CmpiInstanceResult& result) override;

    void enableIndications(CmpiCpp::CmpiContext const& context) override { startThread(context); }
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

    int unloadOK(CmpiCpp::CmpiContext const&) override { return 2; } // never unload

private:
    // Starts the thread and returns true if this is a request for ZMV_AutoStart or ZMV_AutoStartExecutive. The
    // executive has no instances of these classes.
    //
    // Such a request must not read the statuses. Otherwise, there could be a deadlock in SFCB: a client that is reading
    // the statuses waits until the executive has created its subscription. For this, all providers of alerts have to
    // respond. But first, these providers send such a request, which would have to wait for the client.
    bool startThreadIfRequested(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path);
    // Starts the thread that calls the other providers. Does nothing if the thread has already been started.
    void startThread(CmpiCpp::CmpiContext const& context);

    ExecutiveLoop _loop;
    std::once_flag _startOnce;
    std::jthread _thread;
};

} // namespace ZMV
