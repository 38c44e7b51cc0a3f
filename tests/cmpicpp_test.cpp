// Tests of the logger and of the C++ classes for CMPI. The simulated object manager creates the CMPI objects for these
// tests.
#include "CmpiCpp.h"
#include "Logger.h"
#include "Machine.h"
#include "ObjectManager.h"
#include "broker.h"

#include <gmock/gmock.h>

#include <chrono>
#include <future>
#include <limits>
#include <optional>
#include <thread>

using namespace CmpiCpp;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Returns the interface of a simulated object manager that has no plug-ins.
CMPIBroker const* getCmpiBroker()
{
    static cimom::ObjectManager manager("");
    static cimom::Broker const broker(manager);
    return &broker;
}

CmpiBroker const broker(getCmpiBroker());
cimom::Context const request;
CmpiContext const context(&request);

using Keys = std::vector<std::pair<char const*, CmpiValue>>;

CmpiObjectPath makePath(char const* host, char const* nameSpace, char const* className, Keys const& keys = {})
{
    auto path = makeCmpiObjectPath(broker, nameSpace, className, host);
    for (auto const& [name, value] : keys)
        path.addKey(name, value);
    return path;
}

// Runs an operation that may throw a CmpiStatus. Returns the text of this status, or an empty string if nothing is
// thrown.
template <class Operation>
std::string getThrownStatus(Operation operation)
{
    try {
        operation();
    } catch (CmpiStatus const& status) {
        return status.str();
    }
    return "";
}

// Stores a value in an instance, in the arguments of a method and in an array. Expects that it stays the same.
template <class T>
void expectRoundTrip(T const& value, CMPIType type, char const* name, char const* text)
{
    SCOPED_TRACE(name);
    auto instance = makeCmpiInstance(broker, makePath("", "", "C"));
    instance.addProperty("Value", value);
    auto args = makeCmpiArgs(broker);
    args.addArg("Value", instance.getProperty("VALUE"));
    auto array = makeCmpiArray(broker, 2, type);
    array.setElementAt(1, args.getArg("value"));

    auto const data = array.getElementAt(1);
    EXPECT_EQ(data.getType(), type);
    EXPECT_EQ(CmpiData::typeToString(type), name);
    EXPECT_EQ(data.str(), text);
    EXPECT_EQ(CmpiData(array).str(), "{null, " + std::string(text) + "}");
    EXPECT_EQ(data.as<T>(), value);
}

} // namespace

TEST(CmpiObjectPathTest, EqualsPathOfSameInstance)
{
    machine::Machine::current().start(machine::Json::parse(R"({"host": {"name": "esx1"}})"));
    auto const fan = makePath("esx1", "root/vrt", "ZMV_Fan", {{"Tag", "1"}, {"Number", uint16_t{1}}});
    auto const makeMemberPath = [](char const* host, char const* tag) {
        auto const element = makePath(host, "root/vrt", "ZMV_Fan", {{"Tag", tag}});
        return makePath("esx1", "root/vrt", "ZMV_Member", {{"Member", element}});
    };

    struct {
        char const* description;
        CmpiObjectPath left;
        CmpiObjectPath right;
        bool areEqual;
    } const cases[] = {
        {"a copy", fan, CmpiObjectPath(fan), true},
        {"letter case of names", fan, makePath("ESX1", "Root/VRT", "zmv_fan", {{"TAG", "1"}, {"number", uint16_t{1}}}),
         true},
        {"order of keys", fan, makePath("esx1", "root/vrt", "ZMV_Fan", {{"Number", uint16_t{1}}, {"Tag", "1"}}), true},
        {"letter case of a value", makePath("", "", "C", {{"K", "a"}}), makePath("", "", "C", {{"K", "A"}}), false},
        {"type of a value", makePath("", "", "C", {{"K", "1"}}), makePath("", "", "C", {{"K", uint16_t{1}}}), false},
        {"number", makePath("", "", "C", {{"K", 1}}), makePath("", "", "C", {{"K", 2}}), false},
        {"class", makePath("", "root/vrt", "A"), makePath("", "root/vrt", "B"), false},
        {"namespace", makePath("", "root/vrt", "A"), makePath("", "root/cimv2", "A"), false},
        {"host", makePath("esx1", "root/vrt", "A"), makePath("esx2", "root/vrt", "A"), false},
        {"missing host", makePath("", "root/vrt", "A"), makePath("esx1", "root/vrt", "A"), false},
        {"missing key", makePath("", "", "C", {{"K", "1"}}), makePath("", "", "C", {{"K", "1"}, {"L", "1"}}), false},
        {"missing value of a key", makePath("", "", "C", {{"K", "1"}}),
         makePath("", "", "C", {{"K", static_cast<char const*>(nullptr)}}), false},
        {"name of a key", makePath("", "", "C", {{"K", "1"}}), makePath("", "", "C", {{"L", "1"}}), false},
        {"reference", makeMemberPath("esx1", "1"), makeMemberPath("esx1", "1"), true},
        {"key of a reference", makeMemberPath("esx1", "1"), makeMemberPath("esx1", "2"), false},
        {"missing host of a reference to this host", makeMemberPath("", "1"), makeMemberPath("esx1", "1"), true},
        {"missing host of a reference to another host", makeMemberPath("", "1"), makeMemberPath("esx2", "1"), false},
    };
    for (auto const& [description, left, right, areEqual] : cases) {
        EXPECT_EQ(left == right, areEqual) << description;
        EXPECT_EQ(right == left, areEqual) << description;
    }
}

TEST(CmpiObjectPathTest, IsEmptyUntilSomethingIsSet)
{
    auto path = makeCmpiObjectPath(broker);
    EXPECT_TRUE(path.empty());
    EXPECT_EQ(path, makeCmpiObjectPath(broker));
    path.setHost("esx1");
    EXPECT_FALSE(path.empty());
}

TEST(CmpiObjectPathTest, ReturnsItsPartsAndKnowsSuperclasses)
{
    auto const fan = makePath("esx1", "root/vrt", "CIM_Fan", {{"Tag", "a b"}, {"Number", uint16_t{1}}});
    EXPECT_EQ(fan.str(), "//esx1/root/vrt:CIM_Fan.Tag=\"a%20b\",Number=1");
    EXPECT_EQ(fan.getHost(), "ESX1");
    EXPECT_EQ(fan.getNameSpace(), "root/vrt");
    EXPECT_EQ(fan.getKeyCount(), 2u);
    EXPECT_EQ(fan.getKeyAt(1).first, "Number");
    EXPECT_EQ(fan.getKey("TAG").as<std::string>(), "a b");
    EXPECT_TRUE(fan.classPathIsA(broker, "CIM_LogicalDevice"));
    EXPECT_FALSE(fan.classPathIsA(broker, "CIM_PowerSupply"));
}

TEST(CmpiObjectPathTest, CreatesTextOfLongPathWithoutObjectManager)
{
    std::string const longText(4000, 'a');
    auto const fan = makePath("", "root/vrt", "ZMV_Fan", {{"Tag", longText}, {"Number", uint16_t{1}}});
    static auto table = *fan.toCMPI()->ft;
    table.toString = nullptr; // SFCB's toString would overwrite the stack.
    fan.toCMPI()->ft = &table;
    EXPECT_EQ(fan.str(), "root/vrt:ZMV_Fan.Tag=\"" + longText + "\",Number=\"1\"");
}

TEST(CmpiDataTest, KeepsTypeAndValue)
{
    expectRoundTrip(true, CMPI_boolean, "boolean", "true");
    expectRoundTrip(std::numeric_limits<uint8_t>::max(), CMPI_uint8, "uint8", "255");
    expectRoundTrip(std::numeric_limits<int8_t>::min(), CMPI_sint8, "sint8", "-128");
    expectRoundTrip(std::numeric_limits<uint16_t>::max(), CMPI_uint16, "uint16", "65535");
    expectRoundTrip(std::numeric_limits<int16_t>::min(), CMPI_sint16, "sint16", "-32768");
    expectRoundTrip(std::numeric_limits<uint32_t>::max(), CMPI_uint32, "uint32", "4294967295");
    expectRoundTrip(std::numeric_limits<int32_t>::min(), CMPI_sint32, "sint32", "-2147483648");
    expectRoundTrip(std::numeric_limits<uint64_t>::max(), CMPI_uint64, "uint64", "18446744073709551615");
    expectRoundTrip(std::numeric_limits<int64_t>::min(), CMPI_sint64, "sint64", "-9223372036854775808");
    expectRoundTrip(std::numeric_limits<unsigned long long>::max(), CMPI_uint64, "uint64", "18446744073709551615");
    expectRoundTrip(std::numeric_limits<long long>::min(), CMPI_sint64, "sint64", "-9223372036854775808");
    expectRoundTrip(-0.5F, CMPI_real32, "real32", "-0.500000");
    expectRoundTrip(0.25, CMPI_real64, "real64", "0.250000");
    expectRoundTrip(std::string("100 %s"), CMPI_string, "string", "100 %s");
    expectRoundTrip(makePath("h", "n", "C", {{"K", "1"}}), CMPI_ref, "reference", "//h/n:C.K=\"1\"");
}

// SFCB returns references without an object if it can't parse what a client has sent.
TEST(CmpiDataTest, IsNullIfReferenceHasNoObject)
{
    auto const member = makePath("", "", "C", {{"K", makePath("", "", "C")}});
    auto const sameMember = member;
    static auto const& originalTable = *member.toCMPI()->ft;
    static auto pathTable = originalTable;
    pathTable.getKeyAt = [](auto... arguments) {
        auto key = originalTable.getKeyAt(arguments...);
        key.value.ref = nullptr;
        return key;
    };
    member.toCMPI()->ft = &pathTable;
    EXPECT_TRUE(member.getKeyAt(0).second.isNull());
    EXPECT_FALSE(member == sameMember);
    EXPECT_FALSE(sameMember == member);

    auto const array = makeCmpiArray(broker, 1, CMPI_ref);
    static auto arrayTable = *array.toCMPI()->ft;
    arrayTable.getElementAt = [](auto...) { return CMPIData{CMPI_ref, CMPI_goodValue, {}}; };
    array.toCMPI()->ft = &arrayTable;
    EXPECT_TRUE(CmpiData(array).isNull());
}

TEST(CmpiDataTest, ConvertsDatesAndIntervals)
{
    auto const text = "20100315120000.000000+000";
    EXPECT_EQ(makeCmpiDateTime(broker, time_t{1268654400}).str(), text);
    EXPECT_EQ(makeCmpiDateTime(broker, text).getTimeT(), 1268654400);
    EXPECT_EQ(makeCmpiDateTime(broker, 900'000'000ULL, true).str(), "00000000001500.000000:000");

    auto instance = makeCmpiInstance(broker, makePath("", "", "C"));
    instance.addProperty("SampleInterval", makeCmpiDateTime(broker, 0, true));
    EXPECT_TRUE(instance.getProperty("SampleInterval").as<CmpiDateTime>().isInterval());
    EXPECT_EQ(instance.getProperty("SampleInterval").str(), "00000000000000.000000:000");
}

TEST(CmpiInstanceTest, ReplacesPropertyThatIsAddedAgain)
{
    auto instance = makeCmpiInstance(broker, makePath("", "", "C"));
    instance.addProperty("Speed", uint16_t{1});
    instance.addProperty("Tag", "1");
    instance.addProperty("speed", uint32_t{2});
    ASSERT_EQ(instance.getPropertyCount(), 2u);
    EXPECT_EQ(instance.getPropertyAt(0).second.as<uint32_t>(), 2u);
}

TEST(CmpiInstanceTest, LeavesOutPropertyThatObjectManagerRefuses)
{
    auto instance = makeCmpiInstance(broker, makePath("", "", "C"));
    instance.addProperty("HealthState", "5");
    instance.addProperty("Tag", "1");
    ASSERT_EQ(instance.getPropertyCount(), 1u);
    EXPECT_EQ(instance.getPropertyAt(0).first, "Tag");
    EXPECT_THAT(machine::Machine::current().takeErrors(),
                ElementsAre("C: the CIM schema defines another type for HealthState"));
}

TEST(CmpiInstanceTest, HasIndependentCopies)
{
    auto origin = std::make_unique<CmpiInstance>(makeCmpiInstance(broker, makePath("", "", "C", {{"K", "1"}})));
    origin->addProperty("Text", "old");
    auto const text = origin->getProperty("Text");
    auto const copy = *origin;
    origin->addProperty("Text", "new");
    origin.reset();
    std::thread([&] {
        EXPECT_EQ(text.str(), "old");
        EXPECT_EQ(copy.getProperty("Text").str(), "old");
        EXPECT_EQ(copy.getPath(), makePath("", "", "C", {{"K", "1"}}));
    }).join();
}

TEST(CmpiStatusTest, IsThrownWithErrorCode)
{
    auto path = makePath("", "", "C");
    auto instance = makeCmpiInstance(broker, path);
    instance.addProperty("Number", uint16_t{1});
    instance.addProperty("Null", static_cast<char const*>(nullptr));
    auto const args = makeCmpiArgs(broker);

    EXPECT_EQ(getThrownStatus([&] { path.getKey("K"); }), "12 ERR_NO_SUCH_PROPERTY: K");
    EXPECT_EQ(getThrownStatus([&] { args.getArg("URI"); }), "12 ERR_NO_SUCH_PROPERTY: URI");
    EXPECT_EQ(getThrownStatus([&] { context.getEntry("zmvexecutive"); }), "12 ERR_NO_SUCH_PROPERTY: zmvexecutive");
    EXPECT_EQ(getThrownStatus([&] { instance.getProperty("Included"); }), "6 ERR_NOT_FOUND: Included");
    EXPECT_EQ(getThrownStatus([&] { instance.getProperty("Number").as<uint32_t>(); }),
              "13 ERR_TYPE_MISMATCH: uint16 value");
    EXPECT_EQ(getThrownStatus([&] { instance.getProperty("Null").as<std::string>(); }),
              "13 ERR_TYPE_MISMATCH: null value");
    EXPECT_EQ(getThrownStatus([&] { makeCmpiDateTime(broker, "today"); }),
              "4 ERR_INVALID_PARAMETER: \"today\" is not a valid date");
    EXPECT_EQ(CmpiStatus(17).str(), "17 ERR_METHOD_NOT_FOUND");
}

TEST(CmpiMBServiceTest, SendsRequestsToObjectManager)
{
    Logger logger;
    CmpiMBService const service(broker, logger);
    auto const filters = makePath("", "root/interop", "CIM_IndicationFilter");
    auto filter = makeCmpiInstance(broker, makePath("", "root/interop", "CIM_IndicationFilter", {{"Name", "zmv"}}));
    filter.addProperty("Query", "SELECT * FROM CIM_ProcessIndication");

    auto const createdPath = service.createInstance(context, filters, filter);
    auto const instance = service.getInstance(context, createdPath, nullptr);
    EXPECT_EQ(instance.getProperty("Query").str(), "SELECT * FROM CIM_ProcessIndication");
    auto instances = service.enumInstances(context, filters, nullptr);
    ASSERT_TRUE(instances.hasNext());
    EXPECT_EQ(instances.getNext().as<CmpiInstance>().getPath(), createdPath);
    EXPECT_FALSE(instances.hasNext());
    service.deleteInstance(context, createdPath);
    EXPECT_EQ(getThrownStatus([&] { service.getInstance(context, createdPath, nullptr); }),
              "6 ERR_NOT_FOUND: " + createdPath.str());
}

namespace {

// An exception that isn't derived from std::exception.
struct UnrelatedException {};

// A provider that records in `events` when it is cleaned up and deleted. For tests of failures, the key "Throws" of a
// path chooses the exception that getInstance throws.
class TestProvider : public CmpiInstanceProvider, public CmpiMethodProvider {
public:
    explicit TestProvider(std::vector<std::string>& events) : _events(events) {}
    ~TestProvider() override { _events.push_back("deleted"); }

    CMPIBroker const* getBroker() override { return getCmpiBroker(); }
    int unloadOK(CmpiContext const&) override { return unloadResult; }
    void cleanup(CmpiContext const&, bool terminating) override
    {
        if (cleanupFails)
            throw std::runtime_error("still at work");
        _events.push_back(terminating ? "terminated" : "cleaned up");
    }

    void getInstance(CmpiContext const&, CmpiObjectPath const& path, char const**, CmpiInstanceResult& result) override
    {
        auto const kind = path.getKey("Throws").str();
        if (kind == "status")
            throw CmpiStatus(CMPI_RC_ERR_NOT_FOUND, "no such station");
        if (kind == "exception")
            throw std::runtime_error("out of order");
        if (kind == "anything")
            throw UnrelatedException();
        result.deliver(makeCmpiInstance(broker, path));
    }

    // Returns results of different types, which include the path, the name and the argument of the call.
    void invokeMethod(CmpiContext const&, CmpiObjectPath const& path, CmpiName const& method, CmpiArgs const& in,
                      CmpiMethodResult& result) override
    {
        result.deliver("Method", method.str());
        result.deliver("Station", path);
        result.deliver("None", makeCmpiArray(broker, 0, CMPI_string));
        result.deliver("Same", in.getArgAt(0).second);
        result.deliver(4096U);
    }

    int unloadResult = 0;
    bool cleanupFails = false;

private:
    std::vector<std::string>& _events;
};

std::string formatStatus(CMPIStatus const& status)
{
    return CmpiStatus(status).str();
}

} // namespace

TEST(CmpiProviderTest, ConvertsExceptionsToStatus)
{
    std::vector<std::string> events;
    TestProvider provider(events);
    auto* const table = provider.getInstanceMI();
    std::vector<cimom::Value> deliveredValues;
    cimom::Result const result(deliveredValues);
    auto const getInstance = [&](char const* kind) {
        auto const path = makePath("", "", "Station", {{"Throws", kind}});
        return formatStatus(table->ft->getInstance(table, &request, &result, path.toCMPI(), nullptr));
    };

    EXPECT_EQ(getInstance("status"), "6 ERR_NOT_FOUND: no such station");
    EXPECT_EQ(getInstance("exception"), "100 ERROR_SYSTEM: out of order");
    EXPECT_EQ(getInstance("anything"), "100 ERROR_SYSTEM: Unknown exception");
    EXPECT_THAT(deliveredValues, IsEmpty());
    EXPECT_EQ(getInstance("nothing"), "0 OK");
    EXPECT_EQ(deliveredValues.size(), 1u);
    EXPECT_EQ(formatStatus(table->ft->deleteInstance(table, &request, &result, makePath("", "", "Station").toCMPI())),
              "7 ERR_NOT_SUPPORTED");
}

TEST(CmpiProviderTest, ReturnsResultsOfMethod)
{
    std::vector<std::string> events;
    TestProvider provider(events);
    auto* const table = provider.getMethodMI();
    std::vector<cimom::Value> deliveredValues;
    cimom::Result const result(deliveredValues);
    auto const path = makePath("h", "n", "Station");
    auto in = makeCmpiArgs(broker);
    in.addArg("Number", uint16_t{5});
    auto const out = makeCmpiArgs(broker);

    ASSERT_EQ(formatStatus(
                  table->ft->invokeMethod(table, &request, &result, path.toCMPI(), "Call", in.toCMPI(), out.toCMPI())),
              "0 OK");
    std::vector<std::string> arguments;
    for (unsigned int i = 0; i < out.getArgCount(); ++i) {
        auto const [name, value] = out.getArgAt(i);
        arguments.push_back(name + "=" + CmpiData::typeToString(value.getType()) + " " + value.str());
    }
    EXPECT_THAT(arguments, ElementsAre("Method=string Call", "Station=reference //h/n:Station", "None=string {}",
                                       "Same=uint16 5"));
    ASSERT_EQ(deliveredValues.size(), 1u);
    EXPECT_EQ(CmpiData(deliveredValues[0].data()).as<uint32_t>(), 4096u);
}

TEST(CmpiProviderTest, IsDeletedWithItsLastFunctionTable)
{
    std::vector<std::string> events;
    auto* const provider = new TestProvider(events);
    auto* const instances = provider->getInstanceMI();
    auto* const methods = provider->getMethodMI();
    provider->incRefcount();
    provider->incRefcount();

    provider->unloadResult = 2;
    EXPECT_EQ(formatStatus(instances->ft->cleanup(instances, &request, false)), "51 NEVER_UNLOAD");
    provider->unloadResult = 1;
    EXPECT_EQ(formatStatus(instances->ft->cleanup(instances, &request, false)), "50 DO_NOT_UNLOAD");
    provider->unloadResult = 0;
    EXPECT_EQ(formatStatus(instances->ft->cleanup(instances, &request, false)), "0 OK");
    EXPECT_THAT(events, IsEmpty());
    provider->unloadResult = 2;
    EXPECT_EQ(formatStatus(methods->ft->cleanup(methods, &request, true)), "0 OK");
    EXPECT_THAT(events, ElementsAre("terminated", "deleted"));
}

TEST(CmpiProviderTest, IsKeptIfCleanupFails)
{
    std::vector<std::string> events;
    auto const provider = std::make_unique<TestProvider>(events);
    auto* const table = provider->getInstanceMI();
    provider->incRefcount();
    provider->cleanupFails = true;
    EXPECT_EQ(formatStatus(table->ft->cleanup(table, &request, true)), "100 ERROR_SYSTEM: still at work");
    EXPECT_THAT(events, IsEmpty());
}

TEST(LoggerTest, WritesCompleteLinesFromManyThreads)
{
    constexpr size_t threadCount = 20;
    constexpr size_t lineCount = 100;
    std::string const text(5000, '%');
    Logger const logger("test");
    size_t lines = 0;
    Logger::setSink([&](Logger::Level level, std::string const& source, std::string const& line) {
        lines += level == Logger::Level::warn && source == "test:thread" && line == "text=" + text;
    });
    std::vector<std::jthread> threads;
    for (size_t i = 0; i < threadCount; ++i)
        threads.emplace_back([&] {
            auto threadLogger = logger;
            threadLogger.appendLogSource(":thread");
            for (size_t line = 0; line < lineCount; ++line)
                threadLogger.warn("text=%s", text.c_str());
        });
    threads.clear();
    logger.warn("text=%s", text.c_str());
    Logger::setSink({});
    Logger("test:thread").warn("text=%s", text.c_str());
    EXPECT_EQ(lines, threadCount * lineCount);
}

TEST(LoggerTest, ReplacesLineBreaksInText)
{
    std::string logged;
    Logger::setSink([&](auto, auto&, std::string const& text) { logged += text + "|"; });
    Logger("test").info("asked for %s\n", "a\r\nerror cimom: b");
    Logger::setSink({});
    EXPECT_EQ(logged, "asked for a  error cimom: b|");
}

TEST(LoggerTest, WorksUntilProcessHasEnded)
{
    struct LogsAtExit {
        ~LogsAtExit() { Logger("last").error("words"); }
    };
    auto const exitProcess = [] {
        static LogsAtExit const logsAtExit;
        Logger::setSink([](auto, std::string const& source, std::string const& text) {
            std::fprintf(stderr, "%s: %s", source.c_str(), text.c_str());
        });
        std::exit(0);
    };
    EXPECT_EXIT(exitProcess(), testing::ExitedWithCode(0), "last: words");
}

// While OpenPegasus ends a provider, it responds to no requests. It hangs if the provider still waits for a response.
TEST(CmpiBrokerTest, AllowsNoRequestsWhileProviderIsEnded)
{
    constexpr std::chrono::milliseconds shortTime(200);
    CmpiBroker const endedProvider(getCmpiBroker());
    CmpiBroker const otherProvider(getCmpiBroker());
    std::optional<CmpiBroker::Request> runningRequest(std::in_place, endedProvider);
    std::optional<CmpiBroker::End> end;
    auto const ending = std::async(std::launch::async, [&] { end.emplace(endedProvider); });
    EXPECT_EQ(ending.wait_for(shortTime), std::future_status::timeout) << "a request of the provider is still running";
    runningRequest.reset();
    ending.wait();
    auto const newRequest = std::async(std::launch::async, [&] { CmpiBroker::Request const sent(otherProvider); });
    EXPECT_EQ(newRequest.wait_for(shortTime), std::future_status::timeout) << "the provider is still being ended";
    end.reset();
    EXPECT_EQ(newRequest.wait_for(shortTime), std::future_status::timeout) << "the other provider may be ended next";
    CmpiBroker const newProvider(getCmpiBroker());
    CmpiBroker::Request const immediateRequest(newProvider);
    EXPECT_EQ(newRequest.wait_for(shortTime), std::future_status::timeout) << "new providers don't have to wait";
}
