// The power supplies' plug-in, beside those of the base server and the fans.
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

enum : int { absent = 0, running = 1, failed = 3, failing = 5, withoutInput = 9 }; // of a supply's sensor
enum : int { redundant = 1, lost = 2, reduced = 4, insufficient = 32 };            // of a group's sensor

class PowerSupplies : public ProviderTest {
protected:
    PowerSupplies() : ProviderTest("ZMVPowerSupply", rack) {}

    std::string status() { return selectProperties({"GroupOperationalStatus"}, enumerate("ZMV_PowerCollection")); }
};

using PowerSupplyThreads = PowerSupplies;

} // namespace

TEST_F(PowerSupplies, ArePublished)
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

TEST_F(PowerSupplies, RaiseAlertsWhenTheyChange)
{
    struct {
        char const* sensor;
        int before;
        int now;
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
    for (auto const& [sensor, before, now, events] : cases) {
        setSensorStates(sensor, before);
        runPassAndGetEvents();
        setSensorStates(sensor, now);
        EXPECT_EQ(runPassAndGetEvents(), events) << sensor << " from " << before << " to " << now;
    }
}

TEST_F(PowerSupplies, ShowWhatAilsThem)
{
    struct {
        int states;
        char const* supply;
        char const* module;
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
    for (auto const& [states, supply, module] : cases) {
        setSensorStates("Power Supply 1", states);
        runPassAndGetEvents();
        EXPECT_EQ(selectProperties(properties, getFirstInstance(enumerate("ZMV_PowerSupply"))), supply);
        EXPECT_EQ(selectProperties(properties, getFirstInstance(enumerate("ZMV_PowerSupplyModule"))), module);
    }
}

TEST(PowerSupply, TellsTheCauseFromThePowerController)
{
    Server server("rack-server.json");
    server("subscribe");
    server("pass ZMVPowerSupply");
    server("alerts");
    auto const descriptions = [&] {
        return selectProperties({"StatusDescriptions"}, getFirstInstance(server("enumerate ZMV_PowerSupply")));
    };
    server("set '/mp/powerRegisters/B0:0:7A' 128");
    EXPECT_EQ(descriptions(), "StatusDescriptions = {\"Power Supply is operating properly\", "
                              "\"Extended Status VauxLow\"};\n");
    server("set '/mp/powerRegisters/B0:0:79' 16");
    server("set '/bmc/sensors/Power Supply 1/states' 3");
    server("pass ZMVPowerSupply");
    EXPECT_EQ(summarizeEvents(server("alerts")), "9 trap 6050 flags 16 status 2"); // the input is lost
    EXPECT_EQ(descriptions(), "StatusDescriptions = {\"Power Supply has failed\", \"Extended Status InputLoss\"};\n");
}

// On some servers the inventory tells whether a supply is there.
TEST(PowerSupply, StaysAsItWasWhileTheBmcIsBusyForAMoment)
{
    Server server(Json::parse(R"({"bmc": {"device": 48, "sensors": {"Power Supply 1": {"kind": "power supply"}},
                                  "frus": {"Power Supply 1": {"entity": 10}}}})"));
    auto const runPassAndGetEvents = [&] {
        server("pass ZMVPowerSupply");
        return summarizeEvents(server("alerts"));
    };
    server("subscribe");
    server("set '/bmc/sensors/Power Supply 1/states' 2"); // failed
    EXPECT_EQ(runPassAndGetEvents(), "3 trap 6050 flags 16 status 2");
    for (std::string const failures : {R"({"BMC_sensor_read": {"*": -11}})", R"({"BMC_FRU_read": {"*": 5}})"}) {
        server("set /failures '" + failures + "'");
        EXPECT_EQ(runPassAndGetEvents(), "") << failures;
        server("set /failures null");
        EXPECT_EQ(runPassAndGetEvents(), "") << failures;
    }
    server(R"(set /failures '{"BMC_sensor_read": {"*": -11}}')");
    EXPECT_EQ(runPassAndGetEvents() + runPassAndGetEvents(), "") << "nobody has repaired it";
    EXPECT_EQ(selectProperties({"Status"}, server("enumerate ZMV_PowerSupply")), "Status = \"Unknown\";\n");
    server("set /failures null");
    EXPECT_EQ(runPassAndGetEvents(), "");
    server("set /bmc/frus {}");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(runPassAndGetEvents(), "1 trap 6034 flags 12");
    server(R"(set /failures '{"BMC_sensor_read": {"*": -11}}')");
    server(R"(set /bmc/frus '{"Power Supply 1": {"entity": 10}}')");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(runPassAndGetEvents(), "2 trap 6033 flags 8") << "its inventory is enough to tell that it has come";
}

TEST(PowerSupply, TellsItsNumbersOnceItsInventoryCanBeRead)
{
    Server server(Json::parse(R"({"bmc": {
        "sensors": {"Power Supply 1": {"kind": "power supply"}},
        "frus": {"Power Supply 1": {"entity": 10, "instance": 1, "part": "PN1", "serial": "SN1"}}}})"));
    auto const numbers = [&] {
        return selectProperties({"PartNumber", "SerialNumber"}, server("enumerate ZMV_PowerSupplyModule"));
    };
    server(R"(set /failures '{"BMC_FRU_read": {"*": 5}}')");
    EXPECT_EQ(numbers(), "");
    server("set /failures null");
    EXPECT_EQ(numbers(), "PartNumber = \"PN1\";\nSerialNumber = \"SN1\";\n");
}

TEST(PowerSupply, HasTheNumbersOfTheOneInTheBay)
{
    auto facts = rack;
    facts["bmc"]["frus"]["Supply 1"] = {{"entity", 10}};
    Server server(facts);
    struct {
        char const* bay;
        char const* inventory;
        char const* numbers;
    } const cases[] = {
        {"not yet written", R"({"entity": 10})", "PartNumber = \"PN1\";\nSerialNumber = \"SN1\";\n"},
        {"the first, written in another way", R"({"entity": 10, "part": "PN1-A", "serial": "SN1  "})",
         "PartNumber = \"PN1\";\nSerialNumber = \"SN1\";\n"},
        {"another", R"({"entity": 10, "part": "PN8", "serial": "SN8"})",
         "PartNumber = \"PN8\";\nSerialNumber = \"SN8\";\n"},
        {"can't be read", "null", "PartNumber = \"PN8\";\nSerialNumber = \"SN8\";\n"},
        {"empty", R"({"entity": 10})", "PartNumber = \"PN8\";\nSerialNumber = \"SN8\";\n"},
        {"one without a part number", R"({"entity": 10, "serial": "SN9"})", "SerialNumber = \"SN9\";\n"},
        {"the first again", R"({"entity": 10, "part": "PN1-A", "serial": "SN1  "})",
         "PartNumber = \"PN1\";\nSerialNumber = \"SN1\";\n"},
    };
    for (auto const& [bay, inventory, numbers] : cases) {
        server("set '/bmc/frus/Supply 1' '" + std::string(inventory) + "'");
        EXPECT_EQ(selectProperties({"PartNumber", "SerialNumber"},
                                   getFirstInstance(server("enumerate ZMV_PowerSupplyModule"))),
                  numbers)
            << bay;
    }
}

TEST(PowerSupply, IsNamedByItsOwnNumbersWhenItFails)
{
    auto facts = rack;
    facts["bmc"]["frus"]["Supply 1"] = {{"entity", 10}, {"part", "PN1"}, {"serial", "SN1"}};
    Server server(facts);
    auto const numbersOfPass = [&](int states) {
        server("set '/bmc/sensors/Power Supply 1/states' " + std::to_string(states));
        server("pass ZMVPowerSupply");
        return selectProperties({"tlvHeFltTolPowerSupplySerialNumber", "tlvHeFltTolPowerSupplySparePartNum"},
                                server("alerts"));
    };
    auto const numbers = [](std::string const& which) {
        return "tlvHeFltTolPowerSupplySerialNumber = \"SN" + which + "\";\ntlvHeFltTolPowerSupplySparePartNum = \"PN" +
               which + "\";\n";
    };
    auto const insert = [&](std::string const& which) {
        server("set '/bmc/frus/Supply 1' '{\"part\": \"PN" + which + "\", \"serial\": \"SN" + which + "\"}'");
    };
    server("subscribe");
    EXPECT_EQ(numbersOfPass(failed), numbers("1"));
    insert("8"); // between two passes
    EXPECT_EQ(numbersOfPass(running), numbers("8"));
    EXPECT_EQ(numbersOfPass(absent), "");
    insert("9");
    EXPECT_EQ(numbersOfPass(running), "");
    server("set '/bmc/frus/Supply 1' null");
    EXPECT_EQ(numbersOfPass(failed), numbers("9")) << "pulled as soon as it had failed";
}

TEST(PowerSupply, ShowsTheFirmwareOfThePowerControllerOnceThatAnswers)
{
    Server server("rack-server.json");
    server("set /smbios/versionIndicators null");
    server(R"(set /failures '{"getResponse": {"114": 5}}')");
    EXPECT_EQ(server("names ZMV_PowerControllerFirmware"), "");
    server("set /failures null");
    server("pass ZMVPowerSupply");
    EXPECT_EQ(selectProperties({"VersionString"}, server("enumerate ZMV_PowerControllerFirmware")),
              "VersionString = \"3.3\";\n");
}

TEST_F(PowerSupplies, DescribeTheAlert)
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

TEST_F(PowerSupplies, HideWithAllThatHangsOnThemWhileTheyAreGone)
{
    std::string const withSupply =
        " PowerSupply PowerSupplyModule PowerMeter PowerSupplyLocation AssociatedPowerMeter SystemPowerMeter "
        "RealizesPowerSupply PowerSupplyInSlot PowerSupplyElementLocation SystemPowerSupply SystemPhysicalPowerSupply "
        "MemberOfPowerRedundancy MemberOfPowerCollection";
    auto const supply = getPath("ZMV_PowerSupply", 1);
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), "");
    getChangedInstanceCounts();

    setSensorStates("Power Supply 2", absent);
    setSensorStates("Power Supplies", lost);
    EXPECT_EQ(runPassAndGetEvents(), "1 trap 6034 flags 12, 6 trap 6032 flags 12");
    EXPECT_EQ(getChangedInstanceCounts(), "1" + withSupply);
    EXPECT_THAT(server("get " + supply), StartsWith("error 6 "));
    EXPECT_EQ(status(), "GroupOperationalStatus = {3};\n");

    setSensorStates("Power Supply 2", running);
    setSensorStates("Power Supplies", redundant);
    EXPECT_EQ(runPassAndGetEvents(), "2 trap 6033 flags 8, 8 trap 6054 flags 8");
    EXPECT_EQ(getChangedInstanceCounts(), "2" + withSupply);
    EXPECT_EQ(status(), "GroupOperationalStatus = {2};\n");
}

TEST_F(PowerSupplies, MayBeLeftOut)
{
    server("subscribe");
    runPassAndGetEvents();
    EXPECT_EQ(server("modify " + getPath("ZMV_MemberOfPowerRedundancy") + " Included=boolean:false"), "");
    auto const included = "Included = false;\nIncluded = true;\n";
    EXPECT_EQ(selectProperties({"Included"}, enumerate("ZMV_MemberOfPowerRedundancy")), included);
    EXPECT_EQ(selectProperties({"Included"}, enumerate("ZMV_MemberOfPowerCollection")), included);
    EXPECT_EQ(server("show /bmc/variables/XRHVM2"), "\"FE FF\"\n");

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
    EXPECT_EQ(runPassAndGetEvents(), "6 trap 6032 flags 12");
    EXPECT_EQ(status(), "GroupOperationalStatus = {2};\n");
    EXPECT_EQ(server("modify " + getPath("ZMV_MemberOfPowerCollection") + " Included=boolean:true"), "");
    EXPECT_EQ(status(), "GroupOperationalStatus = {3};\n"); // at once
}

TEST_F(PowerSupplies, StayAsTheyAreWhenAChangeIsRefused)
{
    auto const member = getPath("ZMV_MemberOfPowerCollection");
    auto const hidden = getPath("ZMV_MemberOfPowerCollection", 1);
    auto const supply = getPath("ZMV_PowerSupply");
    setSensorStates("Power Supply 2", absent);
    server("subscribe");
    runPassAndGetEvents();

    auto const modify = [&](std::string const& wanted, cimom::Value const& included, char const* const* properties) {
        cimom::Instance instance(cimom::toPath(wanted));
        if (included.data().type != CMPI_null)
            instance.properties.set("Included", included);
        try {
            server.manager().modifyInstance({}, instance.path, instance, const_cast<char const**>(properties));
            return 0;
        } catch (cimom::CimError const& error) {
            return static_cast<int>(error.code());
        }
    };
    char const* const none[] = {nullptr};
    char const* const other[] = {"ElementName", nullptr};
    char const* const right[] = {"Included", nullptr};
    auto const no = cimom::toValue("boolean", false);
    struct {
        std::string path;
        cimom::Value included;
        char const* const* properties;
        int code;
    } const cases[] = {
        {member, no, other, 4},
        {member, no, none, 4},
        {member, "false", right, 4},
        {member, {}, right, 4},
        {member, cimom::toValue("boolean", nullptr), nullptr, 4},
        {hidden, no, nullptr, 6},
        {member.substr(0, member.find('.')), no, nullptr, 6},
        {supply, no, nullptr, 7},
        {member, cimom::toValue("boolean", true), right, 0}, // it is
    };
    for (auto const& [wanted, included, properties, code] : cases)
        EXPECT_EQ(modify(wanted, included, properties), code) << wanted << " " << cimom::toMof(included);
    EXPECT_EQ(selectProperties({"Included"}, enumerate("ZMV_MemberOfPowerCollection")), "Included = true;\n");
    EXPECT_EQ(server("show /bmc/variables"), "error: there is no field /bmc/variables\n");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(modify(member, no, right), 0);
}

// Outside a group every supply is needed.
TEST(PowerSupply, WithoutAGroupFailsTheWhole)
{
    auto alone = rack;
    alone["bmc"]["sensors"]["Power Supply 1"]["oem"].erase("group");
    Server server(alone);
    struct {
        char const* supply;
        int states;
        int status;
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

TEST_F(PowerSupplies, HaveAMeterOnceTheyCanBeRead)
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

TEST_F(PowerSupplies, HaveNoMeterForLongWhenTheyDontMeasure)
{
    server(R"(set '/bmc/sensors/Power Supply 1/unit' '"none"')");
    for (int expected : {1, 2, 1}) {
        server(expected == 2 ? R"(set /failures '{"BMC_sensor_read": {"Power Supply 1": 5}}')" : "set /failures null");
        runPassAndGetEvents();
        runPassAndGetEvents();
        EXPECT_EQ(countInstances("ZMV_PowerMeter"), expected);
    }
}

TEST(PowerSupply, MayBeLeftOutThoughTheBmcHasNoFlagForIt)
{
    auto many = rack;
    for (int i = 3; i <= 17; ++i)
        many["bmc"]["sensors"]["Power Supply " + std::to_string(i)] = {{"kind", "power supply"}, {"instance", i}};
    Server server(many);
    auto const members = server("names ZMV_MemberOfPowerCollection");
    auto const last = members.substr(members.rfind('\n', members.size() - 2) + 1);
    EXPECT_EQ(server("modify " + last.substr(0, last.size() - 1) + " Included=boolean:false"), "");
    EXPECT_EQ(countOccurrences("Included = false", server("enumerate ZMV_MemberOfPowerCollection")), 1);
    EXPECT_EQ(server("show /bmc/variables"), "error: there is no field /bmc/variables\n");
    std::ifstream store(machine::Machine::current().getRootFolder() / "etc/cim/ZMVPowerSupply.txt");
    std::string const choices(std::istreambuf_iterator<char>(store), {});
    EXPECT_EQ(countOccurrences(" 1\r\n", choices), 16);
    EXPECT_THAT(choices, testing::EndsWith(":17\" 0\r\n"));
}

TEST(PowerSupplyChoices, SurviveARestart)
{
    auto const run = [](std::string const& commands) { return runInNewProcess(rack, commands); };
    auto const memberships = run("names ZMV_MemberOfPowerCollection\n");
    auto const second = memberships.substr(memberships.find('\n') + 1);
    run("modify " + second.substr(0, second.find('\n')) + " Included=boolean:false\n");

    auto const choices = run("enumerate ZMV_MemberOfPowerCollection\n");
    EXPECT_EQ(selectProperties({"Included"}, choices), "Included = true;\nIncluded = false;\n");

    // The choice holds for a supply that is away at the start and comes later.
    auto const away = run("set '/bmc/sensors/Power Supply 2/states' 0\nenumerate ZMV_PowerSupply\n"
                          "set '/bmc/sensors/Power Supply 2/states' 1\npass ZMVPowerSupply\n"
                          "enumerate ZMV_MemberOfPowerCollection\n");
    EXPECT_EQ(selectProperties({"Included"}, away), "Included = true;\nIncluded = false;\n");

    // The BMC was replaced: it learns the choices again.
    auto const flags = run("set /bmc/variables null\nenumerate ZMV_PowerCollection\nshow /bmc/variables/XRHVM2\n");
    EXPECT_THAT(flags, testing::EndsWith("\"FD FF\"\n"));
}

// Earlier versions stored a choice for each name that the host had.
TEST(PowerSupplyChoices, AreThoseMadeUnderTheNameOfTheHost)
{
    auto const record = [](std::string const& host, int supply, bool included) {
        return "//" + host + R"(/root/vrt:ZMV_PowerSupply.CreationClassName="ZMV_PowerSupply",)" +
               R"(SystemCreationClassName="ZMV_ComputerSystem",SystemName=")" + host +
               R"(",DeviceID="VRT:ZMV_PowerSupply:)" + std::to_string(supply) + "\" " + (included ? "1" : "0") + "\r\n";
    };
    struct {
        char const* host;
        std::string before;
        bool included;
    } const cases[] = {
        {"localhost", record("localhost", 1, true) + record("rack1", 1, false), false},
        {"localhost", record("rack1", 1, false) + record("localhost", 1, true), false},
        {"rack1", record("rack1", 1, true) + record("old", 1, false), true},
        {"rack2", record("old", 1, true) + record("rack1", 1, false), false},
    };
    auto const removed = record("old", 11, false);
    for (auto const& [host, before, included] : cases) {
        auto facts = rack;
        facts["host"] = {{"name", host}, {"files", {{"/etc/cim/ZMVPowerSupply.txt", removed + before}}}};
        Server server(facts);
        EXPECT_EQ(selectProperties({"Included"}, getFirstInstance(server("enumerate ZMV_MemberOfPowerCollection"))),
                  included ? "Included = true;\n" : "Included = false;\n");
        std::ifstream store(machine::Machine::current().getRootFolder() / "etc/cim/ZMVPowerSupply.txt");
        EXPECT_EQ(std::string(std::istreambuf_iterator<char>(store), {}),
                  removed + record(host, 1, included) + record(host, 2, true));
    }
}

// Until then the supplies count, but a guess must not take the place of the choice, nor of what a client says
// meanwhile.
TEST(PowerSupplyChoices, OfTheBmcWaitUntilTheyCanBeRead)
{
    auto facts = rack;
    facts["bmc"]["variables"]["XRHVM2"] = "FC FF"; // neither
    std::string const members = "enumerate ZMV_MemberOfPowerCollection\n";
    std::string const unreadable = "set /failures '{\"BMC_EV_get\": {\"*\": 5}}'\n";
    auto const names = runInNewProcess(facts, unreadable + "names ZMV_MemberOfPowerCollection\n");
    EXPECT_EQ(selectProperties({"Included"},
                               runInNewProcess(facts, unreadable + "modify " + names.substr(0, names.find('\n')) +
                                                          " Included=boolean:true\npass ZMVPowerSupply\n" + members +
                                                          "set /failures null\npass ZMVPowerSupply\n" + members)),
              "Included = true;\nIncluded = true;\nIncluded = true;\nIncluded = false;\n");
    EXPECT_EQ(selectProperties({"Included"}, runInNewProcess(facts, members)), "Included = true;\nIncluded = false;\n");
}

TEST_F(PowerSupplies, StayIncludedWhenTheChoiceCantBeKept)
{
    auto const member = getPath("ZMV_MemberOfPowerCollection");
    // Stands where the new content would go.
    std::filesystem::create_directory(machine::Machine::current().getRootFolder() / "etc/cim/ZMVPowerSupply.txt.new");
    EXPECT_THAT(server("modify " + member + " Included=boolean:false"), StartsWith("error 1 "));
    EXPECT_EQ(selectProperties({"Included"}, server("get " + member)), "Included = true;\n");
}

TEST_F(PowerSupplies, AreUnknownUntilTheyCanBeRead)
{
    server(R"(set /failures '{"BMC_sensor_read": {"Power Supply 1": 5}}')");
    server("subscribe");
    runPassAndGetEvents();
    EXPECT_EQ(selectProperties({"Status"}, enumerate("ZMV_PowerSupply")), "Status = \"Unknown\";\nStatus = \"OK\";\n");
    EXPECT_EQ(status(), "GroupOperationalStatus = {0};\n");
    server("set /failures null");
    EXPECT_EQ(runPassAndGetEvents(), ""); // nobody has repaired anything
}

TEST_F(PowerSupplies, AreWatchedThoughTheFileOfChoicesCantBeOpened)
{
    auto const file = machine::Machine::current().getRootFolder() / "etc/cim/ZMVPowerSupply.txt";
    std::filesystem::create_directories(file);
    server(R"(set /bmc/variables '{"XRHVM2": "FD FF"}')");
    server("subscribe");
    LogCapture log("ZMVPowerSupply");
    runPassAndGetEvents();
    setSensorStates("Power Supply 1", failed);
    EXPECT_EQ(runPassAndGetEvents(), "3 trap 6050 flags 16 status 2");
    EXPECT_EQ(countOccurrences("Is a directory", log.takeLines()), 1);
    auto const included = [this] { return selectProperties({"Included"}, enumerate("ZMV_MemberOfPowerCollection")); };
    EXPECT_EQ(included(), "Included = true;\nIncluded = false;\n") << "the BMC knows";

    // Not even what seems to be so already can be promised: the file may tell another choice.
    auto const modify = "modify " + getPath("ZMV_MemberOfPowerCollection") + " Included=boolean:";
    for (auto const* const choice : {"false", "true"})
        EXPECT_EQ(server(modify + choice), "error 1 ERR_FAILED: the choice can't be stored\n");
    std::filesystem::remove(file);
    std::ofstream(file) << getPath("ZMV_PowerSupply") << " 0\n";
    runPassAndGetEvents();
    EXPECT_EQ(included(), "Included = false;\nIncluded = false;\n");
    EXPECT_EQ(server(modify + "true"), "");
    EXPECT_EQ(included(), "Included = true;\nIncluded = false;\n");
}

TEST_F(PowerSupplies, StayWhileTheBmcIsAway)
{
    server("subscribe");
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

TEST_F(PowerSupplies, TellThatTheyAreWatched)
{
    if (geteuid() != 0)
        GTEST_SKIP() << "only root can make the flag file";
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

// The fans' provider posts to the base server meanwhile, too.
TEST_F(PowerSupplyThreads, DoNotWaitForEachOther)
{
    auto const member = getPath("ZMV_MemberOfPowerRedundancy");
    auto const supply = getPath("ZMV_PowerSupply");
    server("subscribe");
    auto const names = server("names CIM_IndicationSubscription --namespace root/interop");
    cimom::Instance const subscription(cimom::toPath(names.substr(0, names.find('\n'))));
    std::atomic<int> unexpected = 0;
    auto const repeat = [&](std::vector<std::string> const& commands) {
        return std::jthread([&, commands] {
            for (int i = 0; i < 40; ++i) {
                for (auto const& command : commands)
                    unexpected += server(command).starts_with("error");
            }
        });
    };
    {
        std::jthread const threads[] = {
            repeat({"pass ZMVPowerSupply"}),
            repeat({"pass ZMVPowerSupply", "pass ZMVFan"}),
            repeat({"modify " + member + " Included=boolean:false", "modify " + member + " Included=boolean:true"}),
            repeat({"set '/bmc/sensors/Power Supply 2/states' 0", "set '/bmc/sensors/Power Supply 2/states' 1"}),
            repeat({"enumerate ZMV_PowerSupply", "associators " + supply, "references " + supply}),
            std::jthread([&] {
                for (int i = 0; i < 40; ++i) {
                    server.manager().deleteInstance({}, subscription.path);
                    server.manager().createInstance({}, subscription.path, subscription);
                }
            }),
        };
    }
    EXPECT_EQ(unexpected, 0);
    runPassAndGetEvents();
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(countInstances("ZMV_PowerSupply"), 2);
    EXPECT_EQ(status(), "GroupOperationalStatus = {2};\n");
}
