// The C++ face of CMPI over the object manager's own objects, and the logger.
#include "CmpiCpp.h"
#include "Logger.h"
#include "Machine.h"
#include "ObjectManager.h"
#include "broker.h"

#include <gmock/gmock.h>

#include <limits>
#include <thread>

using namespace CmpiCpp;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

CMPIBroker const* cmpiBroker()
{
    static cimom::ObjectManager manager("");
    static CMPIBroker const broker = cimom::makeBroker(manager);
    return &broker;
}

CmpiBroker const broker(cmpiBroker());
cimom::Context const request;
CmpiContext const context(&request);

using Keys = std::vector<std::pair<char const*, CmpiValue>>;

CmpiObjectPath getPath(char const* host, char const* nameSpace, char const* className, Keys const& keys = {})
{
    auto made = makeCmpiObjectPath(broker, nameSpace, className, host);
    for (auto const& [name, value] : keys)
        made.addKey(name, value);
    return made;
}

// What an operation throws, as text; empty when it throws nothing.
template <class Operation>
std::string failureOf(Operation operation)
{
    try {
        operation();
    } catch (CmpiStatus const& status) {
        return status.str();
    }
    return "";
}

template <class T>
void expectRoundTrip(T const& value, CMPIType type, char const* name, char const* text)
{
    SCOPED_TRACE(name);
    auto instance = makeCmpiInstance(broker, getPath("", "", "C"));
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

TEST(CmpiObjectPath, EqualsAnotherOfTheSameInstance)
{
    machine::Machine::current().start(machine::Json::parse(R"({"host": {"name": "esx1"}})"));
    auto const fan = getPath("esx1", "root/vrt", "ZMV_Fan", {{"Tag", "1"}, {"Number", uint16_t{1}}});
    auto const member = [](char const* host, char const* tag) {
        auto const element = getPath(host, "root/vrt", "ZMV_Fan", {{"Tag", tag}});
        return getPath("esx1", "root/vrt", "ZMV_Member", {{"Member", element}});
    };

    struct {
        char const* what;
        CmpiObjectPath left;
        CmpiObjectPath right;
        bool equal;
    } const cases[] = {
        {"a copy", fan, CmpiObjectPath(fan), true},
        {"letter case of names", fan, getPath("ESX1", "Root/VRT", "zmv_fan", {{"TAG", "1"}, {"number", uint16_t{1}}}),
         true},
        {"order of keys", fan, getPath("esx1", "root/vrt", "ZMV_Fan", {{"Number", uint16_t{1}}, {"Tag", "1"}}), true},
        {"letter case of a value", getPath("", "", "C", {{"K", "a"}}), getPath("", "", "C", {{"K", "A"}}), false},
        {"type of a value", getPath("", "", "C", {{"K", "1"}}), getPath("", "", "C", {{"K", uint16_t{1}}}), false},
        {"number", getPath("", "", "C", {{"K", 1}}), getPath("", "", "C", {{"K", 2}}), false},
        {"class", getPath("", "root/vrt", "A"), getPath("", "root/vrt", "B"), false},
        {"namespace", getPath("", "root/vrt", "A"), getPath("", "root/cimv2", "A"), false},
        {"host", getPath("esx1", "root/vrt", "A"), getPath("esx2", "root/vrt", "A"), false},
        {"missing host", getPath("", "root/vrt", "A"), getPath("esx1", "root/vrt", "A"), false},
        {"missing key", getPath("", "", "C", {{"K", "1"}}), getPath("", "", "C", {{"K", "1"}, {"L", "1"}}), false},
        {"name of a key", getPath("", "", "C", {{"K", "1"}}), getPath("", "", "C", {{"L", "1"}}), false},
        {"reference", member("esx1", "1"), member("esx1", "1"), true},
        {"key of a reference", member("esx1", "1"), member("esx1", "2"), false},
        {"missing host of a reference to this host", member("", "1"), member("esx1", "1"), true},
        {"missing host of a reference to another host", member("", "1"), member("esx2", "1"), false},
    };
    for (auto const& [what, left, right, equal] : cases) {
        EXPECT_EQ(left == right, equal) << what;
        EXPECT_EQ(right == left, equal) << what;
    }
}

TEST(CmpiObjectPath, IsEmptyUntilSomethingIsSet)
{
    auto end = makeCmpiObjectPath(broker);
    EXPECT_TRUE(end.empty());
    EXPECT_EQ(end, makeCmpiObjectPath(broker));
    end.setHost("esx1");
    EXPECT_FALSE(end.empty());
}

TEST(CmpiObjectPath, TellsItsPartsAndSuperclasses)
{
    auto const fan = getPath("esx1", "root/vrt", "CIM_Fan", {{"Tag", "a b"}, {"Number", uint16_t{1}}});
    EXPECT_EQ(fan.str(), "//esx1/root/vrt:CIM_Fan.Tag=\"a%20b\",Number=1");
    EXPECT_EQ(fan.getHost(), "ESX1");
    EXPECT_EQ(fan.getNameSpace(), "root/vrt");
    EXPECT_EQ(fan.getKeyCount(), 2u);
    EXPECT_EQ(fan.getKeyAt(1).first, "Number");
    EXPECT_EQ(fan.getKey("TAG").as<std::string>(), "a b");
    EXPECT_TRUE(fan.classPathIsA(broker, "CIM_LogicalDevice"));
    EXPECT_FALSE(fan.classPathIsA(broker, "CIM_PowerSupply"));
}

TEST(CmpiValues, KeepTypeAndValue)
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
    expectRoundTrip(getPath("h", "n", "C", {{"K", "1"}}), CMPI_ref, "reference", "//h/n:C.K=\"1\"");
}

TEST(CmpiValues, DatesAndIntervals)
{
    auto const written = "20100315120000.000000+000";
    EXPECT_EQ(makeCmpiDateTime(broker, time_t{1268654400}).str(), written);
    EXPECT_EQ(makeCmpiDateTime(broker, written).getTimeT(), 1268654400);
    EXPECT_EQ(makeCmpiDateTime(broker, 900'000'000ULL, true).str(), "00000000001500.000000:000");

    auto instance = makeCmpiInstance(broker, getPath("", "", "C"));
    instance.addProperty("SampleInterval", makeCmpiDateTime(broker, 0, true));
    EXPECT_TRUE(instance.getProperty("SampleInterval").as<CmpiDateTime>().isInterval());
    EXPECT_EQ(instance.getProperty("SampleInterval").str(), "00000000000000.000000:000");
}

TEST(CmpiValues, APropertyAddedAgainIsReplacedInItsPlace)
{
    auto instance = makeCmpiInstance(broker, getPath("", "", "C"));
    instance.addProperty("Speed", uint16_t{1});
    instance.addProperty("Tag", "1");
    instance.addProperty("speed", uint32_t{2});
    ASSERT_EQ(instance.getPropertyCount(), 2u);
    EXPECT_EQ(instance.getPropertyAt(0).second.as<uint32_t>(), 2u);
}

TEST(CmpiValues, CopiesAreIndependentOfTheirOrigin)
{
    auto origin = std::make_unique<CmpiInstance>(makeCmpiInstance(broker, getPath("", "", "C", {{"K", "1"}})));
    origin->addProperty("Text", "old");
    auto const text = origin->getProperty("Text");
    auto const copy = *origin;
    origin->addProperty("Text", "new");
    origin.reset();
    std::thread([&] {
        EXPECT_EQ(text.str(), "old");
        EXPECT_EQ(copy.getProperty("Text").str(), "old");
        EXPECT_EQ(copy.getPath(), getPath("", "", "C", {{"K", "1"}}));
    }).join();
}

TEST(CmpiValues, FailuresAreThrownWithTheirCode)
{
    auto end = getPath("", "", "C");
    auto instance = makeCmpiInstance(broker, end);
    instance.addProperty("Number", uint16_t{1});
    instance.addProperty("Null", static_cast<char const*>(nullptr));
    auto const args = makeCmpiArgs(broker);

    EXPECT_EQ(failureOf([&] { end.getKey("K"); }), "12 ERR_NO_SUCH_PROPERTY: K");
    EXPECT_EQ(failureOf([&] { args.getArg("URI"); }), "12 ERR_NO_SUCH_PROPERTY: URI");
    EXPECT_EQ(failureOf([&] { context.getEntry("zmvexecutive"); }), "12 ERR_NO_SUCH_PROPERTY: zmvexecutive");
    EXPECT_EQ(failureOf([&] { instance.getProperty("Included"); }), "6 ERR_NOT_FOUND: Included");
    EXPECT_EQ(failureOf([&] { instance.getProperty("Number").as<uint32_t>(); }), "13 ERR_TYPE_MISMATCH: uint16 value");
    EXPECT_EQ(failureOf([&] { instance.getProperty("Null").as<std::string>(); }), "13 ERR_TYPE_MISMATCH: null value");
    EXPECT_EQ(failureOf([&] { makeCmpiDateTime(broker, "today"); }),
              "4 ERR_INVALID_PARAMETER: \"today\" is not a valid date");
    EXPECT_EQ(CmpiStatus(17).str(), "17 ERR_METHOD_NOT_FOUND");
}

TEST(CmpiMBService, PassesRequestsToTheObjectManager)
{
    Logger logger;
    CmpiMBService const service(cmpiBroker(), logger);
    auto const filters = getPath("", "root/interop", "CIM_IndicationFilter");
    auto filter = makeCmpiInstance(broker, getPath("", "root/interop", "CIM_IndicationFilter", {{"Name", "zmv"}}));
    filter.addProperty("Query", "SELECT * FROM CIM_ProcessIndication");

    auto const created = service.createInstance(context, filters, filter);
    auto const found = service.getInstance(context, created, nullptr);
    EXPECT_EQ(found.getProperty("Query").str(), "SELECT * FROM CIM_ProcessIndication");
    auto all = service.enumInstances(context, filters, nullptr);
    ASSERT_TRUE(all.hasNext());
    EXPECT_EQ(all.getNext().as<CmpiInstance>().getPath(), created);
    EXPECT_FALSE(all.hasNext());
    service.deleteInstance(context, created);
    EXPECT_EQ(failureOf([&] { service.getInstance(context, created, nullptr); }), "6 ERR_NOT_FOUND: " + created.str());
}

namespace {

struct Unrelated {};

class Station : public CmpiInstanceProvider, public CmpiMethodProvider {
public:
    explicit Station(std::vector<std::string>& events) : _events(events) {}
    ~Station() override { _events.push_back("deleted"); }

    CMPIBroker const* getBroker() override { return cmpiBroker(); }
    int unloadOK(CmpiContext const&) override { return unloadAnswer; }
    void cleanup(CmpiContext const&, bool terminating) override
    {
        if (cleanupFails)
            throw std::runtime_error("still at work");
        _events.push_back(terminating ? "terminated" : "cleaned up");
    }

    void getInstance(CmpiContext const&, CmpiObjectPath const& asked, char const**, CmpiInstanceResult& result) override
    {
        auto const kind = asked.getKey("Throws").str();
        if (kind == "status")
            throw CmpiStatus(CMPI_RC_ERR_NOT_FOUND, "no such station");
        if (kind == "exception")
            throw std::runtime_error("out of order");
        if (kind == "anything")
            throw Unrelated();
        result.deliver(makeCmpiInstance(broker, asked));
    }

    void invokeMethod(CmpiContext const&, CmpiObjectPath const& asked, CmpiName const& method, CmpiArgs const& in,
                      CmpiMethodResult& result) override
    {
        result.deliver("Method", method.str());
        result.deliver("Station", asked);
        result.deliver("None", makeCmpiArray(broker, 0, CMPI_string));
        result.deliver("Same", in.getArgAt(0).second);
        result.deliver(4096U);
    }

    int unloadAnswer = 0;
    bool cleanupFails = false;

private:
    std::vector<std::string>& _events;
};

// The text of a status as its receiver sees it.
std::string received(CMPIStatus const& status)
{
    return CmpiStatus(status).str();
}

} // namespace

TEST(CmpiProvider, TurnsExceptionsIntoTheRequestsStatus)
{
    std::vector<std::string> events;
    Station station(events);
    auto* const table = station.getInstanceMI();
    std::vector<cimom::Value> answers;
    cimom::Result const result(answers);
    auto const get = [&](char const* kind) {
        auto const asked = getPath("", "", "Station", {{"Throws", kind}});
        return received(table->ft->getInstance(table, &request, &result, asked.toCMPI(), nullptr));
    };

    EXPECT_EQ(get("status"), "6 ERR_NOT_FOUND: no such station");
    EXPECT_EQ(get("exception"), "100 ERROR_SYSTEM: out of order");
    EXPECT_EQ(get("anything"), "100 ERROR_SYSTEM: Unknown exception");
    EXPECT_THAT(answers, IsEmpty());
    EXPECT_EQ(get("nothing"), "0 OK");
    EXPECT_EQ(answers.size(), 1u);
    EXPECT_EQ(received(table->ft->deleteInstance(table, &request, &result, getPath("", "", "Station").toCMPI())),
              "7 ERR_NOT_SUPPORTED");
}

TEST(CmpiProvider, DeliversTheAnswersOfAMethod)
{
    std::vector<std::string> events;
    Station station(events);
    auto* const table = station.getMethodMI();
    std::vector<cimom::Value> answers;
    cimom::Result const result(answers);
    auto const asked = getPath("h", "n", "Station");
    auto in = makeCmpiArgs(broker);
    in.addArg("Number", uint16_t{5});
    auto const out = makeCmpiArgs(broker);

    ASSERT_EQ(
        received(table->ft->invokeMethod(table, &request, &result, asked.toCMPI(), "Call", in.toCMPI(), out.toCMPI())),
        "0 OK");
    std::vector<std::string> arguments;
    for (unsigned int i = 0; i < out.getArgCount(); ++i) {
        auto const [name, value] = out.getArgAt(i);
        arguments.push_back(name + "=" + CmpiData::typeToString(value.getType()) + " " + value.str());
    }
    EXPECT_THAT(arguments, ElementsAre("Method=string Call", "Station=reference //h/n:Station", "None=string {}",
                                       "Same=uint16 5"));
    ASSERT_EQ(answers.size(), 1u);
    EXPECT_EQ(CmpiData(answers[0].data()).as<uint32_t>(), 4096u);
}

TEST(CmpiProvider, IsDeletedWithItsLastFunctionTable)
{
    std::vector<std::string> events;
    auto* const station = new Station(events);
    auto* const instances = station->getInstanceMI();
    auto* const methods = station->getMethodMI();
    station->incRefcount();
    station->incRefcount();

    station->unloadAnswer = 2;
    EXPECT_EQ(received(instances->ft->cleanup(instances, &request, false)), "51 NEVER_UNLOAD");
    station->unloadAnswer = 1;
    EXPECT_EQ(received(instances->ft->cleanup(instances, &request, false)), "50 DO_NOT_UNLOAD");
    station->unloadAnswer = 0;
    EXPECT_EQ(received(instances->ft->cleanup(instances, &request, false)), "0 OK");
    EXPECT_THAT(events, IsEmpty());
    station->unloadAnswer = 2;
    EXPECT_EQ(received(methods->ft->cleanup(methods, &request, true)), "0 OK");
    EXPECT_THAT(events, ElementsAre("terminated", "deleted"));
}

TEST(CmpiProvider, OutlivesAFailedCleanup)
{
    std::vector<std::string> events;
    auto const station = std::make_unique<Station>(events);
    auto* const table = station->getInstanceMI();
    station->incRefcount();
    station->cleanupFails = true;
    EXPECT_EQ(received(table->ft->cleanup(table, &request, true)), "100 ERROR_SYSTEM: still at work");
    EXPECT_THAT(events, IsEmpty());
}

TEST(Logger, WritesWholeLinesFromManyThreads)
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
            auto own = logger;
            own.appendLogSource(":thread");
            for (size_t line = 0; line < lineCount; ++line)
                own.warn("text=%s", text.c_str());
        });
    threads.clear();
    logger.warn("text=%s", text.c_str());
    Logger::setSink({});
    Logger("test:thread").warn("text=%s", text.c_str());
    EXPECT_EQ(lines, threadCount * lineCount);
}

TEST(Logger, LetsNoTextPassForAnotherLine)
{
    std::string logged;
    Logger::setSink([&](auto, auto&, std::string const& text) { logged += text + "|"; });
    Logger("test").info("asked for %s\n", "a\r\nerror cimom: b");
    Logger::setSink({});
    EXPECT_EQ(logged, "asked for a  error cimom: b|");
}

TEST(Logger, ServesUntilTheVeryEndOfTheProcess)
{
    struct Last {
        ~Last() { Logger("last").error("words"); }
    };
    auto const leave = [] {
        static Last const last;
        Logger::setSink([](auto, std::string const& source, std::string const& text) {
            std::fprintf(stderr, "%s: %s", source.c_str(), text.c_str());
        });
        std::exit(0);
    };
    EXPECT_EXIT(leave(), testing::ExitedWithCode(0), "last: words");
}
