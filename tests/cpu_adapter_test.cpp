// Tests of the adapter CPUMRA. It reads processors and their caches from SMBIOS, and uses the event log of the BMC to
// find out which processors may fail soon.
#include "CPUMRA.h"
#include "Machine.h"
#include "Records.h"
#include "failAfterTimeout.h"

#include <gmock/gmock.h>

#include <chrono>
#include <future>
#include <memory>
#include <thread>

using machine::Json;
using machine::Machine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Cpu = CPUMRADataObject;
using Cache = CPUMRACacheObject;
using ZMV::operationalStatus;

Logger const logger("test");

// Calling this again within a test replaces the running description, so a loop can start a fresh
// server for each of its cases.
void startServer(char const* description)
{
    Machine::current().start(Json::parse(description));
}

// After the last record, the adapter must answer each further getNextData with 2, the code for "no
// more records", and commitSet must still succeed with 0. Because these checks stand here, each
// test that reads processors through this function repeats them, also for an empty list.
std::vector<Cpu> readCpus(CPUMRA& adapter)
{
    auto cpus = readAllRecords(adapter, logger);
    Cpu cpu(logger);
    EXPECT_EQ(adapter.getNextData(false, cpu), 2);
    EXPECT_EQ(adapter.commitSet(cpu), 0);
    return cpus;
}

std::vector<Cpu> readCpus()
{
    // The temporary adapter is deleted at the end of this statement. The returned records must
    // therefore hold their values without the adapter that filled them.
    return readCpus(*std::unique_ptr<CPUMRA>(cpuMRAFactory(logger)));
}

// Keeps the order of the records, so a test can compare the result position by position. If a
// processor has no status, value() throws and the test fails, instead of the list silently
// becoming shorter.
std::vector<operationalStatus> readStatuses(CPUMRA& adapter)
{
    std::vector<operationalStatus> statuses;
    for (auto const& cpu : readCpus(adapter))
        statuses.push_back(getValue(cpu, &Cpu::getOperationalStatus).value());
    return statuses;
}

} // namespace

TEST(CPUMRATest, ReadsProcessorFromSmbios)
{
    // The first processor lacks socketPopulated and must be left out, so one record remains. The
    // entries of cpuInfo belong to a processor by type4Handle, not by position: the first entry
    // has handle 8 and must be ignored, while the second has handle 7 and supplies slot 4 and
    // socket 3.
    startServer(R"({"smbios": {
        "processors": [
            {"socketDesignation": "Proc 1"},
            {"handle": 7, "socketDesignation": "Proc 2", "socketPopulated": true, "processorStatus": 1,
             "processorType": 3, "family": 179, "manufacturer": "Intel", "processorId": "A5 06 02 00 FF FB EB BF",
             "externalClock": 133, "maxSpeed": 4000, "currentSpeed": 2660, "upgrade": 21, "l1CacheHandle": 11,
             "l2CacheHandle": 12, "l3CacheHandle": 13, "coreCount": 4, "coreEnabled": 3, "threadCount": 8,
             "serialNumber": "S", "assetTag": "T", "partNumber": "P", "characteristics": 4}
        ],
        "cpuInfo": [{"type4Handle": 8, "oemStatus": 0}, {"type4Handle": 7, "oemStatus": 1, "physSlotDesignator": 4,
                     "physSocketDesignator": 3}]
    }})");
    auto const cpus = readCpus();
    ASSERT_EQ(cpus.size(), 1U);
    auto const& cpu = cpus[0];

    // These getters have the same signature, so one loop can check them. The bit for 64-bit
    // support in SMBIOS is bit 2 of "characteristics", here 4, which is why both widths are 64.
    // The stepping 5 is the low half of the first byte of processorId, A5.
    std::pair<int (Cpu::*)(unsigned int&) const, unsigned int> const numbers[] = {
        {&Cpu::getProcNumber, 1},       {&Cpu::getFamily, 179},        {&Cpu::getUpgradeMethod, 21},
        {&Cpu::getMaxClockSpeed, 4000}, {&Cpu::getExternalClock, 133}, {&Cpu::getCurrentClockSpeed, 2660},
        {&Cpu::getDataWidth, 64},       {&Cpu::getAddressWidth, 64},   {&Cpu::getStepping, 5},
        {&Cpu::getUniqueID, 7},         {&Cpu::getCpuStatus, 1},       {&Cpu::getCoreCount, 4},
        {&Cpu::getCoreEnabled, 3},      {&Cpu::getThreadCount, 8},
    };
    // A pointer to a member function can't be printed usefully, so the index in the table tells
    // which getter failed.
    for (size_t i = 0; i < std::size(numbers); ++i)
        EXPECT_EQ(getValue(cpu, numbers[i].first), numbers[i].second) << i;
    EXPECT_EQ(getValue(cpu, &Cpu::getRole), "Central Processor");
    EXPECT_EQ(getValue(cpu, &Cpu::getManufacturer), "Intel");
    EXPECT_EQ(getValue(cpu, &Cpu::getSerialNumber), "S");
    EXPECT_EQ(getValue(cpu, &Cpu::getAssetTag), "T");
    EXPECT_EQ(getValue(cpu, &Cpu::getPartNumber), "P");
    EXPECT_EQ(getValue(cpu, &Cpu::get64BitCapable), true);
    EXPECT_EQ(getValue(cpu, &Cpu::getBootstrap), true);
    EXPECT_EQ(getValue(cpu, &Cpu::getBootCoreId), 0);
    EXPECT_EQ(getValue(cpu, &Cpu::getSocketId), 3);
    EXPECT_EQ(getValue(cpu, &Cpu::getSlotId), 4);
    // The third byte is the socket and the fourth byte is the slot, both taken from the matching
    // entry of cpuInfo. Unknown bytes are FF.
    EXPECT_EQ(getValue<std::string>(cpu, &Cpu::getPhysLoc), "11-FF-03-04-FF-FF-FF-FF");
    // The speed comes from currentSpeed, 2660 MHz, and not from maxSpeed. Family 179 is the SMBIOS
    // field, whereas model and stepping come from the signature 0x000206A5: model digit A plus
    // extended model 2 gives 2 * 16 + 10 = 42, and the last digit is the stepping 5. The
    // manufacturer "Intel" is written with "(R)".
    EXPECT_EQ(getValue(cpu, &Cpu::getCpuDescription),
              "Manufacturer: Intel(R) Family: " + getValue(cpu, &Cpu::getFamilyDescription).value() +
                  " 2.66GHz (x86 Family 179 Model 42 Stepping 5)");
}

TEST(CPUMRATest, DerivesModelFromSignature)
{
    // The first four bytes form a little-endian number. C2 06 02 00 is 0x000206C2, with model 12
    // and extended model 2, so the result is 2 * 16 + 12 = 44. 12 0F 81 00 is 0x00810F12, with
    // model 1 and extended model 1, which gives 16 + 1 = 17. In the last case, adding the extended
    // model would wrongly give 20.
    std::pair<char const*, unsigned int> const cases[] = {
        {"C2 06 02 00", 44}, // family 6
        {"12 0F 81 00", 17}, // family 15
        {"43 05 01 00", 4},  // family 5, for which the extended model 1 is ignored
    };
    for (auto const& [signature, model] : cases) {
        Machine::current().start(
            {{"smbios", {{"processors", {{"socketPopulated", true}, {"processorId", signature}}}}}});
        // If the processor is missing from the list, at(0) throws, so an empty list can't pass
        // unnoticed.
        EXPECT_EQ(getValue<unsigned int>(readCpus().at(0), &Cpu::getModel), model) << signature;
    }
}

TEST(CPUMRATest, ReturnsNoValueForMissingFields)
{
    startServer(R"({"smbios": {"processors": {"socketDesignation": "CPU 1", "socketPopulated": true,
                                              "manufacturer": "Intel Inc", "currentSpeed": 3000}}})");
    auto const cpus = readCpus();
    ASSERT_EQ(cpus.size(), 1U);
    // 77 is a marker. A getter without a value must return 1 and leave the caller's variable as it
    // was, so the marker must survive all calls in the loop.
    unsigned int number = 77;
    for (auto const getter : {&Cpu::getMaxClockSpeed, &Cpu::getExternalClock, &Cpu::getCoreCount, &Cpu::getCoreEnabled,
                              &Cpu::getThreadCount, &Cpu::getLoadPercentage})
        EXPECT_EQ((cpus[0].*getter)(number), 1);
    EXPECT_EQ(number, 77U);
    unsigned char id = 77;
    EXPECT_EQ(cpus[0].getSocketId(id), 1);
    EXPECT_EQ(cpus[0].getSlotId(id), 1);
    EXPECT_EQ(id, 77);
    // Some getters have a default instead of reporting a missing value: the boot core is 0 and the
    // data width is 32 bits.
    EXPECT_EQ(getValue(cpus[0], &Cpu::getBootCoreId), 0);
    EXPECT_EQ(getValue(cpus[0], &Cpu::getDataWidth), 32U);
    EXPECT_THAT(getValue(cpus[0], &Cpu::getCpuDescription).value(),
                testing::StartsWith("Manufacturer: Intel Inc Family: "));
    // 3000 MHz is written as "3GHz", without decimal places, and a missing family appears as 0.
    // The check above it shows that "Intel Inc", unlike "Intel", is copied without "(R)".
    EXPECT_THAT(getValue(cpus[0], &Cpu::getCpuDescription).value(), testing::HasSubstr(" 3GHz (x86 Family 0 "));

    // A server without SMBIOS data in its description yields an empty list, and the checks in
    // readCpus still expect the ordinary end code 2.
    startServer("{}");
    EXPECT_THAT(readCpus(), IsEmpty());
}

TEST(CPUMRATest, ListsCachesInOrderOfTheirLevels)
{
    // The caches are stored in the reverse order of their levels, so the order of the result must
    // come from the three handles of the processor. The level is levelBits + 1. Cache 12 has the
    // installed size 0 and must be left out, which is why level 3 follows level 1 directly.
    startServer(R"({"smbios": {
        "processors": {"socketPopulated": true, "processorStatus": 4, "l1CacheHandle": 13, "l2CacheHandle": 12,
                       "l3CacheHandle": 11},
        "caches": [
            {"handle": 11, "socketDesignation": "Processor 2 Internal L3 Cache", "levelBits": 2, "installedSize": 16,
             "granularity64K": true, "systemCacheType": 5, "associativity": 8, "operationalMode": 1},
            {"handle": 12, "levelBits": 1, "installedSize": 0},
            {"handle": 13, "socketDesignation": "L1", "levelBits": 0, "installedSize": 32, "systemCacheType": 4,
             "associativity": 9, "operationalMode": 0}
        ]
    }})");
    auto const cpus = readCpus();
    ASSERT_EQ(cpus.size(), 1U);
    ASSERT_EQ(cpus[0].caches.size(), 2U);
    auto const& level1 = cpus[0].caches[0];
    auto const& level3 = cpus[0].caches[1];

    EXPECT_EQ(getValue(level1, &Cache::getCacheDescription), "Level 1 Data Cache");
    // The size is given in units of 1 KB here, and a block is one byte, so 32 becomes 32 * 1024
    // blocks.
    EXPECT_EQ(getValue(level1, &Cache::getBlockNum), 32U * 1024);
    EXPECT_EQ(getValue<unsigned int>(level1, &Cache::getCurrentCacheType), 3U);
    // The codes of SMBIOS are translated, not copied: associativity 9 becomes 0, and 8 becomes 7
    // for the level 3 cache. Likewise, operationalMode 0 becomes write policy 3, and 1 becomes 2.
    EXPECT_EQ(getValue(level1, &Cache::getAssociativity), 0U);
    EXPECT_EQ(getValue(level1, &Cache::getWritePolicy), 3U);
    EXPECT_EQ(getValue<std::string>(level1, &Cache::getPhysLoc), "25-FF-FF-FF-FF-FF-FF-FF");
    EXPECT_EQ(getValue(level3, &Cache::getCacheDescription), "Level 3 Unified Cache");
    // The description of the cache has no status. The expected 4 equals the processorStatus of the
    // processor to which the cache belongs.
    EXPECT_EQ(getValue(level3, &Cache::getStatus), 4U);
    EXPECT_EQ(getValue(level3, &Cache::getBlockSize), 1U);
    // With granularity64K, the unit is 64 KB: 16 * 65536 = 1048576.
    EXPECT_EQ(getValue(level3, &Cache::getBlockNum), 1048576U);
    EXPECT_EQ(getValue(level3, &Cache::getAssociativity), 7U);
    EXPECT_EQ(getValue(level3, &Cache::getWritePolicy), 2U);
    // The third byte is the processor number from the name "Processor 2 Internal L3 Cache". The
    // name "L1" contains no such number, so this byte is FF for the level 1 cache.
    EXPECT_EQ(getValue<std::string>(level3, &Cache::getPhysLoc), "20-FF-02-FF-FF-FF-FF-FF");
}

namespace {

// A server with five processors. According to the event log, two of them may fail soon. Entry 5 predicts the failure of
// "Proc 2". Entry 6 names no processor. The adapter assigns such an entry to the first processor whose location is
// unknown. On this server, this is the first of the two processors with the name "CPU". All other entries are harmless,
// or don't concern a processor of this server.
char const* const fiveCpus = R"({
    "smbios": {"processors": [
        {"socketDesignation": "Proc 0", "socketPopulated": true, "processorStatus": 1},
        {"socketDesignation": "Proc 1", "socketPopulated": true, "processorStatus": 2},
        {"socketDesignation": "Proc 2", "socketPopulated": true, "processorStatus": 1},
        {"socketDesignation": "CPU", "socketPopulated": true, "processorStatus": 4},
        {"socketDesignation": "CPU", "socketPopulated": true, "processorStatus": 0}
    ]},
    "bmc": {"log": {
        "1": {"class": 5, "code": 1, "severity": 8, "data": "00 FF"},
        "2": {"class": 4, "code": 1, "severity": 9, "data": "00 FF"},
        "3": {"class": 5, "code": 1, "severity": 9, "data": "01 00"},
        "5": {"class": 5, "code": 2, "severity": 9, "data": "02 FF"},
        "6": {"class": 5, "code": 7, "severity": 15, "data": "00 FF"}
    }}
})";

} // namespace

// Entries 1 and 2 each miss one condition: severity 8 is just below the 9 that predicts a failure
// elsewhere in these tests, and entry 2 has class 4 instead of 5. Without an event,
// processorStatus 1 and 4 mean ok, 2 means stopped and 0 means unknown.
TEST(CPUMRATest, PredictsFailureAfterEventInLog)
{
    using enum operationalStatus;
    startServer(fiveCpus);
    // The second adapter starts without any memory of the first one and must reach the same result
    // from the same log.
    for (auto const* adapter : {"first", "second"})
        EXPECT_THAT(readStatuses(*std::unique_ptr<CPUMRA>(cpuMRAFactory(logger))),
                    ElementsAre(ok, stopped, predictedFailure, predictedFailure, unknown))
            << adapter;
}

TEST(CPUMRATest, PredictsFailureAfterNewEvent)
{
    using enum operationalStatus;
    Json const harmless = {{"class", 5}, {"code", 1}, {"severity", 3}, {"data", "00 FF"}};
    Json const failure = {{"class", 5}, {"code", 1}, {"severity", 9}, {"data", "00 FF"}};
    Json const eventOfOtherProcessor = {{"class", 5}, {"code", 1}, {"data", "01 FF"}, {"created", 1000}};
    Json const laterEvent = {{"class", 9}, {"created", 2000}};
    // Each log replaces one whose newest entry is 2, created at 1000. An adapter that just
    // continued after entry 2 would miss the failure in the last three cases. In the last case,
    // entry 2 exists again, and only its different content, created at 2000, shows that the log is
    // a new one.
    std::pair<char const*, Json> const cases[] = {
        {"the failure is logged", {{"1", harmless}, {"2", eventOfOtherProcessor}, {"3", failure}}},
        {"the failure is added to an old entry", {{"1", failure}, {"2", eventOfOtherProcessor}}},
        {"the log was cleared before the failure", {{"0", failure}}},
        {"the log was cleared, and is now longer than before",
         {{"0", failure}, {"1", laterEvent}, {"2", laterEvent}, {"3", laterEvent}}},
    };
    for (auto const& [description, log] : cases) {
        SCOPED_TRACE(description);
        startServer(fiveCpus);
        auto& machine = Machine::current();
        machine.setField("/bmc/log", {{"1", harmless}, {"2", eventOfOtherProcessor}});
        // A new adapter is needed for each case, because an adapter remembers a predicted failure
        // even after the log is cleared.
        std::unique_ptr<CPUMRA> const adapter(cpuMRAFactory(logger));
        EXPECT_THAT(readStatuses(*adapter), ElementsAre(ok, stopped, ok, ok, unknown));
        machine.setField("/bmc/log", log);
        EXPECT_THAT(readStatuses(*adapter), ElementsAre(predictedFailure, stopped, ok, ok, unknown));
        machine.setField("/bmc/log", Json::object());
        EXPECT_THAT(readStatuses(*adapter), ElementsAre(predictedFailure, stopped, ok, ok, unknown))
            << "when the log is cleared, the processor must keep its status";
    }

    startServer(fiveCpus);
    auto& machine = Machine::current();
    machine.setField("/bmc/log", {{"1", eventOfOtherProcessor}, {"2", harmless}});
    std::unique_ptr<CPUMRA> const adapter(cpuMRAFactory(logger));
    // The statuses don't matter here. This call makes the adapter read the log once, so that the
    // following change happens to an entry that it already knows.
    readStatuses(*adapter);
    // The number of entries and the newest number stay the same, so the adapter can notice the
    // failure only by comparing the content of the entry.
    machine.setField("/bmc/log/2", failure);
    EXPECT_THAT(readStatuses(*adapter), ElementsAre(predictedFailure, stopped, ok, ok, unknown))
        << "the failure is added to the newest entry";
}

TEST(CPUMRATest, PredictsFailureAsSoonAsSmbiosAndEventLogCanBeRead)
{
    using enum operationalStatus;
    startServer(fiveCpus);
    auto& machine = Machine::current();
    auto const smbios = machine.getField("/smbios");
    machine.setField("/smbios", nullptr);
    std::unique_ptr<CPUMRA> const adapter(cpuMRAFactory(logger));
    Cpu cpu(logger);
    // Starts again at the first record and moves on twice, to "Proc 2", whose failure is reported
    // by entry 5. The return codes are ignored here.
    auto const readStatusOfThirdProcessor = [&] {
        adapter->getFirstData(false, cpu);
        adapter->getNextData(false, cpu);
        adapter->getNextData(false, cpu);
        return getValue(cpu, &Cpu::getOperationalStatus);
    };
    EXPECT_EQ(adapter->getFirstData(false, cpu), 3);
    machine.setField("/smbios", smbios);
    // The failures get narrower: the BMC can't be opened, then no entry can be read, then just
    // entries 4 and 5 can't. In each case, the status stays ok, and the adapter must not regard
    // the unread entry 5 as done, or the last check below would fail.
    for (auto const& failure : {Json{{"BMC_open", {{"*", -1}}}}, Json{{"BMC_ZEL_get_entry", {{"*", -1}}}},
                                Json{{"BMC_ZEL_get_entry", {{"4", -1}, {"5", -1}}}}}) {
        machine.setField("/failures", failure);
        EXPECT_EQ(readStatusOfThirdProcessor(), ok) << failure;
    }
    machine.setField("/failures", Json::object());
    EXPECT_EQ(readStatusOfThirdProcessor(), predictedFailure);
}

TEST(CPUMRATest, PredictsFailureAsSoonAsLogEntryCanBeRead)
{
    using enum operationalStatus;
    startServer(fiveCpus);
    Machine::current().setField("/failures/BMC_ZEL_get_entry", {{"3", -1}, {"5", -1}});
    // Puts a readable but empty entry between the unreadable entries 3 and 5, so the gaps are
    // separate ones.
    Machine::current().setField("/bmc/log/4", Json::object());
    std::unique_ptr<CPUMRA> const adapter(cpuMRAFactory(logger));
    // Entry 6 is evaluated although entries 3 and 5 before it failed. The adapter must still
    // remember the gaps, because the next reading has to find the failure in entry 5.
    EXPECT_THAT(readStatuses(*adapter), ElementsAre(ok, stopped, ok, predictedFailure, unknown));
    Machine::current().setField("/failures", Json::object());
    EXPECT_THAT(readStatuses(*adapter), ElementsAre(ok, stopped, predictedFailure, predictedFailure, unknown));
}

TEST(CPUMRATest, PredictsFailureAfterLogWasClearedWhileBmcWasBusy)
{
    using enum operationalStatus;
    startServer(fiveCpus);
    auto& machine = Machine::current();
    machine.setField("/bmc/log", {{"0", {{"created", 1000}}}});
    std::unique_ptr<CPUMRA> const adapter(cpuMRAFactory(logger));
    readStatuses(*adapter);
    // The BMC is too busy to return the entries after entry 0.
    auto const end = std::to_string(INT32_MAX);
    // The number INT32_MAX is made to fail as well as entry 1. The keys of the JSON object are
    // strings, hence the conversion with to_string.
    machine.setField("/failures/BMC_ZEL_get_entry", {{"1", -1}, {end, -1}});
    readStatuses(*adapter);
    // The log is cleared. Its new entry 0 reports the failure, but the BMC is still too busy to return this entry.
    machine.setField("/bmc/log",
                     {{"0", {{"class", 5}, {"code", 1}, {"severity", 9}, {"data", "00 FF"}}}, {"1", {{"code", 1}}}});
    machine.setField("/failures/BMC_ZEL_get_entry", {{"0", -1}, {end, -1}});
    readStatuses(*adapter);
    machine.setField("/failures", Json::object());
    // Entry 1 of the new log was readable and looks like a plain continuation after the old entry
    // 0. The adapter must nevertheless go back to entry 0, whose content has changed while it
    // couldn't be read.
    EXPECT_THAT(readStatuses(*adapter), ElementsAre(predictedFailure, stopped, ok, ok, unknown));
}

TEST(CPUMRATest, ReadsWhetherVirtualisationIsOn)
{
    // The answer depends on bit 2 of the thirteenth byte: 04 sets just this bit, and FB sets all
    // bits but this one. A variable that is too short or missing counts as off.
    struct {
        char const* variables;
        bool isOn;
    } const cases[] = {
        {R"({"DVYVSK": "00 00 00 00 00 00 00 00 00 00 00 00 04"})", true},
        {R"({"DVYVSK": "FF FF FF FF FF FF FF FF FF FF FF FF FB"})", false},
        {R"({"DVYVSK": "FF"})", false},
        {R"({})", false},
    };
    // One record serves for all servers, without an adapter having filled it. The getter must
    // therefore ask the BMC at each call and must not keep an earlier answer.
    Cpu const cpu(logger);
    for (auto const& [variables, isOn] : cases) {
        Machine::current().start({{"bmc", {{"variables", Json::parse(variables)}}}});
        EXPECT_EQ(getValue(cpu, &Cpu::getVTStatus), isOn) << variables;
    }
    startServer(R"({"bmc": {"reachable": false}})");
    // If the BMC can't be reached, the getter still succeeds and returns false, rather than
    // reporting that there is no value.
    EXPECT_EQ(getValue(cpu, &Cpu::getVTStatus), false);
}

// The bit for virtualisation is set in the variable DVYVSK of the BMC.
constexpr char serverWithVirtualisation[] =
    R"({"bmc": {"variables": {"DVYVSK": "00 00 00 00 00 00 00 00 00 00 00 00 04"}}})";

// While another request keeps the BMC busy for one and a half seconds, the adapter must wait.
TEST(CPUMRATest, ReadsVirtualisationFromSlowBmc)
{
    startServer(serverWithVirtualisation);
    Cpu const cpu(logger);
    std::promise<void> isBusy;
    // The future is declared after the promise, so it is destroyed first. Its destructor waits for
    // the thread, which keeps the promise alive as long as the thread may use it. The policy
    // std::launch::async is needed, since a deferred call wouldn't run at the same time.
    auto const busy = std::async(std::launch::async, performRequest, "", "", [&] {
        isBusy.set_value();
        std::this_thread::sleep_for(std::chrono::milliseconds(1500));
        return 0;
    });
    // Waits until the other request is really running. Otherwise, getVTStatus could finish before
    // the BMC is busy, and the test would prove nothing.
    isBusy.get_future().wait();
    EXPECT_EQ(getValue(cpu, &Cpu::getVTStatus), true);
}

TEST(CPUMRATest, ReadsVirtualisationAgainIfBmcFailsAfterTimeout)
{
    startServer(serverWithVirtualisation);
    Cpu const cpu(logger);
    auto const readVTStatus = [&] { return getValue(cpu, &Cpu::getVTStatus); };
    Machine::current().setField("/bmc/reachable", false);
    // Let getVTStatus fail twice. Afterwards, it waits for the BMC for only one second instead of ten.
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(readVTStatus(), false);
    Machine::current().setField("/bmc/reachable", true);
    // The failed call must not spoil the next one: the read after it has to return the real value
    // again.
    failAfterTimeout([&] { EXPECT_EQ(readVTStatus(), false); });
    EXPECT_EQ(readVTStatus(), true);
}
