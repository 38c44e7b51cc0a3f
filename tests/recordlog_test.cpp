// The event log's plug-in, beside that of the base server.
#include "LogCapture.h"
#include "ProviderTest.h"

#include <orbmc.h>

#include <atomic>
#include <chrono>
#include <functional>
#include <optional>
#include <thread>
#include <utility>

#include <dlfcn.h>

using machine::Json;
using testing::Not;
using testing::StartsWith;

namespace {

Json const rack = Json::parse(R"json({
    "host": {"name": "srv1"},
    "smbios": {"system": {"productName": "Kestrel", "serialNumber": "SN1", "skuNumber": "PID1"}},
    "bmc": {"log": {
        "1": {"severity": 2, "created": 1000, "class": 5, "code": 7, "data": "01 FF", "text": "It is warm"},
        "2": {"severity": 15, "created": 2000, "updated": 2500, "count": 3, "text": "It burns"},
        "5": {"severity": 9, "created": 1500}}}})json");

std::string const theLog = "//srv1/root/vrt:ZMV_ZELRecordLog.InstanceID=\"VRT:ZMV_ZELRecordLog:1\"";

std::string entry(int number)
{
    return "//srv1/root/vrt:ZMV_ZELLogEntry.InstanceID=\"VRT:ZMV_ZELLogEntry:" + std::to_string(number) + "\"";
}

class EventLog : public ProviderTest {
protected:
    EventLog() : ProviderTest("ZMVZELRecordLog", rack) {}

    void pass() { EXPECT_EQ(server("pass ZMVZELRecordLog"), "ZMVZELRecordLog: return = 0;\n"); }
    std::string status() { return selectProperties({"StatusDescriptions"}, enumerate("ZMV_ZELRecordLog")); }
};

using EventLogThreads = EventLog;

std::atomic<int> delay = 0; // of each answer, in milliseconds
std::function<void()> whenReadToItsEnd;

} // namespace

// Takes the place of the BMC library's own, which it asks.
int BMC_ZEL_get_entry(BMC_t* bmc, ZEL_entry_t* entry, int reserved)
{
    static auto* const original =
        reinterpret_cast<decltype(&BMC_ZEL_get_entry)>(dlsym(RTLD_NEXT, "_Z17BMC_ZEL_get_entryP5BMC_tP11ZEL_entry_ti"));
    std::this_thread::sleep_for(std::chrono::milliseconds(delay));
    auto const result = original(bmc, entry, reserved);
    if (entry->number == -1 && whenReadToItsEnd)
        std::exchange(whenReadToItsEnd, nullptr)();
    return result;
}

TEST_F(EventLog, IsPublished)
{
    EXPECT_EQ(enumerate("ZMV_AutoStartZEL"), R"(instance of ZMV_AutoStartZEL {
    ProviderName = "ZMVZELRecordLog";
    WorkerMethodNameSpace = "root/vrt";
    WorkerPollInterval = 30;
    WorkerPollIntervalStagger = 36;
    ProviderStartedHostname = "srv1";
};
)");
    EXPECT_EQ(enumerate("ZMV_ZELRecordLog"), R"(instance of ZMV_ZELRecordLog {
    InstanceID = "VRT:ZMV_ZELRecordLog:1";
    Caption = "ZEL record log";
    Description = "Zaphel Event Ledger";
    ElementName = "ZEL record log";
    Name = "ZEL record log";
    MaxNumberOfRecords = 0;
    LogState = 2;
    OverwritePolicy = 2;
    RequestedState = 5;
    EnabledState = 2;
    HealthState = 20;
    OperationalStatus = {6};
    StatusDescriptions = {"ZEL log has at least one critical event"};
    TimeOfLastChange = "19700101003320.000000+000";
    CurrentNumberOfRecords = 3;
};
)");
    std::string rawData = "1, 255";
    for (int i = 2; i < 320; ++i)
        rawData += ", 0";
    EXPECT_EQ(server("get " + entry(1)), R"(instance of ZMV_ZELLogEntry {
    InstanceID = "VRT:ZMV_ZELLogEntry:1";
    RecordID = "1";
    CreationTimestamp = "19700101001640.000000+000";
    RawData = {)" + rawData + R"(};
    Severity = 2;
    OccurrenceCount = 1;
    Description = "It is warm";
    LogInstanceID = "VRT:ZMV_ZELRecordLog:1";
    LogName = "ZEL record log";
    ElementName = "ZEL record log entry 1";
    Caption = "ZEL record log entry 1";
    RecordDataType = 3;
    MajorClass = 18;
    MinorClass = 2;
    OSType = 39;
    SystemSerialNumber = "SN1";
    SystemProductID = "PID1";
    SystemModel = "Kestrel";
    SystemName = "srv1";
    VendorID = 3;
    ServerHardwareArchitecture = 10;
    LoggerType = 2;
};
)");
    EXPECT_EQ(selectProperties({"UpdateTimestamp", "OccurrenceCount"}, server("get " + entry(2))),
              "UpdateTimestamp = \"19700101004140.000000+000\";\nOccurrenceCount = 3;\n");
    EXPECT_EQ(getChangedInstanceCounts(), "1 AutoStartZEL ZELRecordLog ZELUseOfLog, 3 ZELLogEntry ZELLogManagesRecord");
    EXPECT_EQ(describeAssociated(theLog), "1 ComputerSystem, 3 ZELLogEntry");
    EXPECT_EQ(describeAssociated(entry(2)), "1 ZELRecordLog");
    EXPECT_EQ(server("associatornames " + getPath("ZMV_ComputerSystem") + " ZMV_ZELUseOfLog"), theLog + "\n");
}

TEST_F(EventLog, IsAsBadAsItsWorstEntry)
{
    struct {
        char const* entries;
        int status;
        char const* text;
    } const cases[] = {
        {"{}", 2, "has no critical or degraded events"},
        {R"({"0": {"severity": 6}, "1": {"severity": 3}})", 2, "has no critical or degraded events"},
        {R"({"0": {"severity": 6}, "1": {"severity": 9}, "2": {}})", 3, "has at least one degraded event"},
        {R"({"0": {"severity": 15}, "1": {"severity": 9}})", 6, "has at least one critical event"},
    };
    for (auto const& [entries, status, text] : cases) {
        server("set /bmc/log '" + std::string(entries) + "'");
        server("wait 120");
        pass();
        EXPECT_EQ(selectProperties({"OperationalStatus", "StatusDescriptions"}, enumerate("ZMV_ZELRecordLog")),
                  "OperationalStatus = {" + std::to_string(status) + "};\nStatusDescriptions = {\"ZEL log " + text +
                      "\"};\n");
    }
}

TEST_F(EventLog, IsReadByTheFirstPassAndThenEveryTwoMinutes)
{
    auto const entriesAfter = [&](int seconds, char const* added) {
        server("set /bmc/log/" + std::string(added) + " {}");
        server("wait " + std::to_string(seconds));
        pass();
        return countInstances("ZMV_ZELLogEntry");
    };
    EXPECT_EQ(countInstances("ZMV_ZELLogEntry"), 3);
    EXPECT_EQ(entriesAfter(1, "10"), 4);
    EXPECT_EQ(entriesAfter(30, "11"), 4);
    EXPECT_EQ(entriesAfter(60, "12"), 4);
    EXPECT_EQ(entriesAfter(30, "13"), 7);
}

TEST_F(EventLog, IsReadAgainAfterAMethodThatComesBeforeTheFirstPass)
{
    EXPECT_EQ(server("invoke " + theLog + " ClearLog"), "return = 0;\n");
    EXPECT_EQ(countInstances("ZMV_ZELLogEntry"), 0);
}

TEST_F(EventLog, RepairsEntriesAndIsCleared)
{
    pass();
    struct {
        std::string object;
        char const* method;
        int answer; // 1: there is no such method, 2: it failed
        char const* severities;
    } const cases[] = {
        {entry(2), "Repair", 0, "2 6 9 "},
        {entry(99), "Repair", 1, "2 6 9 "},
        {theLog, "Repair", 1, "2 6 9 "},
        {entry(5), "RepairAll", 1, "2 6 9 "},
        {entry(5), "ClearLog", 1, "2 6 9 "},
        {theLog, "Other", 1, "2 6 9 "},
        {"ZMV_AutoStartZEL", "ClearLog", 1, "2 6 9 "},
        {theLog, "RepairAll", 0, "2 6 6 "},
        {theLog, "clearlog", 0, ""},
        {entry(2), "Repair", 2, ""},
    };
    for (auto const& [object, method, answer, severities] : cases) {
        EXPECT_EQ(server("invoke " + object + " " + method), "return = " + std::to_string(answer) + ";\n")
            << object << " " << method;
        std::string now;
        auto const log = machine::Machine::current().getField("/bmc/log");
        for (auto const& [number, facts] : log.items())
            now += std::to_string(facts.at("severity").get<int>()) + " ";
        EXPECT_EQ(now, severities) << object << " " << method;
    }
    // What was read before stays with its text until the log is read again.
    EXPECT_EQ(selectProperties({"Severity", "Description"}, server("get " + entry(2))),
              "Severity = 7;\nDescription = \"It burns\";\n");
    server("wait 120");
    pass();
    EXPECT_EQ(countInstances("ZMV_ZELLogEntry"), 0);
    EXPECT_EQ(selectProperties({"CurrentNumberOfRecords", "TimeOfLastChange"}, enumerate("ZMV_ZELRecordLog")),
              "TimeOfLastChange = \"19700101000000.000000+000\";\nCurrentNumberOfRecords = 0;\n");
}

TEST_F(EventLog, IsRepairedAsItIsByThen)
{
    enumerate("ZMV_ZELRecordLog");
    auto& machine = machine::Machine::current();
    whenReadToItsEnd = [&] {
        machine.setField("/bmc/log/2/count", 4);
        machine.setField("/bmc/log/5", nullptr);
    };
    EXPECT_EQ(server("invoke " + theLog + " RepairAll"), "return = 0;\n");
    EXPECT_EQ(machine.getField("/bmc/log/2/severity"), 6);
    EXPECT_EQ(machine.getField("/bmc/log/2/count"), 4);
    EXPECT_EQ(machine.getField("/bmc/log").size(), 2);
}

TEST_F(EventLog, TellsWhatCouldNotBeDone)
{
    for (auto const* operation : {"BMC_ZEL_clear_entire_log", "BMC_ZEL_modify_entry"})
        server("set /failures/" + std::string(operation) + R"( '{"*": 5}')");
    EXPECT_EQ(server("invoke " + theLog + " ClearLog"), "return = 2;\n");
    EXPECT_EQ(server("invoke " + theLog + " RepairAll"), "return = 2;\n");
    EXPECT_EQ(server("invoke " + entry(2) + " Repair"), "return = 2;\n");
    server("set /failures null");
    EXPECT_EQ(server("invoke " + entry(2) + " Repair"), "return = 0;\n");
}

TEST_F(EventLog, ComesBackWithItsController)
{
    server("set /bmc/reachable false");
    EXPECT_EQ(selectProperties({"CurrentNumberOfRecords"}, enumerate("ZMV_ZELRecordLog")),
              "CurrentNumberOfRecords = 0;\n");
    pass();
    server("set /bmc/reachable true");
    pass();
    EXPECT_EQ(countInstances("ZMV_ZELLogEntry"), 3);

    server("set /bmc/reachable false");
    server("wait 120");
    pass();
    EXPECT_EQ(countInstances("ZMV_ZELLogEntry"), 3);
    server("set /bmc/log/10 {}");
    server("set /bmc/reachable true");
    pass();
    EXPECT_EQ(countInstances("ZMV_ZELLogEntry"), 4);
}

TEST_F(EventLog, KeepsAnEntryThatCantBeRead)
{
    std::string const critical = "StatusDescriptions = {\"ZEL log has at least one critical event\"};\n";
    LogCapture complaints("ZMVZELRecordLog:ZELMRA");
    pass();
    server(R"(set /failures '{"BMC_ZEL_get_entry": {"2": -1}}')");
    for (int i = 0; i < 3; ++i) {
        server("wait 120");
        pass();
        EXPECT_EQ(status(), critical);
        EXPECT_EQ(countInstances("ZMV_ZELLogEntry"), 3);
        EXPECT_EQ(server("invoke " + entry(2) + " Repair"), "return = 2;\n");
    }
    EXPECT_EQ(complaints.takeLines(),
              " error: BMC_ZEL_get_entry() failed No usable answer from the management controller\n");
}

TEST_F(EventLog, IsUnknownWhereItWasNeverRead)
{
    std::string const unknown = "StatusDescriptions = {\"Unknown\"};\n";
    std::string const good = "StatusDescriptions = {\"ZEL log has no critical or degraded events\"};\n";
    server(R"(set /bmc/log '{"0": {}, "1": {}, "2": {"severity": 6}}')");
    server(R"(set /failures '{"BMC_ZEL_get_entry": {"*": -1}}')");
    EXPECT_EQ(status(), unknown);
    pass();
    server(R"(set /failures '{"BMC_ZEL_get_entry": {"0": -1}}')");
    server("wait 30");
    pass();
    EXPECT_EQ(countInstances("ZMV_ZELLogEntry"), 2) << "what can be read doesn't wait for the first entry";
    EXPECT_EQ(status(), unknown);
    server("set /failures null");
    server("wait 30");
    pass();
    EXPECT_EQ(status(), good);
    EXPECT_EQ(countInstances("ZMV_ZELLogEntry"), 3);

    server("set /bmc/reachable false");
    for (auto const& expected : {good, unknown}) {
        server("wait 120");
        pass();
        EXPECT_EQ(status(), expected);
    }
}

TEST_F(EventLog, SendsNoAlerts)
{
    EXPECT_THROW(server.manager().enableIndications({}, "ZMVZELRecordLog"), cimom::CimError);
}

TEST(LongEventLog, HoldsUpNobodyWhileItIsReadAgain)
{
    std::optional<Server> server(rack);
    (*server)("pass ZMVZELRecordLog");
    for (int i = 10; i < 110; ++i)
        (*server)("set /bmc/log/" + std::to_string(i) + " {}");
    (*server)("wait 120");
    delay = 200;
    auto const begin = std::chrono::steady_clock::now();
    EXPECT_EQ((*server)("pass ZMVZELRecordLog"), "ZMVZELRecordLog: return = 0;\n");
    EXPECT_EQ(countOccurrences("instance of", (*server)("enumerate ZMV_ZELLogEntry")), 3);
    server.reset();
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(10));
    delay = 0;
}

TEST_F(EventLogThreads, DoNotWaitForEachOther)
{
    auto const repeat = [&](std::vector<std::string> const& commands) {
        return std::jthread([&server = server, commands] {
            for (int i = 0; i < 20; ++i)
                for (auto const& command : commands)
                    EXPECT_THAT(server(command), Not(StartsWith("error")));
        });
    };
    std::jthread const threads[] = {
        repeat({"wait 120", "pass ZMVZELRecordLog"}),
        repeat({"pass ZMVZELRecordLog"}),
        repeat({"enumerate ZMV_ZELLogEntry", "associators " + theLog}),
        repeat({"invoke " + theLog + " RepairAll", "invoke " + entry(2) + " Repair"}),
        repeat({"set /bmc/log/10 {}", "set /bmc/log/10 null"}),
    };
}
