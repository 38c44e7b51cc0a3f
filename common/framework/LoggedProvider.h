#pragma once

#include "ProviderLayer.h"

#include <future>
#include <memory>
#include <mutex>
#include <vector>

namespace ZMV {

// The outermost layer of a provider (see ProviderLayer.h). It logs each request, each result that is delivered, and the
// end of each request.
//
// It also makes sure that each query ends in time, even if the hardware hangs. Otherwise, a single driver that hangs
// could stop the passes of all providers, because many object managers accept the next request of a provider only when
// the last one has ended. Requests that change something have no time limit: the client must learn whether they have
// succeeded. Providers send no such requests to each other, except for methods that respond quickly.
class LoggedProvider : public ProviderLayer {
public:
    LoggedProvider(CmpiCpp::CmpiBroker const& broker, Logger const& logger, ProviderFactory const& factory);
    ~LoggedProvider() override;

    // Sets a function that is called when the object manager ends the provider. Afterwards, the object manager can load
    // the provider again, even if this object still exists.
    void setEndCallback(std::function<void()> callback) { _endCallback = std::move(callback); }

    void enumInstanceNames(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                           CmpiCpp::CmpiObjectPathResult& result) override;
    void enumInstances(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                       char const** properties, CmpiCpp::CmpiInstanceResult& result) override;
    void getInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path, char const** properties,
                     CmpiCpp::CmpiInstanceResult& result) override;
    void createInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                        CmpiCpp::CmpiInstance const& instance, CmpiCpp::CmpiObjectPathResult& result) override;
    void modifyInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                        CmpiCpp::CmpiInstance const& instance, char const** properties) override;
    void deleteInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path) override;
    void execQuery(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path, std::string const& query,
                   std::string const& language, CmpiCpp::CmpiObjectPathResult& result) override;

    CMPIBroker const* getBroker() override;
    // Calls the query on a new thread. If it takes longer than 15 seconds, throws CmpiStatus while the thread
    // continues.
    void runQuery(CmpiCpp::CmpiContext const& context, Query const& query) override;
    int unloadOK(CmpiCpp::CmpiContext const& context) override;
    // Waits until all queries have ended, also those that take too long.
    void cleanup(CmpiCpp::CmpiContext const& context, bool terminating) override;
    // First waits until the provider no longer uses the object manager (see CmpiBroker::End). Then deletes the provider
    // on a new thread, for which it waits only one second, because the hardware may hang.
    void end(CmpiCpp::CmpiContext const& context, bool terminating) override;

    void invokeMethod(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                      CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                      CmpiCpp::CmpiMethodResult& result) override;

    void associators(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                     CmpiCpp::CmpiName const& assocClass, CmpiCpp::CmpiName const& resultClass,
                     CmpiCpp::CmpiName const& role, CmpiCpp::CmpiName const& resultRole, char const** properties,
                     CmpiCpp::CmpiInstanceResult& result) override;
    void associatorNames(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                         CmpiCpp::CmpiName const& assocClass, CmpiCpp::CmpiName const& resultClass,
                         CmpiCpp::CmpiName const& role, CmpiCpp::CmpiName const& resultRole,
                         CmpiCpp::CmpiObjectPathResult& result) override;
    void references(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                    CmpiCpp::CmpiName const& resultClass, CmpiCpp::CmpiName const& role, char const** properties,
                    CmpiCpp::CmpiInstanceResult& result) override;
    void referenceNames(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                        CmpiCpp::CmpiName const& resultClass, CmpiCpp::CmpiName const& role,
                        CmpiCpp::CmpiObjectPathResult& result) override;

    void authorizeFilter(CmpiCpp::CmpiContext const& context, _CMPISelectExp const* filter,
                         std::string const& className, CmpiCpp::CmpiObjectPath const& path,
                         std::string const& owner) override;
    void mustPoll(CmpiCpp::CmpiContext const& context, _CMPISelectExp const* filter, std::string const& className,
                  CmpiCpp::CmpiObjectPath const& path) override;
    void activateFilter(CmpiCpp::CmpiContext const& context, _CMPISelectExp const* filter, std::string const& className,
                        CmpiCpp::CmpiObjectPath const& path, bool first) override;
    void deactivateFilter(CmpiCpp::CmpiContext const& context, _CMPISelectExp const* filter,
                          std::string const& className, CmpiCpp::CmpiObjectPath const& path, bool last) override;
    void enableIndications(CmpiCpp::CmpiContext const& context) override;
    void disableIndications(CmpiCpp::CmpiContext const& context) override;

protected:
    CmpiCpp::CmpiProvider* getInnerProvider() override { return _innerProvider.get(); }
    void runRequest(char const* operation, std::function<void()> const& request) override;

private:
    void logResultCount(int count, char const* operation) const;

    CmpiCpp::CmpiBroker const _broker;
    Logger _logger;
    std::unique_ptr<CmpiCpp::CmpiProvider> _innerProvider;
    std::mutex _mutex;                           // protects _slowQueries
    std::vector<std::future<void>> _slowQueries; // the queries for which runQuery() no longer waits
    std::function<void()> _endCallback = [] {};
};

} // namespace ZMV
