// Tests of the instances that the RAID provider publishes for each controller.
#include "RaidTest.h"

#include "findReplacedFunction.h"
#include "realTimeLimits.h"

#include <Clock.h>
#include <hostTime.h>
#include <raid.h>

#include <atomic>
#include <future>

using std::chrono::milliseconds;
using std::chrono::minutes;

using RaidControllerTest = RaidTest;

namespace {

std::atomic<minutes> readingDelay{};
std::atomic<bool> areLightsHanging = false;

} // namespace

// Replaces the function of the library ZMVHost. The threads that read the simulated hardware use another clock, so they
// keep sleeping if a test changes `readingDelay`.
milliseconds host::getMonotonicMilliseconds()
{
    return std::chrono::duration_cast<milliseconds>(machine::Clock::current().now() + readingDelay.load());
}

// Replaces the function of the library ZMVHost. Waits while the lights hang, and then calls the original function.
int host::startRaidBlinking(pcidev_t const& address, RaidDriveSet const& drives, uint32_t tenthsOfSeconds)
{
    areLightsHanging.wait(true);
    return findReplacedFunction(host::startRaidBlinking)(address, drives, tenthsOfSeconds);
}

TEST_F(RaidControllerTest, PublishesPortsPackageAndLocation)
{
    resetControllerWith(R"({"status": 3, "operationalStatus": 2, "fwVersion": "5.06"})");
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_VZPortController")), R"(instance of ZMV_VZPortController {
    CreationClassName = "ZMV_VZPortController";
    SystemCreationClassName = "ZMV_VZArraySystem";
    SystemName = "P123ABC";
    DeviceID = "P123ABC";
    ElementName = "Rilex in Slot=3";
    HealthState = 10;
    OperationalStatus = {3};
    StatusDescriptions = {"Port controller Degraded"};
    EnabledState = 5;
    RequestedState = 12;
    EnabledDefault = 2;
    ControllerType = 1;
    OtherControllerType = "SAS/SATA";
};
)");
    EXPECT_EQ(selectProperties({"PortType", "OperationalStatus", "StatusDescriptions"},
                               getFirstInstance(enumerate("ZMV_VZDAPort"))),
              R"(PortType = 82;
OperationalStatus = {6};
StatusDescriptions = {"Array port Failed"};
)");
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_VZArraySystemLocation")), R"(instance of ZMV_VZArraySystemLocation {
    Name = "PCISLOT-3";
    PhysicalPosition = "3";
    Caption = "Rilex in Slot=3";
    Description = "Rilex in Slot=3";
    ElementName = "Rilex in Slot=3";
    ElementLocationTag = "Slot=3";
    ElementLocationTagDesc = 23;
    LocationInformation = {"3"};
    LocationInfoDesc = {3};
};
)");
    EXPECT_EQ(countAssociatedInstances(getPath("ZMV_VZPortController")),
              "1 ComputerSystem, 1 VZArraySystem, 2 VZISASPort, 1 VZPhysicalPackage");
    EXPECT_EQ(countAssociatedInstances(getPath("ZMV_VZPhysicalPackage")),
              "1 VZArrayControllerPhysicalPackage, 1 VZArraySystem, 1 "
              "VZArraySystemLocation, 1 VZPortController, 1 VZProduct, 1 VZStorageEnclosure");
    EXPECT_THAT(getPath("ZMV_VZPortControllerPCIDevice"), testing::HasSubstr("VRT:ZMV_PCIDevice:0000:0b:00.0"));
}

// The firmware version is also a key of the class ZMV_VZProduct. So the path of its instance must change, too.
TEST_F(RaidControllerTest, UpdatesFirmwareVersionInNextPass)
{
    resetControllerWith(R"({"fwVersion": "5.06"})");
    runPassAndGetAlerts();
    EXPECT_EQ(selectProperties({"VersionString", "MajorVersion", "MinorVersion"},
                               getFirstInstance(enumerate("ZMV_VZFirmware"))),
              R"(VersionString = "5.06";
MajorVersion = 5;
MinorVersion = 6;
)");
    resetControllerWith(R"({"fwVersion": "6.x"})");
    runPassAndGetAlerts();
    EXPECT_EQ(selectProperties({"VersionString", "MajorVersion"}, getFirstInstance(enumerate("ZMV_VZFirmware"))),
              "VersionString = \"6.x\";\n");
    EXPECT_THAT(getPath("ZMV_VZProduct"), testing::EndsWith("Version=\"6.x\""));
    EXPECT_EQ(countAssociatedInstances(getPath("ZMV_VZProduct")), "1 VZPhysicalPackage");
}

TEST_F(RaidControllerTest, PublishesLicenses)
{
    resetControllerWith(R"({"licenses": [
        {"name": "Cache", "identityInfoType": "T", "identityInfoValue": "V", "version": "0x33", "licenseType": 2,
         "installDate": "2012-05-17", "status": 4},
        {"name": "Move", "version": 0, "installDate": "2012-05-17"},
        {"name": "Grow", "version": 1, "installDate": "2012-05-17", "status": 1}]})");
    EXPECT_EQ(getLastKeys(server("names ZMV_VZLicense")),
              "VRT:ZMV_VZArrayController-1,ZMV_VZLicense-1 VRT:ZMV_VZArrayController-1,ZMV_VZLicense-2 "
              "VRT:ZMV_VZArrayController-1,ZMV_VZLicense-3 ");
    EXPECT_EQ(selectProperties({"Name", "VersionString", "MajorVersion", "HealthState", "OperationalStatus",
                                "StatusDescriptions", "InstallDate", "LicenseType"},
                               enumerate("ZMV_VZLicense")),
              R"(Name = "Cache";
VersionString = "3";
MajorVersion = 3;
HealthState = 10;
OperationalStatus = {15, 32770};
StatusDescriptions = {"License Key Status:Dormant", "Key Expired"};
InstallDate = "20120517000000.000000+000";
LicenseType = 2;
Name = "Move";
VersionString = "";
HealthState = 0;
OperationalStatus = {0, NULL};
StatusDescriptions = {"License Key Status:Unknown", NULL};
InstallDate = "20120517000000.000000+000";
LicenseType = 0;
Name = "Grow";
VersionString = "1";
MajorVersion = 1;
HealthState = 5;
OperationalStatus = {2, 32768};
StatusDescriptions = {"License Key Status:OK", "Duplicate Feature Name"};
InstallDate = "20120517000000.000000+000";
LicenseType = 0;
)");
    EXPECT_EQ(countAssociatedInstances(getPath("ZMV_VZLicense", 1)), "1 VZArrayController");
}

TEST_F(RaidControllerTest, PublishesLicensesOnceTheyCanBeRead)
{
    resetControllerWith(R"({"licenses": [{"name": "Cache", "installDate": "0000-00-00"}]})");
    server("set /failures/readRaidLicenses '{\"*\": 5}'");
    EXPECT_EQ(countInstances("ZMV_VZLicense"), 0);
    server("set /failures '{}'");
    server("wait 31");
    runPassAndGetAlerts();
    EXPECT_EQ(countInstances("ZMV_VZLicense"), 1);
    resetControllerWith("{}");
    runPassAndGetAlerts();
    EXPECT_EQ(countInstances("ZMV_VZLicense"), 1);
}

// A controller may report its serial number late. Until then, the provider gives the controller a substitute name. If
// the serial number then turns out to be that of another controller, the controller keeps the substitute name.
TEST_F(RaidControllerTest, UpdatesNamesWhenSerialNumberBecomesKnown)
{
    auto const getNamesAndSerialNumbers = [&] {
        std::string names;
        for (auto const* className : {"ZMV_VZArraySystem", "ZMV_VZPhysicalPackage", "ZMV_VZPortController"})
            names += getLastKeys(server(std::string("names ") + className));
        return names + selectProperties({"SerialNumber"}, enumerate("ZMV_VZPhysicalPackage"));
    };
    resetControllerWith(R"({"serialNumber": null})");
    server("set /raid/0c:00.0/serialNumber '\"P123 ABC\"'");
    server("subscribe");
    runPassAndGetAlerts();
    auto const makeSubstituteName = [](char const* address) {
        return std::string("NoSerialNum0000") + address + "0000 ";
    };
    auto const firstNames = makeSubstituteName("0b") + "P123ABC ";
    EXPECT_EQ(getNamesAndSerialNumbers(), firstNames + firstNames + firstNames + "SerialNumber = \"P123ABC\";\n");

    resetControllerWith("{}"); // Both controllers now report the same serial number.
    runPassAndGetAlerts();
    EXPECT_EQ(getNamesAndSerialNumbers(), firstNames + firstNames + firstNames + "SerialNumber = \"P123ABC\";\n");

    getChangedInstanceCounts();
    resetControllerWith(R"({"serialNumber": "P9", "drives": {"0": {"status": 3}}})");
    EXPECT_EQ(runPassAndGetEvents(), "202 trap 3046 flags 16 status 3");
    EXPECT_EQ(runPassAndGetEvents(), "");
    std::string const newNames = "P9 P123ABC ";
    EXPECT_EQ(getNamesAndSerialNumbers(),
              newNames + newNames + newNames + "SerialNumber = \"P9\";\nSerialNumber = \"P123ABC\";\n");
    EXPECT_EQ(getChangedInstanceCounts(), "");
    resetControllerWith(R"({"serialNumber": null})"); // The controller temporarily reports no serial number.
    runPassAndGetAlerts();
    EXPECT_THAT(getNamesAndSerialNumbers(), testing::StartsWith(newNames + newNames));
}

// The paths of volumes and drives contain the serial number of their controller. If this number changes in a pass, the
// alerts of this pass must already contain the new paths.
TEST(RaidAlertTest, ContainsNewSerialNumberOfController)
{
    for (bool const isFirstPass : {true, false}) {
        auto rack = raidRack;
        auto& controller = rack["raid"]["0b:00.0"];
        controller.erase("serialNumber");
        controller["volumes"]["L 1"]["status"] = 3;
        Server server(rack);
        server("subscribe");
        server("names ZMV_VZArraySystem");
        if (!isFirstPass) {
            server("pass ZMVRilex");
            EXPECT_EQ(summarizeEvents(server("alerts")), "102 trap 3034 flags 16 status 3");
        }
        controller["serialNumber"] = "P9";
        controller["operationalStatus"] = 3;
        controller["drives"]["0"]["status"] = 3;
        server("set /raid/0b:00.0 '" + controller.dump() + "'");
        server("pass ZMVRilex");
        auto const alerts = server("alerts");
        std::string const changes = "2 trap 3015 flags 16 status 3, 202 trap 3046 flags 16 status 3";
        EXPECT_EQ(summarizeEvents(alerts), (isFirstPass ? "102 trap 3034 flags 16 status 3, " : "") + changes);
        EXPECT_EQ(countOccurrences(R"(Name=\"P9\")", selectProperties({"AlertingManagedElement"}, alerts)),
                  isFirstPass ? 3 : 2)
            << alerts;
    }
}

// If the driver of a controller hangs, the state of the controller isn't read any more.
TEST_F(RaidControllerTest, PublishesUnknownStatusIfControllersHaveNotBeenReadForFiveMinutes)
{
    runPassAndGetAlerts();
    EXPECT_EQ(getAreaStatus(), "{2}");
    readingDelay = minutes(6);
    runPassAndGetAlerts();
    EXPECT_EQ(getAreaStatus(), "{0}");
    server("wait 30"); // reads the controllers again
    runPassAndGetAlerts();
    EXPECT_EQ(getAreaStatus(), "{2}");
}

TEST_F(RaidControllerTest, IsCheckedWhileMethodHangs)
{
    server("subscribe");
    runPassAndGetAlerts();
    auto const command = "invoke '" + getPath("ZMV_VZArraySystem") + "' Identify Duration=uint32:1";
    areLightsHanging = true;
    auto const result = std::async(std::launch::async, [&] { return server(command); });
    std::this_thread::sleep_for(milliseconds(100));
    server("set /raid/0c:00.0/drives/0/status 3");
    EXPECT_EQ(runPassAndGetEvents(), "202 trap 3046 flags 16 status 3");
    // Further calls must not wait as long as the first one. Otherwise, each would leave behind a thread.
    auto secondResult = std::async(std::launch::async, [&] { return server(command); });
    EXPECT_EQ(secondResult.wait_for(minutes(1)), std::future_status::ready);
    areLightsHanging = false;
    areLightsHanging.notify_all();
    EXPECT_EQ(secondResult.get(), "error 1 ERR_FAILED: the hardware doesn't respond\n");
}
