// Tests of the JQVC classes in the namespace root/cimv2, with which the RAID provider publishes a simplified view of
// the controllers.
#include "RaidTest.h"

namespace {

// Each test alters the first controller with resetControllerWith() and compares the text that the
// server prints for the view. Where a test calls runPassAndGetAlerts() matters: queries before it
// show what the view picks up at once, and queries after it show what changes only with a pass.
class RaidViewTest : public RaidTest {
protected:
    // Returns all instances of a JQVC class. `className` is the name of the class without the prefix "JQVC_VZ".
    std::string enumerateView(std::string const& className)
    {
        return server("enumerate JQVC_VZ" + className + " --namespace root/cimv2");
    }
    // Yields one line of the form ElementName = "...";\n per instance, so an exact comparison also
    // proves how many instances exist.
    std::string getElementNames(std::string const& className)
    {
        return selectProperties({"ElementName"}, enumerateView(className));
    }
};

} // namespace

TEST_F(RaidViewTest, PublishesControllerAndItsDevices)
{
    // 3145728 blocks of 512 bytes are about 1.6 GB, which the view must cut down to 1GB and not
    // round up to 2GB. Drive keys count from 0 while names count from 1, so key 2 is Disk 3.
    resetControllerWith(R"({"fwVersion": "5.06", "drives": {"2": {"totalBlocks": 3145728}}})");
    EXPECT_EQ(getFirstInstance(enumerateView("Controller")), R"(instance of JQVC_VZController {
    CreationClassName = "JQVC_VZController";
    Name = "vmwControllerJQVZ1";
    ElementName = "JQ RX1 Controller : Slot 3 : JQVZ1";
    HealthState = 5;
};
)");
    EXPECT_EQ(getFirstInstance(enumerateView("ControllerFirmware")), R"(instance of JQVC_VZControllerFirmware {
    InstanceID = "VRT:Rilex Controller JQVZ1";
    ElementName = "Rilex Controller JQVZ1";
    Caption = "Rilex Controller JQVZ1 Firmware";
    Name = "Rilex Controller JQVZ1 Firmware";
    VersionString = "5.06";
    Manufacturer = "JQ";
};
)");
    EXPECT_EQ(getFirstInstance(enumerateView("Battery")), R"(instance of JQVC_VZBattery {
    CreationClassName = "JQVC_VZBattery";
    SystemCreationClassName = "ZMV_ComputerSystem";
    SystemName = "srv1";
    DeviceID = "Battery on JQVZ1";
    ElementName = "Battery on JQVZ1";
    HealthState = 5;
    BatteryStatus = 3;
};
)");
    // The whole output is compared here instead of the first instance, so this also checks that no
    // other volume is published.
    EXPECT_EQ(enumerateView("StorageVolume"), R"(instance of JQVC_VZStorageVolume {
    CreationClassName = "JQVC_VZStorageVolume";
    SystemCreationClassName = "ZMV_ComputerSystem";
    SystemName = "srv1";
    DeviceID = "JQVC_VZStorageVolume-L1";
    ElementName = "Logical Volume 1 on JQVZ1 : RAID 1 : 0GB : Disk 1,2,3";
    HealthState = 5;
    BlockSize = 512;
    NumberOfBlocks = 900000;
};
)");
    // The name keeps the spaces of " A 01", but the DeviceID drops them and ends in A01.
    EXPECT_EQ(getFirstInstance(enumerateView("StorageExtent")), R"(instance of JQVC_VZStorageExtent {
    CreationClassName = "JQVC_VZStorageExtent";
    SystemCreationClassName = "ZMV_ComputerSystem";
    SystemName = "srv1";
    DeviceID = "JQVC_VZStorageExtent-XY100-A01";
    Caption = "Disk 1 on JQVZ1";
    ElementName = "Disk 1 on JQVZ1 : Port 1I Box 1 Bay 1 : 0GB : Data Disk";
    Name = " A 01";
    Primordial = true;
    HealthState = 5;
    BlockSize = 512;
    NumberOfBlocks = 1000000;
};
)");
    EXPECT_THAT(getElementNames("StorageExtent"),
                testing::HasSubstr("\"Disk 3 on JQVZ1 : Port 1I Box 1 Bay 3 : 1GB : Spare Disk\""));
}

TEST_F(RaidViewTest, UpdatesHealthWithoutWaitingForPass)
{
    // Queries the view once before any change, so that the cases run against a provider which has
    // already answered a request.
    enumerateView("Controller");
    // The same number can lead to different health for different devices: status 2 gives 10 for
    // the controller but 20 for the battery. Hexadecimal statuses are strings because JSON has no
    // hexadecimal numbers.
    struct {
        char const* changes; // of the first controller
        char const* className;
        char const* health;
        char const* endOfElementName; // describes the problem
    } const cases[] = {
        {R"({"operationalStatus": 2})", "Controller", "10", ""},
        {R"({"operationalStatus": 3})", "Controller", "20", ""},
        {R"({"operationalStatus": 4})", "Controller", "0", ""},
        {R"({"batteryStatus": 2})", "Battery", "20", ""},
        {R"({"batteryStatus": 3})", "Battery", "10", ""},
        {R"({"batteryStatus": 4})", "Battery", "0", ""},
        {R"({"volumes": {"L 1": {"status": 1}}})", "StorageVolume", "0", ""},
        {R"({"volumes": {"L 1": {"status": 3}}})", "StorageVolume", "20", " : Failed"},
        {R"({"volumes": {"L 1": {"status": "0x8004"}}})", "StorageVolume", "10", " : Interim Recovery"},
        {R"({"volumes": {"L 1": {"status": "0x800B"}}})", "StorageVolume", "10", ""},
        {R"({"drives": {"0": {"status": 2}}})", "StorageExtent", "10", " : Predictive Failure"},
        {R"({"drives": {"0": {"status": 3}}})", "StorageExtent", "20", " : Disk Error"},
        {R"({"drives": {"0": {"status": "0x8003"}}})", "StorageExtent", "0", ""},
    };
    for (auto const& [changes, className, health, endOfElementName] : cases) {
        // Goes back to the unmodified controller in each case, so that the healthy name is not
        // affected by the changes of the previous case.
        resetControllerWith("{}");
        auto const healthyName = selectProperties({"ElementName"}, getFirstInstance(enumerateView(className)));
        resetControllerWith(changes);
        // The healthy line ends with a quote, a semicolon and a newline. Cutting off these 3
        // characters lets the problem be appended inside the quotes, for example 0GB : Data Disk :
        // Disk Error. No pass runs between the change and this query.
        EXPECT_EQ(selectProperties({"ElementName"}, getFirstInstance(enumerateView(className))),
                  healthyName.substr(0, healthyName.size() - 3) + endOfElementName + "\";\n")
            << changes;
        EXPECT_EQ(selectProperties({"HealthState"}, getFirstInstance(enumerateView(className))),
                  std::string("HealthState = ") + health + ";\n")
            << changes;
    }
}

TEST_F(RaidViewTest, UpdatesDrivesInNextPass)
{
    // The alerts are dropped, since only the effect of the pass on the list of drives matters. The
    // keys come separated by spaces, with one more space at the end.
    auto const runPassAndGetDrives = [&] {
        runPassAndGetAlerts();
        return getLastKeys(server("names JQVC_VZStorageExtent --namespace root/cimv2"));
    };
    std::string const otherDrives = " JQVC_VZStorageExtent-XY100-B01 JQVC_VZStorageExtent-2-1:2 ";
    EXPECT_EQ(runPassAndGetDrives(),
              "JQVC_VZStorageExtent-XY100-A01 JQVC_VZStorageExtent-1-1:2 JQVC_VZStorageExtent-XY100-A03" + otherDrives);

    // Null removes the drive. Until the next pass its instance stays in the view, but its name
    // shrinks to the part without location, size and role.
    resetControllerWith(R"({"drives": {"0": null}})");
    EXPECT_EQ(selectProperties({"ElementName"}, getFirstInstance(enumerateView("StorageExtent"))),
              "ElementName = \"Disk 1 on JQVZ1\";\n");
    EXPECT_EQ(runPassAndGetDrives(), "JQVC_VZStorageExtent-1-1:2 JQVC_VZStorageExtent-XY100-A03" + otherDrives);
    // Disk 1 is now another drive: the one with the key 1-1:2 has moved up from the second place.
    // Numbers follow the position in the list, while the DeviceID stays with the drive.
    EXPECT_EQ(selectProperties({"Caption"}, getFirstInstance(enumerateView("StorageExtent"))),
              "Caption = \"Disk 1 on JQVZ1\";\n");
}

TEST_F(RaidViewTest, UpdatesVolumesAndNumbersOfTheirDrivesInNextPass)
{
    auto const runPassAndGetVolumes = [&] {
        runPassAndGetAlerts();
        return selectProperties({"DeviceID", "ElementName"}, enumerateView("StorageVolume"));
    };
    // When the drives cannot be read, the volume must still be published, just without the list of
    // its disks.
    server(R"(set /failures '{"readRaidDrives": {"0b:00.0": 5}}')");
    EXPECT_EQ(runPassAndGetVolumes(), "DeviceID = \"JQVC_VZStorageVolume-L1\";\n"
                                      "ElementName = \"Logical Volume 1 on JQVZ1 : RAID 1 : 0GB\";\n");
    server("set /failures '{}'");
    server("wait 31");
    EXPECT_EQ(runPassAndGetVolumes(), "DeviceID = \"JQVC_VZStorageVolume-L1\";\n"
                                      "ElementName = \"Logical Volume 1 on JQVZ1 : RAID 1 : 0GB : Disk 1,2,3\";\n");

    // Without drive 0 the remaining drives 1 and 2 become Disk 1 and Disk 2, so the volume L 2
    // with data [2] is shown on Disk 2.
    resetControllerWith(R"({"drives": {"0": null}, "volumes": {"L 2": {"data": [2]}}})");
    EXPECT_EQ(runPassAndGetVolumes(), "DeviceID = \"JQVC_VZStorageVolume-L1\";\n"
                                      "ElementName = \"Logical Volume 1 on JQVZ1 : RAID 1 : 0GB : Disk 1,2\";\n"
                                      "DeviceID = \"JQVC_VZStorageVolume-L2\";\n"
                                      "ElementName = \"Logical Volume 2 on JQVZ1 : Unknown : 0GB : Disk 2\";\n");

    // Changes apply to the initial state and do not add up: drive 0 is back, so the same data [2]
    // now means Disk 3.
    resetControllerWith(R"({"volumes": {"L 1": null, "L 2": {"data": [2]}}})");
    EXPECT_EQ(selectProperties({"ElementName"}, getFirstInstance(enumerateView("StorageVolume"))),
              "ElementName = \"Logical Volume 1 on JQVZ1\";\n");
    // With L 1 gone, L 2 takes over the number 1 in the name but keeps its DeviceID.
    EXPECT_EQ(runPassAndGetVolumes(), "DeviceID = \"JQVC_VZStorageVolume-L2\";\n"
                                      "ElementName = \"Logical Volume 1 on JQVZ1 : Unknown : 0GB : Disk 3\";\n");
}

TEST_F(RaidViewTest, PublishesBatteryOnlyIfCacheHasOne)
{
    // Only the first controller is changed, so the battery of the second one must remain as the
    // single instance, even without a pass.
    resetControllerWith(R"({"cacheHasBattery": 2})");
    EXPECT_EQ(getElementNames("Battery"), "ElementName = \"Battery on JQVZ2\";\n");
}
