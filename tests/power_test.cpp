// Tests of the power supply provider. Two other plug-ins are loaded, too: the base server provider publishes the
// computer system with which the power supplies are associated, and the fan provider runs passes at the same time in
// one test.
#include "LogCapture.h"
#include "ProviderTest.h"
#include "text.h"

#include <atomic>
#include <fstream>
#include <thread>

#include <unistd.h>

using machine::Json;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

// The simulated server with which the fixture and several other tests start. Both power supplies
// belong to redundancy group 1, which needs two of them for redundancy and one to run. The sensors
// give no states, and the tests expect the power supplies to be running then. The reading 210.7 is
// published as 210, so its fraction is cut off and not rounded.
Json const rack = Json::parse(R"json({
    "host": {"name": "srv1"},
    "smbios": {
        "systemPowerSupplies": [{"serialNumber": "SN1", "modelPartNumber": "PN1"},
                                {"serialNumber": "SN2", "modelPartNumber": "PN2"}],
        "redundantROM": {"firmwareVersion": "1.20"},
        "serverSystemId": {"serverSystemIdStr": "SID1"}},
    "bmc": {"sensors": {
        "Power Supply 1": {"kind": "power supply", "instance": 1, "location": "40-FF-01", "value": 450,
                           "oem": {"deviceNumber": 1, "hotPluggable": true, "group": 1}},
        "Power Supply 2": {"kind": "power supply", "instance": 2, "location": "40-FF-02", "value": 210.7,
                           "oem": {"deviceNumber": 2, "hotPluggable": true, "group": 1}},
        "Power Supplies": {"kind": "power redundancy",
                           "oem": {"group": 1, "minimumForRedundancy": 2, "minimumToRun": 1}}}}})json");

// Each state is a set of bits. Bit 0 means present, so it is part of all states but absent; failed
// adds 2, failing adds 4 for a predicted failure, and withoutInput adds 8. The value 9 is thus a
// power supply that is present but gets no input power.
enum : int { absent = 0, running = 1, failed = 3, failing = 5, withoutInput = 9 }; // states of a power supply
enum : int { redundant = 1, lost = 2, reduced = 4, insufficient = 32 };            // states of the redundancy sensor

class PowerSupplyTest : public ProviderTest {
protected:
    PowerSupplyTest() : ProviderTest("ZMVPowerSupply", rack) {}

    // Returns the status property of the collection as text, such as "GroupOperationalStatus =
    // {2};" and a line break. It only enumerates the collection and starts no pass itself, so a
    // test can tell whether a change takes effect with or without one.
    std::string getCollectionStatus()
    {
        return selectProperties({"GroupOperationalStatus"}, enumerate("ZMV_PowerCollection"));
    }
};

} // namespace

TEST_F(PowerSupplyTest, PublishesPowerSuppliesWithAllProperties)
{
    EXPECT_EQ(enumerate("ZMV_AutoStartPowerSupply"), R"(instance of ZMV_AutoStartPowerSupply {
    ProviderName = "ZMVPowerSupply";
    WorkerMethodNameSpace = "root/vrt";
    WorkerPollInterval = 30;
    WorkerPollIntervalStagger = 8;
    ProviderStartedHostname = "srv1";
};
)");
    EXPECT_EQ(server("invoke ZMV_AutoStartPowerSupply Foo"), "return = 1;\n");
    // getFirstInstance leaves out power supply 2. The comparison covers the whole text, so it also
    // notices properties that are missing, added or in another order. The sensor's 450 appears as
    // 450000 here because this property counts milliwatts, while the meter below shows 450 watts.
    // The second entry of OperationalStatus and of StatusDescriptions belongs to the extended
    // status.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_PowerSupply")), R"(instance of ZMV_PowerSupply {
    CreationClassName = "ZMV_PowerSupply";
    SystemCreationClassName = "ZMV_ComputerSystem";
    SystemName = "srv1";
    DeviceID = "VRT:ZMV_PowerSupply:1";
    Name = "Power Supply 1 at PowerSupplySlot=1";
    Caption = "Power Supply 1 at PowerSupplySlot=1";
    ElementName = "Power Supply 1 at PowerSupplySlot=1";
    EnabledState = 5;
    RequestedState = 12;
    EnabledDefault = 2;
    PowerSupplyType = 11;
    HealthState = 5;
    Status = "OK";
    OperationalStatus = {2, 2};
    StatusDescriptions = {"Power Supply is operating properly", "No Extended Status"};
    Description = "Power Supply 1 at PowerSupplySlot=1 provides power for Chassis. Power Supply is operating properly";
    TimeOfLastStateChange = "00000000000000.000000:000";
    TotalOutputPower = 450000;
};
)");
    // The part and serial number come from the first of the systemPowerSupplies in rack. The
    // module has only one status, without the extended one.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_PowerSupplyModule")), R"(instance of ZMV_PowerSupplyModule {
    CreationClassName = "ZMV_PowerSupplyModule";
    Tag = "VRT:ZMV_PowerSupplyModule:1";
    Name = "Power Supply 1 at PowerSupplySlot=1";
    Caption = "Power Supply 1 at PowerSupplySlot=1";
    ElementName = "Power Supply 1 at PowerSupplySlot=1";
    HealthState = 5;
    Status = "OK";
    OperationalStatus = {2};
    StatusDescriptions = {"Power Supply is operating properly"};
    Description = "Power Supply 1 at PowerSupplySlot=1 provides power for Chassis. Power Supply is operating properly";
    PackageType = 6;
    RemovalConditions = 4;
    PartNumber = "PN1";
    SerialNumber = "SN1";
};
)");
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_PowerMeter")), R"(instance of ZMV_PowerMeter {
    CreationClassName = "ZMV_PowerMeter";
    SystemCreationClassName = "ZMV_ComputerSystem";
    SystemName = "srv1";
    DeviceID = "VRT:ZMV_PowerMeter:1";
    Name = "Power utilization sensor for Power Supply 1 at PowerSupplySlot=1";
    Caption = "Power utilization sensor for Power Supply 1 at PowerSupplySlot=1";
    ElementName = "Power utilization sensor for Power Supply 1 at PowerSupplySlot=1";
    EnabledState = 5;
    RequestedState = 12;
    EnabledDefault = 2;
    HealthState = 5;
    Status = "OK";
    OperationalStatus = {2};
    StatusDescriptions = {"Power utilization sensor is operating properly"};
    Description = "Power utilization sensor for Power Supply 1 at PowerSupplySlot=1. Power utilization sensor is operating properly";
    PossibleStates = {"Normal"};
    CurrentState = "Normal";
    SensorType = 13;
    RateUnits = 0;
    UnitModifier = 0;
    CurrentReading = 450;
    BaseUnits = 7;
};
)");
    // The sensor's location "40-FF-01" is filled up with FF to eight bytes. Its third byte gives
    // the value 1, and the code 8 stands for a power supply slot.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_PowerSupplyLocation")), R"(instance of ZMV_PowerSupplyLocation {
    Name = "VRT:ZMV_PowerSupplyLocation:1";
    PhysicalPosition = "40-FF-01-FF-FF-FF-FF-FF";
    Caption = "Power Supply 1 at PowerSupplySlot=1";
    ElementName = "Power Supply 1 at PowerSupplySlot=1";
    ElementLocationTag = "PowerSupplySlot=1";
    ElementLocationTagDesc = 0;
    Description = "The location of the power supply Power Supply 1. Please refer to power supply position PowerSupplySlot=1 printed on the system.";
    LocationInformation = {"1"};
    LocationInfoDesc = {8};
};
)");
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_PowerSupplySlot")), R"(instance of ZMV_PowerSupplySlot {
    CreationClassName = "ZMV_PowerSupplySlot";
    Tag = "VRT:ZMV_PowerSupplySlot:1";
    Number = 1;
    Name = "PowerSupplySlot=1";
    Description = "PowerSupplySlot=1";
    Caption = "PowerSupplySlot=1";
    ElementName = "PowerSupplySlot=1";
    HealthState = 5;
    Status = "OK";
    OperationalStatus = {2};
    StatusDescriptions = {"Power supply slot is operating properly"};
    ConnectorLayout = 6;
};
)");
    // MinNumberNeeded is minimumToRun, which is 1 in rack, and not minimumForRedundancy, which is
    // 2.
    EXPECT_EQ(enumerate("ZMV_PowerRedundancySet"), R"(instance of ZMV_PowerRedundancySet {
    InstanceID = "VRT:ZMV_PowerRedundancySet:1";
    Caption = "Power Redundancy Set 1";
    ElementName = "Power Redundancy Set 1";
    Description = "Power Redundancy Set 1 is a collection of fault tolerant power supplies that provide redundant power.";
    MinNumberNeeded = 1;
    MaxNumberSupported = 2;
    LoadBalanceAlgorithm = 0;
    TypeOfSet = {3};
    RedundancyStatus = 2;
};
)");
    EXPECT_EQ(enumerate("ZMV_PowerCollection"), R"(instance of ZMV_PowerCollection {
    InstanceID = "VRT:ZMV_PowerCollection:1";
    Caption = "Power Collection";
    ElementName = "Power Collection";
    GroupOperationalStatus = {2};
    GroupStatusDescriptions = {"Power supplies are operating properly"};
    Description = "This is a collection of all devices including power supplies that provide power. Power supplies are operating properly";
};
)");
    // The version is split at the dot, so "1.20" has the minor version 20 and not 2.
    EXPECT_EQ(enumerate("ZMV_PowerControllerFirmware"), R"(instance of ZMV_PowerControllerFirmware {
    InstanceID = "VRT:ZMV_PowerControllerFirmware:0";
    Name = "Power controller firmware";
    Caption = "Power controller firmware";
    ElementName = "Power controller firmware";
    HealthState = 5;
    Status = "OK";
    OperationalStatus = {2};
    StatusDescriptions = {"Power controller firmware is installed properly"};
    Description = "Power controller firmware. Power controller firmware is installed properly";
    VersionString = "1.20";
    MajorVersion = 1;
    MinorVersion = 20;
    IsEntity = true;
    Manufacturer = "Jorvaq Company";
    Classifications = {10};
    ClassificationDescriptions = {"Power Controller Firmware"};
};
)");
}

TEST_F(PowerSupplyTest, SendsAlertsWhenPowerSuppliesOrTheirRedundancyChange)
{
    // One row is one change of one sensor. The summary names the number of the event, then the
    // SNMP trap with its flags and status; events 5 and 21 have no trap. A power supply that
    // appears in the failed state causes two events, its insertion and its failure. A predicted
    // failure is silent, but its end is reported as a repair. If redundancy was lost, event 8
    // comes first, even when redundancy only returns in the reduced form.
    struct {
        char const* sensor;
        int previousStates;
        int currentStates;
        char const* events;
    } const cases[] = {
        {"Power Supply 2", running, absent, "1 trap 6034 flags 12"},
        {"Power Supply 2", absent, running, "2 trap 6033 flags 8"},
        {"Power Supply 2", absent, failed, "2 trap 6033 flags 8, 3 trap 6050 flags 16 status 2"},
        {"Power Supply 2", running, withoutInput, "9 trap 6050 flags 16 status 2"},
        {"Power Supply 2", withoutInput, running, "4 trap 6048 flags 8 status 1"},
        {"Power Supply 2", running, failing, ""},
        {"Power Supply 2", failing, running, "4 trap 6048 flags 8 status 1"},
        {"Power Supplies", redundant, reduced, "5"},
        {"Power Supplies", reduced, redundant, ""},
        {"Power Supplies", redundant, lost, "6 trap 6032 flags 12"},
        {"Power Supplies", lost, redundant, "8 trap 6054 flags 8"},
        {"Power Supplies", lost, reduced, "8 trap 6054 flags 8, 5"},
        {"Power Supplies", lost, insufficient, "21"},
        {"Power Supplies", insufficient, lost, "6 trap 6032 flags 12"},
        {"Power Supplies", insufficient, redundant, ""},
    };
    server("subscribe");
    for (auto const& [sensor, previousStates, currentStates, events] : cases) {
        // The starting state is set and a pass is run first, so that the provider knows it. The
        // events of this pass are dropped, and the second pass then reports just the change from
        // previousStates to currentStates.
        setSensorStates(sensor, previousStates);
        runPassAndGetEvents();
        setSensorStates(sensor, currentStates);
        EXPECT_EQ(runPassAndGetEvents(), events) << sensor << " from " << previousStates << " to " << currentStates;
    }
}

TEST_F(PowerSupplyTest, PublishesStatusForEachKindOfFault)
{
    // The power supply and its module react differently. Only failed gives the module an error;
    // when input power is missing or a failure is predicted, the status of the module is unknown.
    // The extended status is the second entry of the power supply's lists, such as 32772 for the
    // loss of input power.
    struct {
        int states;
        char const* supplyStatus;
        char const* moduleStatus;
    } const cases[] = {
        {failed,
         "HealthState = 20;\nStatus = \"Error\";\nOperationalStatus = {6, 2};\n"
         "StatusDescriptions = {\"Power Supply has failed\", \"No Extended Status\"};\n",
         "HealthState = 20;\nStatus = \"Error\";\nOperationalStatus = {6};\n"
         "StatusDescriptions = {\"Power Supply has failed\"};\n"},
        {withoutInput,
         "HealthState = 20;\nStatus = \"Error\";\nOperationalStatus = {6, 32772};\n"
         "StatusDescriptions = {\"Power Supply has failed\", \"Extended Status InputLoss\"};\n",
         "HealthState = 0;\nStatus = \"Unknown\";\nOperationalStatus = {0};\n"
         "StatusDescriptions = {\"Power Supply status is unknown\"};\n"},
        {failing,
         "HealthState = 10;\nStatus = \"Degraded\";\nOperationalStatus = {3, 5};\n"
         "StatusDescriptions = {\"Power Supply is degraded, it is predicted to fail\", "
         "\"Extended Status predictive failure detected\"};\n",
         "HealthState = 0;\nStatus = \"Unknown\";\nOperationalStatus = {0};\n"
         "StatusDescriptions = {\"Power Supply status is unknown\"};\n"},
    };
    std::set<std::string> const properties = {"HealthState", "Status", "OperationalStatus", "StatusDescriptions"};
    for (auto const& [states, supplyStatus, moduleStatus] : cases) {
        setSensorStates("Power Supply 1", states);
        runPassAndGetEvents();
        EXPECT_EQ(selectProperties(properties, getFirstInstance(enumerate("ZMV_PowerSupply"))), supplyStatus);
        EXPECT_EQ(selectProperties(properties, getFirstInstance(enumerate("ZMV_PowerSupplyModule"))), moduleStatus);
    }
}

TEST(PowerControllerTest, ProvidesCauseOfPowerSupplyFailure)
{
    Server server("rack-server.json");
    server("subscribe");
    // This pass and the request for its alerts remove what the start of the server may have
    // caused, so the later alerts belong to the change below.
    server("pass ZMVPowerSupply");
    server("alerts");
    auto const getStatusDescriptions = [&] {
        return selectProperties({"StatusDescriptions"}, getFirstInstance(server("enumerate ZMV_PowerSupply")));
    };
    // The registers of the power controller are read for the request itself: without a pass, the
    // value 128 already changes the extended status, while the power supply is still described as
    // operating properly.
    server("set '/mp/powerRegisters/B0:0:7A' 128");
    EXPECT_EQ(getStatusDescriptions(), "StatusDescriptions = {\"Power Supply is operating properly\", "
                                       "\"Extended Status VauxLow\"};\n");
    server("set '/mp/powerRegisters/B0:0:79' 16");
    // The sensor reports 3, which alone means event 3 for a failure. Together with the value 16 in
    // register 79, the same sensor state becomes event 9. Register 7A still contains 128, yet the
    // text names the loss of input.
    server("set '/bmc/sensors/Power Supply 1/states' 3");
    server("pass ZMVPowerSupply");
    EXPECT_EQ(summarizeEvents(server("alerts")), "9 trap 6050 flags 16 status 2"); // event 9: no input power
    EXPECT_EQ(getStatusDescriptions(),
              "StatusDescriptions = {\"Power Supply has failed\", \"Extended Status InputLoss\"};\n");
}

// On some servers, a power supply is present if it has an inventory record, even if its sensor reports that it is
// missing. If the BMC is too busy to read this record, the power supply must not be reported as removed.
TEST(PowerSupplyInventoryTest, DecidesWhetherPowerSupplyIsPresent)
{
    Server server(Json::parse(R"({"bmc": {"device": 48, "sensors": {"Power Supply 1": {"kind": "power supply"}},
                                  "frus": {"Power Supply 1": {"entity": 10}}}})"));
    auto const runPassAndGetEvents = [&] {
        server("pass ZMVPowerSupply");
        return summarizeEvents(server("alerts"));
    };
    server("subscribe");
    // The value 2 lacks bit 0 for presence. The power supply nevertheless fails with event 3 and
    // isn't missing, because its inventory record shows that it is there.
    server("set '/bmc/sensors/Power Supply 1/states' 2"); // failed
    EXPECT_EQ(runPassAndGetEvents(), "3 trap 6050 flags 16 status 2");
    // Either the sensors or the inventory records can't be read for one pass. Neither this pass
    // nor the one after it may send an event: the failure was already reported, and nothing was
    // removed, repaired or inserted.
    for (std::string const failures : {R"({"BMC_sensor_read": {"*": -11}})", R"({"BMC_FRU_read": {"*": 5}})"}) {
        server("set /failures '" + failures + "'");
        EXPECT_EQ(runPassAndGetEvents(), "") << failures;
        server("set /failures null");
        EXPECT_EQ(runPassAndGetEvents(), "") << failures;
    }
    server(R"(set /failures '{"BMC_sensor_read": {"*": -11}}')");
    // Two passes in a row can't read the sensor. The published status changes to Unknown, but the
    // provider must not take this for the end of the failure, or it would send a repair now or a
    // second failure afterwards.
    EXPECT_EQ(runPassAndGetEvents() + runPassAndGetEvents(), "") << "the power supply hasn't been repaired";
    EXPECT_EQ(selectProperties({"Status"}, server("enumerate ZMV_PowerSupply")), "Status = \"Unknown\";\n");
    server("set /failures null");
    EXPECT_EQ(runPassAndGetEvents(), "");
    // The record is now gone rather than unreadable. The first pass without it stays silent and
    // only the second one reports event 1, so a removal needs two passes in a row.
    server("set /bmc/frus {}");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(runPassAndGetEvents(), "1 trap 6034 flags 12");
    server(R"(set /failures '{"BMC_sensor_read": {"*": -11}}')");
    server(R"(set /bmc/frus '{"Power Supply 1": {"entity": 10}}')");
    // An insertion is also reported by the second pass only. The sensor is unreadable all the
    // time, so the record alone decides.
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(runPassAndGetEvents(), "2 trap 6033 flags 8")
        << "the inventory record is sufficient, although the sensor can't be read";
}

TEST(PowerSupplyInventoryTest, ProvidesPartAndSerialNumberOnceItCanBeRead)
{
    Server server(Json::parse(R"({"bmc": {
        "sensors": {"Power Supply 1": {"kind": "power supply"}},
        "frus": {"Power Supply 1": {"entity": 10, "instance": 1, "part": "PN1", "serial": "SN1"}}}})"));
    // No pass is run in this test, so the record must be read for the request, and a failed
    // attempt must not be remembered as a missing number.
    auto const getPartAndSerialNumber = [&] {
        return selectProperties({"PartNumber", "SerialNumber"}, server("enumerate ZMV_PowerSupplyModule"));
    };
    server(R"(set /failures '{"BMC_FRU_read": {"*": 5}}')");
    EXPECT_EQ(getPartAndSerialNumber(), "");
    server("set /failures null");
    EXPECT_EQ(getPartAndSerialNumber(), "PartNumber = \"PN1\";\nSerialNumber = \"SN1\";\n");
}

TEST(PowerSupplyInventoryTest, ProvidesPartAndSerialNumberAfterReplacement)
{
    auto description = rack;
    description["bmc"]["frus"]["Supply 1"] = {{"entity", 10}};
    Server server(description);
    // The rows build on each other, because all of them use the same server. The numbers in SMBIOS
    // are PN1 and SN1, and they count until the inventory record clearly names another power
    // supply; "PN1-A" and "SN1" with trailing spaces don't. After PN8 was read, an empty or
    // unreadable record keeps PN8. A record with only SN9 is a new power supply, so the old PN8
    // must not be combined with it. The last row returns to the form used in SMBIOS.
    struct {
        char const* situation;
        char const* inventoryRecord;
        char const* numbers;
    } const cases[] = {
        {"the record is still empty", R"({"entity": 10})", "PartNumber = \"PN1\";\nSerialNumber = \"SN1\";\n"},
        {"the record contains the same numbers in another form",
         R"({"entity": 10, "part": "PN1-A", "serial": "SN1  "})", "PartNumber = \"PN1\";\nSerialNumber = \"SN1\";\n"},
        {"the power supply has been replaced", R"({"entity": 10, "part": "PN8", "serial": "SN8"})",
         "PartNumber = \"PN8\";\nSerialNumber = \"SN8\";\n"},
        {"the record can't be read", "null", "PartNumber = \"PN8\";\nSerialNumber = \"SN8\";\n"},
        {"the record is empty again", R"({"entity": 10})", "PartNumber = \"PN8\";\nSerialNumber = \"SN8\";\n"},
        {"the new power supply has no part number", R"({"entity": 10, "serial": "SN9"})", "SerialNumber = \"SN9\";\n"},
        {"the first power supply has been put back", R"({"entity": 10, "part": "PN1-A", "serial": "SN1  "})",
         "PartNumber = \"PN1\";\nSerialNumber = \"SN1\";\n"},
    };
    for (auto const& [situation, inventoryRecord, numbers] : cases) {
        server("set '/bmc/frus/Supply 1' '" + std::string(inventoryRecord) + "'");
        EXPECT_EQ(selectProperties({"PartNumber", "SerialNumber"},
                                   getFirstInstance(server("enumerate ZMV_PowerSupplyModule"))),
                  numbers)
            << situation;
    }
}

TEST(PowerSupplyInventoryTest, ProvidesPartAndSerialNumberForAlerts)
{
    auto description = rack;
    description["bmc"]["frus"]["Supply 1"] = {{"entity", 10}, {"part", "PN1"}, {"serial", "SN1"}};
    Server server(description);
    // Sets the states, runs one pass and returns the two numbers from its alerts. The result is
    // empty if there is no alert, or if the alert doesn't contain these variables, as for removal
    // and insertion.
    auto const changeStatesAndGetNumbersInAlert = [&](int states) {
        server("set '/bmc/sensors/Power Supply 1/states' " + std::to_string(states));
        server("pass ZMVPowerSupply");
        return selectProperties({"tlvHeFltTolPowerSupplySerialNumber", "tlvHeFltTolPowerSupplySparePartNum"},
                                server("alerts"));
    };
    auto const formatNumbers = [](std::string const& suffix) {
        return "tlvHeFltTolPowerSupplySerialNumber = \"SN" + suffix + "\";\ntlvHeFltTolPowerSupplySparePartNum = \"PN" +
               suffix + "\";\n";
    };
    auto const insertPowerSupply = [&](std::string const& suffix) {
        server("set '/bmc/frus/Supply 1' '{\"part\": \"PN" + suffix + "\", \"serial\": \"SN" + suffix + "\"}'");
    };
    server("subscribe");
    EXPECT_EQ(changeStatesAndGetNumbersInAlert(failed), formatNumbers("1"));
    insertPowerSupply("8"); // The failed power supply is replaced between two passes.
    EXPECT_EQ(changeStatesAndGetNumbersInAlert(running), formatNumbers("8"));
    EXPECT_EQ(changeStatesAndGetNumbersInAlert(absent), "");
    insertPowerSupply("9");
    EXPECT_EQ(changeStatesAndGetNumbersInAlert(running), "");
    // SMBIOS still says SN1 and the record is gone, so SN9 can only come from what the provider
    // remembered.
    server("set '/bmc/frus/Supply 1' null");
    EXPECT_EQ(changeStatesAndGetNumbersInAlert(failed), formatNumbers("9"))
        << "the inventory record is missing, but was read when the power supply was inserted";
}

TEST(PowerControllerTest, ProvidesFirmwareVersionOnceItResponds)
{
    Server server("rack-server.json");
    // Without this SMBIOS entry, the version must come from the power controller, whose response
    // is made to fail next. As long as there is no version, the firmware has no instance at all; a
    // pass after the failure adds it.
    server("set /smbios/versionIndicators null");
    server(R"(set /failures '{"getResponse": {"114": 5}}')");
    EXPECT_EQ(server("names ZMV_PowerControllerFirmware"), "");
    server("set /failures null");
    server("pass ZMVPowerSupply");
    EXPECT_EQ(selectProperties({"VersionString"}, server("enumerate ZMV_PowerControllerFirmware")),
              "VersionString = \"3.3\";\n");
}

TEST_F(PowerSupplyTest, AddsTextsAndSnmpVariablesToAlerts)
{
    server("subscribe");
    setSensorStates("Power Supply 2", failed);
    server("pass ZMVPowerSupply");
    auto const alert = server("alerts");
    EXPECT_EQ(selectProperties({"Description", "AlertingManagedElement", "AlertingElementFormat", "Summary"}, alert),
              R"(Description = "A power supply has failed. Power Supply 2";
AlertingManagedElement = "//srv1/root/vrt:ZMV_PowerSupply.CreationClassName=\"ZMV_PowerSupply\",SystemCreationClassName=\"ZMV_ComputerSystem\",SystemName=\"srv1\",DeviceID=\"VRT:ZMV_PowerSupply:2\"";
AlertingElementFormat = 2;
Summary = "Power supply failed";
)");
    // IndicationOIDs is parallel to the properties from TrapID to tlvSiServerSystemId: twelve
    // properties, twelve entries. The entries for tlvHoTrapFlags and sysName are empty. The OIDs
    // of the power supply end with its chassis and bay, here .0.2 for power supply 2. Variables
    // without a known value stay in the list as empty texts, since leaving one out would shift all
    // later OIDs.
    EXPECT_EQ(alert.substr(alert.find("    TrapID")), R"(    TrapID = 6050;
    tlvHoTrapFlags = 16;
    sysName = "srv1";
    tlvHeFltTolPowerSupplyChassis = 0;
    tlvHeFltTolPowerSupplyBay = 2;
    tlvHeFltTolPowerSupplyStatus = 2;
    tlvHeFltTolPowerSupplyModel = "";
    tlvHeFltTolPowerSupplySerialNumber = "SN2";
    tlvHeFltTolPowerSupplyAutoRev = "";
    tlvHeFltTolPowerSupplyFirmwareRev = "";
    tlvHeFltTolPowerSupplySparePartNum = "PN2";
    tlvSiServerSystemId = "SID1";
    IndicationOIDs = {"1.3.6.1.4.1.32473.0.6050", "", "", "1.3.6.1.4.1.32473.6.2.9.3.1.1.0.2", "1.3.6.1.4.1.32473.6.2.9.3.1.2.0.2", "1.3.6.1.4.1.32473.6.2.9.3.1.5.0.2", "1.3.6.1.4.1.32473.6.2.9.3.1.10.0.2", "1.3.6.1.4.1.32473.6.2.9.3.1.11.0.2", "1.3.6.1.4.1.32473.6.2.9.3.1.12.0.2", "1.3.6.1.4.1.32473.6.2.9.3.1.14.0.2", "1.3.6.1.4.1.32473.6.2.9.3.1.16.0.2", "1.3.6.1.4.1.32473.2.2.4.17"};
};
)");
}

TEST_F(PowerSupplyTest, HidesAbsentPowerSupplyWithItsPartsAndAssociations)
{
    // These are the classes with one instance for each present power supply. The slot, the
    // redundancy set and the collection aren't in the list, because they remain when a power
    // supply is pulled out.
    std::string const classesWithInstancePerSupply =
        " PowerSupply PowerSupplyModule PowerMeter PowerSupplyLocation AssociatedPowerMeter SystemPowerMeter "
        "RealizesPowerSupply PowerSupplyInSlot PowerSupplyElementLocation SystemPowerSupply SystemPhysicalPowerSupply "
        "MemberOfPowerRedundancy MemberOfPowerCollection";
    auto const pathOfSupply2 = getPath("ZMV_PowerSupply", 1);
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), "");
    // This call sets the starting point for the comparisons: later calls name only the classes
    // whose number of instances has changed since the call before, with the new number in front.
    getChangedInstanceCounts();

    setSensorStates("Power Supply 2", absent);
    setSensorStates("Power Supplies", lost);
    EXPECT_EQ(runPassAndGetEvents(), "1 trap 6034 flags 12, 6 trap 6032 flags 12");
    EXPECT_EQ(getChangedInstanceCounts(), "1" + classesWithInstancePerSupply);
    EXPECT_THAT(server("get " + pathOfSupply2), StartsWith("error 6 "));
    EXPECT_EQ(getCollectionStatus(), "GroupOperationalStatus = {3};\n");

    setSensorStates("Power Supply 2", running);
    setSensorStates("Power Supplies", redundant);
    EXPECT_EQ(runPassAndGetEvents(), "2 trap 6033 flags 8, 8 trap 6054 flags 8");
    EXPECT_EQ(getChangedInstanceCounts(), "2" + classesWithInstancePerSupply);
    EXPECT_EQ(getCollectionStatus(), "GroupOperationalStatus = {2};\n");
}

TEST_F(PowerSupplyTest, ExcludesPowerSupplyFromStatusAndAlertsIfClientRequestsIt)
{
    server("subscribe");
    runPassAndGetEvents();
    // The request goes to the membership in the redundancy set, but the membership in the
    // collection shows the same choice. In the BMC, the choice clears bit 0 of the first byte, so
    // FF becomes FE.
    EXPECT_EQ(server("modify " + getPath("ZMV_MemberOfPowerRedundancy") + " Included=boolean:false"), "");
    auto const inclusions = "Included = false;\nIncluded = true;\n";
    EXPECT_EQ(selectProperties({"Included"}, enumerate("ZMV_MemberOfPowerRedundancy")), inclusions);
    EXPECT_EQ(selectProperties({"Included"}, enumerate("ZMV_MemberOfPowerCollection")), inclusions);
    EXPECT_EQ(server("show /bmc/variables/XRHVM2"), "\"FE FF\"\n");

    // The changed choice is announced by the next pass, and only once. This alert has no TrapID,
    // so its properties are compared directly.
    server("pass ZMVPowerSupply");
    auto const alert = server("alerts");
    EXPECT_EQ(
        selectProperties(
            {"EventID", "AlertType", "ProviderName", "AlertingManagedElement", "OtherEventCategory", "TrapID"}, alert),
        "EventID = \"1\";\nAlertType = 7;\nProviderName = \"JQ Consolidated Status\";\n"
        "AlertingManagedElement = \"//srv1/root/vrt:ZMV_PowerCollection.InstanceID="
        "\\\"VRT:ZMV_PowerCollection:1\\\"\";\n"
        "OtherEventCategory = \"Consolidated Status Policy Changed\";\n");
    EXPECT_THAT(alert, HasSubstr("IndicationOIDs = {\"-1\", NULL, "));
    EXPECT_EQ(runPassAndGetEvents(), "");

    setSensorStates("Power Supply 1", withoutInput);
    setSensorStates("Power Supplies", lost);
    // Power supply 1 has lost its input power, but it is excluded: event 9 is missing and the
    // collection stays at 2. The redundancy sensor isn't affected by the choice, so event 6 is
    // still sent. Including the power supply again turns the status into 3.
    EXPECT_EQ(runPassAndGetEvents(), "6 trap 6032 flags 12");
    EXPECT_EQ(getCollectionStatus(), "GroupOperationalStatus = {2};\n");
    EXPECT_EQ(server("modify " + getPath("ZMV_MemberOfPowerCollection") + " Included=boolean:true"), "");
    EXPECT_EQ(getCollectionStatus(), "GroupOperationalStatus = {3};\n"); // The status changes without a pass.
}

TEST_F(PowerSupplyTest, RejectsInvalidRequestsToExcludePowerSupply)
{
    // Both paths are read before power supply 2 becomes absent. The path absentMember is therefore
    // well formed, and the error 6 for it can only come from the missing power supply.
    auto const member = cimom::toPath(getPath("ZMV_MemberOfPowerCollection"));
    auto const absentMember = cimom::toPath(getPath("ZMV_MemberOfPowerCollection", 1));
    auto const supply = cimom::toPath(getPath("ZMV_PowerSupply"));
    auto memberWithoutKeyValue = member;
    memberWithoutKeyValue.keys.set("Member", cimom::Value());
    setSensorStates("Power Supply 2", absent);
    server("subscribe");
    runPassAndGetEvents();

    auto const modifyAndGetErrorCode = [&](cimom::ObjectPath const& path, cimom::Value const& included,
                                           char const* const* properties) {
        cimom::Instance instance(path);
        // A value without a type leaves the property out of the instance. This differs from the
        // row with a null of the type boolean, where Included is there but has no value.
        if (included.data().type != CMPI_null)
            instance.properties.set("Included", included);
        try {
            server.manager().modifyInstance({}, instance.path, instance, const_cast<char const**>(properties));
            return 0;
        } catch (cimom::CimError const& error) {
            return static_cast<int>(error.code());
        }
    };
    // A list of properties ends with a null pointer. If nullptr is given instead of a list, the
    // request isn't restricted to certain properties. Names are compared without regard to case,
    // as "included" in allProperties shows.
    char const* const noProperties[] = {nullptr};
    char const* const otherProperty[] = {"ElementName", nullptr};
    char const* const includedProperty[] = {"Included", nullptr};
    char const* const allProperties[] = {"Member", "Collection", "included", nullptr};
    auto const booleanFalse = cimom::toValue("boolean", false);
    auto const booleanTrue = cimom::toValue("boolean", true);
    // The codes are those of CIM: 4 for an invalid parameter, 6 for an object that isn't found and
    // 7 for a request that isn't supported. The rows with 4 use a membership that exists, so only
    // the list or the value can be the reason: Included isn't in the list, or its value is a
    // string, null or missing.
    struct {
        cimom::ObjectPath path;
        cimom::Value included;
        char const* const* properties;
        int errorCode;
    } const cases[] = {
        {member, booleanFalse, otherProperty, 4},
        {member, booleanFalse, noProperties, 4},
        {member, "false", includedProperty, 4},
        {member, {}, includedProperty, 4},
        {member, cimom::toValue("boolean", nullptr), nullptr, 4},
        {absentMember, booleanFalse, nullptr, 6},
        {{member.nameSpace.text, member.className.text}, booleanFalse, nullptr, 6},
        {memberWithoutKeyValue, booleanFalse, nullptr, 6},
        {supply, booleanFalse, nullptr, 7},
        {member, booleanTrue, includedProperty, 0}, // The power supply is already included.
    };
    for (auto const& [path, included, properties, errorCode] : cases)
        EXPECT_EQ(modifyAndGetErrorCode(path, included, properties), errorCode)
            << cimom::toText(path) << " " << cimom::toMof(included);
    EXPECT_EQ(selectProperties({"Included"}, enumerate("ZMV_MemberOfPowerCollection")), "Included = true;\n");
    // The accepted request in the last row changes nothing, so it must not store anything either.
    // The field for the variables would exist otherwise.
    EXPECT_EQ(server("show /bmc/variables"), "error: there is no field /bmc/variables\n");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(modifyAndGetErrorCode(member, booleanFalse, includedProperty), 0);
    EXPECT_EQ(modifyAndGetErrorCode(member, booleanTrue, allProperties), 0);
    EXPECT_EQ(selectProperties({"Included"}, enumerate("ZMV_MemberOfPowerCollection")), "Included = true;\n");
}

// Power supply 1 belongs to no redundancy group, so the server can't do without it. Power supply 2 is redundant.
TEST(PowerCollectionTest, HasErrorOnlyIfPowerSupplyOutsideRedundancyGroupFails)
{
    auto description = rack;
    description["bmc"]["sensors"]["Power Supply 1"]["oem"].erase("group");
    Server server(description);
    // The steps share one server, so power supply 1 is still absent while power supply 2 changes.
    // For power supply 1, a failure or the loss of input power gives 6, while absence and a
    // predicted failure leave the status at 2. Power supply 2 makes the status degraded even when
    // it is absent, because its group then lacks a member.
    struct {
        char const* supply;
        int states;
        int status; // of the collection: 2: OK, 3: degraded, 6: error
    } const steps[] = {
        {"1", failed, 6}, {"1", withoutInput, 6}, {"1", failing, 2}, {"1", failed, 6},       {"1", absent, 2},
        {"2", failed, 3}, {"2", absent, 3},       {"2", running, 2}, {"2", withoutInput, 3}, {"2", running, 2},
    };
    for (auto const& [supply, states, status] : steps) {
        server("set '/bmc/sensors/Power Supply " + std::string(supply) + "/states' " + std::to_string(states));
        server("pass ZMVPowerSupply");
        EXPECT_EQ(selectProperties({"GroupOperationalStatus"}, server("enumerate ZMV_PowerCollection")),
                  "GroupOperationalStatus = {" + std::to_string(status) + "};\n")
            << supply << " " << states;
    }
}

TEST_F(PowerSupplyTest, PublishesPowerMeterOnceSensorCanBeRead)
{
    server(R"(set /failures '{"BMC_sensor_read": {"Power Supply 1": 5}}')");
    EXPECT_EQ(countInstances("ZMV_PowerSupply"), 2);
    EXPECT_EQ(countInstances("ZMV_PowerMeter"), 1);
    EXPECT_EQ(countInstances("ZMV_AssociatedPowerMeter"), 1);
    server("set /failures null");
    runPassAndGetEvents();
    EXPECT_EQ(selectProperties({"CurrentReading"}, enumerate("ZMV_PowerMeter")),
              "CurrentReading = 450;\nCurrentReading = 210;\n");
    EXPECT_EQ(countInstances("ZMV_AssociatedPowerMeter"), 2);
}

TEST_F(PowerSupplyTest, HidesPowerMeterWithoutMeasurementsUnlessStatusIsUnknown)
{
    // A sensor without a unit gives no measurement, so only the meter of power supply 2 remains.
    // In the second round the sensor can't be read, its status is unknown, and its meter appears
    // until the failure ends.
    server(R"(set '/bmc/sensors/Power Supply 1/unit' '"none"')");
    for (int const expectedMeters : {1, 2, 1}) {
        server(expectedMeters == 2 ? R"(set /failures '{"BMC_sensor_read": {"Power Supply 1": 5}}')"
                                   : "set /failures null");
        runPassAndGetEvents();
        runPassAndGetEvents();
        EXPECT_EQ(countInstances("ZMV_PowerMeter"), expectedMeters);
    }
}

// Clients can choose which power supplies are included in the status. The BMC stores these choices as flags, but only
// for 16 power supplies. A file stores the choices for all power supplies.
TEST(PowerSupplyInclusionTest, StoresChoiceForPowerSupplyWithoutFlagInBmc)
{
    auto description = rack;
    for (int i = 3; i <= 17; ++i)
        description["bmc"]["sensors"]["Power Supply " + std::to_string(i)] = {{"kind", "power supply"},
                                                                              {"instance", i}};
    Server server(description);
    auto const members = server("names ZMV_MemberOfPowerCollection");
    auto const lastMember = members.substr(members.rfind('\n', members.size() - 2) + 1);
    EXPECT_EQ(server("modify " + lastMember.substr(0, lastMember.size() - 1) + " Included=boolean:false"), "");
    EXPECT_EQ(countOccurrences("Included = false", server("enumerate ZMV_MemberOfPowerCollection")), 1);
    // Power supply 17 has no flag, so its choice changes nothing in the BMC. The file instead
    // contains 16 records that end with 1 and a last one that ends with 0.
    EXPECT_EQ(server("show /bmc/variables"), "error: there is no field /bmc/variables\n");
    std::ifstream store(machine::Machine::current().getRootFolder() / "etc/cim/ZMVPowerSupply.txt");
    std::string const choices(std::istreambuf_iterator<char>(store), {});
    EXPECT_EQ(countOccurrences(" 1\r\n", choices), 16);
    EXPECT_THAT(choices, testing::EndsWith(":17\" 0\r\n"));
}

TEST(PowerSupplyInclusionTest, RestoresChoicesAfterRestart)
{
    // Each call runs in a process of its own, so nothing that the provider keeps in memory reaches
    // the next call.
    auto const run = [](std::string const& commands) { return runInNewProcess(rack, commands); };
    auto const memberships = run("names ZMV_MemberOfPowerCollection\n");
    auto const secondMembership = memberships.substr(memberships.find('\n') + 1);
    run("modify " + secondMembership.substr(0, secondMembership.find('\n')) + " Included=boolean:false\n");

    auto const instances = run("enumerate ZMV_MemberOfPowerCollection\n");
    EXPECT_EQ(selectProperties({"Included"}, instances), "Included = true;\nIncluded = false;\n");

    // The choice is also restored if the power supply is absent at the start and is inserted later.
    auto const instancesAfterInsertion = run("set '/bmc/sensors/Power Supply 2/states' 0\nenumerate ZMV_PowerSupply\n"
                                             "set '/bmc/sensors/Power Supply 2/states' 1\npass ZMVPowerSupply\n"
                                             "enumerate ZMV_MemberOfPowerCollection\n");
    EXPECT_EQ(selectProperties({"Included"}, instancesAfterInsertion), "Included = true;\nIncluded = false;\n");

    // The stored choices are copied to the flags of a new BMC.
    auto const flags = run("set /bmc/variables null\nenumerate ZMV_PowerCollection\nshow /bmc/variables/XRHVM2\n");
    // Flag 1 belongs to power supply 2, so FF becomes FD. The output also contains the answer to
    // the enumeration, hence the check of its end.
    EXPECT_THAT(flags, testing::EndsWith("\"FD FF\"\n"));
}

// Files of earlier versions may contain several choices for a power supply, one for each name that the host has had.
// The provider uses the choice for the current host name. If the file contains no choice for this name, the provider
// uses the last choice in the file. Choices for the name "localhost" are only used if there are no choices for other
// names.
TEST(PowerSupplyInclusionTest, PrefersChoiceForCurrentHostName)
{
    // A record is the path of the power supply, a space, 1 for included or 0 for excluded, and the
    // characters CR and LF. The host name occurs twice in the path, before the namespace and as
    // the key SystemName.
    auto const makeRecord = [](std::string const& host, int supply, bool included) {
        return "//" + host + R"(/root/vrt:ZMV_PowerSupply.CreationClassName="ZMV_PowerSupply",)" +
               R"(SystemCreationClassName="ZMV_ComputerSystem",SystemName=")" + host +
               R"(",DeviceID="VRT:ZMV_PowerSupply:)" + std::to_string(supply) + "\" " + (included ? "1" : "0") + "\r\n";
    };
    // In the first two rows, the current name is localhost, but the record for rack1 wins in
    // either order. In the third row, the record for the current name wins although another one
    // follows. In the fourth, neither name is current, so the last record counts.
    struct {
        char const* host;
        std::string records;
        bool included;
    } const cases[] = {
        {"localhost", makeRecord("localhost", 1, true) + makeRecord("rack1", 1, false), false},
        {"localhost", makeRecord("rack1", 1, false) + makeRecord("localhost", 1, true), false},
        {"rack1", makeRecord("rack1", 1, true) + makeRecord("old", 1, false), true},
        {"rack2", makeRecord("old", 1, true) + makeRecord("rack1", 1, false), false},
    };
    // The host has no power supply 11. Its record must be kept unchanged with its old name,
    // whereas the records of power supply 1 are replaced by a single one for the current name, and
    // power supply 2 gets a first record with the default 1.
    auto const recordOfMissingSupply = makeRecord("old", 11, false);
    for (auto const& [host, records, included] : cases) {
        auto description = rack;
        description["host"] = {{"name", host},
                               {"files", {{"/etc/cim/ZMVPowerSupply.txt", recordOfMissingSupply + records}}}};
        Server server(description);
        EXPECT_EQ(selectProperties({"Included"}, getFirstInstance(server("enumerate ZMV_MemberOfPowerCollection"))),
                  included ? "Included = true;\n" : "Included = false;\n");
        std::ifstream store(machine::Machine::current().getRootFolder() / "etc/cim/ZMVPowerSupply.txt");
        EXPECT_EQ(std::string(std::istreambuf_iterator<char>(store), {}),
                  recordOfMissingSupply + makeRecord(host, 1, included) + makeRecord(host, 2, true));
    }
}

// Clients choose which power supplies are included in the status, and the BMC stores these choices. The provider
// includes all power supplies until it can read the choices. It must not store this default as a choice of a client. If
// a client makes a new choice before the old one can be read, the new choice must remain.
TEST(PowerSupplyInclusionTest, ReadsChoicesFromBmcOnceItResponds)
{
    auto description = rack;
    description["bmc"]["variables"]["XRHVM2"] = "FC FF"; // excludes both power supplies
    std::string const members = "enumerate ZMV_MemberOfPowerCollection\n";
    std::string const unreadable = "set /failures '{\"BMC_EV_get\": {\"*\": 5}}'\n";
    auto const names = runInNewProcess(description, unreadable + "names ZMV_MemberOfPowerCollection\n");
    // In one process, the client includes power supply 1 while the flags can't be read. The first
    // enumeration shows this choice and, for power supply 2, the default true. After the failure
    // has ended, the second one shows that power supply 1 keeps the new choice, while the flag in
    // the BMC now excludes power supply 2.
    EXPECT_EQ(
        selectProperties({"Included"},
                         runInNewProcess(description, unreadable + "modify " + names.substr(0, names.find('\n')) +
                                                          " Included=boolean:true\npass ZMVPowerSupply\n" + members +
                                                          "set /failures null\npass ZMVPowerSupply\n" + members)),
        "Included = true;\nIncluded = true;\nIncluded = true;\nIncluded = false;\n");
    EXPECT_EQ(selectProperties({"Included"}, runInNewProcess(description, members)),
              "Included = true;\nIncluded = false;\n");
}

TEST_F(PowerSupplyTest, KeepsPowerSupplyIncludedIfChoiceCantBeStored)
{
    auto const member = getPath("ZMV_MemberOfPowerCollection");
    // To store the choices, the provider writes a new file with this name, and then renames it. A folder with the
    // same name prevents this.
    std::filesystem::create_directory(machine::Machine::current().getRootFolder() / "etc/cim/ZMVPowerSupply.txt.new");
    EXPECT_THAT(server("modify " + member + " Included=boolean:false"), StartsWith("error 1 "));
    EXPECT_EQ(selectProperties({"Included"}, server("get " + member)), "Included = true;\n");
}

TEST_F(PowerSupplyTest, ReportsUnknownStatusIfSensorsCantBeRead)
{
    server(R"(set /failures '{"BMC_sensor_read": {"Power Supply 1": 5}}')");
    server("subscribe");
    runPassAndGetEvents();
    EXPECT_EQ(selectProperties({"Status"}, enumerate("ZMV_PowerSupply")), "Status = \"Unknown\";\nStatus = \"OK\";\n");
    // One power supply with an unknown status is enough to make the status of the collection
    // unknown, although the other one is OK.
    EXPECT_EQ(getCollectionStatus(), "GroupOperationalStatus = {0};\n");
    server("set /failures null");
    EXPECT_EQ(runPassAndGetEvents(), "") << "no power supply has been repaired";
}

TEST_F(PowerSupplyTest, MonitorsPowerSuppliesEvenIfStoredChoicesCantBeRead)
{
    auto const file = machine::Machine::current().getRootFolder() / "etc/cim/ZMVPowerSupply.txt";
    // A folder with the name of the file makes each attempt to read the file fail. The flags in
    // the BMC remain readable; FD excludes power supply 2.
    std::filesystem::create_directories(file);
    server(R"(set /bmc/variables '{"XRHVM2": "FD FF"}')");
    server("subscribe");
    LogCapture log("ZMVPowerSupply");
    runPassAndGetEvents();
    setSensorStates("Power Supply 1", failed);
    EXPECT_EQ(runPassAndGetEvents(), "3 trap 6050 flags 16 status 2");
    EXPECT_EQ(countOccurrences("Is a directory", log.takeLines()), 1);
    auto const getInclusions = [this] {
        return selectProperties({"Included"}, enumerate("ZMV_MemberOfPowerCollection"));
    };
    EXPECT_EQ(getInclusions(), "Included = true;\nIncluded = false;\n") << "the BMC also stores the choices";

    // Even a request that sets the current value again is rejected, because the unreadable file may contain another
    // value.
    auto const modifyCommand = "modify " + getPath("ZMV_MemberOfPowerCollection") + " Included=boolean:";
    for (auto const* const choice : {"false", "true"})
        EXPECT_EQ(server(modifyCommand + choice), "error 1 ERR_FAILED: can't store whether the part is included\n");
    std::filesystem::remove(file);
    // The file has a record for power supply 1 only, which now wins over its flag. Power supply 2
    // has no record and keeps the choice from the BMC. From here on, choices can be stored again.
    std::ofstream(file) << getPath("ZMV_PowerSupply") << " 0\n";
    runPassAndGetEvents();
    EXPECT_EQ(getInclusions(), "Included = false;\nIncluded = false;\n");
    EXPECT_EQ(server(modifyCommand + "true"), "");
    EXPECT_EQ(getInclusions(), "Included = true;\nIncluded = false;\n");
}

TEST_F(PowerSupplyTest, KeepsPowerSuppliesWhileBmcIsUnreachable)
{
    server("subscribe");
    // The provider must have read the sensors once before the BMC disappears. It then keeps the
    // instances and the last status, and of the checked properties only the output power falls to
    // 0. No events are sent either, since nothing is known to have changed.
    runPassAndGetEvents();
    server("set /bmc/reachable false");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(selectProperties({"Name", "Status", "TotalOutputPower"}, getFirstInstance(enumerate("ZMV_PowerSupply"))),
              "Name = \"Power Supply 1 at PowerSupplySlot=1\";\nStatus = \"OK\";\nTotalOutputPower = 0;\n");
    EXPECT_EQ(countInstances("ZMV_PowerMeter"), 2);
    EXPECT_EQ(countInstances("ZMV_PowerSupplyLocation"), 2);
    EXPECT_EQ(server("modify " + getPath("ZMV_MemberOfPowerCollection") + " Included=boolean:false"), "");
    EXPECT_EQ(selectProperties({"Included"}, enumerate("ZMV_MemberOfPowerCollection")),
              "Included = false;\nIncluded = true;\n");
}

TEST_F(PowerSupplyTest, SendsHeartbeatsIfFlagFileExistsAtStart)
{
    if (geteuid() != 0)
        GTEST_SKIP() << "only root can create the flag file";
    server(R"(set /host/files '{"/tmp/ZMV.heartbeats": ""}')");
    EXPECT_EQ(runPassAndGetEvents(), "");
    server("subscribe");
    server("pass ZMVPowerSupply");
    EXPECT_EQ(selectProperties({"IndicationIdentifier", "Description", "Summary", "TrapID", "AlertingManagedElement"},
                               server("alerts")),
              "IndicationIdentifier = \"ZMV:ZMV_PowerSupplyIndication:1\";\n"
              "Description = \"Power Supply Heart Beat test indication\";\nAlertingManagedElement = \"\";\n"
              "Summary = \"Power Supply Heart Beat indication Id:1\";\n");
    EXPECT_EQ(runPassAndGetEvents(), "100");
}

// After a pass, the power supply provider and the fan provider both send a status to the base server provider. This
// test runs passes of both providers at the same time.
TEST_F(PowerSupplyTest, HandlesConcurrentRequests)
{
    auto const member = getPath("ZMV_MemberOfPowerRedundancy");
    auto const supply = getPath("ZMV_PowerSupply");
    server("subscribe");
    auto const names = server("names CIM_IndicationSubscription --namespace root/interop");
    // The first subscription is kept as an instance, so that one of the threads can delete it and
    // create it again with the same path.
    cimom::Instance const subscription(cimom::toPath(names.substr(0, names.find('\n'))));
    std::atomic<int> errors = 0;
    auto const repeatInThread = [&](std::vector<std::string> const& commands) {
        // The commands are copied into the thread, because the parameter of repeatInThread may no
        // longer exist when the thread runs. The variables errors and server outlive the threads
        // and are used by reference.
        return std::jthread([&, commands] {
            for (int i = 0; i < 40; ++i) {
                for (auto const& command : commands)
                    errors += server(command).starts_with("error");
            }
        });
    };
    {
        // The threads are joined at the end of this block, before errors is checked. Each thread
        // that changes something ends with the original state: included, present and subscribed.
        // The checks after the block can therefore expect fixed results, whatever the order was.
        std::jthread const threads[] = {
            repeatInThread({"pass ZMVPowerSupply"}),
            repeatInThread({"pass ZMVPowerSupply", "pass ZMVFan"}),
            repeatInThread(
                {"modify " + member + " Included=boolean:false", "modify " + member + " Included=boolean:true"}),
            repeatInThread(
                {"set '/bmc/sensors/Power Supply 2/states' 0", "set '/bmc/sensors/Power Supply 2/states' 1"}),
            repeatInThread({"enumerate ZMV_PowerSupply", "associators " + supply, "references " + supply}),
            std::jthread([&] {
                for (int i = 0; i < 40; ++i) {
                    server.manager().deleteInstance({}, subscription.path);
                    server.manager().createInstance({}, subscription.path, subscription);
                }
            }),
        };
    }
    EXPECT_EQ(errors, 0);
    // This pass takes over events that are left from the last changes. The next one must then be
    // silent.
    runPassAndGetEvents();
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(countInstances("ZMV_PowerSupply"), 2);
    EXPECT_EQ(getCollectionStatus(), "GroupOperationalStatus = {2};\n");
}
