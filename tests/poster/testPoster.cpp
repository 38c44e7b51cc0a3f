// What other providers do to the base server: each pass posts a degraded collection, each alert asks for the server's
// addresses, and whoever asks what belongs to an address gets the computer system. Meanwhile nobody else is answered.
#include <Association.h>
#include <Plugin.h>
#include <Provider.h>

using namespace ZMV;

namespace {

class Endpoint final : public Element {
public:
    Endpoint(Logger const& logger, std::string const& nameSpace) : Element(logger, nameSpace, "TEST_IPProtocolEndpoint")
    {
    }

private:
    void addKeys(CmpiCpp::CmpiObjectPath& path) override { path.addKey("Name", "vmk0"); }
    void addProperties(CmpiCpp::CmpiInstance& instance) override
    {
        instance.addProperty("ProtocolIFType", uint16_t{4096});
        instance.addProperty("IPv4Address", "192.0.2.10");
    }
};

using SystemEndpoint = AssociationOf<"TEST_SystemEndpoint", "Antecedent", "Dependent">;

class TestPoster final : public Provider {
public:
    TestPoster(CmpiCpp::CmpiBroker const& broker, Logger const& logger) : Provider(broker, logger)
    {
        publish<SystemEndpoint>(true, ZMVUtil::getComputerSystemPath(), publish<Endpoint>(true));
    }

private:
    uint32_t _backgroundWorker(CmpiCpp::CmpiContext const& context) override
    {
        auto const path = makeCmpiObjectPath(ZMVUtil::broker(), rootNameSpace, "TEST_Collection");
        auto collection = makeCmpiInstance(ZMVUtil::broker(), path);
        collection.addProperty("GroupOperationalStatus", numberArray({3}));
        ZMVUtil::postStatus(_logger, context, collection);
        return 0;
    }
};

constexpr Worker worker = {"Poster", "TEST_AutoStartPoster", 30, 0};

} // namespace

CmpiCpp::CmpiProvider* createProvider(CMPIBroker const* broker, CMPIContext const*, char const* name)
{
    return makePlugin<TestPoster, worker>(broker, name);
}
