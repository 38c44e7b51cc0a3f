// Tests of the memory adapters. Depending on the server, the adapters get their data from the ROM, from SMBIOS or from
// the BMC.
#include "Bytes.h"
#include "Clock.h"
#include "HexText.h"
#include "LogCapture.h"
#include "Machine.h"
#include "MemoryMRA.h"
#include "Records.h"

#include <gmock/gmock.h>

#include <sstream>

using machine::Clock;
using machine::Json;
using machine::Machine;
using testing::ElementsAre;

namespace {

using Board = MemoryMRAMemBoardSlotObject;
using Module = MemoryMRAMemModuleSlotObject;
using Set = MemoryMRARedundancySetObject;

Logger const logger("test");

// Calls a getter of a record. If the record lacks the value, returns 0 or an empty value.
template <class Value, class Object>
Value getValueOrDefault(std::type_identity_t<Object> const& object, int (Object::*getter)(Value&) const)
{
    return getValue(object, getter).value_or(Value());
}

// Describes the operational status of a memory board or module in one or two words.
char const* describeState(auto const& object)
{
    std::vector<unsigned short> codes;
    object.getOperationalStatus(codes);
    if (codes.empty())
        return "no status";
    return codes[0] == 0 ? "unknown" : codes[0] != 2 ? "bad" : codes.size() > 1 ? "idle" : "ok";
}

// Returns a line for each memory board, such as "1 ok 8192/16384: 1 ok 8192, 2 bad 8192, 3 -". The line contains the
// number and the state of the board, its available and its total memory in MB, and then the number, the state and the
// size of each module. A socket without a module has "-" instead.
std::string describeBoards()
{
    MemoryBoardSlotMRA adapter(logger);
    std::ostringstream text;
    for (auto const& board : readAllRecords(adapter, logger)) {
        text << getValueOrDefault<unsigned short>(board, &Board::getNumber) << " " << describeState(board) << " "
             << getValueOrDefault<int>(board, &Board::getAvailableMemory) << "/"
             << getValueOrDefault<int>(board, &Board::getTotalMemory);
        for (char const* separator = ": "; auto const& module : board.memModuleSlots) {
            text << std::exchange(separator, ", ")
                 << getValueOrDefault<unsigned short>(module, &Module::getSocketNumber) << " ";
            if (auto const size = getValueOrDefault<unsigned long long>(module, &Module::getCapacity))
                text << describeState(module) << " " << size;
            else
                text << "-";
        }
        text << "\n";
    }
    return text.str();
}

// Returns a string such as "2 Mirrored, Lockstep wanted", which contains the redundancy status, the current memory mode
// and the configured memory mode.
std::string describeRedundancy()
{
    MemoryRedundancySetMRA adapter(logger);
    Set set;
    if (adapter.getFirstData(false, set) != 0)
        return "none";
    return std::to_string(getValueOrDefault<unsigned short>(set, &Set::getRedundancyStatus)) + " " +
           getValueOrDefault<std::string>(set, &Set::getCurrentConfiguration) + ", " +
           getValueOrDefault<std::string>(set, &Set::getTargetConfiguration) + " wanted";
}

// Tests of servers that can report the state of their memory. The library reads this state from the ROM of the server.
// It calls the ROM of machines/blade-server.json directly, and that of machines/rack-server.json through the management
// processor.
class MonitoredMemoryTest : public testing::Test {
protected:
    ~MonitoredMemoryTest() override { memoryMRA_UnloadMRI(); }

    // Starts a simulated server from a file in machines/. `changes` is a JSON object with the fields to be changed.
    void startServer(char const* file, char const* changes = "{}")
    {
        auto& server = Machine::current();
        server.start(std::filesystem::path(MACHINES) / file);
        auto description = server.getField("");
        description.merge_patch(Json::parse(changes));
        server.start(description);
        memoryMRA_LoadMRI();
        // Wait until the library has checked the memory for the first time, and forget the changes that it has found.
        Clock::current().waitUntilAllSleep();
        gIsMemoryUpdated();
    }
    void setField(char const* pointer, char const* value) { Machine::current().setField(pointer, Json::parse(value)); }

    // Moves the clock forward by two minutes, after which the library checks the memory. Returns whether the library
    // has found a change.
    bool waitTwoMinutesAndCheckForChange()
    {
        Clock::current().advance(std::chrono::seconds(120));
        return gIsMemoryUpdated();
    }
};

} // namespace

TEST_F(MonitoredMemoryTest, IsReadFromRom)
{
    startServer("rack-server.json");
    EXPECT_EQ(describeBoards(), "1 ok 32768/32768: 1 ok 8192, 2 ok 8192, 3 ok 8192, 4 ok 8192, 5 -, 6 -\n"
                                "2 ok 32768/32768: 1 ok 8192, 2 ok 8192, 3 ok 8192, 4 ok 8192, 5 -, 6 -\n");
    EXPECT_EQ(describeRedundancy(), "2 Advanced ECC, Advanced ECC wanted");
    startServer("blade-server.json");
    EXPECT_EQ(describeBoards(), "1 ok 4096/8192: 1 ok 4096, 2 ok 4096, 3 -, 4 -\n"
                                "2 ok 4096/8192: 1 ok 4096, 2 ok 4096, 3 -, 4 -\n");
    EXPECT_EQ(describeRedundancy(), "2 Mirrored, Mirrored wanted");
}

TEST_F(MonitoredMemoryTest, IsReadAgainWhenBmcCountsMoreErrors)
{
    startServer("rack-server.json");
    setField("/memory/modules/2/1/fault", "1");
    setField("/memory/modules/2/1/spd", "\"01 02\"");
    EXPECT_FALSE(waitTwoMinutesAndCheckForChange());
    auto const errors = "/bmc/sensors/Memory Errors/value";
    setField(errors, "3");
    LogCapture log("");
    EXPECT_TRUE(waitTwoMinutesAndCheckForChange());
    EXPECT_THAT(log.takeLines(), testing::HasSubstr("Updated m_MemErrorCount from IPMI is 3\n"));
    EXPECT_FALSE(gIsMemoryUpdated());
    EXPECT_EQ(describeBoards().substr(describeBoards().find('\n') + 1),
              "2 bad 32768/32768: 1 bad 8192, 2 ok 8192, 3 ok 8192, 4 ok 8192, 5 -, 6 -\n");
    setField(errors, "0");
    EXPECT_FALSE(waitTwoMinutesAndCheckForChange());
    setField(errors, "3");
    EXPECT_FALSE(waitTwoMinutesAndCheckForChange());
}

// In this test, the BMC counts an error before the ROM can report the state of the module.
TEST_F(MonitoredMemoryTest, IsReadAgainUntilRomRespondsAfterError)
{
    startServer("rack-server.json");
    auto const previousBoards = describeBoards();
    setField("/memory/modules/2/1", "null");
    setField("/bmc/sensors/Memory Errors/value", "3");
    EXPECT_TRUE(waitTwoMinutesAndCheckForChange());
    EXPECT_EQ(describeBoards(), previousBoards);
    setField("/memory/modules/2/1", R"({"present": true, "inUse": true, "fault": 1})");
    EXPECT_TRUE(waitTwoMinutesAndCheckForChange());
    EXPECT_THAT(describeBoards(), testing::HasSubstr("2 bad 32768/32768: 1 bad 8192, 2 ok"));
    EXPECT_FALSE(waitTwoMinutesAndCheckForChange());
}

// If reading the state of a module fails twice in a row, the state becomes unknown. But a module that was bad before
// stays bad.
TEST_F(MonitoredMemoryTest, HasUnknownStateIfRomStopsResponding)
{
    startServer("blade-server.json", R"({"memory": {"modules": {"1": {"1": {"fault": 1}}}}})");
    auto const previousBoards = describeBoards();
    EXPECT_THAT(previousBoards, testing::StartsWith("1 ok 4096/8192: 1 bad 4096, 2 ok 4096"));
    setField("/failures/callRom", R"({"*": -1})");
    EXPECT_FALSE(waitTwoMinutesAndCheckForChange());
    EXPECT_TRUE(waitTwoMinutesAndCheckForChange());
    EXPECT_THAT(describeBoards(), testing::StartsWith("1 unknown 4096/8192: 1 bad 4096, 2 unknown 4096, 3 -"));
    EXPECT_EQ(describeRedundancy(), "0 Mirrored, Mirrored wanted");
    EXPECT_FALSE(waitTwoMinutesAndCheckForChange());
    setField("/failures", "{}");
    EXPECT_TRUE(waitTwoMinutesAndCheckForChange());
    EXPECT_EQ(describeBoards(), previousBoards);
    EXPECT_EQ(describeRedundancy(), "2 Mirrored, Mirrored wanted");
}

TEST_F(MonitoredMemoryTest, DerivesRedundancyFromModeAndStatus)
{
    struct {
        int mode;
        int status;
        char const* redundancy;
    } const cases[] = {
        {0x88, 1, "2 Online Spare, Mirrored wanted"}, {5, 3, "3 Online Spare, Mirrored wanted"},
        {0x87, 1, "2 Mirrored, Mirrored wanted"},     {7, 2, "2 Mirrored, Mirrored wanted"},
        {1, 0, "2 Advanced ECC, Mirrored wanted"},    {1, 1, "3 Advanced ECC, Mirrored wanted"},
        {1, 2, "3 Advanced ECC, Mirrored wanted"},    {9, 0, "2 Lockstep, Mirrored wanted"},
        {9, 3, "3 Lockstep, Mirrored wanted"},        {6, 2, "3 Advanced ECC, Mirrored wanted"},
        {4, 7, "3 Advanced ECC, Mirrored wanted"},
    };
    for (auto const& [mode, status, expected] : cases) {
        SCOPED_TRACE(std::to_string(mode) + " " + std::to_string(status));
        auto const changes = Json{{"memory", {{"mode", mode}, {"status", status}}}}.dump();
        startServer("blade-server.json", changes.c_str());
        EXPECT_EQ(describeRedundancy(), expected);
    }
    startServer("blade-server.json", R"({"memory": {"mode": 6, "configuredMode": null, "status": null}})");
    EXPECT_EQ(describeRedundancy(), "0 Unknown, Unknown wanted");
}

TEST_F(MonitoredMemoryTest, IsUpdatedAfterEventsOfRom)
{
    struct {
        char const* events;
        char const* boardStates;
        char const* redundancy;
    } const cases[] = {
        {R"({"code": 1, "board": 2, "dimm": 1})", "ok bad", "2 Mirrored"},
        {R"({"code": 1, "board": 2, "dimm": 255, "wholeBoard": true})", "ok ok", "2 Mirrored"},
        {R"({"code": 2, "subCode": 2, "board": 1, "dimm": 1})", "bad ok", "3 Mirrored"},
        {R"({"code": 1, "board": 2, "dimm": 1}, {"code": 2, "subCode": 2, "board": 1, "dimm": 1})", "bad bad",
         "3 Mirrored"},
        {R"({"code": 2, "subCode": 2, "board": 1, "dimm": 1}, {"code": 2, "subCode": 4, "board": 1, "dimm": 1})",
         "ok ok", "3 Mirrored"},
        {R"({"code": 3}, {"code": 6}, {"code": 1, "board": 2, "dimm": 1})", "ok ok", "2 Mirrored"},
    };
    for (auto const& [events, boardStates, expected] : cases) {
        SCOPED_TRACE(events);
        startServer("blade-server.json", R"({"memory": {"status": 2}})");
        setField("/memory/events", ("[" + std::string(events) + "]").c_str());
        EXPECT_TRUE(waitTwoMinutesAndCheckForChange());
        MemoryBoardSlotMRA adapter(logger);
        EXPECT_EQ(describeState(*adapter[0]) + std::string(" ") + describeState(*adapter[1]), boardStates);
        EXPECT_THAT(describeRedundancy(), testing::StartsWith(expected));
    }
}

// In this test, the memory is mirrored, but the boards don't form groups that mirror each other. When a module fails
// and the copy of its data is used instead, only the board of this module becomes bad. All other boards become OK, even
// if they were bad before.
TEST_F(MonitoredMemoryTest, HasOnlyOneBadBoardAfterFailoverWithoutBoardGroups)
{
    startServer("blade-server.json", R"({"memory": {"groups": [], "status": 2}})");
    setField("/memory/events",
             R"([{"code": 1, "board": 2, "dimm": 1}, {"code": 2, "subCode": 2, "board": 1, "dimm": 1}])");
    EXPECT_TRUE(waitTwoMinutesAndCheckForChange());
    EXPECT_THAT(describeBoards(), testing::HasSubstr("2 ok"));
    // Make the service 0214 fail, which returns all groups of boards. Newer ROMs don't support it. Instead, they have a
    // service that returns one group in each call.
    setField("/failures/callRom", R"({"0214": -1})");
    setField("/memory/events", R"([{"code": 2, "subCode": 2, "board": 2, "dimm": 1}])");
    EXPECT_TRUE(waitTwoMinutesAndCheckForChange());
    EXPECT_THAT(describeBoards(), testing::StartsWith("1 ok"));
}

TEST_F(MonitoredMemoryTest, UpdatesSpdAfterEvents)
{
    auto const readFirstSpdBytes = [] {
        MemoryBoardSlotMRA adapter(logger);
        auto const spd = getValueOrDefault<std::vector<unsigned char>>(adapter[0]->memModuleSlots[0], &Module::getSpd);
        return std::vector<int>(spd.begin(), spd.begin() + std::min<size_t>(spd.size(), 2));
    };
    startServer("blade-server.json");
    EXPECT_THAT(readFirstSpdBytes(), ElementsAre(0x92, 0x11));
    struct {
        int operation;
        int firstByte;
    } const cases[] = {{0, 0x92}, {1, 0x0F}, {2, 0x9F}, {3, 0x02}, {4, 0xA1}, {5, 0x83}, {6, 0x42}, {7, 0x92}};
    for (auto const& [operation, firstByte] : cases) {
        startServer("blade-server.json");
        Machine::current().setField("/memory/events/-", {{"code", 8},
                                                         {"board", 1},
                                                         {"dimm", 1},
                                                         {"operation", operation},
                                                         {"operand", 0x0F},
                                                         {"secondOperand", 0x40}});
        EXPECT_TRUE(waitTwoMinutesAndCheckForChange());
        EXPECT_THAT(readFirstSpdBytes(), ElementsAre(firstByte, 0x11)) << operation;
    }
}

// Until the ROM responds, the adapters return what SMBIOS contains about the memory. When the ROM begins to respond,
// the library reports a change of the memory.
TEST_F(MonitoredMemoryTest, ReportsChangeWhenRomBeginsToRespond)
{
    startServer("blade-server.json", R"({"failures": {"callRom": {"*": -1}}})");
    EXPECT_THAT(describeBoards(),
                testing::StartsWith("1 unknown 8192/8192: 1 unknown 4096, 2 unknown 4096, 3 -, 4 -\n"));
    EXPECT_EQ(describeRedundancy(), "0 Unknown, Unknown wanted");
    EXPECT_FALSE(waitTwoMinutesAndCheckForChange());

    setField("/memory/modules/1/2", "null");
    setField("/failures", "{}");
    EXPECT_TRUE(waitTwoMinutesAndCheckForChange());
    EXPECT_THAT(describeBoards(), testing::StartsWith("1 unknown 6144/8192: 1 ok 4096, 2 unknown 4096, 3 -, 4 -\n"));
    EXPECT_EQ(describeRedundancy(), "2 Mirrored, Mirrored wanted");
    EXPECT_FALSE(waitTwoMinutesAndCheckForChange());

    setField("/memory/modules/1/2", R"({"present": true, "inUse": true})");
    EXPECT_TRUE(waitTwoMinutesAndCheckForChange());
    EXPECT_THAT(describeBoards(), testing::StartsWith("1 ok 6144/8192: 1 ok 4096, 2 ok 4096, 3 -, 4 -\n"));
    EXPECT_FALSE(waitTwoMinutesAndCheckForChange());
}

// Usually, the library reads the state of the memory only after an error. Depending on the server, errors are reported
// by the error counter of the BMC or by events of the ROM. In this test, the counter or the events can't be read.
TEST_F(MonitoredMemoryTest, IsReadInEachCheckIfErrorReportsCannotBeRead)
{
    struct {
        char const* file;
        char const* failures;
        bool failsFromTheStart;
    } const cases[] = {
        {"rack-server.json", R"({"BMC_sensor_read": {"Memory Errors": -11}})", false},
        {"rack-server.json", R"({"BMC_sensor_read": {"Memory Errors": -11}})", true},
        {"rack-server.json", R"({"BMC_open": {"*": 5}})", true},
        {"blade-server.json", R"({"callRom": {"0A01": -1}})", false},
        {"blade-server.json", R"({"callRom": {"0A01": -1}})", true},
    };
    for (auto const& [file, failures, failsFromTheStart] : cases) {
        SCOPED_TRACE(file + std::string(failures));
        startServer(file, failsFromTheStart ? Json{{"failures", Json::parse(failures)}}.dump().c_str() : "{}");
        setField("/failures", failures);
        EXPECT_FALSE(waitTwoMinutesAndCheckForChange());
        setField("/memory/modules/1/2/fault", "1");
        EXPECT_TRUE(waitTwoMinutesAndCheckForChange());
        EXPECT_THAT(describeBoards(), testing::HasSubstr(", 2 bad"));
        EXPECT_FALSE(waitTwoMinutesAndCheckForChange());
    }
}

TEST_F(MonitoredMemoryTest, ReportsErrorThatOccurredBeforeBmcResponded)
{
    for (auto const* failures : {R"({"BMC_open": {"*": 5}})", R"({"BMC_sensor_read": {"Memory Errors": -11}})"}) {
        startServer("rack-server.json", (R"({"failures": )" + std::string(failures) + "}").c_str());
        setField("/memory/modules/1/2/fault", "1");
        setField("/bmc/sensors/Memory Errors/value", "1");
        setField("/failures", "{}");
        EXPECT_TRUE(waitTwoMinutesAndCheckForChange()) << failures;
        EXPECT_THAT(describeBoards(), testing::StartsWith("1 bad 32768/32768: 1 ok 8192, 2 bad")) << failures;
        EXPECT_FALSE(waitTwoMinutesAndCheckForChange()) << failures;
    }
}

// A board becomes bad if one of its modules becomes bad while the suite is running. But if a module is already bad when
// the suite starts, its board stays OK. In this test, the BMC can't be opened, so all modules are read again in each
// check. This must not change the board.
TEST_F(MonitoredMemoryTest, HasNoBadBoardIfModuleWasFaultyFromTheStart)
{
    startServer("rack-server.json",
                R"({"failures": {"BMC_open": {"*": 5}}, "memory": {"modules": {"1": {"1": {"fault": 1}}}}})");
    EXPECT_FALSE(waitTwoMinutesAndCheckForChange());
    EXPECT_THAT(describeBoards(), testing::StartsWith("1 ok 32768/32768: 1 bad 8192, 2 ok"));
    setField("/memory/modules/1/1/fault", "0");
    EXPECT_TRUE(waitTwoMinutesAndCheckForChange());
    EXPECT_THAT(describeBoards(), testing::StartsWith("1 ok 32768/32768: 1 ok 8192, 2 ok"));
}

// If one half of the mirrored memory fails, the other half takes over, and the memory is no longer redundant. Only an
// event of the ROM reports this. If two attempts in a row to read the events fail, the library assumes that an impaired
// mirror is no longer redundant.
TEST_F(MonitoredMemoryTest, LosesRedundancyIfMirrorIsImpairedAndEventsCannotBeRead)
{
    startServer("blade-server.json");
    setField("/failures/callRom", R"({"0A01": -1})");
    setField("/memory/status", "2");
    waitTwoMinutesAndCheckForChange();
    EXPECT_THAT(describeRedundancy(), testing::StartsWith("2 Mirrored"));
    EXPECT_TRUE(waitTwoMinutesAndCheckForChange());
    EXPECT_THAT(describeRedundancy(), testing::StartsWith("3 Mirrored"));
    setField("/failures", "{}");
    EXPECT_TRUE(waitTwoMinutesAndCheckForChange());
    EXPECT_THAT(describeRedundancy(), testing::StartsWith("2 Mirrored"));
}

TEST_F(MonitoredMemoryTest, KeepsBadBoardWhenBmcBeginsToRespond)
{
    startServer("blade-server.json", R"({"failures": {"BMC_open": {"98": 5}}})");
    setField("/memory/events", R"([{"code": 1, "board": 2, "dimm": 1}])");
    EXPECT_TRUE(waitTwoMinutesAndCheckForChange());
    setField("/failures", "{}");
    EXPECT_FALSE(waitTwoMinutesAndCheckForChange());
    EXPECT_THAT(describeBoards(), testing::HasSubstr("2 bad"));
}

// If the BMC has a sensor that counts memory errors, the ROM numbers the modules of each processor separately.
// Without this sensor, the ROM numbers all modules of the server consecutively.
TEST_F(MonitoredMemoryTest, IsNumberedConsecutivelyWithoutErrorCounter)
{
    auto const* const modulesInOneSequence =
        R"({"0": {"1": {"present": true, "inUse": true}, "2": {}, "3": {"present": true, "fault": 2}, "4": {}}})";
    auto const makeDescriptionChanges = [&](std::string const& bmc) {
        return R"({"bmc": )" + bmc + R"(, "memory": {"modules": )" + modulesInOneSequence +
               R"(}, "smbios": {"dimmLocations": [
            {"type17Handle": 111, "boardNumber": 255, "dimmNumber": 1, "processorNumber": 1},
            {"type17Handle": 115, "boardNumber": 255, "dimmNumber": 2, "processorNumber": 1},
            {"type17Handle": 121, "boardNumber": 255, "dimmNumber": 3, "processorNumber": 2},
            {"type17Handle": 125, "boardNumber": 255, "dimmNumber": 4, "processorNumber": 2}]}})";
    };
    auto const* const expectedBoards = "1 ok 8192/8192: 1 ok 8192, 2 -\n2 ok 0/8192: 3 bad 8192, 4 -\n";
    startServer("rack-server.json", makeDescriptionChanges(R"({"sensors": {"Memory Errors": {"oem": null}}})").c_str());
    EXPECT_EQ(describeBoards(), expectedBoards);
    setField("/memory/modules/0/1/fault", "1");
    EXPECT_TRUE(waitTwoMinutesAndCheckForChange()) << "without an error counter, the modules are read in each check";
    EXPECT_THAT(describeBoards(), testing::StartsWith("1 bad 8192/8192: 1 bad"));

    startServer("rack-server.json", makeDescriptionChanges(R"({"reachable": false})").c_str());
    EXPECT_EQ(describeBoards(), expectedBoards);
    setField("/memory/modules", R"({"1": {"1": {"present": true}, "2": {}}, "2": {"3": {}, "4": {}}})");
    setField("/bmc/reachable", "true");
    EXPECT_TRUE(waitTwoMinutesAndCheckForChange());
    EXPECT_EQ(describeBoards(), "1 ok 0/8192: 1 idle 8192, 2 -\n2 ok 0/0: 3 -, 4 -\n");
}

// When a module fails, a spare module replaces it, so the size of the available memory stays the same. In this test,
// the ROM can't report the state of the last socket, which is empty. This must not affect the size.
TEST_F(MonitoredMemoryTest, KeepsAvailableSizeWhenSpareModuleTakesOver)
{
    startServer(
        "blade-server.json",
        R"({"memory": {"mode": 0, "modules": {"2": {"1": {"inUse": false}, "2": {"inUse": false}, "4": null}}}})");
    auto const previousBoards = describeBoards();
    EXPECT_EQ(previousBoards,
              "1 ok 4096/8192: 1 idle 4096, 2 idle 4096, 3 -, 4 -\n2 ok 0/8192: 1 idle 4096, 2 idle 4096, 3 -, 4 -\n");
    setField("/memory/modules/1/1", R"({"present": true, "fault": 2})");
    setField("/memory/events", R"([{"code": 4}])");
    EXPECT_TRUE(waitTwoMinutesAndCheckForChange());
    EXPECT_THAT(describeBoards(), testing::StartsWith("1 ok 4096/8192: 1 bad 4096"));
}

namespace {

// Starts a server whose ROM can't report the state of the memory. `architecture` is the architecture of the processors.
// `devices` is a list of memory sockets with their SMBIOS fields. By default, each socket contains a module of 8 GB.
// `otherStructures` contains further fields of the section "smbios".
void startServerWithSmbios(char const* architecture, char const* devices, char const* otherStructures = "{}")
{
    auto smbios = Json::parse(otherStructures);
    smbios["physMemoryArrays"] = {{{"handle", 1000}, {"use", 3}}, {{"handle", 1001}, {"use", 5}}};
    for (int handle = 1; auto& device : Json::parse(devices)) {
        Json record = {{"handle", handle++}, {"physMemoryArrayHandle", 1000}, {"size", 8192}, {"formFactor", 9}};
        record.merge_patch(device);
        smbios["memoryDevices"].push_back(record);
    }
    Machine::current().start(
        Json{{"host", {{"system", {{"machine", architecture}}}}}, {"smbios", smbios}, {"bmc", Json::object()}});
}

} // namespace

TEST(SmbiosMemoryTest, DerivesBoardsFromLocations)
{
    struct {
        char const* description;
        char const* devices;
        char const* locations; // for each memory socket, the numbers of its board, of the socket and of its processor
        char const* boards;
        bool areProcessors; // whether the boards represent processors
    } const cases[] = {
        {"processors", "[{}, {\"size\": 0}, {}]", "[[255, 1, 1], [255, 2, 1], [255, 1, 2]]",
         "1 ok 8192/8192: 1 ok 8192, 2 -\n2 ok 8192/8192: 1 ok 8192\n", true},
        {"boards that are not numbered consecutively", "[{}, {}, {}]", "[[3, 1, 0], [1, 1, 0], [3, 2, 0]]",
         "3 ok 16384/16384: 1 ok 8192, 2 ok 8192\n1 ok 8192/8192: 1 ok 8192\n", false},
        {"boards of processors", "[{}]", "[[2, 5, 1]]", "2 ok 8192/8192: 5 ok 8192\n", false},
        {"the system board", "[{}]", "[[255, 5, 0]]", "0 ok 8192/8192: 5 ok 8192\n", false},
        {"different ways to describe the size",
         R"([{"size": 32767, "extendedSize": 65536}, {"size": 33280}, {"formFactor": 13}, {"formFactor": 15},
              {"size": 32767}])",
         "[[1, 1, 0], [1, 2, 0], [1, 3, 0], [1, 4, 0], [1, 5, 0]]",
         "1 ok 106495/106495: 1 ok 65536, 2 -, 3 -, 4 ok 8192, 5 ok 32767\n", false},
        {"texts instead of location records", R"([{"deviceLocator": "PROC 2 DIMM 3"}, {"deviceLocator": "DIMM_A1"},
                                                 {"deviceLocator": "DIMM_A2"}])",
         "[]", "2 ok 8192/8192: 3 ok 8192\n0 ok 16384/16384: 1 ok 8192, 2 ok 8192\n", true},
        {"texts without the number of a board", R"([{"deviceLocator": "DIMM 1"}, {"deviceLocator": "DIMM 2"}])", "[]",
         "0 ok 16384/16384: 1 ok 8192, 2 ok 8192\n", true},
        {"a flash chip, which is ignored", R"([{}, {"physMemoryArrayHandle": 1001}])", "[[1, 1, 0]]",
         "1 ok 8192/8192: 1 ok 8192\n", false},
        {"a flash chip and no location records",
         R"([{"deviceLocator": "PROC 1 DIMM 1"}, {"physMemoryArrayHandle": 1001}])", "[]",
         "1 ok 8192/8192: 1 ok 8192\n", true},
    };
    for (auto const& [description, devices, places, expected, areProcessors] : cases) {
        SCOPED_TRACE(description);
        Json locations = Json::array();
        for (int device = 1; auto const& place : Json::parse(places))
            locations.push_back({{"type17Handle", device++},
                                 {"boardNumber", place[0]},
                                 {"dimmNumber", place[1]},
                                 {"processorNumber", place[2]}});
        startServerWithSmbios("x86_64", devices, Json{{"dimmLocations", locations}}.dump().c_str());
        EXPECT_EQ(describeBoards(), expected);
        EXPECT_EQ(gMem_UseProcessorNumbers() != 0, areProcessors);
        EXPECT_FALSE(gSystemIsLMG());
    }
}

TEST(SmbiosMemoryTest, DerivesLocationsFromTextsIfProcessorsAreNotX86)
{
    struct {
        char const* locator;
        char const* bank;
        char const* moduleLocation;
        char const* boardLocation;
        int processor; // 0: the module belongs to no processor
    } const cases[] = {
        {"DIMM 0A", "", "79-FF-0A-00-FF-FF-FF-FF", "7A-FF-FF-00-FF-FF-FF-FF", 0},
        {"Board 2, DIMM 0A", "", "79-FF-0A-02-FF-FF-FF-FF", "7A-FF-FF-02-FF-FF-FF-FF", 0},
        {"CPU 1, Riser 2, Slot 123", "", "79-03-12-02-FF-FF-FF-FF", "7A-FF-FF-02-FF-FF-FF-FF", 0},
        {"Riser 2, CPU 1,Slot 123", "", "79-03-12-02-FF-FF-FF-FF", "7A-FF-FF-02-FF-FF-FF-FF", 0},
        {"Blade 3, CPU 1, Slot 012", "", "79-02-01-01-03-FF-FF-FF", "7A-FF-FF-FF-03-FF-FF-FF", 1},
        {"Cell 2 Dimm 0A", "3", "79-FF-A3-FF-02-FF-FF-FF", "7A-FF-FF-FF-02-FF-FF-FF", 0},
        {"Cell 2 Dimm 0A", "?", "", "", 0},
        {"Somewhere", "", "", "", 0},
    };
    for (auto const& [locator, bank, moduleLocation, boardLocation, processor] : cases) {
        SCOPED_TRACE(locator);
        startServerWithSmbios("ia64",
                              Json::array({{{"deviceLocator", locator}, {"bankLocator", bank}}}).dump().c_str());
        MemoryBoardSlotMRA adapter(logger);
        ASSERT_EQ(adapter.GetCount(), 1U);
        auto const& socket = adapter[0]->memModuleSlots.at(0);
        EXPECT_EQ(getValueOrDefault<std::string>(*adapter[0], &Board::getSlotPhysLoc), boardLocation);
        EXPECT_EQ(getValueOrDefault<std::string>(socket, &Module::getSlotPhysLoc), moduleLocation);
        EXPECT_EQ(getValueOrDefault<unsigned char>(socket, &Module::getProcNumber), processor);
    }
}

// The locations of these modules contain no board number. The module with an unknown location gets a board of its own.
// The modules after it must be on one board together.
TEST(SmbiosMemoryTest, AssignsModulesAfterUnknownLocationToOneBoard)
{
    startServerWithSmbios("ia64",
                          R"([{"deviceLocator": "DIMM 01"}, {"deviceLocator": "?"}, {"deviceLocator": "DIMM 02"},
                              {"deviceLocator": "DIMM 03"}])");
    EXPECT_THAT(describeBoards(), testing::EndsWith("1 ok 16384/16384: 2 ok 8192, 3 ok 8192\n"));
}

// In this test, SMBIOS lists the modules of two boards alternately.
TEST(SmbiosMemoryTest, ListsEachBoardOnce)
{
    auto const* const expected = "1 ok 12288/12288: 1 ok 8192, 2 ok 4096\n2 ok 10240/10240: 1 ok 8192, 2 ok 2048\n";
    startServerWithSmbios("ia64", R"([{"deviceLocator": "Board 1, DIMM 01"}, {"deviceLocator": "Board 2, DIMM 01"},
                                      {"deviceLocator": "Board 1, DIMM 02", "size": 4096},
                                      {"deviceLocator": "Board 2, DIMM 02", "size": 2048}])");
    EXPECT_EQ(describeBoards(), expected);
    startServerWithSmbios("ia64", R"([{}, {}, {"size": 4096}, {"size": 2048}])", R"({"dimmLocations": [
        {"type17Handle": 1, "boardNumber": 1, "dimmNumber": 1}, {"type17Handle": 2, "boardNumber": 2, "dimmNumber": 1},
        {"type17Handle": 3, "boardNumber": 1, "dimmNumber": 2}, {"type17Handle": 4, "boardNumber": 2, "dimmNumber": 2}]})");
    EXPECT_EQ(describeBoards(), expected);
}

namespace {

// Makes the SPD data with which a memory module describes itself. `parts` contains strings of bytes with their offsets
// in this data. All other bytes are 0.
std::string makeSpd(std::initializer_list<std::pair<size_t, std::string>> parts)
{
    std::array<uint8_t, 256> bytes = {};
    for (auto const& [offset, part] : parts)
        std::ranges::copy(part, bytes.begin() + offset);
    return toHexDigits(bytes, " ");
}

// Returns a line for each memory module, such as "DIMM 1A: AC2G 0004030201 21 72 4/266". The line contains the label,
// the part number, the serial number, the type, the total width, the cycle time in ns and the maximum speed in MHz.
std::string describeModules()
{
    MemoryBoardSlotMRA adapter(logger);
    std::ostringstream text;
    for (unsigned int i = 0; i < adapter.GetCount(); ++i) {
        for (auto const& module : adapter[i]->memModuleSlots)
            text << getValueOrDefault<std::string>(module, &Module::getBankLabel) << ": "
                 << getValueOrDefault<std::string>(module, &Module::getPartNumber) << " "
                 << getValueOrDefault<std::string>(module, &Module::getSerialNumber) << " "
                 << getValueOrDefault<unsigned short>(module, &Module::getMemoryType) << " "
                 << getValueOrDefault<unsigned short>(module, &Module::getTotalWidth) << " "
                 << getValueOrDefault<unsigned int>(module, &Module::getSpeed) << "/"
                 << getValueOrDefault<unsigned int>(module, &Module::getMaxMemSpeed) << "\n";
    }
    return text.str();
}

unsigned long long readOsMemoryInMB()
{
    MemoryOsMemoryMRA adapter(logger);
    MemoryMRAOsMemoryObject memory;
    return adapter.getFirstData(false, memory) == 0
               ? getValueOrDefault<unsigned long long>(memory, &MemoryMRAOsMemoryObject::getNumberOfBlocks) >> 20
               : 0;
}

} // namespace

TEST(BmcMemoryTest, IsReadFromInventoryRecords)
{
    Json const frus = {
        {"Riser 1", {{"entity", 8}, {"location", "72-FF-FF-01"}, {"product", "Riser"}}},
        {"DIMM 1A",
         {{"entity", 32},
          {"location", "74-FF-1A-01"},
          {"memoryKind", 2},
          {"megabytes", 2048},
          {"damaged", true},
          {"spd",
           makeSpd({{2, "\x08"}, {6, "\x48"}, {9, "\x3D"}, {73, "AC2G-266-AND-SO-ON"}, {95, "\x01\x02\x03\x04"}})}}},
        {"DIMM 1B",
         {{"entity", 32},
          {"location", "74-FF-1B-01"},
          {"memoryKind", 3},
          {"megabytes", 4096},
          {"spd", makeSpd({{122, "\x0A"}, {128, "AC4G\n"}})}}},
        {"DIMM 2A", {{"entity", 32}, {"location", "74-FF-2A-02"}, {"memoryKind", 2}, {"megabytes", 1024}}},
        {"Fan", {{"entity", 29}}}};
    Json const host = {{"system", {{"machine", "ia64"}}}};
    Machine::current().start(Json{{"host", host}, {"bmc", {{"frus", frus}}}});
    EXPECT_EQ(describeBoards(), "1 ok 6144/6144: 26 ok 2048, 27 ok 4096\n2 ok 1024/1024: 42 ok 1024\n");
    EXPECT_EQ(describeModules(), "DIMM 1A: AC2G-266-AND-SO-ON 0004030201 21 72 4/266\n"
                                 "DIMM 1B: AC4G 000000000a 24 0 0/0\n"
                                 "DIMM 2A:   0 0 0/0\n");
    EXPECT_EQ(readOsMemoryInMB(), 7168U);

    startServerWithSmbios("ia64", R"([{"deviceLocator": "Board 1, DIMM 1A", "partNumber": "P", "serialNumber": "S"}])");
    Machine::current().setField("/bmc", {{"frus", frus}});
    EXPECT_THAT(describeBoards(), testing::StartsWith("1 ok 8192/8192: 26 ok 8192, 27 -\n"));
    EXPECT_THAT(describeModules(), testing::StartsWith("Board 1, DIMM 1A: AC2G-266-AND-SO-ON 0004030201 21 0 4/266\n"));
}

// The BMC reports that the modules are on two boards. According to SMBIOS, the complete blade server is one board.
TEST(BmcMemoryTest, IsAssignedToBoardsOfSmbios)
{
    startServerWithSmbios("ia64", R"([{"deviceLocator": "Blade 3, CPU 1, Slot 012"},
                                      {"deviceLocator": "Blade 3, CPU 2, Slot 012"}])");
    Machine::current().setField("/bmc", Json::parse(R"({"isBlade": true, "frus": {
        "DIMM 1": {"entity": 32, "location": "74-02-01-01-03", "memoryKind": 3, "megabytes": 8192},
        "DIMM 2": {"entity": 32, "location": "74-02-01-02-03", "memoryKind": 3, "megabytes": 8192}}})"));
    EXPECT_EQ(describeBoards(), "0 ok 16384/16384: 18 ok 8192, 18 ok 8192\n");
}

TEST(BmcMemoryTest, CanBeOnBoardWithoutNumber)
{
    Json const module = {{"entity", 32}, {"location", "74-FF-1A"}, {"memoryKind", 3}, {"megabytes", 4096}};
    Json const riser = {{"entity", 8}, {"location", "72"}, {"product", "Riser"}};
    for (auto const& frus : {Json{{"DIMM", module}}, Json{{"A riser", riser}, {"DIMM", module}}}) {
        Machine::current().start(Json{{"host", {{"system", {{"machine", "ia64"}}}}}, {"bmc", {{"frus", frus}}}});
        EXPECT_EQ(describeBoards(), "0 ok 4096/4096: 26 ok 4096\n") << frus;
    }
}

TEST(BmcMemoryTest, IsReadFromCells)
{
    auto description = Json::parse(R"({
        "host": {"system": {"machine": "ia64"}},
        "bmc": {"product": "0x1000", "partition": 1, "cells": {
            "2": {"partition": 1, "location": "90-FF-FF-FF-02-FF-FF-01", "dimms": [
                {"id": 10, "sizeExponent": 12, "kind": 1}, {"id": 11, "kind": 3}, {"id": 12, "marker": 255},
                {"id": 13, "sizeExponent": 200, "kind": 1}]},
            "3": {"partition": 2, "location": "90-FF-FF-FF-03-FF-FF-01", "dimms": [{"id": 10, "sizeExponent": 12}]}}}
    })");
    Machine::current().start(description);
    EXPECT_EQ(describeBoards(), "0 ok 4096/4096: 10 ok 4096, 11 -, 13 -\n");
    EXPECT_EQ(readOsMemoryInMB(), 4096U);
}
