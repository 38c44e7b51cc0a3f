#include "ComputerSystemLedMRA.h"
#include "ComputerSystemMRA.h"
#include "Machine.h"
#include "Records.h"
#include "WarningCapture.h"

#include <gmock/gmock.h>

#include <ctime>
#include <memory>

using machine::Json;
using machine::Machine;
using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
using testing::StartsWith;

namespace {

using Data = ComputerSystemMRADataObject;

Logger const logger("test");

void start(std::string const& facts)
{
    Machine::current().start(Json::parse(facts));
}

Data gather(ComputerSystemMRA& adapter, long bootTime)
{
    Data data(logger);
    data.setLastBootUpTime(bootTime);
    EXPECT_EQ(adapter.getFirstData(true, data), 0);
    return data;
}

Data gather(long bootTime = 0)
{
    return gather(*std::unique_ptr<ComputerSystemMRA>(computerSystemMRAFactory(logger)), bootTime);
}

} // namespace

TEST(ComputerSystem, IsDescribedByItsFirmwareHostAndController)
{
    start(R"({
        "host": {"system": {"sysname": "VMkernel", "release": "5.1.0", "version": "#1 SMP"}},
        "smbios": {
            "bios": {"version": "K70", "releaseDate": "03/15/2010"},
            "system": {"manufacturer": "Maker", "productName": "Rack 1", "version": "A", "serialNumber": "SYS1",
                       "uuid": "30373237-3132-4D32-3235-303330304D30", "skuNumber": "SKU1"},
            "virtualId": {"serialNumber": "VID1", "uuid": "11111111-2222-3333-4444-555555555555"},
            "macInfo": {"macAddresses": ["02:00:00:00:00:0A", "02:00:00:00:00:0B"]},
            "chassis": {"chassisType": 151, "assetTag": "A\tB"},
            "oemStrings": {"strings": ["Nothing", "Product ID: 654321-B21"]},
            "tpmStatus": {"status": 2}
        },
        "bmc": {"variables": {"XRHRN11": "10 03 01 00"}}
    })");
    auto const data = gather();

    EXPECT_EQ(getValue(data, &Data::getBiosVersion), "K70");
    EXPECT_EQ(getValue(data, &Data::getBiosReleaseDate), "2010.03.15");
    EXPECT_EQ(getValue(data, &Data::getManufacturer), "Maker");
    EXPECT_EQ(getValue(data, &Data::getSystemProductName), "Rack 1");
    EXPECT_EQ(getValue(data, &Data::getSystemHWVersion), "A");
    EXPECT_EQ(getValue(data, &Data::getSystemSerialNumber), "VID1");
    EXPECT_EQ(getValue(data, &Data::getSystemUUID), "11111111-2222-3333-4444-555555555555");
    EXPECT_EQ(getValue(data, &Data::getSystemVirtualSerialNumber), "SYS1");
    EXPECT_EQ(getValue(data, &Data::getSystemVirtualUUID), "30373237-3132-4D32-3235-303330304D30");
    EXPECT_EQ(getValue(data, &Data::getSystemMACAddress), "02:00:00:00:00:0A");
    EXPECT_EQ(getValue(data, &Data::getSystemCorrelatableId),
              "30373237-3132-4D32-3235-303330304D30::02:00:00:00:00:0A");
    EXPECT_EQ(getValue<int>(data, &Data::getChassisType), 23);
    EXPECT_EQ(getValue<std::string>(data, &Data::getChassisType), "Rack Mount Chassis");
    EXPECT_EQ(getValue(data, &Data::getSystemAssetTag), "A\\x9B");
    EXPECT_EQ(getValue(data, &Data::getSystemProductID), "654321-B21");
    EXPECT_EQ(getValue(data, &Data::getTPMStatus), TPMStatusEnum{4});
    EXPECT_EQ(getValue(data, &Data::getHostOSName), "VMkernel");
    EXPECT_EQ(getValue(data, &Data::getHostOSVersion), "5.1.0");
    EXPECT_EQ(getValue(data, &Data::getHostOSDescription), "#1 SMP");
    EXPECT_EQ(getValue(data, &Data::getSolutionName), "Tarvic Orbit v3.1.0");
    EXPECT_EQ(getValue(data, &Data::getIncludedInSolution), true);
    EXPECT_EQ(getValue(data, &Data::canSystemBeReset), true);
}

TEST(ComputerSystem, KeepsDefaultsForWhatIsMissing)
{
    start(R"({"bmc": {"reachable": false}})");
    auto const data = gather(std::time(nullptr));

    EXPECT_EQ(getValue(data, &Data::getPrimaryOwnerName), "not set");
    EXPECT_EQ(getValue(data, &Data::getSystemAssetTag), "not set");
    EXPECT_EQ(getValue(data, &Data::getSystemCorrelatableId), "Correlatable ID Not Defined");
    EXPECT_EQ(getValue(data, &Data::getSystemUUID), "");
    EXPECT_EQ(getValue(data, &Data::getTPMStatus), TPMStatusEnum::unknown);
    EXPECT_EQ(getValue(data, &Data::getShutdownCause), shutdownCauseEnum::none);
    EXPECT_EQ(getValue(data, &Data::getIncludedInSolution), false);
    EXPECT_EQ(getValue(data, &Data::canSystemBeReset), true);
}

TEST(ComputerSystem, SaysWhenASourceCouldNotBeRead)
{
    std::pair<char const*, Json> const obstacles[] = {
        {"/smbios", nullptr},
        {"/failures", {{"uname", {{"*", 1}}}}},
        {"/failures", {{"BMC_open", {{"97", -1}}}}},
        {"/failures", {{"BMC_EV_get", {{"XRHRN11", -1}}}}},
        {"/failures", {{"BMC_EV_get", {{"XRHVM1", -1}}}}},
        {"/failures", {{"BMC_ZEL_get_entry", {{"*", -1}}}}},
    };
    for (auto const& [pointer, fact] : obstacles) {
        start(R"({"smbios": {}, "bmc": {}})");
        EXPECT_TRUE(gather().isComplete()) << "what does not exist is not missing";
        Machine::current().setField(pointer, fact);
        EXPECT_FALSE(gather(std::time(nullptr)).isComplete()) << pointer << fact;
    }
}

TEST(ComputerSystem, ComplainsOnceOfTablesThatStayUnreadable)
{
    start("{}");
    WarningCapture warnings;
    gather();
    EXPECT_THAT(warnings.takeLines(),
                ElementsAre(StartsWith("scan(): "), "could not find SMBios, ensure root permission"));
    gather();
    EXPECT_THAT(warnings.takeLines(), IsEmpty());
    Machine::current().setField("/smbios", Json::object());
    gather();
    warnings.takeLines();
    Machine::current().setField("/smbios", nullptr);
    gather();
    EXPECT_EQ(warnings.takeLines().size(), 2U) << "of the next failure anew";
}

TEST(ComputerSystem, ComplainsOfWhatIsMissing)
{
    start(R"({"smbios": {}})");
    WarningCapture warnings;
    gather();
    EXPECT_THAT(warnings.takeLines(),
                ElementsAre("could not find SMBios DmiBios Element", "could  not find SMBios DMISystem Element",
                            "ioctl failed with SIOCGIFCONF", "failed to read MAC address using socket ioctl",
                            "failed to read MAC address from hardware", "could  not find SMBios DmiChassis Element",
                            "could  not find SMBios dmiSystem / dmiOemStrings Element",
                            "could  not find SMBios TPMStatus Element"));
    gather();
    EXPECT_THAT(warnings.takeLines(), IsEmpty());
}

TEST(ComputerSystem, ReadsEveryFormOfATable)
{
    struct {
        char const* smbios;
        int (Data::*getter)(std::string&) const;
        char const* expected;
    } const cases[] = {
        {R"("bios": {"releaseDate": "12/01/05"})", &Data::getBiosReleaseDate, "1905.12.01"},
        {R"("bios": {"releaseDate": "2010"})", &Data::getBiosReleaseDate, "2010.2010.2010"},
        {R"("bios": {"releaseDate": ""})", &Data::getBiosReleaseDate, ".."},
        {R"("system": {"serialNumber": "S1"})", &Data::getSystemSerialNumber, "S1"},
        {R"("system": {"serialNumber": "S1"}, "virtualId": {"serialNumber": "S2"})", &Data::getSystemSerialNumber,
         "S2"},
        // The same UUID, or the same serial number: no second identity.
        {R"("system": {"serialNumber": "S1"}, "virtualId": {"serialNumber": "S2"})",
         &Data::getSystemVirtualSerialNumber, ""},
        {R"("system": {"serialNumber": "S1"},
            "virtualId": {"serialNumber": "S1", "uuid": "11111111-2222-3333-4444-555555555555"})",
         &Data::getSystemVirtualSerialNumber, ""},
        {R"("system": {"skuNumber": "SKU1"}, "oemStrings": {"strings": ["Nothing"]})", &Data::getSystemProductID,
         "SKU1"},
        {R"("chassis": {"assetTag": ""})", &Data::getSystemAssetTag, "not set"},
        {R"("chassis": {"assetTag": "caf\u00E9"})", &Data::getSystemAssetTag, "caf\\x195\\x169"},
        {R"("macInfo": {"macAddresses": ["02:00:00:00:00:0A"]})", &Data::getSystemCorrelatableId,
         "Correlatable ID Not Defined"},
    };
    for (auto const& [smbios, getter, expected] : cases) {
        SCOPED_TRACE(smbios);
        start(std::string("{\"smbios\": {") + smbios + "}}");
        EXPECT_EQ(getValue(gather(), getter), expected);
    }
}

TEST(ComputerSystem, NumbersChassisAndTpmAsPublished)
{
    int const chassisTypes[][2] = {{1, 1}, {2, 0}, {29, 29}, {30, 0}, {0x80 | 23, 23}};
    for (auto const& [recorded, published] : chassisTypes) {
        start(R"({"smbios": {"chassis": {"chassisType": )" + std::to_string(recorded) + "}}}");
        EXPECT_EQ(getValue<int>(gather(), &Data::getChassisType), published) << recorded;
    }
    int const tpmStatuses[][2] = {{0, 2}, {1, 3}, {2, 4}, {3, 1}, {0xFC, 2}};
    for (auto const& [recorded, published] : tpmStatuses) {
        start(R"({"smbios": {"tpmStatus": {"status": )" + std::to_string(recorded) + "}}}");
        EXPECT_EQ(getValue(gather(), &Data::getTPMStatus), TPMStatusEnum{published}) << recorded;
    }
}

TEST(ComputerSystem, HasTheAddressOfAnInterfaceWhenTheFirmwareTellsNone)
{
    std::pair<char const*, char const*> const cases[] = {
        {R"([{"name": "lo", "loopback": true}, {"name": "eno1", "ipv4": false, "mac": "02:00:00:00:00:01"},
             {"name": "eno2", "mac": "02:00:00:00:00:02"}, {"name": "eth0", "mac": "02:00:00:00:00:03"}])",
         "02:00:00:00:00:02"},
        {R"([{"name": "lo", "loopback": true}, {"name": "eno1", "ipv4": false, "mac": "02:00:00:00:00:01"},
             {"name": "eth0", "ipv4": false, "mac": "02:00:00:00:00:03"}])",
         "02:00:00:00:00:03"},
        {R"([{"name": "lo", "loopback": true}, {"name": "eno1", "ipv4": false, "mac": "02:00:00:00:00:01"}])", ""},
        {"[]", ""},
    };
    for (auto const& [interfaces, address] : cases) {
        SCOPED_TRACE(interfaces);
        start(R"({"smbios": {"macInfo": {"macAddresses": []}}})");
        Machine::current().setField("/host", {{"interfaces", Json::parse(interfaces)}});
        EXPECT_EQ(getValue(gather(), &Data::getSystemMACAddress), address);
    }
}

TEST(ComputerSystem, RereadsItsSolutionAlone)
{
    start(R"({"bmc": {"variables": {"XRHRN11": "10 02 0A 01"}}})");
    std::unique_ptr<ComputerSystemMRA> const adapter(computerSystemMRAFactory(logger));
    Data data(logger);
    adapter->updateSolutionInfo(data);
    EXPECT_EQ(getValue(data, &Data::getSolutionName), "Tarvic Orbit v2.10.1");
    EXPECT_EQ(getValue(data, &Data::canSystemBeReset), false);

    Machine::current().setField("/failures/BMC_EV_get", {{"XRHRN11", -1}});
    adapter->updateSolutionInfo(data);
    EXPECT_EQ(getValue(data, &Data::getSolutionName), "Tarvic Orbit v2.10.1");

    Machine::current().setField("/failures/BMC_EV_get", nullptr);
    Machine::current().setField("/bmc/variables/XRHRN11", "0F 02 0A 01");
    adapter->updateSolutionInfo(data);
    EXPECT_EQ(getValue(data, &Data::getSolutionName), "");
    EXPECT_EQ(getValue(data, &Data::getIncludedInSolution), false);

    EXPECT_EQ(adapter->getNextData(true, data), 2);
    EXPECT_EQ(adapter->commitSet(data), 0);
}

namespace {

// A server that was started an hour ago, with entries of the last half hour in its event log.
class ShutdownReport : public testing::Test {
protected:
    static void startWithLog(std::string log)
    {
        auto facts = Json::parse(R"({"bmc": {"variables": {}, "log": )" + log + "}}");
        for (auto& [number, entry] : facts["bmc"]["log"].items())
            entry.emplace("updated", bootTime() + 1800);
        Machine::current().start(facts);
    }
    static long bootTime() { return std::time(nullptr) - 3600; }
};

} // namespace

TEST_F(ShutdownReport, TellsTheLastCause)
{
    struct {
        char const* log;
        shutdownCauseEnum cause;
    } const cases[] = {
        {R"({})", shutdownCauseEnum::none},
        {R"({"3": {"class": 14, "code": 2, "data": "86"}})", shutdownCauseEnum::automaticRecovery},
        {R"({"3": {"class": 14, "code": 2, "data": "02"}})", shutdownCauseEnum::thermal},
        {R"({"3": {"class": 14, "code": 2, "data": "01"}})", shutdownCauseEnum::fanFailure},
        {R"({"3": {"class": 14, "code": 2, "data": "03"}})", shutdownCauseEnum::voltageRegulatorFailure},
        {R"({"3": {"class": 14, "code": 1, "data": "03"}, "4": {"class": 13, "code": 2, "data": "03"}})",
         shutdownCauseEnum::none},
        {R"({"3": {"class": 14, "code": 2, "data": "01"}, "9": {"class": 14, "code": 2, "data": "02"},
             "11": {"class": 14, "code": 2, "data": "04"}})",
         shutdownCauseEnum::thermal},
    };
    for (auto const& [log, cause] : cases) {
        SCOPED_TRACE(log);
        startWithLog(log);
        EXPECT_EQ(getValue(gather(bootTime()), &Data::getShutdownCause), cause);
    }
}

TEST_F(ShutdownReport, TellsErrorsOfTheSelfTestOnceABoot)
{
    startWithLog(R"({
        "0": {"class": 10, "code": 1, "data": [17, "Old"], "updated": 1000},
        "1": {"class": 10, "code": 1, "data": [5, "No memory"]},
        "7": {"class": 10, "code": 1, "data": [9, "Fan"]},
        "8": {"class": 14, "code": 2, "data": "02"}
    })");
    Machine::current().setField("/bmc/variables/XRHVM1", "E8 03 00 00");
    EXPECT_EQ(getValue(gather(), &Data::getPostErrOccurred), false) << "without a boot time";

    std::unique_ptr<ComputerSystemMRA> const adapter(computerSystemMRAFactory(logger));
    auto const first = gather(*adapter, bootTime());
    EXPECT_EQ(getValue(first, &Data::getPostErrOccurred), true);
    EXPECT_THAT(getValue(first, &Data::getPostErrorCodes).value(), ElementsAre(5, 9));
    EXPECT_THAT(getValue(first, &Data::getPostErrorMessages).value(), ElementsAre("No memory", "Fan"));
    adapter->noteBootEvents();

    auto const second = gather(bootTime());
    EXPECT_EQ(getValue(second, &Data::getPostErrOccurred), false);
    EXPECT_THAT(getValue(second, &Data::getPostErrorCodes).value(), IsEmpty());
    EXPECT_EQ(getValue(second, &Data::getShutdownCause), shutdownCauseEnum::none);
}

TEST_F(ShutdownReport, LeavesOutWhatHasOnlyBeenRepairedSince)
{
    startWithLog(R"({
        "0": {"class": 14, "code": 2, "data": "02", "severity": 6, "created": 900},
        "1": {"class": 10, "code": 1, "data": [5, "Old"], "severity": 6, "created": 900},
        "2": {"class": 10, "code": 1, "data": [7, "Again"], "severity": 9, "created": 900}
    })");
    Machine::current().setField("/bmc/variables/XRHVM1", "E8 03 00 00");
    auto const data = gather(bootTime());
    EXPECT_EQ(getValue(data, &Data::getShutdownCause), shutdownCauseEnum::none);
    EXPECT_THAT(getValue(data, &Data::getPostErrorCodes).value(), ElementsAre(7));
}

TEST_F(ShutdownReport, EndsAMessageWithTheEntry)
{
    startWithLog(R"({"0": {"class": 10, "code": 1, "data": [1, ")" + std::string(319, 'x') + R"("]}})");
    EXPECT_THAT(getValue(gather(bootTime()), &Data::getPostErrorMessages).value(), ElementsAre(std::string(319, 'x')));
}

TEST_F(ShutdownReport, WaitsForTheTimeOfTheLastCheck)
{
    startWithLog(R"({"0": {"class": 10, "code": 1, "data": [5, "Old"], "updated": 1000}, "1": {"class": 14, "code": 2,
                                                                                              "data": "02"}})");
    auto& machine = Machine::current();
    machine.setField("/bmc/variables/XRHVM1", "E8 03 00 00");
    for (auto const& obstacle : {Json{{"BMC_EV_get", {{"XRHVM1", -1}}}}, Json{{"BMC_open", {{"97", -1}}}}}) {
        machine.setField("/failures", obstacle);
        auto const data = gather(bootTime());
        EXPECT_EQ(getValue(data, &Data::getPostErrOccurred), false) << obstacle;
        EXPECT_EQ(getValue(data, &Data::getShutdownCause), shutdownCauseEnum::none) << obstacle;
    }
    machine.setField("/failures", Json::object());
    auto const data = gather(bootTime());
    EXPECT_EQ(getValue(data, &Data::getPostErrOccurred), false) << "reported at an earlier boot";
    EXPECT_EQ(getValue(data, &Data::getShutdownCause), shutdownCauseEnum::thermal);
}

TEST_F(ShutdownReport, GoesOnWithoutTheTimeOfTheLastCheck)
{
    startWithLog(R"({"0": {"class": 10, "code": 1, "data": [5, "Old"], "updated": 1000},
                     "1": {"class": 10, "code": 1, "data": [7, "New"]}})");
    Machine::current().setField("/failures/BMC_EV_get", {{"XRHVM1", -1}});
    std::unique_ptr<ComputerSystemMRA> const adapter(computerSystemMRAFactory(logger));
    auto const errors = [&] { return getValue(gather(*adapter, bootTime()), &Data::getPostErrorCodes).value(); };
    EXPECT_THAT(errors(), IsEmpty()) << "it may be told the next time";
    EXPECT_THAT(errors(), ElementsAre(7));
    EXPECT_THAT(errors(), IsEmpty());
    Machine::current().setField("/failures", Json::object());
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(ShutdownReport, CountsAsToldADayAfterTheStartWhenTheControllerDoesntSay)
{
    startWithLog(R"({"0": {"class": 10, "code": 1, "data": [7, "New"]}})");
    Machine::current().setField("/failures/BMC_EV_get", {{"XRHVM1", -1}});
    std::unique_ptr<ComputerSystemMRA> const adapter(computerSystemMRAFactory(logger));
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(getValue(gather(*adapter, bootTime() - 24 * 3600), &Data::getPostErrOccurred), false) << i;
}

TEST_F(ShutdownReport, TellsWhatCanBeReadOfTheLog)
{
    startWithLog(R"({
        "0": {"class": 14, "code": 2, "data": "02"}, "1": {"class": 14, "code": 2, "data": "01"},
        "2": {"class": 10, "code": 1, "data": [5, "No memory"]}, "3": {"class": 10, "code": 1, "data": [7, "No time"]}
    })");
    std::unique_ptr<ComputerSystemMRA> const adapter(computerSystemMRAFactory(logger));
    struct {
        char const* unreadable;
        shutdownCauseEnum cause;
        std::vector<unsigned char> errors;
    } const readings[] = {
        {R"({"*": -1})", shutdownCauseEnum::none, {}}, {R"({"0": -1, "2": -1})", shutdownCauseEnum::fanFailure, {7}},
        {R"({"2": -1})", shutdownCauseEnum::none, {}}, // an earlier cause than the one that has been told
        {"{}", shutdownCauseEnum::none, {5}},          {"{}", shutdownCauseEnum::none, {}},
    };
    for (auto const& [unreadable, cause, errors] : readings) {
        SCOPED_TRACE(unreadable);
        Machine::current().setField("/failures/BMC_ZEL_get_entry", Json::parse(unreadable));
        auto const data = gather(*adapter, bootTime());
        EXPECT_EQ(getValue(data, &Data::getShutdownCause), cause);
        EXPECT_EQ(getValue(data, &Data::getPostErrorCodes), errors);
    }
    adapter->noteBootEvents();
    EXPECT_THAT(getValue(gather(bootTime()), &Data::getPostErrorCodes).value(), IsEmpty()) << "to a later adapter";
}

namespace {

using Led = ComputerSystemMRALedDataObject;
using LedType = computerSystemLedTypeEnum;
using LedState = computerSystemLedStateEnum;

struct SeenLed {
    int position;
    LedType type;
    LedState state;
    int result;
    friend bool operator==(SeenLed const&, SeenLed const&) = default;
};

std::vector<SeenLed> seeLeds()
{
    std::unique_ptr<ComputerSystemLedMRA> const adapter(computerSystemLedMRAFactory(logger));
    std::vector<SeenLed> leds;
    for (auto const& led : readAllRecords(*adapter, logger)) {
        SeenLed seen = {led.position(), getValue(led, &Led::getComputerSystemLedType).value(), {}, 0};
        seen.result = led.getComputerSystemLedState(seen.state);
        leds.push_back(seen);
    }
    Led led(logger);
    EXPECT_EQ(adapter->getNextData(false, led), 2);
    return leds;
}

} // namespace

TEST(Leds, AreThoseTheControllerAnswersForAndItsIdentificationSensors)
{
    start(R"({"bmc": {
        "leds": {"1": 3, "2": "02 01 00", "3": 1},
        "sensors": {"Fan 1": {"kind": "fan"},
                    "UID 1": {"kind": "identification light", "states": 3},
                    "Other": {"kind": "identification light", "entity": 7},
                    "UID 2": {"kind": "identification light", "states": 2}}
    }})");
    EXPECT_THAT(seeLeds(), ElementsAre(SeenLed{1, LedType::led1, LedState::blinking, 0},
                                       SeenLed{2, LedType::led3, LedState::signal1, 0},
                                       SeenLed{3, LedType::chassisIdentification, LedState::off, 0},
                                       SeenLed{4, LedType::chassisIdentification, LedState::on, 0}));

    Machine::current().setField("/failures/BMC_open", {{"98", -1}});
    EXPECT_THAT(seeLeds(), IsEmpty());
}

TEST(Leds, TellTheirStateAnewAtEachCall)
{
    start(R"({"bmc": {"leds": {"1": 0, "2": 0}, "sensors": {"UID": {"kind": "identification light"}}}})");
    std::unique_ptr<ComputerSystemLedMRA> const adapter(computerSystemLedMRAFactory(logger));
    Led led(logger);
    auto const stateIs = [&](LedState expected) {
        LedState state = {};
        EXPECT_EQ(led.getComputerSystemLedState(state), expected == LedState::unknown ? 1 : 0);
        EXPECT_EQ(state, expected);
    };
    auto const expectStates = [&](std::vector<LedState> const& states) {
        for (size_t i = 0; i < states.size(); ++i) {
            Machine::current().setField("/bmc/leds/" + std::to_string(led.position()), i);
            stateIs(states[i]);
        }
    };
    stateIs(LedState::unknown);

    ASSERT_EQ(adapter->getFirstData(false, led), 0);
    expectStates({LedState::off, LedState::on, LedState::blinking, LedState::blinking, LedState::unknown});
    Machine::current().setField("/bmc/leds/1", "02 00 01");
    stateIs(LedState::unknown);

    ASSERT_EQ(adapter->getNextData(false, led), 0);
    expectStates({LedState::signal0, LedState::signal1, LedState::signal2, LedState::unknown});

    ASSERT_EQ(adapter->getNextData(false, led), 0);
    stateIs(LedState::off);
    Machine::current().setField("/bmc/sensors/UID/states", 4);
    stateIs(LedState::unknown);
    Machine::current().setField("/failures/BMC_sensor_read", {{"UID", -11}});
    stateIs(LedState::unknown);
}
