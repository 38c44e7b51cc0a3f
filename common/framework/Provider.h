#pragma once

#include "CmpiManagedInstanceCollection.h"
#include "CmpiProviders.h"
#include "Element.h"
#include "Logger.h"

#include <atomic>
#include <mutex>

namespace ZMV {

// A provider that publishes a collection of instances and does its periodic work when the executive calls
// "PerformWork". Requests reach the collection under the provider's lock, one at a time; a pass holds it too, unless
// the provider works beside its requests.
class Provider : public CmpiCpp::CmpiInstanceProvider,
                 public CmpiCpp::CmpiAssociationProvider,
                 public CmpiCpp::CmpiIndicationProvider,
                 public CmpiCpp::CmpiMethodProvider {
public:
    void enumInstanceNames(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                           CmpiCpp::CmpiObjectPathResult& result) override;
    void enumInstances(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                       char const** properties, CmpiCpp::CmpiInstanceResult& result) override;
    void getInstance(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path, char const** properties,
                     CmpiCpp::CmpiInstanceResult& result) override;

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

    // "PerformWork" answers the result of the pass; other methods are the provider's own.
    void invokeMethod(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                      CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                      CmpiCpp::CmpiMethodResult& result) override;

    // Alerts are on from the first filter or enabling until they are disabled; a filter that goes leaves them on.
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
        _indicationsEnabled = true;
    }
    void deactivateFilter(CmpiCpp::CmpiContext const&, _CMPISelectExp const*, std::string const&,
                          CmpiCpp::CmpiObjectPath const&, bool) override
    {
    }
    void enableIndications(CmpiCpp::CmpiContext const&) override { _indicationsEnabled = true; }
    void disableIndications(CmpiCpp::CmpiContext const&) override { _indicationsEnabled = false; }

    CMPIBroker const* getBroker() override;
    int unloadOK(CmpiCpp::CmpiContext const&) override { return 2; }
    void cleanup(CmpiCpp::CmpiContext const&, bool) override {}

protected:
    enum class Work { alone, besideRequests };

    Provider(CmpiCpp::CmpiBroker const& broker, Logger const& logger, Work work = Work::alone);

    // Comes before each request and each pass, while no lock is held: builds what can't be built before the object
    // manager can be asked.
    virtual void _ensureInstances(CmpiCpp::CmpiContext const&) {}
    // One pass of the worker. Passes never overlap.
    virtual uint32_t _backgroundWorker(CmpiCpp::CmpiContext const& context) = 0;
    virtual void invokeOther(CmpiCpp::CmpiContext const& context, CmpiCpp::CmpiObjectPath const& path,
                             CmpiCpp::CmpiName const& method, CmpiCpp::CmpiArgs const& in,
                             CmpiCpp::CmpiMethodResult& result);

    // Hands each record of an adapter to publish(record, number), numbered from 1; the number of records. A failure,
    // and an adapter without records, is logged under the adapter's name.
    template <class Adapter, class Publish>
    int forEachRecord(Adapter& adapter, char const* name, Publish const& publishRecord);

    // Lets each element follow its hardware, in the collection's order. An association takes over the visibility of an
    // end that changed; of two, that of the later one.
    void followHardware(CmpiCpp::CmpiContext const& context);
    // Makes an instance and hands it to the collection.
    template <class Instance, class... Arguments>
    Instance& publish(bool visible, Arguments&&... arguments);

    Logger _logger;
    CmpiManagedInstanceCollection _instances;
    std::mutex _mutex;
    std::atomic<bool> _indicationsEnabled = false;
    bool const _heartbeatEnabled;

private:
    std::unique_lock<std::mutex> beginRequest(CmpiCpp::CmpiContext const& context);

    Work const _work;
    std::mutex _passMutex;
};

template <class Instance, class... Arguments>
Instance& Provider::publish(bool visible, Arguments&&... arguments)
{
    auto* const instance = new Instance(_logger, rootNameSpace, std::forward<Arguments>(arguments)...);
    instance->setVisible(visible);
    _instances.createInstance(instance);
    return *instance;
}

template <class Adapter, class Publish>
int Provider::forEachRecord(Adapter& adapter, char const* name, Publish const& publishRecord)
{
    typename Adapter::DataObject record(_logger);
    int count = 0;
    int result = adapter.getFirstData(false, &record);
    if (result != 0)
        _logger.error("failed to %s::getFirstData()", name);
    while (result == 0) {
        publishRecord(record, ++count);
        result = adapter.getNextData(false, &record);
        if (result != 0 && result != 2)
            _logger.error("failed to %s::getNextData()", name);
    }
    return count;
}

} // namespace ZMV
