// Tests of the instances that the RAID provider publishes for each enclosure.
#include "RaidTest.h"

#include <regex>

using RaidEnclosureTest = RaidTest;

TEST_F(RaidEnclosureTest, PublishesAllInstancesOfEnclosure)
{
    // Two paths and no manufacturer are given on purpose. Texts built from the paths must list
    // both ports, and the missing manufacturer must show up as "N/A" in the enclosure but leave
    // the property out of the drive cage. The whole output is compared, so an added, lost or
    // reordered property fails the test as well.
    resetControllerWith(R"({"enclosures": {"1": {"paths": ["1I", "2I"], "serialNumber": "E77", "model": "BP8",
        "fwVersion": "1.50", "driveBays": 8, "duplexLocation": 1}}})");
    EXPECT_EQ(enumerate("ZMV_VZStorageEnclosure"), R"(instance of ZMV_VZStorageEnclosure {
    CreationClassName = "ZMV_VZStorageEnclosure";
    Tag = "1-1";
    SerialNumber = "E77";
    ElementName = "Port: 1I Box: 1,Port: 2I Box: 1";
    Name = "Port: 1I Box: 1,Port: 2I Box: 1";
    Manufacturer = "N/A";
    Model = "BP8";
    PartNumber = "N/A";
    Version = "N/A";
    Description = "Rilex Enclosure Physical Package";
    RemovalConditions = 2;
    Location = 1;
};
)");
    EXPECT_EQ(enumerate("ZMV_VZStorageEnclosureLocation"), R"(instance of ZMV_VZStorageEnclosureLocation {
    Name = "ZMV_VZStorageEnclosureLocation";
    PhysicalPosition = "1-1";
    Caption = "Port: 1I Box: 1,Port: 2I Box: 1";
    Description = "Port: 1I Box: 1,Port: 2I Box: 1";
    ElementName = "Port: 1I Box: 1,Port: 2I Box: 1";
    ElementLocationTag = "Internal";
    ElementLocationTagDesc = 19;
};
)");
    // The version goes to the firmware instance, where "1.50" is split at the dot into the major
    // version 1 and the minor version 50. The Version property of the enclosure itself stays
    // "N/A".
    EXPECT_EQ(enumerate("ZMV_VZEnclosureFirmware"), R"(instance of ZMV_VZEnclosureFirmware {
    InstanceID = "VRT:ZMV_VZEnclosureFirmware-1-1";
    Caption = "Storage Enclosure Processor Firmware";
    Name = "Storage Enclosure Processor Firmware";
    Description = "Storage Enclosure Processor Firmware";
    IsEntity = true;
    Classifications = {10};
    ClassificationDescriptions = {"Storage Enclosure Processor Firmware"};
    VersionString = "1.50";
    MajorVersion = 1;
    MinorVersion = 50;
    ElementName = "BP8";
    TargetTypes = {"BP8"};
    IdentityInfoValue = {"VRT:BP8", "Storage Device"};
    IdentityInfoType = {"CIM:SoftwareFamily", "VRT:SoftwareCategory"};
};
)");
    // Unlike the enclosure, the cage lists the ports without repeating the box: "Port: 1I,2I". Its
    // Name is the serial number.
    EXPECT_EQ(enumerate("ZMV_VZDriveCage"), R"(instance of ZMV_VZDriveCage {
    CreationClassName = "ZMV_VZDriveCage";
    Tag = "ZMV_VZDriveCage-1-1";
    SerialNumber = "E77";
    Name = "E77";
    ElementName = "Port: 1I,2I";
    Model = "BP8";
    PartNumber = "N/A";
    Version = "N/A";
    Description = "Rilex Drive Cage";
    RemovalConditions = 2;
    BackplaneSpeed = 5;
    DriveBays = 8;
    DuplexLocation = 1;
};
)");
    // LocationInfoDesc runs parallel to LocationInformation, so two paths give two entries. The
    // tag comes from duplexLocation: 1 gives "Duplex Top".
    EXPECT_EQ(enumerate("ZMV_VZDriveCageLocation"), R"(instance of ZMV_VZDriveCageLocation {
    Name = "ZMV_VZDriveCageLocation";
    PhysicalPosition = "1-1";
    Caption = "Drive Cage";
    Description = "Drive Cage";
    ElementName = "Drive Cage";
    ElementLocationTag = "Duplex Top";
    ElementLocationTagDesc = 22;
    LocationInformation = {"1I", "2I"};
    LocationInfoDesc = {13, 13};
};
)");
    // The cage has 8 bays but is associated with 3 drives, because the associations follow the
    // drives that the first controller reports in box 1, not the number of bays.
    EXPECT_EQ(countAssociatedInstances(getPath("ZMV_VZStorageEnclosure")),
              "1 VZDriveCage, 1 VZPhysicalPackage, 1 VZStorageEnclosureLocation, 1 VZStorageEnclosureProcessor");
    EXPECT_EQ(countAssociatedInstances(getPath("ZMV_VZStorageEnclosureProcessor")),
              "1 VZArraySystem, 1 VZEnclosureFirmware, 1 VZStorageEnclosure");
    EXPECT_EQ(countAssociatedInstances(getPath("ZMV_VZDriveCage")),
              "3 VZDiskPhysicalPackage, 1 VZDriveCageLocation, 1 VZStorageEnclosure");
}

TEST_F(RaidEnclosureTest, PublishesEnclosureWithMissingData)
{
    resetControllerWith(R"({"enclosures": {"1": {"paths": [], "duplexLocation": 3}}})");
    // Without paths, the name is empty and Location is 0, since nothing tells whether the
    // enclosure is internal or external.
    EXPECT_EQ(
        selectProperties({"SerialNumber", "ElementName", "Manufacturer", "Model", "Location"},
                         enumerate("ZMV_VZStorageEnclosure")),
        "SerialNumber = \"N/A\";\nElementName = \"\";\nManufacturer = \"N/A\";\nModel = \"N/A\";\nLocation = 0;\n");
    // Manufacturer and Model are requested but don't appear in the expected text, which shows that
    // the cage omits them instead of publishing "N/A". The prefix "Port: " remains even without a
    // port.
    EXPECT_EQ(selectProperties({"SerialNumber", "Name", "ElementName", "Manufacturer", "Model"},
                               enumerate("ZMV_VZDriveCage")),
              "SerialNumber = \"N/A\";\nName = \"N/A\";\nElementName = \"Port: \";\n");
    // The duplex location 3 has no tag, so ElementLocationTag is left out, whereas the two arrays
    // are published empty.
    EXPECT_EQ(selectProperties({"ElementLocationTag", "LocationInformation", "LocationInfoDesc"},
                               enumerate("ZMV_VZDriveCageLocation")),
              "LocationInformation = {};\nLocationInfoDesc = {};\n");
    EXPECT_EQ(enumerate("ZMV_VZEnclosureFirmware"), "");

    // The enclosure reports its firmware version later.
    resetControllerWith(R"({"enclosures": {"1": {"paths": [], "fwVersion": "1.50"}}})");
    // Two passes run before the checks. Exactly one firmware instance is expected afterwards, so
    // the second pass must not publish it again.
    runPassAndGetAlerts();
    runPassAndGetAlerts();
    EXPECT_EQ(selectProperties({"VersionString"}, enumerate("ZMV_VZEnclosureFirmware")), "VersionString = \"1.50\";\n");
    EXPECT_EQ(countAssociatedInstances(getPath("ZMV_VZStorageEnclosureProcessor")),
              "1 VZArraySystem, 1 VZEnclosureFirmware, 1 VZStorageEnclosure");
}

TEST_F(RaidEnclosureTest, PublishesUnknownStatusWhileEnclosureCantBeRead)
{
    auto const runPassAndGetStatus = [&] {
        runPassAndGetAlerts();
        return selectProperties({"HealthState", "OperationalStatus"}, enumerate("ZMV_VZStorageEnclosureProcessor"));
    };
    resetControllerWith(R"({"enclosures": {"1": {"fanStatus": 0}}})");
    // The second entry of OperationalStatus is the fan status. It is 0 here, which doesn't affect
    // the overall status 2.
    EXPECT_EQ(runPassAndGetStatus(), "HealthState = 5;\nOperationalStatus = {2, 0, 32774, 32777};\n");
    server("set /failures/readRaidEnclosures '{\"*\": 5}'");
    // A single failed reading is ignored, so the wait must be long enough for a second one. A
    // shorter wait would leave the old status in place.
    server("wait 61");
    EXPECT_EQ(runPassAndGetStatus(), "HealthState = 0;\nOperationalStatus = {0, 0, 0, 0};\n");
}

TEST_F(RaidEnclosureTest, PublishesWhetherEnclosureIsExternal)
{
    struct {
        char const* paths;
        char const* location;
        char const* tag;
    } const cases[] = {
        {R"("1I", "1E")", "1", "Internal"},
        {R"("1E", "2E")", "2", "External"},
        {R"("1X")", "2", "External"},
        {R"("1")", "0", "Unknown"},
    };
    for (auto const& [paths, location, tag] : cases) {
        resetControllerWith(
            (R"({"enclosures": {"1": {"serialNumber": "E77", "paths": [)" + std::string(paths) + "]}}}").c_str());
        runPassAndGetAlerts();
        EXPECT_EQ(selectProperties({"Location"}, enumerate("ZMV_VZStorageEnclosure")),
                  std::string("Location = ") + location + ";\n");
        EXPECT_EQ(selectProperties({"ElementLocationTag"}, enumerate("ZMV_VZStorageEnclosureLocation")),
                  std::string("ElementLocationTag = \"") + tag + "\";\n");
        // The published array is written like the JSON list, so the same fragment serves as the
        // expected text.
        EXPECT_EQ(selectProperties({"LocationInformation"}, enumerate("ZMV_VZDriveCageLocation")),
                  std::string("LocationInformation = {") + paths + "};\n");
    }
}

// Both controllers have an enclosure with the box number 1. The enclosure of the first controller is removed, and then
// a new enclosure takes its place.
TEST_F(RaidEnclosureTest, AssociatesDrivesWithCageThatContainsThem)
{
    auto const makeEnclosure = [](char const* serialNumber) {
        return std::string(R"({"paths": ["1I"], "fwVersion": "1", "serialNumber": ")") + serialNumber + "\"}";
    };
    auto const runPassAndGetDrivesOfEachCage = [&] {
        runPassAndGetAlerts();
        std::string drives;
        // The cages are visited in the order in which they are published, and "| " closes the list
        // of each cage. The expected texts therefore also check this order.
        for (auto cage = 0; cage < countInstances("ZMV_VZDriveCage"); ++cage)
            drives += getLastKeys(server("associatornames '" + getPath("ZMV_VZDriveCage", cage) +
                                         "' ZMV_VZDriveCageDiskPhysicalPackage")) +
                      "| ";
        return std::regex_replace(drives, std::regex("ZMV_VZDiskPhysicalPackage-"), "");
    };
    server("set /raid/0c:00.0/enclosures '{\"1\": " + makeEnclosure("F1") + "}'");
    // Drive 2 is moved to box 2, so the cage with the box number 1 must not contain it: A01 and
    // 1-1:2 are listed, but A03 isn't.
    resetControllerWith((R"({"drives": {"2": {"box": 2}}, "enclosures": {"1": )" + makeEnclosure("E1") + "}}").c_str());
    EXPECT_EQ(runPassAndGetDrivesOfEachCage(), "XY100-A01 1-1:2 | XY100-B01 2-1:2 | ");
    // Discards the changes up to now, so that the last check compares with the state that has both
    // enclosures.
    getChangedInstanceCounts();
    resetControllerWith(R"({"drives": {"2": {"box": 2}}, "enclosures": null})");
    EXPECT_EQ(runPassAndGetDrivesOfEachCage(), "XY100-B01 2-1:2 | ");
    resetControllerWith((R"({"drives": {"2": {"box": 2}}, "enclosures": {"1": )" + makeEnclosure("E2") + "}}").c_str());
    // The new cage is published after the one that remained, so the order is reversed. Both cages
    // have the box number 1, yet each contains drives of its own controller only.
    EXPECT_EQ(runPassAndGetDrivesOfEachCage(), "XY100-B01 2-1:2 | XY100-A01 1-1:2 | ");
    // Replacing the enclosure must leave no instance behind and lose none, so the counts are the
    // same as before the removal.
    EXPECT_EQ(getChangedInstanceCounts(), "");
}
