// Tests of the fan provider. Two other plug-ins are loaded, too: the base server provider publishes the computer system
// with which the fans are associated, and the executive subscribes to alerts and runs the passes in some tests.
#include "ProviderTest.h"
#include "text.h"

#include <regex>
#include <unistd.h>

using machine::Json;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

// Fan 1 belongs to a redundancy group. Fan 2 reports its speed in revolutions per minute. Fan 3 cools a processor.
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

// Values of the field "states" of a sensor. They describe the state of the fans that the sensor monitors.
enum : int { running = 1, failed = 16, degraded = 64, absent = 256 };   // for Fan 1 and Fan 3
enum : int { normal = 0, tooSlow = 8 };                                 // for Fan 2
// The value 0 isn't listed because the provider treats it as an unknown redundancy. For Fan 2, in
// contrast, 0 is the normal state.
enum : int { redundant = 1, lost = 2, reduced = 4, insufficient = 32 }; // for the sensor "System Fans"

// The provider looks at the sensors in its first request or pass, and many expectations depend on
// what it saw then. A test that needs a certain state at the start must set it before that. Tests
// that need several starts don't use this class, but create a Server for each case.
class FanTest : public ProviderTest {
protected:
    FanTest() : ProviderTest("ZMVFan", rack) {}

    // Returns the status of each fan, the property RedundancyStatus of the redundancy set, and the property
    // GroupOperationalStatus of the collection of all fans, for example "OK Unknown Error, set 2, all 6".
    std::string summarizeStatuses()
    {
        auto const getValues = [this](char const* className, char const* property) {
            // Removes the names of the properties, the quotation marks, braces and semicolons, and
            // the last line break. The lines `Status = "OK";` and `Status = "Unknown";` thus
            // become "OK Unknown" once the line break between them is replaced with a space.
            static std::regex const syntax("\\w+ = |[\"{};]|\n$");
            auto text = std::regex_replace(selectProperties({property}, enumerate(className)), syntax, "");
            std::ranges::replace(text, '\n', ' ');
            return text;
        };
        // The two numbers have different scales: 2 is the good value of both, but lost redundancy
        // is 4 for the set and 3 for the collection. Without fans, the text begins with the comma.
        return getValues("ZMV_Fan", "Status") + ", set " + getValues("ZMV_FanRedundancySet", "RedundancyStatus") +
               ", all " + getValues("ZMV_FanCollection", "GroupOperationalStatus");
    }
};

std::string const pathOfFan1 =
    "//srv1/root/vrt:ZMV_Fan.CreationClassName=\"ZMV_Fan\",SystemCreationClassName=\"ZMV_ComputerSystem\","
    "SystemName=\"srv1\",DeviceID=\"VRT:ZMV_Fan:1\"";

} // namespace

TEST_F(FanTest, PublishesFansWithAllProperties)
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
    // The sensor value 37.9 is cut to 37. The location "63-FF-01" becomes the label
    // "CabinetFan=01" here, while ZMV_FanLocation below pads it with FF to eight parts.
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
    // The 5 in the InstanceID is the group number that Fan 1 and the sensor "System Fans" share.
    // MinNumberNeeded is `minimumToRun`, which is 1, and not `minimumForRedundancy`, which is 2.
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

TEST_F(FanTest, HidesFanThatSeemsAbsentAtStartOrTwiceInARow)
{
    // The error code -11 means that the fan is absent or that the BMC is busy.
    Json const noFailure, otherFailure = 5, absentOrBusy = -11;
    // The passes build on each other, so the order of the rows matters. One failed reading after a
    // good one changes nothing. Two in a row make the status unknown, as in the fourth row, but
    // the fan is removed only after two readings in a row with -11, as in the sixth. The second
    // row raises no alert although the fan appears, because it may have been there before. In the
    // last row, the removal has been reported, so the return is reported, too.
    struct {
        Json const& failure;
        char const* events;
        char const* statuses;
    } const passes[] = {
        {absentOrBusy, "", "OK OK, set 2, all 2"},
        {noFailure, "", "OK OK OK, set 2, all 2"},
        {absentOrBusy, "", "OK OK OK, set 2, all 2"},
        {otherFailure, "", "Unknown OK OK, set 2, all 0"},
        {absentOrBusy, "", "Unknown OK OK, set 2, all 0"},
        {absentOrBusy, "1 trap 6039 flags 12", "OK OK, set 2, all 2"},
        {otherFailure, "", "OK OK, set 2, all 2"},
        {absentOrBusy, "", "OK OK, set 2, all 2"},
        {noFailure, "2 trap 6038 flags 8", "OK OK OK, set 2, all 2"},
    };
    // Must be set before the first request, in which the provider looks for the fans. At the
    // start, a single -11 is enough to hide a fan.
    server(R"(set /failures '{"BMC_sensor_read": {"Fan 1": -11}}')");
    EXPECT_EQ(summarizeStatuses(), "OK OK, set 2, all 2");
    server("subscribe");
    for (int number = 1; auto const& [failure, events, statuses] : passes) {
        SCOPED_TRACE(number++);
        server(R"(set /failures '{"BMC_sensor_read": {"Fan 1": )" + failure.dump() + "}}'");
        EXPECT_EQ(runPassAndGetEvents(), events);
        EXPECT_EQ(summarizeStatuses(), statuses);
    }
}

TEST(FanInsertionTest, SendsAlertOnlyIfFanWasCertainlyAbsent)
{
    std::string const certainlyAbsent = "'/bmc/sensors/Fan 1/states' " + std::to_string(absent);
    // The error code -11 means that the fan is absent or that the BMC is busy.
    std::string const absentOrBusy = R"(/failures '{"BMC_sensor_read": {"Fan 1": -11}}')";
    std::string const otherFailure = R"(/failures '{"BMC_sensor_read": {"Fan 1": 5}}')";
    // In the second case, -11 at the start and in one pass leaves open whether the fan was absent,
    // so its return raises no alert. A third -11 in a row settles it in the fourth case. In the
    // third case, the other failure interrupts the row.
    struct {
        std::vector<std::string> situations; // the state of Fan 1 in the first request, and then in each pass
        char const* events;                  // raised by the first pass after the fan works again
    } const cases[] = {
        {{certainlyAbsent, absentOrBusy}, "2 trap 6038 flags 8"},
        {{absentOrBusy, absentOrBusy}, ""},
        {{absentOrBusy, otherFailure, absentOrBusy}, ""},
        {{absentOrBusy, absentOrBusy, absentOrBusy}, "2 trap 6038 flags 8"},
    };
    for (int number = 1; auto const& [situations, events] : cases) {
        SCOPED_TRACE(number++);
        Server server(rack);
        server("subscribe");
        // std::exchange returns the old command and stores the new one. The first situation is
        // therefore met by the request `names ZMV_Fan`, which starts the provider, and the
        // following ones by passes.
        for (char const* nextCommand = "names ZMV_Fan"; auto const& situation : situations) {
            server("set " + situation);
            server(std::exchange(nextCommand, "pass ZMVFan"));
        }
        EXPECT_EQ(summarizeEvents(server("alerts")), "");
        server("set '/bmc/sensors/Fan 1/states' " + std::to_string(running));
        server("set /failures null");
        server("pass ZMVFan");
        EXPECT_EQ(summarizeEvents(server("alerts")), events);
    }
}

TEST_F(FanTest, PublishesSpeedInUnitOfSensor)
{
    // Fractions are treated differently: 37.9 becomes 37, but the 2399.5 of Fan 2 becomes 2400.
    // Fan 2 is also the only one with a DesiredSpeed. Fan 3, which cools a processor, has a
    // different FanType.
    EXPECT_EQ(selectProperties({"DesiredSpeed", "CurrentSpeed", "CurrentSpeedUnits", "FanType"}, enumerate("ZMV_Fan")),
              "FanType = 11;\nCurrentSpeed = 37;\nCurrentSpeedUnits = 1;\n"
              "FanType = 11;\nDesiredSpeed = 2400;\nCurrentSpeed = 2400;\nCurrentSpeedUnits = 0;\n"
              "FanType = 22;\nCurrentSpeed = 50;\nCurrentSpeedUnits = 1;\n");
    EXPECT_EQ(selectProperties({"CurrentReading", "BaseUnits"}, enumerate("ZMV_FanSpeedSensor")),
              "CurrentReading = 37;\nBaseUnits = 65;\nCurrentReading = 2400;\nBaseUnits = 19;\n"
              "CurrentReading = 50;\nBaseUnits = 65;\n");
    // The value is 4 for a hot-pluggable fan and 3 for one that isn't. Fan 2 has no "oem" data, so
    // its value is 0.
    EXPECT_EQ(selectProperties({"RemovalConditions"}, enumerate("ZMV_FanModule")),
              "RemovalConditions = 4;\nRemovalConditions = 0;\nRemovalConditions = 3;\n");
}

TEST_F(FanTest, SendsAlertsWhenFansOrTheirRedundancyChange)
{
    // The alerts depend on the change between two passes. A fan that comes back broken raises two,
    // 2 for its insertion and 3 for its failure. From `lost` to `reduced`, 8 is followed by 5, but
    // from `reduced` to `redundant` nothing is sent. The last row of each sensor leaves it in its
    // good state, so it doesn't disturb the rows of the next sensor.
    struct {
        char const* sensor;
        int previousStates;
        int currentStates;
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
    for (auto const& [sensor, previousStates, currentStates, events] : cases) {
        setSensorStates(sensor, previousStates);
        // The events of this pass are dropped. It makes `previousStates` the state with which the
        // next pass compares.
        runPassAndGetEvents();
        setSensorStates(sensor, currentStates);
        EXPECT_EQ(runPassAndGetEvents(), events) << sensor << " from " << previousStates << " to " << currentStates;
    }
}

TEST_F(FanTest, AddsTextsAndSnmpVariablesToAlerts)
{
    server("subscribe");
    // Without this pass, the provider would find the fan already absent at its start and would
    // send no alert about the removal.
    runPassAndGetEvents();
    setSensorStates("Fan 1", absent);
    setSensorStates("System Fans", lost);
    server("pass ZMVFan");
    // The alert about the redundancy concerns no single fan, so it has no tlvHeFltTolFanIndex, and
    // the last of its IndicationOIDs is "-1". The first OID of each alert ends with the number of
    // the trap, 6039 or 6037.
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

TEST_F(FanTest, HidesAbsentFanWithItsPartsAndAssociations)
{
    setSensorStates("Fan 1", absent);
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), "") << "the fan was already absent when the provider started";
    // A slot exists even without its fan, so FanSlot and SystemFanSlot still count 3.
    // MemberOfFanRedundancy isn't listed because Fan 1 is the only fan in a redundancy group.
    EXPECT_EQ(getChangedInstanceCounts(),
              "1 AutoStartFan FanRedundancySet FanCollection HostedFanRedundancySet HostedFanCollection, "
              "2 Fan FanModule FanSpeedSensor FanLocation AssociatedFanSensor SystemFanSensor RealizesFan FanInSlot "
              "FanElementLocation SystemFan SystemPhysicalFan MemberOfFanCollection, 3 FanSlot SystemFanSlot");
    EXPECT_THAT(server("get " + pathOfFan1), StartsWith("error 6 "));

    setSensorStates("Fan 1", running);
    EXPECT_EQ(runPassAndGetEvents(), "2 trap 6038 flags 8");
    EXPECT_EQ(getChangedInstanceCounts(),
              "1 MemberOfFanRedundancy, 3 Fan FanModule FanSpeedSensor FanLocation AssociatedFanSensor "
              "SystemFanSensor RealizesFan FanInSlot FanElementLocation SystemFan SystemPhysicalFan "
              "MemberOfFanCollection");
    EXPECT_EQ(selectProperties({"DeviceID"}, server("associators " + pathOfFan1 + " ZMV_AssociatedFanSensor")),
              "DeviceID = \"VRT:ZMV_FanSpeedSensor:1\";\n");
}

TEST_F(FanTest, IncludesFansAndTheirRedundancyInStatusOfServer)
{
    // The steps build on each other, and the worst remaining fault decides. A failed fan counts as
    // 3 if it belongs to a group and as 6 if it doesn't. Likewise, lost redundancy only degrades
    // the server, but insufficient redundancy is an error.
    struct {
        char const* sensor;
        int states;
        int status; // of the server: 2: OK, 3: degraded, 6: error
    } const steps[] = {
        {"Fan 1", failed, 3},   // Fan 1 has failed, but belongs to a redundancy group.
        {"Fan 1", absent, 3},   // After its removal, a failed fan is still included if it belongs to a group.
        {"Fan 1", running, 2},  // Fan 1 has been replaced.
        {"Fan 1", absent, 2},   // Fan 1 has been removed while it was working.
        {"Fan 2", tooSlow, 6},  // Fan 2 has failed, and belongs to no redundancy group.
        {"Fan 3", degraded, 6}, // Fan 3 is degraded, but Fan 2 is still worse.
        {"Fan 2", normal, 3},   // Fan 2 works again, but Fan 3 is still degraded.
        {"Fan 3", failed, 6},   // Fan 3 has failed, and belongs to no redundancy group.
        {"Fan 3", absent, 2},   // After its removal, a failed fan is ignored if it belongs to no group.
        {"System Fans", lost, 3},      {"System Fans", redundant, 2},
        {"System Fans", lost, 3},      {"System Fans", insufficient, 6},
        {"System Fans", redundant, 2},
    };
    runPassAndGetEvents();
    for (auto const& [sensor, states, status] : steps) {
        setSensorStates(sensor, states);
        // The status must be right at once and stay the same when nothing changes any more. The
        // server thus shows lost redundancy in the first pass, one pass earlier than the
        // GroupOperationalStatus of the collection.
        for (auto const* pass : {"in the first pass", "in the second pass"}) {
            runPassAndGetEvents();
            auto const value = std::to_string(status);
            EXPECT_EQ(selectProperties({"OperationalStatus"}, enumerate("ZMV_ComputerSystem")),
                      "OperationalStatus = {" + value + ", " + value + "};\n")
                << sensor << " " << states << " " << pass;
        }
    }
}

TEST_F(FanTest, KeepsStatusOkIfRedundancyWasLostBeforeStart)
{
    setSensorStates("System Fans", lost);
    server("subscribe");
    // Two passes are needed because the collection would follow a loss of redundancy only in the
    // second one. The set does show the loss as 4, but since the loss is older than the provider,
    // the collection stays at 2.
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(selectProperties({"RedundancyStatus"}, enumerate("ZMV_FanRedundancySet")), "RedundancyStatus = 4;\n");
    EXPECT_EQ(selectProperties({"GroupOperationalStatus"}, enumerate("ZMV_FanCollection")),
              "GroupOperationalStatus = {2};\n");
}

TEST_F(FanTest, DegradesStatusInSecondPassAfterRedundancyIsLost)
{
    // This request starts the provider while the fans are still redundant. If the redundancy were
    // lost before the start, the status of the collection would stay 2.
    EXPECT_EQ(summarizeStatuses(), "OK OK OK, set 2, all 2");
    setSensorStates("System Fans", lost);
    runPassAndGetEvents();
    EXPECT_EQ(summarizeStatuses(), "OK OK OK, set 4, all 2");
    runPassAndGetEvents();
    EXPECT_EQ(summarizeStatuses(), "OK OK OK, set 4, all 3");
}

TEST_F(FanTest, ReportsUnknownStatusUntilSensorsCanBeRead)
{
    server(R"(set /failures '{"BMC_sensor_read": {"Fan 2": 5, "System Fans": 5}}')");
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(summarizeStatuses(), "OK Unknown OK, set 0, all 0");
    setSensorStates("Fan 3", failed);
    EXPECT_EQ(runPassAndGetEvents(), "3 trap 6023 flags 16");
    // An error outranks an unknown status. The collection was at 0 because Fan 2 couldn't be read,
    // and goes to 6 as soon as Fan 3 has failed.
    EXPECT_EQ(summarizeStatuses(), "OK Unknown Error, set 0, all 6");
    setSensorStates("Fan 3", absent); // Only Fan 1 and Fan 2 are left.
    runPassAndGetEvents();

    // This replaces the earlier failures, so Fan 2 can be read again and goes from unknown to OK
    // without an alert. "System Fans" now fails with -11 instead of 5. As its redundancy has never
    // been read, this no longer makes the status of the collection unknown.
    server(R"(set /failures '{"BMC_sensor_read": {"System Fans": -11}}')");
    EXPECT_EQ(runPassAndGetEvents(), "") << "no fan has been repaired";
    EXPECT_EQ(summarizeStatuses(), "OK OK, set 0, all 2")
        << "many servers never report whether their fans are redundant";
    server("set /failures null");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(summarizeStatuses(), "OK OK, set 2, all 2");

    server(R"(set /failures '{"BMC_sensor_read": {"*": -11}}')");
    runPassAndGetEvents();
    runPassAndGetEvents();
    EXPECT_EQ(summarizeStatuses(), ", set 0, all 0") << "the BMC doesn't report the status of any fan";
}

TEST_F(FanTest, ReportsUnknownStatusIfBmcIsBusyFromTheStart)
{
    server(R"(set /failures '{"BMC_sensor_read": {"*": -11}}')");
    // One pass is enough here, because at the start a single -11 hides a fan.
    runPassAndGetEvents();
    EXPECT_EQ(summarizeStatuses(), ", set 0, all 0") << "it is unlikely that all fans have been removed";
}

TEST_F(FanTest, ReportsUnknownStatusAfterTwoFailedReadingsInARow)
{
    auto const makeReadingsFail = [this] {
        server(R"(set /failures '{"BMC_sensor_read": {"Fan 1": 5, "Fan 2": 5, "System Fans": 5}}')");
    };
    server("subscribe");
    setSensorStates("Fan 1", absent);
    runPassAndGetEvents();
    setSensorStates("Fan 2", tooSlow);
    setSensorStates("System Fans", reduced);
    EXPECT_EQ(runPassAndGetEvents(), "3 trap 6020 flags 16, 5");
    std::string const lastKnownStatuses = "Error OK, set 3, all 6";
    // A successful reading between two failed ones starts the count of failures anew, so the last
    // known statuses stay in place.
    for (int i = 0; i < 2; ++i) { // Only every second reading fails.
        makeReadingsFail();
        EXPECT_EQ(runPassAndGetEvents(), "");
        EXPECT_EQ(summarizeStatuses(), lastKnownStatuses);
        server("set /failures null");
        EXPECT_EQ(runPassAndGetEvents(), "");
        EXPECT_EQ(summarizeStatuses(), lastKnownStatuses);
    }
    makeReadingsFail();
    runPassAndGetEvents();
    EXPECT_EQ(runPassAndGetEvents(), "");
    // Two failures in a row also bring back Fan 1, because its absence is no longer confirmed.
    // That is why there are three statuses. Once the readings succeed again, it is hidden without
    // an alert, as the states are the last known ones.
    EXPECT_EQ(summarizeStatuses(), "Unknown Unknown OK, set 0, all 0");
    server("set /failures null");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(summarizeStatuses(), lastKnownStatuses);

    setSensorStates("Fan 2", normal);
    // Here -11 leads to the status 0, unlike in ReportsUnknownStatusUntilSensorsCanBeRead, because
    // the redundancy has been read before. The third command overwrites the states instead of
    // setting a failure, and nothing restores them, so it must stay the last one.
    for (std::string const failure :
         {"/failures/BMC_sensor_read '{\"System Fans\": 5}'", "/failures/BMC_sensor_read '{\"System Fans\": -11}'",
          "'/bmc/sensors/System Fans/states' 0"}) {
        runPassAndGetEvents();
        server("set " + failure);
        runPassAndGetEvents();
        EXPECT_EQ(summarizeStatuses(), "OK OK, set 3, all 3") << failure;
        runPassAndGetEvents();
        EXPECT_EQ(summarizeStatuses(), "OK OK, set 0, all 0") << failure;
        server("set /failures null");
    }
}

// The redundancy may be unreadable when the provider starts. Then the first successful reading must raise the same
// alerts as a successful reading at the start.
TEST(FanRedundancyTest, SendsSameAlertsIfFirstReadingFails)
{
    // If `lost` is the first state that can be read, it raises no alert, unlike a loss while the
    // provider is running. The states `reduced` and `insufficient` do raise one.
    struct {
        int states;
        char const* events;
    } const cases[] = {{redundant, ""}, {lost, ""}, {reduced, "5"}, {insufficient, "10 trap 6037 flags 12"}};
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

TEST_F(FanTest, KeepsFansWhileBmcIsUnreachable)
{
    server("subscribe");
    runPassAndGetEvents();
    server("set /bmc/reachable false");
    EXPECT_EQ(runPassAndGetEvents(), "");
    // CurrentSpeed is requested but missing from the answer. The name and the status are kept from
    // the earlier reading, but the speed isn't.
    EXPECT_EQ(selectProperties({"Name", "Status", "CurrentSpeed"}, getFirstInstance(enumerate("ZMV_Fan"))),
              "Name = \"Fan 1 at CabinetFan=01\";\nStatus = \"OK\";\n");
    EXPECT_EQ(countInstances("ZMV_FanLocation"), 3);
    server("set /bmc/reachable true");
    EXPECT_EQ(runPassAndGetEvents(), "");
}

TEST_F(FanTest, FindsFansOnceBmcResponds)
{
    server(R"(set /failures '{"BMC_open": {"98": 5}}')");
    server("subscribe");
    // This request finds no fans because the BMC can't be opened, so the next pass has to search
    // again. A fan that has failed by then raises its alert although the provider has never seen
    // it working.
    EXPECT_EQ(countInstances("ZMV_Fan"), 0);
    server("set /failures null");
    setSensorStates("Fan 1", failed);
    EXPECT_EQ(runPassAndGetEvents(), "3 trap 6036 flags 16");
    EXPECT_EQ(countInstances("ZMV_Fan"), 3);
}

TEST_F(FanTest, SendsAlertForFanThatFailedBeforeStart)
{
    setSensorStates("Fan 1", failed);
    server("names ZMV_AutoStart"); // starts the executive
    // The provider asks for a pass every 30 seconds, and for the first one 30 - 4 = 26 seconds
    // after the executive has found it. One minute is therefore enough.
    server("wait 60");
    EXPECT_THAT(server("alerts"), HasSubstr("Description = \"A fan has failed. Fan 1\";"));
}

TEST_F(FanTest, SendsAlertsToOtherSubscribersAfterClientUnsubscribes)
{
    server("subscribe");
    // The path must be read now, while the subscription of the client is the only one. Later, the
    // executive adds a second one.
    auto const subscription = cimom::toPath(getPath("CIM_IndicationSubscription --namespace root/interop"));
    server("names ZMV_AutoStart"); // starts the executive, which adds its own subscription
    server("wait 60");
    server.manager().deleteInstance({}, subscription);
    setSensorStates("Fan 1", failed);
    server("wait 60");
    EXPECT_THAT(server("alerts"), HasSubstr("Description = \"A fan has failed. Fan 1\";"));
}

// Two fans can have the same number because of a fault, or because the server numbers the fans of each zone separately.
TEST_F(FanTest, HidesOnlyAbsentFanOfTwoFansWithSameNumber)
{
    server("set '/bmc/sensors/Fan 3/oem/deviceNumber' 1");
    // Fan 1 and Fan 3 now have the same number, but each keeps its own association with the
    // server. If the number alone identified a fan, hiding Fan 3 below could also affect Fan 1.
    EXPECT_EQ(countInstances("ZMV_SystemFan"), 3);
    setSensorStates("Fan 3", absent);
    runPassAndGetEvents();
    EXPECT_EQ(selectProperties({"Name"}, enumerate("ZMV_FanModule")),
              "Name = \"Fan 1 at CabinetFan=01\";\nName = \"Fan 2 at CabinetFan=02\";\n");
    EXPECT_EQ(countInstances("ZMV_SystemFan"), 2);
    EXPECT_EQ(countInstances("ZMV_MemberOfFanCollection"), 2);
}

TEST_F(FanTest, AssociatesFansWithServerAfterHostNameChanges)
{
    // Counts the text "ZMV_Fan", with which names such as ZMV_FanCollection begin, too. The result
    // isn't the number of fans and serves only for a comparison before and after the change.
    auto const countMentionsOfFans = [this](std::string const& host) {
        return countOccurrences("ZMV_Fan",
                                server("associatornames ZMV_ComputerSystem.CreationClassName=\"ZMV_ComputerSystem\","
                                       "Name=\"" +
                                       host + "\""));
    };
    auto const number = countMentionsOfFans("srv1");
    EXPECT_GT(number, 0);
    server("set /host/name '\"srv2\"'");
    // No pass runs after the change, so the associations must take up the new name by the next
    // request.
    EXPECT_EQ(countMentionsOfFans("srv2"), number);
    EXPECT_EQ(countMentionsOfFans("srv1"), 0);
}

TEST_F(FanTest, SendsHeartbeatsIfFlagFileExistsAtStart)
{
    if (geteuid() != 0)
        GTEST_SKIP() << "only root can create the flag file";
    server(R"(set /host/files '{"/tmp/ZMV.heartbeats": ""}')");
    EXPECT_EQ(runPassAndGetEvents(), "");
    server("subscribe");
    // The earlier pass without a subscriber doesn't use up a number, so this heartbeat has the Id
    // 1.
    server("pass ZMVFan");
    EXPECT_EQ(selectProperties({"IndicationIdentifier", "Description", "Summary"}, server("alerts")),
              "IndicationIdentifier = \"ZMV:ZMV_FanIndication:1\";\n"
              "Description = \"Fan Heart Beat test indication\";\n"
              "Summary = \"Fan Heart Beat indication Id:1\";\n");
    EXPECT_EQ(runPassAndGetEvents(), "100");
}

TEST_F(FanTest, PublishesNoFansWithoutBmc)
{
    server("set /bmc null");
    EXPECT_EQ(runPassAndGetEvents(), "");
    // Without a BMC there isn't even a collection, whereas the fans stay if a BMC stops responding
    // later. The sum is 0 only if both counts are.
    EXPECT_EQ(countInstances("ZMV_Fan") + countInstances("ZMV_FanCollection"), 0);
}
