// Tests of the executive. They call the function tick() of its loop, which the executive normally calls every second.
//
// The providers that the executive calls are its workers. The workers in these tests, such as "Failing", come from the
// folder tests/providers/workers.
#include "ExecutiveLoop.h"
#include "NoThreads.h"
#include "Server.h"
#include "WarningCapture.h"
#include "ZMVExecutiveProvider.h"
#include "ZMVUtil.h"
#include "broker.h"
#include "clientOutput.h"
#include "realTimeLimits.h"
#include "text.h"

#include <gmock/gmock.h>

#include <functional>
#include <future>
#include <thread>

using machine::Json;
using machine::Machine;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

Json const rack = Json::parse(R"({"host": {"name": "rack1"}})");

// The subscription that the executive is expected to create, as the command `names` prints it. The
// paths of the filter and the handler are nested in it. The line break at the end belongs to the
// output, so a caller that needs the bare path must cut it off.
std::string const ownSubscription =
    R"(//rack1/root/interop:CIM_IndicationSubscription.)"
    R"(Filter="//rack1/root/interop:CIM_IndicationFilter.SystemCreationClassName=\"CIM_ComputerSystem\",)"
    R"(SystemName=\"rack1\",CreationClassName=\"CIM_IndicationFilter\",Name=\"zmv\"",)"
    R"(Handler="//rack1/root/interop:CIM_IndicationHandlerCIMXML.SystemCreationClassName=\"CIM_ComputerSystem\",)"
    R"(SystemName=\"rack1\",CreationClassName=\"CIM_IndicationHandlerCIMXML\",Name=\"zmv\"")"
    "\n";

// The loop does nothing until a test calls tick(). Normally the first tick searches for workers
// and subscribes, and a worker with an interval of one second is called from the second tick on,
// so tick(3) yields two calls. The broker is made from the manager of the server, so `server` must
// be declared before it.
class ExecutiveTest : public testing::Test {
protected:
    ExecutiveTest() { ZMV::ZMVUtil::setBroker(CmpiCpp::CmpiBroker(&broker)); }

    // Lets the loop do what it normally does in `count` seconds, because the executive calls loop.tick() every second.
    void tick(int count = 1)
    {
        for (; count > 0; --count)
            loop.tick(CmpiCpp::CmpiContext(&request));
    }

    // Returns the instance in which the executive publishes how often it has called a provider, and with which results.
    // Throws std::runtime_error if the executive doesn't know the provider.
    CmpiCpp::CmpiInstance getStatusInstance(std::string const& provider)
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
    // Returns a number from the status instance of a provider, by default how often the executive has called it.
    uint32_t getCallStatistic(std::string const& provider, char const* property = "Calls")
    {
        return getStatusInstance(provider).getProperty(property).as<uint32_t>();
    }

    std::string getSubscriptions() { return server("names CIM_IndicationSubscription --namespace root/interop"); }

    Server server{rack};
    cimom::Broker const broker{server.manager()};
    cimom::Context const request;
    ZMV::ExecutiveLoop loop{Logger("test")};
};

} // namespace

TEST_F(ExecutiveTest, CallsEachWorkerAtItsInterval)
{
    // `firstCall` is the interval minus the advance, but at least 1: 30 - 4 = 26 for "ZMVFan",
    // while 30 - 30 = 0 and 10 - 34 = -24 both become 1. The tick that finds the workers doesn't
    // call them yet.
    struct {
        char const* name;
        int interval;
        int firstCallAdvance;
        int firstCall; // in seconds after the search for workers
    } const workers[] = {
        {"ZMVBaseServer", 30, 0, 30},   {"ZMVCPU", 30, 2, 28},          {"ZMVFan", 30, 4, 26},
        {"ZMVMemory", 30, 6, 24},       {"ZMVPowerSupply", 30, 8, 22},  {"ZMVEthernetPort", 30, 16, 14},
        {"ZMVRilex", 30, 18, 12},       {"ZMVFCHBA", 30, 20, 10},       {"ZMVSASHBA", 30, 28, 2},
        {"DEVIRIzed", 30, 30, 1},       {"ZMVRackvaneLite", 30, 32, 1}, {"ZMVQKInstaller", 10, 34, 1},
        {"ZMVZELRecordLog", 30, 36, 1}, {"WithoutInterval", 30, 0, 30},
    };
    auto instances = Json::array();
    for (auto const& worker : workers) {
        instances.push_back({{"class", "TEST_AutoStartDescribed"},
                             {"namespace", "root/vrt"},
                             {"keys", {{"ProviderName", worker.name}}},
                             {"properties",
                              {{"WorkerMethodNameSpace", "root/vrt"},
                               {"WorkerPollInterval", {{"uint16", worker.interval}}},
                               {"WorkerPollIntervalStagger", {{"uint16", worker.firstCallAdvance}}}}}});
    }
    // The last row describes a worker without an interval. It is expected to be called every 30
    // seconds, so 30 is the default. This row must stay the last one.
    instances.back()["properties"].erase("WorkerPollInterval");
    Machine::current().setField(
        "/cim", {{"instances", instances}, {"methods", {{"TEST_AutoStartDescribed.PerformWork", {{"return", 0}}}}}});
    tick();
    // At an interval of 30 seconds, this covers at least twelve calls: a worker that starts at
    // second 1 gets its 13th call at second 361, and one that starts at second 30 gets its 12th at
    // second 360.
    for (int second = 1; second <= 361; ++second) {
        tick();
        // The integer division counts the full intervals since the first call. For "ZMVCPU",
        // second 58 gives 1 + (58 - 28) / 30 = 2 calls, and second 57 still gives 1.
        for (auto const& [name, interval, firstCallAdvance, firstCall] : workers)
            EXPECT_EQ(getCallStatistic(name, "Succeeded"), second < firstCall ? 0 : 1 + (second - firstCall) / interval)
                << name << " after " << second << " seconds";
    }
}

TEST_F(ExecutiveTest, ContinuesIfWorkersFail)
{
    WarningCapture warnings;
    // This instance has a key but no properties, so it doesn't say in which namespace the worker
    // is to be called. It must be left out without keeping the other workers from their calls.
    server("set /cim {\"instances\":[{\"class\":\"TEST_AutoStartDescribed\",\"namespace\":\"root/vrt\","
           "\"keys\":{\"ProviderName\":\"Nameless\"}}]}");
    tick(3);
    // LastResult tells three outcomes apart: 1 for success, 2 for failure and 3 for an exception.
    // "Failing" returns a nonzero number and "Refusing" reports an error, yet both count as
    // failed.
    struct {
        char const* name;
        char const* property;
        uint16_t result;
    } const cases[] = {
        {"Working", "Succeeded", 1}, {"Failing", "Failed", 2}, {"Refusing", "Failed", 2}, {"Throwing", "Threw", 3}};
    for (auto const& [name, property, result] : cases) {
        EXPECT_EQ(getCallStatistic(name), 2) << name;
        EXPECT_EQ(getCallStatistic(name, property), 2) << name;
        EXPECT_EQ(getStatusInstance(name).getProperty("LastResult").as<uint16_t>(), result) << name;
    }
    EXPECT_THROW(getCallStatistic("Nameless"), std::runtime_error);
    auto const lines = warnings.takeLines();
    for (auto const* line : {"PerformWork of Failing: 1 ERR_FAILED: returned 5",
                             "PerformWork of Refusing: 2 ERR_ACCESS_DENIED: the door is locked",
                             "PerformWork of Throwing: 100 ERROR_SYSTEM: the fuse blew"})
        EXPECT_THAT(lines, Contains(line));
}

TEST_F(ExecutiveTest, SearchesForWorkersUntilItFindsThemAndWhenHostNameChanges)
{
    server("set /failures '{\"enumerateInstances\": {\"*\": 1}}'");
    tick(2);
    EXPECT_EQ(loop.queryStatuses([](auto const& statuses) { return statuses.size(); }), 0);
    EXPECT_EQ(getSubscriptions(), "") << "some object managers can't process the request if a provider is missing";
    server("set /failures null");
    // The first of these ticks repeats the search at once, without a waiting time, and the two
    // others call the workers.
    tick(3);
    EXPECT_EQ(getCallStatistic("Working"), 2);

    server("set /host/name '\"rack2\"'");
    tick();
    // The tick after the change searches again and starts new statuses, so the count drops from 2
    // to 0. The calls resume one tick later.
    EXPECT_EQ(getCallStatistic("Working"), 0);
    tick();
    EXPECT_EQ(getCallStatistic("Working"), 1);
}

TEST_F(ExecutiveTest, FindsWorkersThatAreAddedLaterAndForgetsRemovedOnes)
{
    tick(10);
    auto const workerCount = loop.queryStatuses([](auto const& statuses) { return statuses.size(); });
    server("set /cim '{\"instances\": [{\"class\": \"TEST_AutoStartDescribed\", \"namespace\": \"root/vrt\", "
           "\"keys\": {\"ProviderName\": \"Late\"}, \"properties\": {\"WorkerMethodNameSpace\": \"root/vrt\", "
           "\"WorkerPollInterval\": {\"uint16\": 1}}}]}'");
    tick(300);
    EXPECT_GT(getCallStatistic("Late"), 0);
    EXPECT_EQ(loop.queryStatuses([](auto const& statuses) { return statuses.size(); }), workerCount + 1);
    server("set /cim null");
    tick(300);
    EXPECT_EQ(loop.queryStatuses([](auto const& statuses) { return statuses.size(); }), workerCount);
}

// The first call of a worker raises alerts about parts that have already failed. Some of these alerts would be lost if
// there were no subscription yet.
TEST_F(ExecutiveTest, SubscribesBeforeItCallsFirstWorker)
{
    // This failure affects the subscription but not the search. The workers are therefore known
    // from the first tick on, and it is the missing subscription that holds back their calls until
    // tick 30.
    server("set /failures '{\"createInstance\": {\"CIM_IndicationSubscription\": 1}}'");
    tick(29);
    EXPECT_EQ(getCallStatistic("Working"), 0);
    tick();
    EXPECT_EQ(getCallStatistic("Working"), 1) << "after 30 ticks, workers are called even without a subscription";

    // A new loop counts its ticks from the beginning. Its second tick already tries to subscribe
    // again.
    ZMV::ExecutiveLoop newLoop{Logger("test")};
    newLoop.tick(CmpiCpp::CmpiContext(&request));
    EXPECT_EQ(getSubscriptions(), "");
    server("set /failures null");
    newLoop.tick(CmpiCpp::CmpiContext(&request));
    EXPECT_EQ(getSubscriptions(), ownSubscription);
    EXPECT_GT(newLoop.queryStatuses([](auto const& statuses) { return statuses.size(); }), 0);

    // Other programs may remove the subscription at any time.
    int ticks = 2;
    // The two ticks above are included in the count, so 28 ticks lead up to tick 30 and 30 more to
    // tick 60. By then, the deleted subscription must have been replaced.
    for (int const nextCheck : {30, 60}) {
        server.manager().deleteInstance({}, cimom::toPath(ownSubscription.substr(0, ownSubscription.size() - 1)));
        for (; ticks < nextCheck; ++ticks)
            newLoop.tick(CmpiCpp::CmpiContext(&request));
        EXPECT_EQ(getSubscriptions(), ownSubscription);
    }
}

TEST_F(ExecutiveTest, LogsLastingFailureOnce)
{
    WarningCapture warnings;
    server("set /failures '{\"enumerateInstances\": {\"*\": 1}}'");
    tick(20);
    EXPECT_THAT(warnings.takeLines(), ElementsAre(StartsWith("search for workers: ")));
    server("set /failures '{\"createInstance\": {\"*\": 1}}'");
    // These are the ticks 21 to 29. The workers have been found, but without a subscription they
    // aren't called before tick 30. One more tick would call them, and the warning about "Failing"
    // would break the check below.
    tick(9);
    EXPECT_THAT(warnings.takeLines(), ElementsAre(StartsWith("subscription to alerts: ")));
    server("set /failures null");
    // These are the ticks 30 to 89. In tick 30 the subscription succeeds and the workers are
    // called, so "Failing" reaches 60 calls.
    tick(60);
    EXPECT_EQ(getCallStatistic("Failing", "Failed"), 60);
    EXPECT_EQ(std::ranges::count(warnings.takeLines(), "PerformWork of Failing: 1 ERR_FAILED: returned 5"), 1);
}

TEST_F(ExecutiveTest, RetriesSubscriptionUntilItSucceeds)
{
    server("set /failures '{\"createInstance\": {\"CIM_IndicationSubscription\": 1}}'");
    // After tick 30, attempts to subscribe become rarer, and the next one comes in tick 60. So the
    // subscription is still missing after 31 + 28 = 59 ticks, although nothing fails any more, and
    // it exists one tick later.
    tick(31);
    server("set /failures null");
    tick(28);
    EXPECT_EQ(getSubscriptions(), "");
    tick();
    EXPECT_EQ(getSubscriptions(), ownSubscription);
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

TEST_F(ExecutiveTest, KeepsExistingSubscription)
{
    WarningCapture warnings;
    ZMV::ExecutiveLoop previousLoop{Logger("test")};
    for (int i = 0; i < 30; ++i)
        previousLoop.tick(CmpiCpp::CmpiContext(&request));
    // From here on, an attempt to create or delete an instance fails, and a failed subscription is
    // logged. If no warning mentions a subscription, the loop has accepted the existing one.
    // Warnings about workers such as "Failing" are still expected.
    server("set /failures '{\"createInstance\": {\"*\": 1}, \"deleteInstance\": {\"*\": 1}}'");
    tick(30);
    EXPECT_THAT(warnings.takeLines(), Not(Contains(HasSubstr("subscription"))));
}

// Earlier starts of the suite have left behind a subscription with the filter "old", and a filter "zmv" that belongs to
// no subscription. The two other subscriptions belong to clients, and must not be removed.
TEST_F(ExecutiveTest, ReplacesOldSubscriptionsOfSuite)
{
    // The filter "zmv" has the same four keys as the one in `ownSubscription`, so the executive
    // meets an existing instance when it sets up its own. The handlers of the clients each share
    // one trait with the old handler: "zmv-client" has "zmv" in its name, and "log" has a file as
    // its destination. One such trait must not be enough for a removal.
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
    auto const formatClientSubscription = [](char const* handler) {
        return "//rack1/root/interop:CIM_IndicationSubscription."
               "Filter=\"root/interop:CIM_IndicationFilter.Name=\\\"theirs\\\"\","
               "Handler=\"root/interop:CIM_IndicationHandler.Name=\\\"" +
               std::string(handler) + "\\\"\"\n";
    };
    tick(30);
    EXPECT_EQ(getSubscriptions(),
              formatClientSubscription("zmv-client") + formatClientSubscription("log") + ownSubscription);
    // The filter and the handler of the old subscription must be gone, too. The last check also
    // makes sure that the answer isn't empty, because the check before it would accept an empty
    // one.
    auto const allPaths = server("names CIM_ManagedElement --namespace root/interop");
    EXPECT_THAT(allPaths, Not(HasSubstr("old")));
    EXPECT_THAT(allPaths, HasSubstr("CIM_IndicationFilter.Name=\"theirs\"\n"));
}

// While the field "held" is true, the passes of the worker "Holding" don't end.
TEST_F(ExecutiveTest, CallsOtherWorkersWhileOneHangs)
{
    server("set /held true");
    auto const start = std::chrono::steady_clock::now();
    // This is one tick for the search and two rounds of calls. "Holding" fails in both rounds. A
    // call waits up to five seconds, so if both calls waited that long, the ticks would take at
    // least ten seconds and exceed the limit below.
    tick(3);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10)) << "only the first call may wait";
    EXPECT_EQ(getCallStatistic("Holding", "Failed"), 2);
    EXPECT_EQ(getCallStatistic("Working", "Succeeded"), 2);
    server("set /held false");
}

TEST_F(ExecutiveTest, LogsNoFailuresWhileItIsEnded)
{
    // Finds the workers, so that the second tick calls them. Otherwise there would be no failing
    // call that could be logged.
    tick();
    WarningCapture warnings;
    CmpiCpp::CmpiBroker::End const end(ZMV::ZMVUtil::broker());
    tick();
    EXPECT_THAT(warnings.takeLines(), IsEmpty());
}

TEST_F(ExecutiveTest, PostsUnknownStatusIfCallsHaveFailedForFiveMinutes)
{
    // Returns the status of the server, followed by those that the executive has posted for its workers.
    auto const getStatuses = [this] {
        return selectProperties({"OperationalStatus", "OperationalStatusClassNames"},
                                server("enumerate ZMV_ComputerSystem"));
    };
    tick(2);
    auto const initialStatuses = getStatuses();
    server(R"(set /failures '{"invokeMethod": {"TEST_AutoStartWorking": 1}}')");
    tick();
    // After 290 seconds, the failures haven't yet lasted for five minutes, so nothing may be
    // posted. With the 20 seconds below they have lasted for 310 seconds, and the status 0 appears
    // for three workers and for the server itself.
    server("wait 290");
    tick();
    EXPECT_EQ(getStatuses(), initialStatuses);
    server("wait 20");
    tick();
    // The calls of "Refusing" and "Throwing" always fail.
    EXPECT_EQ(getStatuses(),
              "OperationalStatus = {0, 0, 0, 0};\nOperationalStatusClassNames = {\"ZMV_ComputerSystem\", "
              "\"TEST_AutoStartRefusing\", \"TEST_AutoStartThrowing\", \"TEST_AutoStartWorking\"};\n");

    server("wait 100");
    EXPECT_THAT(getStatuses(), HasSubstr("TEST_AutoStartWorking"))
        << "the executive repeats the status less often if many workers are slow";
    server("set /failures null");
    // "Working" succeeds in this tick, while the status of the two other workers is posted again.
    // After the next wait, the last status of "Working" is 150 seconds old and has expired, but
    // the repeated ones are only 50 seconds old.
    tick();
    server("wait 50");
    EXPECT_EQ(getStatuses(), "OperationalStatus = {0, 0, 0};\nOperationalStatusClassNames = {\"ZMV_ComputerSystem\", "
                             "\"TEST_AutoStartRefusing\", \"TEST_AutoStartThrowing\"};\n")
        << "the status expires because the executive no longer repeats it";
}

// A call of a worker fails if the pass takes longer than five seconds. The next call returns the result of this pass.
TEST_F(ExecutiveTest, PostsNoUnknownStatusIfSlowPassesSucceed)
{
    tick(2);
    // Four rounds of 101 seconds make 404 seconds, which is more than five minutes. The status of
    // "Refusing" proves below that the time was long enough for a worker whose calls keep failing.
    for (int i = 0; i < 4; ++i) {
        server("wait 101");
        server("set /held true");
        tick();
        server("set /held false");
        while (Machine::current().getField("/IsHolding", false))
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    auto const status = server("enumerate ZMV_ComputerSystem");
    EXPECT_THAT(status, HasSubstr("TEST_AutoStartRefusing")) << "the calls of this worker have failed for five minutes";
    EXPECT_THAT(status, Not(HasSubstr("TEST_AutoStartHolding")));
}

TEST_F(ExecutiveTest, CallsWorkersEvenIfNoThreadCanBeStarted)
{
    // Stays in effect until the test ends, so the call in the second tick has to manage without a
    // new thread.
    NoThreads const noThreads;
    tick(2);
    EXPECT_EQ(getCallStatistic("Working"), 1);
}

TEST_F(ExecutiveTest, CanBeStartedWhileClientReadsStatuses)
{
    // Hands control to the test whenever the provider delivers a path, so that the test can act in
    // the middle of an enumeration.
    struct Result final : CmpiCpp::CmpiObjectPathResult {
        void deliver(CmpiCpp::CmpiObjectPath const&) override { handleDelivery(); }
        std::function<void()> handleDelivery;
    };
    ZMV::ZMVExecutiveProvider provider{Logger("test")};
    auto const requestNames = [&](char const* className, std::function<void()> const& handleDelivery) {
        ZMV::ZMVUtil::setBroker(CmpiCpp::CmpiBroker(&broker));
        Result result;
        result.handleDelivery = handleDelivery;
        provider.enumInstanceNames(CmpiCpp::CmpiContext(&request),
                                   CmpiCpp::makeCmpiObjectPath(ZMV::ZMVUtil::broker(), "root/vrt", className), result);
    };
    requestNames("ZMV_AutoStartExecutive", [] {});
    server("wait 1"); // the executive finds its workers
    std::future<void> secondStart;
    requestNames("ZMV_ExecutiveStatus", [&] {
        if (secondStart.valid())
            return;
        // The second start needs its own thread because this one is still inside the enumeration.
        // If the provider held a lock during the delivery that a start needs, both requests would
        // wait for each other. The limit of one minute turns this into a failed check.
        secondStart = std::async(std::launch::async, requestNames, "ZMV_AutoStartExecutive", [] {});
        EXPECT_EQ(secondStart.wait_for(std::chrono::minutes(1)), std::future_status::ready);
    });
    // If no status had been delivered, the callback wouldn't have run, and the check in it would
    // have been skipped unnoticed.
    EXPECT_TRUE(secondStart.valid());
}
