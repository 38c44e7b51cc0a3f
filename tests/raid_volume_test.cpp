// Tests of the instances that the RAID provider publishes for volumes and storage pools.
#include "RaidTest.h"

// The two helpers reduce the server's text output to short strings of keys, so that one
// expectation covers a whole set of associations and fails for surplus ones as well as missing
// ones. The tests change the simulated controllers, run a pass and then query, because the queries
// show what has been published, not the current state of the controllers.
class RaidVolumeTest : public RaidTest {
protected:
    // Finds the instances that are associated with the instance at a path, and returns the last key of each of them.
    // `associationClass` is the name of the association class without the prefix "ZMV_VZ".
    std::string getAssociatedKeys(std::string const& path, std::string const& associationClass)
    {
        // Instance IDs such as "ZMV_VZStorageRedundancySet-L 1" contain a space. The single quotes
        // keep such a path together as one argument.
        return getLastKeys(server("associatornames '" + path + "' ZMV_VZ" + associationClass));
    }

    // Returns a pair for each instance of an association class, such as "A03>A01 ". The pair contains the last keys of
    // the two associated instances. `associationClass` is the name of the class without the prefix "ZMV_VZ".
    std::string getAssociatedPairs(std::string const& associationClass)
    {
        std::istringstream lines(enumerate("ZMV_VZ" + associationClass));
        std::string pairs;
        for (std::string line; std::getline(lines, line);) {
            // Keeps just the property lines whose value is an object path. This skips the header
            // and the closing line of an instance, and properties such as SpaceConsumed.
            if (line.find("= \"//") == std::string::npos)
                continue;
            // The quotes around a key are escaped within the path. In a line that ends with
            // A03\""; this finds the backslash after A03, because the plain quote that ends the
            // whole value doesn't match.
            auto const end = line.rfind("\\\"");
            // The search goes backwards from the character before that backslash and so finds the
            // quote that opens the last key. If a path has several keys, the others are ignored.
            auto const begin = line.rfind('"', end - 1) + 1;
            // The end of the string tells which half of a pair comes next. With the keys A03 and
            // A01, the string grows from "" to "A03>" and then to "A03>A01 ". This requires
            // exactly two paths for each instance; a third one would shift all pairs after it.
            pairs += line.substr(begin, end - begin) + (pairs.empty() || pairs.back() == ' ' ? '>' : ' ');
        }
        return pairs;
    }
};

TEST_F(RaidVolumeTest, PublishesStoragePools)
{
    // A block has 512 bytes here. The 2000 blocks of drive 3 raise the managed space by 1,024,000
    // bytes to 513,024,000, and its 1500 remaining blocks are the remaining space of 768,000
    // bytes.
    resetControllerWith(R"({"drives": {"3": {"box": 1, "bay": 4, "totalBlocks": 2000, "remainingBlocks": 1500}}})");
    runPassAndGetAlerts();
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_VZPrimordialPool")), R"(instance of ZMV_VZPrimordialPool {
    InstanceID = "ZMV_VZPrimordialPool-1";
    ElementName = "Rilex in Slot=3: Primordial Pool";
    PoolID = "P123ABC";
    TotalManagedSpace = 513024000;
    RemainingManagedSpace = 768000;
};
)");
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_VZStoragePool")), R"(instance of ZMV_VZStoragePool {
    InstanceID = "ZMV_VZStoragePool-1-1";
    ElementName = "Rilex in Slot=3: Array 1";
    PoolID = "P123ABC:1";
    TotalManagedSpace = 513024000;
    RemainingManagedSpace = 768000;
};
)");
    // There is one value for the storage pool of each controller. The first is the managed space
    // without the remaining space, 513,024,000 - 768,000 = 512,256,000. The second controller has
    // a pool from which nothing is consumed.
    EXPECT_EQ(selectProperties({"SpaceConsumed"}, enumerate("ZMV_VZPrimordialPoolStoragePool")),
              "SpaceConsumed = 512256000;\nSpaceConsumed = 0;\n");
    // The volume accounts for 512,000,000 bytes. The other 256,000 bytes that are consumed from
    // the pool are the 2000 - 1500 = 500 used blocks of drive 3.
    EXPECT_EQ(selectProperties({"SpaceConsumed"}, enumerate("ZMV_VZStoragePoolStorageVolume")),
              "SpaceConsumed = 512000000;\n");
    EXPECT_EQ(countAssociatedInstances(getPath("ZMV_VZPrimordialPool")),
              "1 VZArraySystem, 1 VZStorageCapabilities, 1 VZStoragePool");
    // The two extents are the data drives of the volume. The spare drive and drive 3 aren't
    // associated with the pool, although drive 3 contributes to its space.
    EXPECT_EQ(countAssociatedInstances(getPath("ZMV_VZStoragePool")),
              "1 VZArraySystem, 1 VZPrimordialPool, 1 VZStorageCapabilities, 2 VZStorageExtent, 1 VZStorageVolume");
    // The pool of the second controller has neither extents nor volumes, but it must be published
    // with its other associations all the same.
    EXPECT_EQ(countAssociatedInstances(getPath("ZMV_VZStoragePool", 1)),
              "1 VZArraySystem, 1 VZPrimordialPool, 1 VZStorageCapabilities");
}

TEST_F(RaidVolumeTest, PublishesRedundancyThatDrivesAllow)
{
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_VZStorageCapabilities")), R"(instance of ZMV_VZStorageCapabilities {
    InstanceID = "ZMV_VZStorageCapabilities-1";
    ElementName = "Rilex in Slot 3";
    ElementType = 5;
    DeltaReservationDefault = 0;
    DeltaReservationMax = 0;
    DeltaReservationMin = 0;
    DataRedundancyDefault = 2;
    DataRedundancyMax = 2;
    DataRedundancyMin = 1;
    NoSinglePointOfFailure = true;
    NoSinglePointOfFailureDefault = true;
    PackageRedundancyDefault = 1;
    PackageRedundancyMax = 1;
    PackageRedundancyMin = 0;
};
)");
    EXPECT_EQ(selectProperties({"InstanceID", "ElementName"}, enumerate("ZMV_VZStorageCapabilities")),
              R"(InstanceID = "ZMV_VZStorageCapabilities-1";
ElementName = "Rilex in Slot 3";
InstanceID = "ZMV_VZStorageCapabilities-1-1";
ElementName = "Rilex in Slot 3: Array 1";
InstanceID = "ZMV_VZStorageCapabilities-2";
ElementName = "Rilex in Slot 4";
InstanceID = "ZMV_VZStorageCapabilities-2-1";
ElementName = "Rilex in Slot 4: Array 1";
)");
    // Each case lists the data drives of the volume L 1 and the values expected for the
    // controller. The maximum data redundancy doesn't grow steadily with the drives: it is 2 for
    // the two drives of the default setup above, 1 for three drives and 2 again for six.
    struct {
        char const* drives;
        int dataRedundancy;
        bool hasNoSinglePointOfFailure;
        int packageRedundancy;
    } const cases[] = {
        {"[]", 2, false, 0}, {"[0]", 1, false, 0}, {"[0, 1, 3]", 1, true, 1}, {"[0, 1, 3, 4, 5, 6]", 2, true, 2}};
    for (auto const& [drives, dataRedundancy, hasNoSinglePointOfFailure, packageRedundancy] : cases) {
        // The same four drives are added in each case, so the differences between the results come
        // from the drives that the volume uses and not from those that the controller has. The
        // lists leave out drive 2 because it is the spare drive.
        resetControllerWith((R"({"drives": {"3": {"bay": 4}, "4": {"bay": 5}, "5": {"bay": 6}, "6": {"bay": 7}},
                      "volumes": {"L 1": {"data": )" +
                             std::string(drives) + "}}}")
                                .c_str());
        runPassAndGetAlerts();
        EXPECT_EQ(selectProperties({"DataRedundancyMax", "NoSinglePointOfFailure", "PackageRedundancyMax"},
                                   getFirstInstance(enumerate("ZMV_VZStorageCapabilities"))),
                  "DataRedundancyMax = " + std::to_string(dataRedundancy) +
                      ";\nNoSinglePointOfFailure = " + (hasNoSinglePointOfFailure ? "true" : "false") +
                      ";\nPackageRedundancyMax = " + std::to_string(packageRedundancy) + ";\n")
            << drives;
    }
}

TEST_F(RaidVolumeTest, PublishesStorageSetting)
{
    EXPECT_EQ(enumerate("ZMV_VZStorageSetting"), R"(instance of ZMV_VZStorageSetting {
    InstanceID = "ZMV_VZStorageSetting-L 1";
    ChangeableType = 0;
    DeltaReservationGoal = 0;
    DeltaReservationMax = 0;
    DeltaReservationMin = 0;
    ElementName = "RAID 1";
    NoSinglePointOfFailure = true;
    DataRedundancyGoal = 2;
    DataRedundancyMax = 2;
    DataRedundancyMin = 2;
    PackageRedundancyGoal = 1;
    PackageRedundancyMax = 1;
    PackageRedundancyMin = 1;
};
)");
    // The association between a volume and its setting marks the setting as both the current one
    // and the default.
    EXPECT_EQ(selectProperties({"IsCurrent", "IsDefault"}, enumerate("ZMV_VZStorageVolumeStorageSetting")),
              "IsCurrent = 1;\nIsDefault = 1;\n");
    EXPECT_EQ(
        selectProperties({"DeviceAccess", "DeviceNumber"}, enumerate("ZMV_VZSCSIProtocolControllerStorageVolume")),
        "DeviceAccess = 2;\nDeviceNumber = \"0\";\n");

    // Tolerance 10 is RAID 1 with three copies of the data. Nevertheless, the suite publishes the DataRedundancy 2 for
    // such a volume. The setting of the volume lacks DataRedundancyGoal, PackageRedundancyMin and similar properties.
    resetControllerWith(R"({"volumes": {"L 1": {"tolerance": 10}}})");
    runPassAndGetAlerts();
    EXPECT_EQ(selectProperties({"NoSinglePointOfFailure", "DataRedundancy"}, enumerate("ZMV_VZStorageVolume")),
              "NoSinglePointOfFailure = true;\nDataRedundancy = 2;\n");
    // Properties that an instance lacks don't appear in the selection. The single line of the
    // result therefore proves that the other two properties are missing and not just zero.
    EXPECT_EQ(selectProperties({"NoSinglePointOfFailure", "DataRedundancyGoal", "PackageRedundancyMin"},
                               enumerate("ZMV_VZStorageSetting")),
              "NoSinglePointOfFailure = true;\n");
}

// A drive fails, and the spare drive takes its place. Then the failed drive is replaced by a new drive. Later, the
// volume loses its spare drive.
TEST_F(RaidVolumeTest, UpdatesRedundancySetWhenSpareDriveIsUsed)
{
    EXPECT_EQ(enumerate("ZMV_VZStorageRedundancySet"), R"(instance of ZMV_VZStorageRedundancySet {
    InstanceID = "ZMV_VZStorageRedundancySet-L 1";
    ElementName = "Storage Redundancy Set";
    RedundancyStatus = 2;
    LoadBalanceAlgorithm = 2;
    MinNumberNeeded = 0;
    MaxNumberSupported = 0;
    TypeOfSet = {5};
};
)");
    // The changes of each step apply to the default setup and not to the result of the step
    // before. The published instances do carry over, however, so the order matters: a missing
    // drive 2 gives status 4 while a redundancy set exists, but no set at all after the set has
    // been removed.
    struct {
        char const* changes; // of the first controller
        char const* redundancyStatus;
        char const* dataDrives;
        char const* spareDrives;
        // The key of an entry in "spares" is the spare drive and its value is the drive that it
        // replaces. Thus {"2": 0} becomes "XY100-A03>XY100-A01 ". There is no pair once drive 0 is
        // gone, and just one if two volumes share both drives.
        char const* replacements; // pairs of a spare drive and the failed drive that it replaces
    } const steps[] = {
        {"{}", "2", "XY100-A01 1:2 ", "XY100-A03 ", ""},
        {R"({"volumes": {"L 1": {"spares": {"2": 0}}}})", "4", "XY100-A01 1:2 ", "XY100-A03 ", "XY100-A03>XY100-A01 "},
        // A second volume on the same drives has the same spare drive.
        {R"({"volumes": {"L 1": {"spares": {"2": 0}}, "L 2": {"data": [0, 1], "spares": {"2": 0}}}})", "4",
         "XY100-A01 1:2 ", "XY100-A03 ", "XY100-A03>XY100-A01 "},
        {R"({"drives": {"0": null}, "volumes": {"L 1": {"spares": {"2": 0}}}})", "4", "1:2 ", "XY100-A03 ", ""},
        {R"({"drives": {"0": {"serialNumber": "A09"}}})", "2", "XY100-A09 1:2 ", "XY100-A03 ", ""},
        {R"({"drives": {"2": null}})", "4", "XY100-A01 1:2 ", "", ""},
        {R"({"volumes": {"L 1": {"spares": null}}})", "", "", "", ""},
        // There is no new redundancy set while the spare drive is missing.
        {R"({"drives": {"2": null}})", "", "", "", ""},
        {"{}", "2", "XY100-A01 1:2 ", "XY100-A03 ", ""},
        {R"({"volumes": {"L 1": null}})", "", "", "", ""},
    };
    for (auto const& [changes, redundancyStatus, dataDrives, spareDrives, replacements] : steps) {
        resetControllerWith(changes);
        runPassAndGetAlerts();
        // An empty status stands for a step in which no redundancy set may exist.
        std::string const expected(redundancyStatus);
        EXPECT_EQ(selectProperties({"RedundancyStatus"}, getFirstInstance(enumerate("ZMV_VZStorageRedundancySet"))),
                  expected.empty() ? "" : "RedundancyStatus = " + expected + ";\n")
            << changes;
        // This is checked even in steps without a redundancy set, so that pairs left over from an
        // earlier step are noticed.
        EXPECT_EQ(getAssociatedPairs("SpareExtentStorageExtent"), replacements) << changes;
        if (expected.empty())
            continue;
        auto const set = getPath("ZMV_VZStorageRedundancySet");
        EXPECT_EQ(getAssociatedKeys(set, "StorageRedundancySetStorageExtent"), dataDrives) << changes;
        EXPECT_EQ(getAssociatedKeys(set, "SpareExtentStorageRedundancySet"), spareDrives) << changes;
        // The volume and its pool must have the same extents as the redundancy set. The spare
        // drive isn't among them, even while it replaces a data drive.
        EXPECT_EQ(getAssociatedKeys(getPath("ZMV_VZStorageVolume"), "StorageExtentStorageVolume"), dataDrives)
            << changes;
        EXPECT_EQ(getAssociatedKeys(getPath("ZMV_VZStoragePool"), "StoragePoolStorageExtent"), dataDrives) << changes;
    }
}

// The IDs of redundancy sets contain the serial numbers of their volumes. Volumes without serial numbers must have
// different redundancy sets, too.
TEST_F(RaidVolumeTest, PublishesOwnRedundancySetForEachVolume)
{
    // L 1 keeps the spare drive of the default setup and L 3 names it explicitly, while L 2 has
    // none. All three lack the serial number that would otherwise tell their redundancy sets
    // apart.
    resetControllerWith(
        R"({"volumes": {"L 1": {"serialNumber": "", "data": [0]}, "L 2": {"serialNumber": "", "data": [1]},
                             "L 3": {"serialNumber": "", "data": [1], "spares": {"2": 1}}}})");
    // A volume on the second controller shows that the IDs also differ between controllers.
    server(R"(set /raid/0c:00.0/volumes '{"M": {"serialNumber": "", "data": [0], "spares": {"1": null}}}')");
    runPassAndGetAlerts();
    EXPECT_EQ(getLastKeys(server("names ZMV_VZStorageVolume")), "1-0 1-1 1-2 2-0 ");
    // The IDs fall back to the keys of the volumes, such as 1-2 for the third volume of the first
    // controller. There is no pair for 1-1, because L 2 has no spare drive.
    EXPECT_EQ(getAssociatedPairs("SpareExtentStorageRedundancySet"),
              "ZMV_VZStorageRedundancySet-1-0>XY100-A03 ZMV_VZStorageRedundancySet-1-2>XY100-A03 "
              "ZMV_VZStorageRedundancySet-2-0>1:2 ");
}

TEST_F(RaidVolumeTest, UpdatesAssociationsWhenDataDriveAndSpareDriveAreSwapped)
{
    // The path is taken before the swap and used after it, so the test also requires that the
    // redundancy set keeps its ID.
    auto const set = getPath("ZMV_VZStorageRedundancySet");
    EXPECT_EQ(server(R"(set /raid/0b:00.0/volumes '{"L 1": {"data": [0, 2], "spares": {"1": null}}}')"), "");
    runPassAndGetAlerts();
    // Drive 0 stays a data drive, while drives 1 and 2 change their roles within a single pass.
    // Each association must lose the old drive and gain the new one.
    EXPECT_EQ(getAssociatedKeys(set, "StorageRedundancySetStorageExtent"), "XY100-A01 XY100-A03 ");
    EXPECT_EQ(getAssociatedKeys(set, "SpareExtentStorageRedundancySet"), "1:2 ");
    EXPECT_EQ(getAssociatedKeys(getPath("ZMV_VZStoragePool"), "StoragePoolStorageExtent"), "XY100-A01 XY100-A03 ");
    EXPECT_EQ(getAssociatedKeys(getPath("ZMV_VZStorageVolume"), "StorageExtentStorageVolume"), "XY100-A01 XY100-A03 ");
}

TEST_F(RaidVolumeTest, RemovesAllInstancesOfDeletedVolume)
{
    // This call only sets the starting point, since the counts are relative to the previous call.
    getChangedInstanceCounts();
    resetControllerWith(R"({"volumes": {"L 1": null}})");
    runPassAndGetAlerts();
    // The drive remains, but no volume, storage pool or redundancy set is associated with it any
    // longer.
    EXPECT_EQ(countAssociatedInstances(getPath("ZMV_VZStorageExtent")),
              "1 VZArraySystem, 1 VZDiskDrive, 1 VZISASSCSIProtocolEndpoint, 1 VZTSASSCSIProtocolEndpoint");
    // Add the volume again. If its deletion had left any instances behind, there would now be more instances than
    // before.
    resetControllerWith("{}");
    runPassAndGetAlerts();
    EXPECT_EQ(getChangedInstanceCounts(), "");
}

TEST_F(RaidVolumeTest, AssociatesCacheVolumesWithCachedVolumes)
{
    // This volume is on another controller, but has the same related LUN as volumes in the steps
    // below. It must not appear in any pair.
    server("set /raid/0c:00.0/volumes '{\"M 1\": {\"relatedLUN\": 2}}'");
    // A pair needs a volume whose related LUN is that of a volume of type 3 on the same
    // controller. LUNs count from 0, so 2 means L 3. In the first step, L 4 refers to L 2, which
    // isn't a cache volume, and L 3 refers to itself; neither yields a pair. In the last step, no
    // volume has the LUN 1.
    struct {
        char const* volumes;
        char const* associatedPairs; // of a cache volume and a cached volume
    } const steps[] = {
        {R"("L 1": {"relatedLUN": 2}, "L 2": {"relatedLUN": 2}, "L 3": {"logicalVolumeType": 3, "relatedLUN": 2},
            "L 4": {"relatedLUN": 1})",
         "L%203>L%201 L%203>L%202 "},
        {R"("L 1": {"relatedLUN": 1}, "L 2": {"relatedLUN": 2}, "L 3": {"logicalVolumeType": 3}, "L 4": {})",
         "L%203>L%202 "},
        {R"("L 1": {"relatedLUN": 1}, "L 2": {"relatedLUN": 2}, "L 3": {}, "L 4": {})", ""},
        {R"("L 1": {"relatedLUN": 1}, "L 2": {"logicalVolumeType": 3}, "L 3": {}, "L 4": {})", "L%202>L%201 "},
        {R"("L 1": {"relatedLUN": 1})", ""},
    };
    for (auto const& [volumes, associatedPairs] : steps) {
        resetControllerWith((R"({"volumes": {)" + std::string(volumes) + "}}").c_str());
        runPassAndGetAlerts();
        EXPECT_EQ(getAssociatedPairs("CacheVolumeStorageVolume"), associatedPairs) << volumes;
    }
}

TEST_F(RaidVolumeTest, PublishesDeviceNumberOfEachVolume)
{
    auto const runPassAndGetNumbers = [&] {
        runPassAndGetAlerts();
        return selectProperties({"DeviceNumber"}, enumerate("ZMV_VZSCSIProtocolControllerStorageVolume"));
    };
    resetControllerWith(R"({"volumes": {"L 2": {}}})");
    EXPECT_EQ(runPassAndGetNumbers(), "DeviceNumber = \"0\";\nDeviceNumber = \"1\";\n");
    // After L 1 is removed, the two remaining volumes have the numbers 0 and 1 again. The numbers
    // follow the volumes that exist now, so the published ones must be updated and no gap remains.
    resetControllerWith(R"({"volumes": {"L 1": null, "L 2": {}, "L 3": {}}})");
    EXPECT_EQ(runPassAndGetNumbers(), "DeviceNumber = \"0\";\nDeviceNumber = \"1\";\n");
}
