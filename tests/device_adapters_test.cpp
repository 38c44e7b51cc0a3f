// Tests of the adapters for power supplies, fans and temperature sensors. The adapters read a simulated BMC.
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

void startServer(char const* description)
{
    Machine::current().start(Json::parse(description));
}

// The pointer is a path such as "/bmc/sensors/PS 1/states". Tests also use it to add members that
// the description didn't have, above all below "/failures", where the name of a function leads to
// the keys and return codes of its failing calls.
void setField(std::string const& pointer, Json const& value)
{
    Machine::current().setField(pointer, value);
}

// getValue returns an optional, which is empty if the getter reports failure. Comparing with this
// constant thus checks that a getter has no value.
auto const noValue = std::nullopt;

// Describes a redundancy group by these numbers: its ID, how many devices it needs for redundancy, how many devices it
// can have, and how many of its devices the server needs to run.
using GroupNumbers = std::array<int, 4>;

// Reads all redundancy groups of an adapter. The getters return the four numbers of a group.
template <class Adapter, class... Getter>
std::vector<GroupNumbers> readGroupNumbers(Adapter& adapter, Getter... getters)
{
    // The order of the getters decides the meaning of the four numbers, so each caller must pass
    // them in the order of GroupNumbers. A getter that fails makes value() throw.
    std::vector<GroupNumbers> groups;
    for (auto const& group : readAllRecords(adapter, logger))
        groups.push_back({getValue(group, getters).value()...});
    return groups;
}

// ---- Power supplies

using Supply = PowerSupplyMRADataObject;
using SupplyGroup = PowerSupplyMRARedundancyDataObject;
using SupplyStatus = powerSupplyStatusEnum;
using Redundancy = redundancyStateEnum;

// The adapters share an opened BMC, whose sensors are listed when it is opened. A test must
// therefore finish its description of the sensors before it reads the first records. Values such
// as the states of a sensor can still be changed later.
struct PowerSupplyAdapters {
    std::unique_ptr<PowerSupplyMRA> supplies{powerSupplyMRAFactory(logger)};
    std::unique_ptr<PowerSupplyRedundancyMRA> groups{powerSupplyRedundancyMRAFactory(logger)};
    std::unique_ptr<PowerSupplySubsystemMRA> subsystem{powerSupplySubsystemMRAFactory(logger)};
};

std::vector<GroupNumbers> readPowerSupplyGroups(PowerSupplyAdapters const& powerAdapters)
{
    return readGroupNumbers(*powerAdapters.groups, &SupplyGroup::getPowerSupplyRedundancyGroupId,
                            &SupplyGroup::getPowerSupplyMinRequiredForRedundancy,
                            &SupplyGroup::getPowerSupplyMaxSupportedForRedundancy,
                            &SupplyGroup::getPowerSupplyMinRequiredForRedundancyToRun);
}

// The adapter of the subsystem is expected to have one record at least, so at(0) throws if it has
// none. A failing getter gives an empty result instead.
std::optional<int> readRequiredPowerSupplyCount(PowerSupplySubsystemMRA& subsystem)
{
    return getValue(readAllRecords(subsystem, logger).at(0),
                    &PowerSupplyMRASubsystemDataObject::getPowerSupplyMinRequiredToRun);
}

TEST(PowerSupplyMRATest, ReadsSerialNumbersFromSmbiosAndGroupsFromAssociations)
{
    // In the associations, 10 is the entity of a power supply and 19 that of the power unit to
    // which the redundancy sensor belongs; the second number is the instance. No sensor has the
    // entity [10, 5], so this member must not be counted.
    startServer(R"({"bmc": {"manufacturer": 1,
                            "sensors": {"PS 1": {"kind": "power supply", "instance": 1},
                                        "PS 2": {"kind": "power supply", "instance": 2, "states": 9},
                                        "Redundancy": {"kind": "power redundancy", "states": 2}},
                            "associations": [{"container": [19, 1], "contained": [[10, 1], [10, 2], [10, 5]]}]},
                    "smbios": {"systemPowerSupplies": [{"modelPartNumber": "P0"},
                                                       {"serialNumber": "S1", "modelPartNumber": "P1"}]}})");
    PowerSupplyAdapters const powerAdapters;
    auto const supplies = readAllRecords(*powerAdapters.supplies, logger);
    ASSERT_EQ(supplies.size(), 2);
    EXPECT_EQ(getValue(supplies[0], &Supply::getPowerSupplyName), "PS 1");
    // The first SMBIOS entry has no serial number and isn't assigned to a power supply. "PS 1"
    // therefore gets the second entry, and nothing is left for "PS 2".
    EXPECT_EQ(getValue(supplies[0], &Supply::getPowerSupplySerialNumber), "S1");
    EXPECT_EQ(getValue(supplies[0], &Supply::getPowerSupplyPartNumber), "P1");
    EXPECT_EQ(getValue(supplies[0], &Supply::getPowerSupplyStatus), SupplyStatus::ok);
    EXPECT_EQ(getValue(supplies[1], &Supply::getPowerSupplySerialNumber), noValue);
    // The states 9 have bit 0, which means present, and bit 3, which means that the input is lost.
    EXPECT_EQ(getValue(supplies[1], &Supply::getPowerSupplyStatus), SupplyStatus::inputLost);
    for (auto const& supply : supplies) {
        EXPECT_EQ(getValue(supply, &Supply::getPowerSupplyID), supply.index);
        EXPECT_EQ(getValue(supply, &Supply::getPowerSupplyRedundancyGroupId), 0);
        EXPECT_EQ(getValue(supply, &Supply::powerSupplyHotPluggable), noValue);
    }

    // Two of the three members exist. The group thus needs 2 for redundancy, can have 2, and needs
    // 1 to run. Groups from associations are numbered from 0.
    EXPECT_THAT(readPowerSupplyGroups(powerAdapters), ElementsAre(GroupNumbers{0, 2, 2, 1}));
    EXPECT_EQ(getValue(readAllRecords(*powerAdapters.groups, logger)[0], &SupplyGroup::getPowerSupplyRedundancyState),
              Redundancy::nonRedundant);
    EXPECT_EQ(readRequiredPowerSupplyCount(*powerAdapters.subsystem), 1);

    // The record was filled before this failure. The getter reads the sensor anew at each call, so
    // the status changes from inputLost to notPresent.
    setField("/failures/BMC_sensor_read", {{"PS 2", BMC_NOT_READABLE}});
    EXPECT_EQ(getValue(supplies[1], &Supply::getPowerSupplyStatus), SupplyStatus::notPresent);
}

TEST(PowerSupplyMRATest, ReadsOemDataOfSensorRecords)
{
    startServer(R"({"bmc": {"sensors": {
        "PS 1": {"kind": "power supply", "location": "41-FF-03",
                 "oem": {"deviceNumber": 5, "group": 10, "hotPluggable": true}},
        "My Virtual PS": {"kind": "power supply", "oem": {"deviceNumber": 6, "hotPluggable": true}},
        "Redundancy": {"kind": "power redundancy",
                       "oem": {"minimumForRedundancy": 1, "group": 10, "minimumToRun": 3}}}}})");
    PowerSupplyAdapters const powerAdapters;
    auto const supplies = readAllRecords(*powerAdapters.supplies, logger);
    ASSERT_EQ(supplies.size(), 2);
    EXPECT_EQ(getValue(supplies[0], &Supply::getPowerSupplyID), 5);
    EXPECT_EQ(getValue(supplies[0], &Supply::getPowerSupplyType), powerSupplyTypeEnum::physical);
    EXPECT_EQ(getValue(supplies[0], &Supply::getPowerSupplyRedundancyGroupId), 10);
    EXPECT_EQ(getValue(supplies[0], &Supply::powerSupplyHotPluggable), true);
    // The location is filled up to eight bytes with FF and then written in reverse order: 41-FF-03
    // ends up as 03-FF-41 at the end. The corresponding getter for fans keeps the order.
    EXPECT_EQ(getValue(supplies[0], &Supply::getPhysLocStr), "FF-FF-FF-FF-FF-03-FF-41");
    // Its name is what marks this power supply as virtual. A virtual power supply is never
    // reported as hot-pluggable, although its sensor record says so.
    EXPECT_EQ(getValue(supplies[1], &Supply::getPowerSupplyType), powerSupplyTypeEnum::virtualSupply);
    EXPECT_EQ(getValue(supplies[1], &Supply::getPowerSupplyRedundancyGroupId), noValue);
    EXPECT_EQ(getValue(supplies[1], &Supply::powerSupplyHotPluggable), false);

    // The minimum numbers 1 and 3 are copied from the redundancy sensor. The maximum isn't part of
    // the record; it is the count of power supplies with group 10, here one.
    EXPECT_THAT(readPowerSupplyGroups(powerAdapters), ElementsAre(GroupNumbers{10, 1, 1, 3}));
    // The group needs 3, and the virtual power supply, which is in no group, counts as one more: 3
    // + 1 = 4.
    EXPECT_EQ(readRequiredPowerSupplyCount(*powerAdapters.subsystem), 4);
}

TEST(PowerSupplyMRATest, FormsGroupsFromAssociations)
{
    // The minimum for the server adds up what each group needs to run, plus one for each power
    // supply without a group. In the last case, the two groups need 1 each and "PS 3" is alone: 1
    // + 1 + 1 = 3. Its first group still needs 2 for redundancy, but can have just 1, because "PS
    // 2" has moved to the second group.
    struct {
        char const* description;
        char const* associations;
        std::vector<GroupNumbers> groups;
        int minimumToRun;
    } const cases[] = {
        {"no association", "[]", {}, 3},
        {"an association with another container", R"([{"container": [19, 2], "contained": [[10, 1]]}])", {}, 3},
        {"an association that contains the redundancy sensor itself",
         R"([{"container": [19, 2], "contained": [[10, 1], [19, 1]]}])",
         {{0, 1, 1, 1}},
         3},
        {"an association whose first member is unknown",
         R"([{"container": [19, 1], "contained": [[10, 9], [10, 1]]}])",
         {},
         3},
        {"a range, of which only the power supplies before the redundancy sensor are used",
         R"([{"container": [19, 1], "ranges": true, "contained": [[10, 1], [10, 255]]}])",
         {{0, 2, 2, 1}},
         2},
        {"a power supply in two groups, of which it joins the last one",
         R"([{"container": [19, 1], "contained": [[10, 1], [10, 2]]}, {"container": [19, 1], "contained": [[10, 2]]}])",
         {{0, 2, 1, 1}, {1, 1, 1, 1}},
         3},
    };
    for (auto const& [description, associations, groups, minimumToRun] : cases) {
        SCOPED_TRACE(description);
        // The order of the sensors matters: "PS 3" comes after the redundancy sensor and is
        // therefore not used by the range. The instance 129 is 1 with bit 7 set. The associations
        // name this sensor as [19, 1], so the comparison has to ignore that bit.
        startServer(R"({"bmc": {"sensors": {"PS 1": {"kind": "power supply", "instance": 1},
                                            "PS 2": {"kind": "power supply", "instance": 2},
                                            "Redundancy": {"kind": "power redundancy", "instance": 129},
                                            "PS 3": {"kind": "power supply", "instance": 3}}}})");
        setField("/bmc/associations", Json::parse(associations));
        PowerSupplyAdapters const powerAdapters;
        EXPECT_EQ(readPowerSupplyGroups(powerAdapters), groups);
        EXPECT_EQ(readRequiredPowerSupplyCount(*powerAdapters.subsystem), minimumToRun);
    }
}

TEST(PowerSupplyMRATest, DerivesStatusFromSensorAndInventoryRecord)
{
    constexpr int ordinaryBmc = 0x20;
    // With this BMC model, the adapter uses the inventory record (FRU) of a power supply to find out whether the power
    // supply is present.
    constexpr int bmcThatChecksFru = 0x30;
    char const* const noWarning = "";
    // The message goes on with the number of a source line. The test compares only the beginning,
    // so that moving code in the adapter doesn't break it.
    char const* const unexpectedStates = "Unexpected MaskedStates value 0x81 for sensor # 0x01, at "
                                         "common/ManagedResourceAdapters/PowerSupplyMRA/PowerSupplyMRA:";
    char const* const notReadable = "_read_sensor: BMC_sensor_read() return -11";
    // Bit 0 means present, bit 1 failed, bit 2 predicted failure and bit 3 input lost. Several
    // bits can be set, and then input lost beats failed, which beats predicted failure: 0x000F
    // gives inputLost, and 0x0007 gives failed. With the second BMC model, a missing presence bit
    // is made up for by the inventory record, and the unknown bit 7 in 0x0081 causes no warning.
    struct {
        int bmcModel;
        bool hasFru;
        int states;
        int errorCode;
        std::optional<SupplyStatus> status;
        char const* warning;
    } const cases[] = {
        {ordinaryBmc, true, 0x0001, 0, SupplyStatus::ok, noWarning},
        {ordinaryBmc, true, 0x0000, 0, SupplyStatus::notPresent, noWarning},
        {ordinaryBmc, true, 0x0003, 0, SupplyStatus::failed, noWarning},
        {ordinaryBmc, true, 0x0011, 0, SupplyStatus::failed, noWarning},
        {ordinaryBmc, true, 0x000B, 0, SupplyStatus::inputLost, noWarning},
        {ordinaryBmc, true, 0x0005, 0, SupplyStatus::predictiveFailure, noWarning},
        {ordinaryBmc, true, 0x0007, 0, SupplyStatus::failed, noWarning},
        {ordinaryBmc, true, 0x000F, 0, SupplyStatus::inputLost, noWarning},
        {ordinaryBmc, true, 0x0081, 0, noValue, unexpectedStates},
        {ordinaryBmc, true, 0, BMC_NOT_READABLE, SupplyStatus::notPresent, notReadable},
        {ordinaryBmc, true, 0, 5, noValue, "_read_sensor: BMC_sensor_read() return 5"},
        {bmcThatChecksFru, true, 0x0000, 0, SupplyStatus::ok, noWarning},
        {bmcThatChecksFru, true, 0x0081, 0, SupplyStatus::ok, noWarning},
        {bmcThatChecksFru, true, 0x0002, 0, SupplyStatus::failed, noWarning},
        {bmcThatChecksFru, true, 0, BMC_NOT_READABLE, SupplyStatus::ok, notReadable},
        {bmcThatChecksFru, false, 0, BMC_NOT_READABLE, SupplyStatus::notPresent, notReadable},
        {bmcThatChecksFru, false, 0x0000, 0, SupplyStatus::notPresent, noWarning},
    };
    for (auto const& [bmcModel, hasFru, states, errorCode, status, warning] : cases) {
        SCOPED_TRACE(testing::Message() << bmcModel << ' ' << hasFru << ' ' << states << ' ' << errorCode);
        startServer(R"({"bmc": {"sensors": {"PS 1": {"kind": "power supply"}}, "frus": {}}})");
        setField("/bmc/device", bmcModel);
        setField("/bmc/sensors/PS 1/states", states);
        // Entity 10 with instance 1 is how the inventory record is matched to the power supply.
        // Without this step, the BMC has no inventory record that could prove the presence.
        if (hasFru)
            setField("/bmc/frus/Supply", {{"entity", 10}, {"instance", 1}});
        PowerSupplyAdapters const powerAdapters;
        auto const supplies = readAllRecords(*powerAdapters.supplies, logger);
        // The failure begins after the records have been read, so it affects the getter and not
        // the search for power supplies.
        if (errorCode)
            setField("/failures/BMC_sensor_read", {{"PS 1", errorCode}});
        WarningCapture warnings;
        EXPECT_EQ(getValue(supplies.at(0), &Supply::getPowerSupplyStatus), status);
        auto const lines = warnings.takeLines();
        // This compares addresses, not text. It works because the table stores the pointer
        // noWarning itself. A case with its own literal "" might not be recognised as a case
        // without a warning.
        EXPECT_EQ(lines.size(), warning == noWarning ? 0 : 1);
        EXPECT_THAT(lines, Each(StartsWith(warning)));
        getValue(supplies.at(0), &Supply::getPowerSupplyStatus);
        EXPECT_THAT(warnings.takeLines(), IsEmpty()) << "a lasting problem is logged only once";
    }
}

TEST(PowerSupplyMRATest, ReadsOutputPower)
{
    // The value is cut off, not rounded: 350.9 becomes 350. Values that an unsigned number can't
    // hold, such as -3 and 1e20, become 0. There is no value at all if the sensor has no usable
    // unit, if its factor M is 0, or if its record is of type 2.
    struct {
        char const* sensor;
        std::optional<unsigned> watts;
    } const cases[] = {
        {R"({"kind": "power supply", "value": 350.9})", 350},
        {R"({"kind": "power supply", "value": -3})", 0},
        {R"({"kind": "power supply", "value": 1e20})", 0},
        {R"({"kind": "power supply", "value": 350, "unit": "none"})", noValue},
        {R"({"kind": "power supply", "value": 350, "factorM": 0})", noValue},
        {R"({"kind": "power supply", "value": 350, "recordType": 2})", noValue},
    };
    for (auto const& [sensor, watts] : cases) {
        SCOPED_TRACE(sensor);
        startServer(R"({"bmc": {"sensors": {}}})");
        setField("/bmc/sensors/PS 1", Json::parse(sensor));
        PowerSupplyAdapters const powerAdapters;
        auto const supplies = readAllRecords(*powerAdapters.supplies, logger);
        EXPECT_EQ(getValue(supplies.at(0), &Supply::getPowerSupplyTotalOutputPower), watts);
        // Unlike the speed of a fan, the output power isn't remembered: when reading fails, the
        // getter has no value, even directly after a successful call.
        setField("/failures/BMC_sensor_read", {{"*", 1}});
        EXPECT_EQ(getValue(supplies.at(0), &Supply::getPowerSupplyTotalOutputPower), noValue);
    }
}

TEST(PowerSupplyMRATest, PrefersSerialNumbersOfInventoryRecordsToThoseOfSmbios)
{
    // The inventory record is preferred for each field separately. "PS 1" has a serial number
    // there but no part number, so it gets F1 together with P1 from SMBIOS. The damaged record of
    // "PS 2" isn't used at all.
    startServer(R"({"bmc": {"sensors": {"PS 1": {"kind": "power supply", "instance": 1},
                                        "PS 2": {"kind": "power supply", "instance": 2},
                                        "PS 3": {"kind": "power supply", "instance": 3}},
                            "frus": {"Supply 1": {"entity": 10, "instance": 1, "serial": "F1"},
                                     "Supply 2": {"entity": 10, "instance": 2, "serial": "F2", "damaged": true},
                                     "Supply 3": {"entity": 10, "instance": 3, "serial": "S3", "part": "F3"}}},
                    "smbios": {"systemPowerSupplies": [{"serialNumber": "S1", "modelPartNumber": "P1"},
                                                       {"serialNumber": "S2", "modelPartNumber": "P2"},
                                                       {"serialNumber": "S3", "modelPartNumber": "P3"}]}})");
    PowerSupplyAdapters const powerAdapters;
    std::vector<std::pair<std::string, std::string>> numbers;
    for (auto const& supply : readAllRecords(*powerAdapters.supplies, logger))
        numbers.emplace_back(getValue(supply, &Supply::getPowerSupplySerialNumber).value(),
                             getValue(supply, &Supply::getPowerSupplyPartNumber).value());
    EXPECT_THAT(numbers, ElementsAre(Pair("F1", "P1"), Pair("S2", "P2"), Pair("S3", "F3")));
}

// ---- The power controller

char const* const accessWordFile = "/etc/cim/PowerController.access";

// The file and the member "mp" must contain the same access word, or the power controller can't be
// used. The numbers in "oem" are decimal, while the keys of the registers are hexadecimal and
// consist of address, bus and register. Address 88 on bus 2 with register 17 is thus "58:2:11",
// and register 18 is "58:2:12".
char const* const serverWithPowerController = R"({
    "host": {"files": {"/etc/cim/PowerController.access": "ABCDEFG\n"}},
    "smbios": {},
    "mp": {"accessWord": "41 42 43 44 45 46 47 00", "powerRegisters": {}, "disturbed": {}},
    "bmc": {"device": 18, "sensors": {"PS 1": {"kind": "power supply", "oem": {
        "extendedStatus": 1, "bus": 2, "address": 88, "statusRegister1": 17, "statusRegister2": 18}}}}})";

// Reads a status register of the power supply through the power controller. Returns std::nullopt on failure.
std::optional<uint16_t> readPowerSupplyRegister()
{
    // The function reports success separately from the register's value, so the value 0 remains
    // distinct from a failure.
    uint16_t value = 0;
    return rd_tumultor_reg(logger, 0x58, 2, 0x11, value) ? std::optional(value) : noValue;
}

TEST(PowerControllerTest, ReadsRegisterOnlyWithSecretAccessWord)
{
    // The test has to change the owner of the file, and the accepted cases require that it belongs
    // to root. Neither can be arranged by an ordinary user.
    if (geteuid() != 0)
        GTEST_SKIP() << "this test needs a file that belongs to root";
    // A single line break at the end is accepted, but otherwise exactly seven ASCII letters are
    // required. The last three cases have valid content and are rejected just for their mode or
    // owner.
    struct {
        char const* description;
        char const* content;
        mode_t mode;
        uid_t owner; // the ID of the user to whom the file belongs; 0 is root
        bool isAccepted;
    } const cases[] = {
        {"seven letters", "ABCDEFG", 0600, 0, true},
        {"seven letters and a line break", "ABCDEFG\n", 0400, 0, true},
        {"only six letters", "ABCDEF\n", 0600, 0, false},
        {"two line breaks", "ABCDEFG\n\n", 0600, 0, false},
        {"a character that is not an ASCII letter", "ABCDEF\xC4", 0600, 0, false},
        {"an empty file", "", 0600, 0, false},
        {"a file that a group can read", "ABCDEFG", 0640, 0, false},
        {"a file that everyone can read", "ABCDEFG", 0604, 0, false},
        {"a file that belongs to another user than root", "ABCDEFG", 0600, 1, false},
    };
    startServer(serverWithPowerController);
    setField("/mp/powerRegisters/58:2:11", 0x1234);
    // The strings are joined because the second path is absolute: the operator / of
    // std::filesystem::path would drop the root folder of the simulated server and use the real
    // /etc.
    auto const file = Machine::current().getRootFolder().string() + accessWordFile;
    WarningCapture warnings;
    for (auto const& [description, content, mode, owner, isAccepted] : cases) {
        SCOPED_TRACE(description);
        // The temporary stream is closed at the end of this statement, so the content is on disk
        // before the mode is changed and the file is read.
        std::ofstream(file) << content;
        // Both functions return 0 on success. The operator | makes sure that both are called and
        // combines their results.
        ASSERT_EQ(chmod(file.c_str(), mode) | chown(file.c_str(), owner, 0), 0);
        EXPECT_EQ(readPowerSupplyRegister(), isAccepted ? std::optional<uint16_t>(0x1234) : noValue);
        EXPECT_THAT(warnings.takeLines(), IsEmpty()) << "nothing is sent without a valid access word";
    }
    // The last case left a file that differs from an accepted one just by its owner. Giving it
    // back to root is enough to make it valid again.
    ASSERT_EQ(chown(file.c_str(), 0, 0), 0);
    EXPECT_EQ(readPowerSupplyRegister(), 0x1234);
    std::filesystem::rename(file, file + ".old");
    EXPECT_EQ(readPowerSupplyRegister(), noValue);
    // The link leads to the file that was accepted a moment ago. It is rejected nevertheless, so
    // the access word must be in a regular file at this path, not behind a symbolic link.
    std::filesystem::create_symlink(file + ".old", file);
    EXPECT_EQ(readPowerSupplyRegister(), noValue);
}

TEST(PowerControllerTest, RejectsFaultyResponses)
{
    startServer(serverWithPowerController);
    setField("/mp/powerRegisters/58:2:11", 0x1234);
    WarningCapture warnings;
    // Change a byte in the response to command 114, which reads a register: first the checksum, then the error code.
    setField("/mp/disturbed", {{"114", {{"27", 0xBB}}}});
    EXPECT_EQ(readPowerSupplyRegister(), noValue);
    EXPECT_THAT(warnings.takeLines(), ElementsAre("Checksum Error"));
    setField("/mp/disturbed", {{"114", {{"8", 1}}}});
    EXPECT_EQ(readPowerSupplyRegister(), noValue);
    EXPECT_THAT(warnings.takeLines(), ElementsAre("Mirel transaction error"));
    // Now the request gets no response, so there are no bytes whose checksum or error code could
    // be checked, and neither of the two warnings may appear.
    setField("/failures/getResponse", {{"114", 1}});
    EXPECT_EQ(readPowerSupplyRegister(), noValue);
    EXPECT_THAT(warnings.takeLines(), IsEmpty());
}

TEST(PowerControllerTest, FindsVersionOnAnyOfThreeBuses)
{
    startServer(serverWithPowerController);
    // The text shows whether the function writes to its argument. It must leave the argument alone
    // if it finds no version.
    std::string version = "unchanged";
    WarningCapture warnings;
    get_pic_version(logger, version);
    EXPECT_EQ(version, "unchanged");
    EXPECT_EQ(warnings.takeLines().size(), 3) << "each bus is tried several times, but causes only one warning";

    // This value would give version 9.9. It is there to show that bus 3 isn't used.
    setField("/mp/powerRegisters/30:3:00", 0x9999);
    // The version is in the high byte, with one hexadecimal digit for each part: C1 gives 12.1.
    // The low byte 34 is ignored.
    setField("/mp/powerRegisters/30:2:00", 0xC134);
    get_pic_version(logger, version);
    EXPECT_EQ(version, "12.1");
    EXPECT_THAT(warnings.takeLines(), IsEmpty());

    setField("/failures/openMP", {{"*", 1}});
    version = "unchanged";
    get_pic_version(logger, version);
    EXPECT_EQ(version, "unchanged");
}

TEST(PowerControllerTest, GetsVersionFromSmbiosIfPossible)
{
    // Entries with firmware type 4 are used, and 18 is 0x12, hence 1.2 rather than 1.1 from the
    // entry before it. The number 256 doesn't fit into a byte, so the register is read instead.
    // The entry redundantROM counts only if there are no version indicators: the third case has
    // both and still falls back to the register, whose value 0x3400 means 3.4.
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
    // The adapters are created for this one reading and deleted at the end of the statement, so no
    // version can be kept in an adapter from one case to the next.
    auto const readVersion = [] {
        return getValue(readAllRecords(*PowerSupplyAdapters().subsystem, logger).at(0),
                        &PowerSupplyMRASubsystemDataObject::getPowerControllerPICFirmwareVersion);
    };
    startServer(R"({"bmc": {}})");
    // This check has to come before the loop. Afterwards, a version has been read once, and the
    // same description yields 3.4, as the last check shows.
    EXPECT_EQ(readVersion(), noValue);
    for (auto const& [smbios, version] : cases) {
        SCOPED_TRACE(smbios);
        startServer(serverWithPowerController);
        setField("/mp/powerRegisters/30:0:00", 0x3400);
        setField("/smbios", Json::parse(smbios));
        EXPECT_EQ(readVersion(), version);
    }
    startServer(R"({"bmc": {}})");
    EXPECT_EQ(readVersion(), "3.4") << "the last known version is kept if no version can be read";
}

TEST(PowerControllerTest, TriesAgainToReadVersionAfterFailure)
{
    startServer(serverWithPowerController);
    // The same adapters are used for both readings, so the first failure must not be stored as a
    // final result.
    PowerSupplyAdapters const powerAdapters;
    auto const readVersion = [&] {
        return getValue(readAllRecords(*powerAdapters.subsystem, logger).at(0),
                        &PowerSupplyMRASubsystemDataObject::getPowerControllerPICFirmwareVersion);
    };
    EXPECT_EQ(readVersion(), noValue);
    setField("/mp/powerRegisters/30:0:00", 0x3400);
    EXPECT_EQ(readVersion(), "3.4");
}

TEST(PowerControllerTest, ReadsExtendedStatusOfPowerSupply)
{
    using Status = powerSupplyExtendedStatusEnum;
    startServer(serverWithPowerController);
    PowerSupplyAdapters const powerAdapters;
    auto const supply = readAllRecords(*powerAdapters.supplies, logger).at(0);
    EXPECT_EQ(getValue(supply, &Supply::getPowerSupplyExtendedStatus), Status::none)
        << "the power controller doesn't have the registers yet";

    // The first register takes precedence: in the second case, it gives an error although all low
    // bits of the second register are set. In the case with 0xFF00, its low byte is 0, so the
    // second register decides. There, 0x80 alone means that the auxiliary voltage is low, and 0xC0
    // that it is high.
    struct {
        uint16_t register1;
        uint16_t register2;
        Status status;
    } const cases[] = {
        {0x0011, 0x00, Status::inputLoss},
        {0x0003, 0xFF, Status::error},
        {0x0042, 0x00, Status::fanFailure},
        {0x000E, 0x00, Status::overVoltage},
        {0xFF00, 0xC0, Status::auxiliaryVoltageHigh},
        {0x0000, 0xFF00, Status::none}, // the high byte of a register is ignored
        {0x0000, 0x80, Status::auxiliaryVoltageLow},
    };
    // The same record is used throughout, so each call of the getter must read both registers
    // again.
    for (auto const& [register1, register2, status] : cases) {
        SCOPED_TRACE(testing::Message() << register1 << ' ' << register2);
        setField("/mp/powerRegisters/58:2:11", register1);
        setField("/mp/powerRegisters/58:2:12", register2);
        EXPECT_EQ(getValue(supply, &Supply::getPowerSupplyExtendedStatus), status);
    }
    setField("/mp/powerRegisters/58:2:11", 1);
    // The register has just changed, but the power controller can't be opened any more. The getter
    // returns its last status, which comes from the last case above, so the order of the cases
    // matters for this check.
    setField("/failures/openMP", {{"*", 1}});
    EXPECT_EQ(getValue(supply, &Supply::getPowerSupplyExtendedStatus), Status::auxiliaryVoltageLow);
}

// ---- Fans

using Fan = FanMRADataObject;
using FanGroup = FanMRARedundancyDataObject;
using FanStatus = fanStatusEnum;

// Like the adapters for power supplies, these keep the BMC open while they exist. Each test
// creates them after it has described the sensors.
struct FanAdapters {
    std::unique_ptr<FanMRA> fans{fanMRAFactory(logger)};
    std::unique_ptr<FanRedundancyMRA> groups{fanRedundancyMRAFactory(logger)};
    std::unique_ptr<FanSubsystemMRA> subsystem{fanSubsystemMRAFactory(logger)};
};

TEST(FanMRATest, FindsFansAndChoosesTheirStatusSensors)
{
    constexpr char availabilitySensor[] = R"({"kind": "fan"})";
    constexpr char speedSensor[] = R"({"kind": "fan speed"})";
    constexpr char severitySensor[] = R"({"kind": "fan", "readingType": 7})";
    // The sensors are processed in their order. A speed sensor before the first availability
    // sensor is a fan of its own, while one after it belongs to the known fan. A severity sensor
    // takes over the status of a known fan, so the third case has one fan, whose status comes from
    // B and no longer from A.
    struct {
        char const* description;
        std::vector<char const*> sensors;
        std::vector<std::string> statusSensors; // the name of the sensor that reports the status of each fan
    } const cases[] = {
        {"a speed sensor of a known fan is ignored", {availabilitySensor, speedSensor}, {"A"}},
        {"each availability sensor adds a fan", {speedSensor, availabilitySensor, availabilitySensor}, {"A", "B", "C"}},
        {"a severity sensor reports the status of a known fan", {availabilitySensor, severitySensor}, {"B"}},
        {"a severity sensor without a known fan adds a fan", {severitySensor}, {"A"}},
        {"a record that doesn't describe a sensor is ignored", {R"({"kind": "fan", "recordType": 3})"}, {}},
    };
    for (auto const& [description, sensors, statusSensors] : cases) {
        SCOPED_TRACE(description);
        startServer(R"({"bmc": {"sensors": {}}})");
        // The sensors get the names A, B, C and so on by their position, and the column
        // statusSensors refers to these names.
        for (size_t i = 0; i < sensors.size(); ++i)
            setField(std::string("/bmc/sensors/") + char('A' + i), Json::parse(sensors[i]));
        FanAdapters const fanAdapters;
        auto const fans = readAllRecords(*fanAdapters.fans, logger);
        ASSERT_EQ(fans.size(), statusSensors.size());
        for (size_t i = 0; i < fans.size(); ++i) {
            // Makes one sensor unreadable. The status notPresent then proves that the getter reads
            // exactly this sensor, because the others can still be read. The next round replaces
            // the failure.
            setField("/failures/BMC_sensor_read", {{statusSensors[i], BMC_NOT_READABLE}});
            EXPECT_EQ(getValue(fans[i], &Fan::getFanStatus), FanStatus::notPresent);
        }
    }
}

TEST(FanMRATest, ReadsFansAndGroupsFromSensorRecords)
{
    // The entity 29 is a fan, and 30 is the cooling unit to which the redundancy sensor belongs.
    // "Fan 3" appears in the first two associations, once together with that unit and once
    // directly, but just one group is expected for it. Only "virtual fan" is in no group.
    startServer(R"({"bmc": {"sensors": {
        "Fan 1": {"kind": "fan", "location": "41-FF-03", "oem": {"deviceNumber": 7, "group": 0, "hotPluggable": true}},
        "virtual fan": {"kind": "fan", "location": "41", "oem": {"deviceNumber": 8, "hotPluggable": true}},
        "Fan 3": {"kind": "fan", "location": "A0", "instance": 3},
        "Fan 4": {"kind": "fan", "instance": 4},
        "Fan 5": {"kind": "fan", "instance": 5},
        "Redundancy": {"kind": "fan redundancy", "oem": {"group": 0, "minimumForRedundancy": 2, "minimumToRun": 1}},
        "Cooling": {"kind": "cooling redundancy"}},
        "associations": [{"container": [30, 2], "contained": [[30, 1], [29, 3]]},
                         {"container": [30, 1], "contained": [[29, 3]]},
                         {"container": [30, 1], "contained": [[29, 4], [29, 5]]}]}})");
    FanAdapters const fanAdapters;
    auto const fans = readAllRecords(*fanAdapters.fans, logger);
    ASSERT_EQ(fans.size(), 5);
    EXPECT_EQ(getValue(fans[0], &Fan::getFanID), 7);
    EXPECT_EQ(getValue(fans[0], &Fan::getFanType), fanTypeEnum::powerSupplyBays);
    EXPECT_EQ(getValue(fans[0], &Fan::fanHotPluggable), true);
    // Short locations are filled up with FF, but keep their order, in contrast to those of power
    // supplies.
    EXPECT_EQ(getValue(fans[0], &Fan::getPhysLocStr), "41-FF-03-FF-FF-FF-FF-FF");
    // The location 41 is the same as that of the first fan, so the type comes from the name here.
    // As with power supplies, a virtual fan isn't hot-pluggable, whatever its record says.
    EXPECT_EQ(getValue(fans[1], &Fan::getFanType), fanTypeEnum::softwareDefined);
    EXPECT_EQ(getValue(fans[1], &Fan::fanHotPluggable), false);
    EXPECT_EQ(getValue(fans[1], &Fan::getFanRedundancyGroupId), noValue);
    EXPECT_EQ(getValue(fans[2], &Fan::getFanID), 3);
    // The location A0 leads to no fan type. Without the field "oem", it is also unknown whether
    // the fan is hot-pluggable, which differs from the answer false.
    EXPECT_EQ(getValue(fans[2], &Fan::getFanType), noValue);
    EXPECT_EQ(getValue(fans[2], &Fan::fanHotPluggable), noValue);

    // The first group is defined by the field "oem" of the sensors. The second and the third group are defined by
    // associations. Their IDs are numbered separately, beginning with 0, so the first and the second group have the
    // same ID. Each of these two groups therefore also counts the fan of the other group. If an association defines a
    // group of two fans, one of these fans is enough for redundancy, and the server needs one of them to run.
    EXPECT_THAT(readGroupNumbers(*fanAdapters.groups, &FanGroup::getFanRedundancyGroupId,
                                 &FanGroup::getFanMinRequiredForRedundancy, &FanGroup::getFanMaxSupportedForRedundancy,
                                 &FanGroup::getFanMinRequiredForRedundancyToRun),
                ElementsAre(GroupNumbers{0, 2, 2, 1}, GroupNumbers{0, 1, 2, 1}, GroupNumbers{1, 1, 2, 1}));
    auto const subsystem = readAllRecords(*fanAdapters.subsystem, logger).at(0);
    // Each of the three groups needs one fan to run, and the virtual fan without a group adds one:
    // 3 + 1 = 4. The maximum counts all five fans, including the virtual one.
    EXPECT_EQ(getValue(subsystem, &FanMRASubsystemDataObject::getFanMinRequiredToRun), 4);
    EXPECT_EQ(getValue(subsystem, &FanMRASubsystemDataObject::getFanMaxPossible), 5);
}

TEST(FanMRATest, DerivesStatusFromSensorStates)
{
    // The meaning of a bit depends on the reading type. With 0x0A, the worst state wins: 0x0109
    // has bit 8 and means not present, 0x0059 has bits 4 and 6 and means failed, and 0x0049 has
    // bit 6 without bit 4 and means degraded. With 0x05, it is the other way round: 0x0003 is ok
    // although bit 1, which alone means failed, is set.
    struct {
        int readingType;
        int states;
        std::optional<FanStatus> status;
        bool logsWarning;
    } const cases[] = {
        {0x05, 0x0003, FanStatus::ok, false},
        {0x05, 0x0002, FanStatus::failed, false},
        {0x05, 0x0004, noValue, true},
        {0x0A, 0x0109, FanStatus::notPresent, false},
        {0x0A, 0x0059, FanStatus::failed, false},
        {0x0A, 0x0049, FanStatus::degraded, false},
        {0x0A, 0x0008, FanStatus::ok, false},
        {0x0A, 0x0002, noValue, true},
        {0x01, 0x0000, FanStatus::ok, false},
        {0x01, 0x0008, FanStatus::failed, false},
        {0x01, 0x0040, FanStatus::degraded, false},
        {0x01, 0x0002, noValue, false},
        {0x07, 0x0001, noValue, true},
    };
    for (auto const& [readingType, states, status, logsWarning] : cases) {
        SCOPED_TRACE(testing::Message() << readingType << ' ' << states);
        startServer(R"({"bmc": {"sensors": {"Fan 1": {"kind": "fan"}}}})");
        setField("/bmc/sensors/Fan 1/readingType", readingType);
        setField("/bmc/sensors/Fan 1/states", states);
        FanAdapters const fanAdapters;
        // Capturing begins before the records are read, so a warning that the search for fans logs
        // would be counted too.
        WarningCapture warnings;
        EXPECT_EQ(getValue(readAllRecords(*fanAdapters.fans, logger).at(0), &Fan::getFanStatus), status);
        EXPECT_EQ(warnings.takeLines().size(), logsWarning ? 1 : 0);
    }
}

TEST(FanMRATest, ReadsSpeedInUnitOfSensor)
{
    // The speed is rounded, so 2399.5 becomes 2400, while the output power of a power supply is
    // cut off. A speed that is too large for an int becomes 0. The unit of the sensor decides
    // which getter has a value: revolutions for the speed, percent for the other.
    struct {
        char const* sensor;
        std::optional<int> speed;
        std::optional<float> percent;
    } const cases[] = {
        {R"({"kind": "fan speed", "value": 2399.5})", 2400, noValue},
        {R"({"kind": "fan speed", "value": 2399.4})", 2399, noValue},
        {R"({"kind": "fan speed", "value": 1e20})", 0, noValue},
        {R"({"kind": "fan", "value": 39.5})", noValue, 39.5F},
        {R"({"kind": "fan", "value": 39.5, "unit": "none"})", noValue, noValue},
    };
    for (auto const& [sensor, speed, percent] : cases) {
        SCOPED_TRACE(sensor);
        startServer(R"({"bmc": {"sensors": {}}})");
        setField("/bmc/sensors/Fan 1", Json::parse(sensor));
        FanAdapters const fanAdapters;
        auto const fan = readAllRecords(*fanAdapters.fans, logger).at(0);
        EXPECT_EQ(getValue(fan, &Fan::getFanSpeed), speed);
        EXPECT_EQ(getValue(fan, &Fan::getFanPercentSpeed), percent);
        setField("/failures/BMC_sensor_read", {{"*", 1}});
        WarningCapture warnings;
        EXPECT_EQ(getValue(fan, &Fan::getFanSpeed), speed) << "the last known speed is returned";
        EXPECT_EQ(getValue(fan, &Fan::getFanPercentSpeed), noValue);
        // The condition asks whether a value is expected, not whether it differs from 0. The case
        // with the speed 0 therefore also expects a warning.
        EXPECT_EQ(warnings.takeLines().size(), speed || percent ? 1 : 0)
            << "only one of the two getters reads the sensor, because the sensor has only one unit";
    }
}

// ---- Functions that the adapters for power supplies and fans share

TEST(RedundancyGroupTest, GetsItsStateFromSensor)
{
    constexpr int redundancySensor = 0x0B;
    constexpr int severitySensor = 0x07;
    // If several bits are set, the worse state counts: 0x0021 has bit 0 for full redundancy, but
    // bit 5 makes it insufficientResources. Bits with no known meaning, such as 0x0100 or 0x0080,
    // give no value and one warning.
    struct {
        int readingType;
        int states;
        std::optional<Redundancy> state;
    } const cases[] = {
        {redundancySensor, 0x0001, Redundancy::fullyRedundant},
        {redundancySensor, 0x0021, Redundancy::insufficientResources},
        {redundancySensor, 0x0008, Redundancy::nonRedundant},
        {redundancySensor, 0x0040, Redundancy::degraded},
        {redundancySensor, 0x0100, noValue},
        {severitySensor, 0x0001, Redundancy::fullyRedundant},
        {severitySensor, 0x0009, Redundancy::insufficientResources},
        {severitySensor, 0x0005, Redundancy::nonRedundant},
        {severitySensor, 0x0012, Redundancy::degraded},
        {severitySensor, 0x0080, noValue},
    };
    for (auto const& [readingType, states, state] : cases) {
        SCOPED_TRACE(testing::Message() << readingType << ' ' << states);
        // Both kinds of groups need an association with at least one device, since otherwise there
        // would be no group whose state could be read.
        startServer(R"({"bmc": {"sensors": {"PS 1": {"kind": "power supply"}, "Fan 1": {"kind": "fan"},
                                            "Cooling": {"kind": "cooling redundancy"},
                                            "Power": {"kind": "power redundancy"}},
                                "associations": [{"container": [30, 1], "contained": [[29, 1]]},
                                                 {"container": [19, 1], "contained": [[10, 1]]}]}})");
        setField("/bmc/sensors/Cooling/readingType", readingType);
        setField("/bmc/sensors/Cooling/states", states);
        setField("/bmc/sensors/Power/states", states);
        FanAdapters const fanAdapters;
        PowerSupplyAdapters const powerAdapters;
        auto const fanGroup = readAllRecords(*fanAdapters.groups, logger).at(0);
        auto const powerSupplyGroup = readAllRecords(*powerAdapters.groups, logger).at(0);
        WarningCapture warnings;
        EXPECT_EQ(getValue(fanGroup, &FanGroup::getFanRedundancyState), state);
        EXPECT_EQ(warnings.takeLines().size(), state ? 0 : 1);
        // The reading type is changed just for the sensor "Cooling". The sensor "Power" keeps its
        // own, so the states of a severity sensor have no comparable meaning for it.
        if (readingType == redundancySensor) {
            EXPECT_EQ(getValue(powerSupplyGroup, &SupplyGroup::getPowerSupplyRedundancyState), state);
        }
        // The state isn't remembered: both getters read their sensor again and have no value once
        // it can't be read.
        setField("/failures/BMC_sensor_read", {{"*", BMC_NOT_READABLE}});
        EXPECT_EQ(getValue(fanGroup, &FanGroup::getFanRedundancyState), noValue);
        EXPECT_EQ(getValue(powerSupplyGroup, &SupplyGroup::getPowerSupplyRedundancyState), noValue);
    }
}

TEST(SharedBmcHandleTest, StaysOpenFromFirstUseUntilLastAdapterIsDeleted)
{
    startServer(R"({"bmc": {"sensors": {"Fan 1": {"kind": "fan speed", "value": 900}, "Fan 2": {"kind": "fan"}}},
                    "failures": {"BMC_open": {"98": 1}}})");
    // Creating an adapter succeeds although the BMC can't be opened. The failure shows as an empty
    // list, and the adapter remains usable.
    std::unique_ptr<FanMRA> firstAdapter(fanMRAFactory(logger));
    std::unique_ptr<PowerSupplyMRA> const powerSupplyAdapter(powerSupplyMRAFactory(logger));
    EXPECT_THAT(readAllRecords(*firstAdapter, logger), IsEmpty());
    setField("/failures/BMC_open", nullptr);
    EXPECT_EQ(readAllRecords(*firstAdapter, logger).size(), 2) << "the next use opens the BMC";
    // This adapter reads nothing itself. It is deleted before the first one, to show that the BMC
    // stays open as long as another fan adapter needs it.
    std::unique_ptr<FanMRA> secondAdapter(fanMRAFactory(logger));

    setField("/bmc/sensors/Fan 3", {{"kind", "fan"}});
    auto const fans = readAllRecords(*std::unique_ptr<FanMRA>(fanMRAFactory(logger)), logger);
    ASSERT_EQ(fans.size(), 2) << "the BMC is still open, so the new fan is not found";
    secondAdapter.reset();
    // The adapter that filled these records is already deleted. The records reach their sensors
    // through the shared BMC, which the first adapter still keeps open.
    EXPECT_EQ(getValue(fans[0], &Fan::getFanSpeed), 900);
    firstAdapter.reset();
    EXPECT_EQ(getValue(fans[0], &Fan::getFanStatus), noValue);
    // Once the BMC is closed, even the speed 900 that was read before isn't returned. This differs
    // from a failed reading while the BMC is open, where the last known speed is kept. The adapter
    // for power supplies still exists, but it doesn't keep the records of the fans readable.
    EXPECT_EQ(getValue(fans[0], &Fan::getFanSpeed), noValue);

    setField("/bmc/sensors", {{"Fan 1", {{"kind", "fan"}}}});
    firstAdapter.reset(fanMRAFactory(logger));
    EXPECT_EQ(readAllRecords(*firstAdapter, logger).size(), 1) << "the BMC is opened again";
    // This old record belongs to "Fan 2". It must notice that its sensor is gone and must not read
    // another sensor from the new list.
    EXPECT_EQ(getValue(fans[1], &Fan::getFanStatus), noValue) << "the BMC no longer has the sensor of this fan";
    EXPECT_EQ(getValue(Fan(logger), &Fan::getFanStatus), noValue) << "no adapter has filled this record";
    EXPECT_EQ(getValue(Supply(), &Supply::getPowerSupplyStatus), noValue);
}

TEST(SharedBmcHandleTest, CanBeUsedByTwoThreads)
{
    startServer(R"({"bmc": {"device": 48, "sensors": {"PS 1": {"kind": "power supply"}, "Fan 1": {"kind": "fan"}}}})");
    // Each round creates all adapters and deletes them again, so two threads keep opening and
    // closing the shared BMC while the other one may be reading. The adapters belong to their
    // thread; what the threads share is the BMC behind them. The device 48 is the model 0x30, for
    // which the adapter also checks inventory records.
    auto const readDevices = [] {
        for (int i = 0; i < 50; ++i) {
            FanAdapters const fanAdapters;
            PowerSupplyAdapters const powerAdapters;
            EXPECT_EQ(getValue(readAllRecords(*fanAdapters.fans, logger).at(0), &Fan::getFanStatus), FanStatus::ok);
            EXPECT_EQ(getValue(readAllRecords(*powerAdapters.supplies, logger).at(0), &Supply::getPowerSupplyStatus),
                      SupplyStatus::ok);
        }
    };
    std::thread thread(readDevices);
    readDevices();
    // The thread must be joined before its object is destroyed, or the program would be
    // terminated.
    thread.join();
}

TEST(DeviceAdapterTest, StaysAtCurrentRecordIfCallerPassesNullPointer)
{
    startServer(R"({"bmc": {"sensors": {"Fan 1": {"kind": "fan"}, "Fan 2": {"kind": "fan"}}}})");
    std::unique_ptr<FanMRA> const fans(fanMRAFactory(logger));
    std::unique_ptr<FanSubsystemMRA> const subsystem(fanSubsystemMRAFactory(logger));
    Fan fan(logger);
    EXPECT_EQ(fans->getFirstData(false, &fan), 0);
    WarningCapture warnings;
    // A null pointer gives 3, the code for failure, and not the end code 2. A caller can thus tell
    // a wrong argument from the end of the list.
    EXPECT_EQ(fans->getNextData(false, nullptr), 3);
    EXPECT_EQ(fans->getFirstData(false, nullptr), 3);
    EXPECT_EQ(fans->commitSet(nullptr), 3);
    EXPECT_EQ(subsystem->getNextData(false, nullptr), 3);
    // There is one warning for each of the four calls with a null pointer.
    EXPECT_EQ(warnings.takeLines(), std::vector<std::string>(4, "Passed in object is not expected type"));
    EXPECT_EQ(fans->commitSet(&fan), 0);
    // This call must return the second fan. It would already report the end if the failed
    // getNextData had moved on.
    EXPECT_EQ(fans->getNextData(false, &fan), 0);
    EXPECT_EQ(fans->getNextData(false, &fan), 2);
    EXPECT_EQ(fans->getNextData(false, &fan), 2);
    // The calls after the last record leave the caller's object unchanged, so it still contains
    // the second fan. The index counts from 1.
    EXPECT_EQ(getValue(fan, &Fan::getFanName), "Fan 2");
    EXPECT_EQ(fan.index, 2);
}

// ---- Temperature sensors

std::string readName(SensorMRADataObject& sensor)
{
    // If the getter fails, the name stays empty, which no expected name in the tests matches.
    std::string name;
    sensor.getSensorName(name);
    return name;
}

TEST(SensorMRATest, ListsTemperatureSensorsWithThresholds)
{
    // The first three sensors must be listed. The others aren't temperature sensors with a
    // supported reading: one is discrete, one measures in kelvins, one measures a rate, and one
    // measures the speed of a fan. A record of type 2 is listed, but has no thresholds.
    startServer(R"({"bmc": {"sensors": {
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
    // Thresholds in Fahrenheit are converted: (122 - 32) * 5 / 9 = 50, and 212 becomes 100. The
    // thresholds nonCritical, critical and nonRecoverable are returned as those for boot failure,
    // caution and deadly. The last one is expected as 0 for both sensors, not as a converted -85
    // or 510. An empty list means that the getters must fail.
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
        EXPECT_EQ(readName(sensor), name);
        sensorTypeEnum type = {};
        std::string readPlace;
        EXPECT_EQ(sensor.getSensorType(type, readPlace), 0);
        EXPECT_EQ(readPlace, place);
        std::vector<float> values(3);
        // The getters return 0 on success. As && stops at the first failure, the values are
        // complete only if all three calls succeed, and they are compared only then.
        bool const hasThresholds = sensor.getSensorBootFailThreshold(values[0]) == 0 &&
                                   sensor.getSensorCautionThreshold(values[1]) == 0 &&
                                   sensor.getSensorDeadlyThreshold(values[2]) == 0;
        EXPECT_EQ(hasThresholds, !thresholds.empty());
        // thresholdsSupported follows the same convention as the getters: 0 means yes, and 1 means
        // no.
        EXPECT_EQ(sensor.thresholdsSupported(), hasThresholds ? 0 : 1);
        if (hasThresholds) {
            EXPECT_EQ(values, thresholds);
        }
    }
    // This adapter hands out a pointer to a record instead of filling an object of the caller. At
    // the end, it must return 2 and leave the pointer null.
    SensorMRADataObject* sensorAfterLast = nullptr;
    EXPECT_EQ(adapter->getNextData(&sensorAfterLast), 2);
    EXPECT_EQ(sensorAfterLast, nullptr);
}

TEST(SensorMRATest, ReadsCurrentStateAndTemperature)
{
    // The states are bits: 8 is bit 3 for a boot failure, 24 adds bit 4 for caution, and 40 adds
    // bit 5 for deadly, so the most severe bit decides. State and temperature are independent of
    // each other: with units1 192, the sensor has no numeric reading, but its state is still
    // known.
    struct {
        char const* sensor;
        int errorCode;
        std::optional<std::string> state;
        std::optional<float> temperature;
    } const cases[] = {
        {R"({"kind": "temperature", "value": 21.5})", 0, "OK", 21.5F},
        {R"({"kind": "temperature", "value": 122, "unit": "F", "states": 8})", 0, "Boot Fail", 50.0F},
        {R"({"kind": "temperature", "value": 300, "states": 24})", 0, "Caution", 300.0F},
        {R"({"kind": "temperature", "units1": 192, "states": 40})", 0, "Deadly", noValue},
        {R"({"kind": "temperature", "value": 21.5})", BMC_NOT_READABLE, noValue, noValue},
    };
    for (auto const& [sensor, errorCode, state, temperature] : cases) {
        SCOPED_TRACE(sensor);
        startServer(R"({"bmc": {"sensors": {}}})");
        setField("/bmc/sensors/Ambient", Json::parse(sensor));
        std::unique_ptr<SensorMRA> const adapter(SensorMRAFactory(logger));
        auto const sensors = readAllRecords(*adapter, logger);
        // The failure starts once the sensor has been listed. It therefore shows how the getters
        // behave, and not how the adapter searches for sensors.
        if (errorCode)
            setField("/failures/BMC_sensor_read", {{"Ambient", errorCode}});
        sensorStateEnum stateCode = {};
        std::string stateText;
        float value = 0;
        // The text is used only if the getter returned 0. Otherwise, the variable might hold an
        // old or empty text that would look like a result.
        EXPECT_EQ(sensors.at(0)->getSensorState(stateCode, stateText) == 0 ? std::optional(stateText) : noValue, state);
        EXPECT_EQ(sensors.at(0)->getSensorTemperature(value) == 0 ? std::optional(value) : noValue, temperature);
    }
}

TEST(SensorMRATest, ListsNoSensorsIfBmcCannotBeOpened)
{
    startServer(R"({"bmc": {"sensors": {"Ambient": {"kind": "temperature"}}}, "failures": {"BMC_open": {"98": -1}}})");
    // Capturing begins before the adapter is created, because the BMC might be opened there or
    // during the first reading. In both steps together, exactly one warning is expected.
    WarningCapture warnings;
    std::unique_ptr<SensorMRA> const adapter(SensorMRAFactory(logger));
    EXPECT_THAT(readAllRecords(*adapter, logger), IsEmpty());
    EXPECT_THAT(warnings.takeLines(), ElementsAre(std::string("BMC_open failed: ") + BMC_strerror(-1)));
}

} // namespace
