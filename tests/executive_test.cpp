// The executive: its loop, whose seconds pass as fast as the test wants, and the plug-in with its thread.
#include "Clock.h"
#include "ExecutiveLoop.h"
#include "NoThreads.h"
#include "Server.h"
#include "WarningCapture.h"
#include "ZMVUtil.h"
#include "broker.h"
#include "text.h"

#include <gmock/gmock.h>

#include <thread>

using machine::Json;
using machine::Machine;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

Json const rack = Json::parse(R"({"host": {"name": "rack1"}})");

std::string const ownSubscription =
    R"(//rack1/root/interop:CIM_IndicationSubscription.)"
    R"(Filter="//rack1/root/interop:CIM_IndicationFilter.SystemCreationClassName=\"CIM_ComputerSystem\",)"
    R"(SystemName=\"rack1\",CreationClassName=\"CIM_IndicationFilter\",Name=\"zmv\"",)"
    R"(Handler="//rack1/root/interop:CIM_IndicationHandlerCIMXML.SystemCreationClassName=\"CIM_ComputerSystem\",)"
    R"(SystemName=\"rack1\",CreationClassName=\"CIM_IndicationHandlerCIMXML\",Name=\"zmv\"")"
    "\n";

void awaitHeldWorker()
{
    auto const patience = std::chrono::steady_clock::now() + std::chrono::seconds(30);
    while (!Machine::current().getField("/Working", false) && std::chrono::steady_clock::now() < patience)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

// The context by which the executive knows its own requests: the one in the plug-ins' folder stays out of it.
cimom::Context ownRequestEntry()
{
    cimom::Context context;
    context.entries.set("zmvexecutive", cimom::toValue("boolean", true));
    return context;
}

class Executive : public testing::Test {
protected:
    Executive() { ZMV::ZMVUtil::setBroker(CmpiCpp::CmpiBroker(&broker)); }

    void tick(int count = 1, std::stop_token const& stop = {})
    {
        for (; count > 0; --count)
            loop.tick(CmpiCpp::CmpiContext(&request), stop);
    }

    CmpiCpp::CmpiInstance status(std::string const& provider)
    {
        auto path = CmpiCpp::makeCmpiObjectPath(ZMV::ZMVUtil::broker(), "root/vrt", "ZMV_ExecutiveStatus",
                                                ZMV::ZMVUtil::getHostName());
        path.addKey("ProviderName", provider);
        return loop.queryStatuses([&](auto const& statuses) {
            auto const* const found = statuses.getManagedInstance(path);
            if (!found)
                throw std::runtime_error("no worker " + provider);
            return found->getInstance();
        });
    }
    uint32_t countOccurrences(std::string const& provider, char const* property = "Calls")
    {
        return status(provider).getProperty(property).as<uint32_t>();
    }

    std::string subscriptions() { return server("names CIM_IndicationSubscription --namespace root/interop"); }

    Server server{rack};
    CMPIBroker const broker = cimom::makeBroker(server.manager());
    cimom::Context const request = ownRequestEntry();
    ZMV::ExecutiveLoop loop{Logger("test")};
};

using ExecutiveThreads = Executive;

} // namespace

TEST_F(Executive, CallsEachWorkerAtItsInterval)
{
    struct {
        char const* name;
        int interval;
        int stagger;
        int firstCall; // ticks after the discovery
    } const workers[] = {
        {"ZMVBaseServer", 30, 0, 30},   {"ZMVCPU", 30, 2, 28},          {"ZMVFan", 30, 4, 26},
        {"ZMVMemory", 30, 6, 24},       {"ZMVPowerSupply", 30, 8, 22},  {"ZMVEthernetPort", 30, 16, 14},
        {"ZMVRilex", 30, 18, 12},       {"ZMVFCHBA", 30, 20, 10},       {"ZMVSASHBA", 30, 28, 2},
        {"DEVIRIzed", 30, 30, 1},       {"ZMVRackvaneLite", 30, 32, 1}, {"ZMVQKInstaller", 10, 34, 1},
        {"ZMVZELRecordLog", 30, 36, 1},
    };
    auto instances = Json::array();
    for (auto const& worker : workers) {
        instances.push_back({{"class", "TEST_AutoStartDescribed"},
                             {"namespace", "root/vrt"},
                             {"keys", {{"ProviderName", worker.name}}},
                             {"properties",
                              {{"WorkerMethodNameSpace", "root/vrt"},
                               {"WorkerPollInterval", {{"uint16", worker.interval}}},
                               {"WorkerPollIntervalStagger", {{"uint16", worker.stagger}}}}}});
    }
    Machine::current().setField(
        "/cim", {{"instances", instances}, {"methods", {{"TEST_AutoStartDescribed.PerformWork", {{"return", 0}}}}}});
    tick();
    for (int now = 1; now <= 61; ++now) {
        tick();
        for (auto const& [name, interval, stagger, firstCall] : workers)
            EXPECT_EQ(countOccurrences(name, "Succeeded"), now < firstCall ? 0 : 1 + (now - firstCall) / interval)
                << name << " at " << now;
    }
}

TEST_F(Executive, GoesOnAfterWorkersThatFail)
{
    WarningCapture warnings;
    server("set /cim {\"instances\":[{\"class\":\"TEST_AutoStartDescribed\",\"namespace\":\"root/vrt\","
           "\"keys\":{\"ProviderName\":\"Nameless\"}}]}");
    tick(3);
    struct {
        char const* name;
        char const* property;
        uint16_t result;
    } const cases[] = {
        {"Working", "Succeeded", 1}, {"Failing", "Failed", 2}, {"Refusing", "Failed", 2}, {"Throwing", "Threw", 3}};
    for (auto const& [name, property, result] : cases) {
        EXPECT_EQ(countOccurrences(name), 2) << name;
        EXPECT_EQ(countOccurrences(name, property), 2) << name;
        EXPECT_EQ(status(name).getProperty("LastResult").as<uint16_t>(), result) << name;
    }
    EXPECT_THROW(countOccurrences("Nameless"), std::runtime_error);
    auto const lines = warnings.takeLines();
    for (auto const* line : {"PerformWork of Failing: 1 ERR_FAILED: returned 5",
                             "PerformWork of Refusing: 2 ERR_ACCESS_DENIED: the door is locked",
                             "PerformWork of Throwing: 100 ERROR_SYSTEM: the fuse blew"})
        EXPECT_THAT(lines, Contains(line));
}

TEST_F(Executive, SearchesAgainUntilItFindsWorkersAndWhenTheHostNameChanges)
{
    server("set /failures '{\"enumerateInstances\": {\"ZMV_AutoStart\": 1}}'");
    tick(2);
    EXPECT_EQ(loop.queryStatuses([](auto const& statuses) { return statuses.size(); }), 0);
    server("set /failures null");
    tick(3);
    EXPECT_EQ(countOccurrences("Working"), 2);

    server("set /host/name '\"rack2\"'");
    tick();
    EXPECT_EQ(countOccurrences("Working"), 0);
    tick();
    EXPECT_EQ(countOccurrences("Working"), 1);
}

// Or what is broken at the start would raise no alert.
TEST_F(Executive, SubscribesBeforeItCallsTheFirstWorker)
{
    auto const workers = [this] { return loop.queryStatuses([](auto const& statuses) { return statuses.size(); }); };
    server("set /failures '{\"createInstance\": {\"CIM_IndicationSubscription\": 1}}'");
    tick(29);
    EXPECT_EQ(workers(), 0);
    tick();
    EXPECT_GT(workers(), 0) << "better late than never";

    ZMV::ExecutiveLoop later{Logger("test")};
    later.tick(CmpiCpp::CmpiContext(&request), {});
    EXPECT_EQ(subscriptions(), "");
    server("set /failures null");
    later.tick(CmpiCpp::CmpiContext(&request), {});
    EXPECT_EQ(subscriptions(), ownSubscription);
    EXPECT_GT(later.queryStatuses([](auto const& statuses) { return statuses.size(); }), 0);

    // Another one that starts may take it away.
    server.manager().deleteInstance({}, cimom::toPath(ownSubscription.substr(0, ownSubscription.size() - 1)));
    for (int second = 3; second <= 30; ++second)
        later.tick(CmpiCpp::CmpiContext(&request), {});
    EXPECT_EQ(subscriptions(), ownSubscription);
}

TEST_F(Executive, TellsAFailureThatLastsOnce)
{
    WarningCapture warnings;
    server("set /failures '{\"createInstance\": {\"*\": 1}, \"enumerateInstances\": {\"ZMV_AutoStart\": 1}}'");
    tick(40);
    EXPECT_THAT(warnings.takeLines(),
                ElementsAre(StartsWith("subscription to alerts: "), StartsWith("search for workers: ")));
    server("set /failures null");
    tick(60);
    EXPECT_EQ(countOccurrences("Failing", "Failed"), 59);
    EXPECT_EQ(std::ranges::count(warnings.takeLines(), "PerformWork of Failing: 1 ERR_FAILED: returned 5"), 1);
}

TEST_F(Executive, SubscribesUntilItSucceeds)
{
    server("set /failures '{\"createInstance\": {\"CIM_IndicationSubscription\": 1}}'");
    tick(31);
    server("set /failures null");
    tick(28);
    EXPECT_EQ(subscriptions(), "");
    tick();
    EXPECT_EQ(subscriptions(), ownSubscription);
    EXPECT_EQ(server("enumerate CIM_IndicationFilter --namespace root/interop"), R"(instance of CIM_IndicationFilter {
    SystemCreationClassName = "CIM_ComputerSystem";
    SystemName = "rack1";
    CreationClassName = "CIM_IndicationFilter";
    Name = "zmv";
    Query = "SELECT * FROM CIM_ProcessIndication";
    QueryLanguage = "WQL";
    SourceNamespace = "root/vrt";
};
)");
    EXPECT_THAT(server("enumerate CIM_IndicationHandler --namespace root/interop"),
                HasSubstr("    Name = \"zmv\";\n    Destination = \"file:///dev/null\";\n"));
}

TEST_F(Executive, LeavesItsSubscriptionAsItFindsIt)
{
    WarningCapture warnings;
    ZMV::ExecutiveLoop earlier{Logger("test")};
    for (int i = 0; i < 30; ++i)
        earlier.tick(CmpiCpp::CmpiContext(&request), {});
    server("set /failures '{\"createInstance\": {\"*\": 1}, \"deleteInstance\": {\"*\": 1}}'");
    tick(30);
    EXPECT_THAT(warnings.takeLines(), Not(Contains(HasSubstr("subscription"))));
}

// One that is whole, and a filter alone; a client's stays.
TEST_F(Executive, ReplacesWhatEarlierSubscriptionsLeft)
{
    Machine::current().setField("/cim", Json::parse(R"({"instances": [
        {"namespace": "root/interop", "class": "CIM_IndicationFilter", "keys": {"SystemName": "rack1", "Name": "zmv",
            "SystemCreationClassName": "CIM_ComputerSystem", "CreationClassName": "CIM_IndicationFilter"}},
        {"namespace": "root/interop", "class": "CIM_IndicationFilter", "keys": {"Name": "old"}},
        {"namespace": "root/interop", "class": "CIM_IndicationFilter", "keys": {"Name": "theirs"}},
        {"namespace": "root/interop", "class": "CIM_IndicationHandler", "keys": {"Name": "old-zmv"},
            "properties": {"Destination": "file:///tmp/old"}},
        {"namespace": "root/interop", "class": "CIM_IndicationHandler", "keys": {"Name": "zmv-client"},
            "properties": {"Destination": "https://client"}},
        {"namespace": "root/interop", "class": "CIM_IndicationSubscription", "keys": {
            "Filter": {"reference": "root/interop:CIM_IndicationFilter.Name=\"old\""},
            "Handler": {"reference": "root/interop:CIM_IndicationHandler.Name=\"old-zmv\""}}},
        {"namespace": "root/interop", "class": "CIM_IndicationHandler", "keys": {"Name": "log"},
            "properties": {"Destination": "file:///var/log/alerts"}},
        {"namespace": "root/interop", "class": "CIM_IndicationSubscription", "keys": {
            "Filter": {"reference": "root/interop:CIM_IndicationFilter.Name=\"theirs\""},
            "Handler": {"reference": "root/interop:CIM_IndicationHandler.Name=\"zmv-client\""}}},
        {"namespace": "root/interop", "class": "CIM_IndicationSubscription", "keys": {
            "Filter": {"reference": "root/interop:CIM_IndicationFilter.Name=\"theirs\""},
            "Handler": {"reference": "root/interop:CIM_IndicationHandler.Name=\"log\""}}}]})"));
    auto const clients = [](char const* handler) {
        return "//rack1/root/interop:CIM_IndicationSubscription."
               "Filter=\"root/interop:CIM_IndicationFilter.Name=\\\"theirs\\\"\","
               "Handler=\"root/interop:CIM_IndicationHandler.Name=\\\"" +
               std::string(handler) + "\\\"\"\n";
    };
    tick(30);
    EXPECT_EQ(subscriptions(), clients("zmv-client") + clients("log") + ownSubscription);
    auto const all = server("names CIM_ManagedElement --namespace root/interop");
    EXPECT_THAT(all, Not(HasSubstr("old")));
    EXPECT_THAT(all, HasSubstr("CIM_IndicationFilter.Name=\"theirs\"\n"));
}

TEST_F(ExecutiveThreads, CallTheOthersWhileOneTakesLong)
{
    WarningCapture warnings;
    server("set /held true");
    tick(3);
    EXPECT_EQ(countOccurrences("Holding"), 0);
    EXPECT_EQ(countOccurrences("Working"), 2);
    server("wait 10000");
    std::stop_source stop;
    stop.request_stop();
    tick(1, stop.get_token());
    EXPECT_EQ(countOccurrences("Working"), 2);

    warnings.takeLines(); // of the others
    server("set /held false");
    while (countOccurrences("Holding") == 0)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    EXPECT_EQ(countOccurrences("Holding"), 1);
    EXPECT_GE(countOccurrences("Holding", "LastDuration"), 10'000'000);
    EXPECT_THAT(warnings.takeLines(), ElementsAre(StartsWith("PerformWork of Holding took 100")));
}

TEST_F(Executive, CallsItsWorkersThoughNoThreadCanBeStarted)
{
    NoThreads const none;
    tick(2);
    EXPECT_EQ(countOccurrences("Working"), 1);
}

TEST(ExecutivePluginThreads, RunsFromTheFirstRequestToTheEndOfTheServer)
{
    std::optional<Server> server(std::in_place, rack);
    (*server)("pass Working"); // leaves the executive alone, as the next one does
    (*server)("names ZMV_ExecutiveStatus");
    (*server)("wait 2");
    EXPECT_EQ((*server)("names ZMV_ExecutiveStatus"), "");

    (*server)("set /held true");
    EXPECT_EQ((*server)("names ZMV_AutoStartExecutive"), "");
    std::jthread const time([] { machine::Clock::current().advance(std::chrono::seconds(2)); });
    awaitHeldWorker();
    EXPECT_EQ((*server)("get ZMV_ExecutiveStatus.ProviderName=\"Holding\""), R"(instance of ZMV_ExecutiveStatus {
    ProviderName = "Holding";
    Calls = 0;
    Succeeded = 0;
    Failed = 0;
    Threw = 0;
    LastDuration = 0;
    LastResult = 0;
};
)");
    // Requests are refused from the moment on when the server begins to end.
    std::jthread const release([&ending = *server] {
        while (!ending("names ZMV_ExecutiveStatus").starts_with("error")) {
        }
        Machine::current().setField("/held", false);
    });
    server.reset();
    EXPECT_FALSE(Machine::current().getField("/Working", true));
}
