// A plug-in for the tests of the object manager. Its provider "Lamps" publishes two lamps, and its provider "Rooms"
// publishes the room in which they are.
#include <CmpiCpp.h>
#include <Logger.h>

#include <atomic>
#include <chrono>
#include <functional>
#include <map>
#include <mutex>
#include <stdexcept>
#include <thread>

using namespace CmpiCpp;

namespace {

// Holds what both providers need to talk to the object manager. The virtual base class lets a
// provider with several interfaces share one CmpiProvider, and thus one reference count and one
// getBroker.
class TestProvider : public virtual CmpiProvider {
public:
    explicit TestProvider(CMPIBroker const* broker) : _broker(broker), _service(_broker, _logger) {}
    CMPIBroker const* getBroker() override { return _broker.toCMPI(); }

protected:
    CmpiObjectPath makePath(std::string const& className, std::string const& name) const
    {
        auto path = makeCmpiObjectPath(_broker, "root/vrt", className);
        path.addKey("Name", name);
        return path;
    }

    // The order of these members matters: _service is built from the broker and the logger, so
    // both must be declared before it.
    CmpiBroker const _broker;
    Logger _logger;
    CmpiMBService const _service;
};

// Knows a single room and nothing about lamps. As a provider of its own, it is reached by "Lamps"
// through the object manager, not by a direct call.
class Rooms final : public TestProvider, public CmpiInstanceProvider {
public:
    using TestProvider::TestProvider;

    void getInstance(CmpiContext const&, CmpiObjectPath const& path, char const**, CmpiInstanceResult& result) override
    {
        // A different name must be refused here, because the instance below is built from the
        // requested path and would otherwise confirm any room.
        if (path.getKey("Name").as<std::string>() != "office")
            throw CmpiStatus(CMPI_RC_ERR_NOT_FOUND, "no such room");
        auto room = makeCmpiInstance(_broker, path);
        room.addProperty("Name", "office");
        result.deliver(room);
    }
};

// Answers all kinds of requests from two fixed lamps, their levels and one room. Lamps, links and
// instances are built anew for a request; just the levels, the indication flag and the job thread
// change over time.
class Lamps final : public TestProvider,
                    public CmpiInstanceProvider,
                    public CmpiAssociationProvider,
                    public CmpiMethodProvider,
                    public CmpiIndicationProvider {
public:
    // Requests the room while this provider is still being created, so the object manager must be
    // able to serve "Rooms" in the meantime. The base class comes first, which makes _service and
    // makePath usable here. If the room can't be fetched, the exception ends the creation.
    Lamps(CMPIBroker const* broker, CmpiContext const& context)
        : TestProvider(broker), _room(_service.getInstance(context, makePath("TEST_Room", "office"), nullptr).getPath())
    {
    }

    void enumInstanceNames(CmpiContext const&, CmpiObjectPath const& path, CmpiObjectPathResult& result) override
    {
        forEachLamp([&](CmpiObjectPath const& lamp) {
            // The class must match exactly. A request for TEST_Lamp yields "desk" but not "party",
            // whose class is TEST_ColourLamp.
            if (lamp.getClassName() == path.getClassName())
                result.deliver(lamp);
        });
    }

    void enumInstances(CmpiContext const&, CmpiObjectPath const& path, char const** properties,
                       CmpiInstanceResult& result) override
    {
        if (properties)
            throw CmpiStatus(CMPI_RC_ERR_NOT_SUPPORTED, "property lists are not supported");
        // This instance isn't a lamp and has no level, so it is answered before the loop over the
        // lamps.
        if (path.getClassName() == "TEST_AutoStartLamps")
            return result.deliver(makeInstance(makePath("TEST_AutoStartLamps", "x"), {{"ProviderName", "Lamps"}}));
        forEachLamp([&](CmpiObjectPath const& lamp) {
            if (lamp.getClassName() == path.getClassName())
                result.deliver(makeInstance(lamp, {{"Name", lamp.getKey("Name")}, {"Level", getLevel(lamp)}}));
        });
    }

    void getInstance(CmpiContext const&, CmpiObjectPath const& path, char const**, CmpiInstanceResult& result) override
    {
        // An unknown lamp needs no check of its own: getLevel throws CMPI_RC_ERR_NOT_FOUND before
        // anything is delivered.
        result.deliver(makeInstance(path, {{"Name", path.getKey("Name")}, {"Level", getLevel(path)}}));
    }

    void modifyInstance(CmpiContext const&, CmpiObjectPath const& path, CmpiInstance const& instance,
                        char const**) override
    {
        // The level is the one property that can change. Other properties of the instance and the
        // property list are ignored.
        setLevel(path, instance.getProperty("Level").as<uint16_t>());
    }

    void associators(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const&, CmpiName const&,
                     CmpiName const&, CmpiName const&, char const**, CmpiInstanceResult& result) override
    {
        forEachLink(path, [&](CmpiObjectPath const&, CmpiObjectPath const& otherEnd) {
            // The other end may be the room, which belongs to "Rooms", so the instance is fetched
            // through the object manager. For a lamp, the request comes back to getInstance of
            // this provider. No lock is held meanwhile, because getLevel releases the mutex before
            // it returns.
            result.deliver(_service.getInstance(context, otherEnd, nullptr));
        });
    }

    void associatorNames(CmpiContext const&, CmpiObjectPath const& path, CmpiName const&, CmpiName const&,
                         CmpiName const&, CmpiName const&, CmpiObjectPathResult& result) override
    {
        forEachLink(path, [&](CmpiObjectPath const&, CmpiObjectPath const& otherEnd) { result.deliver(otherEnd); });
    }

    void references(CmpiContext const&, CmpiObjectPath const& path, CmpiName const&, CmpiName const&, char const**,
                    CmpiInstanceResult& result) override
    {
        forEachLink(path, [&](CmpiObjectPath const& link, CmpiObjectPath const&) {
            // The two ends are keys of the link and are repeated as properties, so that a client
            // can read them from the instance as well.
            result.deliver(makeInstance(link, {{"Room", link.getKey("Room")}, {"Lamp", link.getKey("Lamp")}}));
        });
    }

    void referenceNames(CmpiContext const&, CmpiObjectPath const& path, CmpiName const&, CmpiName const&,
                        CmpiObjectPathResult& result) override
    {
        forEachLink(path, [&](CmpiObjectPath const& link, CmpiObjectPath const&) { result.deliver(link); });
    }

    void invokeMethod(CmpiContext const& context, CmpiObjectPath const& path, CmpiName const& method,
                      CmpiArgs const& in, CmpiMethodResult& result) override
    {
        if (method == "Dim") {
            // Reading comes first so that "Before" holds the old level. It also stops the method
            // with an exception for an unknown lamp before a level is stored.
            result.deliver("Before", getLevel(path));
            setLevel(path, in.getArg("Level").as<uint16_t>());
        } else if (method == "CountDevices") {
            unsigned int count = 0;
            auto devices =
                _service.enumInstances(context, makeCmpiObjectPath(_broker, "root/vrt", "TEST_Device"), nullptr);
            for (; devices.hasNext(); devices.getNext())
                ++count;
            // Returns at once, because the common end of this method would deliver 0 as a second
            // result.
            return result.deliver(count);
        } else if (method == "PerformWork") {
            auto const alert = makeCmpiObjectPath(_broker, "root/vrt", "TEST_LampIndication");
            // Without an enabled subscription the indication is dropped, but the method still
            // returns 0.
            if (_areIndicationsEnabled)
                _service.deliverIndication(context, "root/vrt", makeInstance(alert, {{"Summary", "A lamp burns"}}));
        } else if (method == "StartJob") {
            startJob(context, path);
        } else if (method == "FinishJob") {
            // Waits until the thread of "StartJob" has ended. Without a started job, join throws
            // std::system_error.
            _job.join();
        } else if (method == "Rest") {
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
        } else if (method == "EndSubscriptions") {
            auto subscriptions = _service.enumInstances(
                context, makeCmpiObjectPath(_broker, "root/interop", "CIM_IndicationSubscription"), nullptr);
            // The object manager owns the subscriptions, so they are deleted by requests to it,
            // using the path of each enumerated instance.
            while (subscriptions.hasNext())
                _service.deleteInstance(context, subscriptions.getNext().as<CmpiInstance>().getPath());
        } else {
            throw std::runtime_error("the fuse blew");
        }
        result.deliver(0u);
    }

    void activateFilter(CmpiContext const&, _CMPISelectExp const*, std::string const&, CmpiObjectPath const&,
                        bool) override
    {
    }
    void deactivateFilter(CmpiContext const&, _CMPISelectExp const*, std::string const&, CmpiObjectPath const&,
                          bool) override
    {
    }
    // PerformWork reads this flag. Filters themselves are not stored, since activateFilter and
    // deactivateFilter do nothing.
    void enableIndications(CmpiContext const&) override { _areIndicationsEnabled = true; }
    void disableIndications(CmpiContext const&) override { _areIndicationsEnabled = false; }

private:
    CmpiInstance makeInstance(CmpiObjectPath const& path,
                              std::vector<std::pair<char const*, CmpiValue>> const& properties) const
    {
        auto instance = makeCmpiInstance(_broker, path);
        for (auto const& [name, value] : properties)
            instance.addProperty(name, value);
        return instance;
    }

    void forEachLamp(std::function<void(CmpiObjectPath const&)> const& function) const
    {
        // The names must also be keys of _levels. Otherwise enumInstances would fail with the
        // exception of getLevel.
        function(makePath("TEST_Lamp", "desk"));
        function(makePath("TEST_ColourLamp", "party"));
    }

    // Calls a function for each association of the instance at `path`, which is a lamp or the room. Passes the path of
    // the association, and the path of the instance with which it connects the lamp or the room.
    void forEachLink(CmpiObjectPath const& path,
                     std::function<void(CmpiObjectPath const&, CmpiObjectPath const&)> const& function) const
    {
        forEachLamp([&](CmpiObjectPath const& lamp) {
            auto link = makeCmpiObjectPath(_broker, "root/vrt", "TEST_LampInRoom");
            link.addKey("Room", _room);
            link.addKey("Lamp", lamp);
            // The room is an end of both links, so its path leads to two calls. A lamp leads to
            // one call with the room as the other end, and an unrelated path leads to none.
            if (path == _room || path == lamp)
                function(link, path == _room ? lamp : _room);
        });
    }

    uint16_t getLevel(CmpiObjectPath const& lamp)
    {
        std::lock_guard const lock(_mutex);
        // Uses find because the operator [] would add an unknown lamp with level 0 instead of
        // reporting it.
        auto const found = _levels.find(lamp.getKey("Name").as<std::string>());
        if (found == _levels.end())
            throw CmpiStatus(CMPI_RC_ERR_NOT_FOUND, "no such lamp");
        return found->second;
    }

    void setLevel(CmpiObjectPath const& lamp, uint16_t level)
    {
        std::lock_guard const lock(_mutex);
        _levels[lamp.getKey("Name").as<std::string>()] = level;
    }

    // Starts a thread that sets the level of a lamp to 99 through the object manager. The thread may run longer than
    // the request that starts it. The method "FinishJob" must be called before the object manager ends the provider.
    void startJob(CmpiContext const& context, CmpiObjectPath const& lamp)
    {
        auto const* const broker = _broker.toCMPI();
        // The initializer of `attached` runs in the thread of the request, while its context is
        // still valid. The new thread then uses the prepared context instead of that of the
        // request. Assigning to _job while it holds an unjoined thread would end the process, so
        // "FinishJob" must come between two jobs.
        _job = std::thread([this, broker, lamp, attached = broker->bft->prepareAttachThread(broker, context.toCMPI())] {
            // The thread must be attached before its first request to the object manager and
            // detached after its last one.
            broker->bft->attachThread(broker, attached);
            auto in = makeCmpiArgs(_broker);
            auto out = makeCmpiArgs(_broker);
            in.addArg("Level", uint16_t{99});
            _service.invokeMethod(CmpiContext(attached), lamp, "Dim", in, out);
            broker->bft->detachThread(broker, attached);
        });
    }

    CmpiObjectPath const _room;
    // Guards _levels, which requests and the job thread may use at the same time. _room needs no
    // lock because it never changes after construction.
    std::mutex _mutex;
    std::map<std::string, uint16_t> _levels = {{"desk", 40}, {"party", 100}};
    std::atomic<bool> _areIndicationsEnabled = false;
    std::thread _job;
};

// Returns the provider with this name. Creates the provider in the first call, because all its function tables must use
// the same object.
CmpiProvider* getOrCreateProvider(CMPIBroker const* broker, CMPIContext const* context, std::string const& name)
{
    if (name == "Rooms") {
        // A static variable is initialized once, even if several threads arrive together. Later
        // calls ignore their broker and context.
        static CmpiProvider* const rooms = new Rooms(broker);
        return rooms;
    }
    if (name == "Lamps") {
        // The constructor may cause a nested call for "Rooms". This works because each provider
        // has its own static variable, so the nested call doesn't wait for this initialization. If
        // the constructor throws, the next call tries again.
        static CmpiProvider* const lamps = new Lamps(broker, CmpiContext(context));
        return lamps;
    }
    throw std::runtime_error("no power");
}

// Returns the function table of a provider for one kind of request, or null if the provider doesn't support this kind.
// Each returned table counts as a reference to the provider.
template <class Interface, class Table>
Table* getFunctionTable(Table* (Interface::*getTable)(), CMPIBroker const* broker, CMPIContext const* context,
                        char const* name)
{
    auto* const provider = getOrCreateProvider(broker, context, name);
    // Casts sideways from the common base class to the requested interface. "Lamps" supports all
    // four kinds, but "Rooms" only instances, so the other kinds yield null for it.
    auto* const interface = dynamic_cast<Interface*>(provider);
    if (!interface)
        return nullptr;
    // Counted only after the check, so that a null result leaves no reference behind that nobody
    // would release.
    provider->incRefcount();
    return (interface->*getTable)();
}

} // namespace

extern "C" {

// The object manager finds these four functions by their names, which is why they need C linkage.
// It passes the name of the provider, so one library can serve several providers.
CMPIInstanceMI* _Generic_Create_InstanceMI(CMPIBroker const* broker, CMPIContext const* context, char const* name)
{
    return getFunctionTable(&CmpiInstanceProvider::getInstanceMI, broker, context, name);
}
CMPIAssociationMI* _Generic_Create_AssociationMI(CMPIBroker const* broker, CMPIContext const* context, char const* name)
{
    return getFunctionTable(&CmpiAssociationProvider::getAssociationMI, broker, context, name);
}
CMPIMethodMI* _Generic_Create_MethodMI(CMPIBroker const* broker, CMPIContext const* context, char const* name)
{
    return getFunctionTable(&CmpiMethodProvider::getMethodMI, broker, context, name);
}
CMPIIndicationMI* _Generic_Create_IndicationMI(CMPIBroker const* broker, CMPIContext const* context, char const* name)
{
    return getFunctionTable(&CmpiIndicationProvider::getIndicationMI, broker, context, name);
}

} // extern "C"
