// How the adapters treat the BMC, seen by a BMC of the test's own.
#include "CPUMRA.h"
#include "ComputerSystemLedMRA.h"
#include "ComputerSystemMRA.h"
#include "FanMRA.h"
#include "MPMRA.h"
#include "Machine.h"
#include "Records.h"
#include "SensorMRA.h"
#include "UnreadLog.h"
#include "ZELMRA.h"
#include "ZELtext.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <functional>
#include <limits>
#include <memory>
#include <set>
#include <string>
#include <utility>

using machine::Json;
using machine::Machine;

namespace {

Logger const logger("test");
int openHandles = 0;
bool isReachable = true;
int newestEntry = 3; // of an event log that begins with this number
int entriesRead = 0;
std::string busy = "0"; // 1 for each of these questions that fails, again and again

} // namespace

// These take the place of the BMC library's own.
int BMC_open(BMC_t* bmc, int, int)
{
    if (!isReachable)
        return BMC_ERROR;
    *bmc = {};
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
        {"computer system", 1, [] { return std::shared_ptr<ComputerSystemMRA>(computerSystemMRAFactory(logger)); }},
        {"LEDs", 1, [] { return std::shared_ptr<ComputerSystemLedMRA>(computerSystemLedMRAFactory(logger)); }},
        {"entries", 1, [] { return std::shared_ptr<ZELMRA>(ZELMRAFactory(logger)); }},
        {"log", 1, [] { return std::make_shared<ZELMRALog>(logger); }},
        {"processors", 0,
         [] {
             std::shared_ptr<CPUMRA> const adapter(cpuMRAFactory(logger));
             CPUMRADataObject cpu(logger);
             adapter->getFirstData(false, cpu);
             EXPECT_TRUE(valueOf(cpu, &CPUMRADataObject::getVTStatus).has_value());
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

TEST(BmcHandles, AreSharedByTheAdaptersOfTheComputerSystem)
{
    isReachable = false;
    std::unique_ptr<ComputerSystemMRA> const first(computerSystemMRAFactory(logger));
    isReachable = true;
    std::unique_ptr<ComputerSystemMRA> second(computerSystemMRAFactory(logger));
    std::unique_ptr<ComputerSystemMRA> const third(computerSystemMRAFactory(logger));
    EXPECT_EQ(openHandles, 1);
    second.reset();
    EXPECT_EQ(openHandles, 1);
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
    EXPECT_EQ(valueOf(*entry, &ZELMRADataObject::getDescription), std::string(300, 'x'));
}

TEST(CircularLog, EndsTheSearchForAShutdownsCause)
{
    std::unique_ptr<ComputerSystemMRA> const adapter(computerSystemMRAFactory(logger));
    ComputerSystemMRADataObject data(logger);
    data.setLastBootUpTime(1);
    adapter->getFirstData(false, data);
    EXPECT_EQ(valueOf(data, &ComputerSystemMRADataObject::getShutdownCause), shutdownCauseEnum::thermal);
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
                       {"110", false}, {"00111", false}, {"000111", false}, {"0011111111111", false}};
    for (auto const& [pattern, isReadAtOnce] : cases) {
        SCOPED_TRACE(pattern);
        newestEntry = 40;
        BMC_t bmc;
        UnreadLog log;
        std::set<int32_t> seen;
        auto const readOn = [&] {
            entriesRead = 0;
            log.addNews(bmc);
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
