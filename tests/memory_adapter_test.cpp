// The server's memory as the adapters tell it: from the ROM, the firmware's tables or the BMC.
#include "Bytes.h"
#include "Clock.h"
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

// A getter's value, or an empty one when there is none.
template <class Value, class Object>
Value get(std::type_identity_t<Object> const& object, int (Object::*getter)(Value&) const)
{
    return getValue(object, getter).value_or(Value());
}

char const* stateOf(auto const& object)
{
    std::vector<unsigned short> codes;
    object.getOperationalStatus(codes);
    if (codes.empty())
        return "untold";
    return codes[0] == 0 ? "unknown" : codes[0] != 2 ? "bad" : codes.size() > 1 ? "idle" : "ok";
}

// A line for each board: "1 ok 8192/16384: 1 ok 8192, 2 bad 8192, 3 -". The first size is what is available.
std::string boards()
{
    MemoryBoardSlotMRA adapter(logger);
    std::ostringstream text;
    for (auto const& board : readAllRecords(adapter, logger)) {
        text << get<unsigned short>(board, &Board::getNumber) << " " << stateOf(board) << " "
             << get<int>(board, &Board::getAvailableMemory) << "/" << get<int>(board, &Board::getTotalMemory);
        for (char const* separator = ": "; auto const& module : board.memModuleSlots) {
            text << std::exchange(separator, ", ") << get<unsigned short>(module, &Module::getSocketNumber) << " ";
            if (auto const size = get<unsigned long long>(module, &Module::getCapacity))
                text << stateOf(module) << " " << size;
            else
                text << "-";
        }
        text << "\n";
    }
    return text.str();
}

// "2 Mirrored, Lockstep wanted": the status, the mode in force and the configured one.
std::string redundancy()
{
    MemoryRedundancySetMRA adapter(logger);
    Set set;
    if (adapter.getFirstData(false, set) != 0)
        return "none";
    return std::to_string(get<unsigned short>(set, &Set::getRedundancyStatus)) + " " +
           get<std::string>(set, &Set::getCurrentConfiguration) + ", " +
           get<std::string>(set, &Set::getTargetConfiguration) + " wanted";
}

// A server whose ROM is watched.
class WatchedMemory : public testing::Test {
protected:
    ~WatchedMemory() override { memoryMRA_UnloadMRI(); }

    void start(char const* machine, char const* differences = "{}")
    {
        auto& server = Machine::current();
        server.start(std::filesystem::path(MACHINES) / machine);
        auto facts = server.getField("");
        facts.merge_patch(Json::parse(differences));
        server.start(facts);
        memoryMRA_LoadMRI();
        Clock::current().waitUntilAllSleep();
        gIsMemoryUpdated();
    }
    void set(char const* pointer, char const* fact) { Machine::current().setField(pointer, Json::parse(fact)); }

    // Whether the next look finds a change.
    bool changes()
    {
        Clock::current().advance(std::chrono::seconds(120));
        return gIsMemoryUpdated();
    }
};

} // namespace

TEST_F(WatchedMemory, IsToldByTheRom)
{
    start("rack-server.json");
    EXPECT_EQ(boards(), "1 ok 32768/32768: 1 ok 8192, 2 ok 8192, 3 ok 8192, 4 ok 8192, 5 -, 6 -\n"
                        "2 ok 32768/32768: 1 ok 8192, 2 ok 8192, 3 ok 8192, 4 ok 8192, 5 -, 6 -\n");
    EXPECT_EQ(redundancy(), "2 Advanced ECC, Advanced ECC wanted");
    start("blade-server.json");
    EXPECT_EQ(boards(), "1 ok 4096/8192: 1 ok 4096, 2 ok 4096, 3 -, 4 -\n"
                        "2 ok 4096/8192: 1 ok 4096, 2 ok 4096, 3 -, 4 -\n");
    EXPECT_EQ(redundancy(), "2 Mirrored, Mirrored wanted");
}

TEST_F(WatchedMemory, ChangesWhenTheBmcCountsAnotherError)
{
    start("rack-server.json");
    set("/memory/modules/2/1/fault", "1");
    set("/memory/modules/2/1/spd", "\"01 02\"");
    EXPECT_FALSE(changes());
    auto const errors = "/bmc/sensors/Memory Errors/value";
    set(errors, "3");
    LogCapture log("");
    EXPECT_TRUE(changes());
    EXPECT_THAT(log.takeLines(), testing::HasSubstr("Updated m_MemErrorCount from IPMI is 3\n"));
    EXPECT_FALSE(gIsMemoryUpdated());
    EXPECT_EQ(boards().substr(boards().find('\n') + 1),
              "2 bad 32768/32768: 1 bad 8192, 2 ok 8192, 3 ok 8192, 4 ok 8192, 5 -, 6 -\n");
    set(errors, "0");
    EXPECT_FALSE(changes());
    set(errors, "3");
    EXPECT_FALSE(changes());
}

// The ROM has no answer at the moment when the BMC counts the error.
TEST_F(WatchedMemory, ChangesWhenTheRomAnswersAfterAnError)
{
    start("rack-server.json");
    auto const before = boards();
    set("/memory/modules/2/1", "null");
    set("/bmc/sensors/Memory Errors/value", "3");
    EXPECT_TRUE(changes());
    EXPECT_EQ(boards(), before);
    set("/memory/modules/2/1", R"({"present": true, "inUse": true, "fault": 1})");
    EXPECT_TRUE(changes());
    EXPECT_THAT(boards(), testing::HasSubstr("2 bad 32768/32768: 1 bad 8192, 2 ok"));
    EXPECT_FALSE(changes());
}

// What is bad stays so, what was well is unknown when the ROM has failed to tell of it twice in a row.
TEST_F(WatchedMemory, IsUnknownWhenTheRomFallsSilent)
{
    start("blade-server.json", R"({"memory": {"modules": {"1": {"1": {"fault": 1}}}}})");
    auto const before = boards();
    EXPECT_THAT(before, testing::StartsWith("1 ok 4096/8192: 1 bad 4096, 2 ok 4096"));
    set("/failures/callRom", R"({"*": -1})");
    EXPECT_FALSE(changes());
    EXPECT_TRUE(changes());
    EXPECT_THAT(boards(), testing::StartsWith("1 unknown 4096/8192: 1 bad 4096, 2 unknown 4096, 3 -"));
    EXPECT_EQ(redundancy(), "0 Mirrored, Mirrored wanted");
    EXPECT_FALSE(changes());
    set("/failures", "{}");
    EXPECT_TRUE(changes());
    EXPECT_EQ(boards(), before);
    EXPECT_EQ(redundancy(), "2 Mirrored, Mirrored wanted");
}

TEST_F(WatchedMemory, HasARedundancyByModeAndStatus)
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
        auto const facts = Json{{"memory", {{"mode", mode}, {"status", status}}}}.dump();
        start("blade-server.json", facts.c_str());
        EXPECT_EQ(redundancy(), expected);
    }
    start("blade-server.json", R"({"memory": {"mode": 6, "configuredMode": null, "status": null}})");
    EXPECT_EQ(redundancy(), "0 Unknown, Unknown wanted");
}

TEST_F(WatchedMemory, FollowsTheEventsOfTheRom)
{
    struct {
        char const* events;
        char const* states; // of the boards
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
    for (auto const& [events, states, expected] : cases) {
        SCOPED_TRACE(events);
        start("blade-server.json", R"({"memory": {"status": 2}})");
        set("/memory/events", ("[" + std::string(events) + "]").c_str());
        EXPECT_TRUE(changes());
        MemoryBoardSlotMRA adapter(logger);
        EXPECT_EQ(stateOf(*adapter[0]) + std::string(" ") + stateOf(*adapter[1]), states);
        EXPECT_THAT(redundancy(), testing::StartsWith(expected));
    }
}

TEST_F(WatchedMemory, MayMirrorNoBoards)
{
    start("blade-server.json", R"({"memory": {"groups": [], "status": 2}})");
    set("/memory/events", R"([{"code": 1, "board": 2, "dimm": 1}, {"code": 2, "subCode": 2, "board": 1, "dimm": 1}])");
    EXPECT_TRUE(changes());
    EXPECT_THAT(boards(), testing::HasSubstr("2 ok"));
    // Newer ROMs tell of one group a call.
    set("/failures/callRom", R"({"0214": -1})");
    set("/memory/events", R"([{"code": 2, "subCode": 2, "board": 2, "dimm": 1}])");
    EXPECT_TRUE(changes());
    EXPECT_THAT(boards(), testing::StartsWith("1 ok"));
}

TEST_F(WatchedMemory, KeepsWhatModulesSayOfThemselves)
{
    auto const begin = [] {
        MemoryBoardSlotMRA adapter(logger);
        auto const spd = get<std::vector<unsigned char>>(adapter[0]->memModuleSlots[0], &Module::getSpd);
        return std::vector<int>(spd.begin(), spd.begin() + std::min<size_t>(spd.size(), 2));
    };
    start("blade-server.json");
    EXPECT_THAT(begin(), ElementsAre(0x92, 0x11));
    struct {
        int operation;
        int byte;
    } const cases[] = {{0, 0x92}, {1, 0x0F}, {2, 0x9F}, {3, 0x02}, {4, 0xA1}, {5, 0x83}, {6, 0x42}, {7, 0x92}};
    for (auto const& [operation, byte] : cases) {
        start("blade-server.json");
        Machine::current().setField("/memory/events/-", {{"code", 8},
                                                         {"board", 1},
                                                         {"dimm", 1},
                                                         {"operation", operation},
                                                         {"operand", 0x0F},
                                                         {"secondOperand", 0x40}});
        EXPECT_TRUE(changes());
        EXPECT_THAT(begin(), ElementsAre(byte, 0x11)) << operation;
    }
}

// The firmware's tables tell what there is until the ROM answers; what it answers late is a change.
TEST_F(WatchedMemory, IsKnownOnceTheRomAnswers)
{
    start("blade-server.json", R"({"failures": {"callRom": {"*": -1}}})");
    EXPECT_THAT(boards(), testing::StartsWith("1 unknown 8192/8192: 1 unknown 4096, 2 unknown 4096, 3 -, 4 -\n"));
    EXPECT_EQ(redundancy(), "0 Unknown, Unknown wanted");
    EXPECT_FALSE(changes());

    set("/memory/modules/1/2", "null");
    set("/failures", "{}");
    EXPECT_TRUE(changes());
    EXPECT_THAT(boards(), testing::StartsWith("1 unknown 6144/8192: 1 ok 4096, 2 unknown 4096, 3 -, 4 -\n"));
    EXPECT_EQ(redundancy(), "2 Mirrored, Mirrored wanted");
    EXPECT_FALSE(changes());

    set("/memory/modules/1/2", R"({"present": true, "inUse": true})");
    EXPECT_TRUE(changes());
    EXPECT_THAT(boards(), testing::StartsWith("1 ok 6144/8192: 1 ok 4096, 2 ok 4096, 3 -, 4 -\n"));
    EXPECT_FALSE(changes());
}

// Through the BMC's counter or the ROM's events.
TEST_F(WatchedMemory, IsAskedWhileNobodyTellsOfErrors)
{
    struct {
        char const* machine;
        char const* failures;
        bool isSilentFromTheStart;
    } const cases[] = {
        {"rack-server.json", R"({"BMC_sensor_read": {"Memory Errors": -11}})", false},
        {"rack-server.json", R"({"BMC_sensor_read": {"Memory Errors": -11}})", true},
        {"rack-server.json", R"({"BMC_open": {"*": 5}})", true},
        {"blade-server.json", R"({"callRom": {"0A01": -1}})", false},
        {"blade-server.json", R"({"callRom": {"0A01": -1}})", true},
    };
    for (auto const& [machine, failures, isSilentFromTheStart] : cases) {
        SCOPED_TRACE(machine + std::string(failures));
        start(machine, isSilentFromTheStart ? Json{{"failures", Json::parse(failures)}}.dump().c_str() : "{}");
        set("/failures", failures);
        EXPECT_FALSE(changes());
        set("/memory/modules/1/2/fault", "1");
        EXPECT_TRUE(changes());
        EXPECT_THAT(boards(), testing::HasSubstr(", 2 bad"));
        EXPECT_FALSE(changes());
    }
}

TEST_F(WatchedMemory, HidesNoErrorFromBeforeTheBmcCouldBeAsked)
{
    for (auto const* failures : {R"({"BMC_open": {"*": 5}})", R"({"BMC_sensor_read": {"Memory Errors": -11}})"}) {
        start("rack-server.json", (R"({"failures": )" + std::string(failures) + "}").c_str());
        set("/memory/modules/1/2/fault", "1");
        set("/bmc/sensors/Memory Errors/value", "1");
        set("/failures", "{}");
        EXPECT_TRUE(changes()) << failures;
        EXPECT_THAT(boards(), testing::StartsWith("1 bad 32768/32768: 1 ok 8192, 2 bad")) << failures;
        EXPECT_FALSE(changes()) << failures;
    }
}

// What is wrong from the start is told of the modules alone, also when they are asked at each look.
TEST_F(WatchedMemory, HasNoBadBoardUntilSomethingHappens)
{
    start("rack-server.json",
          R"({"failures": {"BMC_open": {"*": 5}}, "memory": {"modules": {"1": {"1": {"fault": 1}}}}})");
    EXPECT_FALSE(changes());
    EXPECT_THAT(boards(), testing::StartsWith("1 ok 32768/32768: 1 bad 8192, 2 ok"));
    set("/memory/modules/1/1/fault", "0");
    EXPECT_TRUE(changes());
    EXPECT_THAT(boards(), testing::StartsWith("1 ok 32768/32768: 1 ok 8192, 2 ok"));
}

// Whether the mirror has taken over, only an event tells. One that can't be read changes nothing yet.
TEST_F(WatchedMemory, IsNoWholeMirrorWhenItIsImpairedAndNobodyTellsMore)
{
    start("blade-server.json");
    set("/failures/callRom", R"({"0A01": -1})");
    set("/memory/status", "2");
    changes();
    EXPECT_THAT(redundancy(), testing::StartsWith("2 Mirrored"));
    EXPECT_TRUE(changes());
    EXPECT_THAT(redundancy(), testing::StartsWith("3 Mirrored"));
    set("/failures", "{}");
    EXPECT_TRUE(changes());
    EXPECT_THAT(redundancy(), testing::StartsWith("2 Mirrored"));
}

TEST_F(WatchedMemory, StaysBadWhenTheBmcComesLate)
{
    start("blade-server.json", R"({"failures": {"BMC_open": {"98": 5}}})");
    set("/memory/events", R"([{"code": 1, "board": 2, "dimm": 1}])");
    EXPECT_TRUE(changes());
    set("/failures", "{}");
    EXPECT_FALSE(changes());
    EXPECT_THAT(boards(), testing::HasSubstr("2 bad"));
}

// Only a BMC that counts memory errors has a ROM that numbers modules by processor.
TEST_F(WatchedMemory, IsNumberedInOneRowByOlderRoms)
{
    auto const* const modules =
        R"({"0": {"1": {"present": true, "inUse": true}, "2": {}, "3": {"present": true, "fault": 2}, "4": {}}})";
    auto const facts = [&](std::string const& bmc) {
        return R"({"bmc": )" + bmc + R"(, "memory": {"modules": )" + modules + R"(}, "smbios": {"dimmLocations": [
            {"type17Handle": 111, "boardNumber": 255, "dimmNumber": 1, "processorNumber": 1},
            {"type17Handle": 115, "boardNumber": 255, "dimmNumber": 2, "processorNumber": 1},
            {"type17Handle": 121, "boardNumber": 255, "dimmNumber": 3, "processorNumber": 2},
            {"type17Handle": 125, "boardNumber": 255, "dimmNumber": 4, "processorNumber": 2}]}})";
    };
    auto const* const inOneRow = "1 ok 8192/8192: 1 ok 8192, 2 -\n2 ok 0/8192: 3 bad 8192, 4 -\n";
    start("rack-server.json", facts(R"({"sensors": {"Memory Errors": {"oem": null}}})").c_str());
    EXPECT_EQ(boards(), inOneRow);
    set("/memory/modules/0/1/fault", "1");
    EXPECT_TRUE(changes()) << "nobody ever tells of errors";
    EXPECT_THAT(boards(), testing::StartsWith("1 bad 8192/8192: 1 bad"));

    start("rack-server.json", facts(R"({"reachable": false})").c_str());
    EXPECT_EQ(boards(), inOneRow);
    set("/memory/modules", R"({"1": {"1": {"present": true}, "2": {}}, "2": {"3": {}, "4": {}}})");
    set("/bmc/reachable", "true");
    EXPECT_TRUE(changes());
    EXPECT_EQ(boards(), "1 ok 0/8192: 1 idle 8192, 2 -\n2 ok 0/0: 3 -, 4 -\n");
}

// The ROM doesn't tell of the last socket at all.
TEST_F(WatchedMemory, KeepsItsSizeWhenASpareTakesOver)
{
    start("blade-server.json",
          R"({"memory": {"mode": 0, "modules": {"2": {"1": {"inUse": false}, "2": {"inUse": false}, "4": null}}}})");
    auto const before = boards();
    EXPECT_EQ(before,
              "1 ok 4096/8192: 1 idle 4096, 2 idle 4096, 3 -, 4 -\n2 ok 0/8192: 1 idle 4096, 2 idle 4096, 3 -, 4 -\n");
    set("/memory/modules/1/1", R"({"present": true, "fault": 2})");
    set("/memory/events", R"([{"code": 4}])");
    EXPECT_TRUE(changes());
    EXPECT_THAT(boards(), testing::StartsWith("1 ok 4096/8192: 1 bad 4096"));
}

namespace {

// A server whose ROM offers nothing: its memory devices, each healthy and of 8 GB unless told otherwise, and what else
// its firmware tells.
void startWithFirmware(char const* machine, char const* devices, char const* others = "{}")
{
    auto smbios = Json::parse(others);
    smbios["physMemoryArrays"] = {{{"handle", 1000}, {"use", 3}}, {{"handle", 1001}, {"use", 5}}};
    for (int handle = 1; auto& device : Json::parse(devices)) {
        Json record = {{"handle", handle++}, {"physMemoryArrayHandle", 1000}, {"size", 8192}, {"formFactor", 9}};
        record.merge_patch(device);
        smbios["memoryDevices"].push_back(record);
    }
    Machine::current().start(
        Json{{"host", {{"system", {{"machine", machine}}}}}, {"smbios", smbios}, {"bmc", Json::object()}});
}

} // namespace

TEST(FirmwaresMemory, HasBoardsByTheRecordsOfItsPlaces)
{
    struct {
        char const* given;
        char const* devices;
        char const* locations; // board, number and processor of each device
        char const* boards;
        bool areProcessors;
    } const cases[] = {
        {"processors", "[{}, {\"size\": 0}, {}]", "[[255, 1, 1], [255, 2, 1], [255, 1, 2]]",
         "1 ok 8192/8192: 1 ok 8192, 2 -\n2 ok 8192/8192: 1 ok 8192\n", true},
        {"boards with a gap, in no order", "[{}, {}, {}]", "[[3, 1, 0], [1, 1, 0], [3, 2, 0]]",
         "3 ok 16384/16384: 1 ok 8192, 2 ok 8192\n1 ok 8192/8192: 1 ok 8192\n", false},
        {"boards of processors", "[{}]", "[[2, 5, 1]]", "2 ok 8192/8192: 5 ok 8192\n", false},
        {"the system board", "[{}]", "[[255, 5, 0]]", "0 ok 8192/8192: 5 ok 8192\n", false},
        {"sizes of all kinds",
         R"([{"size": 32767, "extendedSize": 65536}, {"size": 33280}, {"formFactor": 13}, {"formFactor": 15}])",
         "[[1, 1, 0], [1, 2, 0], [1, 3, 0], [1, 4, 0]]", "1 ok 73728/73728: 1 ok 65536, 2 -, 3 -, 4 ok 8192\n", false},
        {"texts in place of records", R"([{"deviceLocator": "PROC 2 DIMM 3"}, {"deviceLocator": "DIMM_A1"},
                                         {"deviceLocator": "DIMM_A2"}])",
         "[]", "2 ok 8192/8192: 3 ok 8192\n0 ok 16384/16384: 1 ok 8192, 2 ok 8192\n", true},
        {"a flash chip", R"([{}, {"physMemoryArrayHandle": 1001}])", "[[1, 1, 0]]", "1 ok 8192/8192: 1 ok 8192\n",
         false},
        {"a flash chip without records", R"([{"deviceLocator": "PROC 1 DIMM 1"}, {"physMemoryArrayHandle": 1001}])",
         "[]", "1 ok 8192/8192: 1 ok 8192\n", true},
    };
    for (auto const& [given, devices, places, expected, areProcessors] : cases) {
        SCOPED_TRACE(given);
        Json locations = Json::array();
        for (int device = 1; auto const& place : Json::parse(places))
            locations.push_back({{"type17Handle", device++},
                                 {"boardNumber", place[0]},
                                 {"dimmNumber", place[1]},
                                 {"processorNumber", place[2]}});
        startWithFirmware("x86_64", devices, Json{{"dimmLocations", locations}}.dump().c_str());
        EXPECT_EQ(boards(), expected);
        EXPECT_EQ(gMem_UseProcessorNumbers() != 0, areProcessors);
        EXPECT_FALSE(gSystemIsLMG());
    }
}

TEST(FirmwaresMemory, HasPlacesInTextsOnOtherServers)
{
    struct {
        char const* locator;
        char const* bank;
        char const* module; // where it is, and its board
        char const* board;
        int processor; // 0: none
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
    for (auto const& [locator, bank, module, board, processor] : cases) {
        SCOPED_TRACE(locator);
        startWithFirmware("ia64", Json::array({{{"deviceLocator", locator}, {"bankLocator", bank}}}).dump().c_str());
        MemoryBoardSlotMRA adapter(logger);
        ASSERT_EQ(adapter.GetCount(), 1U);
        auto const& socket = adapter[0]->memModuleSlots.at(0);
        EXPECT_EQ(get<std::string>(*adapter[0], &Board::getSlotPhysLoc), board);
        EXPECT_EQ(get<std::string>(socket, &Module::getSlotPhysLoc), module);
        EXPECT_EQ(get<unsigned char>(socket, &Module::getProcNumber), processor);
    }
}

// Modules after one whose place nobody understands share a board, too.
TEST(FirmwaresMemory, HasBoardsWithSomeModulesOutOfPlace)
{
    startWithFirmware("ia64", R"([{"deviceLocator": "DIMM 01"}, {"deviceLocator": "?"}, {"deviceLocator": "DIMM 02"},
                                  {"deviceLocator": "DIMM 03"}])");
    EXPECT_THAT(boards(), testing::EndsWith("1 ok 16384/16384: 2 ok 8192, 3 ok 8192\n"));
}

// The table lists the modules of several boards in turns.
TEST(FirmwaresMemory, HasEachBoardOnce)
{
    auto const* const expected = "1 ok 12288/12288: 1 ok 8192, 2 ok 4096\n2 ok 10240/10240: 1 ok 8192, 2 ok 2048\n";
    startWithFirmware("ia64", R"([{"deviceLocator": "Board 1, DIMM 01"}, {"deviceLocator": "Board 2, DIMM 01"},
                                  {"deviceLocator": "Board 1, DIMM 02", "size": 4096},
                                  {"deviceLocator": "Board 2, DIMM 02", "size": 2048}])");
    EXPECT_EQ(boards(), expected);
    startWithFirmware("ia64", R"([{}, {}, {"size": 4096}, {"size": 2048}])", R"({"dimmLocations": [
        {"type17Handle": 1, "boardNumber": 1, "dimmNumber": 1}, {"type17Handle": 2, "boardNumber": 2, "dimmNumber": 1},
        {"type17Handle": 3, "boardNumber": 1, "dimmNumber": 2}, {"type17Handle": 4, "boardNumber": 2, "dimmNumber": 2}]})");
    EXPECT_EQ(boards(), expected);
}

namespace {

// What a module says of itself: texts and bytes at their places.
std::string spd(std::initializer_list<std::pair<size_t, std::string>> parts)
{
    std::array<uint8_t, 256> bytes = {};
    for (auto const& [offset, part] : parts)
        std::ranges::copy(part, bytes.begin() + offset);
    return machine::toHexText(bytes);
}

std::string modules()
{
    MemoryBoardSlotMRA adapter(logger);
    std::ostringstream text;
    for (unsigned int i = 0; i < adapter.GetCount(); ++i) {
        for (auto const& module : adapter[i]->memModuleSlots)
            text << get<std::string>(module, &Module::getBankLabel) << ": "
                 << get<std::string>(module, &Module::getPartNumber) << " "
                 << get<std::string>(module, &Module::getSerialNumber) << " "
                 << get<unsigned short>(module, &Module::getMemoryType) << " "
                 << get<unsigned short>(module, &Module::getTotalWidth) << " "
                 << get<unsigned int>(module, &Module::getSpeed) << "/"
                 << get<unsigned int>(module, &Module::getMaxMemSpeed) << "\n";
    }
    return text.str();
}

unsigned long long osMemory()
{
    MemoryOsMemoryMRA adapter(logger);
    MemoryMRAOsMemoryObject memory;
    return adapter.getFirstData(false, memory) == 0
               ? get<unsigned long long>(memory, &MemoryMRAOsMemoryObject::getNumberOfBlocks) >> 20
               : 0;
}

} // namespace

TEST(BmcsMemory, IsListedInItsInventory)
{
    Json const frus = {
        {"Riser 1", {{"entity", 8}, {"location", "72-FF-FF-01"}, {"product", "Riser"}}},
        {"DIMM 1A",
         {{"entity", 32},
          {"location", "74-FF-1A-01"},
          {"memoryKind", 2},
          {"megabytes", 2048},
          {"damaged", true},
          {"spd", spd({{2, "\x08"}, {6, "\x48"}, {9, "\x3D"}, {73, "AC2G-266-AND-SO-ON"}, {95, "\x01\x02\x03\x04"}})}}},
        {"DIMM 1B",
         {{"entity", 32},
          {"location", "74-FF-1B-01"},
          {"memoryKind", 3},
          {"megabytes", 4096},
          {"spd", spd({{122, "\x0A"}, {128, "AC4G\n"}})}}},
        {"DIMM 2A", {{"entity", 32}, {"location", "74-FF-2A-02"}, {"memoryKind", 2}, {"megabytes", 1024}}},
        {"Fan", {{"entity", 29}}}};
    Json const host = {{"system", {{"machine", "ia64"}}}};
    Machine::current().start(Json{{"host", host}, {"bmc", {{"frus", frus}}}});
    EXPECT_EQ(boards(), "1 ok 6144/6144: 26 ok 2048, 27 ok 4096\n2 ok 1024/1024: 42 ok 1024\n");
    EXPECT_EQ(modules(), "DIMM 1A: AC2G-266-AND-SO-ON 0004030201 21 72 4/266\n"
                         "DIMM 1B: AC4G 000000000a 24 0 0/0\n"
                         "DIMM 2A:   0 0 0/0\n");
    EXPECT_EQ(osMemory(), 7168U);

    startWithFirmware("ia64", R"([{"deviceLocator": "Board 1, DIMM 1A", "partNumber": "P", "serialNumber": "S"}])");
    Machine::current().setField("/bmc", {{"frus", frus}});
    EXPECT_THAT(boards(), testing::StartsWith("1 ok 8192/8192: 26 ok 8192, 27 -\n"));
    EXPECT_THAT(modules(), testing::StartsWith("Board 1, DIMM 1A: AC2G-266-AND-SO-ON 0004030201 21 0 4/266\n"));
}

// The BMC tells of two boards where the firmware tells of one, that of the blade.
TEST(BmcsMemory, IsOnTheBoardsOfTheFirmware)
{
    startWithFirmware("ia64", R"([{"deviceLocator": "Blade 3, CPU 1, Slot 012"},
                                  {"deviceLocator": "Blade 3, CPU 2, Slot 012"}])");
    Machine::current().setField("/bmc", Json::parse(R"({"isBlade": true, "frus": {
        "DIMM 1": {"entity": 32, "location": "74-02-01-01-03", "memoryKind": 3, "megabytes": 8192},
        "DIMM 2": {"entity": 32, "location": "74-02-01-02-03", "memoryKind": 3, "megabytes": 8192}}})"));
    EXPECT_EQ(boards(), "0 ok 16384/16384: 18 ok 8192, 18 ok 8192\n");
}

TEST(BmcsMemory, MayBeOnABoardWithoutANumber)
{
    Json const module = {{"entity", 32}, {"location", "74-FF-1A"}, {"memoryKind", 3}, {"megabytes", 4096}};
    Json const riser = {{"entity", 8}, {"location", "72"}, {"product", "Riser"}};
    for (auto const& frus : {Json{{"DIMM", module}}, Json{{"A riser", riser}, {"DIMM", module}}}) {
        Machine::current().start(Json{{"host", {{"system", {{"machine", "ia64"}}}}}, {"bmc", {{"frus", frus}}}});
        EXPECT_EQ(boards(), "0 ok 4096/4096: 26 ok 4096\n") << frus;
    }
}

TEST(BmcsMemory, IsListedByCell)
{
    auto facts = Json::parse(R"({
        "host": {"system": {"machine": "ia64"}},
        "bmc": {"product": "0x1000", "partition": 1, "cells": {
            "2": {"partition": 1, "location": "90-FF-FF-FF-02-FF-FF-01", "dimms": [
                {"id": 10, "sizeExponent": 12, "kind": 1}, {"id": 11, "kind": 3}, {"id": 12, "marker": 255},
                {"id": 13, "sizeExponent": 200, "kind": 1}]},
            "3": {"partition": 2, "location": "90-FF-FF-FF-03-FF-FF-01", "dimms": [{"id": 10, "sizeExponent": 12}]}}}
    })");
    Machine::current().start(facts);
    EXPECT_EQ(boards(), "0 ok 4096/4096: 10 ok 4096, 11 -, 13 -\n");
    EXPECT_EQ(osMemory(), 4096U);
}
