// Tests classes and functions of the framework directly, because requests to a provider can't reach all cases.
// framework_test.cpp tests the framework as a whole.
#include "BackgroundTask.h"
#include "Clock.h"
#include "CmpiMBService.h"
#include "DataStore.h"
#include "HardwareMutex.h"
#include "JQAlertIndication.h"
#include "LogCapture.h"
#include "LoggedProvider.h"
#include "LoggedResults.h"
#include "Machine.h"
#include "NoThreads.h"
#include "ObjectManager.h"
#include "ZMVUtil.h"
#include "attachedThread.h"
#include "broker.h"
#include "findReplacedFunction.h"
#include "orbmc.h"
#include "text.h"

#include <gmock/gmock.h>

#include <csignal>
#include <filesystem>
#include <fstream>
#include <functional>
#include <future>
#include <map>
#include <optional>
#include <set>
#include <thread>

#include <sys/fsuid.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

using namespace CmpiCpp;
using namespace ZMV;
using machine::Json;
using machine::Machine;
using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

namespace {

Logger logger("test");

// If this future is valid, the BMC hangs until the future is ready.
std::shared_future<void> bmcHangEnd;
// The thread that waits for the hanging BMC sets this promise when the thread ends.
std::promise<void> waitingThreadHasEnded;

// Starts a simulated server whose object manager has no plug-ins.
class FrameworkLibraryTest : public testing::Test {
protected:
    FrameworkLibraryTest()
        : manager((Machine::current().start(Json::parse(R"({"host": {"name": "rack1"}})")), "")), broker(manager)
    {
        ZMVUtil::setBroker(CmpiBroker(&broker));
    }

    cimom::ObjectManager manager;
    cimom::Broker const broker;
    cimom::Context const request;
    CmpiContext const context{&request};
    LogCapture log{"test"};
};

// Runs an operation that may throw a CmpiStatus. Returns the text of this status, or an empty string if nothing is
// thrown.
template <class Operation>
std::string getThrownStatus(Operation const& operation)
{
    try {
        operation();
    } catch (CmpiStatus const& status) {
        return status.str();
    }
    return "";
}

// The layer to which a LoggedProvider passes its requests. Ignores all requests, or makes them fail if rejectsRequests
// is true.
class TestLayer final : public ProviderLayer {
public:
    static inline bool rejectsRequests = false;
    static inline int unloadResult = 0;

    static std::unique_ptr<CmpiProvider> make(Logger const&) { return std::make_unique<TestLayer>(); }
    int unloadOK(CmpiContext const& context) override
    {
        ProviderLayer::unloadOK(context);
        return unloadResult;
    }

private:
    CmpiProvider* getInnerProvider() override { return nullptr; }
    void runRequest(char const*, std::function<void()> const&) override
    {
        if (rejectsRequests)
            throw CmpiStatus(CMPI_RC_ERR_FAILED, "no");
    }
};

struct IgnoredInstances final : CmpiInstanceResult {
    void deliver(CmpiInstance const&) override {}
};
struct IgnoredPaths final : CmpiObjectPathResult {
    void deliver(CmpiObjectPath const&) override {}
};
struct IgnoredValues final : CmpiMethodResult {
#define IGNORE(Type)                                                                                                   \
    void deliver(Type) override {}                                                                                     \
    void deliver(CmpiName const&, Type) override {}
    CMPICPP_FOR_EACH_METHOD_VALUE(IGNORE)
#undef IGNORE
};

// Starts a simulated server that has a data store with the name "Test" and this content.
void startServerWithStore(std::string const& content)
{
    Machine::current().start(Json{{"host", {{"files", {{"/etc/cim/Test.txt", content}}}}}});
}

std::string getStorePath()
{
    return Machine::current().getRootFolder() / "etc/cim/Test.txt";
}

// Calls a function while files can't become larger than a few bytes, as if the disk were full.
int callWithFullDisk(std::function<int()> const& function)
{
    constexpr rlim_t bytes = 7;
    auto* const previousHandler = std::signal(SIGXFSZ, SIG_IGN);
    rlimit limit = {};
    getrlimit(RLIMIT_FSIZE, &limit);
    rlimit const fullDisk = {bytes, limit.rlim_max};
    setrlimit(RLIMIT_FSIZE, &fullDisk);
    int const result = function();
    setrlimit(RLIMIT_FSIZE, &limit);
    std::signal(SIGXFSZ, previousHandler);
    return result;
}

std::string readStoreFile()
{
    std::ifstream file(getStorePath());
    return {std::istreambuf_iterator(file), {}};
}

// The content that the data store would have after a power cut. This is its content at the time when its folder was
// last written to the disk.
std::string storeAfterPowerCut;

} // namespace

// Replaces the function of the BMC library. Waits while the BMC hangs, and then calls the original function.
int BMC_EV_get(BMC_t* bmc, char const* name, void* buffer, unsigned short* size)
{
    static auto* const original = findReplacedFunction(BMC_EV_get);
    if (bmcHangEnd.valid()) {
        static thread_local struct End {
            ~End() { waitingThreadHasEnded.set_value(); }
        } const end;
        bmcHangEnd.wait();
    }
    return original(bmc, name, buffer, size);
}

// Replaces the function of the C library. If a folder is written to the disk, updates storeAfterPowerCut.
extern "C" int fsync(int file)
{
    if (std::filesystem::is_directory("/proc/self/fd/" + std::to_string(file)))
        storeAfterPowerCut = readStoreFile();
    return fdatasync(file);
}

// In SFCB, the path of an instance can't be read if no MOF file declares its class.
TEST_F(FrameworkLibraryTest, LeavesOutInstancesAndAlertsOfMissingClasses)
{
    auto const path = makeCmpiObjectPath(ZMVUtil::broker(), rootNameSpace, "ZMV_Missing");
    auto const instance = makeCmpiInstance(ZMVUtil::broker(), path);
    static auto functions = *instance.toCMPI()->ft;
    functions.getObjectPath = [](auto*, CMPIStatus* status) -> CMPIObjectPath* {
        *status = {CMPI_RC_ERR_INVALID_CLASS, nullptr};
        return nullptr;
    };
    instance.toCMPI()->ft = &functions;
    IgnoredInstances ignored;
    LoggedInstanceResult result(logger, ignored);
    result.deliver(instance);
    EXPECT_EQ(result.size(), 0);
    EXPECT_EQ(log.takeLines(), " error: can't deliver an instance of ZMV_Missing: 5 ERR_INVALID_CLASS\n");
    CmpiMBService const service(ZMVUtil::broker(), logger);
    EXPECT_EQ(getThrownStatus([&] { service.deliverIndication(context, rootNameSpace, instance); }),
              "5 ERR_INVALID_CLASS");
}

// An object manager may refuse to create a path if its class doesn't exist.
TEST_F(FrameworkLibraryTest, ReturnsNoAddressesIfTheirClassIsMissing)
{
    auto functions = *broker.eft;
    functions.newObjectPath = [](auto*, auto*, auto*, CMPIStatus* status) -> CMPIObjectPath* {
        *status = {CMPI_RC_ERR_INVALID_CLASS, nullptr};
        return nullptr;
    };
    CMPIBroker strictBroker = broker;
    strictBroker.eft = &functions;
    ZMVUtil::setBroker(CmpiBroker(&strictBroker));
    EXPECT_EQ(queryNetworkAddresses(context, logger), std::nullopt);
}

TEST_F(FrameworkLibraryTest, LogsEachOperationOfProvider)
{
    IgnoredInstances instances;
    IgnoredPaths paths;
    IgnoredValues values;
    auto const path = makeCmpiObjectPath(ZMVUtil::broker(), "root/vrt", "C");
    auto const instance = makeCmpiInstance(ZMVUtil::broker(), path);
    auto const in = makeCmpiArgs(ZMVUtil::broker());
    struct {
        char const* operation; // the name of the operation in the log message about a failure
        std::function<void(LoggedProvider&)> call;
        char const* firstLine;
        char const* lastLine;
    } const cases[] = {
        {"enumInstanceNames", [&](auto& provider) { provider.enumInstanceNames(context, path, paths); },
         "enumInstanceNames(root/vrt:C)", "returned 0 objects from enumInstanceNames()"},
        {"enumInstance", [&](auto& provider) { provider.enumInstances(context, path, nullptr, instances); },
         "enumInstances(root/vrt:C)", "returned 0 objects from enumInstances()"},
        {"getInstance", [&](auto& provider) { provider.getInstance(context, path, nullptr, instances); },
         "getInstance(root/vrt:C)", "returned 0 objects from getInstance()"},
        {"createInstance", [&](auto& provider) { provider.createInstance(context, path, instance, paths); },
         "createInstance(root/vrt:C)", "returned 0 objects from createInstance()"},
        {"modifyInstance", [&](auto& provider) { provider.modifyInstance(context, path, instance, nullptr); },
         "modifyInstance(root/vrt:C)", "returned from modifyInstance()"},
        {"deleteInstance", [&](auto& provider) { provider.deleteInstance(context, path); },
         "deleteInstance(root/vrt:C)", "returned from deleteInstance()"},
        {"execQuery", [&](auto& provider) { provider.execQuery(context, path, "SELECT", "WQL", paths); },
         "execQuery(root/vrt:C)", "returned 0 objects from execQuery()"},
        {"unloadOK", [&](auto& provider) { EXPECT_EQ(provider.unloadOK(context), 0); }, "unloadOK()",
         "returned from unloadOK, okToUnload"},
        {"cleanup", [&](auto& provider) { provider.cleanup(context, true); }, "cleanup(terminating=1)",
         "returned from cleanup()"},
        {"invokeMethod", [&](auto& provider) { provider.invokeMethod(context, path, "M", in, values); },
         R"(invokeMethod(path=root/vrt:C, methodName="M"))", "returned from invokeMethod()"},
        {"associators",
         [&](auto& provider) { provider.associators(context, path, "A", "B", "D", "E", nullptr, instances); },
         "associators(path=root/vrt:C, assocClass=A, resultClass=B, role=D, resultRole=E)",
         "returned 0 objects from associators()"},
        {"associatorNames", [&](auto& provider) { provider.associatorNames(context, path, "A", "B", "D", "E", paths); },
         "associatorNames(path=root/vrt:C, assocClass=A, resultClass=B, role=D, resultRole=E)",
         "returned 0 objects from associatorNames()"},
        {"references", [&](auto& provider) { provider.references(context, path, "B", "D", nullptr, instances); },
         "references(path=root/vrt:C, resultClass=B, role=D)", "returned 0 objects from references()"},
        {"referenceNames", [&](auto& provider) { provider.referenceNames(context, path, "B", "D", paths); },
         "referenceNames(path=root/vrt:C, resultClass=B, role=D)", "returned 0 objects from referenceNames()"},
        {"authorizeFilter", [&](auto& provider) { provider.authorizeFilter(context, nullptr, "C", path, "me"); },
         R"(authorizeFilter(classname="C", path=root/vrt:C, user=me))", "returned from authorizeFilter()"},
        {"mustPoll", [&](auto& provider) { provider.mustPoll(context, nullptr, "C", path); },
         R"(mustPoll(classname="C", path=root/vrt:C))", "returned from mustPoll()"},
        {"activateFilter", [&](auto& provider) { provider.activateFilter(context, nullptr, "C", path, true); },
         R"(activateFilter(classname="C", path=root/vrt:C, last=1))", "returned from activateFilter()"},
        {"deactivateFilter", [&](auto& provider) { provider.deactivateFilter(context, nullptr, "C", path, false); },
         R"(deactivateFilter(classname="C", path=root/vrt:C, last=0))", "returned from deactivateFilter()"},
        {"enableIndications", [&](auto& provider) { provider.enableIndications(context); }, "enableIndications()",
         "returned from enableIndications()"},
        {"disableIndications", [&](auto& provider) { provider.disableIndications(context); }, "disableIndications()",
         "returned from disableIndications()"},
    };
    std::optional<LoggedProvider> layer(std::in_place, ZMVUtil::broker(), logger, TestLayer::make);
    auto& provider = *layer;
    EXPECT_EQ(log.takeLines(), " provider cxtor()\n returned from provider cxtor()\n");
    for (auto const& [operation, call, firstLine, lastLine] : cases) {
        TestLayer::rejectsRequests = false;
        call(provider);
        EXPECT_EQ(log.takeLines(), " " + std::string(firstLine) + "\n " + lastLine + "\n");
        TestLayer::rejectsRequests = true;
        EXPECT_EQ(getThrownStatus([&, &request = call] { request(provider); }), "1 ERR_FAILED: no");
        EXPECT_EQ(log.takeLines(),
                  " " + std::string(firstLine) + "\n error: " + operation + "() exception: 1 ERR_FAILED: no\n");
    }
    TestLayer::rejectsRequests = false;
    for (auto const& [result, word] : std::map<int, char const*>{{1, "doNotUnloadNow"}, {2, "neverUnload"}, {3, ""}}) {
        TestLayer::unloadResult = result;
        EXPECT_EQ(provider.unloadOK(context), result);
        EXPECT_EQ(log.takeLines(), " unloadOK()\n returned from unloadOK, " + std::string(word) + "\n");
    }
    layer.reset();
    EXPECT_EQ(log.takeLines(), " provider dxtor()\n returned from provider dxtor()\n");

    ProviderFactory const throwStatus = [](Logger const&) -> std::unique_ptr<CmpiProvider> {
        throw CmpiStatus(CMPI_RC_ERR_FAILED, "no");
    };
    EXPECT_EQ(getThrownStatus([&] { LoggedProvider(ZMVUtil::broker(), logger, throwStatus); }), "1 ERR_FAILED: no");
    EXPECT_EQ(log.takeLines(), " provider cxtor()\n error: provider cxtor exception: 1 ERR_FAILED: no\n");
}

// Some object managers keep all objects that a thread has received until the thread is detached or has ended. So a
// thread that stays attached, or works again and again, would need more and more memory.
TEST_F(FrameworkLibraryTest, DetachesRepeatingThreadWhileItSleeps)
{
    static std::atomic<int> attachedThreads = 0;
    static auto* const originalDetachThread = broker.bft->detachThread;
    auto functions = *broker.bft;
    functions.attachThread = [](auto...) {
        ++attachedThreads;
        return CMPIStatus();
    };
    functions.detachThread = [](auto... arguments) {
        --attachedThreads;
        return originalDetachThread(arguments...);
    };
    cimom::Broker countingBroker(manager);
    countingBroker.bft = &functions;

    ZMVUtil::setBroker(CmpiBroker(&countingBroker));
    int calls = 0;
    auto const thread = startRepeatingThread(context, std::chrono::seconds(5), [&](CmpiContext const& threadContext) {
        thread_local int callsOnThisThread = 0;
        EXPECT_EQ(++callsOnThisThread, 1);
        EXPECT_EQ(attachedThreads, 1);
        EXPECT_TRUE(threadContext.getEntry(ownRequestEntry).as<bool>());
        ++calls;
    });
    for (int expectedCalls : {1, 2, 3}) {
        machine::Clock::current().advance(std::chrono::seconds(5));
        EXPECT_EQ(calls, expectedCalls);
        EXPECT_EQ(attachedThreads, 0);
    }
}

TEST_F(FrameworkLibraryTest, LogsResultsOfMethod)
{
    auto array = makeCmpiArray(ZMVUtil::broker(), 1, CMPI_string);
    array.setElementAt(0, "a");
    IgnoredValues values;
    LoggedMethodResult result(logger, values);
    result.deliver(static_cast<unsigned char>(255));
    result.deliver(static_cast<signed char>(-1));
    result.deliver(static_cast<unsigned short>(2));
    result.deliver(static_cast<short>(-2));
    result.deliver(3u);
    result.deliver(-3);
    result.deliver(4ull);
    result.deliver(-4ll);
    result.deliver(0.5f);
    result.deliver(0.25);
    result.deliver(true);
    result.deliver("text %s");
    result.deliver(static_cast<char const*>(nullptr));
    result.deliver(std::string("text"));
    result.deliver(makeCmpiObjectPath(ZMVUtil::broker(), "root/vrt", "C"));
    result.deliver(CmpiData(array));
    result.deliver("Out", 3u);
    result.deliver("Out", 0.25);
    result.deliver("Out", false);
    result.deliver("Out", array.getElementAt(0));
    EXPECT_EQ(result.size(), 20);
    EXPECT_EQ(log.takeLines(), " deliver([uint8]255)\n deliver([sint8]-1)\n deliver([uint16]2)\n deliver([sint16]-2)\n"
                               " deliver([uint32]3)\n deliver([sint32]-3)\n deliver([uint64]4)\n deliver([sint64]-4)\n"
                               " deliver([real32]0.500000)\n deliver([real64]0.250000)\n deliver([bool]1)\n"
                               " deliver([char*]text %s)\n deliver([char*](null))\n deliver([string]text)\n"
                               " deliver([obj]root/vrt:C)\n deliver([string array]{a})\n"
                               " deliver(Out=[uint32]3)\n deliver(Out=[real64]0.250000\n deliver(Out=[bool]0\n"
                               " deliver(Out=[string]a)\n");
}

// Returns the properties of an alert as a string. Replaces all times by "now", because they differ in each run of the
// test.
std::string formatAlert(JQAlertIndication& alert)
{
    auto instance = alert.getInstance();
    for (auto const* time : {"IndicationTime", "EventTime"}) {
        EXPECT_EQ(instance.getProperty(time).getType(), CMPI_dateTime);
        instance.addProperty(time, "now");
    }
    return cimom::toMof(cimom::Instance::fromCMPI(instance.toCMPI()));
}

TEST_F(FrameworkLibraryTest, DescribesServerInAlert)
{
    auto const description = Json::parse(R"({
        "smbios": {"bios": {"releaseDate": "03/15/2010"},
                   "system": {"productName": "PN1", "serialNumber": "SN1", "uuid": "30373237-3132-4D32-3235-303330304D30"},
                   "oemStrings": {"strings": ["Product ID: PID1"]}},
        "bmc": {"variables": {"XRHRN11": "10 03 01 00"}},
        "blade": {"rackName": "R1", "bay": "5"},
        "cim": {"instances": [
            {"class": "JQ_IPProtocolEndpoint", "namespace": "root/vrt", "keys": {"Name": "4"},
             "properties": {"ProtocolIFType": {"uint16": 4096}, "IPv4Address": "10.0.0.5"}},
            {"class": "JQ_IPProtocolEndpoint", "namespace": "root/vrt", "keys": {"Name": "other"},
             "properties": {"ProtocolIFType": {"uint16": 1}}},
            {"class": "JQ_IPProtocolEndpoint", "namespace": "root/vrt", "keys": {"Name": "6"},
             "properties": {"ProtocolIFType": {"uint16": 4097}, "IPv6Address": "fe80::5"}}]}
    })");
    for (auto const& [section, content] : description.items())
        Machine::current().setField("/" + section, content);
    Machine::current().setField("/host/system", Json::parse(R"({"release": "5.0.0"})"));

    JQAlertIndication alert(logger, "ZMV_FanIndication", "root/vrt", 5);
    alert.setEventSubCategory(12);
    alert.setHWLogicalLocation("logical");
    alert.setHWPhysicalLocation("physical");
    alert.setHWFirmwareVersion("2.10");
    alert.setHWManufacturer("Maker");
    alert.setHWSerialNumber("S1");
    alert.setDeviceModel("Model");
    alert.setDeviceControllerLogicalLocation("Slot 1");
    alert.setDeviceOperationalStatus({6}, {2});
    alert.setTemperatureVariables(75, 80.5);
    alert.setNetworkIPAddress(context);
    EXPECT_EQ(formatAlert(alert), R"(instance of ZMV_FanIndication {
    IndicationIdentifier = "ZMV:ZMV_FanIndication:1";
    PerceivedSeverity = 5;
    IndicationTime = "now";
    Description = "unknown";
    EventID = "0";
    EventTime = "now";
    AlertType = 1;
    ProviderName = "unknown";
    RecommendedActions = {"none"};
    SystemName = "rack1";
    SystemCreationClassName = "unknown";
    AlertingManagedElement = "";
    AlertingElementFormat = 0;
    Summary = "unknown";
    EventCategory = 0;
    ProbableCause = 0;
    ProbableCauseDescription = "unknown";
    ProviderVersion = "03.02.00";
    EventSubCategory = 12;
    NetworkAddresses = {"10.0.0.5", "fe80::5"};
    VariableNames = {"UpperThresholdCritical", "UpperThresholdFatal"};
    VariableTypes = {9, 9};
    VariableValues = {"75", "80.5"};
    HWLogicalLocation = {"logical"};
    HWPhysicalLocation = "physical";
    HWFirmwareVersion = {"2.10", ""};
    HWManufacturer = "Maker";
    HWSerialNumber = {"S1", ""};
    DeviceModel = "Model";
    DeviceOperationalStatus = {6};
    DeviceOperationalStatusPrevious = {2};
    DeviceControllerLogicalLocation = {"Slot 1"};
    OSType = 39;
    OSVersion = "5.0.0";
    SystemFirmwareVersion = {"2010.03.15"};
    SystemSerialNumber = "SN1";
    SystemProductID = "PID1";
    SystemModel = "PN1";
    SystemGUID = "30373237-3132-4D32-3235-303330304D30";
    SolutionProductModel = "Tarvic Orbit v3.1.0";
    RackName = "R1";
    BladeBay = "5";
    ImpactedDomain = 3;
};
)");
}

TEST_F(FrameworkLibraryTest, MakesAlertEvenIfServerCannotBeRead)
{
    Machine::current().setField("/failures",
                                Json::parse(R"({"enumerateInstances": {"*": 1}, "BladeMRAFactory": {"*": 1}})"));
    JQAlertIndication alert(logger, "ZMV_FanIndication", "root/vrt", 65537);
    alert.setNetworkIPAddress(context);
    EXPECT_THAT(formatAlert(alert), AllOf(HasSubstr("PerceivedSeverity = 1;\n"), Not(HasSubstr("NetworkAddresses")),
                                          HasSubstr("    SystemGUID = \"\";\n    ImpactedDomain = 4;\n};\n")));
    EXPECT_THAT(log.takeLines(),
                AllOf(HasSubstr(" error: setNetworkIPAddress: caught CmpiStatus exception: 1 ERR_FAILED"),
                      HasSubstr(" error: failed to _BladeMRA::getFirstData()\n")));
    Machine::current().setField("/failures", Json::object());
    JQAlertIndication nextAlert(logger, "ZMV_CPUIndication", "root/vrt", 2);
    EXPECT_EQ(nextAlert.getId(), alert.getId() + 1);
    EXPECT_THAT(formatAlert(nextAlert), HasSubstr("    ImpactedDomain = 4;\n"))
        << "the server can be read again, but isn't a blade server";
}

// Makes an alert while the BMC hangs. The alert must contain the serial number, which SMBIOS reports.
static void makeAlertDuringHang()
{
    std::promise<void> hangEndPromise;
    bmcHangEnd = hangEndPromise.get_future();
    JQAlertIndication alert(logger, "ZMV_FanIndication", "root/vrt", 5);
    EXPECT_THAT(formatAlert(alert), HasSubstr("SystemSerialNumber = \"SN1\""));
    hangEndPromise.set_value();
    waitingThreadHasEnded.get_future().wait();
    bmcHangEnd = {};
}

TEST_F(FrameworkLibraryTest, MakesAlertWhileBmcHangs)
{
    Machine::current().setField("/smbios", Json::parse(R"({"system": {"serialNumber": "SN1"}})"));
    Machine::current().setField("/bmc", Json::object());
    JQAlertIndication(logger, "ZMV_FanIndication", "root/vrt", 5).getInstance();
    makeAlertDuringHang();
    Machine::current().setField("/smbios/system/serialNumber", "SN2");
    JQAlertIndication nextAlert(logger, "ZMV_FanIndication", "root/vrt", 5);
    EXPECT_THAT(formatAlert(nextAlert), HasSubstr("SystemSerialNumber = \"SN2\"")) << "the BMC responds again";
}

TEST_F(FrameworkLibraryTest, MakesFirstAlertWhileBmcHangs)
{
    Machine::current().setField("/smbios", Json::parse(R"({"system": {"serialNumber": "SN1"}})"));
    Machine::current().setField("/bmc", Json::parse(R"({"variables": {"XRHRN11": "10 02 0A 01"}})"));
    makeAlertDuringHang();
    JQAlertIndication nextAlert(logger, "ZMV_FanIndication", "root/vrt", 5);
    EXPECT_THAT(formatAlert(nextAlert), HasSubstr("SolutionProductModel = \"Tarvic Orbit v2.10.1\""))
        << "the BMC responds again";
}

TEST(OperationalStatusTest, IsConvertedAndCombined)
{
    // Contains an entry for each status, in the order of the numbers of the statuses.
    struct {
        char const* text;
        int healthState;
        int serverStatus; // the status of a server whose only monitored area, such as the memory, has this status
    } const rules[] = {
        {"Unknown", 0, 0},
        {"Other", 0, 1},
        {"OK", 5, 2},
        {"Degraded", 10, 3},
        {"Stressed", 10, 3},
        {"Predicted failure", 20, 6},
        {"Error", 20, 6},
        {"Non-recoverable error", 30, 7},
        {"Starting", 5, 1},
        {"Stopping", 5, 1},
        {"Stopped", 10, 10},
        {"In service", 10, 10},
        {"No contact", 0, 0},
        {"Lost communication", 30, 7},
        {"Aborted", 20, 6},
        {"Dormant", 5, 1},
        {"Supporting entity in error", 20, 6},
        {"Complete", 5, 2},
        {"Power mode", 5, 1},
    };
    for (int number = 0; auto const& [text, healthState, serverStatus] : rules) {
        auto const status = opstatusFromUint16(static_cast<unsigned short>(number++));
        EXPECT_EQ(opstatusToString(status), text);
        EXPECT_EQ(ZMVUtil::opstatusToHealthState(status), healthState) << text;
        EXPECT_EQ(static_cast<int>(updateWorst(operationalStatus(4), status)), serverStatus) << text;
        bool const isAsGoodAsOk = serverStatus == 1 || serverStatus == 2;
        EXPECT_EQ(getWorseStatus(operationalStatus::ok, status), isAsGoodAsOk ? operationalStatus::ok : status) << text;
    }
    for (int number : {0, 19, 65535})
        EXPECT_EQ(opstatusFromUint16(static_cast<unsigned short>(number)), operationalStatus::unknown);
    EXPECT_EQ(opstatusToString(operationalStatus(19)), "Unknown operationalStatus value 19");

    // Each function returns the worse of two statuses. The lists contain the statuses from the best to the worst.
    std::pair<operationalStatus (*)(operationalStatus, operationalStatus), std::vector<int>> const orders[] = {
        {getWorseStatus, {2, 0, 10, 3, 5, 6, 7}}, {updateWorst, {1, 0, 2, 10, 3, 6, 7}}};
    for (auto const& [combine, numbers] : orders) {
        for (auto worse = numbers.begin(); worse != numbers.end(); ++worse) {
            for (auto better = numbers.begin(); better != worse; ++better) {
                EXPECT_EQ(combine(operationalStatus(*better), operationalStatus(*worse)), operationalStatus(*worse));
                EXPECT_EQ(combine(operationalStatus(*worse), operationalStatus(*better)), operationalStatus(*worse));
            }
        }
    }
    EXPECT_EQ(updateWorst(operationalStatus::other, operationalStatus(25)), operationalStatus::ok);

    int const severities[] = {4, 5, 2, 3, 0, 6, 0, 6, 0};
    for (int level = 0; auto const severity : severities)
        EXPECT_EQ(ZMVUtil::jqLogToCIMSeverity(jqlogAlertLevel(level++)), severity);
}

TEST(VersionTest, IsSplitIntoParts)
{
    using PartGetter = bool (*)(std::string const&, unsigned short&);
    static constexpr PartGetter partGetters[] = {ZMVUtil::stringVersionToMajor, ZMVUtil::stringVersionToMinor,
                                                 ZMVUtil::stringVersionToRevision, ZMVUtil::stringVersionToBuild};
    constexpr int missing = -1;
    struct {
        char const* version;
        int expected[4];
        bool isValid;
    } const cases[] = {
        {"1.2.3.4", {1, 2, 3, 4}, true},
        {"T.1.5", {1, 5, missing, missing}, true},
        {"2.06b", {2, 6, missing, missing}, true},
        {"v2.5", {0, 5, missing, missing}, true},
        {"..1..2.", {1, 2, missing, missing}, true},
        {"1.2-3", {1, 2, missing, missing}, false},
        {"65537.99999999999999999999", {1, 65535, missing, missing}, true},
        {"", {missing, missing, missing, missing}, true},
    };
    for (auto const& [version, expected, isValid] : cases) {
        EXPECT_EQ(ZMVUtil::validateVersion(version), isValid) << version;
        for (int i = 0; i < 4; ++i) {
            unsigned short value = 0;
            EXPECT_EQ(partGetters[i](version, value), expected[i] != missing) << version << " " << i;
            EXPECT_EQ(value, expected[i] == missing ? 65535 : expected[i]) << version << " " << i;
        }
    }
    unsigned short value = 0;
    EXPECT_FALSE(ZMVUtil::stringVersionGetPart("1.2", value, -1));
}

TEST(UrlTest, IsLoggedWithoutCredentials)
{
    std::pair<char const*, char const*> const cases[] = {
        {"http://host:80/p.tgz?to=you@home", "http://host:80/p.tgz?to=you@home"},
        {"from http://me:word@host/p, http://[fe80::1]:80/p", "from http://***@host/p, http://[fe80::1]:80/p"},
        {"http:///me:word@host", "http:///***@host"},
        {"no address, you@home", "no address, you@home"},
        // In these addresses, a character of the password seems to end the host name. It is unclear where the password
        // ends, so everything after "http://" is hidden.
        {"http://me:a#word@host/p", "http://***"},
        {"http://me:a word@host/p", "http://***"},
        {"http://me:a/word@host/p", "http://***"},
        {"http://me:1#word@host/p", "http://***"},
        {"http://me:1 word@host/p", "http://***"},
        {"http://me:1/a word@host/p", "http://***"},
        {"http://me:a@b word@host/p", "http://***"},
        {"http://me:1/a\tword@host/p", "http://***"},
        {"http://me:99999/word@host/p", "http://***"},
        {"http://me:@/word@host/p", "http://***"},
        {"http:/me:word@host/p", "http:/***@host/p"},
    };
    for (auto const& [text, expected] : cases)
        EXPECT_EQ(maskCredentials(text), expected);
}

// If the duration grew with the square of the text's length, a client could keep a processor busy for hours with a
// single text, and this test would exceed its time limit.
TEST(UrlTest, IsMaskedQuicklyInLongTexts)
{
    std::string text;
    while (text.size() < 10'000'000)
        text += "http://host/";
    EXPECT_EQ(maskCredentials(text), text);
}

TEST_F(FrameworkLibraryTest, ReadsArgumentsAndInstanceIds)
{
    auto args = makeCmpiArgs(ZMVUtil::broker());
    args.addArg("Status", uint16_t{3});
    EXPECT_EQ(ZMVUtil::getArg(args, "status", CMPI_uint16).as<uint16_t>(), 3);
    EXPECT_EQ(getThrownStatus([&] { ZMVUtil::getArg(args, "Name", CMPI_string); }),
              "4 ERR_INVALID_PARAMETER: Argument 'Name' not present");
    EXPECT_EQ(getThrownStatus([&] { ZMVUtil::getArg(args, "Status", CMPI_string); }),
              "4 ERR_INVALID_PARAMETER: Argument 'Status' has bad type uint16, expecting string");

    using Keys = std::vector<std::pair<char const*, CmpiValue>>;
    std::pair<Keys, char const*> const paths[] = {
        {{{"InstanceID", "id"}}, "id"},
        {{{"InstanceID", "id"}, {"Name", "name"}}, "-"},
        {{{"InstanceID", uint16_t{5}}}, "-"},
        {{{"Name", "name"}}, "-"},
    };
    for (auto const& [keys, expected] : paths) {
        auto path = makeCmpiObjectPath(ZMVUtil::broker(), "root/vrt", "C");
        for (auto const& [name, value] : keys)
            path.addKey(name, value);
        std::string id = "-";
        EXPECT_EQ(ZMVUtil::getInstanceID(path, id), expected != std::string("-"));
        EXPECT_EQ(id, expected);
    }

    EXPECT_EQ(ZMVUtil::getPCIDevicePath(5, 0x0b, 17, 3).str(),
              R"(//rack1/root/vrt:ZMV_PCIDevice.CreationClassName="ZMV_PCIDevice",)"
              R"(SystemCreationClassName="ZMV_ComputerSystem",SystemName="rack1",)"
              R"(DeviceID="VRT:ZMV_PCIDevice:0000:0b:17.3")");
    EXPECT_EQ(CmpiData(ZMVUtil::stringToUint8Array("A\xFF")).str(), "{65, 255}");
}

TEST_F(FrameworkLibraryTest, AcceptsOnlyFlagFilesOfRoot)
{
    if (geteuid() != 0)
        GTEST_SKIP() << "only root can create valid flag files";
    auto const flagFile = Machine::current().getRootFolder() / "tmp/ZMV.test";
    auto const otherFile = Machine::current().getRootFolder() / "etc/passwd";
    auto const writeFile = [](std::filesystem::path const& file) {
        std::filesystem::create_directories(file.parent_path());
        std::ofstream(file) << "x";
    };
    writeFile(otherFile);
    struct {
        char const* description;
        std::function<void()> createFlagFile;
        bool isAccepted;
    } const cases[] = {
        {"no file", [] {}, false},
        {"a file of root", [&] { writeFile(flagFile); }, true},
        {"a file of another user",
         [&] {
             writeFile(flagFile);
             EXPECT_EQ(chown(flagFile.c_str(), 1000, 1000), 0);
         },
         false},
        {"a symbolic link", [&] { std::filesystem::create_symlink(otherFile, flagFile); }, false},
        {"a hard link", [&] { std::filesystem::create_hard_link(otherFile, flagFile); }, false},
    };
    for (auto const& [description, createFlagFile, isAccepted] : cases) {
        createFlagFile();
        EXPECT_EQ(ZMVUtil::TestIndicationsEnabled(), isAccepted) << description;
        EXPECT_FALSE(std::filesystem::exists(std::filesystem::symlink_status(flagFile))) << description;
    }
    EXPECT_EQ(std::filesystem::file_size(otherFile), 1);
}

TEST(BackgroundTaskTest, DelaysOnlyFirstCall)
{
    std::promise<int> result;
    BackgroundTask<int> task;
    auto const getResult = [&](std::chrono::seconds timeout) {
        return task.getResult(timeout, [&](auto const&) { return result.get_future().get(); });
    };
    EXPECT_FALSE(getResult({}));
    EXPECT_FALSE(getResult(std::chrono::hours(1))) << "while the task is running, later calls return immediately";
    result.set_value(7);
    std::optional<int> taskResult;
    while (!taskResult)
        taskResult = getResult({});
    EXPECT_EQ(taskResult, 7);
    NoThreads const noThreads;
    EXPECT_EQ(task.getResult({}, std::function([](std::stop_token const&) { return 8; })), 8)
        << "if no thread can be created, the calling thread must run the task";
}

TEST(BackgroundTaskTest, DiscardsOldResultIfFreshResultIsRequested)
{
    std::promise<int> result;
    BackgroundTask<int> task;
    EXPECT_FALSE(task.getResult({}, [&](auto const&) { return result.get_future().get(); }));
    auto const getFreshResult = [&] {
        return task.getFreshResult(std::chrono::hours(1), [](auto const&) { return 8; });
    };
    EXPECT_FALSE(getFreshResult());
    result.set_value(7);
    std::optional<int> taskResult;
    while (!taskResult)
        taskResult = getFreshResult();
    EXPECT_EQ(taskResult, 8);
}

TEST(BackgroundTaskTest, StartsAgainIfTaskFailsAfterTimeout)
{
    std::promise<void> mayContinue;
    std::promise<void> hasEnded;
    BackgroundTask<int> task;
    auto const waitAndFail = [&](auto const&) -> std::optional<int> {
        hasEnded.set_value_at_thread_exit();
        mayContinue.get_future().wait();
        return std::nullopt;
    };
    EXPECT_FALSE(task.getResult({}, waitAndFail));
    mayContinue.set_value();
    hasEnded.get_future().wait();
    EXPECT_EQ(task.getResult(std::chrono::hours(1), [](auto const&) { return 8; }), 8);
}

// When a process ends, static tasks are stopped one after another. The work of one task may still use another task that
// has already been stopped.
TEST(BackgroundTaskTest, CanBeUsedByOtherTaskAtEndOfProcess)
{
    auto const exitWhileTasksAreUsed = [] {
        std::promise<void> areTasksCreated;
        static auto& lastStoppedTask = makeStaticTask<int>();
        lastStoppedTask.getResult({}, [&](std::stop_token const& stop) {
            static auto& firstStoppedTask = makeStaticTask<int>();
            areTasksCreated.set_value();
            while (!stop.stop_requested())
                std::this_thread::yield();
            return firstStoppedTask.getResult(std::chrono::hours(1), [](auto const&) { return 8; });
        });
        areTasksCreated.get_future().wait();
        std::exit(0);
    };
    EXPECT_EXIT(exitWhileTasksAreUsed(), testing::ExitedWithCode(0), testing::IsEmpty())
        << "no sanitizer may report errors";
}

// Alerts must not come late while clients poll slow hardware.
TEST(HardwareMutexTest, PrefersPassToPollingClients)
{
    HardwareMutex mutex;
    std::atomic<int> requestCount = 0;
    std::vector<std::jthread> clients;
    for (int i = 0; i < 8; ++i)
        clients.emplace_back([&](std::stop_token const& stop) {
            while (!stop.stop_requested()) {
                auto const lock = mutex.lockWithTimeout();
                ++requestCount;
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            }
        });
    std::multiset<int> delays; // contains for each pass how many requests were handled while the pass was waiting
    for (int i = 0; i < 21; ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
        int const previousCount = requestCount;
        std::lock_guard const lock(mutex);
        delays.insert(requestCount - previousCount);
    }
    int const median = *std::next(delays.begin(), 10);
    EXPECT_LE(median, 1) << "a pass only waits for the current request";
}

TEST(DataStoreTest, StoresRecordsInFile)
{
    startServerWithStore("");
    std::filesystem::remove_all(std::filesystem::path(getStorePath()).parent_path());
    auto store = makeDataStore("Test");
    EXPECT_EQ(std::filesystem::status(getStorePath()).permissions(), std::filesystem::perms(01600));
    EXPECT_FALSE(store->exists("flag"));
    EXPECT_FALSE(store->fetchBool("flag"));
    EXPECT_EQ(store->fetchString("text"), "");
    EXPECT_EQ(store->fetchTimeT("time"), -1);
    EXPECT_EQ(store->fetchUint64("number"), 0);

    EXPECT_EQ(store->storeBool("flag", true), 0);
    EXPECT_EQ(store->storeString("text", "word"), 0);
    EXPECT_EQ(store->storeTimeT("time", -5), 0);
    EXPECT_EQ(store->storeUint64("number", UINT64_MAX), 0);
    EXPECT_EQ(readStoreFile(), "flag 1\r\ntext word\r\ntime -5\r\nnumber 18446744073709551615\r\n");
    EXPECT_EQ(storeAfterPowerCut, readStoreFile());

    store = makeDataStore("Test");
    EXPECT_TRUE(store->exists("flag"));
    EXPECT_TRUE(store->fetchBool("flag"));
    EXPECT_FALSE(store->fetchBool("text"));
    EXPECT_EQ(store->fetchTimeT("time"), -5);
    EXPECT_EQ(store->fetchUint64("number"), UINT64_MAX);
    EXPECT_EQ(std::filesystem::status(getStorePath()).permissions(), std::filesystem::perms(01600));
}

TEST(DataStoreTest, ChangesOnlyGivenRecords)
{
    std::string const longKey(5000, 'k');
    struct {
        std::string oldContent;
        std::function<bool(DataStore&)> change; // returns false on success
        std::string newContent;
    } const cases[] = {
        {"a 1\r\nb 2\r\nc 3\r\n", [](auto& store) { return store.storeString("a", "4711"); },
         "a 4711\r\nb 2\r\nc 3\r\n"},
        {"a 1\r\nb 2\r\n", [](auto& store) { return store.storeString("A", "3"); }, "a 1\r\nb 2\r\nA 3\r\n"},
        {"a 1\r\nb 2\r\nc 3\r\n", [](auto& store) { return store.remove("b"); }, "a 1\r\nc 3\r\n"},
        {"a 1\r\n", [](auto& store) { return store.remove("b"); }, "a 1\r\n"},
        // storeAll() also removes the old records that aren't in the new list.
        {"a 1\r\nb 2\r\n",
         [](auto& store) {
             return store.storeAll({{"c", "3"}, {"a", "4"}});
         },
         "c 3\r\na 4\r\n"},
        // These files were edited by hand. Their blanks and line breaks differ from those that the store writes, and
        // the last value may be missing.
        {longKey + "   5\na\t1\n", [](auto& store) { return store.storeBool("a", false); }, longKey + " 5\r\na 0\r\n"},
        {"a 1\nlast", [](auto& store) { return !store.exists("last") || store.storeString("b", "2"); },
         "a 1\r\nb 2\r\n"},
        // The store rejects keys and values with blanks, and empty values.
        {"a 1\r\n", [](auto& store) { return !store.storeString("a", "two words"); }, "a 1\r\n"},
        {"a 1\r\n", [](auto& store) { return !store.storeString("two words", "a"); }, "a 1\r\n"},
        {"a 1\r\n", [](auto& store) { return !store.storeString("a", ""); }, "a 1\r\n"},
        {"a 1\r\n",
         [](auto& store) {
             return !store.storeAll({{"b", "2"}, {"a", "two words"}});
         },
         "a 1\r\n"},
    };
    for (auto const& [oldContent, change, newContent] : cases) {
        startServerWithStore(oldContent);
        EXPECT_FALSE(change(*makeDataStore("Test"))) << oldContent;
        EXPECT_EQ(readStoreFile(), newContent);
    }
}

TEST(DataStoreTest, CanBeReadWithoutWritePermission)
{
    startServerWithStore("a 1\r\n");
    std::filesystem::permissions(Machine::current().getRootFolder(), std::filesystem::perms(0755));
    std::filesystem::permissions(getStorePath(), std::filesystem::perms(0444));
    constexpr uid_t nobody = 65534;
    // Access the file as another user, because root could write it in spite of its permissions.
    auto const previousUser = setfsuid(nobody);
    EXPECT_TRUE(makeDataStore("Test")->fetchBool("a"));
    setfsuid(previousUser);
}

TEST(DataStoreTest, KeepsRecordsIfWritingFails)
{
    startServerWithStore("a 1\r\n");
    auto const store = makeDataStore("Test");
    // The store writes a new file with this name, and then renames it. A folder with the same name prevents this.
    std::filesystem::create_directory(getStorePath() + ".new");
    EXPECT_EQ(store->storeBool("a", false), 1);
    EXPECT_TRUE(store->remove("a"));
    EXPECT_EQ(readStoreFile(), "a 1\r\n");

    std::filesystem::remove(getStorePath() + ".new");
    EXPECT_EQ(callWithFullDisk([&] { return store->storeBool("b", true); }), 1);
    EXPECT_EQ(readStoreFile(), "a 1\r\n");

    std::filesystem::remove(getStorePath());
    EXPECT_EQ(store->storeBool("b", true), 1);
    EXPECT_FALSE(store->exists("a"));

    std::filesystem::remove_all(Machine::current().getRootFolder() / "etc");
    LogCapture log("DataStore");
    for (int i = 0; i < 2; ++i)
        EXPECT_THROW(makeDataStore("Test"), DataStoreError);
    EXPECT_EQ(log.takeLines(), " error: first fopen() failed!\n") << "the error must be logged only once";
}
