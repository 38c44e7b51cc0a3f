// The short pictures of the RAID controllers and their disks.
#include "RaidTest.h"

namespace {

class RaidView : public Raid {
protected:
    std::string view(std::string const& name) { return server("enumerate JQVC_VZ" + name + " --namespace root/cimv2"); }
    std::string namesOf(std::string const& name) { return selectProperties({"ElementName"}, view(name)); }
};

} // namespace

TEST_F(RaidView, ShowsAControllerAndItsDisks)
{
    resetControllerWith(R"({"fwVersion": "5.06", "drives": {"2": {"totalBlocks": 3145728}}})");
    EXPECT_EQ(getFirstInstance(view("Controller")), R"(instance of JQVC_VZController {
    CreationClassName = "JQVC_VZController";
    Name = "vmwControllerJQVZ1";
    ElementName = "JQ RX1 Controller : Slot 3 : JQVZ1";
    HealthState = 5;
};
)");
    EXPECT_EQ(getFirstInstance(view("ControllerFirmware")), R"(instance of JQVC_VZControllerFirmware {
    InstanceID = "VRT:Rilex Controller JQVZ1";
    ElementName = "Rilex Controller JQVZ1";
    Caption = "Rilex Controller JQVZ1 Firmware";
    Name = "Rilex Controller JQVZ1 Firmware";
    VersionString = "5.06";
    Manufacturer = "JQ";
};
)");
    EXPECT_EQ(getFirstInstance(view("Battery")), R"(instance of JQVC_VZBattery {
    CreationClassName = "JQVC_VZBattery";
    SystemCreationClassName = "ZMV_ComputerSystem";
    SystemName = "srv1";
    DeviceID = "Battery on JQVZ1";
    ElementName = "Battery on JQVZ1";
    HealthState = 5;
    BatteryStatus = 3;
};
)");
    EXPECT_EQ(view("StorageVolume"), R"(instance of JQVC_VZStorageVolume {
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
    EXPECT_EQ(getFirstInstance(view("StorageExtent")), R"(instance of JQVC_VZStorageExtent {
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
    EXPECT_THAT(namesOf("StorageExtent"),
                testing::HasSubstr("\"Disk 3 on JQVZ1 : Port 1I Box 1 Bay 3 : 1GB : Spare Disk\""));
}

TEST_F(RaidView, TellsTheHealthWithoutWaitingForAPass)
{
    view("Controller");
    struct {
        char const* facts;
        char const* name;
        char const* health;
        char const* trouble;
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
    for (auto const& [facts, name, health, trouble] : cases) {
        resetControllerWith("{}");
        auto const healthy = selectProperties({"ElementName"}, getFirstInstance(view(name)));
        resetControllerWith(facts);
        EXPECT_EQ(selectProperties({"ElementName"}, getFirstInstance(view(name))),
                  healthy.substr(0, healthy.size() - 3) + trouble + "\";\n")
            << facts;
        EXPECT_EQ(selectProperties({"HealthState"}, getFirstInstance(view(name))),
                  std::string("HealthState = ") + health + ";\n")
            << facts;
    }
}

TEST_F(RaidView, FollowsTheDrives)
{
    auto const drives = [&] {
        runPassAndGetAlerts();
        return getLastKeys(server("names JQVC_VZStorageExtent --namespace root/cimv2"));
    };
    std::string const others = " JQVC_VZStorageExtent-XY100-B01 JQVC_VZStorageExtent-2-1:2 ";
    EXPECT_EQ(drives(),
              "JQVC_VZStorageExtent-XY100-A01 JQVC_VZStorageExtent-1-1:2 JQVC_VZStorageExtent-XY100-A03" + others);

    resetControllerWith(R"({"drives": {"0": null}})");
    EXPECT_EQ(selectProperties({"ElementName"}, getFirstInstance(view("StorageExtent"))),
              "ElementName = \"Disk 1 on JQVZ1\";\n");
    EXPECT_EQ(drives(), "JQVC_VZStorageExtent-1-1:2 JQVC_VZStorageExtent-XY100-A03" + others);
    EXPECT_EQ(selectProperties({"Caption"}, getFirstInstance(view("StorageExtent"))),
              "Caption = \"Disk 1 on JQVZ1\";\n");
}

TEST_F(RaidView, FollowsTheVolumesAndNumbersTheirDrives)
{
    auto const volumes = [&] {
        runPassAndGetAlerts();
        return selectProperties({"DeviceID", "ElementName"}, view("StorageVolume"));
    };
    server(R"(set /failures '{"readRaidDrives": {"0b:00.0": 5}}')");
    EXPECT_EQ(volumes(), "DeviceID = \"JQVC_VZStorageVolume-L1\";\n"
                         "ElementName = \"Logical Volume 1 on JQVZ1 : RAID 1 : 0GB\";\n");
    server("set /failures '{}'");
    server("wait 31");
    EXPECT_EQ(volumes(), "DeviceID = \"JQVC_VZStorageVolume-L1\";\n"
                         "ElementName = \"Logical Volume 1 on JQVZ1 : RAID 1 : 0GB : Disk 1,2,3\";\n");

    resetControllerWith(R"({"drives": {"0": null}, "volumes": {"L 2": {"data": [2]}}})");
    EXPECT_EQ(volumes(), "DeviceID = \"JQVC_VZStorageVolume-L1\";\n"
                         "ElementName = \"Logical Volume 1 on JQVZ1 : RAID 1 : 0GB : Disk 1,2\";\n"
                         "DeviceID = \"JQVC_VZStorageVolume-L2\";\n"
                         "ElementName = \"Logical Volume 2 on JQVZ1 : Unknown : 0GB : Disk 2\";\n");

    resetControllerWith(R"({"volumes": {"L 1": null, "L 2": {"data": [2]}}})");
    EXPECT_EQ(selectProperties({"ElementName"}, getFirstInstance(view("StorageVolume"))),
              "ElementName = \"Logical Volume 1 on JQVZ1\";\n");
    EXPECT_EQ(volumes(), "DeviceID = \"JQVC_VZStorageVolume-L2\";\n"
                         "ElementName = \"Logical Volume 1 on JQVZ1 : Unknown : 0GB : Disk 3\";\n");
}

TEST_F(RaidView, HasABatteryOnlyWhereTheCacheHasOne)
{
    resetControllerWith(R"({"cacheHasBattery": 2})");
    EXPECT_EQ(namesOf("Battery"), "ElementName = \"Battery on JQVZ2\";\n");
}
