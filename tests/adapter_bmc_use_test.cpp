// How the adapters treat the BMC and the management processor, seen by two of the test's own.
#include "CPUMRA.h"
#include "Clock.h"
#include "ComputerSystemLedMRA.h"
#include "ComputerSystemMRA.h"
#include "FanMRA.h"
#include "InventoryRecord.h"
#include "MPMRA.h"
#include "Machine.h"
#include "Records.h"
#include "SMIFMRI.h"
#include "SensorMRA.h"
#include "UnreadLog.h"
#include "ZELMRA.h"
#include "ZELtext.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <atomic>
#include <functional>
#include <future>
#include <limits>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <string>
#include <thread>
#include <utility>
#include <vector>

using machine::Json;
using machine::Machine;
using testing::ElementsAre;

namespace {

Logger const logger("test");
std::atomic<int> openHandles = 0;
bool isReachable = true;
bool hasSensors = true; // or hangs when their list is read
std::vector<SDR_entry_t> sensors;
uint8_t timesReset = 0; // since when it answers only new handles
int newestEntry = 3;    // of an event log that begins with this number
int entriesRead = 0;
std::string busy = "0";      // 1 for each of these questions that fails, again and again
std::chrono::seconds hang{}; // that long it takes to fail
int timesHung = 0;
std::function<void()> meanwhile;    // what another thread asks, once
std::function<void()> whileOpening; // the same
std::function<bool()> opens;        // asked by several threads; nothing: as the others tell
std::optional<int> hangingCommand;  // of the management processor's; nothing: all of them

int fail()
{
    machine::Clock::current().advance(hang);
    ++timesHung;
    if (auto const other = std::exchange(meanwhile, nullptr))
        other();
    return BMC_ERROR;
}

} // namespace

// These take the place of the BMC library's own.
int BMC_open(BMC_t* bmc, int, int lists)
{
    if (opens)
        return opens() ? (++openHandles, 0) : BMC_ERROR;
    constexpr int withSensors = 98;
    if (!isReachable || (lists == withSensors && !hasSensors))
        return fail();
    if (auto const other = std::exchange(whileOpening, nullptr))
        other();
    *bmc = {};
    bmc->sensors = sensors;
    bmc->partition = timesReset;
    ++openHandles;
    return 0;
}

void BMC_close(BMC_t*)
{
    --openHandles;
}

// Answers requests beyond the end with the newest entry. The first one is a shutdown, the others tell of no harm to a
// processor.
int BMC_ZEL_get_entry(BMC_t*, ZEL_entry_t* entry, int)
{
    constexpr int enough = 10000; // for a search without an end
    if (hang.count() > 0)
        return fail();
    if (busy[entriesRead++ % busy.size()] == '1' && entriesRead < enough)
        return BMC_ERROR;
    auto const number = std::clamp(entry->number, 3, newestEntry);
    *entry = {};
    entry->number = number;
    entry->severity = 3;
    entry->eventClass = number == 3 ? 14 : 5;
    entry->eventCode = 2;
    entry->data[0] = 2;
    entry->updateTime = std::numeric_limits<int32_t>::max();
    return 0;
}

int BMC_sensor_read(BMC_t* bmc, SDR_entry_t const*, BMC_reading_t* reading)
{
    reading->maskedStates = 1;
    return hang.count() > 0 || bmc->partition != timesReset ? fail() : 0;
}

int BMC_EV_get(BMC_t*, char const*, void*, unsigned short*)
{
    return hang.count() > 0 ? fail() : BMC_NO_SUCH_VARIABLE;
}

int BMC_FRU_read(BMC_t*, int, int, FRU_t*)
{
    return fail();
}

// Where there are sensors, there are lights, too.
int BMC_CmdRsp(BMC_t*, uint8_t const* request, int, uint8_t* response, int)
{
    response[0] = request[2];
    return hang.count() > 0 || sensors.empty() ? fail() : 0;
}

// A management processor that hangs, or does so only with one command.
bool SMIFMRI::getResponse(unsigned short command, void*, unsigned int, void*, unsigned int)
{
    return command != hangingCommand.value_or(command) || fail() == 0;
}

// Leaves no room for an end.
int ZEL_parse_entry(ZEL_entry_t const*, char* text, int size)
{
    std::fill_n(text, size, 'x');
    return 0;
}

TEST(BmcHandles, AreClosedAsOftenAsOpened)
{
    Machine::current().start(Json::parse(R"({"smbios": {"processors": {"socketPopulated": true}}})"));
    struct {
        char const* name;
        int openMeanwhile;
        std::function<std::shared_ptr<void>()> use; // gives what keeps a handle
    } const cases[] = {
        {"computer system", 0,
         [] {
             std::shared_ptr<ComputerSystemMRA> const adapter(computerSystemMRAFactory(logger));
             ComputerSystemMRADataObject data(logger);
             adapter->getFirstData(false, data);
             return adapter;
         }},
        {"LEDs", 1, [] { return std::shared_ptr<ComputerSystemLedMRA>(computerSystemLedMRAFactory(logger)); }},
        {"entries", 1, [] { return std::shared_ptr<ZELMRA>(ZELMRAFactory(logger)); }},
        {"log", 1, [] { return std::make_shared<ZELMRALog>(logger); }},
        {"processors", 0,
         [] {
             std::shared_ptr<CPUMRA> const adapter(cpuMRAFactory(logger));
             CPUMRADataObject cpu(logger);
             adapter->getFirstData(false, cpu);
             EXPECT_TRUE(getValue(cpu, &CPUMRADataObject::getVTStatus).has_value());
             return adapter;
         }},
        {"management processor", 0,
         [] {
             std::shared_ptr<MPMRA> const adapter(mpMRAFactory(logger));
             MPMRADataObject mp(logger);
             adapter->getFirstData(&mp);
             adapter->getUpdatedMPFW(&mp);
             return adapter;
         }},
    };
    for (auto const& [name, openMeanwhile, use] : cases) {
        for (bool const reachable : {true, false}) {
            SCOPED_TRACE(name + std::string(reachable ? "" : ", unreachable"));
            isReachable = reachable;
            auto const user = use();
            EXPECT_EQ(openHandles, reachable ? openMeanwhile : 0);
        }
        EXPECT_EQ(openHandles, 0) << name;
    }
}

TEST(Adapters, OpenTheBmcAtALaterUseWhenTheFirstFailed)
{
    Machine::current().start(Json::object());
    isReachable = false;
    std::unique_ptr<ComputerSystemLedMRA> const leds(computerSystemLedMRAFactory(logger));
    std::unique_ptr<FanMRA> const fans(fanMRAFactory(logger));
    std::unique_ptr<FanSubsystemMRA> const cooling(fanSubsystemMRAFactory(logger));
    std::unique_ptr<SensorMRA> const sensors(SensorMRAFactory(logger));
    std::unique_ptr<ZELMRA> const log(ZELMRAFactory(logger));
    ComputerSystemMRALedDataObject led(logger);
    FanMRADataObject fan(logger);
    FanMRASubsystemDataObject needs(logger);
    SensorMRADataObject* sensor = nullptr;
    ZELMRADataObject* entry = nullptr;
    struct {
        char const* name;
        std::function<int()> read;
        int resultWhenOpen;
    } const cases[] = {
        {"LEDs", [&] { return leds->getFirstData(false, led); }, 2},
        {"fans", [&] { return fans->getFirstData(false, &fan); }, 2},
        {"cooling", [&] { return cooling->getFirstData(false, &needs); }, 0},
        {"sensors", [&] { return sensors->getFirstData(&sensor); }, 2},
        {"event log", [&] { return log->getFirstData(&entry); }, 0},
    };
    for (auto const& [name, read, resultWhenOpen] : cases)
        EXPECT_EQ(read(), 3) << name;
    isReachable = true;
    for (auto const& [name, read, resultWhenOpen] : cases)
        EXPECT_EQ(read(), resultWhenOpen) << name;
    delete entry;
}

TEST(BmcThatHangs, LetsOneWaitForAll)
{
    Machine::current().start(Json::parse(R"({"smbios": {"processors": {"socketPopulated": true}}})"));
    std::unique_ptr<ZELMRA> const log(ZELMRAFactory(logger));
    std::unique_ptr<CPUMRA> const processors(cpuMRAFactory(logger));
    auto const pass = [&] {
        timesHung = 0;
        ZELMRADataObject* entry = nullptr;
        EXPECT_EQ(log->getFirstData(&entry), 3);
        CPUMRADataObject cpu(logger);
        EXPECT_EQ(processors->getFirstData(false, cpu), 0);
        std::unique_ptr<FanMRA> const fans(fanMRAFactory(logger));
        std::unique_ptr<MPMRA> const mp(mpMRAFactory(logger));
        MPMRADataObject data(logger);
        mp->getFirstData(&data);
        machine::Clock::current().advance(std::chrono::seconds(30));
        return timesHung;
    };
    hang = std::chrono::seconds(10);
    isReachable = false;
    EXPECT_EQ(pass(), 2) << "the first question, and whether the BMC can be opened";
    EXPECT_EQ(pass(), 1) << "half a minute later it is tried again";
    isReachable = true;
    EXPECT_EQ(pass(), 2) << "only the log hangs: an entry, and whether it tells its end";
    EXPECT_TRUE(ZMV::openBmc()) << "all else is asked";
    hang = {};
    ZELMRADataObject* entry = nullptr;
    EXPECT_EQ(log->getFirstData(&entry), 0);
    delete entry;
}

TEST(BmcThatHangs, IsTriedAgainByOneForAll)
{
    hang = std::chrono::seconds(30);
    isReachable = false;
    ZMV::openBmc();
    machine::Clock::current().advance(std::chrono::seconds(30));
    timesHung = 0;
    meanwhile = [] { std::jthread([] { ZMV::openBmc(); }); };
    ZMV::openBmc();
    EXPECT_EQ(timesHung, 1);
    machine::Clock::current().advance(std::chrono::seconds(25));
    ZMV::openBmc();
    EXPECT_EQ(timesHung, 1) << "it is left alone for as long as it was waited for";
    machine::Clock::current().advance(std::chrono::seconds(10));
    isReachable = true;
    for (int i = 0; i < 2; ++i)
        EXPECT_TRUE(ZMV::openBmc()) << "it answers all as soon as it answers one";
}

TEST(BmcThatLosesACommand, AnswersTheOthers)
{
    hang = std::chrono::seconds(30);
    isReachable = false;
    bool isOtherAnswered = false;
    meanwhile = [&] {
        isReachable = true;
        std::jthread([&] { isOtherAnswered = ZMV::openBmc() != nullptr; });
    };
    EXPECT_FALSE(ZMV::openBmc());
    EXPECT_TRUE(isOtherAnswered);
    EXPECT_TRUE(ZMV::openBmc()) << "it doesn't hang";
}

TEST(BmcThatLosesACommand, AnswersThoseWhoHaveWaited)
{
    std::mutex oneAtATime;
    std::atomic<int> asked = 0;
    opens = [&] {
        bool const isLost = ++asked == 1;
        std::lock_guard const lock(oneAtATime);
        while (asked < 2)
            std::this_thread::yield();
        std::this_thread::sleep_for(std::chrono::milliseconds(50)); // the others come meanwhile
        if (isLost)
            machine::Clock::current().advance(std::chrono::seconds(30));
        return !isLost;
    };
    std::vector<std::future<bool>> users;
    for (int i = 0; i < 5; ++i)
        users.push_back(std::async(std::launch::async, [] { return ZMV::openBmc() != nullptr; }));
    EXPECT_EQ(std::ranges::count_if(users, [](auto& user) { return user.get(); }), 4);
}

TEST(BmcThatHangs, IsProbedByOneForAll)
{
    hang = std::chrono::seconds(10);
    isReachable = false;
    auto const open = [] { EXPECT_FALSE(ZMV::openBmc(ZMV::BmcPreload::firmwareAndNics)); };
    meanwhile = [&] { std::jthread{open}; };
    open();
    EXPECT_EQ(timesHung, 3) << "both, and whether it can be opened at all";
}

TEST(BmcThatHangs, IsAskedTheMoreSeldomTheLongerItDoesSo)
{
    auto& clock = machine::Clock::current();
    hang = std::chrono::seconds(5);
    for (int time = 1; time <= 2; ++time) {
        isReachable = false;
        EXPECT_FALSE(ZMV::openBmc());
        isReachable = true;
        clock.advance(std::chrono::seconds(3));
        EXPECT_TRUE(ZMV::openBmc()) << "time " << time;
    }
    isReachable = false;
    timesHung = 0;
    auto const begin = clock.now();
    while (clock.now() - begin < std::chrono::minutes(10)) {
        ZMV::openBmc();
        clock.advance(std::chrono::seconds(1));
    }
    EXPECT_LT(timesHung, 30);
}

TEST(BmcThatHangs, LetsOneWaitForAllReadings)
{
    constexpr uint8_t fan = 4, light = 24;
    sensors = {{.recordType = 1, .sensorType = fan, .eventReadingType = 10},
               {.recordType = 1, .entityId = 23, .sensorType = light, .eventReadingType = 3}};
    std::unique_ptr<FanMRA> const fanAdapter(fanMRAFactory(logger));
    std::unique_ptr<ComputerSystemLedMRA> const lightAdapter(computerSystemLedMRAFactory(logger));
    std::unique_ptr<ComputerSystemMRA> const system(computerSystemMRAFactory(logger));
    auto const fans = readAllRecords(*fanAdapter, logger);
    auto const lights = readAllRecords(*lightAdapter, logger);
    EXPECT_EQ(fans.size(), 1);
    EXPECT_EQ(lights.size(), 4);

    hang = std::chrono::seconds(10);
    isReachable = false;
    getValue(fans.front(), &FanMRADataObject::getFanStatus);
    for (auto const& each : lights)
        getValue(each, &ComputerSystemMRALedDataObject::getComputerSystemLedState);
    ComputerSystemMRADataObject data(logger);
    system->updateSolutionInfo(data);
    BMC_t bmc;
    InventoryRecord(bmc, 1);
    EXPECT_EQ(timesHung, 2) << "the first question, and whether the BMC can be opened";
}

TEST(BmcThatHangs, AnswersOpenHandlesAfterOneSlowFailure)
{
    auto const bmc = ZMV::openBmc();
    BMC_reading_t reading;
    auto const read = [&] { return ZMV::callBmc(BMC_sensor_read, bmc.get(), nullptr, &reading) == 0; };
    isReachable = false;
    hang = std::chrono::seconds(5);
    EXPECT_FALSE(read());
    machine::Clock::current().advance(std::chrono::seconds(30));
    hang = {};
    EXPECT_TRUE(read()) << "though it can't be opened";
}

TEST(BmcThatHangs, AnswersOthersWhileOneSensorTimesOut)
{
    auto const bmc = ZMV::openBmc();
    BMC_reading_t reading;
    auto const read = [&] { return ZMV::callBmc(BMC_sensor_read, bmc.get(), nullptr, &reading) == 0; };
    bool isOtherRead = false;
    whileOpening = [&] {
        hang = {};
        std::jthread([&] { isOtherRead = read(); });
    };
    hang = std::chrono::seconds(5);
    EXPECT_FALSE(read());
    EXPECT_TRUE(isOtherRead);
}

// Who fails after an answer to another one can't tell whether it hangs. That is no answer for the next one.
TEST(BmcThatHangs, IsNoticedThoughItHasJustAnswered)
{
    auto& clock = machine::Clock::current();
    hang = std::chrono::seconds(10);
    isReachable = false;
    std::promise<void> firstHasBegun;
    std::promise<void> nextHasBegun;
    auto const first = std::async(std::launch::async, [&] {
        ZMV::callBmc([&] {
            firstHasBegun.set_value();
            nextHasBegun.get_future().wait();
            return fail();
        });
    });
    firstHasBegun.get_future().wait();
    clock.advance(std::chrono::seconds(1));
    ZMV::callBmc([] { return 0; });
    clock.advance(std::chrono::seconds(1));
    ZMV::callBmc([&] {
        nextHasBegun.set_value();
        first.wait();
        return fail();
    });
    timesHung = 0;
    ZMV::callBmc(fail);
    EXPECT_EQ(timesHung, 0);
}

TEST(BmcThatWasReset, IsOpenedAnew)
{
    constexpr uint8_t fan = 4, availability = 10;
    sensors = {{.recordType = 1, .sensorType = fan, .eventReadingType = availability, .name = "Fan 1"}};
    std::unique_ptr<FanMRA> const adapter(fanMRAFactory(logger));
    auto const fans = readAllRecords(*adapter, logger);
    ASSERT_EQ(fans.size(), 1);
    // Whether it answers after passes without an answer.
    auto const answersAfter = [&](int passes) {
        for (int i = 1; i < passes; ++i) {
            EXPECT_FALSE(getValue(fans.front(), &FanMRADataObject::getFanStatus));
            machine::Clock::current().advance(std::chrono::seconds(30));
        }
        return getValue(fans.front(), &FanMRADataObject::getFanStatus).has_value();
    };
    ++timesReset;
    EXPECT_TRUE(answersAfter(4)) << "though it hasn't answered before";
    ++timesReset;
    sensors.insert(sensors.begin(), {.recordType = 1, .name = "New"});
    EXPECT_TRUE(answersAfter(4)) << "though another one stands in the fan's place";
    ++timesReset;
    sensors.back().name = "Other";
    EXPECT_FALSE(answersAfter(20)) << "nobody knows which one is the fan's";
    EXPECT_EQ(openHandles, 1);
}

TEST(BmcThatHangs, AnswersThoseWhoHaveOpenedIt)
{
    std::unique_ptr<ZELMRA> const log(ZELMRAFactory(logger));
    isReachable = false;
    hang = std::chrono::seconds(10);
    EXPECT_FALSE(ZMV::openBmc());
    hang = {};
    ZELMRADataObject* entry = nullptr;
    EXPECT_EQ(log->getFirstData(&entry), 0);
    delete entry;
}

TEST(BmcThatHangs, LetsOneWaitForTheSensors)
{
    hang = std::chrono::seconds(10);
    hasSensors = false;
    readAllRecords(*std::unique_ptr<FanMRA>(fanMRAFactory(logger)), logger);
    std::unique_ptr<SensorMRA> const sensors(SensorMRAFactory(logger));
    EXPECT_EQ(timesHung, 1);
    EXPECT_TRUE(ZMV::openBmc()) << "all else is asked";
}

TEST(ManagementProcessorThatHangs, LetsOneWaitForAll)
{
    Machine::current().start(Json::parse(R"({"mp": {}, "host": {"files": {"/dev/jqmirel-d0ccb0": ""}}})"));
    hang = std::chrono::seconds(10);
    std::unique_ptr<MPMRA> const adapter(mpMRAFactory(logger));
    MPMRADataObject data(logger);
    EXPECT_EQ(adapter->setOSHostNameInMP("rack1"), 3);
    adapter->getFirstData(&data);
    EXPECT_EQ(timesHung, 2) << "the name, and a simple question that tells whether it answers at all";
}

TEST(ManagementProcessorThatHangs, AnswersTheOtherQuestions)
{
    Machine::current().start(Json::parse(R"({"mp": {}, "host": {"files": {"/dev/jqmirel-d0ccb0": ""}}})"));
    hang = std::chrono::seconds(10);
    hangingCommand = 2;
    std::unique_ptr<MPMRA> const adapter(mpMRAFactory(logger));
    MPMRADataObject data(logger);
    adapter->getFirstData(&data);
    EXPECT_THAT(data.getMPData().pendingCommands, ElementsAre(2));
}

TEST(CircularLog, EndsTheWalkOfItsAdapter)
{
    std::unique_ptr<ZELMRA> const adapter(ZELMRAFactory(logger));
    ZELMRADataObject* entry = nullptr;
    ASSERT_EQ(adapter->getFirstData(&entry), 0);
    delete entry;
    EXPECT_EQ(adapter->getNextData(&entry), 2);
    EXPECT_EQ(ZELMRALog(logger).performRepairEntry(4), 3);
}

TEST(EventLog, EndsATextWithItsBuffer)
{
    std::unique_ptr<ZELMRA> const adapter(ZELMRAFactory(logger));
    ZELMRADataObject* entry = nullptr;
    ASSERT_EQ(adapter->getFirstData(&entry), 0);
    std::unique_ptr<ZELMRADataObject const> const owner(entry);
    EXPECT_EQ(getValue(*entry, &ZELMRADataObject::getDescription), std::string(300, 'x'));
}

TEST(CircularLog, EndsTheSearchForAShutdownsCause)
{
    std::unique_ptr<ComputerSystemMRA> const adapter(computerSystemMRAFactory(logger));
    ComputerSystemMRADataObject data(logger);
    data.setLastBootUpTime(1);
    adapter->getFirstData(false, data);
    EXPECT_EQ(getValue(data, &ComputerSystemMRADataObject::getShutdownCause), shutdownCauseEnum::thermal);
}

TEST(LongLog, IsReadOnceForTheProcessors)
{
    Machine::current().start(Json::parse(R"({"smbios": {"processors": {"socketPopulated": true}}})"));
    newestEntry = 1000;
    std::unique_ptr<CPUMRA> const adapter(cpuMRAFactory(logger));
    CPUMRADataObject cpu(logger);
    adapter->getFirstData(false, cpu);
    EXPECT_GT(entriesRead, 990);
    for (auto const* answers : {"0", "1", "0"}) {
        busy = answers;
        entriesRead = 0;
        adapter->getFirstData(false, cpu);
        EXPECT_LE(entriesRead, 6);
    }
}

TEST(BusyBmc, TellsTheWholeLogInTheEnd)
{
    struct {
        char const* busy;
        bool isReadAtOnce;
    } const cases[] = {{"01", true},   {"10", true},     {"001", true},     {"011", false},
                       {"110", false}, {"00111", false}, {"000111", false}, {"0011111111111", false},
                       {"1", false}};
    for (auto const& [pattern, isReadAtOnce] : cases) {
        SCOPED_TRACE(pattern);
        newestEntry = 40;
        BMC_t bmc;
        UnreadLog log;
        std::set<int32_t> seen;
        auto const readOn = [&] {
            entriesRead = 0;
            if (log.addNewEntriesOrReset(bmc))
                log.read(bmc, [&](ZEL_entry_t const& entry) { seen.insert(entry.number); });
            EXPECT_LT(entriesRead, 200);
        };
        busy = pattern;
        readOn();
        EXPECT_EQ(log.isEmpty(), isReadAtOnce);
        for (int i = 0; i < 4; ++i) {
            ++newestEntry;
            readOn();
        }
        busy = "0";
        readOn();
        ++newestEntry;
        readOn();
        EXPECT_EQ(seen.size(), newestEntry - 2);
        EXPECT_TRUE(log.isEmpty());
    }
}
