// Tests of the event log provider. The plug-in of the base server provider is loaded, too, because it publishes the
// computer system with which the event log is associated.
#include "LogCapture.h"
#include "ProviderTest.h"
#include "findReplacedFunction.h"

#include <orbmc.h>

#include <atomic>
#include <chrono>
#include <functional>
#include <future>
#include <optional>
#include <thread>
#include <utility>

using machine::Json;
using testing::Not;
using testing::StartsWith;

namespace {

// The entry numbers have a gap, and the severities 2, 15 and 9 cover a harmless, a critical and a
// degraded entry. Times are in seconds since 1970. Optional fields are left out in some entries to
// show what is published without them.
Json const rack = Json::parse(R"json({
    "host": {"name": "srv1"},
    "smbios": {"system": {"productName": "Kestrel", "serialNumber": "SN1", "skuNumber": "PID1"}},
    "bmc": {"log": {
        "1": {"severity": 2, "created": 1000, "class": 5, "code": 7, "data": "01 FF", "text": "It is warm"},
        "2": {"severity": 15, "created": 2000, "updated": 2500, "count": 3, "text": "It burns"},
        "5": {"severity": 9, "created": 1500}}}})json");

std::string const logPath = "//srv1/root/vrt:ZMV_ZELRecordLog.InstanceID=\"VRT:ZMV_ZELRecordLog:1\"";

std::string getEntryPath(int number)
{
    return "//srv1/root/vrt:ZMV_ZELLogEntry.InstanceID=\"VRT:ZMV_ZELLogEntry:" + std::to_string(number) + "\"";
}

// Starts each test with the event log provider and the three entries of the rack. A test changes
// the simulated BMC with "set" and advances the time with "wait"; the provider notices new entries
// when it next reads the log.
class EventLogTest : public ProviderTest {
protected:
    EventLogTest() : ProviderTest("ZMVZELRecordLog", rack) {}

    // A pass must succeed in every situation in which a test calls this, even while the BMC is
    // unreachable or entries can't be read.
    void runPass() { EXPECT_EQ(server("pass ZMVZELRecordLog"), "ZMVZELRecordLog: return = 0;\n"); }
    std::string getStatusDescriptions()
    {
        return selectProperties({"StatusDescriptions"}, enumerate("ZMV_ZELRecordLog"));
    }
};

// Additional time that the BMC needs for each entry that it returns, in milliseconds.
std::atomic<int> responseDelay = 0;

// A test can set this function. It is called once, when the suite next reaches the end of the event log.
std::function<void()> endOfLogHook;

} // namespace

// Replaces the function of the same name in the BMC library. Calls the original function after the time
// `responseDelay`, and then endOfLogHook if the log has no further entries.
int BMC_ZEL_get_entry(BMC_t* bmc, ZEL_entry_t* entry, int reserved)
{
    // The original function is looked up once, at the first call. The initialization of a static
    // variable is also correct if several threads make this call at the same time.
    static auto* const original = findReplacedFunction(BMC_ZEL_get_entry);
    // The delay applies to each call, including the last one, which finds no further entry.
    std::this_thread::sleep_for(std::chrono::milliseconds(responseDelay));
    auto const result = original(bmc, entry, reserved);
    // The number -1 marks the end of the log. The hook is emptied before it runs, so it isn't
    // called a second time, even if it causes the log to be read again.
    if (entry->number == -1 && endOfLogHook)
        std::exchange(endOfLogHook, nullptr)();
    return result;
}

TEST_F(EventLogTest, PublishesLogAndEntriesWithAllProperties)
{
    EXPECT_EQ(enumerate("ZMV_AutoStartZEL"), R"(instance of ZMV_AutoStartZEL {
    ProviderName = "ZMVZELRecordLog";
    WorkerMethodNameSpace = "root/vrt";
    WorkerPollInterval = 30;
    WorkerPollIntervalStagger = 36;
    ProviderStartedHostname = "srv1";
};
)");
    // The status comes from entry 2 with the severity 15. The time of the last change is 2000
    // seconds, or 00:33:20, which is the latest creation time; the update of entry 2 at 2500
    // seconds doesn't count.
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
    // The raw data always has 320 bytes. The two bytes 01 FF of the entry become 1 and 255, and
    // the loop appends 318 zeros.
    std::string rawData = "1, 255";
    for (int i = 2; i < 320; ++i)
        rawData += ", 0";
    // Entry 1 has neither a count nor an update time. It is published with the count 1 and without
    // UpdateTimestamp.
    EXPECT_EQ(server("get " + getEntryPath(1)), R"(instance of ZMV_ZELLogEntry {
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
    // 2500 seconds are 41 minutes and 40 seconds.
    EXPECT_EQ(selectProperties({"UpdateTimestamp", "OccurrenceCount"}, server("get " + getEntryPath(2))),
              "UpdateTimestamp = \"19700101004140.000000+000\";\nOccurrenceCount = 3;\n");
    EXPECT_EQ(getChangedInstanceCounts(), "1 AutoStartZEL ZELRecordLog ZELUseOfLog, 3 ZELLogEntry ZELLogManagesRecord");
    EXPECT_EQ(countAssociatedInstances(logPath), "1 ComputerSystem, 3 ZELLogEntry");
    EXPECT_EQ(countAssociatedInstances(getEntryPath(2)), "1 ZELRecordLog");
    EXPECT_EQ(server("associatornames " + getPath("ZMV_ComputerSystem") + " ZMV_ZELUseOfLog"), logPath + "\n");
}

TEST_F(EventLogTest, DerivesStatusFromWorstEntry)
{
    // Severities up to 6 and entries without a severity leave the status at OK, 9 makes it
    // degraded and 15 makes it an error. The worst entry is first or in the middle, so the result
    // can't simply come from the last entry.
    struct {
        char const* entries;
        int status; // 2: OK, 3: degraded, 6: error
        char const* text;
    } const cases[] = {
        {"{}", 2, "has no critical or degraded events"},
        {R"({"0": {"severity": 6}, "1": {"severity": 3}})", 2, "has no critical or degraded events"},
        {R"({"0": {"severity": 6}, "1": {"severity": 9}, "2": {}})", 3, "has at least one degraded event"},
        {R"({"0": {"severity": 15}, "1": {"severity": 9}})", 6, "has at least one critical event"},
    };
    for (auto const& [entries, status, text] : cases) {
        server("set /bmc/log '" + std::string(entries) + "'");
        // Without this wait, the pass could keep the entries of the previous case, because the log
        // is read only every two minutes.
        server("wait 120");
        runPass();
        EXPECT_EQ(selectProperties({"OperationalStatus", "StatusDescriptions"}, enumerate("ZMV_ZELRecordLog")),
                  "OperationalStatus = {" + std::to_string(status) + "};\nStatusDescriptions = {\"ZEL log " + text +
                      "\"};\n");
    }
}

TEST_F(EventLogTest, ReadsLogInFirstPassAndThenEveryTwoMinutes)
{
    auto const addEntryAndCountPublishedEntries = [&](int seconds, char const* number) {
        server("set /bmc/log/" + std::string(number) + " {}");
        server("wait " + std::to_string(seconds));
        runPass();
        return countInstances("ZMV_ZELLogEntry");
    };
    // This request shows the entries although no pass has run. It doesn't start the interval of
    // two minutes, since the pass one second later reads the log again.
    EXPECT_EQ(countInstances("ZMV_ZELLogEntry"), 3);
    EXPECT_EQ(addEntryAndCountPublishedEntries(1, "10"), 4);
    // After that pass, 30 and 30 + 60 = 90 seconds are too short for another reading. At 120
    // seconds, the entries 11, 12 and 13 appear together, which makes 4 + 3 = 7.
    EXPECT_EQ(addEntryAndCountPublishedEntries(30, "11"), 4);
    EXPECT_EQ(addEntryAndCountPublishedEntries(60, "12"), 4);
    EXPECT_EQ(addEntryAndCountPublishedEntries(30, "13"), 7);
}

TEST_F(EventLogTest, ReadsLogAgainIfMethodIsCalledBeforeFirstPass)
{
    EXPECT_EQ(server("invoke " + logPath + " ClearLog"), "return = 0;\n");
    // No pass runs in between, so the empty result shows that entries read before the call aren't
    // published.
    EXPECT_EQ(countInstances("ZMV_ZELLogEntry"), 0);
}

TEST_F(EventLogTest, RepairsAndClearsEntries)
{
    // After a pass, the published entries stay as they are until the next reading, unlike in the
    // previous test. The last case relies on this.
    runPass();
    // The cases build on each other. Repair sets the severity of entry 2 from 15 to 6, and
    // RepairAll does the same for entry 5 but leaves the severity 2 of entry 1 alone. Method names
    // ignore case. At the end, entry 2 is still published but gone from the BMC, so its repair
    // fails with 2, whereas the unknown entry 99 gives 1.
    struct {
        std::string object;
        char const* method;
        int returnValue; // 0: success, 1: the object or its method doesn't exist, 2: the method has failed
        char const* severities;
    } const cases[] = {
        {getEntryPath(2), "Repair", 0, "2 6 9 "},
        {getEntryPath(99), "Repair", 1, "2 6 9 "},
        {logPath, "Repair", 1, "2 6 9 "},
        {getEntryPath(5), "RepairAll", 1, "2 6 9 "},
        {getEntryPath(5), "ClearLog", 1, "2 6 9 "},
        {logPath, "Other", 1, "2 6 9 "},
        {"ZMV_AutoStartZEL", "ClearLog", 1, "2 6 9 "},
        {logPath, "RepairAll", 0, "2 6 6 "},
        {logPath, "clearlog", 0, ""},
        {getEntryPath(2), "Repair", 2, ""},
    };
    for (auto const& [object, method, returnValue, severities] : cases) {
        EXPECT_EQ(server("invoke " + object + " " + method), "return = " + std::to_string(returnValue) + ";\n")
            << object << " " << method;
        std::string currentSeverities;
        // Looks at the log of the simulated BMC itself, because the published entries are out of
        // date at this point.
        auto const log = machine::Machine::current().getField("/bmc/log");
        for (auto const& [number, fields] : log.items())
            currentSeverities += std::to_string(fields.at("severity").get<int>()) + " ";
        EXPECT_EQ(currentSeverities, severities) << object << " " << method;
    }
    // The published entries don't change until the log is read again.
    EXPECT_EQ(selectProperties({"Severity", "Description"}, server("get " + getEntryPath(2))),
              "Severity = 7;\nDescription = \"It burns\";\n");
    server("wait 120");
    runPass();
    EXPECT_EQ(countInstances("ZMV_ZELLogEntry"), 0);
    // An empty log has no time of last change, so the property is missing from the selection.
    EXPECT_EQ(selectProperties({"CurrentNumberOfRecords", "TimeOfLastChange"}, enumerate("ZMV_ZELRecordLog")),
              "CurrentNumberOfRecords = 0;\n");
}

TEST_F(EventLogTest, KeepsConcurrentChangesWhenItRepairsEntries)
{
    // Makes the provider read the log before the hook is set. Otherwise, that first reading could
    // use up the hook before RepairAll runs.
    enumerate("ZMV_ZELRecordLog");
    auto& machine = machine::Machine::current();
    // The hook changes the log after RepairAll has seen all entries but before it is done. Entry 2
    // gets a new count, and entry 5 disappears.
    endOfLogHook = [&] {
        machine.setField("/bmc/log/2/count", 4);
        machine.setField("/bmc/log/5", nullptr);
    };
    EXPECT_EQ(server("invoke " + logPath + " RepairAll"), "return = 0;\n");
    // The repair must change the severity without writing back the old count, and must not bring
    // entry 5 back. Its disappearance doesn't count as a failure.
    EXPECT_EQ(machine.getField("/bmc/log/2/severity"), 6);
    EXPECT_EQ(machine.getField("/bmc/log/2/count"), 4);
    EXPECT_EQ(machine.getField("/bmc/log").size(), 2);
}

TEST_F(EventLogTest, ReturnsErrorIfMethodFails)
{
    // The asterisk makes the operation fail for every entry.
    for (auto const* operation : {"BMC_ZEL_clear_entire_log", "BMC_ZEL_modify_entry"})
        server("set /failures/" + std::string(operation) + R"( '{"*": 5}')");
    EXPECT_EQ(server("invoke " + logPath + " ClearLog"), "return = 2;\n");
    EXPECT_EQ(server("invoke " + logPath + " RepairAll"), "return = 2;\n");
    EXPECT_EQ(server("invoke " + getEntryPath(2) + " Repair"), "return = 2;\n");
    server("set /failures null");
    EXPECT_EQ(server("invoke " + getEntryPath(2) + " Repair"), "return = 0;\n");
}

TEST_F(EventLogTest, ReadsLogOnceBmcIsReachableAgain)
{
    server("set /bmc/reachable false");
    // The log itself is published even if it could never be read, with 0 records.
    EXPECT_EQ(selectProperties({"CurrentNumberOfRecords"}, enumerate("ZMV_ZELRecordLog")),
              "CurrentNumberOfRecords = 0;\n");
    runPass();
    server("set /bmc/reachable true");
    // There is no wait before this pass. A failed attempt doesn't start the interval of two
    // minutes, so the log is read as soon as the BMC answers.
    runPass();
    EXPECT_EQ(countInstances("ZMV_ZELLogEntry"), 3);

    server("set /bmc/reachable false");
    server("wait 120");
    runPass();
    // The entries of the last successful reading stay published while the BMC is unreachable.
    EXPECT_EQ(countInstances("ZMV_ZELLogEntry"), 3);
    server("set /bmc/log/10 {}");
    server("set /bmc/reachable true");
    runPass();
    EXPECT_EQ(countInstances("ZMV_ZELLogEntry"), 4);
}

TEST_F(EventLogTest, KeepsEntryThatCantBeReadAgain)
{
    std::string const critical = "StatusDescriptions = {\"ZEL log has at least one critical event\"};\n";
    LogCapture logMessages("ZMVZELRecordLog:ZELMRA");
    runPass();
    // Only entry 2 fails, which is the critical one. If it were dropped, the status would wrongly
    // improve to degraded.
    server(R"(set /failures '{"BMC_ZEL_get_entry": {"2": -1}}')");
    for (int i = 0; i < 3; ++i) {
        server("wait 120");
        runPass();
        EXPECT_EQ(getStatusDescriptions(), critical);
        EXPECT_EQ(countInstances("ZMV_ZELLogEntry"), 3);
        EXPECT_EQ(server("invoke " + getEntryPath(2) + " Repair"), "return = 2;\n");
    }
    // Three readings and three repairs have failed, but the message appears only once.
    EXPECT_EQ(logMessages.takeLines(),
              " error: BMC_ZEL_get_entry() failed No usable answer from the management controller\n");
}

TEST_F(EventLogTest, ReportsUnknownStatusIfAnEntryWasNeverRead)
{
    std::string const unknown = "StatusDescriptions = {\"Unknown\"};\n";
    std::string const good = "StatusDescriptions = {\"ZEL log has no critical or degraded events\"};\n";
    server(R"(set /bmc/log '{"0": {}, "1": {}, "2": {"severity": 6}}')");
    server(R"(set /failures '{"BMC_ZEL_get_entry": {"*": -1}}')");
    EXPECT_EQ(getStatusDescriptions(), unknown);
    runPass();
    // Now only entry 0 fails. The status remains unknown, because the entry that was never read
    // could be a critical one.
    server(R"(set /failures '{"BMC_ZEL_get_entry": {"0": -1}}')");
    // 30 seconds are enough here, since an incomplete reading is repeated without waiting for two
    // minutes.
    server("wait 30");
    runPass();
    EXPECT_EQ(countInstances("ZMV_ZELLogEntry"), 2)
        << "the other entries are published, although the first entry can't be read";
    EXPECT_EQ(getStatusDescriptions(), unknown);
    server("set /failures null");
    server("wait 30");
    runPass();
    EXPECT_EQ(getStatusDescriptions(), good);
    EXPECT_EQ(countInstances("ZMV_ZELLogEntry"), 3);

    server("set /bmc/reachable false");
    // The last status survives the first 120 seconds without a connection, but is given up after
    // 240 seconds.
    for (auto const& expected : {good, unknown}) {
        server("wait 120");
        runPass();
        EXPECT_EQ(getStatusDescriptions(), expected);
    }
}

TEST_F(EventLogTest, SendsNoAlerts)
{
    EXPECT_THROW(server.manager().enableIndications({}, "ZMVZELRecordLog"), cimom::CimError);
}

TEST(LongEventLogTest, DoesntBlockRequestsWhileItIsRead)
{
    // The test has its own server instead of the fixture, so that it can shut the server down
    // while the time is measured.
    std::optional<Server> server(rack);
    (*server)("pass ZMVZELRecordLog");
    for (int i = 10; i < 110; ++i)
        (*server)("set /bmc/log/" + std::to_string(i) + " {}");
    (*server)("wait 120");
    // The delay is set after the preparations to keep them fast. Reading 103 entries now takes
    // more than 103 * 0.2 = 20.6 seconds, so the limit of 10 seconds below can't be met if any
    // step waits for the whole log.
    responseDelay = 200;
    auto const startTime = std::chrono::steady_clock::now();
    EXPECT_EQ((*server)("pass ZMVZELRecordLog"), "ZMVZELRecordLog: return = 0;\n");
    // While the log is being read, requests get the 3 entries of the previous reading.
    EXPECT_EQ(countOccurrences("instance of", (*server)("enumerate ZMV_ZELLogEntry")), 3);
    EXPECT_EQ((*server)("invoke " + getEntryPath(2) + " Repair"), "return = 0;\n");
    // The shutdown must abandon the reading instead of finishing it.
    server.reset();
    EXPECT_LT(std::chrono::steady_clock::now() - startTime, std::chrono::seconds(10));
    // The variable is global and would slow down the tests that follow.
    responseDelay = 0;
}

// Reading a long log from a slow BMC takes minutes. A pass that took so long would seem to hang.
TEST_F(EventLogTest, DelaysRequestsButNoPassUntilLogHasBeenRead)
{
    std::promise<void> permission;
    // The hook holds up the first reading until the test permits it to go on. It has a time limit,
    // so a pass that waits for the reading fails the test instead of blocking it forever. The
    // future is shared because std::function needs a target that can be copied.
    endOfLogHook = [permitted = permission.get_future().share()] {
        EXPECT_EQ(permitted.wait_for(std::chrono::seconds(20)), std::future_status::ready) << "the pass waits too long";
    };
    runPass();
    // The request runs in its own thread because it has to wait: no entries have been published
    // yet that it could return.
    auto entryCount = std::async(std::launch::async, [&] { return countInstances("ZMV_ZELLogEntry"); });
    EXPECT_EQ(entryCount.wait_for(std::chrono::milliseconds(200)), std::future_status::timeout);
    permission.set_value();
    EXPECT_EQ(entryCount.get(), 3);
}

TEST_F(EventLogTest, HandlesConcurrentRequests)
{
    auto const repeatInThread = [&](std::vector<std::string> const& commands) {
        // The thread gets its own copy of the commands, since the list passed by the caller no
        // longer exists when the thread runs. The server is captured by reference.
        return std::jthread([&server = server, commands] {
            for (int i = 0; i < 20; ++i)
                for (auto const& command : commands)
                    EXPECT_THAT(server(command), Not(StartsWith("error")));
        });
    };
    // Two threads run passes, so that passes also overlap each other. The results depend on the
    // timing, so the threads check only that no command reports an error. The destructors of the
    // threads join them before the fixture destroys the server.
    std::jthread const threads[] = {
        repeatInThread({"wait 120", "pass ZMVZELRecordLog"}),
        repeatInThread({"pass ZMVZELRecordLog"}),
        repeatInThread({"enumerate ZMV_ZELLogEntry", "associators " + logPath}),
        repeatInThread({"invoke " + logPath + " RepairAll", "invoke " + getEntryPath(2) + " Repair"}),
        repeatInThread({"set /bmc/log/10 {}", "set /bmc/log/10 null"}),
    };
}
