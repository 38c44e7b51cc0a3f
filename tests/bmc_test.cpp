// Tests of the simulated libraries for the BMC, the management processor, the firmware images and the blade enclosure.
#include <BladeMRA.h>
#include <Logger.h>
#include <Machine.h>
#include <SFWMRA.h>
#include <SMIFMRI.h>
#include <ZELtext.h>
#include <ZMVSettings.h>

#include <gmock/gmock.h>

#include <array>
#include <cstring>
#include <thread>

using machine::Json;
using machine::Machine;
using testing::ElementsAre;

namespace {

// Machine::current() is shared by all tests, so each test has to start it with its own description
// before it uses a library. The returned reference lets a test change the description while the
// libraries are in use.
Machine& startServer(char const* description)
{
    Machine::current().start(Json::parse(description));
    return Machine::current();
}

// The flags also serve as the key for simulated failures and appear in error messages, as in
// "BMC_open 98". Tests of variables and of the log pass 97 instead. If opening fails, the test is
// marked as failed but goes on, because EXPECT_EQ doesn't return.
BMC_t openBmc(int flags = 98)
{
    BMC_t bmc;
    EXPECT_EQ(BMC_open(&bmc, 0, flags), 0);
    return bmc;
}

// Reading succeeds even if there is no entry with this number. The result is then the next higher
// entry or, after the last one, an entry with the number -1. Callers therefore have to look at the
// number of the returned entry.
ZEL_entry_t readLogEntry(BMC_t& bmc, int number)
{
    ZEL_entry_t entry = {};
    entry.number = number;
    EXPECT_EQ(BMC_ZEL_get_entry(&bmc, &entry, 0), 0);
    return entry;
}

TEST(SimulatedSensorTest, HasRecordMadeFromDescription)
{
    // The last number shows how the redundancy word is packed. The group starts at bit 6 and the
    // minimum to run at bit 11. For group 10 and a minimum of 3 this gives 10 << 6 = 0x280 and 3
    // << 11 = 0x1800, and with the low bits 3 the sum is 0x1A83. For group 1 and a minimum of 1 it
    // is 0x40 + 0x800 + 3 = 0x0843.
    struct Case {
        char const* sensor;
        // Contains these fields of the sensor record: the record type, the entity ID, the instance, the sensor type,
        // the reading type, the units and the base unit. The last number is a 16-bit value from the OEM data, which
        // describes the redundancy group, or -1 if the sensor has no OEM data.
        std::array<int, 8> expectedValues;
    } const cases[] = {
        {R"({"kind": "power supply", "instance": 2, "oem": {"group": 1}})", {1, 10, 2, 8, 0x6F, 0, 6, 0x0041}},
        {R"({"kind": "power redundancy", "oem": {"group": 1, "minimumForRedundancy": 1, "minimumToRun": 1}})",
         {2, 19, 1, 9, 0x0B, 0xC0, 0, 0x0843}},
        {R"({"kind": "power redundancy", "oem": {"group": 10, "minimumForRedundancy": 1, "minimumToRun": 3}})",
         {2, 19, 1, 9, 0x0B, 0xC0, 0, 0x1A83}},
        {R"({"kind": "fan"})", {1, 29, 1, 4, 0x0A, 1, 0, -1}},
        {R"({"kind": "fan speed", "readingType": "0x05"})", {1, 29, 1, 4, 5, 0, 18, -1}},
        {R"({"kind": "temperature", "entity": 3, "unit": "F", "recordType": 2})", {2, 3, 1, 1, 1, 0, 2, -1}},
        {R"({"kind": "identification light"})", {2, 23, 1, 0x18, 3, 0xC0, 0, -1}},
        {R"({"kind": "memory", "oem": {}})", {1, 8, 1, 12, 0x6F, 0xC0, 0, 0}},
    };
    for (auto const& [sensor, expectedValues] : cases) {
        SCOPED_TRACE(sensor);
        // The sensor has to be added before the BMC is opened, because the sensor records are made
        // when it is opened.
        startServer(R"({"bmc": {"sensors": {}}})").setField("/bmc/sensors/S", Json::parse(sensor));
        auto const bmc = openBmc();
        // Stops the test here if the list is empty, since the next line would access a missing
        // element.
        ASSERT_EQ(bmc.sensors.size(), 1U);
        auto const& record = bmc.sensors[0];
        // The low byte comes first. An empty "oem" object still yields a record with the word 0,
        // whereas a sensor without "oem" yields -1; the cases for the memory and the fan show the
        // difference.
        auto const redundancyWord = record.oem ? record.oem->bytes[0x18] | record.oem->bytes[0x19] << 8 : -1;
        EXPECT_THAT((std::array<int, 8>{record.recordType, record.entityId, record.entityInstance, record.sensorType,
                                        record.eventReadingType, record.units1, record.baseUnit, redundancyWord}),
                    expectedValues);
        EXPECT_EQ(record.name, "S");
        EXPECT_EQ(record.location, BMC_physloc_NULL);
    }
}

TEST(SimulatedSensorTest, HasOemData)
{
    // The location is given with three bytes only. The remaining five are filled with 0xFF, as the
    // last expectation shows.
    startServer(R"({"bmc": {"sensors": {"PS": {"kind": "power supply", "location": "40-FF-01", "oem": {
        "deviceNumber": 5, "hotPluggable": true, "bus": 2, "address": "0xB0",
        "extendedStatus": true, "statusRegister1": "0x79", "statusRegister2": "0x7A"}}}}})");
    auto const bmc = openBmc();
    auto const& bytes = bmc.sensors.at(0).oem->bytes;
    // The bus takes the two highest bits of its byte, so the other six have to be shifted out.
    EXPECT_EQ(bytes[0x0F] >> 6, 2);
    EXPECT_EQ(bytes[0x10], 0xB0);
    EXPECT_EQ(bytes[0x2A] & 3, 3);
    EXPECT_EQ(bytes[0x2B], 0x79);
    EXPECT_EQ(bytes[0x2C], 0x7A);
    EXPECT_NE(bytes[0x2D] & 0x1F, 0);
    // The device number lies above the two lowest bits: 5 is stored as 5 << 2 = 20 plus whatever
    // these bits contain.
    EXPECT_EQ(bytes[0x2F] >> 2, 5);
    EXPECT_EQ(bmc.sensors[0].location, (physloc_t{{0x40, 0xFF, 1, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF}}));
}

TEST(SimulatedSensorTest, ReturnsCurrentStates)
{
    auto& machine = startServer(R"({"bmc": {"sensors": {"Fan 1/A": {"kind": "fan", "value": 37.5}}}, "failures": {}})");
    auto bmc = openBmc();
    BMC_reading_t reading;
    // Uses the record made when the BMC was opened, while the reading comes from the description
    // at the time of the call. That is why the changes below take effect without opening the BMC
    // again.
    auto const readSensor = [&] { return BMC_sensor_read(&bmc, &bmc.sensors.at(0), &reading); };

    EXPECT_EQ(readSensor(), 0);
    // The description has no states, and the reading then reports state 1. The value 37.5 can be
    // represented exactly as a float, so comparing for equality is fine.
    EXPECT_EQ(reading.maskedStates, 1);
    EXPECT_EQ(reading.value, 37.5F);

    // The path is a JSON pointer, in which a slash within a name is written as ~1. The key of the
    // failure below is a plain name and keeps its slash.
    machine.setField("/bmc/sensors/Fan 1~1A/states", "0x0100");
    EXPECT_EQ(readSensor(), 0);
    EXPECT_EQ(reading.maskedStates, 0x100);

    // The failure applies to the sensor with this name, and its number is returned unchanged as
    // the result of the call.
    machine.setField("/failures/BMC_sensor_read", {{"Fan 1/A", 0x17}});
    EXPECT_EQ(readSensor(), 0x17);
    machine.setField("/failures/BMC_sensor_read", nullptr);

    machine.setField("/bmc/reachable", false);
    EXPECT_EQ(readSensor(), BMC_ERROR);
    // The BMC has to be reachable again, otherwise the next call would return BMC_ERROR instead of
    // the result for the missing sensor.
    machine.setField("/bmc/reachable", true);

    // The handle still has a record of the sensor after it has gone from the description. Reading
    // it gives BMC_NOT_READABLE, which callers can tell from an unreachable BMC.
    machine.setField("/bmc/sensors/Fan 1~1A", nullptr);
    EXPECT_EQ(readSensor(), BMC_NOT_READABLE);
}

TEST(SimulatedSensorTest, ReturnsThresholdsAsRawValues)
{
    // A threshold is stored as a raw number x with value = 2 * x - 100. The raw numbers are (-84 +
    // 100) / 2 = 8, (42 + 100) / 2 = 71 and (260 + 100) / 2 = 180. The values are chosen so that
    // they divide evenly, and the last one shows that raw numbers above 127 aren't taken as
    // negative.
    startServer(R"({"bmc": {"sensors": {"T": {"kind": "temperature", "factorM": 2, "factorB": -100,
        "thresholds": {"nonCritical": -84, "critical": 42, "nonRecoverable": 260}}}}})");
    // Copies the record, because the handle returned by openBmc is gone at the end of this
    // statement.
    auto const sensor = openBmc().sensors.at(0);
    EXPECT_EQ(BMC_sensor_convert_analog(sensor.upperNonCritical, &sensor), -84);
    EXPECT_EQ(BMC_sensor_convert_analog(sensor.upperCritical, &sensor), 42);
    EXPECT_EQ(BMC_sensor_convert_analog(sensor.upperNonRecoverable, &sensor), 260);
}

TEST(SimulatedBmcTest, CannotBeOpenedIfMissingOrInvalid)
{
    // An empty error means that opening fails without a message, because the description is valid
    // and just describes a BMC that is missing, unreachable or failing. The other cases are
    // mistakes in the description and have to be reported. A group has five bits, so 31 is the
    // highest number and 32 is rejected.
    struct {
        char const* description;
        char const* error;
    } const cases[] = {
        {R"({})", ""},
        {R"({"bmc": {"reachable": false}})", ""},
        {R"({"bmc": {}, "failures": {"BMC_open": {"98": -1}}})", ""},
        {R"({"bmc": {"sensors": {"S": {}}}})", "key 'kind' not found"},
        {R"({"bmc": {"sensors": {"S": {"kind": "nose"}}}})", "\"nose\" is unknown"},
        {R"({"bmc": {"sensors": {"S": {"kind": "fan", "state": 2}}}})", "\"state\" is unknown"},
        {R"({"bmc": {"sensors": {"S": {"kind": "fan", "oem": {"grp": 3}}}}})", "\"grp\" is unknown"},
        {R"({"bmc": {"sensors": {"S": {"kind": "fan", "oem": {"group": 32}}}}})", "group is too big"},
    };
    for (auto const& [description, error] : cases) {
        auto& machine = startServer(description);
        BMC_t bmc;
        EXPECT_EQ(BMC_open(&bmc, 0, 98), BMC_ERROR) << description;
        // The message contains the flags and the path of the sensor, so the sensors in the cases
        // above all have to be called S.
        EXPECT_EQ(machine.takeErrors(),
                  *error ? std::set{std::string("BMC_open 98: /bmc/sensors/S: ") + error} : std::set<std::string>());
    }
}

TEST(SimulatedBmcTest, ReturnsIdentityListsAndInventory)
{
    // Entities are given as pairs of entity ID and instance: the container 19, 1 holds the
    // instances 1 and 2 of entity 10.
    auto& machine = startServer(R"({"bmc": {
        "product": "0x8202", "device": "0x11",
        "associations": [{"container": [19, 1], "contained": [[10, 1], [10, 2]]}],
        "frus": {"Supply": {"entity": 10, "instance": 2, "serial": "SN2", "part": "PN2"}},
        "nics": [{"address": "192.0.2.10", "mac": "02:00:00:00:00:0A"}],
        "firmware": [{"name": "Mirel", "version": "1.20"}]}})");
    auto bmc = openBmc();
    EXPECT_EQ(bmc.manufacturerId, ZMV::settings::ipmiManufacturer);
    EXPECT_EQ(bmc.productId, 0x8202);
    // The record has four places for contained entities, and the unused ones are 0.
    EXPECT_THAT(bmc.others.at(0).containedInstance, ElementsAre(1, 2, 0, 0));
    EXPECT_THAT(bmc.nics.at(0).ipAddress, ElementsAre(192, 0, 2, 10));
    EXPECT_EQ(bmc.firmware.at(0).version, "1.20");

    FRU_t fru = {};
    // Finds the inventory by entity 10 and instance 2, the same pair that the description gives
    // for "Supply".
    auto const id = BMC_FRU_match(&bmc, 10, 2, 16, 0);
    EXPECT_EQ(BMC_FRU_read(&bmc, id, 255, &fru), 0);
    // The lower six bits of typeLength are the length of the text. The string is built from it
    // rather than from a terminator.
    EXPECT_EQ(std::string(fru.serialNumber.text, fru.serialNumber.typeLength & 0x3F), "SN2");
    // There is no inventory for instance 3. The result of the search is passed on unchecked, so it
    // is the reading that has to fail.
    EXPECT_NE(BMC_FRU_read(&bmc, BMC_FRU_match(&bmc, 10, 3, 16, 0), 255, &fru), 0);
    machine.setField("/bmc/frus/Supply", nullptr);
    // An ID found earlier becomes invalid when its inventory disappears; reading must not return
    // old data.
    EXPECT_NE(BMC_FRU_read(&bmc, id, 255, &fru), 0);
}

TEST(SimulatedBmcTest, RespondsToRawRequests)
{
    startServer(R"({"bmc": {"leds": {"1": 3}},
                    "memory": {"modules": {"2": {"5": {"spd": "92 10 0B 02 02 11 00 09 03 52 01"}}}}})");
    auto bmc = openBmc();
    std::array<uint8_t, 9> response = {};
    // Takes the response array by reference, so it holds the bytes of the latest request when the
    // expectations look at it.
    auto const sendRequest = [&](std::array<uint8_t, 7> request) {
        return BMC_CmdRsp(&bmc, request.data(), request.size(), response.data(), response.size());
    };
    EXPECT_EQ(sendRequest({0xD8, 1, 1, 1, 0, 0, 0}), 0);
    // The third byte is 3, the state of LED 1 in the description. LED 2 isn't described, hence the
    // error below.
    EXPECT_THAT(response, ElementsAre(1, 0, 3, 0, 0, 0, 0, 0, 0));
    EXPECT_NE(sendRequest({0xD8, 1, 2, 1, 0, 0, 0}), 0);
    // Asks for module 5 of group 2, starting at byte 8 of its SPD data. Only the three bytes 03 52
    // 01 are left from there on, so the rest of the response is filled with 0.
    EXPECT_EQ(sendRequest({0xD8, 7, 1, 2, 5, 8, 8}), 0);
    EXPECT_THAT(response, ElementsAre(0, 3, 0x52, 1, 0, 0, 0, 0, 0));
    EXPECT_NE(sendRequest({0xD8, 7, 1, 2, 6, 8, 8}), 0);
}

TEST(SimulatedBmcTest, KeepsVariablesAndLogWhenServerIsRestarted)
{
    // The process ID keeps test processes that run at the same time from sharing the directory.
    auto const root = std::filesystem::path(testing::TempDir()) / ("bmc" + std::to_string(getpid()));
    auto const description = Json::parse(R"({"bmc": {"log": {"4": {"severity": 15, "text": "Overheated"}}}})");
    Machine::current().start(description, root);
    {
        // The inner block ends the life of this handle before the server is restarted, so that
        // nothing below can depend on it.
        auto bmc = openBmc(97);
        unsigned char const value[] = {0x10, 0x03, 0x00};
        EXPECT_EQ(BMC_EV_set(&bmc, "XRHVM1", value, sizeof value), 0);
        auto entry = readLogEntry(bmc, 4);
        entry.severity = 6;
        EXPECT_EQ(BMC_ZEL_modify_entry(&bmc, &entry), 0);
    }
    // Uses the same description again, in which the severity is 15 and there is no variable. The
    // values expected below can therefore only come from the directory.
    Machine::current().start(description, root);
    // The directory can be removed already here, because the expectations below don't need it any
    // more after the start.
    std::filesystem::remove_all(root);

    auto bmc = openBmc(97);
    unsigned char buffer[256] = {};
    // Passes the capacity of the buffer in and gets the length of the value back, here 3.
    unsigned short size = sizeof buffer;
    EXPECT_EQ(BMC_EV_get(&bmc, "XRHVM1", buffer, &size), 0);
    EXPECT_THAT(std::vector(buffer, buffer + size), ElementsAre(0x10, 0x03, 0x00));
    EXPECT_EQ(BMC_EV_get(&bmc, "XRHVM2", buffer, &size), BMC_NO_SUCH_VARIABLE);
    // The stored change takes precedence over the description.
    EXPECT_EQ(readLogEntry(bmc, 4).severity, 6);
    EXPECT_EQ(Machine::current().getField("/bmc/log/4/text"), "Overheated");
}

TEST(SimulatedEventLogTest, SkipsGapsAndAppendsEntries)
{
    // The entries are out of order on purpose: as text "10" comes before "2", but the log has to
    // be read in numerical order. The data may be a list of bytes and texts or a string of
    // hexadecimal numbers.
    auto& machine = startServer(R"({"bmc": {"log": {
        "10": {"class": 10, "code": 1, "data": [5, "No memory"], "created": "1970-01-02 00:00:01"},
        "2": {"severity": 9, "class": 5, "code": 2, "data": "01 0A"}}}})");
    auto bmc = openBmc(97);
    EXPECT_EQ(readLogEntry(bmc, 0).number, 2);
    auto const nextEntry = readLogEntry(bmc, 3);
    EXPECT_EQ(nextEntry.number, 10);
    // One day and one second after the start of 1970: 86400 + 1.
    EXPECT_EQ(nextEntry.creationTime, 86401);
    // The number 5 in the list becomes a single byte in front of the text. The comparison also
    // requires a terminator after it.
    EXPECT_STREQ(reinterpret_cast<char const*>(nextEntry.data), "\5No memory");
    EXPECT_EQ(readLogEntry(bmc, 11).number, -1);

    // The number -1 leaves the choice to the log, which takes the highest number plus one, here 10
    // + 1 = 11.
    ZEL_entry_t newEntry = {-1, 1, 1700000000, 1700000000, 1, 15, 9, 1, 100, {}};
    std::memcpy(newEntry.data, "Test Entry", 10);
    int32_t ignored = 0;
    EXPECT_EQ(BMC_ZEL_append_entry(&bmc, &newEntry, 0, &ignored), 0);
    // Fills in the number given by the log, so that the whole record can be compared byte by byte.
    newEntry.number = 11;
    auto const storedEntry = readLogEntry(bmc, 11);
    EXPECT_EQ(std::memcmp(&storedEntry, &newEntry, sizeof newEntry), 0);

    char text[300];
    EXPECT_EQ(ZEL_parse_entry(&newEntry, text, sizeof text), 0);
    EXPECT_STREQ(text, "Critical event 1 of class 9: Test Entry");
    // A text in the description replaces the generated message. It is longer than the buffer and
    // gets cut to 299 characters, which leaves one byte for the terminator.
    machine.setField("/bmc/log/11/text", std::string(400, 'x'));
    EXPECT_EQ(ZEL_parse_entry(&newEntry, text, sizeof text), 0);
    EXPECT_EQ(text, std::string(299, 'x'));

    // Unlike reading, modifying doesn't move on to the next entry: there is no entry 7, so the
    // call fails although entry 10 exists.
    newEntry.number = 7;
    EXPECT_NE(BMC_ZEL_modify_entry(&bmc, &newEntry), 0);
    EXPECT_EQ(BMC_ZEL_clear_entire_log(&bmc, 0), 0);
    EXPECT_EQ(readLogEntry(bmc, 0).number, -1);
}

TEST(SimulatedEventLogTest, AcceptsEntriesFromSeveralThreads)
{
    // The description has no log, so the threads also compete for creating it.
    startServer(R"({"bmc": {}})");
    std::vector<std::jthread> writers;
    for (int i = 0; i < 4; ++i) {
        writers.emplace_back([] {
            auto bmc = openBmc(97);
            // Each entry has the number 0, yet every one must be stored under a number of its own.
            ZEL_entry_t const entry = {};
            int32_t ignored = 0;
            for (int n = 0; n < 5; ++n) {
                EXPECT_EQ(BMC_ZEL_append_entry(&bmc, &entry, 0, &ignored), 0);
            }
        });
    }
    // Destroying a jthread waits for it to end. Without this line the entries might be counted
    // while threads are still writing. Four threads with five entries each make 20; a number given
    // twice would lead to fewer.
    writers.clear();
    EXPECT_EQ(Machine::current().getField("/bmc/log").size(), 20U);
}

TEST(LocationTest, IsConvertedToTextAndBack)
{
    physloc_t const location = {{0x85, 0xFF, 0x03, 0x0A, 0xFF, 0xFF, 0xFF, 0x00}};
    // Eight bytes need 16 digits, 7 hyphens and a terminator, which is exactly the 24 characters
    // of the buffer.
    char text[24];
    BMC_physloc_to_str(&location, text);
    EXPECT_STREQ(text, "85-FF-03-0A-FF-FF-FF-00");
    physloc_t parsedLocation = BMC_physloc_NULL;
    EXPECT_EQ(BMC_str_to_physloc(text, &parsedLocation), 0);
    EXPECT_EQ(parsedLocation, location);
    // Covers a text that is empty, one byte short, one digit short, not hexadecimal, separated by
    // colons or too long. Here all eight bytes are required, unlike in the location of a sensor
    // description.
    for (auto const* invalidText : {"", "85-FF-03-0A-FF-FF-FF", "85-FF-03-0A-FF-FF-FF-0", "85-FF-03-0A-FF-FF-FF-0G",
                                    "85:FF:03:0A:FF:FF:FF:00", "85-FF-03-0A-FF-FF-FF-00-"}) {
        EXPECT_EQ(BMC_str_to_physloc(invalidText, &parsedLocation), BMC_ERROR) << invalidText;
    }
    // A failed conversion leaves the output as it was.
    EXPECT_EQ(parsedLocation, location);
}

// Starts a server with a management processor and sends single requests to it. The values in the
// description differ from one another where possible, so that a field at the wrong offset is
// noticed.
class SimulatedManagementProcessorTest : public testing::Test {
protected:
    SimulatedManagementProcessorTest()
    {
        startServer(R"({"mp": {
            "enabled": true, "hardwareVersion": 3, "interfaceVersion": 4, "generation": 4, "firmware": "1.05",
            "firmwareDate": "2012-05-17 13:45:30", "uniqueId": "MP1", "selfTest": "0x800", "selfTestMask": "0xFFFFFFFF",
            "loginThreshold": 258, "loginThresholdPassed": true, "hostName": "srv1",
            "licence": {"kinds": 5, "key": "ABCDEFGHIJ"},
            "nic": {"enabled": true, "shared": true, "link": 2, "mac": "02:00:00:00:00:0A", "address": "192.0.2.10",
                "hostName": "mp1"},
            "accessWord": "41 42 43 44 45 46 47 00", "powerRegisters": {"30:2:00": "0x1234"}},
            "memory": {"status": 2, "boards": {"1": {"state": 3, "flags": [0, 1, 0, 1]}},
                "modules": {"2": {"7": {"present": 1, "redundant": 1}}}}})");
    }

    // Sends a command to the management processor. Returns its response, which has the given length. If `succeeds` is
    // false, the command is expected to fail.
    std::string sendRequest(unsigned short command, std::string request, size_t length, bool succeeds = true)
    {
        // Filled with a character other than 0, so that bytes which the command doesn't write can
        // be told from bytes which it sets to 0.
        std::string response(length, 'x');
        // Opens and closes the channel for each request, so the order of requests within a test
        // doesn't matter to the channel. A test in which opening has to fail can't use this
        // method.
        EXPECT_TRUE(_channel.openMP());
        EXPECT_EQ(_channel.getResponse(command, request.data(), request.size(), response.data(), length), succeeds);
        _channel.closeMP();
        return response;
    }

    // Has to be declared before the channel, because members are initialised in this order and the
    // channel is constructed with the logger.
    Logger _logger;
    SMIFMRI _channel{_logger};
};

// Makes a record with the given length, which contains 32-bit numbers. `values` maps the offset of each number to the
// number. All other bytes are 0.
std::string makeRecord(size_t length, std::map<size_t, int32_t> const& values)
{
    std::string record(length, '\0');
    for (auto const& [offset, value] : values) {
        // Copies the bytes instead of assigning a number, because an offset needn't be aligned.
        // Each offset has to be at most the length minus 4.
        std::memcpy(&record[offset], &value, sizeof value);
    }
    return record;
}

TEST_F(SimulatedManagementProcessorTest, ReturnsEachFieldAtItsOffset)
{
    using namespace std::string_literals;
    struct Case {
        unsigned short command;
        size_t length;
        size_t offset;
        std::string bytes;
    } const cases[] = {
        {2, 100, 12, "\x40\0"s},
        {2, 100, 16, "\x05\x01"s},
        {2, 100, 18, "\x5E\xDB\x62\x59"s},
        {2, 100, 22, "\0\x08\0\0"s},
        {2, 100, 30, "\x03\0\0\0MP1\0"s},
        {2, 100, 64, "\xFF\xFF\xFF\xFF\x04\0\0\x04"s},
        {50, 276, 16, "\x21\0\0\0\0\0\0\x02"s},
        {50, 276, 26, "\x02\0\0\0\0\x0A\x0A\x02\0\xC0"s},
        {50, 276, 48, "mp1\0"s},
        {103, 104, 20, "\x01\0\0\0"s},
        {110, 136, 8, "\x01\0\0\0"s},
        {110, 136, 24, "\x05\0\0\0"s},
        {110, 136, 36, "ABCDEFGHIJ\0"s},
        {93, 270, 22, "\x02\x01"s},
        {4, 386, 8, "\0\0\0\0srv1\0"s},
    };
    for (auto const& [command, length, offset, bytes] : cases) {
        EXPECT_EQ(sendRequest(command, std::string(8, '\0'), length).substr(offset, bytes.size()), bytes)
            << command << " at " << offset;
    }
}

TEST_F(SimulatedManagementProcessorTest, StoresHostName)
{
    // The response to command 4 serves as the request of command 5, so both have the host name at
    // offset 12. The new name is one character longer and overwrites the old terminator; the zero
    // byte after it takes over that role.
    auto record = sendRequest(4, std::string(8, '\0'), 386);
    record.replace(12, 5, "srv22");
    EXPECT_EQ(sendRequest(5, record, 12), std::string(12, '\0'));
    EXPECT_EQ(Machine::current().getField("/mp/hostName"), "srv22");
}

TEST_F(SimulatedManagementProcessorTest, ReturnsPowerRegistersOnlyIfAccessWordIsCorrect)
{
    // The access word in the description is "ABCDEFG" in hexadecimal, and the request carries it
    // at offset 12.
    auto request = std::string(57, '\0').replace(12, 7, "ABCDEFG");
    request[20] = 0x30; // the address of the device
    request[22] = 2;    // the bus
    auto const response = sendRequest(114, request, 57);
    EXPECT_EQ(response.substr(8, 4), std::string(4, '\0'));
    // The register 0x1234 is returned with its low byte first.
    EXPECT_EQ(response.substr(25, 3), "\x34\x12\xBA");

    // No registers are described for bus 3, so the status at offset 8 reports an error although
    // the access word is right.
    request[22] = 3;
    EXPECT_NE(sendRequest(114, request, 57)[8], 0);
    // Restores the bus, so that the access word is the only thing wrong with the next request.
    request[22] = 2;
    request[12] = 'a';
    // The call itself succeeds. The refusal is the status 1 at offset 8, and no register value is
    // returned.
    EXPECT_EQ(sendRequest(114, request, 57), makeRecord(57, {{8, 1}}));
}

TEST_F(SimulatedManagementProcessorTest, ReturnsStateOfMemory)
{
    // The number at offset 28 selects what is returned: 1 the overall status, 2 a board and 4 a
    // module. The status 2 of the description is at offset 52.
    EXPECT_EQ(sendRequest(0x110, makeRecord(52, {{28, 1}}), 56), makeRecord(56, {{16, 1}, {24, 1}, {48, 1}, {52, 2}}));
    // The board number is at offset 80. Its state 3 is returned at offset 92, followed by the four
    // flags from offset 96 on; the flags 0, 1, 0, 1 thus set the numbers at 100 and 108.
    EXPECT_EQ(sendRequest(0x110, makeRecord(112, {{28, 2}, {80, 1}}), 116),
              makeRecord(116, {{16, 1}, {24, 1}, {48, 1}, {92, 3}, {100, 1}, {108, 1}}));
    // Expected twice, because module 7 of group 2 can be addressed in two ways: with the 2 at
    // offset 72, or with -1 there and the 2 at offset 80.
    auto const module = makeRecord(128, {{16, 1}, {24, 1}, {48, 1}, {100, 1}, {112, 1}});
    EXPECT_EQ(sendRequest(0x110, makeRecord(124, {{28, 4}, {72, -1}, {80, 2}, {88, 7}}), 128), module);
    EXPECT_EQ(sendRequest(0x110, makeRecord(124, {{28, 4}, {72, 2}, {88, 7}}), 128), module);
    // For a module that isn't described the call succeeds, but the whole response is 0, including
    // the numbers that are 1 in the other responses.
    EXPECT_EQ(sendRequest(0x110, makeRecord(124, {{28, 4}, {72, 2}, {88, 8}}), 128), makeRecord(128, {}));
}

TEST_F(SimulatedManagementProcessorTest, FailsIfServerDescriptionContainsFailure)
{
    auto& machine = Machine::current();
    // Changes a number within the response to command 5, here the status at offset 8. The call
    // still succeeds, unlike with the failures below.
    machine.setField("/mp/disturbed", {{"5", {{"8", 1}}}});
    EXPECT_EQ(sendRequest(5, std::string(386, '\0'), 12), makeRecord(12, {{8, 1}}));
    machine.setField("/failures/getResponse", {{"2", 1}});
    sendRequest(2, std::string(8, '\0'), 100, false);
    // Command 3 fails too, although the failure is set for command 2 only.
    sendRequest(3, std::string(8, '\0'), 100, false);
    // Has to come last, because sendRequest expects that the channel can be opened.
    machine.setField("/failures/openMP", {{"*", 1}});
    EXPECT_FALSE(_channel.openMP());
}

TEST(SimulatedFirmwareTest, ListsImagesInOrder)
{
    // The second image is an empty object. It still counts as an image, but has no properties.
    auto& machine = startServer(R"({"firmware": [
        {"elementName": "System ROM", "version": "1.25", "releaseDate": "1970-01-01 00:01:00", "active": true}, {}]})");
    Logger logger;
    // The caller owns the adapter made by the factory and has to delete it.
    std::unique_ptr<SFWMRA> const adapter(sfwMRAFactory(logger));
    SFWMRADataObject image(logger);
    ASSERT_EQ(adapter->getFirstData(&image), 0);
    std::string text;
    long releaseDate = 0;
    bool isActive = false;
    EXPECT_EQ(image.getSFWVersion(text), 0);
    EXPECT_EQ(text, "1.25");
    EXPECT_EQ(image.getSFWReleaseDate(releaseDate), 0);
    EXPECT_EQ(releaseDate, 60);
    EXPECT_EQ(image.getSFWActive(isActive), 0);
    EXPECT_TRUE(isActive);
    ASSERT_EQ(adapter->getNextData(&image), 0);
    // The same object is filled again, so this also makes sure that the version of the first image
    // isn't left over.
    EXPECT_NE(image.getSFWVersion(text), 0);
    // There is no third image; the error marks the end of the list.
    EXPECT_NE(adapter->getNextData(&image), 0);
    machine.setField("/failures/sfwMRAFactory", {{"*", 1}});
    EXPECT_EQ(sfwMRAFactory(logger), nullptr);
}

TEST(SimulatedBladeTest, ReturnsPropertiesOfEnclosure)
{
    auto& machine = startServer(R"({"blade": {"enclosureName": "Enclosure 1", "status": 3}})");
    Logger logger;
    std::unique_ptr<BladeMRA> const adapter(BladeMRAFactory(logger));
    BladeMRADataObject blade(logger);
    ASSERT_EQ(adapter->getFirstData(&blade), 0);
    std::string text;
    // Starts with a value other than the expected one, so that a call which doesn't set the status
    // is noticed.
    auto status = ZMV::operationalStatus::unknown;
    EXPECT_TRUE(blade.isBlade());
    EXPECT_EQ(blade.getEnclosureName(text), 0);
    EXPECT_EQ(text, "Enclosure 1");
    EXPECT_EQ(blade.getEnclosureOpStatus(status), 0);
    EXPECT_EQ(status, ZMV::operationalStatus::degraded);
    // The description has no rack name. The error lets a caller tell a missing property from an
    // empty one.
    EXPECT_NE(blade.getRackName(text), 0);

    machine.setField("/blade", nullptr);
    // Reading succeeds even without an enclosure. Callers have to ask isBlade, because the result
    // 0 alone doesn't mean that there are properties.
    ASSERT_EQ(adapter->getFirstData(&blade), 0);
    EXPECT_FALSE(blade.isBlade());
    EXPECT_NE(blade.getEnclosureName(text), 0);
}

TEST(RackServerTest, HasValidBmcAndManagementProcessor)
{
    Machine::current().start(std::filesystem::path(MACHINES "/rack-server.json"));
    auto bmc = openBmc();
    for (auto const& sensor : bmc.sensors) {
        BMC_reading_t reading;
        EXPECT_EQ(BMC_sensor_read(&bmc, &sensor, &reading), 0) << sensor.name;
    }
    int number = -1;
    // Starts at number 0 and asks for the number after the last one found. Gaps are skipped by the
    // log, so the loop ends when -1 reports that no entry is left.
    do {
        number = readLogEntry(bmc, number + 1).number;
    } while (number != -1);
    Logger logger;
    SMIFMRI channel(logger);
    std::array<char, 386> request = {};
    std::array<char, 386> response = {};
    // Sends empty requests of 8 bytes for the commands that only return data. The response buffer
    // has the length of the longest response, that of command 4.
    for (unsigned short const command : {2, 4, 50, 93, 103, 110}) {
        EXPECT_TRUE(channel.getResponse(command, request.data(), 8, response.data(), response.size())) << command;
    }
}

} // namespace
