// Power supplies, fans and temperature sensors, from the BMC's records to the adapters' answers.
#include "FanMRA.h"
#include "Machine.h"
#include "PowerController.h"
#include "PowerSupplyMRA.h"
#include "Records.h"
#include "SensorMRA.h"
#include "WarningCapture.h"

#include <gmock/gmock.h>

#include <fstream>
#include <sys/stat.h>
#include <thread>
#include <unistd.h>

using machine::Json;
using machine::Machine;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;
using testing::StartsWith;

namespace {

Logger logger("test");

void start(char const* facts)
{
    Machine::current().start(Json::parse(facts));
}

void change(std::string const& pointer, Json const& value)
{
    Machine::current().setField(pointer, value);
}

auto const none = std::nullopt;

// Of a group: id, minimum for redundancy, maximum, minimum to run.
using Counts = std::array<int, 4>;

template <class Adapter, class... Getter>
std::vector<Counts> countsOf(Adapter& adapter, Getter... getters)
{
    std::vector<Counts> groups;
    for (auto const& group : readAllRecords(adapter, logger))
        groups.push_back({getValue(group, getters).value()...});
    return groups;
}

// ---- Power supplies

using Supply = PowerSupplyMRADataObject;
using SupplyGroup = PowerSupplyMRARedundancyDataObject;
using SupplyStatus = powerSupplyStatusEnum;
using Redundancy = redundancyStateEnum;

struct PowerSupplies {
    std::unique_ptr<PowerSupplyMRA> supplies{powerSupplyMRAFactory(logger)};
    std::unique_ptr<PowerSupplyRedundancyMRA> groups{powerSupplyRedundancyMRAFactory(logger)};
    std::unique_ptr<PowerSupplySubsystemMRA> subsystem{powerSupplySubsystemMRAFactory(logger)};
};

std::vector<Counts> groupsOf(PowerSupplies const& power)
{
    return countsOf(*power.groups, &SupplyGroup::getPowerSupplyRedundancyGroupId,
                    &SupplyGroup::getPowerSupplyMinRequiredForRedundancy,
                    &SupplyGroup::getPowerSupplyMaxSupportedForRedundancy,
                    &SupplyGroup::getPowerSupplyMinRequiredForRedundancyToRun);
}

std::optional<int> minimumToRun(PowerSupplySubsystemMRA& subsystem)
{
    return getValue(readAllRecords(subsystem, logger).at(0),
                    &PowerSupplyMRASubsystemDataObject::getPowerSupplyMinRequiredToRun);
}

TEST(PowerSupplies, AreCompletedFromTheFirmwareAndGroupedByAssociation)
{
    start(R"({"bmc": {"manufacturer": 1,
                      "sensors": {"PS 1": {"kind": "power supply", "instance": 1},
                                  "PS 2": {"kind": "power supply", "instance": 2, "states": 9},
                                  "Redundancy": {"kind": "power redundancy", "states": 2}},
                      "associations": [{"container": [19, 1], "contained": [[10, 1], [10, 2], [10, 5]]}]},
              "smbios": {"systemPowerSupplies": [{"modelPartNumber": "P0"},
                                                 {"serialNumber": "S1", "modelPartNumber": "P1"}]}})");
    PowerSupplies const power;
    auto const supplies = readAllRecords(*power.supplies, logger);
    ASSERT_EQ(supplies.size(), 2);
    EXPECT_EQ(getValue(supplies[0], &Supply::getPowerSupplyName), "PS 1");
    EXPECT_EQ(getValue(supplies[0], &Supply::getPowerSupplySerialNumber), "S1");
    EXPECT_EQ(getValue(supplies[0], &Supply::getPowerSupplyPartNumber), "P1");
    EXPECT_EQ(getValue(supplies[0], &Supply::getPowerSupplyStatus), SupplyStatus::ok);
    EXPECT_EQ(getValue(supplies[1], &Supply::getPowerSupplySerialNumber), none);
    EXPECT_EQ(getValue(supplies[1], &Supply::getPowerSupplyStatus), SupplyStatus::inputLost);
    for (auto const& supply : supplies) {
        EXPECT_EQ(getValue(supply, &Supply::getPowerSupplyID), supply.index);
        EXPECT_EQ(getValue(supply, &Supply::getPowerSupplyRedundancyGroupId), 0);
        EXPECT_EQ(getValue(supply, &Supply::powerSupplyHotPluggable), none);
    }

    EXPECT_THAT(groupsOf(power), ElementsAre(Counts{0, 2, 2, 1}));
    EXPECT_EQ(getValue(readAllRecords(*power.groups, logger)[0], &SupplyGroup::getPowerSupplyRedundancyState),
              Redundancy::nonRedundant);
    EXPECT_EQ(minimumToRun(*power.subsystem), 1);

    change("/failures/BMC_sensor_read", {{"PS 2", BMC_NOT_READABLE}});
    EXPECT_EQ(getValue(supplies[1], &Supply::getPowerSupplyStatus), SupplyStatus::notPresent);
}

TEST(PowerSupplies, AreDescribedByTheMakersExtension)
{
    start(R"({"bmc": {"sensors": {
        "PS 1": {"kind": "power supply", "location": "41-FF-03",
                 "oem": {"deviceNumber": 5, "group": 10, "hotPluggable": true}},
        "My Virtual PS": {"kind": "power supply", "oem": {"deviceNumber": 6, "hotPluggable": true}},
        "Redundancy": {"kind": "power redundancy",
                       "oem": {"minimumForRedundancy": 1, "group": 10, "minimumToRun": 3}}}}})");
    PowerSupplies const power;
    auto const supplies = readAllRecords(*power.supplies, logger);
    ASSERT_EQ(supplies.size(), 2);
    EXPECT_EQ(getValue(supplies[0], &Supply::getPowerSupplyID), 5);
    EXPECT_EQ(getValue(supplies[0], &Supply::getPowerSupplyType), powerSupplyTypeEnum::physical);
    EXPECT_EQ(getValue(supplies[0], &Supply::getPowerSupplyRedundancyGroupId), 10);
    EXPECT_EQ(getValue(supplies[0], &Supply::powerSupplyHotPluggable), true);
    EXPECT_EQ(getValue(supplies[0], &Supply::getPhysLocStr), "FF-FF-FF-FF-FF-03-FF-41");
    EXPECT_EQ(getValue(supplies[1], &Supply::getPowerSupplyType), powerSupplyTypeEnum::virtualSupply);
    EXPECT_EQ(getValue(supplies[1], &Supply::getPowerSupplyRedundancyGroupId), none);
    EXPECT_EQ(getValue(supplies[1], &Supply::powerSupplyHotPluggable), false);

    EXPECT_THAT(groupsOf(power), ElementsAre(Counts{10, 1, 1, 3}));
    EXPECT_EQ(minimumToRun(*power.subsystem), 4);
}

TEST(PowerSupplies, JoinTheGroupsThatAssociationsDescribe)
{
    struct {
        char const* given;
        char const* associations;
        std::vector<Counts> groups;
        int minimumToRun;
    } const cases[] = {
        {"no association", "[]", {}, 3},
        {"another container", R"([{"container": [19, 2], "contained": [[10, 1]]}])", {}, 3},
        {"the sensor's entity among the contained ones",
         R"([{"container": [19, 2], "contained": [[10, 1], [19, 1]]}])",
         {{0, 1, 1, 1}},
         3},
        {"an unknown entity first", R"([{"container": [19, 1], "contained": [[10, 9], [10, 1]]}])", {}, 3},
        {"a range beyond the supplies that stand before the sensor",
         R"([{"container": [19, 1], "ranges": true, "contained": [[10, 1], [10, 255]]}])",
         {{0, 2, 2, 1}},
         2},
        {"a supply in two groups, where the last one counts",
         R"([{"container": [19, 1], "contained": [[10, 1], [10, 2]]}, {"container": [19, 1], "contained": [[10, 2]]}])",
         {{0, 2, 1, 1}, {1, 1, 1, 1}},
         3},
    };
    for (auto const& [given, associations, groups, minimum] : cases) {
        SCOPED_TRACE(given);
        start(R"({"bmc": {"sensors": {"PS 1": {"kind": "power supply", "instance": 1},
                                      "PS 2": {"kind": "power supply", "instance": 2},
                                      "Redundancy": {"kind": "power redundancy", "instance": 129},
                                      "PS 3": {"kind": "power supply", "instance": 3}}}})");
        change("/bmc/associations", Json::parse(associations));
        PowerSupplies const power;
        EXPECT_EQ(groupsOf(power), groups);
        EXPECT_EQ(minimumToRun(*power.subsystem), minimum);
    }
}

TEST(PowerSupplies, TellTheirStatus)
{
    constexpr int otherController = 0x20;
    constexpr int fruTellsPresence = 0x30;
    char const* const silent = "";
    char const* const strange = "Unexpected MaskedStates value 0x81 for sensor # 0x01, at "
                                "common/ManagedResourceAdapters/PowerSupplyMRA/PowerSupplyMRA:";
    char const* const absent = "_read_sensor: BMC_sensor_read() return -11";
    struct {
        int device;
        bool fru;
        int states;
        int failure;
        std::optional<SupplyStatus> status;
        char const* complaint;
    } const cases[] = {
        {otherController, true, 0x0001, 0, SupplyStatus::ok, silent},
        {otherController, true, 0x0000, 0, SupplyStatus::notPresent, silent},
        {otherController, true, 0x0003, 0, SupplyStatus::failed, silent},
        {otherController, true, 0x0011, 0, SupplyStatus::failed, silent},
        {otherController, true, 0x000B, 0, SupplyStatus::inputLost, silent},
        {otherController, true, 0x000F, 0, SupplyStatus::predictiveFailure, silent},
        {otherController, true, 0x0081, 0, none, strange},
        {otherController, true, 0, BMC_NOT_READABLE, SupplyStatus::notPresent, absent},
        {otherController, true, 0, 5, none, "_read_sensor: BMC_sensor_read() return 5"},
        {fruTellsPresence, true, 0x0000, 0, SupplyStatus::ok, silent},
        {fruTellsPresence, true, 0x0081, 0, SupplyStatus::ok, silent},
        {fruTellsPresence, true, 0x0002, 0, SupplyStatus::failed, silent},
        {fruTellsPresence, true, 0, BMC_NOT_READABLE, SupplyStatus::ok, absent},
        {fruTellsPresence, false, 0, BMC_NOT_READABLE, SupplyStatus::notPresent, absent},
        {fruTellsPresence, false, 0x0000, 0, SupplyStatus::notPresent, silent},
    };
    for (auto const& [device, fru, states, failure, status, complaint] : cases) {
        SCOPED_TRACE(testing::Message() << device << ' ' << fru << ' ' << states << ' ' << failure);
        start(R"({"bmc": {"sensors": {"PS 1": {"kind": "power supply"}}, "frus": {}}})");
        change("/bmc/device", device);
        change("/bmc/sensors/PS 1/states", states);
        if (fru)
            change("/bmc/frus/Supply", {{"entity", 10}, {"instance", 1}});
        PowerSupplies const power;
        auto const supplies = readAllRecords(*power.supplies, logger);
        if (failure)
            change("/failures/BMC_sensor_read", {{"PS 1", failure}});
        WarningCapture warnings;
        EXPECT_EQ(getValue(supplies.at(0), &Supply::getPowerSupplyStatus), status);
        auto const lines = warnings.takeLines();
        EXPECT_EQ(lines.size(), complaint == silent ? 0 : 1);
        EXPECT_THAT(lines, Each(StartsWith(complaint)));
        getValue(supplies.at(0), &Supply::getPowerSupplyStatus);
        EXPECT_THAT(warnings.takeLines(), IsEmpty()) << "what lasts is logged once";
    }
}

TEST(PowerSupplies, TellTheirOutputPower)
{
    struct {
        char const* sensor;
        std::optional<unsigned> watts;
    } const cases[] = {
        {R"({"kind": "power supply", "value": 350.9})", 350},
        {R"({"kind": "power supply", "value": -3})", 0},
        {R"({"kind": "power supply", "value": 1e20})", 0},
        {R"({"kind": "power supply", "value": 350, "unit": "none"})", none},
        {R"({"kind": "power supply", "value": 350, "factorM": 0})", none},
        {R"({"kind": "power supply", "value": 350, "recordType": 2})", none},
    };
    for (auto const& [sensor, watts] : cases) {
        SCOPED_TRACE(sensor);
        start(R"({"bmc": {"sensors": {}}})");
        change("/bmc/sensors/PS 1", Json::parse(sensor));
        PowerSupplies const power;
        auto const supplies = readAllRecords(*power.supplies, logger);
        EXPECT_EQ(getValue(supplies.at(0), &Supply::getPowerSupplyTotalOutputPower), watts);
        change("/failures/BMC_sensor_read", {{"*", 1}});
        EXPECT_EQ(getValue(supplies.at(0), &Supply::getPowerSupplyTotalOutputPower), none);
    }
}

TEST(PowerSupplies, TakeTheNumbersOfTheirInventoryRecords)
{
    start(R"({"bmc": {"sensors": {"PS 1": {"kind": "power supply", "instance": 1},
                                  "PS 2": {"kind": "power supply", "instance": 2},
                                  "PS 3": {"kind": "power supply", "instance": 3}},
                      "frus": {"Supply 1": {"entity": 10, "instance": 1, "serial": "F1"},
                               "Supply 2": {"entity": 10, "instance": 2, "serial": "F2", "damaged": true},
                               "Supply 3": {"entity": 10, "instance": 3, "serial": "S3", "part": "F3"}}},
              "smbios": {"systemPowerSupplies": [{"serialNumber": "S1", "modelPartNumber": "P1"},
                                                 {"serialNumber": "S2", "modelPartNumber": "P2"},
                                                 {"serialNumber": "S3", "modelPartNumber": "P3"}]}})");
    PowerSupplies const power;
    std::vector<std::pair<std::string, std::string>> numbers;
    for (auto const& supply : readAllRecords(*power.supplies, logger))
        numbers.emplace_back(getValue(supply, &Supply::getPowerSupplySerialNumber).value(),
                             getValue(supply, &Supply::getPowerSupplyPartNumber).value());
    EXPECT_THAT(numbers, ElementsAre(Pair("F1", "P1"), Pair("S2", "P2"), Pair("S3", "F3")));
}

// ---- The power controller

char const* const accessFile = "/etc/cim/PowerController.access";

char const* const serverWithPowerController = R"({
    "host": {"files": {"/etc/cim/PowerController.access": "ABCDEFG\n"}},
    "smbios": {},
    "mp": {"accessWord": "41 42 43 44 45 46 47 00", "powerRegisters": {}, "disturbed": {}},
    "bmc": {"device": 18, "sensors": {"PS 1": {"kind": "power supply", "oem": {
        "extendedStatus": 1, "bus": 2, "address": 88, "statusRegister1": 17, "statusRegister2": 18}}}}})";

std::optional<uint16_t> readRegister()
{
    uint16_t value = 0;
    return rd_tumultor_reg(logger, 0x58, 2, 0x11, value) ? std::optional(value) : none;
}

TEST(PowerController, IsReadWithAWordThatOnlyRootKnows)
{
    if (geteuid() != 0)
        GTEST_SKIP() << "only root can own the word";
    struct {
        char const* given;
        char const* content;
        mode_t mode;
        uid_t owner;
        bool readable;
    } const cases[] = {
        {"a sound file", "ABCDEFG", 0600, 0, true},           {"a line", "ABCDEFG\n", 0400, 0, true},
        {"a short word", "ABCDEF\n", 0600, 0, false},         {"more", "ABCDEFG\n\n", 0600, 0, false},
        {"no letter", "ABCDEF\xC4", 0600, 0, false},          {"nothing", "", 0600, 0, false},
        {"readable by the group", "ABCDEFG", 0640, 0, false}, {"readable by all", "ABCDEFG", 0604, 0, false},
        {"a user's own file", "ABCDEFG", 0600, 1, false},
    };
    start(serverWithPowerController);
    change("/mp/powerRegisters/58:2:11", 0x1234);
    auto const file = Machine::current().getRootFolder().string() + accessFile;
    WarningCapture warnings;
    for (auto const& [given, content, mode, owner, readable] : cases) {
        SCOPED_TRACE(given);
        std::ofstream(file) << content;
        ASSERT_EQ(chmod(file.c_str(), mode) | chown(file.c_str(), owner, 0), 0);
        EXPECT_EQ(readRegister(), readable ? std::optional<uint16_t>(0x1234) : none);
        EXPECT_THAT(warnings.takeLines(), IsEmpty()) << "no word, no request";
    }
    ASSERT_EQ(chown(file.c_str(), 0, 0), 0);
    EXPECT_EQ(readRegister(), 0x1234);
    std::filesystem::rename(file, file + ".old");
    EXPECT_EQ(readRegister(), none);
    std::filesystem::create_symlink(file + ".old", file);
    EXPECT_EQ(readRegister(), none);
}

TEST(PowerController, RefusesDisturbedAnswers)
{
    start(serverWithPowerController);
    change("/mp/powerRegisters/58:2:11", 0x1234);
    WarningCapture warnings;
    change("/mp/disturbed", {{"114", {{"27", 0xBB}}}});
    EXPECT_EQ(readRegister(), none);
    EXPECT_THAT(warnings.takeLines(), ElementsAre("Checksum Error"));
    change("/mp/disturbed", {{"114", {{"8", 1}}}});
    EXPECT_EQ(readRegister(), none);
    EXPECT_THAT(warnings.takeLines(), ElementsAre("Mirel transaction error"));
    change("/failures/getResponse", {{"114", 1}});
    EXPECT_EQ(readRegister(), none);
    EXPECT_THAT(warnings.takeLines(), IsEmpty());
}

TEST(PowerController, TellsItsVersionOnOneOfThreeBuses)
{
    start(serverWithPowerController);
    std::string version = "before";
    WarningCapture warnings;
    get_pic_version(logger, version);
    EXPECT_EQ(version, "before");
    EXPECT_EQ(warnings.takeLines().size(), 3) << "one for each bus, however often it is tried";

    change("/mp/powerRegisters/30:3:00", 0x9999);
    change("/mp/powerRegisters/30:2:00", 0xC134);
    get_pic_version(logger, version);
    EXPECT_EQ(version, "12.1");
    EXPECT_THAT(warnings.takeLines(), IsEmpty());

    change("/failures/openMP", {{"*", 1}});
    version = "before";
    get_pic_version(logger, version);
    EXPECT_EQ(version, "before");
}

TEST(PowerController, VersionComesFromTheFirmwareWhenItKnowsIt)
{
    struct {
        char const* smbios;
        std::optional<std::string> version;
    } const cases[] = {
        {R"({"versionIndicators": [{"firmwareType": 4, "versionForm": 2, "version": 17},
                                   {"firmwareType": 4, "versionForm": 2, "version": 18},
                                   {"firmwareType": 5, "versionForm": 2, "version": 19}]})",
         "1.2"},
        {R"({"versionIndicators": [{"firmwareType": 4, "versionForm": 2, "version": 256}]})", "3.4"},
        {R"({"versionIndicators": [{"firmwareType": 5, "versionForm": 2, "version": 19}],
             "redundantROM": [{"firmwareVersion": "5.6"}]})",
         "3.4"},
        {R"({"redundantROM": [{"firmwareVersion": "5.6"}]})", "5.6"},
        {"{}", "3.4"},
        {"null", "3.4"},
    };
    auto const versionNow = [] {
        return getValue(readAllRecords(*PowerSupplies().subsystem, logger).at(0),
                        &PowerSupplyMRASubsystemDataObject::getPowerControllerPICFirmwareVersion);
    };
    start(R"({"bmc": {}})");
    EXPECT_EQ(versionNow(), none);
    for (auto const& [smbios, version] : cases) {
        SCOPED_TRACE(smbios);
        start(serverWithPowerController);
        change("/mp/powerRegisters/30:0:00", 0x3400);
        change("/smbios", Json::parse(smbios));
        EXPECT_EQ(versionNow(), version);
    }
    start(R"({"bmc": {}})");
    EXPECT_EQ(versionNow(), "3.4") << "the version found at an earlier opening";
}

TEST(PowerController, IsAskedForItsVersionUntilItTellsIt)
{
    start(serverWithPowerController);
    PowerSupplies const power;
    auto const version = [&] {
        return getValue(readAllRecords(*power.subsystem, logger).at(0),
                        &PowerSupplyMRASubsystemDataObject::getPowerControllerPICFirmwareVersion);
    };
    EXPECT_EQ(version(), none);
    change("/mp/powerRegisters/30:0:00", 0x3400);
    EXPECT_EQ(version(), "3.4");
}

TEST(PowerController, TellsTheExtendedStatusOfASupply)
{
    using Status = powerSupplyExtendedStatusEnum;
    start(serverWithPowerController);
    PowerSupplies const power;
    auto const supply = readAllRecords(*power.supplies, logger).at(0);
    EXPECT_EQ(getValue(supply, &Supply::getPowerSupplyExtendedStatus), Status::none) << "no such registers";

    struct {
        uint16_t first;
        uint16_t second;
        Status status;
    } const cases[] = {
        {0x0011, 0x00, Status::inputLoss},
        {0x0003, 0xFF, Status::error},
        {0x0042, 0x00, Status::fanFailure},
        {0x000E, 0x00, Status::overVoltage},
        {0xFF00, 0xC0, Status::auxiliaryVoltageHigh},
        {0x0000, 0xFF00, Status::none}, // all is well again
        {0x0000, 0x80, Status::auxiliaryVoltageLow},
    };
    for (auto const& [first, second, status] : cases) {
        SCOPED_TRACE(testing::Message() << first << ' ' << second);
        change("/mp/powerRegisters/58:2:11", first);
        change("/mp/powerRegisters/58:2:12", second);
        EXPECT_EQ(getValue(supply, &Supply::getPowerSupplyExtendedStatus), status);
    }
    change("/mp/powerRegisters/58:2:11", 1);
    change("/failures/openMP", {{"*", 1}});
    EXPECT_EQ(getValue(supply, &Supply::getPowerSupplyExtendedStatus), Status::auxiliaryVoltageLow);
}

// ---- Fans

using Fan = FanMRADataObject;
using FanGroup = FanMRARedundancyDataObject;
using FanStatus = fanStatusEnum;

struct Fans {
    std::unique_ptr<FanMRA> fans{fanMRAFactory(logger)};
    std::unique_ptr<FanRedundancyMRA> groups{fanRedundancyMRAFactory(logger)};
    std::unique_ptr<FanSubsystemMRA> subsystem{fanSubsystemMRAFactory(logger)};
};

TEST(Fans, AreFoundByTheirSensors)
{
    constexpr char availability[] = R"({"kind": "fan"})";
    constexpr char threshold[] = R"({"kind": "fan speed"})";
    constexpr char severity[] = R"({"kind": "fan", "readingType": 7})";
    struct {
        char const* given;
        std::vector<char const*> sensors;
        std::vector<std::string> readFrom; // the sensor whose failure each fan notices
    } const cases[] = {
        {"a second sensor adds nothing", {availability, threshold}, {"A"}},
        {"availability always counts", {threshold, availability, availability}, {"A", "B", "C"}},
        {"severity takes over", {availability, severity}, {"B"}},
        {"severity alone", {severity}, {"A"}},
        {"no sensor record", {R"({"kind": "fan", "recordType": 3})"}, {}},
    };
    for (auto const& [given, sensors, readFrom] : cases) {
        SCOPED_TRACE(given);
        start(R"({"bmc": {"sensors": {}}})");
        for (size_t i = 0; i < sensors.size(); ++i)
            change(std::string("/bmc/sensors/") + char('A' + i), Json::parse(sensors[i]));
        Fans const cooling;
        auto const fans = readAllRecords(*cooling.fans, logger);
        ASSERT_EQ(fans.size(), readFrom.size());
        for (size_t i = 0; i < fans.size(); ++i) {
            change("/failures/BMC_sensor_read", {{readFrom[i], BMC_NOT_READABLE}});
            EXPECT_EQ(getValue(fans[i], &Fan::getFanStatus), FanStatus::notPresent);
        }
    }
}

TEST(Fans, AreDescribedByTheirRecords)
{
    start(R"({"bmc": {"sensors": {
        "Fan 1": {"kind": "fan", "location": "41-FF-03", "oem": {"deviceNumber": 7, "group": 0, "hotPluggable": true}},
        "virtual fan": {"kind": "fan", "location": "41", "oem": {"deviceNumber": 8, "hotPluggable": true}},
        "Fan 3": {"kind": "fan", "location": "A0", "instance": 3},
        "Redundancy": {"kind": "fan redundancy", "oem": {"group": 0, "minimumForRedundancy": 2, "minimumToRun": 1}},
        "Cooling": {"kind": "cooling redundancy"}},
        "associations": [{"container": [30, 2], "contained": [[30, 1], [29, 3]]},
                         {"container": [30, 1], "contained": [[29, 3]]}]}})");
    Fans const cooling;
    auto const fans = readAllRecords(*cooling.fans, logger);
    ASSERT_EQ(fans.size(), 3);
    EXPECT_EQ(getValue(fans[0], &Fan::getFanID), 7);
    EXPECT_EQ(getValue(fans[0], &Fan::getFanType), fanTypeEnum::powerSupplyBays);
    EXPECT_EQ(getValue(fans[0], &Fan::fanHotPluggable), true);
    EXPECT_EQ(getValue(fans[0], &Fan::getPhysLocStr), "41-FF-03-FF-FF-FF-FF-FF");
    EXPECT_EQ(getValue(fans[1], &Fan::getFanType), fanTypeEnum::softwareDefined);
    EXPECT_EQ(getValue(fans[1], &Fan::fanHotPluggable), false);
    EXPECT_EQ(getValue(fans[1], &Fan::getFanRedundancyGroupId), none);
    EXPECT_EQ(getValue(fans[2], &Fan::getFanID), 3);
    EXPECT_EQ(getValue(fans[2], &Fan::getFanType), none);
    EXPECT_EQ(getValue(fans[2], &Fan::fanHotPluggable), none);

    // Both ways of grouping count from 0.
    EXPECT_THAT(countsOf(*cooling.groups, &FanGroup::getFanRedundancyGroupId, &FanGroup::getFanMinRequiredForRedundancy,
                         &FanGroup::getFanMaxSupportedForRedundancy, &FanGroup::getFanMinRequiredForRedundancyToRun),
                ElementsAre(Counts{0, 2, 2, 1}, Counts{0, 1, 2, 1}));
    auto const subsystem = readAllRecords(*cooling.subsystem, logger).at(0);
    EXPECT_EQ(getValue(subsystem, &FanMRASubsystemDataObject::getFanMinRequiredToRun), 3);
    EXPECT_EQ(getValue(subsystem, &FanMRASubsystemDataObject::getFanMaxPossible), 3);
}

TEST(Fans, TellTheirStatus)
{
    struct {
        int readingType;
        int states;
        std::optional<FanStatus> status;
        bool complains;
    } const cases[] = {
        {0x05, 0x0003, FanStatus::ok, false},
        {0x05, 0x0002, FanStatus::failed, false},
        {0x05, 0x0004, none, true},
        {0x0A, 0x0109, FanStatus::notPresent, false},
        {0x0A, 0x0059, FanStatus::failed, false},
        {0x0A, 0x0049, FanStatus::degraded, false},
        {0x0A, 0x0008, FanStatus::ok, false},
        {0x0A, 0x0002, none, true},
        {0x01, 0x0000, FanStatus::ok, false},
        {0x01, 0x0008, FanStatus::failed, false},
        {0x01, 0x0040, FanStatus::degraded, false},
        {0x01, 0x0002, none, false},
        {0x07, 0x0001, none, true},
    };
    for (auto const& [readingType, states, status, complains] : cases) {
        SCOPED_TRACE(testing::Message() << readingType << ' ' << states);
        start(R"({"bmc": {"sensors": {"Fan 1": {"kind": "fan"}}}})");
        change("/bmc/sensors/Fan 1/readingType", readingType);
        change("/bmc/sensors/Fan 1/states", states);
        Fans const cooling;
        WarningCapture warnings;
        EXPECT_EQ(getValue(readAllRecords(*cooling.fans, logger).at(0), &Fan::getFanStatus), status);
        EXPECT_EQ(warnings.takeLines().size(), complains ? 1 : 0);
    }
}

TEST(Fans, TellTheirSpeed)
{
    struct {
        char const* sensor;
        std::optional<int> speed;
        std::optional<float> percent;
    } const cases[] = {
        {R"({"kind": "fan speed", "value": 2399.5})", 2400, none},
        {R"({"kind": "fan speed", "value": 2399.4})", 2399, none},
        {R"({"kind": "fan speed", "value": 1e20})", 0, none},
        {R"({"kind": "fan", "value": 39.5})", none, 39.5F},
        {R"({"kind": "fan", "value": 39.5, "unit": "none"})", none, none},
    };
    for (auto const& [sensor, speed, percent] : cases) {
        SCOPED_TRACE(sensor);
        start(R"({"bmc": {"sensors": {}}})");
        change("/bmc/sensors/Fan 1", Json::parse(sensor));
        Fans const cooling;
        auto const fan = readAllRecords(*cooling.fans, logger).at(0);
        EXPECT_EQ(getValue(fan, &Fan::getFanSpeed), speed);
        EXPECT_EQ(getValue(fan, &Fan::getFanPercentSpeed), percent);
        change("/failures/BMC_sensor_read", {{"*", 1}});
        WarningCapture warnings;
        EXPECT_EQ(getValue(fan, &Fan::getFanSpeed), speed) << "as read last";
        EXPECT_EQ(getValue(fan, &Fan::getFanPercentSpeed), none);
        EXPECT_EQ(warnings.takeLines().size(), speed || percent ? 1 : 0) << "only the getter of the sensor's unit asks";
    }
}

// ---- What power supplies and fans have in common

TEST(Redundancy, IsReadFromTheGroupsSensor)
{
    constexpr int redundancy = 0x0B;
    constexpr int severity = 0x07;
    struct {
        int readingType;
        int states;
        std::optional<Redundancy> state;
    } const cases[] = {
        {redundancy, 0x0001, Redundancy::fullyRedundant},
        {redundancy, 0x0021, Redundancy::insufficientResources},
        {redundancy, 0x0008, Redundancy::nonRedundant},
        {redundancy, 0x0040, Redundancy::degraded},
        {redundancy, 0x0100, none},
        {severity, 0x0001, Redundancy::fullyRedundant},
        {severity, 0x0009, Redundancy::insufficientResources},
        {severity, 0x0005, Redundancy::nonRedundant},
        {severity, 0x0012, Redundancy::degraded},
        {severity, 0x0080, none},
    };
    for (auto const& [readingType, states, state] : cases) {
        SCOPED_TRACE(testing::Message() << readingType << ' ' << states);
        start(R"({"bmc": {"sensors": {"PS 1": {"kind": "power supply"}, "Fan 1": {"kind": "fan"},
                                      "Cooling": {"kind": "cooling redundancy"},
                                      "Power": {"kind": "power redundancy"}},
                          "associations": [{"container": [30, 1], "contained": [[29, 1]]},
                                           {"container": [19, 1], "contained": [[10, 1]]}]}})");
        change("/bmc/sensors/Cooling/readingType", readingType);
        change("/bmc/sensors/Cooling/states", states);
        change("/bmc/sensors/Power/states", states);
        Fans const cooling;
        PowerSupplies const power;
        auto const fans = readAllRecords(*cooling.groups, logger).at(0);
        auto const supplies = readAllRecords(*power.groups, logger).at(0);
        WarningCapture warnings;
        EXPECT_EQ(getValue(fans, &FanGroup::getFanRedundancyState), state);
        EXPECT_EQ(warnings.takeLines().size(), state ? 0 : 1);
        if (readingType == redundancy) {
            EXPECT_EQ(getValue(supplies, &SupplyGroup::getPowerSupplyRedundancyState), state);
        }
        change("/failures/BMC_sensor_read", {{"*", BMC_NOT_READABLE}});
        EXPECT_EQ(getValue(fans, &FanGroup::getFanRedundancyState), none);
        EXPECT_EQ(getValue(supplies, &SupplyGroup::getPowerSupplyRedundancyState), none);
    }
}

TEST(SharedHandle, IsOpenFromTheFirstToTheLastAdapter)
{
    start(R"({"bmc": {"sensors": {"Fan 1": {"kind": "fan speed", "value": 900}, "Fan 2": {"kind": "fan"}}},
              "failures": {"BMC_open": {"98": 1}}})");
    std::unique_ptr<FanMRA> early(fanMRAFactory(logger));
    std::unique_ptr<PowerSupplyMRA> const power(powerSupplyMRAFactory(logger));
    EXPECT_THAT(readAllRecords(*early, logger), IsEmpty());
    change("/failures/BMC_open", nullptr);
    EXPECT_EQ(readAllRecords(*early, logger).size(), 2) << "opened by its next use";
    std::unique_ptr<FanMRA> second(fanMRAFactory(logger));

    change("/bmc/sensors/Fan 3", {{"kind", "fan"}});
    auto const fans = readAllRecords(*std::unique_ptr<FanMRA>(fanMRAFactory(logger)), logger);
    ASSERT_EQ(fans.size(), 2) << "not opened again";
    second.reset();
    EXPECT_EQ(getValue(fans[0], &Fan::getFanSpeed), 900);
    early.reset();
    EXPECT_EQ(getValue(fans[0], &Fan::getFanStatus), none);
    EXPECT_EQ(getValue(fans[0], &Fan::getFanSpeed), none);

    change("/bmc/sensors", {{"Fan 1", {{"kind", "fan"}}}});
    early.reset(fanMRAFactory(logger));
    EXPECT_EQ(readAllRecords(*early, logger).size(), 1) << "opened again";
    EXPECT_EQ(getValue(fans[1], &Fan::getFanStatus), none) << "its sensor is gone";
    EXPECT_EQ(getValue(Fan(logger), &Fan::getFanStatus), none) << "never filled";
    EXPECT_EQ(getValue(Supply(), &Supply::getPowerSupplyStatus), none);
}

TEST(SharedHandle, ServesSeveralThreads)
{
    start(R"({"bmc": {"device": 48, "sensors": {"PS 1": {"kind": "power supply"}, "Fan 1": {"kind": "fan"}}}})");
    auto const work = [] {
        for (int i = 0; i < 50; ++i) {
            Fans const cooling;
            PowerSupplies const power;
            EXPECT_EQ(getValue(readAllRecords(*cooling.fans, logger).at(0), &Fan::getFanStatus), FanStatus::ok);
            EXPECT_EQ(getValue(readAllRecords(*power.supplies, logger).at(0), &Supply::getPowerSupplyStatus),
                      SupplyStatus::ok);
        }
    };
    std::thread other(work);
    work();
    other.join();
}

TEST(Adapters, MoveTheirCursorOnlyWithARecord)
{
    start(R"({"bmc": {"sensors": {"Fan 1": {"kind": "fan"}, "Fan 2": {"kind": "fan"}}}})");
    std::unique_ptr<FanMRA> const fans(fanMRAFactory(logger));
    std::unique_ptr<FanSubsystemMRA> const subsystem(fanSubsystemMRAFactory(logger));
    Fan fan(logger);
    EXPECT_EQ(fans->getFirstData(false, &fan), 0);
    WarningCapture warnings;
    EXPECT_EQ(fans->getNextData(false, nullptr), 3);
    EXPECT_EQ(fans->getFirstData(false, nullptr), 3);
    EXPECT_EQ(fans->commitSet(nullptr), 3);
    EXPECT_EQ(subsystem->getNextData(false, nullptr), 3);
    EXPECT_EQ(warnings.takeLines(), std::vector<std::string>(4, "Passed in object is not expected type"));
    EXPECT_EQ(fans->commitSet(&fan), 0);
    EXPECT_EQ(fans->getNextData(false, &fan), 0);
    EXPECT_EQ(fans->getNextData(false, &fan), 2);
    EXPECT_EQ(fans->getNextData(false, &fan), 2);
    EXPECT_EQ(getValue(fan, &Fan::getFanName), "Fan 2");
    EXPECT_EQ(fan.index, 2);
}

// ---- Temperature sensors

std::string nameOf(SensorMRADataObject& sensor)
{
    std::string name;
    sensor.getSensorName(name);
    return name;
}

TEST(TemperatureSensors, AreListedWithTheirThresholds)
{
    start(R"({"bmc": {"sensors": {
        "Ambient": {"kind": "temperature", "entity": 39, "factorB": -100,
                    "thresholds": {"nonCritical": 42, "critical": 46, "nonRecoverable": -85}},
        "CPU": {"kind": "temperature", "entity": 3, "unit": "F", "factorM": 2,
                "thresholds": {"nonCritical": 122, "critical": 212, "nonRecoverable": 510}},
        "Compact": {"kind": "temperature", "recordType": 2, "entity": 0},
        "Discrete": {"kind": "temperature", "readingType": 7},
        "Kelvin": {"kind": "temperature", "baseUnit": 3},
        "Per hour": {"kind": "temperature", "modifierUnit": 1},
        "Fan": {"kind": "fan speed"}}}})");
    std::unique_ptr<SensorMRA> const adapter(SensorMRAFactory(logger));
    struct {
        std::string name;
        std::string place;
        std::vector<float> thresholds;
    } const expected[] = {
        {"Ambient", "External Air", {42, 46, 0}},
        {"CPU", "CPU", {50, 100, 0}},
        {"Compact", "Chassis", {}},
    };
    auto const sensors = readAllRecords(*adapter, logger);
    ASSERT_EQ(sensors.size(), std::size(expected));
    for (size_t i = 0; i < sensors.size(); ++i) {
        auto& sensor = *sensors[i];
        auto const& [name, place, thresholds] = expected[i];
        EXPECT_EQ(nameOf(sensor), name);
        sensorTypeEnum type = {};
        std::string text;
        EXPECT_EQ(sensor.getSensorType(type, text), 0);
        EXPECT_EQ(text, place);
        std::vector<float> values(3);
        bool const valid = sensor.getSensorBootFailThreshold(values[0]) == 0 &&
                           sensor.getSensorCautionThreshold(values[1]) == 0 &&
                           sensor.getSensorDeadlyThreshold(values[2]) == 0;
        EXPECT_EQ(valid, !thresholds.empty());
        EXPECT_EQ(sensor.thresholdsSupported(), valid ? 0 : 1);
        if (valid) {
            EXPECT_EQ(values, thresholds);
        }
    }
    SensorMRADataObject* nothing = nullptr;
    EXPECT_EQ(adapter->getNextData(&nothing), 2);
    EXPECT_EQ(nothing, nullptr);
}

TEST(TemperatureSensors, AreReadLive)
{
    struct {
        char const* sensor;
        int failure;
        std::optional<std::string> state;
        std::optional<float> temperature;
    } const cases[] = {
        {R"({"kind": "temperature", "value": 21.5})", 0, "OK", 21.5F},
        {R"({"kind": "temperature", "value": 122, "unit": "F", "states": 8})", 0, "Boot Fail", 50.0F},
        {R"({"kind": "temperature", "value": 300, "states": 24})", 0, "Caution", 300.0F},
        {R"({"kind": "temperature", "units1": 192, "states": 40})", 0, "Deadly", none},
        {R"({"kind": "temperature", "value": 21.5})", BMC_NOT_READABLE, none, none},
    };
    for (auto const& [description, failure, state, temperature] : cases) {
        SCOPED_TRACE(description);
        start(R"({"bmc": {"sensors": {}}})");
        change("/bmc/sensors/Ambient", Json::parse(description));
        std::unique_ptr<SensorMRA> const adapter(SensorMRAFactory(logger));
        auto const sensors = readAllRecords(*adapter, logger);
        if (failure)
            change("/failures/BMC_sensor_read", {{"Ambient", failure}});
        sensorStateEnum code = {};
        std::string text;
        float value = 0;
        EXPECT_EQ(sensors.at(0)->getSensorState(code, text) == 0 ? std::optional(text) : none, state);
        EXPECT_EQ(sensors.at(0)->getSensorTemperature(value) == 0 ? std::optional(value) : none, temperature);
    }
}

TEST(TemperatureSensors, AreNotListedWithoutTheController)
{
    start(R"({"bmc": {"sensors": {"Ambient": {"kind": "temperature"}}}, "failures": {"BMC_open": {"98": -1}}})");
    WarningCapture warnings;
    std::unique_ptr<SensorMRA> const adapter(SensorMRAFactory(logger));
    EXPECT_THAT(readAllRecords(*adapter, logger), IsEmpty());
    EXPECT_THAT(warnings.takeLines(), ElementsAre(std::string("BMC_open failed: ") + BMC_strerror(-1)));
}

} // namespace
