// Tests of the RAID provider. The plug-in of the base server provider is loaded, too, because it publishes the computer
// system with which the RAID controllers are associated.
#include "LogCapture.h"
#include "NoThreads.h"
#include "RaidTest.h"

#include <atomic>
#include <regex>
#include <thread>

TEST_F(RaidTest, PublishesControllerAndItsDevicesWithAllProperties)
{
    // The server has two controllers, so only the first instance is compared for most classes. The
    // texts contain every property in its published order, so a change of a default value or of
    // the order fails here.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_VZArraySystem")), R"(instance of ZMV_VZArraySystem {
    CreationClassName = "ZMV_VZArraySystem";
    Name = "P123ABC";
    ElementName = "Rilex in Slot=3";
    NameFormat = "Other";
    OtherIdentifyingInfo = {"P123ABC"};
    IdentifyingDescriptions = {"Other Vendor Specific Name"};
    HealthState = 5;
    OperationalStatus = {2};
    StatusDescriptions = {"Array is operating properly"};
    EnabledState = 5;
    RequestedState = 12;
    EnabledDefault = 2;
    Dedicated = {3, 15};
};
)");
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_VZArrayController")), R"(instance of ZMV_VZArrayController {
    CreationClassName = "ZMV_VZArrayController";
    Name = "P123ABC";
    ElementName = "Rilex in Slot=3";
    NameFormat = "Other";
    OtherIdentifyingInfo = {"Rilex in Slot=3"};
    IdentifyingDescriptions = {"Other Vendor Specific Name"};
    HealthState = 5;
    OperationalStatus = {2};
    StatusDescriptions = {"Array controller is operating properly"};
    EnabledState = 5;
    RequestedState = 12;
    EnabledDefault = 2;
    Dedicated = {0};
    VTNSupported = 1;
    RebuildPriority = 2;
    BatteryStatus = 1;
    CacheBoardPresent = 1;
    CacheHasBattery = 1;
    CacheParityReadErrors = 0;
    CacheParityWriteErrors = 0;
    CacheSerialNumber = "";
    CacheReadPercent = 0;
    CacheWritePercent = 0;
    CacheSizeTotal = 0;
    ControllerTemperature = 0;
    CacheModuleTemperature = 0;
    SuperCapTemperature = 0;
    ExpandPriority = 2;
    NumberOfPorts = 2;
    NumberOfInternalPorts = 2;
    NumberOfExternalPorts = 0;
    AcceleratorBackupPowerSource = 1;
    CacheStatus = 1;
    CacheState = 1;
    ControllerStatus = 2;
};
)");
    // The whole output is compared because the first controller has the only enclosure.
    // OperationalStatus holds the overall status first and the fan status second: 32769 is 0x8001,
    // which means that the fans are OK.
    EXPECT_EQ(enumerate("ZMV_VZStorageEnclosureProcessor"), R"(instance of ZMV_VZStorageEnclosureProcessor {
    CreationClassName = "ZMV_VZStorageEnclosureProcessor";
    Name = "1-1";
    NameFormat = "Other";
    ElementName = "Port: 1I Box: 1";
    IdentifyingDescriptions = {"Other Vendor Specific Name"};
    OtherIdentifyingInfo = {"1I:1"};
    HealthState = 5;
    OperationalStatus = {2, 32769, 32774, 32777};
    EnabledState = 5;
    RequestedState = 12;
    EnabledDefault = 2;
    Dedicated = {2};
    OtherDedicatedDescriptions = {"SDE"};
};
)");
    // The serial number is " A 01". Name keeps its spaces, while DeviceID is built without them.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_VZDiskDrive")), R"(instance of ZMV_VZDiskDrive {
    CreationClassName = "ZMV_VZDiskDrive";
    SystemCreationClassName = "ZMV_VZArraySystem";
    SystemName = "P123ABC";
    DeviceID = "XY100-A01";
    Name = " A 01";
    ElementName = "Port: 1I Box: 1 Bay: 1";
    HealthState = 5;
    OperationalStatus = {2};
    StatusDescriptions = {"Physical Disk is operating properly"};
    EnabledState = 5;
    RequestedState = 12;
    EnabledDefault = 2;
    TotalPowerOnHours = 0;
    DriveConfiguration = 2;
    DriveHasMNPData = false;
    DriveInterface = 3;
    DrivePlacement = 1;
    DriveRotationalSpeed = 0;
    NegotiatedDataWidth = 1;
    NegotiatedSpeed = 0;
};
)");
    // The extent describes the same drive as the disk drive above and has the same DeviceID, but
    // adds the block counts.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_VZStorageExtent")), R"(instance of ZMV_VZStorageExtent {
    CreationClassName = "ZMV_VZStorageExtent";
    SystemCreationClassName = "ZMV_VZArraySystem";
    SystemName = "P123ABC";
    DeviceID = "XY100-A01";
    Name = " A 01";
    ElementName = "Port: 1I Box: 1 Bay: 1";
    HealthState = 5;
    OperationalStatus = {2};
    StatusDescriptions = {"Physical Disk is operating properly"};
    ExtentStatus = {2};
    EnabledState = 5;
    RequestedState = 12;
    EnabledDefault = 2;
    BlockSize = 512;
    ConsumableBlocks = 1000000;
    NumberOfBlocks = 1000000;
    Primordial = true;
};
)");
    // The raw string needs the delimiter "mof" because the element name ends with a parenthesis
    // followed by a quote, which would otherwise end the literal.
    EXPECT_EQ(enumerate("ZMV_VZStorageVolume"), R"mof(instance of ZMV_VZStorageVolume {
    CreationClassName = "ZMV_VZStorageVolume";
    SystemCreationClassName = "ZMV_VZArraySystem";
    SystemName = "P123ABC";
    DeviceID = "L 1";
    Name = "L 1";
    NameFormat = 2;
    ConsumableBlocks = 0;
    BlockSize = 512;
    DeltaReservation = 0;
    NumberOfBlocks = 900000;
    IsBasedOnUnderlyingRedundancy = false;
    FaultTolerance = 2;
    ElementName = "Logical Volume 1 (RAID 1)";
    NoSinglePointOfFailure = true;
    DataRedundancy = 2;
    PackageRedundancy = 1;
    HealthState = 5;
    OperationalStatus = {2};
    StatusDescriptions = {"Logical Disk is operating properly"};
    EnabledState = 5;
    RequestedState = 12;
    EnabledDefault = 2;
    ExtentStatus = {2};
    StripeSize = 0;
    Accelerator = 0;
    Deleteable = true;
    LogicalVolumeType = 2;
    RelatedLUN = 0;
    CacheVolumeCacheState = 0;
};
)mof");
}

TEST_F(RaidTest, UpdatesInstancesWhenDrivesAreRemovedReplacedAndMoved)
{
    auto const getDrives = [&] { return getLastKeys(server("names ZMV_VZDiskDrive")); };
    auto const getDrivesOfVolume = [&] {
        return getLastKeys(
            server("associatornames '" + getPath("ZMV_VZStorageVolume") + "' ZMV_VZStorageExtentStorageVolume"));
    };
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), "");
    // A drive without a serial number is named by controller, box and bay. 1-1:2 is thus bay 2 in
    // box 1 of the first controller, and 2-1:2 is the same place at the second one.
    EXPECT_EQ(getDrives(), "XY100-A01 1-1:2 XY100-A03 XY100-B01 2-1:2 ");
    // The extents of the volume use the place without the controller number, so the drive 1-1:2
    // appears as 1:2 here.
    EXPECT_EQ(getDrivesOfVolume(), "XY100-A01 1:2 ");

    // Drive 1 belongs to the volume. When it is removed, its association must disappear together
    // with the drive, and neither the volume nor the other drives may be affected.
    resetControllerWith(R"({"drives": {"1": null}})");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(getDrives(), "XY100-A01 XY100-A03 XY100-B01 2-1:2 ");
    EXPECT_EQ(getDrivesOfVolume(), "XY100-A01 ");

    // Between two passes, drive 0 is replaced by another drive. The controller gives the new drive the same ID.
    resetControllerWith(R"({"drives": {"0": {"serialNumber": "A09"}}})");
    EXPECT_EQ(runPassAndGetEvents(), "");
    // Remaining drives keep their positions and new ones are appended. Drive 1 was missing in the
    // previous step and is back now, since every reset starts from the original description, so it
    // follows A09 at the end.
    EXPECT_EQ(getDrives(), "XY100-A03 XY100-B01 2-1:2 XY100-A09 1-1:2 ");
    EXPECT_EQ(getDrivesOfVolume(), "XY100-A09 1:2 ");

    // A drive that is moved to another bay stays in its volume.
    resetControllerWith(R"({"drives": {"0": {"serialNumber": "A09", "bay": 5}}})");
    EXPECT_EQ(runPassAndGetEvents(), "");
    // The move publishes A09 again, which is why it is now the last drive. The volume must still
    // refer to it.
    EXPECT_EQ(getDrives(), "XY100-A03 XY100-B01 2-1:2 1-1:2 XY100-A09 ");
    EXPECT_EQ(getDrivesOfVolume(), "XY100-A09 1:2 ");
}

TEST_F(RaidTest, CombinesStatusesOfAllPartsIntoStatusOfController)
{
    // The first three characters of a status are the expected OperationalStatus, and the text
    // after the space is the description. The cases show the ranking: if the controller and a
    // drive have equally serious problems, the text of the controller is used, a failed volume
    // outranks a degraded controller, and a degraded enclosure outranks a volume with an unknown
    // status.
    struct {
        char const* changes; // of the first controller
        char const* status;
    } const cases[] = {
        {R"({"operationalStatus": 2})", "{3} Controller Non-Failure Problem"},
        {R"({"operationalStatus": 4})", "{2} Array is operating properly"},
        {R"({"operationalStatus": 2, "drives": {"0": {"status": 2}}})", "{3} Controller Non-Failure Problem"},
        {R"({"operationalStatus": 3, "volumes": {"L 1": {"status": 3}}})", "{6} Logical Drive Failure"},
        {R"({"volumes": {"L 1": {"status": 4}}})", "{3} Logical Drive Non-Failure Problem"},
        {R"({"volumes": {"L 1": {"status": 1}}})", "{0} Array status is Unknown"},
        {R"({"volumes": {"L 1": {"status": 1}}, "enclosures": {"1": {"fanStatus": "0x8002"}}})",
         "{3} Storage Enclosure Non-Failure Problem"},
        {R"({"enclosures": {"1": {"tempSensorStatus": "0x800B"}}})", "{6} Storage Enclosure Failure"},
        {R"({"enclosures": {"1": {"fanStatus": 0}}})", "{2} Array is operating properly"},
        {R"({"drives": {"0": {"status": "0x8005"}}})", "{2} Array is operating properly"},
        {R"({"drives": {"0": {"status": 3}}})", "{3} Physical Drive Non-Failure Problem"},
    };
    for (auto const& [changes, status] : cases) {
        // Each case starts from a controller that works and has been read in this state.
        // Otherwise, the result could depend on the case before.
        resetControllerWith("{}");
        runPassAndGetAlerts();
        resetControllerWith(changes);
        runPassAndGetAlerts();
        std::string const expected(status);
        EXPECT_EQ(selectProperties({"OperationalStatus", "StatusDescriptions"},
                                   getFirstInstance(enumerate("ZMV_VZArraySystem"))),
                  "OperationalStatus = " + expected.substr(0, 3) + ";\nStatusDescriptions = {\"" + expected.substr(4) +
                      "\"};\n")
            << changes;
        // The area differs from the controller in one case: a volume with the status 1 gives the
        // controller the status 0, but the area the status 6.
        auto const areaStatus = expected.starts_with("{0}") ? "{6}" : expected.substr(0, 3);
        EXPECT_EQ(getAreaStatus(), areaStatus) << changes;
    }
}

TEST_F(RaidTest, SendsAlertsWhenStatusOfDriveChanges)
{
    // The first pass reports problems that already exist. Each later pass only reports changes.
    resetControllerWith(
        R"({"drives": {"0": {"status": "0x8006", "supportsGasGauge": true}, "1": {"status": "0x8003"}}})");
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), "206 trap 3049 flags 12 status 8");
    // 32774 is 0x8006. The status of the drive is added as a second value here, whereas a drive
    // that works has a single value.
    EXPECT_EQ(selectProperties({"OperationalStatus"}, getFirstInstance(enumerate("ZMV_VZDiskDrive"))),
              "OperationalStatus = {5, 32774};\n");
    // Nothing has changed since the previous pass, so the problem must not be reported again.
    EXPECT_EQ(runPassAndGetEvents(), "");
    // The order of the rows matters because each row starts from the status that the previous row
    // has set. For example, 0x8003 raises no event after status 1 but event 205 after status 2,
    // and status 4 raises event 202 again although status 3 has just raised it. Event 203 has no
    // trap.
    struct {
        char const* status;
        char const* events;
    } const changes[] = {
        {"1", "201 trap 3046 flags 8 status 2"},
        {"\"0x8003\"", ""},
        {"1", ""},
        {"2", "204 trap 3046 flags 12 status 4"},
        {"\"0x8003\"", "205 trap 3046 flags 8 status 2"},
        {"\"0x8005\"", "203"},
        {"\"0x8007\"", "205 trap 3046 flags 12 status 1"},
        {"3", "202 trap 3046 flags 16 status 3"},
        {"4", "202 trap 3046 flags 16 status 3"},
    };
    for (auto const& [status, events] : changes) {
        // The status is parsed as JSON, so hexadecimal values are strings with their own quotes
        // inside the single quotes.
        EXPECT_EQ(server(std::string("set /raid/0b:00.0/drives/0/status '") + status + "'"), "");
        EXPECT_EQ(runPassAndGetEvents(), events) << status;
    }
}

namespace {

// Failures of controllers, volumes and enclosures, and some failures of drives. The test
// SendsAlertsWhenStatusOfDriveChanges covers the other failures of drives.
struct {
    char const* changes;         // changes of the first controller that cause the failure
    char const* eventsOnFailure; // raised if the failure occurs after the first pass
    char const* eventsAtStart;   // raised if the failure already exists before the first pass
    char const* eventsOnRepair;
    char const* alertingClass; // the end of the name of the class that the alerts refer to
} const failures[] = {
    {R"({"operationalStatus": 3, "status": 3})", "2 trap 3015 flags 16 status 3", "2 trap 3015 flags 16 status 3",
     "1 trap 3015 flags 8 status 2", "ArrayController"},
    {R"({"operationalStatus": 2, "batteryStatus": 3})", "7", "7", "1 trap 3015 flags 8 status 2, 6", "ArrayController"},
    {R"({"batteryStatus": 2})", "8 trap 3040 flags 16", "", "6", "ArrayController"},
    {R"({"cacheStatus": 2})", "10 trap 3038 flags 12", "", "9 trap 3038 flags 8", "ArrayController"},
    {R"({"operationalStatus": 4, "cacheStatus": 3})", "11 trap 3038 flags 16", "",
     "1 trap 3015 flags 8 status 2, 9 trap 3038 flags 8", "ArrayController"},
    {R"({"volumes": {"L 1": {"status": 3}}})", "102 trap 3034 flags 16 status 3", "102 trap 3034 flags 16 status 3",
     "101 trap 3034 flags 8 status 2", "StorageVolume"},
    {R"({"volumes": {"L 1": {"status": "0x8009"}}})", "103 trap 3034 flags 12 status 7",
     "103 trap 3034 flags 12 status 7", "101 trap 3034 flags 8 status 2", "StorageVolume"},
    {R"({"volumes": {"L 1": {"status": "0xFFFFFFFF"}}})", "", "", "101 trap 3034 flags 8 status 2", ""},
    {R"({"drives": {"0": {"status": "0xFFFFFFFF"}}})", "", "", "201 trap 3046 flags 8 status 2", ""},
    {R"({"drives": {"0": {"supportsGasGauge": true, "wornOut": true}}})", "206 trap 3049 flags 12 status 8",
     "206 trap 3049 flags 12 status 8", "", "DiskDrive"},
    {R"({"enclosures": {"1": {"fanStatus": "0x8002"}}})", "305 trap 8029 flags 12 status 5",
     "305 trap 8029 flags 12 status 5", "304 trap 8029 flags 8 status 2", "StorageEnclosureProcessor"},
    {R"({"enclosures": {"1": {"fanStatus": "0x8003"}}})", "306 trap 8029 flags 16 status 3",
     "306 trap 8029 flags 16 status 3", "304 trap 8029 flags 8 status 2", "StorageEnclosureProcessor"},
    {R"({"enclosures": {"1": {"powerSupplyStatus": "0x8005"}}})", "301 trap 8031 flags 12 status 3", "",
     "302 trap 8031 flags 8 status 2", "StorageEnclosureProcessor"},
    {R"({"enclosures": {"1": {"powerSupplyStatus": "0x8007"}}})", "303 trap 8031 flags 12 status 3",
     "303 trap 8031 flags 12 status 3", "302 trap 8031 flags 8 status 2", "StorageEnclosureProcessor"},
    {R"({"enclosures": {"1": {"tempSensorStatus": "0x800A"}}})", "308 trap 8010 flags 12 status 3",
     "308 trap 8010 flags 12 status 3", "307 trap 8011 flags 8 status 2", "StorageEnclosureProcessor"},
    {R"({"enclosures": {"1": {"tempSensorStatus": "0x800B"}}})", "309 trap 8009 flags 16 status 4",
     "309 trap 8009 flags 16 status 4", "307 trap 8011 flags 8 status 2", "StorageEnclosureProcessor"},
};

} // namespace

TEST_F(RaidTest, SendsAlertsWhenPartsFailAndWhenTheyWorkAgain)
{
    server("subscribe");
    // The first pass records the initial state, with which the following passes compare. Failures
    // that exist before it are covered by eventsAtStart.
    runPassAndGetEvents();
    for (auto const& [changes, eventsOnFailure, eventsAtStart, eventsOnRepair, alertingClass] : failures) {
        resetControllerWith(changes);
        auto const alerts = runPassAndGetAlerts();
        EXPECT_EQ(summarizeEvents(alerts), eventsOnFailure) << changes;
        // If no alert is expected, alertingClass is empty, and HasSubstr accepts any text. The
        // check is then made by the comparison of the events alone.
        EXPECT_THAT(selectProperties({"AlertingManagedElement"}, alerts), testing::HasSubstr(alertingClass)) << changes;
        // A second pass after the failure, and another one after the repair, must be silent. An
        // alert that is repeated in every pass would be found here.
        EXPECT_EQ(runPassAndGetEvents(), "") << changes;
        // Resets the whole controller, so every row finds the same healthy state. A repair can
        // raise two events at once, for example 1 and 6 after a battery failure that also degraded
        // the controller.
        resetControllerWith("{}");
        EXPECT_EQ(runPassAndGetEvents(), eventsOnRepair) << changes;
        EXPECT_EQ(runPassAndGetEvents(), "") << changes;
    }
}

TEST_F(RaidTest, LogsChangesOfHardware)
{
    // The values after "Old:" come from this pass. It must run before the log is captured, so that
    // messages about the first reading don't mix with the changes.
    runPassAndGetAlerts();
    LogCapture log("ZMVRilex");
    resetControllerWith(
        R"({"fwVersion": "5.06", "enclosures": {"1": {"fanStatus": "0x8002"}}, "volumes": {"L 1": {"status": 3}},
                 "drives": {"0": {"status": 3, "bay": 4}, "1": {"status": 2}, "2": null}})");
    runPassAndGetAlerts();
    // The expected order is the controller, its enclosures, removed drives, changed drives and
    // then volumes. Drive 1 has no serial number, so it is logged by its place 1:2. The colon at
    // the end must start the line right after the last change, so an additional change line, which
    // would start with a space, fails the test.
    EXPECT_THAT(log.takeLines(), testing::HasSubstr(R"(
 VZ P123ABC Data FW Change Old: , New: 5.06
 VZ P123ABC Changed Enclosure : 1 1I
 VZ Enclosure Fan Status Change Old: OK (32769), New: Degraded (32770)
 VZ P123ABC Removed Physical Disk: A03
 VZ P123ABC Changed Physical Disk:  A 01
 VZ Physical Disk Bay Change Old: 1, New: 4
 VZ Physical Disk Status Change Old: OK (1), New: Error (3)
 VZ P123ABC Changed Physical Disk: 1:2
 VZ Physical Disk Status Change Old: OK (1), New: Predictive Failure (2)
 VZ P123ABC Changed Logical Disk: L 1
 VZ Logical Disk Status Change Old: Ok (2), New: Failed (3)
:)"));
}

// Doesn't use the fixture, because the failure must already be in the description when the server
// starts. Every failure therefore gets a server of its own.
TEST(RaidStartTest, SendsAlertsAboutExistingFailuresOnce)
{
    for (auto const& failure : failures) {
        auto rack = raidRack;
        // The merge patch overwrites only the fields that it names, so all other parts of the
        // controller keep working. The description is copied for each failure, so no failure
        // carries over to the next.
        rack["raid"]["0b:00.0"].merge_patch(machine::Json::parse(failure.changes));
        Server server(rack);
        // The second round subscribes and runs a pass again without any change. It must not
        // deliver the alerts a second time.
        for (auto const* events : {failure.eventsAtStart, ""}) {
            server("subscribe");
            server("pass ZMVRilex");
            EXPECT_EQ(summarizeEvents(server("alerts")), events) << failure.changes;
        }
    }
}

// Makes the operations that read a controller and its parts fail, one after another. While an operation fails, the
// controller, a drive, a volume and an enclosure get a fault in turn, and are repaired again.
TEST_F(RaidTest, SendsAlertsAboutPartsThatCanStillBeRead)
{
    // The table is used twice: each row provides the operation that fails in the outer loop, and
    // the part that gets a fault in the inner loop. The last two rows have no event, because these
    // operations don't read a part whose failure is reported.
    struct {
        std::string operation; // reads the part
        char const* changes;   // changes of the controller that make the part fail
        std::string event;     // reports the failure of the part
        std::string status;    // of the controller after this failure
    } const parts[] = {
        {"readRaidController", R"({"operationalStatus": 3})", "2 trap 3015 flags 16 status 3", "{6}"},
        {"readRaidDrives", R"({"drives": {"0": {"status": 3}}})", "202 trap 3046 flags 16 status 3", "{3}"},
        {"readRaidVolumes", R"({"volumes": {"L 1": {"status": 3}}})", "102 trap 3034 flags 16 status 3", "{6}"},
        {"readRaidEnclosures", R"({"enclosures": {"1": {"fanStatus": "0x8002"}}})", "305 trap 8029 flags 12 status 5",
         "{3}"},
        {"readRaidLicenses", "{}", "", "{2}"},
        {"findRaidControllers", "{}", "", "{2}"},
    };
    // The area must agree with the first controller each time. The comparison includes the name of
    // the property, so the prefix "Group" only marks the text and appears on both sides.
    auto const getStatusOfControllerAndArea = [&] {
        auto const text = selectProperties({"OperationalStatus"}, getFirstInstance(enumerate("ZMV_VZArraySystem")));
        EXPECT_EQ("Group" + text, "GroupOperationalStatus = " + getAreaStatus() + ";\n");
        return getAreaStatus();
    };
    server("subscribe");
    runPassAndGetEvents();
    // Discards the changes of the first pass, so that the check at the end of each round sees only
    // what the round has changed.
    getChangedInstanceCounts();
    for (auto const& unreadablePart : parts) {
        server("set /failures '{\"" + unreadablePart.operation + "\": {\"*\": 5}}'");
        // One failed reading is ignored. The wait is long enough for a second one, after which the
        // unreadable part counts as unknown.
        server("wait 61");
        EXPECT_EQ(runPassAndGetEvents(), "") << unreadablePart.operation;
        // If one of the four parts can't be read, the status is unknown. Failures to read licenses
        // or to search for controllers don't change the status of a controller that is already
        // known.
        auto const statusWithoutFailedPart = unreadablePart.event.empty() ? "{2}" : "{0}";
        for (auto const& failedPart : parts) {
            EXPECT_EQ(getStatusOfControllerAndArea(), statusWithoutFailedPart) << unreadablePart.operation;
            resetControllerWith(failedPart.changes);
            // A fault is reported if its part can still be read. In the round for readRaidDrives,
            // for example, the failed drive raises nothing and the status stays {0}, but the
            // failed volume raises event 102 and the status becomes {6}.
            bool const isReported = failedPart.operation != unreadablePart.operation && !failedPart.event.empty();
            EXPECT_EQ(runPassAndGetEvents(), isReported ? failedPart.event : "") << unreadablePart.operation;
            // A known fault outranks an unknown part, so the status of the failed part is expected
            // and not {0}.
            EXPECT_EQ(getStatusOfControllerAndArea(), isReported ? failedPart.status : statusWithoutFailedPart)
                << unreadablePart.operation;
            resetControllerWith("{}");
            // The events of the repair are discarded here.
            // SendsAlertsWhenPartsFailAndWhenTheyWorkAgain compares them.
            runPassAndGetEvents();
        }
        server("set /failures '{}'");
        // A single successful reading is enough to restore the status, so this wait is shorter
        // than the one after the failure.
        server("wait 31");
        EXPECT_EQ(runPassAndGetEvents(), "") << unreadablePart.operation;
        EXPECT_EQ(getStatusOfControllerAndArea(), "{2}") << unreadablePart.operation;
        // Parts that can't be read must stay published. Removing them for the duration of the
        // failure, or publishing them twice afterwards, would change the counts.
        EXPECT_EQ(getChangedInstanceCounts(), "") << unreadablePart.operation;
    }
}

TEST_F(RaidTest, IgnoresSingleReadFailures)
{
    server("subscribe");
    runPassAndGetEvents();
    // A drive fails. Every second attempt to read the drives fails, too, but the drive is reported only once.
    resetControllerWith(R"({"drives": {"0": {"status": 3}}})");
    std::string events;
    // Six passes run, and failed and successful readings alternate. No two failures follow each
    // other, so the status stays {3} throughout, and the events of all passes together must
    // contain the alert just once.
    for (int i = 0; i < 3; ++i) {
        for (auto const* failures : {R"({"readRaidDrives": {"*": 5}, "readRaidController": {"*": 5}})", "{}"}) {
            server("set /failures '" + std::string(failures) + "'");
            server("wait 30");
            events += runPassAndGetEvents();
            EXPECT_EQ(getAreaStatus(), "{3}");
        }
    }
    EXPECT_EQ(events, "202 trap 3046 flags 16 status 3");

    // The controller disappears for a moment, and returns unchanged.
    server("set /raid/0b:00.0 null");
    server("wait 31");
    EXPECT_EQ(runPassAndGetEvents(), "");
    // A controller that has disappeared makes the status of the area unknown, without an alert.
    EXPECT_EQ(getAreaStatus(), "{0}");
    resetControllerWith(R"({"drives": {"0": {"status": 3}}})");
    // The failed drive is the same as before, so its return together with the controller isn't a
    // new failure.
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(getAreaStatus(), "{3}");

    // The controller reports several changes of a drive in quick succession. After each report, the provider tries to
    // read the drives and fails. All these attempts together are treated as a single failure.
    server("set /failures '{\"readRaidDrives\": {\"*\": 5}}'");
    for (auto const* status : {"1", "2", "3"})
        server(std::string("set /raid/0b:00.0/drives/1/status ") + status);
    runPassAndGetEvents();
    // Three attempts have failed, but without time between them. If each one counted, the drives
    // would already be unknown here and the status would be {0}.
    EXPECT_EQ(getAreaStatus(), "{3}");
    server("wait 31");
    runPassAndGetEvents();
    // The attempt after the wait is the second failure that counts. From now on, the old fault of
    // drive 0 isn't used any longer, so the status is unknown instead of {3}.
    EXPECT_EQ(getAreaStatus(), "{0}");
}

TEST_F(RaidTest, PublishesOtherPartsIfSomeCantBeReadAtStart)
{
    auto const getVolumeViews = [&] {
        return getLastKeys(server("names JQVC_VZStorageVolume --namespace root/cimv2"));
    };
    resetControllerWith(R"({"volumes": {"L 1": {"status": 3}}, "drives": {"0": {"status": 3}}})");
    // Two different failures are combined: the first controller is published without its volumes,
    // and the second one can't be published at all.
    server(R"(set /failures '{"readRaidVolumes": {"0b:00.0": 5}, "readRaidController": {"0c:00.0": 5}}')");
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), "202 trap 3046 flags 16 status 3");
    EXPECT_EQ(getLastKeys(server("names ZMV_VZArraySystem")), "P123ABC ");
    // The failed drive determines the status, although the volumes and the other controller are
    // unknown. The failed volume would make it {6}, but it hasn't been read yet.
    EXPECT_EQ(getAreaStatus(), "{3}");
    EXPECT_EQ(getVolumeViews(), "");

    // Replaces all failures, so the volumes can be read again while the second controller still
    // fails.
    server(R"(set /failures '{"readRaidController": {"0c:00.0": 5}}')");
    server("wait 31");
    // The volume had failed before it was read for the first time. Its alert must be delayed, not
    // lost, and the alert of the drive must not be repeated.
    EXPECT_EQ(runPassAndGetEvents(), "102 trap 3034 flags 16 status 3");
    EXPECT_EQ(getVolumeViews(), "JQVC_VZStorageVolume-L1 ");
    resetControllerWith("{}");
    runPassAndGetEvents();
    EXPECT_EQ(getAreaStatus(), "{0}"); // The other controller still can't be read.
    server("set /failures '{}'");
    server("wait 31");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(getAreaStatus(), "{2}");
}

// If a drive or an enclosure is replaced, the provider compares the status of the new device with the status of the
// previous device in the same place.
TEST_F(RaidTest, SendsAlertIfReplacementHasDifferentStatus)
{
    server("subscribe");
    runPassAndGetEvents();
    // Each step replaces the device of the step before. A healthy drive after a failed one raises
    // the repair event 201, and the alert refers to the new drive. The removal of drive 0 in the
    // fourth step raises nothing, although that drive had failed.
    struct {
        char const* changes; // of the first controller
        char const* events;
        char const* alertingId; // the end of the ID of the device that the alert refers to
    } const steps[] = {
        {R"({"drives": {"0": {"status": 3, "serialNumber": null}}})", "202 trap 3046 flags 16 status 3", "1-1:1"},
        {R"({"drives": {"0": {"serialNumber": "A09"}}})", "201 trap 3046 flags 8 status 2", "XY100-A09"},
        {R"({"drives": {"0": {"serialNumber": "A10", "status": 3}}})", "202 trap 3046 flags 16 status 3", "XY100-A10"},
        {R"({"drives": {"0": null}, "enclosures": {"1": {"fanStatus": "0x8003", "paths": []}}})",
         "306 trap 8029 flags 16 status 3", "1-1"},
        {R"({"drives": {"0": null}, "enclosures": {"1": {"serialNumber": "E78"}}})", "304 trap 8029 flags 8 status 2",
         "1-1"},
    };
    for (auto const& [changes, events, alertingId] : steps) {
        resetControllerWith(changes);
        auto const alerts = runPassAndGetAlerts();
        EXPECT_EQ(summarizeEvents(alerts), events) << changes;
        EXPECT_THAT(selectProperties({"AlertingManagedElement"}, alerts), testing::HasSubstr(alertingId)) << changes;
    }
}

TEST_F(RaidTest, SendsOneAlertIfNewDriveMustBeReplaced)
{
    server("subscribe");
    runPassAndGetEvents();
    // The status is a fragment that is inserted into the description of the drive. It can
    // therefore bring further fields with it, as in the second case, and strings need their own
    // quotes.
    struct {
        std::string status;
        char const* events;
    } const cases[] = {
        {"1", ""},
        {R"(1, "supportsGasGauge": true, "wearValue": 10000, "wornOut": true)", "206 trap 3049 flags 12 status 8"},
        {"2", "204 trap 3046 flags 12 status 4"},
        {"4", "202 trap 3046 flags 16 status 3"},
        {R"("0x8001")", ""}, // The drive is being erased.
        {R"("0x8005")", ""}, // Data is being rebuilt onto the drive.
        {R"("0x8006")", "206 trap 3049 flags 12 status 8"},
        {R"("0x8007")", "207 trap 3046 flags 16 status 9"},
        {"3", "202 trap 3046 flags 16 status 3"},
    };
    for (auto const& [status, events] : cases) {
        // Drive 3 is removed and a pass notices this before the drive is added again. Otherwise,
        // its status would be compared with the one from the previous case, and it wouldn't count
        // as new.
        server("set /raid/0b:00.0/drives/3 null");
        EXPECT_EQ(runPassAndGetEvents(), "") << status;
        server(R"(set /raid/0b:00.0/drives/3 '{"box": 1, "bay": 4, "serialNumber": "A04", "status": )" + status + "}'");
        EXPECT_EQ(runPassAndGetEvents(), events) << status;
        EXPECT_EQ(runPassAndGetEvents(), "") << status;
    }
    // The provider has already sent an alert about the drive, so it must not send another one. This also applies if the
    // drives can't be read for a moment, if serial numbers change, or if the drive is moved to another bay.
    for (auto const* change :
         {"failures/readRaidDrives '{\"*\": 5}'", "failures null", "raid/0b:00.0/drives/3/serialNumber null",
          "raid/0b:00.0/drives/3/serialNumber '\"A04\"'", "raid/0b:00.0/drives/3/bay 5",
          "raid/0b:00.0/drives/2/serialNumber '\"A04\"'"}) {
        server(std::string("set /") + change);
        server("wait 61");
        EXPECT_EQ(runPassAndGetEvents(), "") << change;
    }
}

// New enclosures are often degraded while they are starting, and new volumes while they are being created. No alert is
// sent in these cases. A device that was missing in only one reading isn't treated as new.
TEST_F(RaidTest, SendsOneAlertIfNewEnclosureOrVolumeHasFailed)
{
    server("subscribe");
    runPassAndGetEvents();
    // The device is a path below the controller. New devices raise events only for failures: in
    // the second case, the failed fans are reported, but the temperature status 0x800A isn't,
    // whereas 0x800B in the third case is.
    struct {
        std::string device;
        char const* description;
        char const* events;
    } const cases[] = {
        {"enclosures/5", R"({"fanStatus": "0x8002", "powerSupplyStatus": "0x8007", "tempSensorStatus": "0x800A"})", ""},
        {"enclosures/6", R"({"fanStatus": "0x8003", "tempSensorStatus": "0x800A"})", "306 trap 8029 flags 16 status 3"},
        {"enclosures/7", R"({"fanStatus": "0x8003", "tempSensorStatus": "0x800B"})",
         "306 trap 8029 flags 16 status 3, 309 trap 8009 flags 16 status 4"},
        {"volumes/BUILT", R"({"status": "0x8006"})", ""},
        {"volumes/EXPANDED", R"({"status": "0x8001"})", ""},
        {"volumes/USED", R"({"status": 3})", "102 trap 3034 flags 16 status 3"},
    };
    for (auto const& [device, description, events] : cases) {
        auto const setDeviceAndGetEvents = [&](std::string const& newDescription) {
            // An empty answer shows that the server has accepted the description. Without this
            // check, a mistake in a path would look like a device that raises no events.
            EXPECT_EQ(server("set /raid/0b:00.0/" + device + " '" + newDescription + "'"), "");
            return runPassAndGetEvents();
        };
        EXPECT_EQ(setDeviceAndGetEvents(description), events) << device;
        EXPECT_EQ(runPassAndGetEvents(), "") << device;
        EXPECT_EQ(setDeviceAndGetEvents("null"), "") << device;
        // This pass doesn't read the controller again, so the device has been missing in only one reading.
        EXPECT_EQ(runPassAndGetEvents(), "") << device;
        // The device was missing in one reading only, so it is still known with its old status,
        // and its return raises nothing.
        EXPECT_EQ(setDeviceAndGetEvents(description), "") << device;
        EXPECT_EQ(setDeviceAndGetEvents("null"), "") << device;
        // The wait allows a second reading without the device. After it, the device is forgotten
        // and will be treated as new.
        server("wait 31");
        EXPECT_EQ(runPassAndGetEvents(), "") << device;
        server("set /raid/0b:00.0/serialNumber '\"" + device + "\"'"); // Makes the provider publish all devices again.
        // The same events as at first are expected, since the device was forgotten in the
        // meantime.
        EXPECT_EQ(setDeviceAndGetEvents(description), events) << device;
    }
}

// Cheap drives may all report the same serial number, or no serial number. Drives that are connected to different ports
// may also have the same box and bay.
TEST(RaidStartTest, GivesUniqueNamesToDrives)
{
    // The first three rows give the third drive the serial number of the first one in a different
    // spelling: spaces are ignored, and so is everything from a control character on. The escape
    // sequence is decoded by the JSON parser, as the raw string leaves it alone. The last two rows
    // give it the place of the second drive, so its port is added to the name, even if both have
    // the same port.
    struct {
        char const* changes; // of the third drive
        char const* names;
    } const cases[] = {
        {R"({"serialNumber": " A 01"})", "XY100-A01 1-1:2 1-1:3 XY100-B01 2-1:2 "},
        {R"({"serialNumber": "A01 "})", "XY100-A01 1-1:2 1-1:3 XY100-B01 2-1:2 "},
        {R"({"serialNumber": "A 01\u0001B"})", "XY100-A01 1-1:2 1-1:3 XY100-B01 2-1:2 "},
        {R"({"serialNumber": null, "bay": 2, "paths": ["2I"]})", "XY100-A01 1-1:2 1-1:2:2I XY100-B01 2-1:2 "},
        {R"({"serialNumber": null, "bay": 2})", "XY100-A01 1-1:2 1-1:2:1I XY100-B01 2-1:2 "},
    };
    for (auto const& [changes, names] : cases) {
        auto rack = raidRack;
        rack["raid"]["0b:00.0"]["drives"]["2"].merge_patch(machine::Json::parse(changes));
        // Each case needs a new server, because the names must already be unique when the drives
        // are read for the first time.
        Server server(rack);
        server("subscribe");
        auto const runPassAndGetEvents = [&] {
            server("pass ZMVRilex");
            return summarizeEvents(server("alerts"));
        };
        EXPECT_EQ(runPassAndGetEvents(), "") << changes;
        EXPECT_EQ(getLastKeys(server("names ZMV_VZDiskDrive")), names);
        // The third drive fails after the names have been assigned. Exactly one alert must follow,
        // so the drive must not be confused with the one whose serial number or place it shares.
        server("set /raid/0b:00.0/drives/2/status 3");
        EXPECT_EQ(runPassAndGetEvents(), "202 trap 3046 flags 16 status 3") << changes;
        EXPECT_EQ(runPassAndGetEvents(), "") << changes;
    }
}

// If several drives have the same serial number, at most one of them is named by the serial number. The other drives
// are named by their places. If only one drive with the serial number is left, this drive is named by the serial number
// again.
TEST_F(RaidTest, DistinguishesDrivesWithSameSerialNumber)
{
    server("subscribe");
    runPassAndGetEvents();
    // Row by row: drive 2 owns the name A03 and keeps it when drive 0 reports the same serial
    // number, so drive 0 becomes 1-1:1. When drive 2 is removed, drive 0 takes over the name. It
    // keeps it when drive 2 returns, which becomes 1-1:3. Finally, drive 0 loses its serial
    // number, and the name goes back to drive 2.
    struct {
        char const* drives;
        char const* events;
        char const* names;
    } const changes[] = {
        {R"({"2": {"status": 3}})", "202 trap 3046 flags 16 status 3", "XY100-A01 1-1:2 XY100-A03 XY100-B01 2-1:2 "},
        {R"({"2": {"status": 3}, "0": {"serialNumber": "A03"}})", "", "1-1:2 XY100-A03 XY100-B01 2-1:2 1-1:1 "},
        {R"({"2": null, "0": {"serialNumber": "A03"}})", "", "1-1:2 XY100-B01 2-1:2 XY100-A03 "},
        {R"({"0": {"serialNumber": "A03"}})", "", "1-1:2 XY100-B01 2-1:2 XY100-A03 1-1:3 "},
        {R"({"0": {"serialNumber": null, "status": 3}})", "202 trap 3046 flags 16 status 3",
         "1-1:2 XY100-B01 2-1:2 1-1:1 XY100-A03 "},
    };
    for (auto const& [drives, events, names] : changes) {
        resetControllerWith((R"({"drives": )" + std::string(drives) + "}").c_str());
        // Names may move from a failed drive to a healthy one, as in the third row, but that isn't
        // a repair. Events are expected only where the status of a drive changes.
        EXPECT_EQ(runPassAndGetEvents(), events) << drives;
        EXPECT_EQ(getLastKeys(server("names ZMV_VZDiskDrive")), names) << drives;
    }
}

TEST_F(RaidTest, DescribesFailedDriveInAlert)
{
    server("subscribe");
    runPassAndGetAlerts();
    resetControllerWith(R"({"drives": {"0": {"bay": 4, "status": 3, "lastFailureReason": 43}}})");
    auto const alert = runPassAndGetAlerts();
    EXPECT_EQ(selectProperties({"AlertingManagedElement"}, alert),
              "AlertingManagedElement = \"//srv1/root/vrt:ZMV_VZDiskDrive.CreationClassName=\\\"ZMV_VZDiskDrive\\\","
              "SystemCreationClassName=\\\"ZMV_VZArraySystem\\\",SystemName=\\\"P123ABC\\\","
              "DeviceID=\\\"XY100-A01\\\"\";\n");
    // The failure reason 43 is shown in hexadecimal as 0x2b. The index of the drive is 65540 =
    // 65536 + 4, so the bay 4 is in the low 16 bits.
    EXPECT_EQ(
        selectProperties({"VariableValues", "HWPhysicalLocation", "HWSerialNumber", "DeviceControllerLogicalLocation",
                          "tlvHoTrapFlags", "tlvDaPhyDrvIndex", "tlvDaPhyDrvType", "tlvDaPhyDrvFailureCode",
                          "tlvDaPhyDrvStatus", "tlvDaPhyDrvBusNumber", "tlvDaPhyDrvSSDWearStatus"},
                         alert),
        R"(VariableValues = {"DiskDriveStatusChange", "3", "Failure reason 0x2b"};
HWPhysicalLocation = "4";
HWSerialNumber = {"Rilex Physical Disk: A 01", ""};
DeviceControllerLogicalLocation = {"RX1 in Slot 3"};
tlvHoTrapFlags = 16;
tlvDaPhyDrvIndex = 65540;
tlvDaPhyDrvType = 4;
tlvDaPhyDrvFailureCode = 43;
tlvDaPhyDrvStatus = 3;
tlvDaPhyDrvBusNumber = 1;
tlvDaPhyDrvSSDWearStatus = 0;
)");
    std::string oids = R"({"1.3.6.1.4.1.32473.0.3046", "", "", "1.3.6.1.4.1.32473.3.2.2.1.1.20.1", )";
    // The columns are listed in the order in which the trap sends its variables, so they must not
    // be sorted. Each OID ends with the index 65540 of the drive.
    for (auto const column : {1, 2, 64, 60, 3, 4, 51, 55, 37, 50})
        oids += "\"1.3.6.1.4.1.32473.3.2.5.1.1." + std::to_string(column) + ".1.65540\", ";
    EXPECT_EQ(selectProperties({"IndicationOIDs"}, alert), "IndicationOIDs = " + oids + "\"-1\"};\n");
}

// The SNMP traps of volumes, enclosures and controllers have different variables.
TEST_F(RaidTest, DescribesFailedVolumeEnclosureOrControllerInAlert)
{
    // The cache size is given in bytes. The alert repeats it as 1048576, but the trap variable
    // tlvDaAccelTotalMemory contains 1048576 / 1024 = 1024.
    resetControllerWith(R"({"cacheSizeInBytes": 1048576, "cacheSerialNumber": "C7", "cacheState": 3,
                 "enclosures": {"1": {"serialNumber": "E77", "model": "BP8", "manufacturer": "ACME"}}})");
    server("subscribe");
    runPassAndGetAlerts();
    // The descriptions need the delimiter "text" because the name of the volume ends with a
    // parenthesis followed by a quote. The statuses are converted: 0x8004 is published as 32772
    // but sent in the trap as 5.
    struct {
        std::string field;
        std::string value;
        char const* description;
    } const cases[] = {
        {"volumes/L 1/status", "\"0x8004\"", R"text(VariableValues = {"StorageVolumeStateChange"};
HWLogicalLocation = {"Logical Volume 1 (RAID 1)"};
DeviceOperationalStatus = {3, 32772};
DeviceOperationalStatusPrevious = {2};
tlvDaCtrlrHwLocation = "Logical Volume 1 (RAID 1)";
tlvDaLogDrvCtlrIndex = 1;
tvlDaLogDrvIndex = 1;
tlvDaLogDrvStatus = 5;
IndicationOIDs = {".0.3034", "", "", ".3.2.2.1.1.20.1", ".3.2.3.1.1.1.1.1", ".3.2.3.1.1.2.1.1", ".3.2.3.1.1.4.1.1"};
)text"},
        {"enclosures/1/fanStatus", "\"0x8003\"", R"text(HWLogicalLocation = {"Port: 1I Box: 1"};
HWSerialNumber = {"Rilex Enclosure:E77", ""};
DeviceModel = "BP8";
tlvSsBoxCntlrHwLocation = "RX1 in Slot 3";
tlvSsBoxCntlrIndex = 1;
tlvSsBoxBusIndex = 2;
tlvSsBoxVendor = "ACME";
tlvSsBoxModel = "BP8";
tlvSsBoxSerialNumber = "E77";
tlvSsBoxFanorPowerSupplyStatus = 3;
tlvSsBoxLocationString = "Port: 1I Box: 1";
IndicationOIDs = {".0.8029", "", "", ".8.2.1.1.18.1.2", ".8.2.1.1.1.1.2", ".8.2.1.1.2.1.2", ".8.2.1.1.6.1.2", ".8.2.1.1.4.1.2", ".8.2.1.1.17.1.2", ".8.2.1.1.7.1.2", ".8.2.1.1.23.1.2"};
)text"},
        {"enclosures/1/tempSensorStatus", "\"0x800B\"", R"text(HWLogicalLocation = {"Port: 1I Box: 1"};
HWSerialNumber = {"Rilex Enclosure:E77", ""};
DeviceModel = "BP8";
tlvVZEncTempTrapStatus = 4;
IndicationOIDs = {".0.8009", "", "", ".8.2.1.1.9.1.2"};
)text"},
        {"cacheStatus", "2", R"text(VariableValues = {"ControllerCacheStateChange", "1048576", "C7"};
HWLogicalLocation = {"RX1 in Slot 3"};
HWSerialNumber = {"Rilex Controller:P123ABC", ""};
DeviceModel = "RX1";
tlvDaCtrlrHwLocation = "RX1 in Slot 3";
tlvDaCtrlrModel = "27";
tvlDaAccelCtrlrIndex = 1;
tlvDaAccelSerialNumber = "C7";
tlvDaAccelTotalMemory = 1024;
tvvDaAccelStatus = 4;
tlvDaAccelErrCode = 12;
IndicationOIDs = {".0.3038", "", "", ".3.2.2.1.1.20.1", ".3.2.2.1.1.2.1", ".3.2.2.2.1.1.1", ".3.2.2.2.1.11.1", ".3.2.2.2.1.12.1", ".3.2.2.2.1.2.1", ".3.2.2.2.1.5.1"};
)text"},
        {"operationalStatus", "3", R"text(VariableValues = {"ControllerStateChange", "1048576", "C7"};
HWLogicalLocation = {"RX1 in Slot 3"};
HWSerialNumber = {"Rilex Controller:P123ABC", ""};
DeviceModel = "RX1";
tlvDaCtrlrSlot = 3;
tlvDaCtrlrBoardStatus = 3;
IndicationOIDs = {".0.3015", "", "", ".3.2.2.1.1.5.1", ".3.2.2.1.1.10.1"};
)text"},
    };
    // The failures aren't repaired between the cases. This works because each case changes another
    // field, so every pass has one new failure to report.
    for (auto const& [field, value, description] : cases) {
        // The path is quoted because the ID of the volume contains a space.
        server("set '/raid/0b:00.0/" + field + "' '" + value + "'");
        auto const alert = runPassAndGetAlerts();
        auto const properties =
            selectProperties({"VariableValues", "HWLogicalLocation", "HWSerialNumber", "DeviceModel",
                              "DeviceOperationalStatus", "DeviceOperationalStatusPrevious"},
                             alert);
        // The variables of the trap start in the line after sysName. They differ from case to
        // case, so they are cut out as a whole instead of being selected by name.
        auto const trap = alert.substr(alert.find('\n', alert.find("sysName")) + 1);
        // Removes the indentation, the common prefix of the OIDs and the end of the instance,
        // which keeps the expected texts short.
        EXPECT_EQ(std::regex_replace(properties + trap, std::regex("    |1.3.6.1.4.1.32473|\\};\n$"), ""), description)
            << field;
    }
}

TEST_F(RaidTest, LetsLightsOfDrivesBlink)
{
    // Reads the state of the simulated machine directly, since the drives that blink are to be
    // checked independently of the provider. The field maps the ID of each drive to its duration,
    // which is ten times the argument: 30 becomes 300.
    auto const getBlinkingDrives = [&] {
        return machine::Machine::current().getField("/raid/0b:00.0/blinking").dump();
    };
    auto const invoke = [&](char const* className, int number, std::string const& methodAndArguments) {
        return server("invoke '" + getPath(className, number) + "' " + methodAndArguments);
    };
    EXPECT_EQ(invoke("ZMV_VZDiskDrive", 1, "Identify Duration=uint32:30"), "return = 0;\n");
    EXPECT_EQ(getBlinkingDrives(), R"({"1":300})");
    EXPECT_EQ(invoke("ZMV_VZStorageVolume", 0, "Identify Duration=uint32:5"), "return = 0;\n");
    // A new request replaces the earlier one, so drive 1 changes from 300 to 50. Drive 2 blinks
    // too, although it isn't among the extents of the volume.
    EXPECT_EQ(getBlinkingDrives(), R"({"0":50,"1":50,"2":50})");
    EXPECT_EQ(invoke("ZMV_VZArraySystem", 0, "Identify Duration=uint32:1"), "return = 0;\n");
    EXPECT_EQ(getBlinkingDrives(), R"({"0":10,"1":10,"2":10})");
    EXPECT_EQ(invoke("ZMV_VZDiskDrive", 1, "Identify Duration=uint32:429496730"), "return = 0;\n");
    // 429496730 * 10 = 4294967300 doesn't fit into 32 bits. The duration is limited to 4294967290,
    // the largest multiple of ten that fits, instead of wrapping around to a few units.
    EXPECT_EQ(getBlinkingDrives(), R"({"1":4294967290})");
    // Makes all three drives blink, so that the check after the failed stop can tell which lights
    // have been left on.
    EXPECT_EQ(invoke("ZMV_VZArraySystem", 0, "Identify Duration=uint32:1"), "return = 0;\n");

    // A missing argument, an argument of the wrong type and an unknown method are all answered
    // with 17, as is a class that doesn't offer the method.
    for (auto const* methodAndArguments : {"Identify", "Identify Duration=uint16:30", "Blink Duration=uint32:30"})
        EXPECT_EQ(invoke("ZMV_VZDiskDrive", 0, methodAndArguments), "return = 17;\n") << methodAndArguments;
    EXPECT_EQ(invoke("ZMV_VZStorageExtent", 0, "Identify Duration=uint32:30"), "return = 17;\n");
    // The light of the selected drive must start to blink even if the lights of the other drives can't be switched off.
    server("set /failures/stopRaidBlinking '{\"*\": 5}'");
    EXPECT_EQ(invoke("ZMV_VZDiskDrive", 0, "Identify Duration=uint32:30"), "return = 0;\n");
    // Drives 1 and 2 still have the 10 from the earlier request, which shows that stopping has
    // failed, while drive 0 has started.
    EXPECT_EQ(getBlinkingDrives(), R"({"0":300,"1":10,"2":10})");
    server("set /failures/startRaidBlinking '{\"*\": 5}'");
    // If the light can't be started, the method itself runs but returns 2.
    EXPECT_EQ(invoke("ZMV_VZDiskDrive", 0, "Identify Duration=uint32:30"), "return = 2;\n");
}

TEST_F(RaidTest, PublishesControllerOnceItCanBeRead)
{
    server("set /failures/readRaidController '{\"0b:00.0\": 5}'");
    EXPECT_EQ(selectProperties({"Name"}, enumerate("ZMV_VZArraySystem")), "Name = \"Q9\";\n");
    server("set /failures '{}'");
    server("wait 31");
    runPassAndGetAlerts();
    // The first controller is appended when it becomes readable, so it follows the second one
    // here. Its drives are also at the end of the list.
    EXPECT_EQ(selectProperties({"Name"}, enumerate("ZMV_VZArraySystem")), "Name = \"Q9\";\nName = \"P123ABC\";\n");
    EXPECT_EQ(getLastKeys(server("names ZMV_VZDiskDrive")), "XY100-B01 2-1:2 XY100-A01 1-1:2 XY100-A03 ");
}

TEST_F(RaidTest, PublishesUnknownStatusWhileSearchForControllersFails)
{
    server("set /failures/findRaidControllers '{\"*\": 5}'");
    // The first round runs while the search fails. The failure is cleared at the end of the round,
    // so the second round expects the controllers to be found in the next pass, without a wait.
    for (auto const* status : {"{0}", "{2}"}) {
        runPassAndGetAlerts();
        EXPECT_EQ(getAreaStatus(), status);
        server("set /failures '{}'");
    }
    EXPECT_EQ(getLastKeys(server("names ZMV_VZArraySystem")), "P123ABC Q9 ");
}

TEST_F(RaidTest, PublishesNoStatusIfSearchFindsNoControllers)
{
    server("set /raid null");
    server("set /failures/findRaidControllers '{\"*\": 5}'");
    // Without controllers, a successful search must remove the status altogether. An empty status
    // thus means that there is nothing to monitor, while {0} means that this isn't known yet.
    for (auto const* status : {"{0}", ""}) {
        runPassAndGetAlerts();
        EXPECT_EQ(getAreaStatus(), status);
        server("set /failures '{}'");
    }
}

// While clients send requests and passes run, drives of both controllers fail, are removed and are added.
TEST_F(RaidTest, HandlesChangesOfHardwareDuringRequests)
{
    server("subscribe");
    // Must match the number of commands below. Each client counts itself down after its 100
    // requests, and the main thread keeps changing the hardware until the counter reaches 0.
    std::atomic<int> busyClients = 3;
    std::vector<std::jthread> clients;
    for (auto const* command : {"enumerate ZMV_VZDiskDrive", "names ZMV_VZStorageExtentStorageVolume", "pass ZMVRilex"})
        clients.emplace_back([&, command] {
            for (int i = 0; i < 100; ++i)
                EXPECT_EQ(server(command).find("error"), std::string::npos);
            --busyClients;
        });
    // The rounds alternate: one adds drive 9 and repairs drive 0, the next removes drive 9 and
    // lets drive 0 fail. Both controllers are changed in each round, so requests meet drives that
    // come and go in either of them.
    for (bool isPresent = false; busyClients > 0; isPresent = !isPresent) {
        auto const* const newDescription = isPresent ? "null" : R"('{"box": 1, "bay": 9, "serialNumber": "HOT"}')";
        for (auto const* controller : {"0b:00.0", "0c:00.0"}) {
            auto const drives = std::string("set /raid/") + controller + "/drives/";
            EXPECT_EQ(server(drives + "9 " + newDescription), "");
            EXPECT_EQ(server(drives + "0/status " + (isPresent ? "3" : "1")), "");
        }
    }
}

TEST_F(RaidTest, SendsAlertsEvenIfNoThreadCouldBeStartedAtFirst)
{
    server("subscribe");
    {
        // Threads can't be started until the end of this block, so the first pass fails with an
        // error instead of reading the controllers.
        NoThreads const noThreads;
        EXPECT_THAT(server("pass ZMVRilex"), testing::StartsWith("error 100"));
    }
    resetControllerWith(R"({"drives": {"0": {"status": 3}}})");
    auto const events = runPassAndGetEvents();
    server("wait 1");
    // Either of the two passes may deliver the alert. Joining their events checks that it arrives
    // exactly once, whichever pass it is.
    EXPECT_EQ(events + runPassAndGetEvents(), "202 trap 3046 flags 16 status 3");
}
