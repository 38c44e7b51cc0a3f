// Tests how the adapters call the BMC and the management processor, especially if these hang or fail. This file
// replaces some functions of the BMC library with functions that can hang and fail in ways that the simulated server
// doesn't support.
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
#include <cstdlib>
#include <functional>
#include <future>
#include <limits>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <stop_token>
#include <string>
#include <thread>
#include <unistd.h>
#include <utility>
#include <vector>

using machine::Json;
using machine::Machine;
using testing::ElementsAre;

namespace {

Logger const logger("test");

std::atomic<int> openHandles = 0; // the number of open connections to the BMC and to the management processor

// The state of the simulated BMC. The tests change these variables.
bool isReachable = true;    // if false, BMC_open fails
bool canListSensors = true; // if false, BMC_open fails when it has to read the list of sensors
std::vector<SDR_entry_t> sensors;
// How often the BMC has been reset. After a reset, sensors can't be read through handles that were opened before.
uint8_t resetCount = 0;
// The number of the newest entry in the event log. The oldest entry has the number 3.
int newestEntryNumber = 3;

// The time that a call takes before it fails. If this time isn't 0, the BMC hangs: all functions that read data through
// an open handle fail.
std::chrono::seconds hangDuration{};
// Contains a digit for each time that an entry of the event log is read: 1 if reading fails, 0 if it succeeds. After
// the last digit, the pattern begins again.
std::string logFailurePattern = "0";
int failedCalls = 0;
int logReadCount = 0;

// Called once, during the next BMC call that fails.
std::function<void()> nextFailureHook;
// Called once, during the next successful call of BMC_open.
std::function<void()> nextOpenHook;
// If this function is set, BMC_open calls it, and only succeeds if it returns true.
std::function<bool()> customOpen;

// Returns whether the management processor hangs when it receives the command with this number. By default, it hangs at
// every command.
std::function<bool(int)> doesCommandHang = [](int) { return true; };

// Simulates a call that takes as long as hangDuration and then fails.
int hangAndFail()
{
    machine::Clock::current().advance(hangDuration);
    ++failedCalls;
    if (auto const callback = std::exchange(nextFailureHook, nullptr))
        callback();
    return BMC_ERROR;
}

} // namespace

// Replaces the function of the BMC library, like all functions below whose names begin with BMC_.
int BMC_open(BMC_t* bmc, int, int lists)
{
    if (customOpen)
        return customOpen() ? (++openHandles, 0) : BMC_ERROR;
    constexpr int withSensors = 98;
    if (!isReachable || (lists == withSensors && !canListSensors))
        return hangAndFail();
    if (auto const callback = std::exchange(nextOpenHook, nullptr))
        callback();
    *bmc = {};
    bmc->sensors = sensors;
    bmc->partition = resetCount;
    ++openHandles;
    return 0;
}

void BMC_close(BMC_t*)
{
    --openHandles;
}

// Simulates an event log. Its oldest entry reports a shutdown because of heat, and all other entries are harmless
// events of a processor. If the requested number is higher than that of the newest entry, returns the newest entry.
int BMC_ZEL_get_entry(BMC_t*, ZEL_entry_t* entry, int)
{
    // After this number of calls, all calls succeed. Otherwise, the test would never end if an adapter repeated failed
    // calls forever.
    constexpr int maxFailures = 10000;
    if (hangDuration.count() > 0)
        return hangAndFail();
    if (logFailurePattern[logReadCount++ % logFailurePattern.size()] == '1' && logReadCount < maxFailures)
        return BMC_ERROR;
    auto const number = std::clamp(entry->number, 3, newestEntryNumber);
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
    return hangDuration.count() > 0 || bmc->partition != resetCount ? hangAndFail() : 0;
}

int BMC_EV_get(BMC_t*, char const*, void*, unsigned short*)
{
    return hangDuration.count() > 0 ? hangAndFail() : BMC_NO_SUCH_VARIABLE;
}

int BMC_FRU_read(BMC_t*, int, int, FRU_t*)
{
    return hangAndFail();
}

// Simulates the command that reads the state of a light. Fails while the BMC hangs, and also if `sensors` is empty: in
// these tests, a BMC without sensors has no lights, either.
int BMC_CmdRsp(BMC_t*, uint8_t const* request, int, uint8_t* response, int)
{
    response[0] = request[2];
    return hangDuration.count() > 0 || sensors.empty() ? hangAndFail() : 0;
}

bool SMIFMRI::openMP()
{
    ++openHandles;
    return true;
}

void SMIFMRI::closeMP()
{
    --openHandles;
}

// Simulates a management processor that hangs. The function doesCommandHang selects the commands that get no response.
bool SMIFMRI::getResponse(unsigned short command, void*, unsigned int, void*, unsigned int)
{
    return !doesCommandHang(command) || hangAndFail() == 0;
}

// Simulates a description that fills the complete buffer, so that there is no terminating zero.
int ZEL_parse_entry(ZEL_entry_t const*, char* text, int size)
{
    std::fill_n(text, size, 'x');
    return 0;
}

TEST(BmcHandleTest, IsClosedWhenAdapterIsDeleted)
{
    Machine::current().start(Json::parse(R"({"smbios": {"processors": {"socketPopulated": true}}})"));
    struct {
        char const* name;
        int handlesInUse; // the number of handles that the adapter keeps open
        std::function<std::shared_ptr<void>()> createAndUseAdapter;
    } const cases[] = {
        {"computer system", 0,
         [] {
             std::shared_ptr<ComputerSystemMRA> const adapter(computerSystemMRAFactory(logger));
             ComputerSystemMRADataObject data(logger);
             adapter->getFirstData(false, data);
             return adapter;
         }},
        {"LEDs", 1, [] { return std::shared_ptr<ComputerSystemLedMRA>(computerSystemLedMRAFactory(logger)); }},
        {"event log entries", 1,
         [] {
             std::shared_ptr<ZELMRA> const adapter(ZELMRAFactory(logger));
             readAllRecords(*adapter, logger);
             return adapter;
         }},
        {"event log", 1, [] { return std::make_shared<ZELMRALog>(logger); }},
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
    for (auto const& [name, handlesInUse, createAndUseAdapter] : cases) {
        for (bool const isBmcReachable : {true, false}) {
            SCOPED_TRACE(name + std::string(isBmcReachable ? "" : ", BMC unreachable"));
            isReachable = isBmcReachable;
            auto const adapterInUse = createAndUseAdapter();
            EXPECT_EQ(openHandles, isBmcReachable ? handlesInUse : 0);
        }
        EXPECT_EQ(openHandles, 0) << name;
    }
}

TEST(AdapterTest, OpensBmcLaterIfFirstAttemptFails)
{
    Machine::current().start(Json::object());
    isReachable = false;
    std::unique_ptr<ComputerSystemLedMRA> const leds(computerSystemLedMRAFactory(logger));
    std::unique_ptr<FanMRA> const fans(fanMRAFactory(logger));
    std::unique_ptr<FanSubsystemMRA> const fanSubsystem(fanSubsystemMRAFactory(logger));
    std::unique_ptr<SensorMRA> const sensors(SensorMRAFactory(logger));
    std::unique_ptr<ZELMRA> const log(ZELMRAFactory(logger));
    ComputerSystemMRALedDataObject led(logger);
    FanMRADataObject fan(logger);
    FanMRASubsystemDataObject fanNeeds(logger);
    SensorMRADataObject* sensor = nullptr;
    ZELMRADataObject* entry = nullptr;
    struct {
        char const* name;
        std::function<int()> read;
        int resultWhenOpen;
    } const cases[] = {
        {"LEDs", [&] { return leds->getFirstData(false, led); }, 2},
        {"fans", [&] { return fans->getFirstData(false, &fan); }, 2},
        {"fan subsystem", [&] { return fanSubsystem->getFirstData(false, &fanNeeds); }, 0},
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

TEST(HangingBmcTest, DelaysOnlyFirstOfSeveralAdapters)
{
    Machine::current().start(Json::parse(R"({"smbios": {"processors": {"socketPopulated": true}}})"));
    std::unique_ptr<ZELMRA> const log(ZELMRAFactory(logger));
    std::unique_ptr<CPUMRA> const processors(cpuMRAFactory(logger));
    auto const readAllAndCountFailedCalls = [&] {
        failedCalls = 0;
        ZELMRADataObject* entry = nullptr;
        EXPECT_EQ(log->getFirstData(&entry), 3);
        CPUMRADataObject cpu(logger);
        EXPECT_EQ(processors->getFirstData(false, cpu), 0);
        std::unique_ptr<FanMRA> const fans(fanMRAFactory(logger));
        std::unique_ptr<MPMRA> const mp(mpMRAFactory(logger));
        MPMRADataObject data(logger);
        mp->getFirstData(&data);
        machine::Clock::current().advance(std::chrono::seconds(30));
        return failedCalls;
    };
    hangDuration = std::chrono::seconds(10);
    isReachable = false;
    EXPECT_EQ(readAllAndCountFailedCalls(), 1) << "one call tries to open the BMC";
    EXPECT_EQ(readAllAndCountFailedCalls(), 1) << "half a minute later, one call tries the BMC again";
    isReachable = true;
    EXPECT_EQ(readAllAndCountFailedCalls(), 2)
        << "only the event log hangs: one call reads an entry, and another one checks whether the end can be read";
    EXPECT_TRUE(ZMV::openBmc()) << "other functions of the BMC are still called";
    hangDuration = {};
    ZELMRADataObject* entry = nullptr;
    EXPECT_EQ(log->getFirstData(&entry), 0);
    delete entry;
}

TEST(HangingBmcTest, IsOpenedAgainByOneThreadAtATime)
{
    hangDuration = std::chrono::seconds(30);
    isReachable = false;
    ZMV::openBmc();
    machine::Clock::current().advance(std::chrono::seconds(30));
    failedCalls = 0;
    nextFailureHook = [] { std::jthread([] { ZMV::openBmc(); }); };
    ZMV::openBmc();
    EXPECT_EQ(failedCalls, 1);
    machine::Clock::current().advance(std::chrono::seconds(25));
    ZMV::openBmc();
    EXPECT_EQ(failedCalls, 1) << "the next attempt follows after a pause that is as long as the last attempt";
    machine::Clock::current().advance(std::chrono::seconds(10));
    isReachable = true;
    for (int i = 0; i < 2; ++i)
        EXPECT_TRUE(ZMV::openBmc()) << "after one successful call, all calls are allowed";
}

// One request is lost: it fails after a long time, while the BMC responds to the request of another thread.
TEST(LostBmcRequestTest, IsNotMistakenForHangingBmc)
{
    hangDuration = std::chrono::seconds(30);
    isReachable = false;
    bool hasOtherThreadSucceeded = false;
    nextFailureHook = [&] {
        isReachable = true;
        std::jthread([&] { hasOtherThreadSucceeded = ZMV::openBmc() != nullptr; });
    };
    EXPECT_FALSE(ZMV::openBmc());
    EXPECT_TRUE(hasOtherThreadSucceeded);
    EXPECT_TRUE(ZMV::openBmc()) << "the BMC doesn't hang";
}

TEST(LostBmcRequestTest, DoesNotMakeWaitingRequestsFail)
{
    std::mutex requestMutex;
    std::atomic<int> requestCount = 0;
    customOpen = [&] {
        bool const isLost = ++requestCount == 1;
        std::lock_guard const lock(requestMutex);
        while (requestCount < 2)
            std::this_thread::yield();
        std::this_thread::sleep_for(std::chrono::milliseconds(50)); // gives the other threads time to call openBmc
        if (isLost)
            machine::Clock::current().advance(std::chrono::seconds(30));
        return !isLost;
    };
    std::vector<std::future<bool>> results;
    for (int i = 0; i < 5; ++i)
        results.push_back(std::async(std::launch::async, [] { return ZMV::openBmc() != nullptr; }));
    EXPECT_EQ(std::ranges::count_if(results, [](auto& result) { return result.get(); }), 4);
}

TEST(HangingBmcTest, IsProbedByOneThreadAtATime)
{
    hangDuration = std::chrono::seconds(10);
    isReachable = false;
    auto const openAndExpectFailure = [] { EXPECT_FALSE(ZMV::openBmc(ZMV::BmcPreload::firmwareAndNics)); };
    nextFailureHook = [&] { std::jthread{openAndExpectFailure}; };
    openAndExpectFailure();
    EXPECT_EQ(failedCalls, 3) << "both threads read the lists, but only one opens the BMC without lists to check it";
}

TEST(HangingBmcTest, IsOpenedLessOftenTheLongerItHangs)
{
    auto& clock = machine::Clock::current();
    hangDuration = std::chrono::seconds(5);
    for (int hangNumber = 1; hangNumber <= 2; ++hangNumber) {
        isReachable = false;
        EXPECT_FALSE(ZMV::openBmc());
        isReachable = true;
        clock.advance(std::chrono::seconds(3));
        EXPECT_TRUE(ZMV::openBmc()) << "hang " << hangNumber;
    }
    isReachable = false;
    failedCalls = 0;
    auto const begin = clock.now();
    while (clock.now() - begin < std::chrono::minutes(10)) {
        ZMV::openBmc();
        clock.advance(std::chrono::seconds(1));
    }
    EXPECT_LT(failedCalls, 30);
}

TEST(HangingBmcTest, DelaysOnlyFirstOfSeveralReadings)
{
    constexpr uint8_t fanSensor = 4, lightSensor = 24;
    sensors = {{.recordType = 1, .sensorType = fanSensor, .eventReadingType = 10},
               {.recordType = 1, .entityId = 23, .sensorType = lightSensor, .eventReadingType = 3}};
    std::unique_ptr<FanMRA> const fanAdapter(fanMRAFactory(logger));
    std::unique_ptr<ComputerSystemLedMRA> const lightAdapter(computerSystemLedMRAFactory(logger));
    std::unique_ptr<ComputerSystemMRA> const system(computerSystemMRAFactory(logger));
    auto const fans = readAllRecords(*fanAdapter, logger);
    auto const lights = readAllRecords(*lightAdapter, logger);
    EXPECT_EQ(fans.size(), 1);
    EXPECT_EQ(lights.size(), 4);

    hangDuration = std::chrono::seconds(10);
    isReachable = false;
    getValue(fans.front(), &FanMRADataObject::getFanStatus);
    for (auto const& light : lights)
        getValue(light, &ComputerSystemMRALedDataObject::getComputerSystemLedState);
    ComputerSystemMRADataObject data(logger);
    system->updateSolutionInfo(data);
    BMC_t bmc;
    InventoryRecord(bmc, 1);
    EXPECT_EQ(failedCalls, 2) << "one call reads a sensor, and another one opens the BMC to check it";
}

TEST(HangingBmcTest, DoesNotPreventEndOfProcess)
{
    auto const readAndExit = [] {
        customOpen = [] { return pause() == 0; }; // never returns
        ComputerSystemMRADataObject data(logger);
        std::unique_ptr<ComputerSystemMRA>(computerSystemMRAFactory(logger))->updateSolutionInfo(data);
        alarm(20); // ends the process if exit() hangs
        std::exit(0);
    };
    EXPECT_EXIT(readAndExit(), testing::ExitedWithCode(0), "");
}

TEST(HangingBmcTest, IsReadAgainThroughOpenHandleAfterHang)
{
    auto const bmc = ZMV::openBmc();
    BMC_reading_t reading;
    auto const readSensor = [&] { return ZMV::callBmc(BMC_sensor_read, bmc.get(), nullptr, &reading) == 0; };
    isReachable = false;
    hangDuration = std::chrono::seconds(5);
    EXPECT_FALSE(readSensor());
    machine::Clock::current().advance(std::chrono::seconds(30));
    hangDuration = {};
    EXPECT_TRUE(readSensor()) << "the open handle works, although the BMC can't be opened";
}

TEST(HangingBmcTest, CanBeReadByOtherThreadsDuringProbe)
{
    auto const bmc = ZMV::openBmc();
    BMC_reading_t reading;
    auto const readSensor = [&] { return ZMV::callBmc(BMC_sensor_read, bmc.get(), nullptr, &reading) == 0; };
    bool hasOtherThreadSucceeded = false;
    nextOpenHook = [&] {
        hangDuration = {};
        std::jthread([&] { hasOtherThreadSucceeded = readSensor(); });
    };
    hangDuration = std::chrono::seconds(5);
    EXPECT_FALSE(readSensor());
    EXPECT_TRUE(hasOtherThreadSucceeded);
}

// Some BMCs hang only while their event log is read. Threads that read the log must not delay threads that read
// something else.
TEST(HangingBmcTest, CanBeReadByOtherThreadsWhileTwoCallsHang)
{
    std::promise<void> hangEnd;
    std::atomic<int> hangingCallCount = 0;
    auto const hang = [&, hasEnded = hangEnd.get_future().share()] {
        ++hangingCallCount;
        hasEnded.wait();
        return 0;
    };
    std::vector<std::future<int>> calls;
    for (int i = 0; i < 2; ++i)
        calls.push_back(std::async(std::launch::async, [&] { return ZMV::callBmc(hang); }));
    while (hangingCallCount < 2)
        std::this_thread::yield();
    calls.push_back(std::async(std::launch::async, [] { return ZMV::callBmc([] { return 0; }); }));
    EXPECT_EQ(calls.back().wait_for(std::chrono::seconds(20)), std::future_status::ready);
    hangEnd.set_value();
}

// In this test, three calls overlap: the first call begins, the second call succeeds, the third call begins, and the
// first call fails. The second call has shown that the BMC responded meanwhile, so the failure of the first call
// doesn't mean that the BMC hangs. But when the third call fails, too, the BMC must be checked again.
TEST(HangingBmcTest, IsDetectedEvenIfItHasRespondedShortlyBefore)
{
    auto& clock = machine::Clock::current();
    hangDuration = std::chrono::seconds(10);
    isReachable = false;
    std::promise<void> firstCallHasBegun;
    std::promise<void> thirdCallHasBegun;
    auto const firstCall = std::async(std::launch::async, [&] {
        ZMV::callBmc([&] {
            firstCallHasBegun.set_value();
            thirdCallHasBegun.get_future().wait();
            return hangAndFail();
        });
    });
    firstCallHasBegun.get_future().wait();
    clock.advance(std::chrono::seconds(1));
    ZMV::callBmc([] { return 0; });
    clock.advance(std::chrono::seconds(1));
    ZMV::callBmc([&] {
        thirdCallHasBegun.set_value();
        firstCall.wait();
        return hangAndFail();
    });
    failedCalls = 0;
    ZMV::callBmc(hangAndFail);
    EXPECT_EQ(failedCalls, 0);
}

TEST(BmcResetTest, MakesAdapterOpenBmcAgain)
{
    constexpr uint8_t fanSensor = 4, availability = 10;
    sensors = {{.recordType = 1, .sensorType = fanSensor, .eventReadingType = availability, .name = "Fan 1"}};
    std::unique_ptr<FanMRA> const adapter(fanMRAFactory(logger));
    auto const fans = readAllRecords(*adapter, logger);
    ASSERT_EQ(fans.size(), 1);
    // Simulates the passes from 1 to `lastPass`, which read the fan once each. Expects that all passes before the last
    // one fail to read the fan. Returns whether the last pass succeeds.
    auto const readFanUntilPass = [&](int lastPass) {
        for (int pass = 1; pass < lastPass; ++pass) {
            EXPECT_FALSE(getValue(fans.front(), &FanMRADataObject::getFanStatus));
            machine::Clock::current().advance(std::chrono::seconds(30));
        }
        return getValue(fans.front(), &FanMRADataObject::getFanStatus).has_value();
    };
    ++resetCount;
    EXPECT_TRUE(readFanUntilPass(4)) << "after 90 seconds, the BMC is opened again";
    ++resetCount;
    sensors.insert(sensors.begin(), {.recordType = 1, .name = "New"});
    EXPECT_TRUE(readFanUntilPass(4)) << "the sensor is found, although its position in the list has changed";
    ++resetCount;
    sensors.back().name = "Other";
    EXPECT_FALSE(readFanUntilPass(20)) << "the sensor of the fan is no longer in the list";
    EXPECT_EQ(openHandles, 1);
}

TEST(BmcHandleTest, StaysUsableIfBmcCannotBeOpenedAgain)
{
    std::unique_ptr<ZELMRA> const log(ZELMRAFactory(logger));
    readAllRecords(*log, logger);
    isReachable = false;
    hangDuration = std::chrono::seconds(10);
    EXPECT_FALSE(ZMV::openBmc());
    hangDuration = {};
    ZELMRADataObject* entry = nullptr;
    EXPECT_EQ(log->getFirstData(&entry), 0);
    delete entry;
}

TEST(HangingBmcTest, DelaysOnlyFirstReaderOfSensorList)
{
    hangDuration = std::chrono::seconds(10);
    canListSensors = false;
    readAllRecords(*std::unique_ptr<FanMRA>(fanMRAFactory(logger)), logger);
    std::unique_ptr<SensorMRA> const sensors(SensorMRAFactory(logger));
    EXPECT_EQ(failedCalls, 1);
    EXPECT_TRUE(ZMV::openBmc()) << "the BMC can still be opened without the list of sensors";
}

TEST(HangingManagementProcessorTest, GetsNoFurtherCommandsAfterFailure)
{
    Machine::current().start(Json::parse(R"({"mp": {}, "host": {"files": {"/dev/jqmirel-d0ccb0": ""}}})"));
    hangDuration = std::chrono::seconds(10);
    std::unique_ptr<MPMRA> const adapter(mpMRAFactory(logger));
    MPMRADataObject data(logger);
    EXPECT_EQ(adapter->setOSHostNameInMP("rack1"), 3);
    adapter->getFirstData(&data);
    EXPECT_EQ(failedCalls, 2) << "one command writes the host name, and a simple one checks the processor";
    EXPECT_EQ(openHandles, 0) << "each connection must be closed";
}

TEST(HangingManagementProcessorTest, RespondsToOtherCommandsIfOnlyOneHangs)
{
    Machine::current().start(Json::parse(R"({"mp": {}, "host": {"files": {"/dev/jqmirel-d0ccb0": ""}}})"));
    hangDuration = std::chrono::seconds(10);
    doesCommandHang = [](int command) { return command == 2; };
    std::unique_ptr<MPMRA> const adapter(mpMRAFactory(logger));
    MPMRADataObject data(logger);
    adapter->getFirstData(&data);
    EXPECT_THAT(data.getMPData().pendingCommands, ElementsAre(2));
}

// Some BMCs never report the end of the event log. When a caller requests the entry after the newest one, these BMCs
// return the newest entry again. The adapter must notice this. Otherwise, it would read the log forever.
TEST(EndlessEventLogTest, IsReadOnlyOnceByAdapter)
{
    std::unique_ptr<ZELMRA> const adapter(ZELMRAFactory(logger));
    ZELMRADataObject* entry = nullptr;
    ASSERT_EQ(adapter->getFirstData(&entry), 0);
    delete entry;
    EXPECT_EQ(adapter->getNextData(&entry), 2);
    EXPECT_EQ(ZELMRALog(logger).performRepairEntry(4), 3);
}

TEST(EventLogTest, AcceptsDescriptionWithoutTerminatingZero)
{
    std::unique_ptr<ZELMRA> const adapter(ZELMRAFactory(logger));
    ZELMRADataObject* entry = nullptr;
    ASSERT_EQ(adapter->getFirstData(&entry), 0);
    std::unique_ptr<ZELMRADataObject const> const owner(entry);
    EXPECT_EQ(getValue(*entry, &ZELMRADataObject::getDescription), std::string(300, 'x'));
}

TEST(EndlessEventLogTest, DoesNotPreventSearchForCauseOfShutdown)
{
    std::unique_ptr<ComputerSystemMRA> const adapter(computerSystemMRAFactory(logger));
    ComputerSystemMRADataObject data(logger);
    data.setLastBootUpTime(1);
    adapter->getFirstData(false, data);
    EXPECT_EQ(getValue(data, &ComputerSystemMRADataObject::getShutdownCause), shutdownCauseEnum::thermal);
}

// A faulty BMC returns an entry for each number.
TEST(EndlessEventLogTest, IsNotReadForever)
{
    newestEntryNumber = std::numeric_limits<int32_t>::max();
    BMC_t bmc;
    std::stop_source stop;
    int entryCount = 0;
    auto const countEntry = [&](ZEL_entry_t const&) {
        if (++entryCount == 100'000)
            stop.request_stop();
    };
    UnreadLog().read(bmc, countEntry, stop.get_token());
    EXPECT_LT(entryCount, 100'000);
}

TEST(LongEventLogTest, IsReadCompletelyOnlyOnceForProcessors)
{
    Machine::current().start(Json::parse(R"({"smbios": {"processors": {"socketPopulated": true}}})"));
    newestEntryNumber = 1000;
    std::unique_ptr<CPUMRA> const adapter(cpuMRAFactory(logger));
    CPUMRADataObject cpu(logger);
    adapter->getFirstData(false, cpu);
    EXPECT_GT(logReadCount, 990);
    for (auto const* pattern : {"0", "1", "0"}) {
        logFailurePattern = pattern;
        logReadCount = 0;
        adapter->getFirstData(false, cpu);
        EXPECT_LE(logReadCount, 6);
    }
}

TEST(BusyBmcTest, ReturnsCompleteEventLogAfterSeveralPasses)
{
    struct {
        char const* logFailurePattern;
        bool isReadInOnePass;
    } const cases[] = {{"01", true},   {"10", true},     {"001", true},     {"011", false},
                       {"110", false}, {"00111", false}, {"000111", false}, {"0011111111111", false},
                       {"1", false}};
    for (auto const& [pattern, isReadInOnePass] : cases) {
        SCOPED_TRACE(pattern);
        newestEntryNumber = 40;
        BMC_t bmc;
        UnreadLog log;
        std::set<int32_t> readNumbers;
        auto const readUnreadEntries = [&] {
            logReadCount = 0;
            if (log.addNewEntriesOrReset(bmc))
                log.read(bmc, [&](ZEL_entry_t const& entry) { readNumbers.insert(entry.number); });
            EXPECT_LT(logReadCount, 200);
        };
        logFailurePattern = pattern;
        readUnreadEntries();
        EXPECT_EQ(log.isEmpty(), isReadInOnePass);
        for (int i = 0; i < 4; ++i) {
            ++newestEntryNumber;
            readUnreadEntries();
        }
        logFailurePattern = "0";
        readUnreadEntries();
        ++newestEntryNumber;
        readUnreadEntries();
        EXPECT_EQ(readNumbers.size(), newestEntryNumber - 2);
        EXPECT_TRUE(log.isEmpty());
    }
}
