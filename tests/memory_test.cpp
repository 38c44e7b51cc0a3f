// Tests of the memory provider. The plug-in of the base server provider is loaded, too, because it publishes the
// computer system with which the memory is associated.
#include "NoThreads.h"
#include "ProviderTest.h"

#include <Clock.h>
#include <hostTime.h>

#include <atomic>
#include <thread>

using machine::Json;
using testing::HasSubstr;

namespace {

// Makes the functions of the fixture ProviderTest available in tests that don't use TEST_F. Such a test can create
// several simulated servers, one after another.
class MemoryServer : public ProviderTest {
public:
    // The template parameter accepts what the tests pass: a parsed description or the name of a
    // machine file such as "rack-server.json". Either one goes on to the fixture's constructor
    // unchanged, together with the name of the provider under test.
    explicit MemoryServer(auto const& machine) : ProviderTest("ZMVMemory", machine) {}
    using ProviderTest::countAssociatedInstances;
    using ProviderTest::enumerate;
    using ProviderTest::getChangedInstanceCounts;
    using ProviderTest::getPath;
    using ProviderTest::runPassAndGetEvents;
    using ProviderTest::server;

private:
    // GoogleTest declares this function as pure virtual, so the class needs a body for it before a
    // test can create an object. It stays empty because the tests call the member functions
    // directly.
    void TestBody() override {}
};

// The tests fill this type with positional braces, so the order of the fields matters: {0, 2, 1,
// 8192} is socket 2 of processor 1 on board 0, with a module of 8192 MB.
struct Socket {
    int board; // 255: the system board
    int number;
    int processor; // 0: the socket belongs to no processor
    int megabytes; // size of the memory module; 0: the socket is empty
};

// Returns the description of an x86 server with the given memory sockets. `otherFields` contains further fields of the
// description as JSON.
Json makeDescription(std::initializer_list<Socket> sockets, char const* otherFields)
{
    // Handle 99 is the memory array to which every device refers below through
    // `physMemoryArrayHandle`. Changing one of the two numbers means changing the other.
    auto description = Json::parse(R"({"host": {"name": "srv1", "system": {"machine": "x86_64"}}, "bmc": {},
        "smbios": {"physMemoryArrays": {"handle": 99, "location": 3, "use": 3}}})");
    // A merge patch combines nested objects instead of replacing them. A test can therefore pass
    // {"smbios": {"vmt64Info": {}}} and still keep `physMemoryArrays`. A field with the value null
    // would be removed.
    description.merge_patch(Json::parse(otherFields));
    // The handle links the two tables: socket n of the list gets handle n in `memoryDevices` and
    // the same number as `type17Handle` in `dimmLocations`.
    for (int handle = 1; auto const& [board, number, processor, megabytes] : sockets) {
        Json device = {{"handle", handle}, {"physMemoryArrayHandle", 99}, {"formFactor", 9}, {"memoryType", 24}};
        // An empty socket still gets a device record and a location, but no size, speed or type
        // details. That is how the description tells an empty socket from one that doesn't exist.
        if (megabytes > 0)
            device.update({{"size", megabytes}, {"speed", 1333}, {"memoryTypeDetails", 0x2000}});
        // The first `push_back` turns the missing value, which is null, into an array, so the
        // description needs no empty arrays beforehand.
        description["smbios"]["memoryDevices"].push_back(device);
        // The handle is incremented here, after the device record has used it. Incrementing it
        // earlier would give the two records of a socket different handles.
        description["smbios"]["dimmLocations"].push_back({{"type17Handle", handle++},
                                                          {"boardNumber", board},
                                                          {"dimmNumber", number},
                                                          {"processorNumber", processor}});
    }
    return description;
}

// Time that is added to the monotonic clock of the host. It is atomic because a test changes it
// while other threads may be asking for the time.
std::atomic<std::chrono::minutes> hangDuration{};

} // namespace

// Replaces the function of the library ZMVHost. The thread that reads the memory uses another clock, so it keeps
// sleeping if a test changes `hangDuration`.
std::chrono::milliseconds host::getMonotonicMilliseconds()
{
    // The time is the simulated clock plus the offset. Raising the offset from 0 to 6 minutes
    // makes everything stamped before look six minutes older, while the simulated clock itself
    // doesn't move.
    return std::chrono::duration_cast<std::chrono::milliseconds>(machine::Clock::current().now() + hangDuration.load());
}

// Three of the four sockets hold a module of 4096 MB, so the expected values can show whether the
// provider counts sockets or modules. Most classes are compared in full, so a new, missing or
// reordered property makes the test fail.
TEST(MemoryTest, PublishesMemoryOnSystemBoardWithAllProperties)
{
    // The sockets have board number 255, but the state of their modules is stored under board "0".
    // The instances use 0 as well, as in the tag "VRT:ZMV_MemoryBoard:0".
    MemoryServer memory(makeDescription({{255, 1, 0, 4096}, {255, 2, 0, 4096}, {255, 3, 0, 4096}, {255, 4, 0, 0}}, R"({
        "host": {"files": {"/dev/vrtvmt": ""}}, "smbios": {"vmt64Info": {}},
        "memory": {"status": 0, "mode": 1, "configuredMode": 1, "capabilities": 1, "modules": {"0": {
            "1": {"present": true, "inUse": true}, "2": {"present": true, "inUse": true},
            "3": {"present": true, "inUse": true}, "4": {}}}}})"));
    // The summary groups the classes by their number of instances. Modules appear three times and
    // sockets four times, because the empty socket is published, too. The collection has four
    // members: one board and three modules.
    EXPECT_EQ(memory.getChangedInstanceCounts(),
              "1 AutoStartMemory Memory MemoryBoard MemoryBoardSlot MemoryBoardSlotLocation MemoryCollection "
              "MemoryRedundancySet SystemMemory SystemMemoryBoard SystemMemoryBoardSlot MemoryBoardInSlot "
              "MemoryBoardSlotElementLocation HostedMemoryRedundancySet MemberOfMemoryRedundancySet "
              "HostedMemoryCollection, 3 MemoryModule SystemMemoryModule MemoryModuleOnBoard MemoryModuleInSlot "
              "RealizesMemoryModule, 4 MemoryModuleSlot MemoryModuleSlotLocation MemoryModuleSlotOnBoard "
              "MemoryModuleSlotElementLocation MemberOfMemoryCollection");
    EXPECT_EQ(memory.enumerate("ZMV_AutoStartMemory"), R"(instance of ZMV_AutoStartMemory {
    ProviderName = "ZMVMemory";
    WorkerMethodNameSpace = "root/vrt";
    WorkerPollInterval = 30;
    WorkerPollIntervalStagger = 6;
    ProviderStartedHostname = "srv1";
};
)");
    // A block is one byte, so three modules of 4096 MB make 12288 * 1048576 = 12884901888 blocks.
    // The ending address counts kilobytes instead: 12288 * 1024 - 1 = 12582911.
    EXPECT_EQ(memory.enumerate("ZMV_Memory"), R"(instance of ZMV_Memory {
    CreationClassName = "ZMV_Memory";
    SystemCreationClassName = "ZMV_ComputerSystem";
    SystemName = "srv1";
    DeviceID = "VRT:ZMV_Memory:000";
    ElementName = "System Memory";
    Name = "System Memory";
    Caption = "System Memory";
    Purpose = "System Memory";
    Description = "Logical system memory";
    EnabledState = 5;
    RequestedState = 12;
    EnabledDefault = 2;
    Access = 3;
    BlockSize = 1;
    ConsumableBlocks = 12884901888;
    NumberOfBlocks = 12884901888;
    StartingAddress = 0;
    EndingAddress = 12582911;
    Primordial = true;
    SequentialAccess = false;
    Volatile = true;
    HealthState = 5;
    OperationalStatus = {2};
    StatusDescriptions = {"System memory status: OK"};
};
)");
    // `NumberOfSockets` includes the empty socket, whereas `TotalMemory` is the sum of the three
    // modules in megabytes. Without mirroring, the available memory equals the total.
    EXPECT_EQ(memory.enumerate("ZMV_MemoryBoard"), R"(instance of ZMV_MemoryBoard {
    CreationClassName = "ZMV_MemoryBoard";
    Tag = "VRT:ZMV_MemoryBoard:0";
    Name = "Physical Memory System Mainboard";
    Caption = "Physical Memory System Mainboard";
    ElementName = "Physical Memory System Mainboard";
    Description = "Physical Memory System Mainboard";
    VendorCompatibilityStrings = {"VRT:MemoryBoard"};
    HostingBoard = true;
    Locked = 2;
    NumberOfSockets = 4;
    RemovalConditions = 2;
    PackageType = 9;
    TotalMemory = 12288;
    AvailableMemory = 12288;
    HealthState = 5;
    OperationalStatus = {2};
    StatusDescriptions = {"Memory board status: OK"};
};
)");
    EXPECT_EQ(memory.enumerate("ZMV_MemoryBoardSlot"), R"(instance of ZMV_MemoryBoardSlot {
    CreationClassName = "ZMV_MemoryBoardSlot";
    Tag = "VRT:ZMV_MemoryBoardSlot:0";
    Number = 0;
    Name = "Memory Board Slot System Mainboard";
    Caption = "Memory Board Slot System Mainboard";
    ElementName = "Memory Board Slot System Mainboard";
    Description = "Memory Board Slot System Mainboard";
    ConnectorDescription = "Memory Board Slot System Mainboard";
    OtherIdentifyingInfo = "Memory Board Slot System Mainboard";
    ConnectorLayout = 1;
    ConnectorGender = 3;
    SupportsHotPlug = false;
    HealthState = 5;
    OperationalStatus = {2};
    StatusDescriptions = {"Memory board slot status: OK"};
};
)");
    EXPECT_EQ(memory.enumerate("ZMV_MemoryBoardSlotLocation"), R"(instance of ZMV_MemoryBoardSlotLocation {
    Name = "VRT:ZMV_MemoryBoardSlotLocation:0";
    PhysicalPosition = "7A-FF-FF-00-FF-FF-FF-FF";
    Caption = "Memory Board Slot Location System Mainboard";
    ElementName = "Memory Board Slot Location System Mainboard";
    Description = "Memory Board Slot Location System Mainboard";
    ElementLocationTag = "7A-FF-FF-00-FF-FF-FF-FF";
    ElementLocationTagDesc = 9;
    LocationInformation = {"0"};
    LocationInfoDesc = {1};
};
)");
    // The capacity is in bytes: 4096 * 1048576 = 4294967296. Texts that the description doesn't
    // contain are published as "unavailable". The form factor 9 of the description becomes 8 here,
    // but the memory type 24 is passed on unchanged.
    EXPECT_EQ(getFirstInstance(memory.enumerate("ZMV_MemoryModule")), R"(instance of ZMV_MemoryModule {
    CreationClassName = "ZMV_MemoryModule";
    Tag = "VRT:ZMV_MemoryModule:0-01";
    Name = "Physical Memory Module Socket=01 on System Mainboard";
    Caption = "Physical Memory Module Socket=01 on System Mainboard";
    Description = "Physical Memory Module Socket=01 on System Mainboard";
    ElementName = "Physical Memory Module Socket=01 on System Mainboard";
    FormFactor = 8;
    MaxMemorySpeed = 1333;
    IsSpeedInMhz = true;
    Speed = 0;
    Type = 0;
    MinimumVoltage = 0;
    Ranks = 0;
    Technology = 7;
    BankLabel = "unavailable";
    Model = "unavailable";
    SerialNumber = "unavailable";
    PartNumber = "unavailable";
    Manufacturer = "unavailable";
    InterleavePosition = 0;
    PositionInRow = 0;
    SKU = "unavailable";
    Capacity = 4294967296;
    DataWidth = 0;
    TotalWidth = 0;
    RemovalConditions = 3;
    MemoryType = 24;
    HealthState = 5;
    OperationalStatus = {2};
    StatusDescriptions = {"Memory module status: OK"};
};
)");
    // The tag consists of the board and the socket with two digits, "0-01", and matches the tag of
    // the module in this socket. `Number` has no leading zero.
    EXPECT_EQ(getFirstInstance(memory.enumerate("ZMV_MemoryModuleSlot")), R"(instance of ZMV_MemoryModuleSlot {
    CreationClassName = "ZMV_MemoryModuleSlot";
    Tag = "VRT:ZMV_MemoryModuleSlot:0-01";
    Name = "Memory Module Socket=01 on System Mainboard";
    Caption = "Memory Module Socket=01 on System Mainboard";
    ElementName = "Memory Module Socket=01 on System Mainboard";
    Description = "Memory Module Socket=01 on System Mainboard";
    ConnectorDescription = "Memory Module Socket=01 on System Mainboard";
    Number = 1;
    ConnectorGender = 3;
    ConnectorLayout = 1;
    HealthState = 5;
    OperationalStatus = {2};
    StatusDescriptions = {"Memory module slot status: OK"};
};
)");
    // The location names the socket first and the board second. The codes in `LocationInfoDesc`
    // follow the same order: 5 belongs to socket "01", and 1 belongs to board "0", as in the
    // location of the board slot.
    EXPECT_EQ(getFirstInstance(memory.enumerate("ZMV_MemoryModuleSlotLocation")),
              R"(instance of ZMV_MemoryModuleSlotLocation {
    Name = "VRT:ZMV_MemoryModuleSlotLocation:0-01";
    PhysicalPosition = "79-FF-01-00-FF-FF-FF-FF";
    Caption = "Memory Module Socket Location Socket=01 on System Mainboard";
    ElementName = "Memory Module Socket Location Socket=01 on System Mainboard";
    Description = "Memory Module Socket Location Socket=01 on System Mainboard";
    ElementLocationTag = "79-FF-01-00-FF-FF-FF-FF";
    ElementLocationTagDesc = 8;
    LocationInformation = {"01", "0"};
    LocationInfoDesc = {5, 1};
};
)");
    EXPECT_EQ(memory.enumerate("ZMV_MemoryCollection"), R"(instance of ZMV_MemoryCollection {
    InstanceID = "VRT:ZMV_MemoryCollection:001";
    Caption = "Memory Collection";
    ElementName = "Memory Collection";
    Description = "Physical memory collection";
    GroupOperationalStatus = {2};
    GroupStatusDescriptions = {"Memory collection status: OK"};
};
)");
    // The operating speed equals the speed that `makeDescription` gives to each module. Advanced
    // ECC is published as type 1 with its name in `OtherTypeOfSet`; mirroring has its own type and
    // needs no name, as the next test shows.
    EXPECT_EQ(memory.enumerate("ZMV_MemoryRedundancySet"), R"(instance of ZMV_MemoryRedundancySet {
    InstanceID = "VRT:ZMV_MemoryRedundancySet:001";
    Caption = "Memory Redundancy Set";
    ElementName = "Memory Redundancy Set";
    Description = "Memory Redundancy Set for Layered Memory Guard";
    OperatingSpeed = 1333;
    AvailableMemory = 12288;
    TotalMemory = 12288;
    ConfigurationsAvailable = {"Advanced ECC", "Online Spare"};
    TargetConfiguration = "Advanced ECC";
    RedundancyStatus = 2;
    CurrentConfiguration = "Advanced ECC";
    TypeOfSet = {1};
    OtherTypeOfSet = {"Advanced ECC"};
    OperatingVoltage = 0;
};
)");
}

// The suite reads the state of this memory through the management processor.
TEST(MemoryTest, PublishesMirroredMemoryOfTwoProcessors)
{
    // All four sockets have board number 0, and their socket numbers repeat. Only the processor
    // tells them apart, so the state of the modules is stored under the processor numbers "1" and
    // "2", and the provider publishes one board for each processor.
    MemoryServer memory(makeDescription({{0, 1, 1, 8192}, {0, 2, 1, 8192}, {0, 1, 2, 8192}, {0, 2, 2, 8192}}, R"({
        "bmc": {"sensors": {"Errors": {"kind": "memory", "oem": {}}},
                "variables": {"XRHIVMT": "00 00 08 00 08 00 08"}},
        "mp": {}, "smbios": {"featureSupport": {"flags": 1}},
        "memory": {"status": 2, "modules": {
            "1": {"1": {"present": true, "inUse": true, "redundant": true},
                  "2": {"present": true, "inUse": true, "redundant": true}},
            "2": {"1": {"present": true, "inUse": true, "redundant": true},
                  "2": {"present": true, "inUse": true, "redundant": true}}}}})"));
    // The collection has six members, namely two boards and four modules. The redundancy set has
    // two members because it contains only the boards.
    EXPECT_EQ(memory.getChangedInstanceCounts(),
              "1 AutoStartMemory Memory MemoryCollection MemoryRedundancySet SystemMemory HostedMemoryRedundancySet "
              "HostedMemoryCollection, 2 MemoryBoard MemoryBoardSlot MemoryBoardSlotLocation SystemMemoryBoard "
              "SystemMemoryBoardSlot MemoryBoardInSlot MemoryBoardSlotElementLocation MemberOfMemoryRedundancySet, 4 "
              "MemoryModule MemoryModuleSlot MemoryModuleSlotLocation SystemMemoryModule MemoryModuleSlotOnBoard "
              "MemoryModuleOnBoard MemoryModuleInSlot MemoryModuleSlotElementLocation RealizesMemoryModule, 6 "
              "MemberOfMemoryCollection");
    // Each board has two modules of 8192 MB, 16384 MB in total. Half of it holds the mirrored
    // copy, so 8192 MB are available.
    EXPECT_EQ(selectProperties({"HostingBoard", "Locked", "RemovalConditions", "TotalMemory", "AvailableMemory"},
                               getFirstInstance(memory.enumerate("ZMV_MemoryBoard"))),
              "HostingBoard = false;\nLocked = 3;\nRemovalConditions = 3;\nTotalMemory = 16384;\n"
              "AvailableMemory = 8192;\n");
    // `OtherTypeOfSet` is requested although the expected text lacks it. A property that an
    // instance doesn't have is left out of the result, so this checks that the property isn't
    // published for mirrored memory.
    EXPECT_EQ(selectProperties({"AvailableMemory", "TotalMemory", "ConfigurationsAvailable", "TargetConfiguration",
                                "RedundancyStatus", "CurrentConfiguration", "TypeOfSet", "OtherTypeOfSet"},
                               memory.enumerate("ZMV_MemoryRedundancySet")),
              "AvailableMemory = 16384;\nTotalMemory = 32768;\n"
              "ConfigurationsAvailable = {\"Advanced ECC\", \"Mirrored\"};\nTargetConfiguration = \"Mirrored\";\n"
              "RedundancyStatus = 2;\nCurrentConfiguration = \"Mirrored\";\nTypeOfSet = {3};\n");
    // The size includes the mirrored copy: 32768 * 1048576 = 34359738368 bytes, although the
    // redundancy set reports only 16384 MB as available.
    EXPECT_THAT(memory.enumerate("ZMV_Memory"), HasSubstr("NumberOfBlocks = 34359738368;"));
    // Boards that belong to a processor have another kind of location than the system board, for
    // which the first test expects 9.
    EXPECT_THAT(memory.enumerate("ZMV_MemoryBoardSlotLocation"), HasSubstr("ElementLocationTagDesc = 13;"));
}

// The description has neither a state of the memory nor a management processor. The provider has
// to get the boards, sockets and modules from the SMBIOS tables alone.
TEST(MemoryTest, PublishesMemoryFromSmbiosTablesIfItsStateCantBeRead)
{
    MemoryServer memory(makeDescription({{255, 1, 1, 8192},
                                         {255, 2, 1, 0},
                                         {255, 3, 1, 0},
                                         {255, 4, 1, 0},
                                         {255, 1, 2, 8192},
                                         {255, 2, 2, 0},
                                         {255, 3, 2, 0},
                                         {255, 4, 2, 0}},
                                        "{}"));
    // Processors 1 and 2 split the sockets into two boards, even though all of them have board
    // number 255. There is no redundancy set, because nothing tells the provider how the memory is
    // protected. The four members of the collection are two boards and two modules.
    EXPECT_EQ(memory.getChangedInstanceCounts(),
              "1 AutoStartMemory Memory MemoryCollection SystemMemory HostedMemoryCollection, 2 MemoryBoard "
              "MemoryBoardSlot MemoryBoardSlotLocation MemoryModule SystemMemoryBoard SystemMemoryBoardSlot "
              "SystemMemoryModule MemoryBoardInSlot MemoryBoardSlotElementLocation MemoryModuleOnBoard "
              "MemoryModuleInSlot RealizesMemoryModule, 4 MemberOfMemoryCollection, 8 MemoryModuleSlot "
              "MemoryModuleSlotLocation MemoryModuleSlotOnBoard MemoryModuleSlotElementLocation");
    // The values of `Locked` and `RemovalConditions` differ from those in both tests above, where
    // the state could be read. The size needs only the tables and is still published.
    EXPECT_EQ(selectProperties({"Locked", "RemovalConditions", "TotalMemory"},
                               getFirstInstance(memory.enumerate("ZMV_MemoryBoard"))),
              "Locked = 1;\nRemovalConditions = 0;\nTotalMemory = 8192;\n");
    EXPECT_EQ(selectProperties({"NumberOfBlocks", "EndingAddress"}, memory.enumerate("ZMV_Memory")),
              "NumberOfBlocks = 17179869184;\nEndingAddress = 16776192;\n");
    memory.server("subscribe");
    // The simulated time covers more than two of the two-minute checks, so a failure that recurs
    // at each check would have had time to cause an alert.
    memory.server("wait 300");
    EXPECT_EQ(memory.runPassAndGetEvents(), "");
}

// One description has no SMBIOS tables at all, and the other one has tables without memory.
// Neither may degrade the server.
TEST(MemoryTest, KeepsStatusOfServerOkIfNoMemoryIsReported)
{
    for (auto const* description :
         {R"({"host": {"name": "srv1"}})", R"({"host": {"name": "srv1"}, "smbios": {"bios": {}}})"}) {
        MemoryServer memory(Json::parse(description));
        EXPECT_EQ(memory.runPassAndGetEvents(), "");
        // The leading space keeps the text from matching `GroupOperationalStatus`. The single
        // value 2 also shows that the memory adds no status of its own; with memory, the server
        // has two values.
        EXPECT_THAT(memory.enumerate("ZMV_ComputerSystem"), HasSubstr(" OperationalStatus = {2};")) << description;
    }
}

namespace {

// The SMBIOS tables of this server contain one memory module. Its BMC has the inventory records of two memory modules.
Json const ia64Server = Json::parse(R"({
    "host": {"name": "srv1", "system": {"machine": "ia64"}},
    "smbios": {"physMemoryArrays": {"handle": 9, "use": 3},
               "memoryDevices": {"physMemoryArrayHandle": 9, "deviceLocator": "Board 1, DIMM 0A", "size": 2048,
                                 "formFactor": 9}},
    "bmc": {"frus": {"DIMM 0A": {"entity": 32, "location": "74-FF-0A-01", "memoryKind": 2, "megabytes": 2048},
                     "DIMM 0B": {"entity": 32, "location": "74-FF-0B-01", "memoryKind": 2, "megabytes": 1024}}}
    })");

} // namespace

// The tables know only DIMM 0A, and the BMC adds DIMM 0B. The expected results differ by class:
// two sockets, but one module.
TEST(MemoryTest, CombinesSmbiosTablesAndInventoryRecordsOfIa64Server)
{
    MemoryServer memory(ia64Server);
    // The comma and the number belong to the expected text, so the classes must stand at the start
    // of the group with two instances. The two members of the collection are the board and the
    // module 0A.
    EXPECT_THAT(memory.getChangedInstanceCounts(),
                HasSubstr(", 2 MemoryModuleSlot MemoryModuleSlotLocation MemoryModuleSlotOnBoard "
                          "MemoryModuleSlotElementLocation MemberOfMemoryCollection"));
    // The tag "1-0A" corresponds to board 1 and DIMM 0A in the device locator, which itself
    // appears as the bank label. The capacity is 2048 * 1048576 = 2147483648 bytes.
    EXPECT_EQ(selectProperties({"Tag", "BankLabel", "Capacity"}, memory.enumerate("ZMV_MemoryModule")),
              "Tag = \"VRT:ZMV_MemoryModule:1-0A\";\nBankLabel = \"Board 1, DIMM 0A\";\nCapacity = 2147483648;\n");
    // The logical memory includes the module that only the BMC knows: (2048 + 1024) * 1048576 =
    // 3221225472 bytes.
    EXPECT_THAT(memory.enumerate("ZMV_Memory"), HasSubstr("NumberOfBlocks = 3221225472;"));
}

TEST(MemoryTest, AddsMissingSocketsOfIa64ServerOnceBmcResponds)
{
    auto const isOk = HasSubstr("GroupOperationalStatus = {2};");
    // In the first case, the BMC can't be opened at all. In the second case, it responds, but the
    // record of DIMM 0B can't be read. Both leave the provider with the socket from the SMBIOS
    // tables.
    for (auto const* failures : {R"({"BMC_open": {"98": 5}})", R"({"BMC_FRU_read": {"DIMM 0B": 5}})"}) {
        SCOPED_TRACE(failures);
        // The shared description is constant, so each round adds its failures to a copy.
        auto description = ia64Server;
        description["failures"] = Json::parse(failures);
        MemoryServer memory(description);
        EXPECT_EQ(countOccurrences("instance of", memory.enumerate("ZMV_MemoryModuleSlot")), 1);
        EXPECT_THAT(memory.enumerate("ZMV_Memory"), HasSubstr("NumberOfBlocks = 2147483648;"));
        // The test accepts any status except OK, because the list of sockets is known to be
        // incomplete at this point.
        EXPECT_THAT(memory.enumerate("ZMV_MemoryCollection"), Not(isOk));
        memory.server("set /failures {}");
        // A single pass after the BMC has recovered must be enough to add the socket and its 1024
        // MB, without restarting the provider.
        memory.server("pass ZMVMemory");
        EXPECT_EQ(countOccurrences("instance of", memory.enumerate("ZMV_MemoryModuleSlot")), 2);
        EXPECT_THAT(memory.enumerate("ZMV_Memory"), HasSubstr("NumberOfBlocks = 3221225472;"));
        EXPECT_THAT(memory.enumerate("ZMV_MemoryCollection"), isOk);
    }
}

// The SMBIOS tables of this server contain no memory modules, so the provider needs the inventory records of the BMC.
// In each pass, only one of the two records can be read.
TEST(MemoryTest, KeepsModuleWhoseInventoryRecordCantBeReadAgain)
{
    auto description = ia64Server;
    description["smbios"].erase("memoryDevices");
    // The asterisk makes all records unreadable, so the provider starts without any module and
    // with an unknown status, which is 0.
    description["failures"] = Json::parse(R"({"BMC_FRU_read": {"*": 5}})");
    MemoryServer memory(description);
    EXPECT_EQ(memory.enumerate("ZMV_MemoryModule"), "");
    EXPECT_THAT(memory.enumerate("ZMV_MemoryCollection"), HasSubstr("GroupOperationalStatus = {0};"));
    // The first pass can read only DIMM 0B, and the second pass only DIMM 0A. Finding both at the
    // end proves that the second pass kept the module from the first one.
    for (auto const* unreadableRecord : {"DIMM 0A", "DIMM 0B"}) {
        // This replaces the whole list of failures, including the asterisk or the record from the
        // previous round, so exactly one record is unreadable in each pass.
        memory.server("set /failures/BMC_FRU_read '{\"" + std::string(unreadableRecord) + "\": 5}'");
        memory.server("pass ZMVMemory");
    }
    EXPECT_EQ(countOccurrences("instance of", memory.enumerate("ZMV_MemoryModule")), 2);
    // The status is OK although DIMM 0B was unreadable in the last pass: a record that has been
    // read once is sufficient.
    EXPECT_THAT(memory.enumerate("ZMV_MemoryCollection"), HasSubstr("GroupOperationalStatus = {2};"));
}

TEST(MemoryTest, AssociatesMemoryWithItsPartsAndServer)
{
    MemoryServer memory("rack-server.json");
    // Each text lists the classes at the other end of the associations with their number of
    // instances. The numbers must agree with each other: two boards with four modules each make
    // the eight modules of the collection and of the logical memory.
    std::pair<char const*, char const*> const cases[] = {
        {"ZMV_MemoryCollection", "1 ComputerSystem, 2 MemoryBoard, 8 MemoryModule"},
        {"ZMV_MemoryRedundancySet", "1 ComputerSystem, 2 MemoryBoard"},
        {"ZMV_Memory", "1 ComputerSystem, 8 MemoryModule"},
        {"ZMV_MemoryBoard", "1 ComputerSystemChassis, 1 MemoryBoardSlot, 1 MemoryCollection, 4 MemoryModule, "
                            "6 MemoryModuleSlot, 1 MemoryRedundancySet"},
        {"ZMV_MemoryBoardSlot", "1 ComputerSystemChassis, 1 MemoryBoard, 1 MemoryBoardSlotLocation"},
        {"ZMV_MemoryModule",
         "1 ComputerSystemChassis, 1 Memory, 1 MemoryBoard, 1 MemoryCollection, 1 MemoryModuleSlot"},
        {"ZMV_MemoryModuleSlot", "1 MemoryBoard, 1 MemoryModule, 1 MemoryModuleSlotLocation"},
    };
    for (auto const& [className, associated] : cases)
        EXPECT_EQ(memory.countAssociatedInstances(memory.getPath(className)), associated) << className;
    // The method can be invoked, but it returns 1 instead of 0, the value for success, as the
    // state of the memory can't be changed by a client.
    EXPECT_EQ(memory.server("invoke " + memory.getPath("ZMV_Memory") + " RequestStateChange"), "return = 1;\n");
}

// The steps build on each other: a fault before a client subscribes, the alerts after it has
// subscribed, a fault on the other board, its repair, and a second fault of the same module.
TEST(MemoryTest, SendsAlertForEachDegradedBoardAndModule)
{
    MemoryServer memory("rack-server.json");
    auto& server = memory.server;
    // This changes only the simulated module. The tests follow it with a new error count, since
    // that is what the provider gets to see of the change.
    auto const setFault = [&](char const* module, int code) {
        server(std::string("set /memory/modules/") + module + "/fault " + std::to_string(code));
    };
    // The calls pass rising numbers (1, 3, 4, 5), so that each step presents a new sensor value.
    // The wait covers the two-minute interval at which the memory is checked.
    auto const setErrorCountAndWait = [&](int errors) {
        server("set '/bmc/sensors/Memory Errors/value' " + std::to_string(errors));
        server("wait 120");
    };
    EXPECT_EQ(memory.runPassAndGetEvents(), "");
    setFault("2/3", 1);
    setErrorCountAndWait(1);
    EXPECT_EQ(memory.runPassAndGetEvents(), "") << "no client has subscribed to alerts";

    server("subscribe");
    // The pass and the query for alerts are separate here because the test needs the full text of
    // the alerts, not just their summary.
    server("pass ZMVMemory");
    auto const alerts = server("alerts");
    // The alert for the board comes first and has no trap; the one for the module has trap 6056.
    // The fault happened before the client subscribed, but the alerts aren't lost: the first pass
    // after the subscription sends them.
    EXPECT_EQ(summarizeEvents(alerts), "2, 1 trap 6056 flags 12");
    // The alert without a trap has "-1" as its first identifier. In the other one, the identifiers
    // of the module's values end in 2.3, which is board 2 and module 3, and the identifier of the
    // system ID has no such index.
    EXPECT_EQ(selectProperties({"Description", "tlvHeResMemBoardIndex", "tlvHeResMemModuleIndex",
                                "tlvHeResMemModuleSparePartNo", "tlvSiMemModuleSize", "tlvSiServerSystemId",
                                "IndicationOIDs"},
                               alerts),
              R"--(Description = "A memory board has an error. (Physical Memory MemoryBoard=2)";
IndicationOIDs = {"-1", NULL, NULL, NULL, NULL, NULL, NULL, NULL};
Description = "A memory module has failed or is predicted to fail.(Physical Memory Module Socket=03 on MemoryBoard=2)";
tlvHeResMemBoardIndex = 2;
tlvHeResMemModuleIndex = 3;
tlvHeResMemModuleSparePartNo = "";
tlvSiMemModuleSize = 8388608;
tlvSiServerSystemId = "R24G2";
IndicationOIDs = {"1.3.6.1.4.1.32473.0.6056", "", "", "1.3.6.1.4.1.32473.6.2.14.11.1.1.2.3", "1.3.6.1.4.1.32473.6.2.14.11.1.2.2.3", "1.3.6.1.4.1.32473.6.2.14.11.1.3.2.3", "1.3.6.1.4.1.32473.2.2.4.5.1.3.2.3", "1.3.6.1.4.1.32473.2.2.4.17"};
)--");
    EXPECT_THAT(memory.enumerate("ZMV_MemoryCollection"), HasSubstr("GroupOperationalStatus = {3};"));
    // The server names the classes that contribute to its status, so a client can trace the
    // degraded server to its memory.
    EXPECT_THAT(memory.enumerate("ZMV_ComputerSystem"),
                HasSubstr("OperationalStatusClassNames = {\"ZMV_ComputerSystem\", \"ZMV_MemoryCollection\"};"));

    setFault("1/1", 2);
    setErrorCountAndWait(3);
    EXPECT_EQ(memory.runPassAndGetEvents(), "2, 1 trap 6056 flags 12") << "the other board is degraded, too";
    setFault("1/1", 0);
    setErrorCountAndWait(4);
    // A repaired module causes no alert, neither for itself nor for its board.
    EXPECT_EQ(memory.runPassAndGetEvents(), "");
    setFault("1/1", 1);
    setErrorCountAndWait(5);
    EXPECT_EQ(memory.runPassAndGetEvents(), "1 trap 6056 flags 12")
        << "the board stays degraded until the suite is restarted";
}

// If the thread that reads the memory can't be started, the pass fails. A later pass has to make
// up for it, and the subscription from before the failure must still work.
TEST(MemoryTest, SendsAlertsEvenIfNoThreadCouldBeStartedAtFirst)
{
    MemoryServer memory("rack-server.json");
    memory.server("subscribe");
    {
        // The inner block limits the lifetime of this object to the failing pass. The next pass
        // must run after its destruction so that it can start threads again.
        NoThreads const noThreads;
        EXPECT_THAT(memory.server("pass ZMVMemory"), testing::StartsWith("error 100"));
    }
    // The recovered pass sees healthy memory and sends nothing. It has to come before the fault,
    // because the provider sends no alert for the board if the module has failed before the start.
    EXPECT_EQ(memory.runPassAndGetEvents(), "");
    memory.server("set /memory/modules/2/3/fault 1");
    memory.server("set '/bmc/sensors/Memory Errors/value' 1");
    memory.server("wait 120");
    EXPECT_EQ(memory.runPassAndGetEvents(), "2, 1 trap 6056 flags 12");
}

// The suite reads the state of the memory from the server's ROM. In this test, the ROM hangs for six minutes.
TEST(MemoryTest, PublishesUnknownStatusIfMemoryHasNotBeenReadForFiveMinutes)
{
    MemoryServer memory("blade-server.json");
    // The status of the server combines both providers, so both need a pass before it is read. The
    // events of the pass don't matter here and are dropped.
    auto const getStatusAfterPass = [&] {
        memory.server("pass ZMVBaseServer");
        memory.runPassAndGetEvents();
        return selectProperties({"OperationalStatus"}, memory.enumerate("ZMV_ComputerSystem"));
    };
    EXPECT_EQ(getStatusAfterPass(), "OperationalStatus = {2, 2};\n") << "of the server and its memory";
    // The thread must have finished its reading and be asleep before the time jumps. Otherwise it
    // could still complete a reading after the jump, which would then look recent.
    memory.server("wait 1"); // until the thread that reads the memory sleeps
    // Six minutes exceed the limit of five. The simulated clock stands still, so the sleeping
    // thread doesn't wake up, and the last reading becomes outdated.
    hangDuration = std::chrono::minutes(6);
    EXPECT_EQ(getStatusAfterPass(), "OperationalStatus = {0, 0};\n");
    // The offset isn't taken back. Waiting wakes the thread, and its next reading takes place in
    // the shifted time, so it is recent again.
    memory.server("wait 120"); // the ROM responds again
    EXPECT_EQ(getStatusAfterPass(), "OperationalStatus = {2, 2};\n");
}

TEST(MemoryTest, SendsAlertsWhenMirroringIsLostAndRestored)
{
    MemoryServer memory("blade-server.json");
    auto& server = memory.server;
    server("subscribe");
    EXPECT_EQ(memory.runPassAndGetEvents(), "");
    server("set /memory/status 2");
    // The hyphen at the end of the path appends the event to the list. It names a module, but no
    // fault is set for that module, so the test expects no alert 1 for it.
    server("set /memory/events/- '{\"code\": 2, \"subCode\": 2, \"board\": 1, \"dimm\": 2}'");
    server("wait 120");
    // The loss of mirroring comes first as alert 3 with trap 2005, followed by alert 2 for the
    // degraded board.
    EXPECT_EQ(memory.runPassAndGetEvents(), "3 trap 2005 flags 12, 2");
    EXPECT_THAT(memory.enumerate("ZMV_MemoryRedundancySet"), HasSubstr("RedundancyStatus = 3;"));
    // The state is unchanged, so another pass must not repeat the alerts.
    EXPECT_EQ(memory.runPassAndGetEvents(), "");

    server("set /memory/status 1");
    server("set /memory/events/- '{\"code\": 4}'");
    server("wait 120");
    // Restored mirroring has an alert of its own, 4 with trap 2006. There is no matching alert for
    // the board.
    EXPECT_EQ(memory.runPassAndGetEvents(), "4 trap 2006 flags 8");
    EXPECT_THAT(memory.enumerate("ZMV_MemoryRedundancySet"), HasSubstr("RedundancyStatus = 2;"));
}

// In each case, a different service of the ROM fails until the test removes the failure. The service 0201 returns the
// memory mode, and the service 0203 returns the status of the redundancy.
TEST(MemoryTest, SendsNoAlertWhileRedundancyIsUnknown)
{
    for (auto const* failingRomCall : {"0201", "0203"}) {
        SCOPED_TRACE(failingRomCall);
        MemoryServer memory("blade-server.json");
        auto& server = memory.server;
        // The failure is in place before the first pass, so the provider never learns the initial
        // redundancy.
        server("set /failures/callRom '{\"" + std::string(failingRomCall) + "\": -1}'");
        server("subscribe");
        server("pass ZMVMemory");
        // In the test above, this event leads to alert 4. Here the provider can't confirm the
        // redundancy, so it must stay silent and leave out the property instead of publishing a
        // guess.
        server("set /memory/events/- '{\"code\": 4}'");
        server("wait 120");
        EXPECT_EQ(memory.runPassAndGetEvents(), "");
        EXPECT_THAT(memory.enumerate("ZMV_MemoryRedundancySet"), Not(HasSubstr("RedundancyStatus")));

        server("set /memory/status 2");
        server("set /memory/events/- '{\"code\": 2, \"subCode\": 2, \"board\": 1, \"dimm\": 2}'");
        server("wait 120");
        // The service still fails, but the event itself reports the loss, which is enough for both
        // alerts.
        EXPECT_EQ(memory.runPassAndGetEvents(), "3 trap 2005 flags 12, 2");
        server("set /failures {}");
        server("wait 120");
        // Now the provider can read the lost redundancy for the first time. It has already sent
        // the alerts for it and must not send them again.
        EXPECT_EQ(memory.runPassAndGetEvents(), "");
    }
}

// The fault exists before the provider's first pass, unlike in the tests that expect "2, 1". Here
// only the module causes an alert; the board doesn't.
TEST(MemoryTest, SendsOneAlertForModuleThatFailedBeforeStart)
{
    for (auto const* machine : {"rack-server.json", "blade-server.json"}) {
        SCOPED_TRACE(machine);
        MemoryServer memory(machine);
        memory.server("set /memory/modules/1/2/fault 2");
        EXPECT_EQ(memory.runPassAndGetEvents(), "");
        memory.server("subscribe");
        // The pass without a subscriber must not use up the alert. It is sent in the first pass
        // after the subscription.
        EXPECT_EQ(memory.runPassAndGetEvents(), "1 trap 6056 flags 12");
        EXPECT_THAT(memory.enumerate("ZMV_MemoryCollection"), HasSubstr("GroupOperationalStatus = {3};"));
        memory.server("wait 120"); // The memory is checked every two minutes.
        EXPECT_EQ(memory.runPassAndGetEvents(), "");
    }
}

// In this test, the ROM of the blade server can't report which modules have failed while the provider starts. The
// simulated failure doesn't affect the rack server, because the suite reads the ROM of the rack server through the
// management processor.
TEST(MemoryTest, DegradesBoardIfSmbiosTablesListFailedModuleAsMissing)
{
    for (auto const* machine : {"rack-server.json", "blade-server.json"}) {
        SCOPED_TRACE(machine);
        MemoryServer memory(machine);
        auto& server = memory.server;
        server("set /memory/modules/1/2/fault 2");
        // The size null marks the socket as empty in the tables, although the memory state still
        // reports a faulty module there. Index 1 is the second device, since the list starts at 0.
        server("set /smbios/memoryDevices/1/size null");
        server("set /failures/callRom '{\"0216\": -1}'");
        // The result isn't needed. The call makes the provider start while the ROM service still
        // fails, so it has to come before the failures are removed.
        memory.enumerate("ZMV_MemoryBoard");
        server("set /failures {}");
        server("wait 120");
        server("subscribe");
        // The tables don't list the module, so there is no alert 1 for it. The fault shows only in
        // the alert for its board and in the status of the collection.
        EXPECT_EQ(memory.runPassAndGetEvents(), "2");
        EXPECT_THAT(memory.enumerate("ZMV_MemoryCollection"), HasSubstr("GroupOperationalStatus = {3};"));
        server("wait 120");
        EXPECT_EQ(memory.runPassAndGetEvents(), "");
    }
}

TEST(MemoryTest, PublishesBoardOnceSmbiosTablesCanBeRead)
{
    // The description is kept in a variable because the test later restores its SMBIOS part.
    auto const description = makeDescription({{255, 1, 0, 8192}}, "{}");
    MemoryServer memory(description);
    // The tables have to disappear before the first request. Otherwise the provider would already
    // know the board.
    memory.server("set /smbios null");
    EXPECT_EQ(memory.enumerate("ZMV_MemoryBoard"), "");
    EXPECT_THAT(memory.enumerate("ZMV_MemoryCollection"), HasSubstr("GroupOperationalStatus = {0};"));
    memory.server("set /smbios '" + description["smbios"].dump() + "'");
    // The pass finds the board for the first time. New instances aren't a fault, so no alert is
    // expected.
    EXPECT_EQ(memory.runPassAndGetEvents(), "");
    EXPECT_THAT(memory.enumerate("ZMV_MemoryBoard"), HasSubstr("TotalMemory = 8192;"));
}

TEST(MemoryTest, SendsAlertsOnceSmbiosTablesCanBeRead)
{
    MemoryServer memory("rack-server.json");
    auto& server = memory.server;
    // Parsing the text and dumping it again puts it on one line without indentation, so it fits
    // into the quoted argument of the command that restores the tables.
    auto const smbios = Json::parse(server("show /smbios")).dump();
    server("set /smbios null");
    EXPECT_EQ(memory.enumerate("ZMV_MemoryBoard"), "");
    server("set /smbios '" + smbios + "'");
    server("subscribe");
    // This pass gets the restored tables and sees healthy memory. The later alerts must equal
    // those of a provider that had the tables from the start.
    EXPECT_EQ(memory.runPassAndGetEvents(), "");
    server("set /memory/modules/2/3/fault 1");
    server("set '/bmc/sensors/Memory Errors/value' 1");
    server("wait 120");
    EXPECT_EQ(memory.runPassAndGetEvents(), "2, 1 trap 6056 flags 12");
}

// If a pass finds a change of the memory, it replaces all instances. Clients must always find all modules, even if
// several passes run at the same time.
TEST(MemoryTest, PublishesAllModulesWhileInstancesAreReplaced)
{
    MemoryServer memory("blade-server.json");
    memory.server("subscribe");
    std::atomic<bool> isFinished = false;
    std::thread client([&] {
        // The server has four modules. Any other number would mean that the client saw the
        // instances in the middle of a replacement.
        while (!isFinished)
            EXPECT_EQ(countOccurrences("instance of", memory.enumerate("ZMV_MemoryModule")), 4);
    });
    // Two threads use this function, so passes of the same provider can overlap. Each pass must
    // still succeed.
    auto const runPasses = [&] {
        while (!isFinished)
            EXPECT_EQ(memory.server("pass ZMVMemory"), "ZMVMemory: return = 0;\n");
    };
    std::thread executive(runPasses);
    std::thread otherClient(runPasses);
    // Each round adds an event and lets the simulated time reach the next check, so the passes
    // find a change again and again.
    for (int i = 0; i < 50; ++i) {
        memory.server("set /memory/events/- '{\"code\": 4}'");
        memory.server("wait 120");
    }
    // The flag must be set before the threads are joined, because their loops end only then. The
    // joins are needed before the function returns, since the threads use its local variables by
    // reference.
    isFinished = true;
    client.join();
    executive.join();
    otherClient.join();
}
