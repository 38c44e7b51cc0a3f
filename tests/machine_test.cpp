// Tests of the simulated server and its clock.
#include "shell.h"

#include <Clock.h>
#include <Machine.h>
#include <RootFolder.h>
#include <host.h>
#include <hostTime.h>

#include <gmock/gmock.h>

#include <array>
#include <atomic>
#include <cerrno>
#include <fstream>
#include <future>
#include <sched.h>
#include <semaphore>
#include <sys/mount.h>
#include <sys/utsname.h>
#include <thread>

using machine::Json;
using machine::Machine;
using machine::MachineError;
using testing::AllOf;
using testing::HasSubstr;
using testing::Not;
namespace fs = std::filesystem;

namespace {

// A file that can't be opened gives an empty string, just like an empty file, so a missing file
// has to be checked with fs::exists.
std::string readFile(fs::path const& file)
{
    std::ifstream stream(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}

// Replaces the file's content. The temporary stream is closed at the end of the statement, so the
// server can read the complete text right afterwards. The parent folder must exist; otherwise
// nothing is written and no error is reported.
void writeFile(fs::path const& file, std::string const& text)
{
    std::ofstream(file, std::ios::binary) << text;
}

// Calls a function and returns the message of the MachineError that it throws, or "no error".
std::string getErrorMessage(std::function<void()> const& function)
{
    // Other exceptions pass through and let the test fail. The text is returned as a copy, because
    // what() belongs to the exception.
    try {
        function();
        return "no error";
    } catch (MachineError const& error) {
        return error.what();
    }
}

// The tests share the one server that Machine::current() returns, but each test begins with a
// freshly written description of two fans and one log entry. The members are initialised in the
// order of their declaration, before the constructor's body writes to `file`, so `folder` must
// stay ahead of `file` and `root`.
class MachineTest : public testing::Test {
protected:
    MachineTest() { writeFile(file, R"({"bmc": {"fans": [{"speed": 30}, {"speed": 40}], "log": {"1": "boot"}}})"); }

    Machine& server = Machine::current();
    fs::path const folder = server.getRootFolder() / "tmp";
    fs::path const file = folder / "server.json";
    // Only a path: the fixture doesn't create it. Tests pass it to start() as a lasting root
    // folder, or first put a link there.
    fs::path const root = folder / "root";
};

TEST_F(MachineTest, ReportsPlaceOfErrorInDescription)
{
    // Far above the limit of 100 levels; code that recursed once per level would need 150,000
    // nested calls. The string must outlive `cases`, which keeps a pointer into it.
    auto const deeplyNested = "{\"x\": " + std::string(150'000, '[') + std::string(150'000, ']') + "}";
    struct {
        char const* text;
        char const* message;
    } const cases[] = {
        {"{\n  \"host\": {\"name\": }\n}", "server.json: parse error at line 2, column 20: syntax error"},
        {"[]", "a server's description is one JSON object"},
        {deeplyNested.c_str(), "server.json: more than 100 levels"},
        {R"({"smbios": {"procesors": {}}})", "/smbios/procesors/0: no such kind of structure"},
        {R"({"smbios": {"processors": [{}, {"famly": 1}]}})", "/smbios/processors/1: famly: no such field"},
        {R"({"smbios": {"processors": {"coreCount": 300}}})", "/smbios/processors/0: coreCount: 300 is too big"},
        {R"({"smbios": {"system": {"uuid": "12-34"}}})", "/smbios/system/0: uuid: \"12-34\" is not a UUID"},
        {R"({"smbios": {"system": {"version": 2}}})", "/smbios/system/0: version: type must be string"},
        {R"({"pci": {"02:00": {}}})", "/pci/02:00: \"02:00\" is not a PCI address"},
        {R"({"pci": {"02:00.0": {"vendorId": "1AF4"}}})", "/pci/02:00.0: \"1AF4\" is not a number"},
    };
    for (auto const& [text, message] : cases) {
        // Even for a description of several lines, the message has to stay on one line.
        writeFile(file, text);
        EXPECT_THAT(getErrorMessage([&] { server.start(file); }), AllOf(HasSubstr(message), Not(HasSubstr("\n"))));
    }
    EXPECT_THAT(getErrorMessage([&] { server.start(folder / "none.json"); }), HasSubstr("none.json: can't be read"));
}

TEST_F(MachineTest, ReportsMisspeltFields)
{
    writeFile(file, R"({"host": {"name": "srv1", "fiels": {}}, "bmc": {"sensors": {"fan1": {"kidn": "fan"}}},
        "cim": {"instances": [{"class": "CIM_Fan", "keys": {"speed": {"sint8": 5}}}]},
        "failures": {"networkRequest": {"vmnic0": 19}, "BMC_sensor_raed": {"fan1": -11}}})");
    // Unlike the errors in the previous test, a misspelt field doesn't stop the start. The server
    // collects such messages until takeErrors() returns and clears them. They come sorted by path,
    // not in the order of the file. Names that a description may choose freely, such as fan1 or
    // vmnic0, are not reported.
    server.start(file);
    EXPECT_THAT(server.takeErrors(),
                testing::ElementsAre("/bmc/sensors/fan1/kidn: there is no such field in machines/README.md",
                                     "/failures/BMC_sensor_raed: there is no such field in machines/README.md",
                                     "/host/fiels: there is no such field in machines/README.md"));
    writeFile(file, R"({"hots": {"name": "srv1"}})");
    server.reloadChangedFile();
    EXPECT_THAT(server.takeErrors(), testing::ElementsAre("/hots: there is no such field in machines/README.md"));
    // This succeeds because the misspelt object /hots exists since the reload. The message names
    // /hots, the topmost unknown field, and not /hots/name.
    server.setField("/hots/name", "srv2");
    server.setField("/foo", 3);
    EXPECT_THAT(server.takeErrors(), testing::ElementsAre("/foo: there is no such field in machines/README.md",
                                                          "/hots: there is no such field in machines/README.md"));
}

TEST_F(MachineTest, ReloadsFileAndKeepsFieldsThatWereSet)
{
    server.start(file);
    server.setField("/bmc/fans/0/speed", 0);
    server.setField("/bmc/log/2", "fan failed");
    server.setField("/host", {{"name", "srv1"}});

    writeFile(file, R"({"bmc": {"fans": [{"speed": 30}, {"speed": 45}, {"speed": 50}], "log": {"3": "by hand"}}})");
    server.reloadChangedFile();
    // Fan 0 keeps the speed 0 that was set, although the file still says 30. Fan 1 was never set,
    // so it follows the file from 40 to 45, and fan 2 is new.
    EXPECT_EQ(server.getField("/bmc/fans"), Json::parse(R"([{"speed": 0}, {"speed": 45}, {"speed": 50}])"));
    // Entry 1 came from the old file and vanishes with it. Entry 2 was set and stays, and entry 3
    // comes from the new file.
    EXPECT_EQ(server.getField("/bmc/log"), Json::parse(R"({"2": "fan failed", "3": "by hand"})"));
    EXPECT_EQ(server.getField("/host/name"), "srv1");

    writeFile(file, "{");
    // The result tells whether the file had changed, not whether it was usable. The broken text is
    // read once, so the second call returns false and there is one message. The previous state
    // stays in force.
    EXPECT_TRUE(server.reloadChangedFile());
    EXPECT_FALSE(server.reloadChangedFile());
    EXPECT_THAT(server.takeErrors(), testing::ElementsAre(HasSubstr("parse error at line 1")));
    EXPECT_EQ(server.getField("/bmc/fans/0/speed"), 0);

    writeFile(file, R"({"bmc": {"fans": [{"speed": 35}]}})");
    server.reloadChangedFile();
    // Now the file's own speed has changed from 30 to 35, and it replaces the 0 that was set. Log
    // entry 2 disappears together with the log, which the file no longer contains.
    EXPECT_EQ(server.getField("/bmc"), Json::parse(R"({"fans": [{"speed": 35}]})"));
}

TEST_F(MachineTest, KeepsStoredDataAfterRestart)
{
    // Starting with a root folder makes some data outlast the server: the BMC's variables, its log
    // and the files in that folder. An ordinary field such as a fan's speed is not kept and
    // returns to the file's value of 30.
    server.start(file, root);
    server.setField("/bmc/variables", {{"XRHVM2", "FE FF"}});
    server.setField("/bmc/log/2", "fan failed");
    server.setField("/bmc/fans/0/speed", 0);
    writeFile(host::resolvePath("/etc/cim/store"), "kept");

    writeFile(file, R"({"bmc": {"fans": [{"speed": 30}], "log": {"1": "boot", "3": "by hand"}}})");
    server.start(file, root);
    EXPECT_EQ(server.getField("/bmc/variables/XRHVM2"), "FE FF");
    EXPECT_EQ(server.getField("/bmc/log"), Json::parse(R"({"1": "boot", "2": "fan failed", "3": "by hand"})"));
    EXPECT_EQ(server.getField("/bmc/fans/0/speed"), 30);
    EXPECT_EQ(readFile(host::resolvePath("/etc/cim/store")), "kept");

    // Without the root folder, the server begins with none of the stored data.
    server.start(file);
    EXPECT_EQ(server.getField("/bmc/variables"), Json());
    EXPECT_FALSE(fs::exists(host::resolvePath("/etc/cim/store")));
}

TEST_F(MachineTest, NeverWritesToFoldersOfRealMachine)
{
    // The three roots are different spellings of "/": directly, through "..", and through a link.
    // Comparing the unresolved paths would catch just the first.
    fs::create_directory_symlink("/", root);
    for (auto const& forbiddenRoot : {fs::path("/"), fs::path("/tmp/.."), root})
        EXPECT_THAT(getErrorMessage([&] { server.start(file, forbiddenRoot); }),
                    HasSubstr("a simulated server needs a folder of its own"));
    // Removes the link itself, not the folder it leads to. This must happen before a real folder
    // can take its place.
    fs::remove(root);
    fs::create_directory(root);
    // Here the root is a proper folder, but its etc leads out of it. The last check makes sure
    // that the server didn't create cim through the link before it refused.
    fs::create_directory_symlink(folder, root / "etc");
    EXPECT_THAT(getErrorMessage([&] { server.start(file, root); }), HasSubstr("/etc/cim: a link leads elsewhere"));
    EXPECT_FALSE(fs::exists(folder / "cim"));
}

// The installer of an update can mount folders of the real machine, and leave them mounted if it is killed.
TEST(RootFolderTest, IsKeptIfSomethingIsMountedInIt)
{
    // The mounts of this test go into a mount namespace of its own. Making them private is
    // necessary as well, because a new namespace can still pass mounts on to the one it was copied
    // from. This must come before the first mount below.
    if (unshare(CLONE_NEWNS) != 0 || mount(nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0)
        GTEST_SKIP() << "only root can mount a folder";
    // Other tests remove the folders of servers that have ended, unless something is mounted there. But they can't see
    // what this process mounts. Hide the server's folder from them by mounting a new folder for temporary files.
    ASSERT_EQ(mount("none", fs::temp_directory_path().c_str(), "tmpfs", 0, nullptr), 0);
    // Declared outside the block, because the path is needed after the RootFolder has been
    // destroyed.
    fs::path folder;
    {
        machine::RootFolder const root({});
        folder = root.path();
        ASSERT_EQ(mount("none", (folder / "var").c_str(), "tmpfs", 0, nullptr), 0);
        writeFile(folder / "var/file", "text");
    }
    // The destructor has run by now. The file on the mounted file system must have survived it.
    EXPECT_EQ(readFile(folder / "var/file"), "text");
}

TEST_F(MachineTest, SetsOnlyFieldsInExistingObjects)
{
    server.start(file);
    EXPECT_THAT(getErrorMessage([&] { server.setField("/bmc/leds/1", 1); }),
                "/bmc/leds/1: there is no object or list at /bmc/leds");
    EXPECT_THAT(getErrorMessage([&] { server.setField("/bmc/log/1/text", 1); }),
                "/bmc/log/1/text: there is no object or list at /bmc/log/1");
    EXPECT_THAT(getErrorMessage([&] { server.setField("/bmc/fans/7", 1); }),
                HasSubstr("/bmc/fans/7: array index 7 is out of range"));
    // An empty value is null, which removes a field. Removing one that doesn't exist is an error.
    EXPECT_THAT(getErrorMessage([&] { server.setField("/bmc/x", {}); }), HasSubstr("/bmc/x: key 'x' not found"));
    EXPECT_THAT(getErrorMessage([&] { server.setField("bmc", 1); }),
                HasSubstr("JSON pointer must be empty or begin with '/'"));
    // The default value also determines the expected type: 0 asks for a number, but the log entry
    // is a string.
    EXPECT_THAT(getErrorMessage([&] { server.getField("/bmc/log/1", 0); }),
                "/bmc/log/1: type must be number, but is string");

    // Removing an element of a list moves up those behind it, so the fan with speed 40 becomes the
    // first. The index "-" of a JSON pointer stands for the place after the last element, so 5 is
    // appended.
    server.setField("/bmc/fans/0", {});
    server.setField("/bmc/fans/-", 5);
    EXPECT_EQ(server.getField("/bmc/fans"), Json::parse(R"([{"speed": 40}, 5])"));
}

TEST_F(MachineTest, KeepsAllChangesOfSeveralThreads)
{
    server.start(file);
    std::array<std::jthread, 4> writers;
    for (auto& writer : writers) {
        writer = std::jthread([&] {
            // Reading the size and appending are two separate calls, so two threads may append the
            // same number. That is why the test checks the length and not the values: 2 fans + 4
            // threads * 25 = 102.
            for (int i = 0; i < 25; ++i)
                server.setField("/bmc/fans/-", server.getField("/bmc/fans").size());
        });
    }
    std::ranges::for_each(writers, &std::jthread::join);
    EXPECT_EQ(server.getField("/bmc/fans").size(), 102);
}

TEST_F(MachineTest, ReturnsErrorCodesOfFailures)
{
    EXPECT_EQ(server.getFailureCode("BMC_open", "97"), std::nullopt);
    server.setField("/failures/BMC_sensor_read", {{"Fan 1", -11}, {"*", 5}});
    // An entry for the exact name comes before "*", which covers the remaining names of the same
    // operation but not other operations.
    EXPECT_EQ(server.getFailureCode("BMC_sensor_read", "Fan 1"), -11);
    EXPECT_EQ(server.getFailureCode("BMC_sensor_read", "Fan 2"), 5);
    EXPECT_EQ(server.getFailureCode("BMC_open", "97"), std::nullopt);
}

// Returns the output of the tool dmidecode for the SMBIOS tables of the simulated server.
std::string runDmidecode()
{
    auto const tables = host::resolvePath("/sys/firmware/dmi/tables/");
    auto const dump = host::resolvePath("/tmp/dump");
    // dmidecode expects a dump to begin with the entry point. The entry point of SMBIOS 2.x has 31
    // bytes, so the added zero byte places the tables at offset 32.
    writeFile(dump, readFile(tables + "smbios_entry_point") + '\0' + readFile(tables + "DMI"));
    // Error output is included, so that complaints of dmidecode are also seen by the search for
    // words such as "BAD INDEX".
    return runShell("PATH=$PATH:/usr/sbin dmidecode --from-dump '" + dump + "' 2>&1").first;
}

TEST_F(MachineTest, ProvidesSmbiosTables)
{
    server.start(fs::path(MACHINES) / "rack-server.json");
    EXPECT_THAT(runDmidecode(),
                AllOf(HasSubstr("SMBIOS 2.7 present"), HasSubstr("Product Name: Kestrel R24"),
                      HasSubstr("UUID: 5a4d5652-0024-4b32-8001-02005e100001"), HasSubstr("Type: Rack Mount Chassis"),
                      HasSubstr("Socket Designation: Proc 2"), HasSubstr("Status: Populated, Enabled"),
                      HasSubstr("L3 Cache Handle: 0x0017"), HasSubstr("Installed Size: 20 M"),
                      HasSubstr("Locator: PROC 2 DIMM 6"), HasSubstr("Bus Address: 0000:0e:00.0"),
                      HasSubstr("String 1: Product ID: R24-2P-64"), HasSubstr("End Of Table")));
    EXPECT_THAT(runDmidecode(), Not(testing::ContainsRegex("Wrong|Invalid|BAD INDEX|TRUNCATED|BROKEN")));

    server.setField("/smbios/system/productName", "Kestrel R26");
    // The bytes expected below follow from this: type 221 is DD, the length is 4 bytes of header +
    // 2 bytes of data = 06, and the handle 77 is 004D with its low byte first.
    server.setField("/smbios/other", {{"type", 221}, {"handle", 77}, {"bytes", "01 02"}, {"strings", {"one", "two"}}});
    EXPECT_THAT(runDmidecode(), AllOf(HasSubstr("Product Name: Kestrel R26"), HasSubstr("DD 06 4D 00 01 02")));

    server.setField("/smbios", {});
    EXPECT_FALSE(fs::exists(host::resolvePath("/sys/firmware/dmi/tables/DMI")));
}

TEST_F(MachineTest, ProvidesPciFunctions)
{
    server.start(Json{{"pci",
                       {{"02:1f.3", {{"vendorId", "0x1A2B"}, {"deviceId", "0x3C4D"}, {"subVendorId", "0x5A56"}}},
                        {"0b:00.0", {{"vendorId", "0x5A4D"}, {"deviceId", 1}}}}}});
    auto const tree = host::resolvePath("/proc/bus/pci/");
    // The first column contains the bus and then device * 8 + function: for 02:1f.3 this is 0x1F *
    // 8 + 3 = 0xFB. Vendor and device follow as four digits each, so the device 1 becomes 0001.
    EXPECT_THAT(readFile(tree + "devices"),
                AllOf(testing::StartsWith("02fb\t1a2b3c4d\t0\t"), HasSubstr("\n0b00\t5a4d0001\t0\t")));
    auto const configuration = readFile(tree + "02/1f.3");
    EXPECT_EQ(configuration.size(), 256);
    // PCI configuration space stores numbers with the low byte first: the vendor at offset 0, the
    // device at offset 2 and, checked next, the subsystem's vendor at offset 0x2C.
    EXPECT_EQ(configuration.substr(0, 4), "\x2B\x1A\x4D\x3C");
    EXPECT_EQ(configuration.substr(0x2C, 2), "\x56\x5A");

    server.setField("/pci/02:1f.3", {});
    EXPECT_FALSE(fs::exists(tree + "02/1f.3"));
    EXPECT_THAT(readFile(tree + "devices"), testing::StartsWith("0b00"));
}

TEST_F(MachineTest, ProvidesNamesInterfacesAndFiles)
{
    // The second file's path tries to climb out with "..". It must still end up as /etc/cim/key
    // inside the server's folder, where it is read below.
    server.start(Json::parse(R"({"host": {
        "name": "srv1", "system": {"machine": "ia64", "release": "5.1"},
        "interfaces": [{"name": "lo", "loopback": true}, {"name": "vmk0", "mac": "02:00:5E:10:00:01"}],
        "files": {"/tmp/ZMV.heartbeats": "", "/../../etc/cim/key": "secret"}}})"));
    // Exactly enough for "srv1" and its terminating zero. With a size of 4 the zero no longer
    // fits, and the call fails instead of cutting the name off.
    char name[5];
    EXPECT_EQ(host::getHostName(name, sizeof name), 0);
    EXPECT_STREQ(name, "srv1");
    EXPECT_EQ(host::getHostName(name, 4), -1);
    EXPECT_EQ(errno, ENAMETOOLONG);
    utsname system;
    EXPECT_EQ(host::getSystemName(system), 0);
    EXPECT_STREQ(system.machine, "ia64");
    EXPECT_STREQ(system.nodename, "srv1");
    auto const interfaces = host::getNetworkInterfaces();
    ASSERT_EQ(interfaces.size(), 2);
    EXPECT_TRUE(interfaces[0].loopback);
    EXPECT_THAT(interfaces[1].macAddress, testing::ElementsAre(2, 0, 0x5E, 0x10, 0, 1));

    EXPECT_EQ(readFile(host::resolvePath("/etc/cim/key")), "secret");
    EXPECT_TRUE(fs::exists(host::resolvePath("/tmp/ZMV.heartbeats")));
    // In a JSON pointer, "~1" stands for a slash within a name, so this removes the field
    // "/tmp/ZMV.heartbeats" and the file with it.
    server.setField("/host/files/~1tmp~1ZMV.heartbeats", {});
    EXPECT_FALSE(fs::exists(host::resolvePath("/tmp/ZMV.heartbeats")));

    for (auto const* operation : {"gethostname", "uname", "interfaces"})
        server.setField(std::string("/failures/") + operation, {{"*", EIO}});
    // Still holds ENAMETOOLONG from the call above.
    errno = 0;
    EXPECT_EQ(host::getHostName(name, sizeof name), -1);
    EXPECT_EQ(errno, EIO);
    EXPECT_EQ(host::getSystemName(system), -1);
    EXPECT_TRUE(host::getNetworkInterfaces().empty());
}

// The thread of this test works every two minutes, and also whenever it is woken. The test wakes the thread once. Then
// it moves the clock forward by two hours, in which the thread must work 60 times.
TEST(ClockTest, WakesThreadEachTimeItsSleepEnds)
{
    using namespace std::chrono_literals;
    std::atomic<int> workCount = 0;
    // Declared before the thread, as is the counter. The thread's destructor, which requests the
    // stop and joins, therefore runs first, while both still exist.
    host::IntervalTimer timer;
    std::jthread const thread([&](std::stop_token const& stop) {
        while (timer.sleep(120s, stop))
            ++workCount;
    });
    // The thread may not have reached its first sleep yet. The wake must count even then, as
    // exactly one round of work is expected.
    timer.wake();
    auto& clock = machine::Clock::current();
    clock.waitUntilAllSleep();
    EXPECT_EQ(workCount, 1);
    auto const startTime = host::getMonotonicSeconds();
    clock.advance(2h);
    // 2 h / 120 s = 60 rounds, plus the one after wake().
    EXPECT_EQ(workCount, 61);
    // Not an exact comparison, because the clock also moves on in real time.
    EXPECT_GE(host::getMonotonicSeconds() - startTime, 2h);
}

TEST(ClockTest, StandsStillWhileThreadWorks)
{
    using namespace std::chrono_literals;
    auto& clock = machine::Clock::current();
    // The start value can't be mistaken for the expected 0, so the test also fails if the thread
    // never works.
    std::chrono::nanoseconds workDuration = 1h;
    host::IntervalTimer timer;
    std::jthread const thread([&](std::stop_token const& stop) {
        while (timer.sleep(120s, stop)) {
            auto const startTime = clock.now();
            // This sleep is real and bypasses the timer, so the simulated clock regards the thread
            // as working. If the clock ran on meanwhile, the difference would be at least 1 ms.
            std::this_thread::sleep_for(1ms);
            workDuration = clock.now() - startTime;
        }
    });
    clock.advance(120s);
    EXPECT_EQ(workDuration, 0ns);
}

// If the hardware or the object manager doesn't respond, a provider that ends leaves its thread behind.
TEST(ClockTest, IgnoresHangingThreadThatWasRequestedToStop)
{
    using namespace std::chrono_literals;
    std::binary_semaphore isHanging(0);
    std::binary_semaphore canContinue(0);
    host::IntervalTimer timer;
    std::jthread thread([&](std::stop_token const& stop) {
        while (timer.sleep(120s, stop)) {
            isHanging.release();
            canContinue.acquire();
        }
    });
    timer.wake();
    // The stop must be requested while the thread hangs in its work, not while it sleeps;
    // otherwise it would simply end.
    isHanging.acquire();
    thread.request_stop();
    // Runs in another thread so that the wait can be limited to 10 seconds.
    auto const waiting = std::async(std::launch::async, [] { machine::Clock::current().waitUntilAllSleep(); });
    EXPECT_EQ(waiting.wait_for(10s), std::future_status::ready);
    // Needed even if the check above fails, because the thread's destructor joins and would
    // otherwise wait forever.
    canContinue.release();
}

// The test moves the clock forward until 10 milliseconds before the end of the sleep. The thread must wake after the
// remaining 10 milliseconds of real time.
TEST(ClockTest, AlsoRunsInRealTime)
{
    using namespace std::chrono_literals;
    std::binary_semaphore woken(0);
    host::IntervalTimer timer;
    std::jthread const thread([&](std::stop_token const& stop) {
        while (timer.sleep(1h, stop))
            woken.release();
    });
    machine::Clock::current().advance(1h - 10ms);
    EXPECT_TRUE(woken.try_acquire_for(10s));
}

} // namespace
