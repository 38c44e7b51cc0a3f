// Tests of the adapters for the properties of the server as a whole, and for its lights.
#include "ComputerSystemLedMRA.h"
#include "ComputerSystemMRA.h"
#include "LogCapture.h"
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

// Tests that capture log lines name "test:ComputerSystemMRAx86", which begins with the name given
// here, so the two must be changed together.
Logger const logger("test");

// Replaces the description of the simulated server. Tests with several cases call it once per
// case, so that each case starts from its own hardware and not from fields changed by the one
// before.
void startServer(std::string const& description)
{
    Machine::current().start(Json::parse(description));
}

// Reads through an adapter chosen by the caller, which matters wherever the adapter remembers
// something between two readings, such as the events it has already reported. A boot time of 0
// stands for an unknown one.
Data readSystem(ComputerSystemMRA& adapter, long bootTime)
{
    Data data(logger);
    // The boot time is an input of the reading and has to be in the data object before
    // getFirstData() runs, because the adapter selects the events since the boot by it.
    data.setLastBootUpTime(bootTime);
    EXPECT_EQ(adapter.getFirstData(true, data), 0);
    return data;
}

// Creates a new adapter for each call and destroys it afterwards. Whatever still has an effect on
// the next call is therefore kept outside the adapter, for example in the variables of the BMC.
Data readSystem(long bootTime = 0)
{
    return readSystem(*std::unique_ptr<ComputerSystemMRA>(computerSystemMRAFactory(logger)), bootTime);
}

} // namespace

TEST(ComputerSystemMRATest, ReadsPropertiesFromSmbiosHostAndBmc)
{
    startServer(R"({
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
    auto const data = readSystem();

    EXPECT_EQ(getValue(data, &Data::getBiosVersion), "K70");
    // The date is turned from month/day/year into year.month.day.
    EXPECT_EQ(getValue(data, &Data::getBiosReleaseDate), "2010.03.15");
    EXPECT_EQ(getValue(data, &Data::getManufacturer), "Maker");
    EXPECT_EQ(getValue(data, &Data::getSystemProductName), "Rack 1");
    EXPECT_EQ(getValue(data, &Data::getSystemHWVersion), "A");
    // The records "system" and "virtualId" differ in both serial number and UUID, so the values
    // swap places: VID1 is published as the serial number of the system, and SYS1, from the record
    // "system", as the virtual one. The UUIDs follow the same rule.
    EXPECT_EQ(getValue(data, &Data::getSystemSerialNumber), "VID1");
    EXPECT_EQ(getValue(data, &Data::getSystemUUID), "11111111-2222-3333-4444-555555555555");
    EXPECT_EQ(getValue(data, &Data::getSystemVirtualSerialNumber), "SYS1");
    EXPECT_EQ(getValue(data, &Data::getSystemVirtualUUID), "30373237-3132-4D32-3235-303330304D30");
    EXPECT_EQ(getValue(data, &Data::getSystemMACAddress), "02:00:00:00:00:0A");
    // The ID joins the UUID of the record "system", not the one published as the system UUID, and
    // the first MAC address with "::".
    EXPECT_EQ(getValue(data, &Data::getSystemCorrelatableId),
              "30373237-3132-4D32-3235-303330304D30::02:00:00:00:00:0A");
    // 151 is 0x97. Without the top bit, 0x17 remains, which is 23. The same getter has an overload
    // for text, so the type must be named in both calls.
    EXPECT_EQ(getValue<int>(data, &Data::getChassisType), 23);
    EXPECT_EQ(getValue<std::string>(data, &Data::getChassisType), "Rack Mount Chassis");
    // A control character is replaced by "\x" and its decimal code. The tab has code 9, and the B
    // behind it is the next letter of the tag, not a hexadecimal digit.
    EXPECT_EQ(getValue(data, &Data::getSystemAssetTag), "A\\x9B");
    // The text behind "Product ID: " in the OEM strings takes precedence over the SKU number,
    // which is SKU1 here.
    EXPECT_EQ(getValue(data, &Data::getSystemProductID), "654321-B21");
    EXPECT_EQ(getValue(data, &Data::getTPMStatus), TPMStatusEnum{4});
    EXPECT_EQ(getValue(data, &Data::getHostOSName), "VMkernel");
    EXPECT_EQ(getValue(data, &Data::getHostOSVersion), "5.1.0");
    EXPECT_EQ(getValue(data, &Data::getHostOSDescription), "#1 SMP");
    // The last three bytes of XRHRN11 are the parts of the version: 03 01 00 becomes v3.1.0.
    EXPECT_EQ(getValue(data, &Data::getSolutionName), "Tarvic Orbit v3.1.0");
    EXPECT_EQ(getValue(data, &Data::getIncludedInSolution), true);
    EXPECT_EQ(getValue(data, &Data::canSystemBeReset), true);
}

TEST(ComputerSystemMRATest, KeepsDefaultsOfMissingProperties)
{
    // Neither SMBIOS nor host is described and the BMC cannot be reached, so no source overwrites
    // the defaults. They are not uniform: some properties hold a placeholder text, the UUID is
    // empty, and a reset counts as possible.
    startServer(R"({"bmc": {"reachable": false}})");
    auto const data = readSystem(std::time(nullptr));

    EXPECT_EQ(getValue(data, &Data::getPrimaryOwnerName), "not set");
    EXPECT_EQ(getValue(data, &Data::getSystemAssetTag), "not set");
    EXPECT_EQ(getValue(data, &Data::getSystemCorrelatableId), "Correlatable ID Not Defined");
    EXPECT_EQ(getValue(data, &Data::getSystemUUID), "");
    EXPECT_EQ(getValue(data, &Data::getTPMStatus), TPMStatusEnum::unknown);
    EXPECT_EQ(getValue(data, &Data::getShutdownCause), shutdownCauseEnum::none);
    EXPECT_EQ(getValue(data, &Data::getIncludedInSolution), false);
    EXPECT_EQ(getValue(data, &Data::canSystemBeReset), true);
}

TEST(ComputerSystemMRATest, ReturnsIncompleteDataIfSourceCannotBeRead)
{
    // Each pair holds the JSON pointer of a field and the value that makes one source fail. Null
    // removes the SMBIOS; the others let a single call fail for the given argument, where "*"
    // matches whatever argument is used.
    std::pair<char const*, Json> const failures[] = {
        {"/smbios", nullptr},
        {"/failures", {{"uname", {{"*", 1}}}}},
        {"/failures", {{"interfaces", {{"*", 1}}}}},
        {"/failures", {{"BMC_open", {{"97", -1}}}}},
        {"/failures", {{"BMC_EV_get", {{"XRHRN11", -1}}}}},
        {"/failures", {{"BMC_EV_get", {{"XRHVM1", -1}}}}},
        {"/failures", {{"BMC_ZEL_get_entry", {{"*", -1}}}}},
    };
    for (auto const& [pointer, value] : failures) {
        // Starting again in each round removes the failure of the previous one, so that each
        // failure is tested alone.
        startServer(R"({"smbios": {}, "bmc": {}, "host": {"interfaces": [{"name": "lo", "loopback": true}]}})");
        EXPECT_TRUE(readSystem().isComplete()) << "data is complete even if the server has no such hardware";
        Machine::current().setField(pointer, value);
        // Two of the failures concern XRHVM1 and the event log, which serve to find events since
        // the boot. A boot time is passed here for that reason.
        EXPECT_FALSE(readSystem(std::time(nullptr)).isComplete()) << pointer << value;
    }
}

// Each reading uses a new adapter, so the fact that the failure has been logged must outlive the
// adapter.
TEST(ComputerSystemMRATest, LogsUnreadableSmbiosOnlyOnce)
{
    startServer("{}");
    WarningCapture warnings;
    readSystem();
    EXPECT_THAT(warnings.takeLines(),
                ElementsAre(StartsWith("scan(): "), "could not find SMBios, ensure root permission"));
    readSystem();
    EXPECT_THAT(warnings.takeLines(), IsEmpty());
    // An SMBIOS that can be read, even an empty one, ends the failure, so that the next one counts
    // as new.
    Machine::current().setField("/smbios", Json::object());
    readSystem();
    // The empty SMBIOS causes warnings of its own about missing structures. They are dropped here,
    // or they would be counted together with the two expected below.
    warnings.takeLines();
    Machine::current().setField("/smbios", nullptr);
    readSystem();
    EXPECT_EQ(warnings.takeLines().size(), 2U) << "the next failure is logged again";
}

// The order of the lines shows the order in which the adapter reads the structures. Without a MAC
// address in the SMBIOS it tries the network interfaces before it goes on to the chassis, hence
// the three lines in the middle. The texts are compared exactly, including the double spaces in
// some of them.
TEST(ComputerSystemMRATest, LogsMissingStructuresOfSmbios)
{
    startServer(R"({"smbios": {}})");
    WarningCapture warnings;
    readSystem();
    EXPECT_THAT(warnings.takeLines(),
                ElementsAre("could not find SMBios DmiBios Element", "could  not find SMBios DMISystem Element",
                            "ioctl failed with SIOCGIFCONF", "failed to read MAC address using socket ioctl",
                            "failed to read MAC address from hardware", "could  not find SMBios DmiChassis Element",
                            "could  not find SMBios dmiSystem / dmiOemStrings Element",
                            "could  not find SMBios TPMStatus Element"));
    // A new adapter finds the same gaps, but they have been logged already.
    readSystem();
    EXPECT_THAT(warnings.takeLines(), IsEmpty());
}

TEST(ComputerSystemMRATest, ReadsAllVariantsOfSmbiosStructures)
{
    struct {
        char const* smbios;
        // All getters in the table fill a string and thus share one signature, so a row can pair
        // any such property with the SMBIOS records it depends on.
        int (Data::*getter)(std::string&) const;
        // A year of two digits gets the prefix 19, so 05 becomes 1905. A date without slashes is
        // used whole for all three parts, and an empty date leaves just the two dots. An empty
        // asset tag counts as missing. The é consists of two bytes in UTF-8, 195 and 169, which
        // are escaped one by one. A MAC address without a UUID is not enough for a correlatable
        // ID.
        char const* expected;
    } const cases[] = {
        {R"("bios": {"releaseDate": "12/01/05"})", &Data::getBiosReleaseDate, "1905.12.01"},
        {R"("bios": {"releaseDate": "2010"})", &Data::getBiosReleaseDate, "2010.2010.2010"},
        {R"("bios": {"releaseDate": ""})", &Data::getBiosReleaseDate, ".."},
        {R"("system": {"serialNumber": "S1"})", &Data::getSystemSerialNumber, "S1"},
        {R"("system": {"serialNumber": "S1"}, "virtualId": {"serialNumber": "S2"})", &Data::getSystemSerialNumber,
         "S2"},
        // The server has a virtual serial number only if the SMBIOS records "system" and "virtualId" differ both in the
        // serial number and in the UUID.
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
        // The cases contain only the members of the SMBIOS object, so the braces around them are
        // added here.
        startServer(std::string("{\"smbios\": {") + smbios + "}}");
        EXPECT_EQ(getValue(readSystem(), getter), expected);
    }
}

TEST(ComputerSystemMRATest, ConvertsChassisTypeAndTpmStatus)
{
    // Type 2 and the value 30, just above the highest one accepted here, are published as 0. The
    // last pair has the top bit set, 0x80 | 23 = 151, and must give the same result as 23.
    int const chassisTypes[][2] = {{1, 1}, {2, 0}, {29, 29}, {30, 0}, {0x80 | 23, 23}};
    for (auto const& [smbiosValue, publishedValue] : chassisTypes) {
        startServer(R"({"smbios": {"chassis": {"chassisType": )" + std::to_string(smbiosValue) + "}}}");
        EXPECT_EQ(getValue<int>(readSystem(), &Data::getChassisType), publishedValue) << smbiosValue;
    }
    // Only the two lowest bits count: 0, 1 and 2 are published as 2, 3 and 4, and 3 as 1. In 0xFC
    // both of these bits are clear, so it is converted like 0.
    int const tpmStatuses[][2] = {{0, 2}, {1, 3}, {2, 4}, {3, 1}, {0xFC, 2}};
    for (auto const& [smbiosValue, publishedValue] : tpmStatuses) {
        startServer(R"({"smbios": {"tpmStatus": {"status": )" + std::to_string(smbiosValue) + "}}}");
        EXPECT_EQ(getValue(readSystem(), &Data::getTPMStatus), TPMStatusEnum{publishedValue}) << smbiosValue;
    }
}

TEST(ComputerSystemMRATest, ReadsMacAddressOfInterfaceIfSmbiosHasNone)
{
    // The first interface with an IPv4 address that isn't the loopback wins, so eno2 is preferred
    // to the later eth0. If no such interface exists, eth0 is used even without IPv4, although
    // eno1 is listed before it. If there is no eth0 either, the address stays empty.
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
        // The SMBIOS record exists but lists no address, which must lead to the interfaces just as
        // a missing record does.
        startServer(R"({"smbios": {"macInfo": {"macAddresses": []}}})");
        Machine::current().setField("/host", {{"interfaces", Json::parse(interfaces)}});
        EXPECT_EQ(getValue(readSystem(), &Data::getSystemMACAddress), address);
    }
}

TEST(ComputerSystemMRATest, CanUpdateSolutionSeparately)
{
    // The bytes are hexadecimal, so 0A appears as 10 in the version.
    startServer(R"({"bmc": {"variables": {"XRHRN11": "10 02 0A 01"}}})");
    std::unique_ptr<ComputerSystemMRA> const adapter(computerSystemMRAFactory(logger));
    Data data(logger);
    adapter->updateSolutionInfo(data);
    EXPECT_EQ(getValue(data, &Data::getSolutionName), "Tarvic Orbit v2.10.1");
    EXPECT_EQ(getValue(data, &Data::canSystemBeReset), false);

    // If the variable cannot be read, the data object keeps the values of the last successful
    // update instead of being cleared.
    Machine::current().setField("/failures/BMC_EV_get", {{"XRHRN11", -1}});
    adapter->updateSolutionInfo(data);
    EXPECT_EQ(getValue(data, &Data::getSolutionName), "Tarvic Orbit v2.10.1");

    // Null takes the failure away again, so that the next update reads the variable.
    Machine::current().setField("/failures/BMC_EV_get", nullptr);
    // Only the first byte changes, from 10 to 0F. That is enough for the server not to belong to a
    // solution, and the name is cleared although the version bytes are the same as before.
    Machine::current().setField("/bmc/variables/XRHRN11", "0F 02 0A 01");
    adapter->updateSolutionInfo(data);
    EXPECT_EQ(getValue(data, &Data::getSolutionName), "");
    EXPECT_EQ(getValue(data, &Data::getIncludedInSolution), false);

    // There is only one record for the system, so asking for a next one gives 2, the result for
    // the end of the list.
    EXPECT_EQ(adapter->getNextData(true, data), 2);
    EXPECT_EQ(adapter->commitSet(data), 0);
}

TEST(ComputerSystemMRATest, LogsOnceWhySolutionCannotBeRead)
{
    std::pair<char const*, Json> const cases[] = {
        {"Couldn't open BMC for Orbit info, using 0\n", {{"BMC_open", {{"97", -1}}}}},
        {"Couldn't get EV for Orbit info, using 0\n", {{"BMC_EV_get", {{"XRHRN11", -1}}}}},
    };
    // Both cases share this adapter, so the second one also shows that a new failure is logged
    // after an earlier one.
    std::unique_ptr<ComputerSystemMRA> const adapter(computerSystemMRAFactory(logger));
    Data data(logger);
    for (auto const& [message, failures] : cases) {
        startServer(R"({"bmc": {}})");
        // This update runs before the failure is set and before the capture starts. It gives the
        // adapter a reading without a failure between the two cases, and nothing it may log gets
        // into the comparison.
        adapter->updateSolutionInfo(data);
        Machine::current().setField("/failures", failures);
        LogCapture log("test:ComputerSystemMRAx86");
        // Three failing updates in a row must leave a single line.
        for (int i = 0; i < 3; ++i)
            adapter->updateSolutionInfo(data);
        EXPECT_EQ(log.takeLines(), std::string(" ") + message);
    }
}

namespace {

// Tests of the events that a server has logged since it was started. The server was started an hour ago. Each entry of
// its event log was updated half an hour ago, unless the field "updated" of the entry contains a different time.
class BootEventTest : public testing::Test {
protected:
    // The log is a JSON object with the numbers of the entries as keys. The variables are empty,
    // so there is no time of a last check unless a test sets XRHVM1 itself.
    static void startServerWithLog(std::string log)
    {
        auto description = Json::parse(R"({"bmc": {"variables": {}, "log": )" + log + "}}");
        // emplace() leaves an existing key alone, which is how an entry keeps its own "updated".
        // The entry refers into the description, so the change reaches the server started below.
        for (auto& [number, entry] : description["bmc"]["log"].items())
            entry.emplace("updated", getBootTime() + 1800);
        Machine::current().start(description);
    }
    // The time is computed anew in each call and can move on by a second or so during a test. The
    // half hour between the boot and the entries is wide enough for that.
    static long getBootTime() { return std::time(nullptr) - 3600; }
};

} // namespace

TEST_F(BootEventTest, ReportsLastCauseOfShutdown)
{
    // Only entries with class 14 and code 2 count, and their data byte selects the cause. In the
    // row with three entries, 04 has no cause of its own and doesn't hide the one of entry 9,
    // which in turn replaces the fan failure of entry 3.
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
        // The entry was updated in the year 2065.
        {R"({"3": {"class": 14, "code": 2, "data": "02", "updated": 3000000000}})", shutdownCauseEnum::thermal},
    };
    for (auto const& [log, cause] : cases) {
        SCOPED_TRACE(log);
        startServerWithLog(log);
        EXPECT_EQ(getValue(readSystem(getBootTime()), &Data::getShutdownCause), cause);
    }
}

TEST_F(BootEventTest, ReportsSelfTestErrorsOnlyOnceAfterBoot)
{
    // The data of a self test entry holds the error code and the message. Entry 8 belongs to the
    // shutdown cause and must not appear among the errors.
    startServerWithLog(R"({
        "0": {"class": 10, "code": 1, "data": [17, "Old"], "updated": 1000},
        "1": {"class": 10, "code": 1, "data": [5, "No memory"]},
        "7": {"class": 10, "code": 1, "data": [9, "Fan"]},
        "8": {"class": 14, "code": 2, "data": "02"}
    })");
    // The time is stored with the lowest byte first: E8 03 00 00 is 0x3E8, or 1000 seconds. Entry
    // 0 was updated at exactly this time, so it isn't newer than the last check and is left out.
    Machine::current().setField("/bmc/variables/XRHVM1", "E8 03 00 00");
    EXPECT_EQ(getValue(readSystem(), &Data::getPostErrOccurred), false)
        << "errors are only reported if the boot time is known";

    std::unique_ptr<ComputerSystemMRA> const adapter(computerSystemMRAFactory(logger));
    auto const firstData = readSystem(*adapter, getBootTime());
    EXPECT_EQ(getValue(firstData, &Data::getPostErrOccurred), true);
    EXPECT_THAT(getValue(firstData, &Data::getPostErrorCodes).value(), ElementsAre(5, 9));
    EXPECT_THAT(getValue(firstData, &Data::getPostErrorMessages).value(), ElementsAre("No memory", "Fan"));
    // Only this call makes the report final for others. The next reading uses a new adapter, which
    // can learn of it only from what was stored in the server.
    adapter->markBootEventsAsReported();

    auto const secondData = readSystem(getBootTime());
    EXPECT_EQ(getValue(secondData, &Data::getPostErrOccurred), false);
    EXPECT_THAT(getValue(secondData, &Data::getPostErrorCodes).value(), IsEmpty());
    EXPECT_EQ(getValue(secondData, &Data::getShutdownCause), shutdownCauseEnum::none);
}

// If the clock is wrong by years, the time of the last check can be in the future. Either the clock was wrong during
// the last check, or it is wrong now. In the second case, old events seem to be in the future, too.
TEST_F(BootEventTest, ReportsOnlyRecentEventsIfLastCheckIsInFuture)
{
    // Entry 0 lies decades in the future and entry 1 decades before the boot. Only entry 2,
    // updated half an hour ago, lies between the boot and now.
    startServerWithLog(R"({"0": {"class": 10, "code": 1, "data": [5, "Old"], "updated": 4000000000},
                           "1": {"class": 10, "code": 1, "data": [6, "Older"], "updated": 1000},
                           "2": {"class": 10, "code": 1, "data": [7, "New"]}})");
    auto& machine = Machine::current();
    // This is the highest time that four bytes can hold, 4294967295, so it is later than all
    // entries, even entry 0. Compared with it alone, nothing would be reported.
    machine.setField("/bmc/variables/XRHVM1", "FF FF FF FF");
    std::unique_ptr<ComputerSystemMRA> const adapter(computerSystemMRAFactory(logger));
    EXPECT_THAT(getValue(readSystem(*adapter, getBootTime()), &Data::getPostErrorCodes).value(), ElementsAre(7));
    adapter->markBootEventsAsReported();
    EXPECT_EQ(machine.getField("/bmc/variables/XRHVM1"), "FF FF FF FF") << "the time must not be set back";
}

TEST_F(BootEventTest, IgnoresOldEventsThatHaveOnlyBeenRepairedSince)
{
    // All three entries were created at 900, before the last check at 1000, but updated after the
    // boot. With severity 6 the update doesn't count as a new event, so entries 0 and 1 are
    // skipped; entry 2 has severity 9 and is reported again.
    startServerWithLog(R"({
        "0": {"class": 14, "code": 2, "data": "02", "severity": 6, "created": 900},
        "1": {"class": 10, "code": 1, "data": [5, "Old"], "severity": 6, "created": 900},
        "2": {"class": 10, "code": 1, "data": [7, "Again"], "severity": 9, "created": 900}
    })");
    Machine::current().setField("/bmc/variables/XRHVM1", "E8 03 00 00");
    auto const data = readSystem(getBootTime());
    EXPECT_EQ(getValue(data, &Data::getShutdownCause), shutdownCauseEnum::none);
    EXPECT_THAT(getValue(data, &Data::getPostErrorCodes).value(), ElementsAre(7));
}

TEST_F(BootEventTest, ReadsMessageThatFillsCompleteEntry)
{
    // The raw strings end and begin with a quotation mark, so the 319 letters become one JSON
    // string. The message must come back whole, up to its last letter.
    startServerWithLog(R"({"0": {"class": 10, "code": 1, "data": [1, ")" + std::string(319, 'x') + R"("]}})");
    EXPECT_THAT(getValue(readSystem(getBootTime()), &Data::getPostErrorMessages).value(),
                ElementsAre(std::string(319, 'x')));
}

TEST_F(BootEventTest, ReportsNothingUntilTimeOfLastCheckIsRead)
{
    startServerWithLog(R"({"0": {"class": 10, "code": 1, "data": [5, "Old"], "updated": 1000},
                           "1": {"class": 14, "code": 2, "data": "02"}})");
    auto& machine = Machine::current();
    machine.setField("/bmc/variables/XRHVM1", "E8 03 00 00");
    // The time can be missing because the variable or the BMC itself cannot be read. Each reading
    // uses a new adapter, so it is always the first attempt of that adapter, which holds the
    // events back.
    for (auto const& failure : {Json{{"BMC_EV_get", {{"XRHVM1", -1}}}}, Json{{"BMC_open", {{"97", -1}}}}}) {
        machine.setField("/failures", failure);
        auto const data = readSystem(getBootTime());
        EXPECT_EQ(getValue(data, &Data::getPostErrOccurred), false) << failure;
        EXPECT_EQ(getValue(data, &Data::getShutdownCause), shutdownCauseEnum::none) << failure;
    }
    // With the time known to be 1000, the held back events can be sorted: entry 0 is not newer and
    // stays hidden, entry 1 is reported now.
    machine.setField("/failures", Json::object());
    auto const data = readSystem(getBootTime());
    EXPECT_EQ(getValue(data, &Data::getPostErrOccurred), false) << "the error has been reported after an earlier boot";
    EXPECT_EQ(getValue(data, &Data::getShutdownCause), shutdownCauseEnum::thermal);
}

TEST_F(BootEventTest, ReportsRecentEventsIfTimeOfLastCheckStaysUnknown)
{
    startServerWithLog(R"({"0": {"class": 10, "code": 1, "data": [5, "Old"], "updated": 1000},
                           "1": {"class": 10, "code": 1, "data": [7, "New"]}})");
    Machine::current().setField("/failures/BMC_EV_get", {{"XRHVM1", -1}});
    std::unique_ptr<ComputerSystemMRA> const adapter(computerSystemMRAFactory(logger));
    // Uses the same adapter each time, because the result depends on how many attempts it has
    // made.
    auto const readErrorCodes = [&] {
        return getValue(readSystem(*adapter, getBootTime()), &Data::getPostErrorCodes).value();
    };
    EXPECT_THAT(readErrorCodes(), IsEmpty()) << "the next attempt may read the time of the last check";
    // After the second failed attempt the adapter stops waiting and falls back on the boot time,
    // which excludes the error 5 from long before the boot. From then on error 7 counts as
    // reported, even once the variable can be read again.
    EXPECT_THAT(readErrorCodes(), ElementsAre(7));
    EXPECT_THAT(readErrorCodes(), IsEmpty());
    Machine::current().setField("/failures", Json::object());
    EXPECT_THAT(readErrorCodes(), IsEmpty());
}

TEST_F(BootEventTest, ReportsNothingIfTimeOfLastCheckStaysUnknownAndBootWasADayAgo)
{
    startServerWithLog(R"({"0": {"class": 10, "code": 1, "data": [7, "New"]}})");
    Machine::current().setField("/failures/BMC_EV_get", {{"XRHVM1", -1}});
    std::unique_ptr<ComputerSystemMRA> const adapter(computerSystemMRAFactory(logger));
    // The boot time passed here is 25 hours ago. Three attempts are one more than the previous
    // test needed to get its report, so the fallback would have shown by then.
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(getValue(readSystem(*adapter, getBootTime() - 24 * 3600), &Data::getPostErrOccurred), false) << i;
}

TEST_F(BootEventTest, ReportsEachEventAsSoonAsItCanBeRead)
{
    startServerWithLog(R"({
        "0": {"class": 14, "code": 2, "data": "02"}, "1": {"class": 14, "code": 2, "data": "01"},
        "2": {"class": 10, "code": 1, "data": [5, "No memory"]}, "3": {"class": 10, "code": 1, "data": [7, "No time"]}
    })");
    // A single adapter has to make all readings, since it remembers which entries it has already
    // reported.
    std::unique_ptr<ComputerSystemMRA> const adapter(computerSystemMRAFactory(logger));
    struct {
        char const* unreadableEntries;
        shutdownCauseEnum cause;
        std::vector<unsigned char> errorCodes;
    } const readings[] = {
        {R"({"*": -1})", shutdownCauseEnum::none, {}},
        {R"({"0": -1, "2": -1})", shutdownCauseEnum::fanFailure, {7}},
        // Entry 0 can be read now, but isn't reported, because the later entry 1 has already been reported as the
        // cause.
        {R"({"2": -1})", shutdownCauseEnum::none, {}},
        {"{}", shutdownCauseEnum::none, {5}},
        {"{}", shutdownCauseEnum::none, {}},
    };
    for (auto const& [unreadableEntries, cause, errorCodes] : readings) {
        SCOPED_TRACE(unreadableEntries);
        // Replaces the whole set of unreadable entries, so those missing from the new set can be
        // read from now on.
        Machine::current().setField("/failures/BMC_ZEL_get_entry", Json::parse(unreadableEntries));
        auto const data = readSystem(*adapter, getBootTime());
        EXPECT_EQ(getValue(data, &Data::getShutdownCause), cause);
        EXPECT_EQ(getValue(data, &Data::getPostErrorCodes), errorCodes);
    }
    adapter->markBootEventsAsReported();
    EXPECT_THAT(getValue(readSystem(getBootTime()), &Data::getPostErrorCodes).value(), IsEmpty())
        << "another adapter must not report the events again";
}

namespace {

using Led = ComputerSystemMRALedDataObject;
using LedType = computerSystemLedTypeEnum;
using LedState = computerSystemLedStateEnum;

// One LED record in a form that ElementsAre can compare and that a test can write in one line. The
// result is the return value of the state getter, kept to show that the state was really read.
struct LedValues {
    int position;
    LedType type;
    LedState state;
    int result;
    friend bool operator==(LedValues const&, LedValues const&) = default;
};

std::vector<LedValues> readLeds()
{
    std::unique_ptr<ComputerSystemLedMRA> const adapter(computerSystemLedMRAFactory(logger));
    std::vector<LedValues> leds;
    for (auto const& led : readAllRecords(*adapter, logger)) {
        LedValues values = {led.getPosition(), getValue(led, &Led::getComputerSystemLedType).value(), {}, 0};
        // The getter is called directly because the test needs its return value as well as the
        // state.
        values.result = led.getComputerSystemLedState(values.state);
        leds.push_back(values);
    }
    Led led(logger);
    // Asking again after the last record must still give the end of the list, also if there were
    // no records at all.
    EXPECT_EQ(adapter->getNextData(false, led), 2);
    return leds;
}

} // namespace

// LED 3 and the sensors that are no identification light or have entity 7 are left out. Positions
// are counted across both sources, so the first sensor takes position 3 after the two LEDs. The
// states 3 of a sensor mean off, 2 mean on.
TEST(ComputerSystemLedMRATest, ListsReadableLedsAndIdentificationSensors)
{
    startServer(R"({"bmc": {
        "leds": {"1": 3, "2": "02 01 00", "3": 1},
        "sensors": {"Fan 1": {"kind": "fan"},
                    "UID 1": {"kind": "identification light", "states": 3},
                    "Other": {"kind": "identification light", "entity": 7},
                    "UID 2": {"kind": "identification light", "states": 2}}
    }})");
    EXPECT_THAT(readLeds(), ElementsAre(LedValues{1, LedType::led1, LedState::blinking, 0},
                                        LedValues{2, LedType::led3, LedState::signal1, 0},
                                        LedValues{3, LedType::chassisIdentification, LedState::off, 0},
                                        LedValues{4, LedType::chassisIdentification, LedState::on, 0}));

    // If the BMC cannot be opened, the list is empty rather than an error.
    Machine::current().setField("/failures/BMC_open", {{"98", -1}});
    EXPECT_THAT(readLeds(), IsEmpty());
}

TEST(ComputerSystemLedMRATest, ReadsCurrentStateInEachCall)
{
    startServer(R"({"bmc": {"leds": {"1": 0, "2": 0}, "sensors": {"UID": {"kind": "identification light"}}}})");
    std::unique_ptr<ComputerSystemLedMRA> const adapter(computerSystemLedMRAFactory(logger));
    Led led(logger);
    // An unknown state is reported in two ways that must agree: the getter returns 1 and still
    // sets the state to unknown.
    auto const expectState = [&](LedState expected) {
        LedState state = {};
        EXPECT_EQ(led.getComputerSystemLedState(state), expected == LedState::unknown ? 1 : 0);
        EXPECT_EQ(state, expected);
    };
    // Writes 0, 1, 2 and so on to the LED and expects the state at the same index. It works only
    // for the first two records, whose positions equal the numbers of their LEDs.
    auto const setAndExpectEachState = [&](std::vector<LedState> const& states) {
        for (size_t i = 0; i < states.size(); ++i) {
            Machine::current().setField("/bmc/leds/" + std::to_string(led.getPosition()), i);
            expectState(states[i]);
        }
    };
    // No record has been read into the object yet.
    expectState(LedState::unknown);

    ASSERT_EQ(adapter->getFirstData(false, led), 0);
    // The record isn't read again in between, so each new state must come from the getter asking
    // the BMC itself. Both 2 and 3 mean blinking, and 4 is the first value without a meaning.
    setAndExpectEachState({LedState::off, LedState::on, LedState::blinking, LedState::blinking, LedState::unknown});
    Machine::current().setField("/bmc/leds/1", "02 00 01");
    expectState(LedState::unknown);

    ASSERT_EQ(adapter->getNextData(false, led), 0);
    // The second LED gives the same numbers a different meaning: 0 to 2 are signals, not off, on
    // and blinking.
    setAndExpectEachState({LedState::signal0, LedState::signal1, LedState::signal2, LedState::unknown});

    ASSERT_EQ(adapter->getNextData(false, led), 0);
    expectState(LedState::off);
    Machine::current().setField("/bmc/sensors/UID/states", 4);
    expectState(LedState::unknown);
    Machine::current().setField("/failures/BMC_sensor_read", {{"UID", -11}});
    expectState(LedState::unknown);
}
