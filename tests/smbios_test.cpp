// Tests of the library that reads the SMBIOS tables. Some tests compare its results with those of the tool dmidecode.
#include "Machine.h"
#include "SmBios.h"
#include "host.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <functional>
#include <map>
#include <numeric>
#include <sstream>

using machine::Json;
using machine::Machine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// These are the real kernel paths. Most helpers pass them through host::resolvePath to reach the
// files of the simulated machine, while the test of this machine opens them directly.
std::string const entryPointFile = "/sys/firmware/dmi/tables/smbios_entry_point";
std::string const tableFile = "/sys/firmware/dmi/tables/DMI";

// The content of the two files through which the kernel provides the SMBIOS tables.
struct Tables {
    // Kept as raw bytes, so tests can change single bytes by position and write them back.
    std::string entryPoint;
    std::string structures;
};

// A file that is missing or can't be opened gives an empty string and no error. The test of this
// machine relies on this to decide whether to skip.
std::string readFile(std::string const& name)
{
    std::ostringstream content;
    content << std::ifstream(name, std::ios::binary).rdbuf();
    return content.str();
}

// Replaces the whole file. The temporary stream is destroyed at the end of its statement, which
// flushes and closes the file, so a scan that follows sees the full content.
void writeFile(std::string const& name, std::string const& content)
{
    std::filesystem::create_directories(std::filesystem::path(name).parent_path());
    std::ofstream(name, std::ios::binary | std::ios::trunc) << content;
}

Tables readTables()
{
    return {readFile(host::resolvePath(entryPointFile)), readFile(host::resolvePath(tableFile))};
}

void writeTables(Tables const& tables)
{
    writeFile(host::resolvePath(entryPointFile), tables.entryPoint);
    writeFile(host::resolvePath(tableFile), tables.structures);
}

// Returns the byte that must be added to these bytes so that their sum is 0.
char getChecksum(std::string const& bytes)
{
    // The narrowing to char keeps the sum modulo 256, so it doesn't matter whether char is signed.
    // For the bytes 1 and 2 the sum is 3 and the result is 0xFD, as 3 + 0xFD = 0x100.
    return static_cast<char>(-std::accumulate(bytes.begin(), bytes.end(), 0));
}

// Turns a getter that fills a vector into one that returns it, so that the result can be used
// directly in a loop. Callers must not delete the records and use them only while the SmBios
// object exists.
template <class Record>
std::vector<Record*> getRecords(SmBios const& smBios, void (SmBios::*get)(std::vector<Record*>&) const)
{
    std::vector<Record*> records;
    (smBios.*get)(records);
    return records;
}

// Returns the value of one field from each record of a kind.
template <class Record, class Base, class Field>
std::vector<Field> getFieldOfEachRecord(SmBios const& smBios, void (SmBios::*get)(std::vector<Record*>&) const,
                                        Field Base::*field)
{
    // Base is a separate template parameter because a pointer to an inherited member has the type
    // of the class that declares it, which would conflict with Record during deduction.
    std::vector<Field> fields;
    for (auto const* record : getRecords(smBios, get))
        fields.push_back(record->*field);
    return fields;
}

// Maps the handle of each structure to its fields, as dmidecode prints them. Each field has a label and a value.
using DmidecodeOutput = std::map<unsigned, std::map<std::string, std::string>>;

// Runs the tool through the shell and collects lines of the form "label: value" under the handle
// printed above them. If the tool can't be run, the result is empty, and the tests then fail
// because too few fields were compared.
DmidecodeOutput runDmidecode(std::string const& arguments)
{
    DmidecodeOutput output;
    // The tool is often installed in /usr/sbin, which may be absent from the PATH of an ordinary
    // user.
    auto* const pipe = popen(("PATH=$PATH:/usr/sbin dmidecode " + arguments).c_str(), "r");
    unsigned handle = 0;
    for (char line[1024]; fgets(line, sizeof line, pipe);) {
        std::string const content = line;
        auto const colon = content.find(": ");
        // A header line stores the new handle, and other lines leave it unchanged. The value loses
        // the newline that fgets keeps: in "\tVersion: 1.0\n" the colon is at 8 and the size is
        // 14, so the value has 14 - 8 - 3 = 3 characters. Lines of nested lists start with two
        // tabs, so their labels keep one tab and match no label that is compared. If a label
        // occurs twice in a structure, emplace keeps the first value.
        if (std::sscanf(line, "Handle 0x%x", &handle) != 1 && content[0] == '\t' && colon != content.npos)
            output[handle].emplace(content.substr(1, colon - 1), content.substr(colon + 2, content.size() - colon - 3));
    }
    pclose(pipe);
    return output;
}

// Writes the tables of the simulated server to a file. Returns the option with which dmidecode reads this file.
std::string dumpTablesForDmidecode()
{
    auto tables = readTables();
    // Pads the entry point with zeros, or cuts it, to exactly 32 bytes, so that the structures
    // start at offset 32 of the dump. This changes a copy in memory, not the files that SmBios
    // scans.
    tables.entryPoint.resize(32);
    auto const dump = host::resolvePath("/tmp/dump");
    writeFile(dump, tables.entryPoint + tables.structures);
    // The quotes keep the path together when the shell splits the command into words.
    return "--from-dump '" + dump + "'";
}

// Formats a number and its unit like dmidecode, which prints "Unknown" for the values 0 and 0xFFFF.
std::string formatNumberLikeDmidecode(unsigned number, std::string const& unit)
{
    // The unit brings its own leading blank: 2400 and " MHz" give "2400 MHz". An empty unit serves
    // for plain numbers such as the rank.
    return number == 0 || number == 0xFFFF ? "Unknown" : std::to_string(number) + unit;
}

// Formats the handle of a structure like dmidecode, which prints "Not Provided" for the value 0xFFFF.
std::string formatHandleLikeDmidecode(unsigned handle)
{
    char text[32];
    // Pads to four digits, so 4 becomes "0x0004".
    std::snprintf(text, sizeof text, "0x%04X", handle);
    return handle == 0xFFFF ? "Not Provided" : text;
}

std::string formatPciAddressLikeDmidecode(unsigned segment, unsigned bus, unsigned devFn)
{
    char text[32];
    // The upper five bits of devFn are the device and the lower three are the function. Segment 0,
    // bus 3 and devFn 0xFA give "0000:03:1f.2", since 0xFA >> 3 is 0x1f and 0xFA & 7 is 2.
    std::snprintf(text, sizeof text, "%04x:%02x:%02x.%x", segment, bus, devFn >> 3, devFn & 7);
    return text;
}

// Converts a string to lower case and removes blanks at both ends. Returns an empty string for "Not Specified".
std::string normalizeText(std::string text)
{
    // The parameter is an unsigned char because std::tolower has undefined behavior for negative
    // values other than EOF, which bytes above 0x7F would be where char is signed.
    std::ranges::transform(text, text.begin(), [](unsigned char letter) { return std::tolower(letter); });
    // For a text of blanks the search returns npos, so everything is erased. In the next line npos
    // + 1 wraps to 0, which gives an empty string again.
    text.erase(0, text.find_first_not_of(' '));
    return text == "not specified" ? "" : text.substr(0, text.find_last_not_of(' ') + 1);
}

// Expects that SmBios and dmidecode return the same values. Ignores fields that only one of them returns, and codes for
// which SmBios has no name. Returns the number of fields that were compared.
int compareWithDmidecode(SmBios const& smBios, DmidecodeOutput output)
{
    // Callers check this count against a minimum, because a comparison in which no label matched
    // would otherwise pass unnoticed.
    int compared = 0;
    auto const expectFields = [&](DmiElement const* record, std::map<std::string, std::string> const& fields) {
        // For a handle that dmidecode did not print, this inserts an empty map, so the record adds
        // nothing to the count.
        auto const& printedFields = output[record->handle];
        for (auto const& [label, value] : fields) {
            // "Unknown" is skipped just for the family. For speeds and widths it is what dmidecode
            // prints for 0 and 0xFFFF, so there it must be compared.
            auto const hasNoName = value == "Undefined" || (label == "Family" && value == "Unknown");
            if (auto const field = printedFields.find(label); field != printedFields.end() && !hasNoName) {
                // EXPECT_EQ doesn't leave the function, so one run reports every mismatch. A field
                // that differs is still counted.
                EXPECT_EQ(normalizeText(value), normalizeText(field->second))
                    << label << " of structure " << record->handle;
                ++compared;
            }
        }
    };
    // The getters of single structures may return null when the tables lack the structure, which
    // is then left out of the comparison.
    if (auto const* bios = smBios.getDmiBios())
        expectFields(bios, {{"Version", bios->version}, {"Release Date", bios->releaseDate}});
    if (auto const* system = smBios.getDmiSystem())
        expectFields(system, {{"Manufacturer", system->manufacturer},
                              {"Product Name", system->productName},
                              {"Version", system->version},
                              {"Serial Number", system->serialNumber},
                              {"UUID", system->uuid},
                              {"SKU Number", system->skuNumber}});
    if (auto const* chassis = smBios.getDmiChassis())
        expectFields(chassis, {{"Type", chassis->chassisTypeText}, {"Asset Tag", chassis->assetTag}});
    for (auto const* processor : getRecords(smBios, &SmBios::getProcessors))
        expectFields(processor, {{"Socket Designation", processor->socketDesignation},
                                 {"Type", processor->processorTypeText},
                                 {"Family", processor->familyText},
                                 {"Manufacturer", processor->manufacturer},
                                 {"External Clock", formatNumberLikeDmidecode(processor->externalClock, " MHz")},
                                 {"Max Speed", formatNumberLikeDmidecode(processor->maxSpeed, " MHz")},
                                 {"Current Speed", formatNumberLikeDmidecode(processor->currentSpeed, " MHz")},
                                 {"L1 Cache Handle", formatHandleLikeDmidecode(processor->l1CacheHandle)},
                                 {"L2 Cache Handle", formatHandleLikeDmidecode(processor->l2CacheHandle)},
                                 {"L3 Cache Handle", formatHandleLikeDmidecode(processor->l3CacheHandle)},
                                 {"Serial Number", processor->serialNumber},
                                 {"Asset Tag", processor->assetTag},
                                 {"Part Number", processor->partNumber},
                                 {"Core Count", std::to_string(processor->coreCount)},
                                 {"Core Enabled", std::to_string(processor->coreEnabled)},
                                 {"Thread Count", std::to_string(processor->threadCount)}});
    for (auto const* cache : getRecords(smBios, &SmBios::getCaches))
        expectFields(cache,
                     {{"Socket Designation", cache->socketDesignation}, {"System Type", cache->systemCacheTypeText}});
    for (auto const* array : getRecords(smBios, &SmBios::getPhysMemoryArrays))
        expectFields(array, {{"Number Of Devices", std::to_string(array->numberOfMemoryDevices)}});
    for (auto const* device : getRecords(smBios, &SmBios::getMemoryDevices))
        expectFields(device,
                     {{"Array Handle", formatHandleLikeDmidecode(device->physMemoryArrayHandle)},
                      {"Total Width", formatNumberLikeDmidecode(device->totalWidth, " bits")},
                      {"Data Width", formatNumberLikeDmidecode(device->dataWidth, " bits")},
                      {"Locator", device->deviceLocator},
                      {"Bank Locator", device->bankLocator},
                      {"Speed", formatNumberLikeDmidecode(device->speed, " MT/s")},
                      {"Manufacturer", device->manufacturer},
                      {"Serial Number", device->serialNumber},
                      {"Part Number", device->partNumber},
                      {"Rank", formatNumberLikeDmidecode(device->rank, "")},
                      {"Configured Memory Speed", formatNumberLikeDmidecode(device->configuredClockSpeed, " MT/s")}});
    for (auto const* supply : getRecords(smBios, &SmBios::getSystemPowerSupplies))
        expectFields(supply, {{"Serial Number", supply->serialNumber}, {"Model Part Number", supply->modelPartNumber}});
    // The address is rebuilt from its parts, so a wrong segment, bus or devFn shows up as a
    // different text.
    for (auto const* slot : getRecords(smBios, &SmBios::getSystemSlots))
        expectFields(slot, {{"ID", std::to_string(slot->slotId)},
                            {"Bus Address", formatPciAddressLikeDmidecode(slot->segment, slot->bus, slot->devFn)}});
    for (auto const* device : getRecords(smBios, &SmBios::getOnboardDevices))
        expectFields(device,
                     {{"Type Instance", std::to_string(device->instance)},
                      {"Bus Address", formatPciAddressLikeDmidecode(device->segment, device->bus, device->devFn)}});
    return compared;
}

} // namespace

TEST(SmBiosTest, AgreesWithDmidecodeAboutRackServer)
{
    Machine::current().start(std::filesystem::path(MACHINES) / "rack-server.json");
    SmBios smBios{Logger()};
    ASSERT_EQ(smBios.scan(), 0);
    // The minimum makes the test fail if dmidecode printed nothing or its labels no longer match.
    EXPECT_GT(compareWithDmidecode(smBios, runDmidecode(dumpTablesForDmidecode())), 100);
}

// Covers the family codes 1 to 255 with one simulated processor per code, so the name tables of
// both programs are compared entry by entry.
TEST(SmBiosTest, AgreesWithDmidecodeAboutNamesOfProcessors)
{
    auto processors = Json::array();
    // The code is also the handle, which keeps the processors apart in the output of dmidecode.
    // The type cycles through 1 to 6: code 5 gives 6, and code 6 gives 1.
    for (int code = 1; code < 256; ++code)
        processors.push_back({{"handle", code}, {"family", code}, {"processorType", code % 6 + 1}});
    Machine::current().start(Json{{"smbios", {{"processors", processors}}}});
    SmBios smBios{Logger()};
    ASSERT_EQ(smBios.scan(), 0);
    // With 255 processors, a count above 255 means that more than one field per processor was
    // compared on average, even though families without a name are skipped.
    EXPECT_GT(compareWithDmidecode(smBios, runDmidecode(dumpTablesForDmidecode())), 255);
}

TEST(SmBiosTest, AgreesWithDmidecodeAboutThisMachine)
{
    // The paths are not resolved here, so this reads the tables of the real machine. Reading them
    // usually requires root.
    Tables const tables = {readFile(entryPointFile), readFile(tableFile)};
    if (tables.entryPoint.empty() || tables.structures.empty())
        GTEST_SKIP() << "this machine has no readable SMBIOS tables";
    // Starts a machine without any settings, whose table files are then overwritten with the real
    // ones.
    Machine::current().start(Json::object());
    writeTables(tables);
    SmBios smBios{Logger()};
    ASSERT_EQ(smBios.scan(), 0);
    // Without an option dmidecode reads the real tables itself. Their content differs between
    // machines, so a single compared field is enough.
    EXPECT_GT(compareWithDmidecode(smBios, runDmidecode("")), 0);
}

// Some structures in this test lack their last fields. The library must not read these fields from the bytes that
// follow the structure.
TEST(SmBiosTest, ReadsOnlyFieldsWithinLengthOfStructure)
{
    // The bytes follow the structure's header, which holds type, length and handle in 4 bytes.
    // Fields with two or more bytes are little-endian, and a text field holds the number of a
    // string, counted from 1, where 0 means none.
    Machine::current().start(Json::parse(R"({"smbios": {"other": [
        {"type": 0, "bytes": "00 01 00 00 02 00 00 00 00 00 00 00 00", "strings": ["short", "01/02/2010"]},
        {"type": 1, "bytes": "01 02 09 00", "strings": [" Maker ", "Server"]},
        {"type": 3, "bytes": "00 97 00 00 00"},
        {"type": 11, "bytes": "02", "strings": ["Serial: 1", "-Product ID: 12345-B21"]},
        {"type": 193, "bytes": "00 00 00 00 00 01", "strings": ["P1 "]},
        {"type": 195, "bytes": "01", "strings": ["id"]},
        {"type": 197, "bytes": "00 04 00 01 02 03"},
        {"type": 202, "bytes": "11 00 FF 03 02"},
        {"type": 202, "bytes": "12 00 01 04"},
        {"type": 209, "bytes": "00 08 02 00 00 00 00 0A 00 10 02 00 00 00 00 0B 00 00 00"},
        {"type": 212},
        {"type": 216, "bytes": "04 00 00 00 02 34 00 00 00 00 00 00 00 00 00 00 00 00 00"},
        {"type": 216, "bytes": "04 00 00 00 02 00 00 00 00 00 00 00 00 00 00 00 00 00 00"},
        {"type": 216, "bytes": "05 00 00 00 02 34 00 00 00"},
        {"type": 219, "bytes": "00 00 00 00 00 00 00 00 00 00 00 00 01 00 00 00"},
        {"type": 219, "bytes": "00 00 00 00 00 00 00 00 00 00 00 00 01 00 00"},
        {"type": 224, "bytes": "02 00 00 00 00 00 00 00"},
        {"type": 226, "bytes": "37 32 37 30 32 31 32 4D 32 35 30 33 30 30 4D 30 01", "strings": ["V1 rest"]},
        {"type": 232, "bytes": "11 00 00 00 00 00 DC 05 78 05"},
        {"type": 232, "bytes": "12 00 0D 00 00 00 DC 05 78"},
        {"type": 232, "bytes": "13 00 0A 00 00 00 DC 05"},
        {"type": 232, "bytes": "14 00 0F 00 00 00 DC"}
    ]}})"));
    SmBios smBios{Logger()};
    ASSERT_EQ(smBios.scan(), 0);

    // The structure refers to the text "short" as its version, yet the expected version is empty
    // for a BIOS structure of this length.
    EXPECT_EQ(smBios.getDmiBios()->version, "");
    EXPECT_EQ(smBios.getDmiSystem()->manufacturer, "Maker");
    EXPECT_EQ(smBios.getDmiSystem()->version, "") << "the structure has no text with the number 9";
    // The structure ends after four text numbers, before the place of the UUID.
    EXPECT_EQ(smBios.getDmiSystem()->uuid, "");
    // The byte is 0x97. Its top bit tells whether the chassis has a lock and is not part of the
    // type, so 0x97 - 0x80 = 23 remains.
    EXPECT_EQ(smBios.getDmiChassis()->chassisType, 23);
    EXPECT_EQ(smBios.getDmiChassis()->chassisTypeText, "Rack Mount Chassis");
    EXPECT_EQ(smBios.getDmiOemStrings()->productId, "12345-B21");
    EXPECT_EQ(smBios.getVRTRedundantROM()->firmwareVersion, "P1");
    EXPECT_EQ(smBios.getVRTServerSystemId()->serverSystemIdStr, "id");
    EXPECT_EQ(smBios.getVRTTPMStatus()->status, 2);
    EXPECT_EQ(smBios.getJQVirtualID()->serialNumber, "V1");
    // The first three groups are stored with their bytes reversed: 37 32 37 30 becomes 30373237.
    // The remaining bytes keep their order.
    EXPECT_EQ(smBios.getJQVirtualID()->uuid, "30373237-3132-4D32-3235-303330304D30");
    // Each entry has 8 bytes, of which the last 6 are the MAC address. The 3 bytes left after two
    // entries are too few for a third.
    EXPECT_THAT(smBios.getJQMacInfo()->macAddresses,
                ElementsAre(MacAddress{2, 0, 0, 0, 0, 0x0A}, MacAddress{2, 0, 0, 0, 0, 0x0B}));

    // The bytes 00 04 are read as 0x0400, with the low byte first.
    EXPECT_THAT(getFieldOfEachRecord(smBios, &SmBios::getJQCPUInfo, &DmiVRTCPUInfo::type4Handle), ElementsAre(0x0400));
    EXPECT_THAT(getFieldOfEachRecord(smBios, &SmBios::getJQCPUInfo, &DmiVRTCPUInfo::physSocketDesignator),
                ElementsAre(3));
    EXPECT_THAT(getFieldOfEachRecord(smBios, &SmBios::getVRTDIMMLocations, &DmiVRTDIMMLocation::dimmNumber),
                ElementsAre(3, 4));
    // The second structure ends after its DIMM number 4, so its processor number is 0.
    EXPECT_THAT(getFieldOfEachRecord(smBios, &SmBios::getVRTDIMMLocations, &DmiVRTDIMMLocation::processorNumber),
                ElementsAre(2, 0));
    // The structure has no bytes of its own, so its length is that of the header, 4.
    EXPECT_THAT(getFieldOfEachRecord(smBios, &SmBios::getVRTVMT64Info, &DmiVRTVMT64Info::length), ElementsAre(4));
    // The byte 0x34 gives "3.4", one hexadecimal digit for each part.
    EXPECT_THAT(getFieldOfEachRecord(smBios, &SmBios::getVRTVersionIndicator, &DmiVRTVersionIndicator::versionText),
                ElementsAre("3.4", "", ""));
    // The second structure holds just three of the four bytes of the flags. The expected value is
    // 0, not the 1 that these three bytes would give.
    EXPECT_THAT(getFieldOfEachRecord(smBios, &SmBios::getVRTFeatureSupport, &DmiVRTFeatureSupport::flags),
                ElementsAre(1, 0));
    // The table has four structures of this type but three results are expected, because the last
    // one ends within the two-byte value that starts with DC and gives no record.
    EXPECT_THAT(getFieldOfEachRecord(smBios, &SmBios::getVRTDIMMAttributes, &DmiVRTDIMMAttributes::brandedMemory),
                ElementsAre(1, 2, 0));
    EXPECT_THAT(getFieldOfEachRecord(smBios, &SmBios::getVRTDIMMAttributes, &DmiVRTDIMMAttributes::lrDimm),
                ElementsAre(0, 1, 0));
    // The bytes 78 05 are 0x0578 = 1400. The second structure has just the first of them and the
    // third has neither, so both give 0.
    EXPECT_THAT(
        getFieldOfEachRecord(smBios, &SmBios::getVRTDIMMAttributes, &DmiVRTDIMMAttributes::DIMMconfiguredVoltage),
        ElementsAre(1400, 0, 0));
    EXPECT_THAT(getFieldOfEachRecord(smBios, &SmBios::getProcessors, &DmiProcessor::family), IsEmpty());
}

TEST(SmBiosTest, EscapesInvalidBytesInTexts)
{
    // Control characters and bytes that are not valid UTF-8 become "\x" and their decimal value: a
    // tab gives \x9, and 0xE9 gives \x233. Valid sequences of two to four bytes stay as they are,
    // and the blank and newline at the ends are removed.
    struct {
        // The invalid sequences cover truncated ones, lone continuation bytes, encodings longer
        // than needed, half a surrogate pair and values beyond U+10FFFF. C2 85 is well-formed but
        // encodes the control character U+0085, so it is escaped too.
        std::string bytes;
        char const* text;
    } const cases[] = {
        {" Maker\tof\x7F\n", R"(Maker\x9of\x127)"},
        {"caf\xC3\xA9 \xE2\x82\xAC \xF0\x9F\x98\x80", "caf\xC3\xA9 \xE2\x82\xAC \xF0\x9F\x98\x80"},
        {"caf\xE9", R"(caf\x233)"},
        {"\xE2\x82 cut \xE2\x82", R"(\x226\x130 cut \x226\x130)"},
        {"\x80\xFF", R"(\x128\x255)"},
        {"longer than needed \xC1\x81\xE0\x81\x81", R"(longer than needed \x193\x129\x224\x129\x129)"},
        {"half a pair \xED\xA0\x80", R"(half a pair \x237\x160\x128)"},
        {"beyond \xF4\x90\x80\x80", R"(beyond \x244\x144\x128\x128)"},
        {"control \xC2\x85", R"(control \x194\x133)"},
    };
    for (auto const& [bytes, text] : cases) {
        Machine::current().start(Json{{"smbios", {{"system", {{"productName", bytes}}}}}});
        SmBios smBios{Logger()};
        ASSERT_EQ(smBios.scan(), 0);
        EXPECT_EQ(smBios.getDmiSystem()->productName, text);
    }
}

TEST(SmBiosTest, ReturnsErrorCodeForInvalidTables)
{
    // Changes a byte of the entry point and updates its two checksums.
    auto const changeEntryPoint = [](Tables& tables, size_t position, char value) {
        // The order matters. The checksum at 21 covers the bytes from 16 on, while the one at 4
        // covers the whole entry point including byte 21, so it must be computed last. Each sum
        // leaves out its own old checksum.
        auto& bytes = tables.entryPoint;
        bytes[position] = value;
        bytes[21] = getChecksum(bytes.substr(16, 5) + bytes.substr(22));
        bytes[4] = getChecksum(bytes.substr(0, 4) + bytes.substr(5));
    };
    // Expected results are 1 for missing or empty files, 3 for broken structures, 4 for a wrong
    // signature and 5 for a wrong checksum or length. Cases for 4 repair the checksums so that
    // nothing but the signature is wrong. The case of the second checksum lowers byte 4 as it
    // raises byte 21, which keeps the total at 0 and leaves just the inner sum wrong.
    struct {
        char const* description;
        int result;
        std::function<void(Tables&)> damage;
    } const cases[] = {
        {"valid tables", 0, [](Tables&) {}},
        {"bytes after the last structure", 0, [](Tables& tables) { tables.structures += "\x01\x02"; }},
        {"no entry point", 1, [](Tables& tables) { tables.entryPoint.clear(); }},
        {"no structures", 1, [](Tables& tables) { tables.structures.clear(); }},
        {"a structure that is shorter than its header", 3, [](Tables& tables) { tables.structures[1] = 3; }},
        {"a structure that ends after the tables", 3, [](Tables& tables) { tables.structures.resize(10); }},
        {"an incomplete header", 3, [](Tables& tables) { tables.structures.resize(3); }},
        {"texts without a terminating zero", 3,
         [](Tables& tables) { tables.structures.resize(tables.structures.find("B21")); }},
        {"tables that are longer than the entry point says", 3,
         [=](Tables& tables) { changeEntryPoint(tables, 22, 20); }},
        {"a wrong signature of the entry point", 4, [=](Tables& tables) { changeEntryPoint(tables, 0, '-'); }},
        {"a wrong second signature of the entry point", 4, [=](Tables& tables) { changeEntryPoint(tables, 16, '-'); }},
        {"a wrong checksum", 5, [](Tables& tables) { ++tables.entryPoint[8]; }},
        {"a wrong second checksum", 5, [](Tables& tables) { ++tables.entryPoint[21], --tables.entryPoint[4]; }},
        {"an entry point whose length is 0", 5, [=](Tables& tables) { changeEntryPoint(tables, 5, 0); }},
        {"an incomplete entry point", 5, [](Tables& tables) { tables.entryPoint.resize(20); }},
    };
    // The serial number "B21" also marks the place where one case cuts the structures, in the
    // middle of the texts.
    Machine::current().start(Json::parse(R"({"smbios": {"system": {"productName": "A", "serialNumber": "B21"}}})"));
    auto const validTables = readTables();
    SmBios smBios{Logger()};
    for (auto const& testCase : cases) {
        // Each case damages a fresh copy, so damage doesn't add up across cases.
        auto tables = validTables;
        testCase.damage(tables);
        // Scanning valid tables first fills the same SmBios object, so the last check of the loop
        // proves that a failed scan drops the earlier records.
        writeTables(validTables);
        EXPECT_EQ(smBios.scan(), 0);
        writeTables(tables);
        EXPECT_EQ(smBios.scan(), testCase.result) << testCase.description;
        EXPECT_EQ(smBios.getDmiSystem() != nullptr, testCase.result == 0) << testCase.description;
    }
    // An earlier case left the entry point file empty, whereas here it doesn't exist. Both must
    // give 1.
    std::filesystem::remove(host::resolvePath(entryPointFile));
    EXPECT_EQ(smBios.scan(), 1);
}

TEST(SmBiosTest, ReadsTablesWith64BitEntryPoint)
{
    Machine::current().start(Json::parse(R"({"smbios": {"system": {"serialNumber": "S1"}}})"));
    auto tables = readTables();
    // The length 24 is passed because the literal contains zeros, at the first of which the string
    // would otherwise end. The byte 0x18 is the same length, and FF FF 00 00 is a maximum size of
    // 65535 for the tables, not their exact size.
    std::string entryPoint("_SM3_\0\x18\x03\x02\0\x01\0\xFF\xFF\0\0\0\0\0\0\0\0\0\0", 24);
    // The checksum byte is still 0 here, so it doesn't disturb the sum over the whole string.
    entryPoint[5] = getChecksum(entryPoint);
    writeTables({entryPoint, tables.structures + "these bytes after the last structure are ignored"});
    SmBios smBios{Logger()};
    ASSERT_EQ(smBios.scan(), 0);
    EXPECT_EQ(smBios.getDmiSystem()->serialNumber, "S1");

    // Raises a byte from 2 to 3 without updating the checksum, so the sum is no longer 0.
    ++entryPoint[8];
    writeTables({entryPoint, tables.structures});
    EXPECT_EQ(smBios.scan(), 5);
}
