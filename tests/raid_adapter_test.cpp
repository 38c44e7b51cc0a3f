// Tests of the library RilexMRA, which reads RAID controllers and the devices behind them.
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

// Each adapter receives this logger. Because of its static lifetime, it outlives them all.
Logger logger("test");

// The tests call this before they create an `Adapter`, so that the factory already finds the
// simulated hardware.
void startServer(char const* description)
{
    Machine::current().start(Json::parse(description));
}

// Changes a field of the simulated server. Then waits until the threads that handle the resulting events are idle
// again.
void setField(std::string const& pointer, Json const& value)
{
    Machine::current().setField(pointer, value);
    // Without this wait, a check that follows could still see the state from before the event,
    // because other threads handle it.
    Clock::current().waitUntilAllSleep();
}

// Owns the library object for the duration of a test. The raw pointers from `getControllers`
// aren't owned by the caller, so the tests use them only while the adapter exists.
struct Adapter : std::unique_ptr<InternalRilexControllerMRA> {
    Adapter() : unique_ptr(internalRilexControllerMRAFactory(logger)) {}

    // Follows the library's chain of controllers: each one is passed to `getNextData` to get its
    // successor, until a null pointer ends the loop. If there is no first controller, the result
    // is empty. The vector is a snapshot, so a test must call this again to see controllers that
    // are found later.
    std::vector<RilexController*> getControllers() const
    {
        std::vector<RilexController*> controllers;
        for (auto* controller = get()->getFirstData(); controller; controller = get()->getNextData(controller))
            controllers.push_back(controller);
        return controllers;
    }
};

// Keeps the order of the drives. A drive without a serial number contributes an empty string, so
// the result also shows how many drives there are.
std::vector<std::string> getSerialNumbers(std::vector<RilexPhysicalDisk> const& drives)
{
    std::vector<std::string> serialNumbers;
    for (auto const& drive : drives)
        serialNumbers.push_back(drive.getSerialNumber());
    return serialNumbers;
}

// A server with three controllers. The second one has an unknown model, so the library ignores it.
char const* const serverWithControllers = R"({"raid": {
    "0b:00.0": {"board": 1, "serialNumber": " P1 23ABC ",
                "drives": {"0": {"box": 1, "bay": 1, "serialNumber": "A1"}, "1": {"box": 1, "bay": 2}}},
    "0c:00.0": {"board": 99},
    "0d:00.1": {"board": 2, "drives": {"0": {"box": 1, "bay": 1, "serialNumber": "B1"}}}}})";

TEST(RilexControllerTest, ReadsControllersOfKnownModels)
{
    startServer(serverWithControllers);
    Adapter const adapter;
    auto const controllers = adapter.getControllers();
    // This must be an `ASSERT`, because the code below accesses both elements.
    ASSERT_EQ(controllers.size(), 2);
    using Data = RilexControllerData;
    auto const first = controllers[0]->getVZData();
    // The library removes the inner space as well as the outer ones: " P1 23ABC " becomes
    // "P123ABC".
    EXPECT_EQ(getValue(first, &Data::getControllerSerialNumber), "P123ABC");
    EXPECT_EQ(getValue(first, &Data::getModel), "RX1");
    EXPECT_THAT(getValue(first, &Data::getVZPorts).value(), ElementsAre("1I", "2I"));
    auto const second = controllers[1]->getVZData();
    // This controller reports no serial number, so its name is built from its PCI address: 0d:00.1
    // gives 0000, then 0d for the bus, 00 for the device and 01 for the function.
    EXPECT_EQ(getValue(second, &Data::getControllerSerialNumber), "NoSerialNum00000d0001");
    EXPECT_THAT(getValue(second, &Data::getVZPorts).value(), ElementsAre("1I", "2I", "1E"));
    // The description contains no slot number, which the library reports as -1.
    EXPECT_EQ(getValue(second, &Data::getPCISlotNumber), -1);
}

TEST(RilexControllerTest, IsReadAgainAfterItsEventsAndEvery30Seconds)
{
    startServer(serverWithControllers);
    Adapter const adapter;
    auto const controllers = adapter.getControllers();
    // The test detects a new reading by comparing states: as long as `getState` returns an equal
    // value, the controller hasn't been read again.
    auto const firstState = controllers[0]->getState();
    auto const firstStateOfOther = controllers[1]->getState();

    // A null value removes the drive. Only drive 1 is left, which has no serial number.
    setField("/raid/0b:00.0/drives/0", nullptr);
    EXPECT_THAT(getSerialNumbers(controllers[0]->getAllPhysicalDisks()), ElementsAre(""));
    // A later reading doesn't change a state that the test still holds, so the removed drive is
    // still in it.
    EXPECT_THAT(getSerialNumbers(getLastKnownRecords(firstState->drives)), ElementsAre("A1", ""));
    EXPECT_EQ(controllers[1]->getState(), firstStateOfOther);

    Clock::current().advance(std::chrono::seconds(31));
    auto const secondStateOfOther = controllers[1]->getState();
    EXPECT_NE(secondStateOfOther, firstStateOfOther);

    // The other controller was last read after 31 seconds. The event comes 20 seconds later, at
    // 51, and the check follows at 62. That is 31 seconds after the last reading, so a new one is
    // due. If the event had restarted the period, the next reading would come only at 81.
    Clock::current().advance(std::chrono::seconds(20));
    setField("/raid/0b:00.0/drives/1/status", 2);
    Clock::current().advance(std::chrono::seconds(11));
    EXPECT_NE(controllers[1]->getState(), secondStateOfOther)
        << "an event of one controller mustn't delay the reading of the other";
}

TEST(RilexControllerTest, UpdatesOtherDataWhileDrivesCantBeRead)
{
    startServer(serverWithControllers);
    Adapter const adapter;
    auto const& controller = *adapter.getControllers()[0];
    WarningCapture warnings;
    // Only the drives of this controller become unreadable. Its other data can still be read.
    setField("/failures/readRaidDrives", {{"0b:00.0", 5}});
    setField("/raid/0b:00.0/drives/0/status", 3);
    // A failed reading doesn't discard the drives at once. They count as unknown only after the
    // failure has lasted for some time, here after a further 61 seconds.
    EXPECT_TRUE(controller.getState()->drives.isKnown());
    setField("/raid/0b:00.0/batteryStatus", 2);
    Clock::current().advance(std::chrono::seconds(61));
    EXPECT_FALSE(controller.getState()->drives.isKnown());
    // The server already reports status 3, but that couldn't be read. The library keeps returning
    // the last known drives instead of an empty list.
    EXPECT_EQ(controller.getAllPhysicalDisks()[0].getStatus(), RilexPhysicalDiskStatusEnum::ok);
    EXPECT_EQ(getValue(controller.getVZData(), &RilexControllerData::getBatteryStatus), batteryStatusEnum::failed);
    // The drives can't be read several times in this test, but the warning is expected only once.
    EXPECT_THAT(warnings.takeLines(), ElementsAre("the RAID controller at 0b:00.0 doesn't return its drives"));

    setField("/failures", Json::object());
    // This change makes another controller send an event. After each event, the library also repeats readings that have
    // failed, so it now reads the drives of the first controller again.
    setField("/raid/0d:00.1/drives/0/status", 2);
    EXPECT_EQ(controller.getAllPhysicalDisks()[0].getStatus(), RilexPhysicalDiskStatusEnum::failed);
}

TEST(RilexControllerTest, IsReadLaterIfItCouldntBeReadAtStart)
{
    startServer(serverWithControllers);
    // The failures are set before the adapter exists, so they affect its very first reading. The
    // first one prevents finding any controller. The second one affects only the data of 0b:00.0,
    // and stays when the first is removed.
    setField("/failures", Json::parse(R"({"findRaidControllers": {"*": 5}, "readRaidController": {"0b:00.0": 5}})"));
    Adapter const adapter;
    EXPECT_THAT(adapter.getControllers(), IsEmpty());
    setField("/failures/findRaidControllers", nullptr);
    auto const controllers = adapter.getControllers();
    ASSERT_EQ(controllers.size(), 2);
    // The controller is listed although its data has never been read. `getVZData` still returns a
    // record then, with an unknown status.
    EXPECT_FALSE(controllers[0]->getState()->data.lastKnown());
    EXPECT_EQ(getValue(controllers[0]->getVZData(), &RilexControllerData::getControllerOperationalStatus),
              controllerOperationalStatusEnum::unknown);
    EXPECT_TRUE(controllers[1]->getState()->data.lastKnown());
    setField("/failures", Json::object());
    setField("/raid/0d:00.1/drives/0/status", 2);
    EXPECT_TRUE(controllers[0]->getState()->data.lastKnown());
}

TEST(RilexControllerTest, HasUnknownStatusAfterItsRemoval)
{
    startServer(serverWithControllers);
    Adapter const adapter;
    auto const& controller = *adapter.getControllers()[0];
    auto const getStatus = [&] {
        return getValue(controller.getVZData(), &RilexControllerData::getControllerOperationalStatus);
    };
    // The description is kept so that the same controller can be plugged in again below.
    auto const description = Machine::current().getField("/raid/0b:00.0");
    setField("/raid/0b:00.0", nullptr);
    Clock::current().advance(std::chrono::seconds(31));
    EXPECT_EQ(getStatus(), controllerOperationalStatusEnum::unknown);
    // The drives of the removed controller stay available as last known records.
    EXPECT_EQ(controller.getAllPhysicalDisks().size(), 2);
    setField("/raid/0b:00.0", description);
    // The reference from before the removal is still valid, and shows the returned controller.
    // Callers needn't look it up again.
    EXPECT_EQ(getStatus(), controllerOperationalStatusEnum::ok);
}

TEST(RilexControllerTest, LetsOnlySelectedDrivesBlink)
{
    startServer(serverWithControllers);
    Adapter const adapter;
    auto& controller = *adapter.getControllers()[0];
    // Returns what the server has recorded: the ID of each blinking drive with the duration passed
    // to the library.
    auto const getBlinkingDrives = [] { return Machine::current().getField("/raid/0b:00.0/blinking"); };
    EXPECT_EQ(controller.identifyAllPhysicalDisks(50), 0);
    EXPECT_EQ(getBlinkingDrives(), Json::parse(R"({"0": 50, "1": 50})"));
    EXPECT_EQ(controller.identifyPhysicalDisks({controller.getAllPhysicalDisks()[1]}, 300), 0);
    // A new selection replaces the previous one: drive 0 no longer blinks, although its 50 units
    // of time haven't been cancelled explicitly.
    EXPECT_EQ(getBlinkingDrives(), Json::parse(R"({"1": 300})"));
    setField("/failures/startRaidBlinking", {{"*", 5}});
    // The caller gets -1 for a failure, not the error number 5 of the server.
    EXPECT_EQ(controller.identifyAllPhysicalDisks(50), -1);
}

TEST(RilexControllerTest, HandlesChangesOfHardwareWhileItIsUsed)
{
    startServer(serverWithControllers);
    Adapter const adapter;
    auto const controllers = adapter.getControllers();
    // Declared before the threads that refer to it, so it is destroyed after them.
    std::atomic<bool> isDone = false;
    std::vector<std::jthread> users;
    for (auto* const controller : controllers)
        users.emplace_back([&isDone, controller] {
            while (!isDone) {
                // The changes below affect only drive 7. Drive 0 always stays, so a reader must
                // never see an empty list, not even in the middle of an update.
                EXPECT_FALSE(controller->getAllPhysicalDisks().empty());
                controller->identifyAllPhysicalDisks(1);
            }
        });
    for (int i = 0; i < 50; ++i) {
        // This calls the server directly, not the helper `setField`, which would wait for the
        // events. So the changes overlap with each other and with the calls of the threads.
        Machine::current().setField("/raid/0b:00.0/drives/7", {{"bay", i}});
        // Even numbers add drive 7, and odd ones remove it. The last number is 49, so the drive is
        // missing at the end and one drive is left.
        Machine::current().setField("/raid/0d:00.1/drives/7", i % 2 ? Json() : Json::object());
    }
    isDone = true;
    // Destroying a `std::jthread` joins it. The flag must be set before, or the loops wouldn't
    // end.
    users.clear();
    // The last events may still be in progress. Only after this wait do the lists have to match
    // the final hardware.
    Clock::current().waitUntilAllSleep();
    EXPECT_EQ(controllers[0]->getAllPhysicalDisks().back().getBay(), 49);
    EXPECT_EQ(controllers[1]->getAllPhysicalDisks().size(), 1);
}

// Holds copies of the records, so they remain usable after `readDevices` has destroyed its
// adapter.
struct DeviceRecords {
    std::vector<RilexPhysicalDisk> drives;
    std::vector<RilexLogicalDisk> volumes;
    std::vector<RilexEnclosure> enclosures;
};

// Starts a server whose only controller has the given description. Returns the records of the devices behind this
// controller.
DeviceRecords readDevices(std::string const& controllerDescription)
{
    Machine::current().start({{"raid", {{"0b:00.0", Json::parse(controllerDescription)}}}});
    Adapter const adapter;
    // `at` throws an exception if the controller wasn't found, so a wrong description fails the
    // test instead of causing an invalid access.
    auto const& controller = *adapter.getControllers().at(0);
    return {controller.getAllPhysicalDisks(), controller.getAllLogicalDisks(), controller.getAllEnclosures()};
}

TEST(RilexDriveTest, IsFoundByItsIdentity)
{
    auto const drives = readDevices(R"({"drives": {
        "0": {"box": 2, "bay": 5, "serialNumber": " 9XF 04LQ "}, "1": {"box": 2, "bay": 5},
        "2": {"box": 2, "bay": 6, "serialNumber": "   "}, "3": {"box": 2, "bay": 5, "serialNumber": "A1\u0001B2"}}})")
                            .drives;
    EXPECT_THAT(getSerialNumbers(drives), ElementsAre(" 9XF 04LQ ", "", "", "A1"));
    for (auto const& drive : drives)
        EXPECT_EQ(findRecord(drives, drive.getIdentity()), &drive);
}

TEST(RilexDriveTest, CalculatesWearStatusAndRemainingLife)
{
    using enum RilexPhysicalDiskSSDWearStatusEnum;
    // The expected days follow from days of use * (10000 - wear) / wear, rounded down at the end.
    // For example, 240000 hours are 10000 days, and 10000 * 500 / 9500 gives 526. With 100 hours
    // and a wear of 10, the result is 4162, not 3996, so the days of use mustn't be rounded first.
    // Without wear, the result is -1. Results that are too large are limited to INT32_MAX, and a
    // wear above 10000 gives 0.
    struct {
        char const* fields;
        int remainingDays;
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
    // The limits are 56 days and a wear of 9500 or 9800. The wear takes precedence over the days:
    // the case with 0 days left expects `twoPercentLeft`, not `fiftySixDaysLeft`. The field
    // `wornOut` overrides both, even with 4162 days left.
    for (auto const& [fields, remainingDays, status] : cases) {
        auto const drive =
            readDevices(std::string(R"({"drives": {"0": {"supportsGasGauge": true, )") + fields + "}}}").drives;
        EXPECT_EQ(drive[0].getLifeRemaining(), remainingDays) << fields;
        EXPECT_EQ(drive[0].getSSDWearStatus(), status) << fields;
    }
}

// The value 65535 means "not reported" for `MediaFailures`, but is a normal count for
// `SeekErrors`. `ServiceHours` arrives in minutes: 179 / 60 is rounded down to 2. A counter of 0
// is reported and must not be dropped.
TEST(RilexDriveTest, HasOnlyReportedCounters)
{
    auto const stats = readDevices(R"({"drives": {"0": {"statistics": {"SeekErrors": 65535, "MediaFailures": 65535,
                                                                "ServiceHours": 179, "HotPlugCount": 0}}}})")
                           .drives[0]
                           .getDiskStatistics();
    std::vector<std::pair<std::string, uint64_t>> reportedCounters;
    // Each counter has a name and a pointer to its member of the statistics. The results follow
    // the order of `getCounters`, not that of the description.
    for (auto const& counter : RilexDiskStats::getCounters())
        if (auto const value = stats.*counter.value; value != RilexDiskStats::notReported)
            reportedCounters.emplace_back(counter.name, value);
    EXPECT_THAT(reportedCounters,
                ElementsAre(Pair("HotPlugCount", 0), Pair("SeekErrors", 65535), Pair("ServiceHours", 2)));
}

// The volume lists data drives 1, 9 and 0. There is no drive 9, so it is skipped. The others keep
// the order of the volume, and the spare drive follows them. Drive 3 doesn't belong to the volume.
TEST(RilexVolumeTest, HasDataDrivesAndSpareDrives)
{
    auto const devices = readDevices(R"({"drives": {"0": {"serialNumber": "A"}, "1": {"serialNumber": "B"},
                                           "2": {"serialNumber": "C"}, "3": {"serialNumber": "D"}},
                                "volumes": {"L1": {"data": [1, 9, 0], "spares": {"2": 0}}}})");
    auto const& volume = devices.volumes.at(0);
    EXPECT_THAT(getSerialNumbers(volume.logicalToAllPhysicals(devices.drives)), ElementsAre("B", "A", "C"));
    // The entry "2": 0 means that spare drive 2 replaces drive 0. For a drive that replaces none,
    // the result is -1.
    EXPECT_EQ(volume.getReplacedDiskID(2), 0);
    EXPECT_EQ(volume.getReplacedDiskID(1), -1);
    std::vector<RilexPhysicalDiskConfigEnum> configurations;
    for (auto const& drive : devices.drives)
        configurations.push_back(drive.getConfiguration());
    using enum RilexPhysicalDiskConfigEnum;
    EXPECT_THAT(configurations, ElementsAre(data, data, spare, unconfigured));
}

// An enclosure that reports no status for its parts counts as ok. In the last case, two parts
// report different statuses, and the worse one decides.
TEST(RilexEnclosureTest, HasStatusOfItsWorstPart)
{
    using enum EnclosureStatusTypeEnum;
    struct {
        char const* description;
        EnclosureStatusTypeEnum status;
    } const cases[] = {
        {R"({})", ok},
        {R"({"powerSupplyStatus": "0x8007"})", degraded},
        {R"({"fanStatus": "0x8002", "tempSensorStatus": "0x800B"})", error},
    };
    for (auto const& [description, status] : cases)
        EXPECT_EQ(
            readDevices(std::string(R"({"enclosures": {"1": )") + description + "}}").enclosures[0].getOverallStatus(),
            status);
}

} // namespace
