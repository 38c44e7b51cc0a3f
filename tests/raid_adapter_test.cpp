// The RAID controllers, from what their firmware tells to the adapter's answers.
#include "Clock.h"
#include "Machine.h"
#include "Records.h"
#include "RilexMRA.h"
#include "WarningCapture.h"

#include <gmock/gmock.h>

#include <atomic>

using machine::Clock;
using machine::Json;
using machine::Machine;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

namespace {

Logger logger("test");

void start(char const* facts)
{
    Machine::current().start(Json::parse(facts));
}

// Changes a fact, and waits until those have followed who hear of it.
void change(std::string const& pointer, Json const& value)
{
    Machine::current().setField(pointer, value);
    Clock::current().waitUntilAllSleep();
}

struct Adapter : std::unique_ptr<InternalRilexControllerMRA> {
    Adapter() : unique_ptr(internalRilexControllerMRAFactory(logger)) {}

    std::vector<RilexController*> controllers() const
    {
        std::vector<RilexController*> all;
        for (auto* controller = get()->getFirstData(); controller; controller = get()->getNextData(controller))
            all.push_back(controller);
        return all;
    }
};

std::vector<std::string> serialNumbers(std::vector<RilexPhysicalDisk> const& drives)
{
    std::vector<std::string> texts;
    for (auto const& drive : drives)
        texts.push_back(drive.getSerialNumber());
    return texts;
}

char const* const twoControllers = R"({"raid": {
    "0b:00.0": {"board": 1, "serialNumber": " P1 23ABC ",
                "drives": {"0": {"box": 1, "bay": 1, "serialNumber": "A1"}, "1": {"box": 1, "bay": 2}}},
    "0c:00.0": {"board": 99},
    "0d:00.1": {"board": 2, "drives": {"0": {"box": 1, "bay": 1, "serialNumber": "B1"}}}}})";

TEST(Controllers, AreThoseOfKnownModels)
{
    start(twoControllers);
    Adapter const adapter;
    auto const controllers = adapter.controllers();
    ASSERT_EQ(controllers.size(), 2);
    using Data = RilexControllerData;
    auto const first = controllers[0]->getVZData();
    EXPECT_EQ(getValue(first, &Data::getControllerSerialNumber), "P123ABC");
    EXPECT_EQ(getValue(first, &Data::getModel), "RX1");
    EXPECT_THAT(getValue(first, &Data::getVZPorts).value(), ElementsAre("1I", "2I"));
    auto const second = controllers[1]->getVZData();
    EXPECT_EQ(getValue(second, &Data::getControllerSerialNumber), "NoSerialNum00000d0001");
    EXPECT_THAT(getValue(second, &Data::getVZPorts).value(), ElementsAre("1I", "2I", "1E"));
    EXPECT_EQ(getValue(second, &Data::getPCISlotNumber), -1);
}

TEST(Controllers, AreReadAnewAfterTheirOwnEvents)
{
    start(twoControllers);
    Adapter const adapter;
    auto const controllers = adapter.controllers();
    auto const before = controllers[0]->getState();
    auto const other = controllers[1]->getState();

    change("/raid/0b:00.0/drives/0", nullptr);
    EXPECT_THAT(serialNumbers(controllers[0]->getAllPhysicalDisks()), ElementsAre(""));
    EXPECT_THAT(serialNumbers(getLastKnownRecords(before->drives)), ElementsAre("A1", ""));
    EXPECT_EQ(controllers[1]->getState(), other);

    Clock::current().advance(std::chrono::seconds(31));
    auto const later = controllers[1]->getState();
    EXPECT_NE(later, other);

    Clock::current().advance(std::chrono::seconds(20));
    change("/raid/0b:00.0/drives/1/status", 2);
    Clock::current().advance(std::chrono::seconds(11));
    EXPECT_NE(controllers[1]->getState(), later) << "though the first one has had news";
}

TEST(Controllers, TellWhatTheyCanWhileARequestFails)
{
    start(twoControllers);
    Adapter const adapter;
    auto const& controller = *adapter.controllers()[0];
    WarningCapture warnings;
    change("/failures/readRaidDrives", {{"0b:00.0", 5}});
    change("/raid/0b:00.0/drives/0/status", 3);
    EXPECT_TRUE(controller.getState()->drives.isKnown());
    change("/raid/0b:00.0/batteryStatus", 2);
    Clock::current().advance(std::chrono::seconds(61));
    EXPECT_FALSE(controller.getState()->drives.isKnown());
    EXPECT_EQ(controller.getAllPhysicalDisks()[0].getStatus(), RilexPhysicalDiskStatusEnum::ok);
    EXPECT_EQ(getValue(controller.getVZData(), &RilexControllerData::getBatteryStatus), batteryStatusEnum::failed);
    EXPECT_THAT(warnings.takeLines(), ElementsAre("The controller at 0b:00.0 doesn't tell its drives"));

    change("/failures", Json::object());
    change("/raid/0d:00.1/drives/0/status", 2); // an event of the other one is occasion enough
    EXPECT_EQ(controller.getAllPhysicalDisks()[0].getStatus(), RilexPhysicalDiskStatusEnum::failed);
}

TEST(Controllers, ThatCouldNotBeReadAtTheStartComeLater)
{
    start(twoControllers);
    change("/failures", Json::parse(R"({"findRaidControllers": {"*": 5}, "readRaidController": {"0b:00.0": 5}})"));
    Adapter const adapter;
    EXPECT_THAT(adapter.controllers(), IsEmpty());
    change("/failures/findRaidControllers", nullptr);
    auto const controllers = adapter.controllers();
    ASSERT_EQ(controllers.size(), 2);
    EXPECT_FALSE(controllers[0]->getState()->data.lastKnown());
    EXPECT_EQ(getValue(controllers[0]->getVZData(), &RilexControllerData::getControllerOperationalStatus),
              controllerOperationalStatusEnum::unknown);
    EXPECT_TRUE(controllers[1]->getState()->data.lastKnown());
    change("/failures", Json::object());
    change("/raid/0d:00.1/drives/0/status", 2);
    EXPECT_TRUE(controllers[0]->getState()->data.lastKnown());
}

TEST(Controllers, ThatAreRemovedNoLongerTellHowTheyAre)
{
    start(twoControllers);
    Adapter const adapter;
    auto const& controller = *adapter.controllers()[0];
    auto const status = [&] {
        return getValue(controller.getVZData(), &RilexControllerData::getControllerOperationalStatus);
    };
    auto const facts = Machine::current().getField("/raid/0b:00.0");
    change("/raid/0b:00.0", nullptr);
    Clock::current().advance(std::chrono::seconds(31));
    EXPECT_EQ(status(), controllerOperationalStatusEnum::unknown);
    EXPECT_EQ(controller.getAllPhysicalDisks().size(), 2);
    change("/raid/0b:00.0", facts);
    EXPECT_EQ(status(), controllerOperationalStatusEnum::ok);
}

TEST(Controllers, LetOnlyTheWantedDrivesBlink)
{
    start(twoControllers);
    Adapter const adapter;
    auto& controller = *adapter.controllers()[0];
    auto const blinking = [] { return Machine::current().getField("/raid/0b:00.0/blinking"); };
    EXPECT_EQ(controller.identifyAllPhysicalDisks(50), 0);
    EXPECT_EQ(blinking(), Json::parse(R"({"0": 50, "1": 50})"));
    EXPECT_EQ(controller.identifyPhysicalDisks({controller.getAllPhysicalDisks()[1]}, 300), 0);
    EXPECT_EQ(blinking(), Json::parse(R"({"1": 300})"));
    change("/failures/startRaidBlinking", {{"*", 5}});
    EXPECT_EQ(controller.identifyAllPhysicalDisks(50), -1);
}

TEST(Controllers, MayChangeWhileTheyAreUsed)
{
    start(twoControllers);
    Adapter const adapter;
    auto const controllers = adapter.controllers();
    std::atomic<bool> done = false;
    std::vector<std::jthread> users;
    for (auto* const controller : controllers)
        users.emplace_back([&done, controller] {
            while (!done) {
                EXPECT_FALSE(controller->getAllPhysicalDisks().empty());
                controller->identifyAllPhysicalDisks(1);
            }
        });
    for (int i = 0; i < 50; ++i) {
        Machine::current().setField("/raid/0b:00.0/drives/7", {{"bay", i}});
        Machine::current().setField("/raid/0d:00.1/drives/7", i % 2 ? Json() : Json::object());
    }
    done = true;
    users.clear();
    Clock::current().waitUntilAllSleep();
    EXPECT_EQ(controllers[0]->getAllPhysicalDisks().back().getBay(), 49);
    EXPECT_EQ(controllers[1]->getAllPhysicalDisks().size(), 1);
}

// ---- What the records say

struct Records {
    std::vector<RilexPhysicalDisk> drives;
    std::vector<RilexLogicalDisk> volumes;
    std::vector<RilexEnclosure> enclosures;
};

Records read(std::string const& facts)
{
    Machine::current().start({{"raid", {{"0b:00.0", Json::parse(facts)}}}});
    Adapter const adapter;
    auto const& controller = *adapter.controllers().at(0);
    return {controller.getAllPhysicalDisks(), controller.getAllLogicalDisks(), controller.getAllEnclosures()};
}

TEST(Drives, AreRecognisedByWhatTheyHave)
{
    auto const drives = read(R"({"drives": {
        "0": {"box": 2, "bay": 5, "serialNumber": " 9XF 04LQ "}, "1": {"box": 2, "bay": 5},
        "2": {"box": 2, "bay": 6, "serialNumber": "   "}, "3": {"box": 2, "bay": 5, "serialNumber": "A1\u0001B2"}}})")
                            .drives;
    EXPECT_THAT(serialNumbers(drives), ElementsAre(" 9XF 04LQ ", "", "", "A1"));
    for (auto const& drive : drives)
        EXPECT_EQ(findRecord(drives, drive.getIdentity()), &drive);
}

TEST(Drives, TellHowWornTheyAre)
{
    using enum RilexPhysicalDiskSSDWearStatusEnum;
    struct {
        char const* facts;
        int days;
        RilexPhysicalDiskSSDWearStatusEnum status;
    } const cases[] = {
        {R"("totalPowerOnHours": 100, "wearValue": 0)", -1, ok},
        {R"("totalPowerOnHours": 2400, "wearValue": 5000)", 100, ok},
        {R"("totalPowerOnHours": 1368, "wearValue": 5000)", 57, ok},
        {R"("totalPowerOnHours": 1344, "wearValue": 5000)", 56, fiftySixDaysLeft},
        {R"("totalPowerOnHours": 4294967295, "wearValue": 1)", INT32_MAX, ok},
        {R"("totalPowerOnHours": 240000, "wearValue": 9499)", 527, ok},
        {R"("totalPowerOnHours": 240000, "wearValue": 9500)", 526, fivePercentLeft},
        {R"("totalPowerOnHours": 240000, "wearValue": 9800)", 204, twoPercentLeft},
        {R"("totalPowerOnHours": 240000, "wearValue": 12000)", 0, twoPercentLeft},
        {R"("totalPowerOnHours": 100, "wearValue": 10, "wornOut": true)", 4162, wornOut},
    };
    for (auto const& [facts, days, status] : cases) {
        auto const drive = read(std::string(R"({"drives": {"0": {"supportsGasGauge": true, )") + facts + "}}}").drives;
        EXPECT_EQ(drive[0].getLifeRemaining(), days) << facts;
        EXPECT_EQ(drive[0].getSSDWearStatus(), status) << facts;
    }
}

TEST(Drives, CountOnlyWhatTheyReport)
{
    auto const stats = read(R"({"drives": {"0": {"statistics": {"SeekErrors": 65535, "MediaFailures": 65535,
                                                                "ServiceHours": 179, "HotPlugCount": 0}}}})")
                           .drives[0]
                           .getDiskStatistics();
    std::vector<std::pair<std::string, uint64_t>> reported;
    for (auto const& counter : RilexDiskStats::getCounters())
        if (auto const value = stats.*counter.value; value != RilexDiskStats::notReported)
            reported.emplace_back(counter.name, value);
    EXPECT_THAT(reported, ElementsAre(Pair("HotPlugCount", 0), Pair("SeekErrors", 65535), Pair("ServiceHours", 2)));
}

TEST(Volumes, KnowTheirDrives)
{
    auto const state = read(R"({"drives": {"0": {"serialNumber": "A"}, "1": {"serialNumber": "B"},
                                           "2": {"serialNumber": "C"}, "3": {"serialNumber": "D"}},
                                "volumes": {"L1": {"data": [1, 9, 0], "spares": {"2": 0}}}})");
    auto const& volume = state.volumes.at(0);
    EXPECT_THAT(serialNumbers(volume.logicalToAllPhysicals(state.drives)), ElementsAre("B", "A", "C"));
    EXPECT_EQ(volume.getReplacedDiskID(2), 0);
    EXPECT_EQ(volume.getReplacedDiskID(1), -1);
    std::vector<RilexPhysicalDiskConfigEnum> uses;
    for (auto const& drive : state.drives)
        uses.push_back(drive.getConfiguration());
    using enum RilexPhysicalDiskConfigEnum;
    EXPECT_THAT(uses, ElementsAre(data, data, spare, unconfigured));
}

TEST(Enclosures, AreAsBadAsTheirWorstPart)
{
    using enum EnclosureStatusTypeEnum;
    struct {
        char const* facts;
        EnclosureStatusTypeEnum status;
    } const cases[] = {
        {R"({})", ok},
        {R"({"powerSupplyStatus": "0x8007"})", degraded},
        {R"({"fanStatus": "0x8002", "tempSensorStatus": "0x800B"})", error},
    };
    for (auto const& [facts, status] : cases)
        EXPECT_EQ(read(std::string(R"({"enclosures": {"1": )") + facts + "}}").enclosures[0].getOverallStatus(),
                  status);
}

} // namespace
