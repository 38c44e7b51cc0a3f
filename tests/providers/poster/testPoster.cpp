// A provider for the tests of the base server provider. Like the providers of the suite, it sends the status of a
// collection to the base server provider after each pass. This status is always "degraded".
//
// The provider also publishes an IP address of the server, and associates this address with the computer system. The
// framework reads the address when it sends alerts. If the provider is handling another request at that time, the
// framework has to wait.
#include <Association.h>
#include <Plugin.h>
#include <Provider.h>

using namespace ZMV;

namespace {

class Endpoint final : public Element {
public:
    explicit Endpoint(Publisher const& publisher) : Element(publisher, "TEST_IPProtocolEndpoint") {}

private:
    void addKeys(CmpiCpp::CmpiObjectPath& path) const override { path.addKey("Name", "vmk0"); }
    void addProperties(CmpiCpp::CmpiInstance& instance) const override
    {
        instance.addProperty("ProtocolIFType", uint16_t{4096});
        instance.addProperty("IPv4Address", "192.0.2.10");
    }
};

using SystemEndpoint =
    AssociationOf<"TEST_SystemEndpoint", Role<"Antecedent", ComputerSystem>, Role<"Dependent", Endpoint>>;

class TestPoster final : public Provider {
public:
    explicit TestPoster(Logger const& logger) : Provider(logger) {}

private:
    bool _cmpiManagedInstanceFactory() override
    {
        publish<SystemEndpoint>(ComputerSystem(), publish<Endpoint>());
        return true;
    }

    uint32_t _backgroundWorker(Pass& pass) override
    {
        auto const path = makeCmpiObjectPath(ZMVUtil::broker(), rootNameSpace, "TEST_Collection");
        auto collection = makeCmpiInstance(ZMVUtil::broker(), path);
        collection.addProperty("GroupOperationalStatus", makeUint16Array({3}));
        pass.collection = collection;
        return 0;
    }
};

} // namespace

LoggedProvider* createProvider(CMPIBroker const* broker, char const* name)
{
    return makePlugin<TestPoster>(broker, name, {"Poster", "TEST_AutoStartPoster", 30, 0});
}
