// Tests of the instances that the RAID provider publishes for each drive.
#include "RaidTest.h"

#include <regex>

using RaidDriveTest = RaidTest;

// Sets each field that leads to an optional instance, so that one drive shows all classes. The
// expected texts also fix how keys are formed: spaces are removed from the model "XY 100" and the
// serial number " A 01", which gives "XY100-A01".
TEST_F(RaidDriveTest, PublishesAllInstancesOfDrive)
{
    resetControllerWith(R"({"board": 2, "drives": {"0": {"manufacturer": "ACME", "isHotSwappable": false,
        "paths": [{"port": "1I", "status": 5}],
        "tallowCarrierAuthStatus": 2, "tallowCarrierAppFWRev": 7, "tallowCarrierBootLoaderFWRev": 255,
        "statistics": {"SeekErrors": 18446744073709551615, "SectorsRead": 0, "ServiceHours": 179}}}})");
    // The version "5.06" is published unchanged as text, while its parts are numbers, so the minor
    // version loses its leading zero.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_VZDiskDriveFirmware")), R"(instance of ZMV_VZDiskDriveFirmware {
    InstanceID = "VRT:ZMV_VZDiskDriveFirmware-A01";
    Caption = "Disk Drive Firmware";
    Name = "Disk Drive Firmware";
    Description = "Disk Drive Firmware";
    IsEntity = true;
    Manufacturer = "ACME";
    Classifications = {10};
    ClassificationDescriptions = {"Disk Drive Firmware"};
    ElementName = "Disk Drive Firmware";
    HealthState = 5;
    OperationalStatus = {2};
    StatusDescriptions = {"Disk Drive Firmware Status: OK"};
    VersionString = "5.06";
    MajorVersion = 5;
    MinorVersion = 6;
    TargetTypes = {"XY 100"};
    IdentityInfoValue = {"VRT:XY 100", "Storage Device"};
    IdentityInfoType = {"CIM:SoftwareFamily", "VRT:SoftwareCategory"};
};
)");
    // Both classes of carrier firmware are checked for the same properties. They take their
    // versions from different fields of the drive.
    auto const getCarrierFirmware = [&](char const* className) {
        return selectProperties({"InstanceID", "StatusDescriptions", "MajorVersion", "VersionString"},
                                getFirstInstance(enumerate(className)));
    };
    EXPECT_EQ(getCarrierFirmware("ZMV_VZTallowDriveCarrierAppFirmware"),
              R"(InstanceID = "VRT:ZMV_VZTallowDriveCarrierAppFirmware-A01";
StatusDescriptions = {"Tallow Drive Carrier Application Firmware Status: OK"};
MajorVersion = 7;
VersionString = "7";
)");
    // Here, 255 is an ordinary version, not a mark for a missing one.
    EXPECT_EQ(getCarrierFirmware("ZMV_VZTallowDriveCarrierBootldrFirmware"),
              R"(InstanceID = "VRT:ZMV_VZTallowDriveCarrierBootldrFirmware-A01";
StatusDescriptions = {"Tallow Drive Carrier Bootloader Firmware Status: OK"};
MajorVersion = 255;
VersionString = "255";
)");
    // Only the tag uses the shortened names. The properties `SerialNumber` and `Model` keep the
    // spaces that the drive reports.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_VZDiskPhysicalPackage")), R"(instance of ZMV_VZDiskPhysicalPackage {
    CreationClassName = "ZMV_VZDiskPhysicalPackage";
    Tag = "ZMV_VZDiskPhysicalPackage-XY100-A01";
    SerialNumber = " A 01";
    ElementName = "Port: 1I Box: 1 Bay: 1";
    Name = "Port: 1I Box: 1 Bay: 1";
    Manufacturer = "ACME";
    Model = "XY 100";
    HotSwappable = false;
    RemovalConditions = 3;
    PartNumber = "N/A";
    Version = "N/A";
    Description = "Rilex Disk Drive Physical Package";
};
)");
    // `Name` is just the name of the class, so `PhysicalPosition` has to distinguish the
    // locations. It contains the serial number.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_VZDiskDriveLocation")), R"(instance of ZMV_VZDiskDriveLocation {
    Name = "ZMV_VZDiskDriveLocation";
    PhysicalPosition = "A01";
    Caption = "RX2 Physical Drive - Port: 1I Box: 1 Bay: 1";
    Description = "RX2 Physical Drive - Port: 1I Box: 1 Bay: 1";
    ElementName = "RX2 Physical Drive - Port: 1I Box: 1 Bay: 1";
    ElementLocationTag = "1";
    ElementLocationTagDesc = 20;
};
)");
    // This compares the whole enumeration, so no other drive may publish statistics. `SeekErrors`
    // has the largest 64-bit value and is left out, whereas the 0 of `SectorsRead` is published.
    // The 179 minutes of service become 2 hours.
    EXPECT_EQ(enumerate("ZMV_VZMediaAccessStatData"), R"(instance of ZMV_VZMediaAccessStatData {
    InstanceID = "ZMV_VZMediaAccessStatData-XY100-A01";
    SampleInterval = "00000000000000.000000:000";
    ElementName = "Port: 1I Box: 1 Bay: 1";
    SectorsRead = 0;
    ServiceHours = 2;
};
)");
    // The device ID is the name of the drive followed by the number of the path, which starts at
    // 0.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_VZTSASPort")), R"(instance of ZMV_VZTSASPort {
    CreationClassName = "ZMV_VZTSASPort";
    SystemCreationClassName = "ZMV_VZArraySystem";
    SystemName = "P123ABC";
    DeviceID = "XY100-A01:0";
    ElementName = "0";
    Caption = "0";
    PortType = 94;
    HealthState = 5;
    OperationalStatus = {2};
    StatusDescriptions = {"Target port is operating properly"};
    EnabledState = 5;
    RequestedState = 12;
    EnabledDefault = 2;
    UsageRestriction = 4;
};
)");
    // `Path` shows the status 5 of the path. The operational status of the endpoint and of its
    // port stays 2 regardless.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_VZTSASSCSIProtocolEndpoint")),
              R"(instance of ZMV_VZTSASSCSIProtocolEndpoint {
    CreationClassName = "ZMV_VZTSASSCSIProtocolEndpoint";
    SystemCreationClassName = "ZMV_VZArraySystem";
    SystemName = "P123ABC";
    Name = "XY100-A01:0";
    ElementName = "Protocol Endpoint for 0";
    Caption = "Protocol Endpoint for 0";
    ProtocolIFType = 1;
    OtherTypeDescription = "SCSI";
    Role = 3;
    HealthState = 5;
    OperationalStatus = {2};
    StatusDescriptions = {"Endpoint is operating properly"};
    EnabledState = 5;
    RequestedState = 12;
    EnabledDefault = 2;
    Path = 5;
};
)");
    EXPECT_EQ(countAssociatedInstances(getPath("ZMV_VZDiskDrive")),
              "1 VZArraySystem, 1 VZDiskDriveFirmware, 1 VZDiskPhysicalPackage, 1 VZMediaAccessStatData, "
              "1 VZStorageExtent, 1 VZTSASSCSIProtocolEndpoint, 1 VZTallowDriveCarrierAppFirmware, "
              "1 VZTallowDriveCarrierBootldrFirmware");
}

// A drive that has just been plugged in may report some of its data later.
TEST_F(RaidDriveTest, PublishesInstancesForDataThatDriveReportsLate)
{
    // Changes of the hardware reach the published instances in a pass, so one has to run before
    // the instances are counted.
    auto const runPassAndCountAssociatedInstances = [&] {
        runPassAndGetAlerts();
        return countAssociatedInstances(getPath("ZMV_VZDiskDrive"));
    };
    // The expected text is split here because the statistics, once they appear, are listed between
    // these two groups.
    std::string const firstClasses = "1 VZArraySystem, 1 VZDiskDriveFirmware, 1 VZDiskPhysicalPackage, ";
    std::string const lastClasses = "1 VZStorageExtent, 1 VZTSASSCSIProtocolEndpoint";
    // With this carrier status and without statistics, the drive starts without the three optional
    // instances.
    resetControllerWith(R"({"board": 2, "drives": {"0": {"tallowCarrierAuthStatus": 1}}})");
    EXPECT_EQ(runPassAndCountAssociatedInstances(), firstClasses + lastClasses);
    // The statistics appear, disappear and return. The expected instances are the same in all
    // three steps, so data that is temporarily missing must not remove an instance.
    for (auto const* drive : {R"({"statistics": {"SeekErrors": 0}})", "{}", R"({"statistics": {"SeekErrors": 0}})"}) {
        resetControllerWith((R"({"board": 2, "drives": {"0": )" + std::string(drive) + "}}").c_str());
        EXPECT_EQ(runPassAndCountAssociatedInstances(),
                  firstClasses + "1 VZMediaAccessStatData, " + lastClasses +
                      ", 1 VZTallowDriveCarrierAppFirmware, 1 VZTallowDriveCarrierBootldrFirmware");
    }
    // Removing the drive itself does remove its statistics.
    resetControllerWith(R"({"board": 2, "drives": {"0": null}})");
    runPassAndGetAlerts();
    EXPECT_EQ(countInstances("ZMV_VZMediaAccessStatData"), 0);
}

// Such a drive has no firmware instance. Its other names use its place instead: in "1-1:2", box 1
// and bay 2 follow a number that differs for each controller. Without this number, the drives of
// both controllers in box 1, bay 2 would have the same name.
TEST_F(RaidDriveTest, PublishesDriveWithoutSerialNumber)
{
    EXPECT_EQ(countAssociatedInstances(getPath("ZMV_VZDiskDrive", 1)),
              "1 VZArraySystem, 1 VZDiskPhysicalPackage, 1 VZStorageExtent, 2 VZTSASSCSIProtocolEndpoint");
    EXPECT_EQ(getLastKeys(server("names ZMV_VZDiskPhysicalPackage")),
              "ZMV_VZDiskPhysicalPackage-XY100-A01 ZMV_VZDiskPhysicalPackage-1-1:2 ZMV_VZDiskPhysicalPackage-XY100-A03 "
              "ZMV_VZDiskPhysicalPackage-XY100-B01 ZMV_VZDiskPhysicalPackage-2-1:2 ");
    EXPECT_EQ(getLastKeys(server("names ZMV_VZDiskDriveLocation")), "A01 1-1:2 A03 B01 2-1:2 ");
}

// Leading characters before the first number may be skipped, as in "v.2.1", but "XD14" gives no
// major version although it contains digits. An empty revision gives none of the three properties.
TEST_F(RaidDriveTest, PublishesFirmwareVersionOfDrive)
{
    struct {
        std::string revision;
        char const* version;
    } const cases[] = {
        {"7", "VersionString = \"7\";\nMajorVersion = 7;\n"},
        {"v.2.1", "VersionString = \"v.2.1\";\nMajorVersion = 2;\nMinorVersion = 1;\n"},
        {"XD14", "VersionString = \"XD14\";\n"},
        {"", ""},
    };
    for (auto const& [revision, version] : cases) {
        resetControllerWith((R"({"drives": {"0": {"firmWareRevision": ")" + revision + "\"}}}").c_str());
        runPassAndGetAlerts();
        EXPECT_EQ(selectProperties({"VersionString", "MajorVersion", "MinorVersion"},
                                   getFirstInstance(enumerate("ZMV_VZDiskDriveFirmware"))),
                  version);
    }
}

TEST_F(RaidDriveTest, UpdatesPortsWhenPathsOfDriveChange)
{
    // Leaves only drive 0 on the first controller. The ports "XY100-B01:0" and "1I:1:2:0" in the
    // results belong to the second controller, and must stay the same throughout the test.
    resetControllerWith(R"({"drives": {"1": null, "2": null}})");
    // Also checks that each port has a protocol endpoint with the same key, in the same order.
    auto const runPassAndGetPorts = [&] {
        runPassAndGetAlerts();
        auto const ports = getLastKeys(server("names ZMV_VZTSASPort"));
        EXPECT_EQ(getLastKeys(server("names ZMV_VZTSASSCSIProtocolEndpoint")), ports);
        return ports;
    };
    // A port of a drive without a serial number is named after the controller port, box, bay and
    // path number, as in "1I:1:2:0".
    EXPECT_EQ(runPassAndGetPorts(), "XY100-A01:0 XY100-B01:0 1I:1:2:0 ");
    // If the drive loses a path, the port of this path stays published. When the path returns, it gets the same port
    // again.
    for (auto const* paths : {R"(["2I", "1I"])", R"(["1I"])", R"(["2I"])", R"(["1I", "2I"])"}) {
        resetControllerWith(
            (R"({"drives": {"1": null, "2": null, "0": {"paths": )" + std::string(paths) + "}}}").c_str());
        EXPECT_EQ(runPassAndGetPorts(), "XY100-A01:0 XY100-B01:0 1I:1:2:0 XY100-A01:1 ") << paths;
    }
    // Two paths may use the same port of the controller and the same box.
    resetControllerWith(R"({"drives": {"1": null, "2": null, "0": {"paths": ["1I", "2I", "1I"]}}})");
    // Number 0 belongs to the first path through 1I, so the second one gets the next free number,
    // 2.
    EXPECT_EQ(runPassAndGetPorts(), "XY100-A01:0 XY100-B01:0 1I:1:2:0 XY100-A01:1 XY100-A01:2 ");
    // When a drive is moved to another bay, the provider removes the ports of the previous paths.
    resetControllerWith(R"({"drives": {"1": null, "2": null, "0": {"bay": 5, "paths": ["2I"]}}})");
    // The numbering starts again after the move: 2I had number 1 before, and now gets 0. The port
    // is at the end because it was published anew.
    EXPECT_EQ(runPassAndGetPorts(), "XY100-B01:0 1I:1:2:0 XY100-A01:0 ");
    resetControllerWith(R"({"drives": {"0": null, "1": null, "2": null}})");
    EXPECT_EQ(runPassAndGetPorts(), "XY100-B01:0 1I:1:2:0 ");
}

// The states are listed by path number: 0 for 1I, 1 for 2I and 2 for the second path through 1I. A
// path given only by its port has state 2. A path that is no longer reported gets 5. If the drives
// can't be read, all states are 0. In the last step, the first two paths are back, but the third
// is still missing.
TEST_F(RaidDriveTest, PublishesStateOfEachPath)
{
    struct {
        char const* paths;
        char const* failures;
        char const* states;
    } const steps[] = {
        {R"(["1I", {"port": "2I", "status": 3}, "1I"])", "{}", "2 3 2 "},
        {R"(["1I", {"port": "2I", "status": 3}, {"port": "1I", "status": 5}])", "{}", "2 3 5 "},
        {R"(["1I"])", "{}", "2 5 5 "},
        {R"(["2I", "1I"])", R"({"readRaidDrives": {"*": 5}})", "0 0 0 "},
        {R"(["2I", "1I"])", "{}", "2 2 5 "},
    };
    // Turns each line such as "Path = 3;" into "3 ", so that both queries below can be compared
    // with the same text.
    auto const extractNumbers = [](std::string const& properties) {
        return std::regex_replace(properties, std::regex(R"(\w+ = (\d+);\n)"), "$1 ");
    };
    for (auto const& [paths, failures, states] : steps) {
        // The failures must be set before the hardware changes. Otherwise, the new paths of the
        // fourth step could still be read.
        server("set /failures '" + std::string(failures) + "'");
        resetControllerWith(
            (R"({"drives": {"1": null, "2": null, "0": {"paths": )" + std::string(paths) + "}}}").c_str());
        // After a failure, the last known drives remain in use for a while. The wait is long
        // enough for the fourth step to reach the unknown state.
        server("wait 61");
        runPassAndGetAlerts();
        // The state of a path is published twice: as `Path` of the drive's endpoint, and as
        // `State` of the association between the ports and the storage extent. Both must agree.
        auto const endpoints =
            server("associators '" + getPath("ZMV_VZDiskDrive") + "' ZMV_VZDiskDriveTSASSCSIProtocolEndpoint");
        EXPECT_EQ(extractNumbers(selectProperties({"Path"}, endpoints)), states) << paths;
        auto const connections =
            server("references '" + getPath("ZMV_VZStorageExtent") + "' ZMV_VZSCSIInitiatorTargetLogicalUnitPath");
        EXPECT_EQ(extractNumbers(selectProperties({"State"}, connections)), states) << paths;
    }
}

// Each path associates a port of the controller with a port of a drive and with the storage extent of this drive.
TEST_F(RaidDriveTest, AssociatesPortsOfControllerWithDrives)
{
    // Drive 1 has no serial number, so its ports are named after its place. Its third path uses a
    // port that this controller doesn't have.
    resetControllerWith(
        R"({"drives": {"1": {"paths": [{"port": "1I"}, {"port": "2I", "status": 3}, {"port": "3I"}]}}})");
    // The numbers count from 0 across both controllers. For example, endpoint 2 of the drives is
    // "2I:1:2:1", after "XY100-A01:0" and "1I:1:2:0".
    struct {
        char const* className;
        int number;
        char const* associatedKeys;
    } const cases[] = {
        {"ZMV_VZStorageExtent", 1, "P123ABC:1I 1I:1:2:0 P123ABC:2I 2I:1:2:1 "},
        {"ZMV_VZTSASSCSIProtocolEndpoint", 2, "P123ABC:2I 1:2 "},
        // The controller has no port 3I.
        {"ZMV_VZTSASSCSIProtocolEndpoint", 3, ""},
        {"ZMV_VZISASSCSIProtocolEndpoint", 1, "2I:1:2:1 1:2 "},
        // This endpoint belongs to port 1I of the second controller.
        {"ZMV_VZISASSCSIProtocolEndpoint", 2, "XY100-B01:0 XY100-B01 1I:1:2:0 1:2 "},
    };
    for (auto const& [className, number, associatedKeys] : cases)
        EXPECT_EQ(getLastKeys(server("associatornames '" + getPath(className, number) +
                                     "' ZMV_VZSCSIInitiatorTargetLogicalUnitPath")),
                  associatedKeys)
            << className << number;
    // Only two of the three paths have an association, each with the status of its own path.
    EXPECT_EQ(selectProperties({"State"}, server("references '" + getPath("ZMV_VZStorageExtent", 1) +
                                                 "' ZMV_VZSCSIInitiatorTargetLogicalUnitPath")),
              "State = 2;\nState = 3;\n");
}

// The key of a controller port combines the serial number of the controller with the name of the
// port. This keeps 1I of both controllers apart.
TEST_F(RaidDriveTest, PublishesPortsOfController)
{
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_VZISASPort")), R"(instance of ZMV_VZISASPort {
    CreationClassName = "ZMV_VZISASPort";
    SystemCreationClassName = "ZMV_VZArraySystem";
    SystemName = "P123ABC";
    DeviceID = "P123ABC:1I";
    ElementName = "Port:1I";
    Caption = "Port:1I";
    PortType = 94;
    HealthState = 5;
    OperationalStatus = {2};
    StatusDescriptions = {"Controller port is operating properly"};
    EnabledState = 5;
    RequestedState = 12;
    EnabledDefault = 2;
    UsageRestriction = 4;
};
)");
    EXPECT_EQ(getLastKeys(server("names ZMV_VZISASSCSIProtocolEndpoint")), "P123ABC:1I P123ABC:2I Q9:1I Q9:2I Q9:1E ");
    // The endpoints of the controller have role 2, whereas those of the drives have role 3.
    EXPECT_EQ(selectProperties({"ElementName", "Role"}, getFirstInstance(enumerate("ZMV_VZISASSCSIProtocolEndpoint"))),
              "ElementName = \"Protocol Endpoint for Port:1I\";\nRole = 2;\n");
}

TEST_F(RaidDriveTest, RemovesAllInstancesOfRemovedDrive)
{
    // Includes the carrier and the statistics, so that the removal also has to cover the optional
    // instances.
    auto const* const withCarrier = R"({"board": 2, "drives": {"0": {"tallowCarrierAuthStatus": 2,
        "statistics": {"SeekErrors": 0}}}})";
    resetControllerWith(withCarrier);
    // This call only sets the starting point for the comparison at the end, so its result is
    // ignored.
    getChangedInstanceCounts();
    resetControllerWith(R"({"board": 2, "drives": {"0": null, "1": null}})");
    runPassAndGetAlerts();
    // Insert the drives again. If their removal had left any instances behind, there would now be more instances than
    // before.
    resetControllerWith(withCarrier);
    runPassAndGetAlerts();
    // An empty text means that no class has more or fewer instances than at the first call.
    EXPECT_EQ(getChangedInstanceCounts(), "");
}
