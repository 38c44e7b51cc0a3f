// The fans' plug-in, beside those of the base server and the executive.
#include "ProviderTest.h"
#include "text.h"

#include <regex>
#include <unistd.h>

using machine::Json;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

// A fan of a group, one that tells revolutions, and one that cools a processor.
Json const rack = Json::parse(R"json({
    "host": {"name": "srv1"},
    "bmc": {"sensors": {
        "Fan 1": {"kind": "fan", "instance": 1, "location": "63-FF-01", "value": 37.9,
                  "oem": {"deviceNumber": 1, "hotPluggable": true, "group": 5}},
        "Fan 2": {"kind": "fan speed", "instance": 2, "location": "63-FF-02", "value": 2399.5},
        "Fan 3": {"kind": "fan", "instance": 3, "location": "12-FF-01", "value": 50,
                  "oem": {"deviceNumber": 3, "hotPluggable": false}},
        "System Fans": {"kind": "fan redundancy",
                        "oem": {"group": 5, "minimumForRedundancy": 2, "minimumToRun": 1}}}}})json");

class Fans : public ProviderTest {
protected:
    Fans() : ProviderTest("ZMVFan", rack) {}

    // "OK Unknown Error, set 2, all 6": each fan, the redundancy set and the collection.
    std::string statuses()
    {
        auto const values = [this](char const* className, char const* property) {
            static std::regex const noise("\\w+ = |[\"{};]|\n$");
            auto text = std::regex_replace(selectProperties({property}, enumerate(className)), noise, "");
            std::ranges::replace(text, '\n', ' ');
            return text;
        };
        return values("ZMV_Fan", "Status") + ", set " + values("ZMV_FanRedundancySet", "RedundancyStatus") + ", all " +
               values("ZMV_FanCollection", "GroupOperationalStatus");
    }
};

std::string const fan = "//srv1/root/vrt:ZMV_Fan.CreationClassName=\"ZMV_Fan\","
                        "SystemCreationClassName=\"ZMV_ComputerSystem\",SystemName=\"srv1\",DeviceID=\"VRT:ZMV_Fan:";

} // namespace

TEST_F(Fans, ArePublished)
{
    EXPECT_EQ(enumerate("ZMV_AutoStartFan"), R"(instance of ZMV_AutoStartFan {
    ProviderName = "ZMVFan";
    WorkerMethodNameSpace = "root/vrt";
    WorkerPollInterval = 30;
    WorkerPollIntervalStagger = 4;
    ProviderStartedHostname = "srv1";
};
)");
    EXPECT_EQ(server("invoke ZMV_AutoStartFan Foo"), "return = 1;\n");
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_Fan")), R"(instance of ZMV_Fan {
    CreationClassName = "ZMV_Fan";
    SystemCreationClassName = "ZMV_ComputerSystem";
    SystemName = "srv1";
    DeviceID = "VRT:ZMV_Fan:1";
    Name = "Fan 1 at CabinetFan=01";
    Caption = "Fan 1 at CabinetFan=01";
    ElementName = "Fan 1 at CabinetFan=01";
    ActiveCooling = true;
    EnabledState = 5;
    RequestedState = 12;
    EnabledDefault = 2;
    FanType = 11;
    HealthState = 5;
    Status = "OK";
    OperationalStatus = {2};
    StatusDescriptions = {"Fan is operating properly"};
    Description = "Fan 1 at CabinetFan=01 provides cooling for Chassis. Fan is operating properly";
    TimeOfLastStateChange = "00000000000000.000000:000";
    VariableSpeed = true;
    CurrentSpeed = 37;
    CurrentSpeedUnits = 1;
};
)");
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_FanModule")), R"(instance of ZMV_FanModule {
    CreationClassName = "ZMV_FanModule";
    Tag = "VRT:ZMV_FanModule:1";
    Name = "Fan 1 at CabinetFan=01";
    Caption = "Fan 1 at CabinetFan=01";
    ElementName = "Fan 1 at CabinetFan=01";
    HealthState = 5;
    Status = "OK";
    OperationalStatus = {2};
    StatusDescriptions = {"Fan is operating properly"};
    Description = "Fan 1 at CabinetFan=01 provides cooling for Chassis. Fan is operating properly";
    PackageType = 7;
    RemovalConditions = 4;
};
)");
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_FanSpeedSensor")), R"(instance of ZMV_FanSpeedSensor {
    CreationClassName = "ZMV_FanSpeedSensor";
    SystemCreationClassName = "ZMV_ComputerSystem";
    SystemName = "srv1";
    DeviceID = "VRT:ZMV_FanSpeedSensor:1";
    Name = "Fan speed sensor for Fan 1 at CabinetFan=01";
    Caption = "Fan speed sensor for Fan 1 at CabinetFan=01";
    ElementName = "Fan speed sensor for Fan 1 at CabinetFan=01";
    EnabledState = 5;
    RequestedState = 12;
    EnabledDefault = 2;
    HealthState = 5;
    Status = "OK";
    OperationalStatus = {2};
    StatusDescriptions = {"Fan speed sensor is operating properly"};
    Description = "Fan 1 detects fan speed. Located at CabinetFan=01. Fan speed sensor is operating properly";
    PossibleStates = {"Normal"};
    CurrentState = "Normal";
    SensorType = 5;
    RateUnits = 0;
    UnitModifier = 0;
    CurrentReading = 37;
    BaseUnits = 65;
};
)");
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_FanLocation")), R"(instance of ZMV_FanLocation {
    Name = "VRT:ZMV_FanLocation:1";
    PhysicalPosition = "63-FF-01-FF-FF-FF-FF-FF";
    Caption = "Fan 1 at CabinetFan=01";
    ElementName = "Fan 1 at CabinetFan=01";
    ElementLocationTag = "CabinetFan=01";
    ElementLocationTagDesc = 0;
    Description = "The location of the fan Fan 1. Please refer to fan position CabinetFan=01 printed on the system.";
    LocationInformation = {"01"};
    LocationInfoDesc = {11};
};
)");
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_FanSlot")), R"(instance of ZMV_FanSlot {
    CreationClassName = "ZMV_FanSlot";
    Tag = "VRT:ZMV_FanSlot:1";
    Number = 1;
    Name = "Fan 1 at CabinetFan=01";
    Description = "Fan 1 at CabinetFan=01";
    Caption = "Fan 1 at CabinetFan=01";
    ElementName = "Fan 1 at CabinetFan=01";
    HealthState = 5;
    Status = "OK";
    OperationalStatus = {2};
    StatusDescriptions = {"Fan slot is operating properly"};
    ConnectorLayout = 6;
};
)");
    EXPECT_EQ(enumerate("ZMV_FanRedundancySet"), R"(instance of ZMV_FanRedundancySet {
    InstanceID = "VRT:ZMV_FanRedundancySet:5";
    Caption = "Cooling Redundancy Set 5";
    ElementName = "Cooling Redundancy Set 5";
    Description = "Cooling Redundancy Set 5 is a collection of fault tolerant fans that provide redundant cooling.";
    MinNumberNeeded = 1;
    MaxNumberSupported = 1;
    LoadBalanceAlgorithm = 0;
    TypeOfSet = {3};
    RedundancyStatus = 2;
};
)");
    EXPECT_EQ(enumerate("ZMV_FanCollection"), R"(instance of ZMV_FanCollection {
    InstanceID = "VRT:ZMV_FanCollection:1";
    Caption = "Cooling Collection";
    ElementName = "Cooling Collection";
    GroupOperationalStatus = {2};
    GroupStatusDescriptions = {"Fans are operating properly"};
    Description = "This is a collection of all devices including fans that provide cooling. Fans are operating properly";
};
)");
}

TEST_F(Fans, AreGoneWhenTheBmcSaysAbsentOrBusyAtFirstOrTwiceInARow)
{
    Json const answers, fails = 5, absentOrBusy = -11;
    struct {
        Json const& reading;
        char const* events;
        char const* statuses;
    } const passes[] = {
        {absentOrBusy, "", "OK OK, set 2, all 2"},
        {answers, "", "OK OK OK, set 2, all 2"},
        {absentOrBusy, "", "OK OK OK, set 2, all 2"},
        {fails, "", "Unknown OK OK, set 2, all 0"},
        {absentOrBusy, "", "Unknown OK OK, set 2, all 0"},
        {absentOrBusy, "1 trap 6039 flags 12", "OK OK, set 2, all 2"},
        {fails, "", "OK OK, set 2, all 2"},
        {absentOrBusy, "", "OK OK, set 2, all 2"},
        {answers, "2 trap 6038 flags 8", "OK OK OK, set 2, all 2"},
    };
    server(R"(set /failures '{"BMC_sensor_read": {"Fan 1": -11}}')");
    EXPECT_EQ(statuses(), "OK OK, set 2, all 2");
    server("subscribe");
    for (int number = 1; auto const& [reading, events, expected] : passes) {
        SCOPED_TRACE(number++);
        server(R"(set /failures '{"BMC_sensor_read": {"Fan 1": )" + reading.dump() + "}}'");
        EXPECT_EQ(runPassAndGetEvents(), events);
        EXPECT_EQ(statuses(), expected);
    }
}

TEST(Fan, IsInsertedWhenItWasSurelyAbsent)
{
    std::string const absent = "'/bmc/sensors/Fan 1/states' 256";
    std::string const absentOrBusy = R"(/failures '{"BMC_sensor_read": {"Fan 1": -11}}')";
    std::string const fails = R"(/failures '{"BMC_sensor_read": {"Fan 1": 5}}')";
    struct {
        std::vector<std::string> readings; // when it is found and in the passes after that
        char const* events;                // of the pass that reads it again
    } const cases[] = {
        {{absent, absentOrBusy}, "2 trap 6038 flags 8"},
        {{absentOrBusy, absentOrBusy}, ""},
        {{absentOrBusy, fails, absentOrBusy}, ""},
        {{absentOrBusy, absentOrBusy, absentOrBusy}, "2 trap 6038 flags 8"},
    };
    for (int number = 1; auto const& [readings, events] : cases) {
        SCOPED_TRACE(number++);
        Server server(rack);
        server("subscribe");
        for (char const* next = "names ZMV_Fan"; auto const& reading : readings) {
            server("set " + reading);
            server(std::exchange(next, "pass ZMVFan"));
        }
        EXPECT_EQ(summarizeEvents(server("alerts")), "");
        server("set '/bmc/sensors/Fan 1/states' 1");
        server("set /failures null");
        server("pass ZMVFan");
        EXPECT_EQ(summarizeEvents(server("alerts")), events);
    }
}

TEST_F(Fans, TellTheirSpeedInTheUnitOfTheirSensor)
{
    EXPECT_EQ(selectProperties({"DesiredSpeed", "CurrentSpeed", "CurrentSpeedUnits", "FanType"}, enumerate("ZMV_Fan")),
              "FanType = 11;\nCurrentSpeed = 37;\nCurrentSpeedUnits = 1;\n"
              "FanType = 11;\nDesiredSpeed = 2400;\nCurrentSpeed = 2400;\nCurrentSpeedUnits = 0;\n"
              "FanType = 22;\nCurrentSpeed = 50;\nCurrentSpeedUnits = 1;\n");
    EXPECT_EQ(selectProperties({"CurrentReading", "BaseUnits"}, enumerate("ZMV_FanSpeedSensor")),
              "CurrentReading = 37;\nBaseUnits = 65;\nCurrentReading = 2400;\nBaseUnits = 19;\n"
              "CurrentReading = 50;\nBaseUnits = 65;\n");
    EXPECT_EQ(selectProperties({"RemovalConditions"}, enumerate("ZMV_FanModule")),
              "RemovalConditions = 4;\nRemovalConditions = 0;\nRemovalConditions = 3;\n");
}

TEST_F(Fans, RaiseAlertsWhenTheyChange)
{
    enum : int { running = 1, failed = 16, degraded = 64, absent = 256 };   // of an availability sensor
    enum : int { redundant = 1, lost = 2, reduced = 4, insufficient = 32 }; // of a redundancy sensor
    enum : int { normal = 0, tooSlow = 8 };                                 // of a threshold sensor
    struct {
        char const* sensor;
        int before;
        int now;
        char const* events;
    } const cases[] = {
        {"Fan 1", running, absent, "1 trap 6039 flags 12"},
        {"Fan 1", absent, running, "2 trap 6038 flags 8"},
        {"Fan 1", absent, failed, "2 trap 6038 flags 8, 3 trap 6036 flags 16"},
        {"Fan 1", running, degraded, "9"},
        {"Fan 1", failed, running, "4"},
        {"Fan 1", running, running, ""},
        {"Fan 2", normal, tooSlow, "3 trap 6020 flags 16"},
        {"Fan 2", tooSlow, normal, "4 trap 6022 flags 8"},
        {"Fan 3", running, failed, "3 trap 6023 flags 16"},
        {"Fan 3", failed, running, "4 trap 6024 flags 8"},
        {"System Fans", redundant, reduced, "5"},
        {"System Fans", reduced, redundant, ""},
        {"System Fans", redundant, lost, "6 trap 6037 flags 12"},
        {"System Fans", lost, redundant, "8"},
        {"System Fans", lost, reduced, "8, 5"},
        {"System Fans", lost, insufficient, "10 trap 6037 flags 12"},
        {"System Fans", insufficient, lost, "6 trap 6037 flags 12"},
        {"System Fans", insufficient, redundant, "8"},
    };
    server("subscribe");
    for (auto const& [sensor, before, now, events] : cases) {
        setSensorStates(sensor, before);
        runPassAndGetEvents();
        setSensorStates(sensor, now);
        EXPECT_EQ(runPassAndGetEvents(), events) << sensor << " from " << before << " to " << now;
    }
}

TEST_F(Fans, DescribeTheAlert)
{
    server("subscribe");
    runPassAndGetEvents();
    setSensorStates("Fan 1", 256);
    setSensorStates("System Fans", 2);
    server("pass ZMVFan");
    EXPECT_EQ(
        selectProperties({"Description", "AlertingManagedElement", "AlertingElementFormat", "Summary", "tlvHoTrapFlags",
                          "sysName", "tlvHeFltTolFanChassis", "tlvHeFltTolFanIndex", "IndicationOIDs"},
                         server("alerts")),
        R"(Description = "A fan has been removed. Fan 1";
AlertingManagedElement = "//srv1/root/vrt:ZMV_Fan.CreationClassName=\"ZMV_Fan\",SystemCreationClassName=\"ZMV_ComputerSystem\",SystemName=\"srv1\",DeviceID=\"VRT:ZMV_Fan:1\"";
AlertingElementFormat = 2;
Summary = "Fan removed";
tlvHoTrapFlags = 12;
sysName = "srv1";
tlvHeFltTolFanChassis = 0;
tlvHeFltTolFanIndex = 1;
IndicationOIDs = {"1.3.6.1.4.1.32473.0.6039", "", "", "1.3.6.1.4.1.32473.6.2.6.7.1.1.0.1", "1.3.6.1.4.1.32473.6.2.6.7.1.2.0.1"};
Description = "Cooling redundancy has been lost. Cooling Redundancy Set 1";
AlertingManagedElement = "//srv1/root/vrt:ZMV_FanRedundancySet.InstanceID=\"VRT:ZMV_FanRedundancySet:5\"";
AlertingElementFormat = 2;
Summary = "Cooling redundancy lost";
tlvHoTrapFlags = 12;
sysName = "srv1";
tlvHeFltTolFanChassis = 0;
IndicationOIDs = {"1.3.6.1.4.1.32473.0.6037", "", "", "1.3.6.1.4.1.32473.6.2.6.7.1.1.0.1", "-1"};
)");
}

TEST_F(Fans, HideWithAllThatHangsOnThemWhileTheyAreGone)
{
    setSensorStates("Fan 1", 256);
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), ""); // absent from the start
    EXPECT_EQ(getChangedInstanceCounts(),
              "1 AutoStartFan FanRedundancySet FanCollection HostedFanRedundancySet HostedFanCollection, "
              "2 Fan FanModule FanSpeedSensor FanLocation AssociatedFanSensor SystemFanSensor RealizesFan FanInSlot "
              "FanElementLocation SystemFan SystemPhysicalFan MemberOfFanCollection, 3 FanSlot SystemFanSlot");
    EXPECT_THAT(server("get " + fan + "1\""), StartsWith("error 6 "));

    setSensorStates("Fan 1", 1);
    EXPECT_EQ(runPassAndGetEvents(), "2 trap 6038 flags 8");
    EXPECT_EQ(getChangedInstanceCounts(),
              "1 MemberOfFanRedundancy, 3 Fan FanModule FanSpeedSensor FanLocation AssociatedFanSensor "
              "SystemFanSensor RealizesFan FanInSlot FanElementLocation SystemFan SystemPhysicalFan "
              "MemberOfFanCollection");
    EXPECT_EQ(selectProperties({"DeviceID"}, server("associators " + fan + "1\" ZMV_AssociatedFanSensor")),
              "DeviceID = \"VRT:ZMV_FanSpeedSensor:1\";\n");
}

TEST_F(Fans, CountInTheStatusOfTheServer)
{
    struct {
        char const* sensor;
        int states;
        int status;
    } const steps[] = {
        {"Fan 1", 16, 3},       // a failed fan of a group degrades,
        {"Fan 1", 256, 3},      // also when it is pulled then
        {"Fan 1", 1, 2},        //
        {"Fan 1", 256, 2},      // but not when it was well
        {"Fan 2", 8, 6},        // one without a group fails the whole,
        {"Fan 3", 64, 6},       // whatever the others are,
        {"Fan 2", 0, 3},        //
        {"Fan 3", 16, 6},       //
        {"Fan 3", 256, 2},      // until it is pulled
        {"System Fans", 2, 3},  //
        {"System Fans", 1, 2},  //
        {"System Fans", 2, 3},  //
        {"System Fans", 32, 6}, //
        {"System Fans", 1, 2},
    };
    runPassAndGetEvents();
    for (auto const& [sensor, states, status] : steps) {
        setSensorStates(sensor, states);
        for (auto const* pass : {"at once", "and still"}) {
            runPassAndGetEvents();
            auto const value = std::to_string(status);
            EXPECT_EQ(selectProperties({"OperationalStatus"}, enumerate("ZMV_ComputerSystem")),
                      "OperationalStatus = {" + value + ", " + value + "};\n")
                << sensor << " " << states << " " << pass;
        }
    }
}

TEST_F(Fans, OfAGroupWithoutRedundancyFromTheStartCountAsWell)
{
    setSensorStates("System Fans", 2);
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(selectProperties({"RedundancyStatus"}, enumerate("ZMV_FanRedundancySet")), "RedundancyStatus = 4;\n");
    EXPECT_EQ(selectProperties({"GroupOperationalStatus"}, enumerate("ZMV_FanCollection")),
              "GroupOperationalStatus = {2};\n");
}

TEST_F(Fans, MissLostRedundancyFromTheSecondPassOn)
{
    EXPECT_EQ(statuses(), "OK OK OK, set 2, all 2");
    setSensorStates("System Fans", 2);
    runPassAndGetEvents();
    EXPECT_EQ(statuses(), "OK OK OK, set 4, all 2");
    runPassAndGetEvents();
    EXPECT_EQ(statuses(), "OK OK OK, set 4, all 3");
}

TEST_F(Fans, AreUnknownUntilTheyCanBeRead)
{
    server(R"(set /failures '{"BMC_sensor_read": {"Fan 2": 5, "System Fans": 5}}')");
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(statuses(), "OK Unknown OK, set 0, all 0");
    setSensorStates("Fan 3", 16);
    EXPECT_EQ(runPassAndGetEvents(), "3 trap 6023 flags 16");
    EXPECT_EQ(statuses(), "OK Unknown Error, set 0, all 6");
    setSensorStates("Fan 3", 256); // so the last bay is empty
    runPassAndGetEvents();

    server(R"(set /failures '{"BMC_sensor_read": {"System Fans": -11}}')");
    EXPECT_EQ(runPassAndGetEvents(), "") << "nobody has repaired anything";
    EXPECT_EQ(statuses(), "OK OK, set 0, all 2") << "many servers never tell of redundancy";
    server("set /failures null");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(statuses(), "OK OK, set 2, all 2");

    server(R"(set /failures '{"BMC_sensor_read": {"*": -11}}')");
    runPassAndGetEvents();
    runPassAndGetEvents();
    EXPECT_EQ(statuses(), ", set 0, all 0") << "nothing tells how the fans are";
}

TEST_F(Fans, AreUnknownWhereTheBmcIsBusyFromTheStart)
{
    server(R"(set /failures '{"BMC_sensor_read": {"*": -11}}')");
    runPassAndGetEvents();
    EXPECT_EQ(statuses(), ", set 0, all 0") << "hardly all of them have been pulled";
}

TEST_F(Fans, AreUnknownAfterTwoPassesWithoutAnAnswer)
{
    auto const fail = [this] {
        server(R"(set /failures '{"BMC_sensor_read": {"Fan 1": 5, "Fan 2": 5, "System Fans": 5}}')");
    };
    server("subscribe");
    setSensorStates("Fan 1", 256);
    runPassAndGetEvents();
    setSensorStates("Fan 2", 8);
    setSensorStates("System Fans", 4);
    EXPECT_EQ(runPassAndGetEvents(), "3 trap 6020 flags 16, 5");
    std::string const asRead = "Error OK, set 3, all 6";
    for (int i = 0; i < 2; ++i) { // at every second time
        fail();
        EXPECT_EQ(runPassAndGetEvents(), "");
        EXPECT_EQ(statuses(), asRead);
        server("set /failures null");
        EXPECT_EQ(runPassAndGetEvents(), "");
        EXPECT_EQ(statuses(), asRead);
    }
    fail();
    runPassAndGetEvents();
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(statuses(), "Unknown Unknown OK, set 0, all 0");
    server("set /failures null");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(statuses(), asRead);

    setSensorStates("Fan 2", 0);
    for (std::string const silence :
         {"/failures/BMC_sensor_read '{\"System Fans\": 5}'", "/failures/BMC_sensor_read '{\"System Fans\": -11}'",
          "'/bmc/sensors/System Fans/states' 0"}) {
        runPassAndGetEvents();
        server("set " + silence);
        runPassAndGetEvents();
        EXPECT_EQ(statuses(), "OK OK, set 3, all 3") << silence;
        runPassAndGetEvents();
        EXPECT_EQ(statuses(), "OK OK, set 0, all 0") << silence;
        server("set /failures null");
    }
}

// What is broken then was broken at the start.
TEST(FanRedundancy, IsFollowedFromTheFirstReadingOn)
{
    struct {
        int states;
        char const* events;
    } const cases[] = {{1, ""}, {2, ""}, {4, "5"}, {32, "10 trap 6037 flags 12"}};
    for (auto const& [states, events] : cases) {
        for (bool const isReadable : {true, false}) {
            Server server(rack);
            server("set '/bmc/sensors/System Fans/states' " + std::to_string(states));
            server("subscribe");
            if (!isReadable) {
                server(R"(set /failures '{"BMC_sensor_read": {"System Fans": 5}}')");
                server("pass ZMVFan");
                server("set /failures null");
            }
            server("pass ZMVFan");
            EXPECT_EQ(summarizeEvents(server("alerts")), events) << states << " " << isReadable;
        }
    }
}

TEST_F(Fans, StayWhileTheBmcIsAway)
{
    server("subscribe");
    runPassAndGetEvents();
    server("set /bmc/reachable false");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(selectProperties({"Name", "Status", "CurrentSpeed"}, getFirstInstance(enumerate("ZMV_Fan"))),
              "Name = \"Fan 1 at CabinetFan=01\";\nStatus = \"OK\";\n");
    EXPECT_EQ(countInstances("ZMV_FanLocation"), 3);
    server("set /bmc/reachable true");
    EXPECT_EQ(runPassAndGetEvents(), "");
}

TEST_F(Fans, AreFoundOnceTheBmcAnswers)
{
    server(R"(set /failures '{"BMC_open": {"98": 5}}')");
    server("subscribe");
    EXPECT_EQ(countInstances("ZMV_Fan"), 0);
    server("set /failures null");
    setSensorStates("Fan 1", 16);
    EXPECT_EQ(runPassAndGetEvents(), "3 trap 6036 flags 16");
    EXPECT_EQ(countInstances("ZMV_Fan"), 3);
}

TEST_F(Fans, RaiseAnAlertForWhatIsBrokenWhenTheServerStarts)
{
    setSensorStates("Fan 1", 16);
    server("names ZMV_AutoStart"); // the executive begins to work
    server("wait 60");
    EXPECT_THAT(server("alerts"), HasSubstr("Description = \"A fan has failed. Fan 1\";"));
}

TEST_F(Fans, RaiseAlertsForThoseWhoStayWhenAClientLeaves)
{
    server("subscribe");
    auto const subscription = cimom::toPath(getPath("CIM_IndicationSubscription --namespace root/interop"));
    server("names ZMV_AutoStart"); // the executive begins to work, with a subscription of its own
    server("wait 60");
    server.manager().deleteInstance({}, subscription);
    setSensorStates("Fan 1", 16);
    server("wait 60");
    EXPECT_THAT(server("alerts"), HasSubstr("Description = \"A fan has failed. Fan 1\";"));
}

// By some mistake of the hardware, or on a server that numbers them for each zone.
TEST_F(Fans, OfOneNumberComeAndGoAlone)
{
    server("set '/bmc/sensors/Fan 3/oem/deviceNumber' 1");
    EXPECT_EQ(countInstances("ZMV_SystemFan"), 3);
    setSensorStates("Fan 3", 256);
    runPassAndGetEvents();
    EXPECT_EQ(selectProperties({"Name"}, enumerate("ZMV_FanModule")),
              "Name = \"Fan 1 at CabinetFan=01\";\nName = \"Fan 2 at CabinetFan=02\";\n");
    EXPECT_EQ(countInstances("ZMV_SystemFan"), 2);
    EXPECT_EQ(countInstances("ZMV_MemberOfFanCollection"), 2);
}

TEST_F(Fans, FollowTheHostsName)
{
    auto const associated = [this](std::string const& host) {
        return countOccurrences("ZMV_Fan",
                                server("associatornames ZMV_ComputerSystem.CreationClassName=\"ZMV_ComputerSystem\","
                                       "Name=\"" +
                                       host + "\""));
    };
    auto const before = associated("srv1");
    EXPECT_GT(before, 0);
    server("set /host/name '\"srv2\"'");
    EXPECT_EQ(associated("srv2"), before);
    EXPECT_EQ(associated("srv1"), 0);
}

TEST_F(Fans, TellThatTheyAreWatched)
{
    if (geteuid() != 0)
        GTEST_SKIP() << "only root can make the flag file";
    server(R"(set /host/files '{"/tmp/ZMV.heartbeats": ""}')");
    EXPECT_EQ(runPassAndGetEvents(), "");
    server("subscribe");
    server("pass ZMVFan");
    EXPECT_EQ(selectProperties({"IndicationIdentifier", "Description", "Summary"}, server("alerts")),
              "IndicationIdentifier = \"ZMV:ZMV_FanIndication:1\";\n"
              "Description = \"Fan Heart Beat test indication\";\n"
              "Summary = \"Fan Heart Beat indication Id:1\";\n");
    EXPECT_EQ(runPassAndGetEvents(), "100");
}

TEST_F(Fans, AreNoneWithoutABmc)
{
    server("set /bmc null");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(countInstances("ZMV_Fan") + countInstances("ZMV_FanCollection"), 0);
}
