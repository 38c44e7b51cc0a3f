// Tests of the processor provider. The plug-in of the base server provider is loaded, too, because it publishes the
// computer system with which the processors are associated.
#include "ProviderTest.h"

using machine::Json;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

// A server with two processors. The user has disabled the second one.
Json const twoProcessors = Json::parse(R"json({
    "host": {"name": "srv1"},
    "bmc": {"variables": {"DVYVSK": "00 00 00 00 00 00 00 00 00 00 00 00 04"}, "log": {}},
    "smbios": {
        "system": {},
        "processors": [
            {"handle": 1, "socketDesignation": "Proc 1", "socketPopulated": true, "processorStatus": 1, "processorType": 3,
             "family": 179, "manufacturer": "Intel", "processorId": "C2 06 02 00", "externalClock": 133,
             "currentSpeed": 2660, "l2CacheHandle": 12, "l3CacheHandle": 13, "coreCount": 4, "coreEnabled": 3,
             "threadCount": 8, "characteristics": 4},
            {"socketDesignation": "Proc 2", "socketPopulated": true, "processorStatus": 2, "l2CacheHandle": 22,
             "l3CacheHandle": 23, "coreCount": 4, "threadCount": 8}],
        "caches": [
            {"handle": 12, "levelBits": 1, "installedSize": 256, "systemCacheType": 5},
            {"handle": 13, "levelBits": 2, "installedSize": 8192, "systemCacheType": 5, "operationalMode": 1,
             "associativity": 8},
            {"handle": 22, "levelBits": 1, "installedSize": 256}, {"handle": 23, "levelBits": 2, "installedSize": 8192}]
    }})json");

// Drives the provider through the text commands of a simulated server. A test changes the hardware
// with "set", lets the provider see the change in a pass or a request, and compares the published
// instances or alerts as text. Indexes in the JSON data and in getPath start at 0, but published
// names such as "Proc:1 Core:1" start at 1.
class ProcessorTest : public ProviderTest {
protected:
    ProcessorTest() : ProviderTest("ZMVCPU", twoProcessors) {}

    // Adds an entry to the event log which predicts that the first processor will fail.
    void logPredictedFailure()
    {
        // The log in twoProcessors is empty, so this becomes its entry 0. EXPECT_EQ doesn't end
        // the test if the command fails; the checks that rely on the entry would then fail, too.
        EXPECT_EQ(server(R"(set /bmc/log/0 '{"class": 5, "code": 1, "severity": 9, "data": "01 FF"}')"), "");
    }
};

} // namespace

TEST_F(ProcessorTest, PublishesProcessorsWithAllProperties)
{
    EXPECT_EQ(enumerate("ZMV_AutoStartCPU"), R"cim(instance of ZMV_AutoStartCPU {
    ProviderName = "ZMVCPU";
    WorkerMethodNameSpace = "root/vrt";
    WorkerPollInterval = 30;
    WorkerPollIntervalStagger = 2;
    ProviderStartedHostname = "srv1";
};
)cim");
    // The bytes "C2 06 02 00" are the little-endian CPUID signature 0x000206C2. The lowest digit
    // gives stepping 2. The extended model 2 and the model 0xC together give 0x2C, which is model
    // 44. The family 179 comes from the SMBIOS field instead, and 2660 MHz becomes "2.66GHz".
    // MaxClockSpeed is 0 because the test data has no such speed.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_Processor")), R"cim(instance of ZMV_Processor {
    CreationClassName = "ZMV_Processor";
    SystemCreationClassName = "ZMV_ComputerSystem";
    SystemName = "srv1";
    DeviceID = "Proc 1";
    Caption = "Processor in CPUSocket=1 on System Mainboard";
    ElementName = "Processor in CPUSocket=1 on System Mainboard";
    Name = "Processor in CPUSocket=1 on System Mainboard";
    Description = "Manufacturer: Intel(R) Family: Xeon 2.66GHz (x86 Family 179 Model 44 Stepping 2)";
    OperationalStatus = {2};
    HealthState = 5;
    StatusDescriptions = {"OK"};
    EnabledState = 2;
    RequestedState = 12;
    EnabledDefault = 2;
    CPUStatus = 1;
    Family = 179;
    MaxClockSpeed = 0;
    CurrentClockSpeed = 2660;
    DataWidth = 64;
    AddressWidth = 64;
    ExternalBusClockSpeed = 133;
    Characteristics = {3, 2};
    NumberOfEnabledCores = 3;
    Role = "Central Processor";
    Stepping = "2";
    UniqueID = "Proc 1";
};
)cim");
    // The tag is the key of the chip. It combines the manufacturer, the family and the location,
    // so a change of its format changes the paths that clients use.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_ProcessorChip")), R"cim(instance of ZMV_ProcessorChip {
    CreationClassName = "ZMV_ProcessorChip";
    Tag = "Intel Xeon (CPUSocket=1 on System Mainboard)";
    Caption = "Processor in CPUSocket=1 on System Mainboard";
    Name = "Processor in CPUSocket=1 on System Mainboard";
    ElementName = "Processor in CPUSocket=1 on System Mainboard";
    OperationalStatus = {2};
    HealthState = 5;
    StatusDescriptions = {"OK"};
    Manufacturer = "Intel";
    Description = "Manufacturer: Intel(R) Family: Xeon 2.66GHz (x86 Family 179 Model 44 Stepping 2)";
    Model = "Model 44";
    Version = "Model 44 Stepping 2";
    ProcessorChipRevision = "Stepping 2";
    PoweredOn = true;
    CanBeFRUed = true;
    RemovalConditions = 3;
};
)cim");
    // NumberOfProcessorCores comes from coreCount, which is 4, and not from coreEnabled, which is
    // 3 and appears in ZMV_Processor as NumberOfEnabledCores.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_ProcessorCapabilities")), R"cim(instance of ZMV_ProcessorCapabilities {
    InstanceID = "VRT:ZMV_ProcessorCapabilities:1";
    Caption = "Processor Capabilities";
    Description = "Processor Capabilities";
    ElementName = "Processor Capabilities";
    NumberOfProcessorCores = 4;
    NumberOfHardwareThreads = 8;
    ElementNameEditSupported = false;
    VirtualizationTechnologyStatus = true;
};
)cim");
    // Two processors with a level 2 and a level 3 cache each make four. The word is counted in the
    // raw reply, so it must occur just once for each cache.
    EXPECT_EQ(countOccurrences("instance", server("enumerate ZMV_CacheMemory")), 4);
    // Index 1 is the cache with handle 13. SMBIOS counts cache levels from 0, so levelBits 2 means
    // level 3. The size is in KB: 8192 * 1024 = 8388608 blocks of one byte.
    EXPECT_EQ(server("get " + getPath("ZMV_CacheMemory", 1)), R"cim(instance of ZMV_CacheMemory {
    CreationClassName = "ZMV_CacheMemory";
    SystemCreationClassName = "ZMV_ComputerSystem";
    SystemName = "srv1";
    DeviceID = "Proc 1 Level 3 Unified Cache";
    Caption = "Level 3 Unified Cache";
    Description = "Level 3 Unified Cache";
    ElementName = "Level 3 Unified Cache";
    OperationalStatus = {2};
    HealthState = 5;
    StatusDescriptions = {"OK"};
    EnabledState = 5;
    RequestedState = 12;
    EnabledDefault = 2;
    BlockSize = 1;
    NumberOfBlocks = 8388608;
    Primordial = false;
};
)cim");
    // SMBIOS and CIM number the same facts differently. A unified cache is 5 in SMBIOS but 4 in
    // CIM, and a 16-way associativity is 8 in SMBIOS but 7 in CIM. LineSize is requested but
    // absent from the expected text, because selectProperties skips a property that the instance
    // doesn't have.
    EXPECT_EQ(selectProperties({"Level", "WritePolicy", "CacheType", "LineSize", "ReadPolicy", "Associativity"},
                               server("get " + getPath("ZMV_AssociatedProcessorCacheMemory", 1))),
              "Level = 3;\nWritePolicy = 2;\nCacheType = 4;\nReadPolicy = 0;\nAssociativity = 7;\n");
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_ProcessorCore")), R"cim(instance of ZMV_ProcessorCore {
    InstanceID = "VRT:ZMV_ProcessorCore Proc:1 Core:1";
    Caption = "Processor:1 Core:1";
    ElementName = "Processor:1 Core:1";
    Name = "Processor:1 Core:1";
    Description = "Manufacturer: Intel(R) Family: Xeon 2.66GHz (x86 Family 179 Model 44 Stepping 2) (Processor:1 Core:1)";
    OperationalStatus = {2};
    HealthState = 5;
    StatusDescriptions = {"OK"};
    EnabledState = 2;
    RequestedState = 12;
    EnabledDefault = 2;
    CoreEnabledState = 2;
    Characteristics = {3, 2};
    Bootstrap = false;
};
)cim");
    // Threads are numbered core by core. With 8 / 4 = 2 threads per core, index 7 belongs to core
    // 7 / 2 + 1 = 4 and is its thread 7 % 2 + 1 = 2.
    EXPECT_EQ(selectProperties({"InstanceID", "Caption"}, server("get " + getPath("ZMV_HardwareThread", 7))),
              "InstanceID = \"VRT:ZMV_HardwareThread Proc:1 Core:4 Thread:2\";\n"
              "Caption = \"Processor:1 Core:4 Thread:2\";\n");
    // The counts follow from the test data: 2 processors with 2 caches each give 4 caches, with 4
    // cores each give 8 cores, and with 8 threads each give 16 threads. Cores count even if they
    // are disabled, since the first processor has only 3 enabled ones.
    EXPECT_EQ(getChangedInstanceCounts(),
              "1 AutoStartCPU ProcessorCollection HostedProcessorCollection, 2 Processor ProcessorCapabilities "
              "ProcessorChip ProcessorLocation SystemProcessor ProcessorElementCapabilities RealizesProcessor "
              "SystemPhysicalProcessor ProcessorElementLocation MemberOfProcessorCollection, "
              "4 CacheMemory AssociatedProcessorCacheMemory, 8 ProcessorCore ProcessorCoreComponent, "
              "16 HardwareThread HWThreadComponent");
}

TEST_F(ProcessorTest, IncludesDisabledProcessorInStatusOfServer)
{
    // No client has subscribed, so the disabled processor causes no event here. Its state must
    // still show up in the instances below.
    EXPECT_EQ(runPassAndGetEvents(), "");
    // The first element summarizes the group, and the others belong to the single processors. The
    // summary is the worst state, not the highest number: 10 (stopped) outranks 2 (OK), but later
    // tests show that 5 (predictive failure) and 6 (error) outrank 10.
    EXPECT_EQ(
        selectProperties({"GroupOperationalStatus", "GroupStatusDescriptions"}, enumerate("ZMV_ProcessorCollection")),
        "GroupOperationalStatus = {10, 2, 10};\nGroupStatusDescriptions = {\"Stopped\", \"OK\", \"Stopped\"};\n");
    // The computer system comes from the other plug-in, so this checks that the status of the
    // collection reaches the base server provider.
    EXPECT_THAT(enumerate("ZMV_ComputerSystem"), HasSubstr("ZMV_ProcessorCollection"));
    EXPECT_EQ(selectProperties({"HealthState", "PoweredOn"}, server("get " + getPath("ZMV_ProcessorChip", 1))),
              "HealthState = 15;\nPoweredOn = false;\n");
    // Index 15 is the last of the 16 threads and thus belongs to the second processor. Its parts
    // take over the health of the disabled processor.
    EXPECT_EQ(selectProperties({"HealthState"}, server("get " + getPath("ZMV_HardwareThread", 15))),
              "HealthState = 15;\n");
}

TEST_F(ProcessorTest, SendsOneAlertForEachFaultyProcessor)
{
    logPredictedFailure();
    // This pass sees both problems but has no receiver. It must not mark them as reported, or the
    // alerts expected after the subscription would be lost.
    EXPECT_EQ(runPassAndGetEvents(), "") << "no client has subscribed to alerts";
    server("subscribe");
    auto const alerts = runPassAndGetAlerts();
    // An event number is followed by its trap, if there is one. Event 3 is the predicted failure
    // of the first processor, sent as trap 1001. Event 2 is the disabled second processor, which
    // has no trap.
    EXPECT_EQ(summarizeEvents(alerts), "3 trap 1001 flags 12, 2");
    // The second alert has no trap, so the properties from TrapID to tlvSeCpuSocketNumber are
    // missing from its part of the text. Its array of OIDs still has five elements, with "-1" in
    // the first one.
    EXPECT_EQ(selectProperties({"Description", "TrapID", "tlvHoTrapFlags", "sysName", "tlvSeCpuSlot",
                                "tlvSeCpuSocketNumber", "IndicationOIDs"},
                               alerts),
              R"(Description = "CPU Predictive Failure Notification1";
TrapID = 1001;
tlvHoTrapFlags = 12;
sysName = "srv1";
tlvSeCpuSlot = 1;
tlvSeCpuSocketNumber = 0;
IndicationOIDs = {"1.3.6.1.4.1.32473.0.1001", "", "", "1.3.6.1.4.1.32473.1.2.2.1.1.2.1", "1.3.6.1.4.1.32473.1.2.2.1.1.9.1"};
Description = "CPU has been disabled by BIOS or EFI2";
IndicationOIDs = {"-1", NULL, NULL, NULL, NULL};
)");
    // Both problems persist, but they have been reported, so a further pass stays silent.
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(selectProperties({"GroupOperationalStatus"}, enumerate("ZMV_ProcessorCollection")),
              "GroupOperationalStatus = {5, 5, 10};\n");
}

TEST_F(ProcessorTest, SendsAlertWhenFailureIsPredicted)
{
    server("subscribe");
    // The disabled processor is reported first, so that the next pass can contain nothing but the
    // new prediction.
    EXPECT_EQ(runPassAndGetEvents(), "2");
    logPredictedFailure();
    EXPECT_EQ(runPassAndGetEvents(), "3 trap 1001 flags 12");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(selectProperties({"GroupOperationalStatus"}, enumerate("ZMV_ProcessorCollection")),
              "GroupOperationalStatus = {5, 5, 10};\n");
}

TEST_F(ProcessorTest, DoesntPredictFailureOfFailedProcessor)
{
    // Status 3 makes the first processor a failed one, which is event 1. The second processor is
    // still disabled and adds event 2.
    server("set /smbios/processors/0/processorStatus 3");
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), "1, 2");
    logPredictedFailure();
    // The log entry is the same one that causes event 3 in the test above. A processor that has
    // already failed gets no prediction, and its status stays 6 instead of changing to 5.
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(selectProperties({"GroupOperationalStatus"}, enumerate("ZMV_ProcessorCollection")),
              "GroupOperationalStatus = {6, 6, 10};\n");
}

TEST_F(ProcessorTest, SendsAlertEvenIfAnotherLogEntryCantBeRead)
{
    server(R"(set /bmc/log '{"0": {}, "1": {"class": 5, "code": 1, "severity": 9, "data": "01 FF"}}')");
    // Reading entry 0 fails, while entry 1 remains readable. The provider must go on to the next
    // entry after such an error.
    server(R"(set /failures '{"BMC_ZEL_get_entry": {"0": -1}}')");
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), "3 trap 1001 flags 12, 2");
    // Entry 0 still can't be read in this pass. That must not make the provider report entry 1
    // again.
    EXPECT_EQ(runPassAndGetEvents(), "");
}

TEST_F(ProcessorTest, SendsAlertOnceEventLogCanBeRead)
{
    logPredictedFailure();
    server("subscribe");
    server(R"(set /failures '{"BMC_open": {"97": -1}}')");
    // The status of the second processor comes from the SMBIOS tables, so its alert doesn't have
    // to wait for the event log.
    EXPECT_EQ(runPassAndGetEvents(), "2");
    server("set /failures null");
    // The failed attempt must not count as having read the log. Otherwise the older entry would be
    // skipped now.
    EXPECT_EQ(runPassAndGetEvents(), "3 trap 1001 flags 12");
}

TEST_F(ProcessorTest, FindsProcessorsOnceSmbiosTablesCanBeRead)
{
    auto const tables = twoProcessors.at("smbios").dump();
    server("set /smbios null");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(countInstances("ZMV_ProcessorCollection"), 0) << "the status of the processors is unknown";
    // The single quotes enclose the JSON text as one argument, which works as long as the test
    // data contains no single quote itself.
    server("set /smbios '" + tables + "'");
    // This pass gives the provider the chance to read the tables again. It returns no events
    // because nobody has subscribed.
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(countInstances("ZMV_Processor"), 2);
    EXPECT_EQ(countInstances("ZMV_ProcessorCollection"), 1);
}

TEST_F(ProcessorTest, UsesSamePathsWhileBmcIsUnreachable)
{
    auto const getPaths = [this] { return server("names ZMV_ProcessorChip") + server("names ZMV_ProcessorLocation"); };
    // The BMC is made unreachable before the first request, so the paths below can't depend on
    // anything learned from it earlier.
    server("set /bmc/reachable false");
    auto const paths = getPaths();
    EXPECT_THAT(paths, HasSubstr("Intel%20Xeon%20(CPUSocket=1"));
    // This property depends on the BMC and falls back to false. It may change later because it
    // isn't part of a path.
    EXPECT_EQ(
        selectProperties({"VirtualizationTechnologyStatus"}, getFirstInstance(enumerate("ZMV_ProcessorCapabilities"))),
        "VirtualizationTechnologyStatus = false;\n");
    server("set /bmc/reachable true");
    EXPECT_EQ(getPaths(), paths);
}

TEST_F(ProcessorTest, PublishesLocationOnProcessorBoard)
{
    // The entry is matched by type4Handle 1, the handle of the first processor. Slot 2 becomes the
    // board and socket 1 the socket, so the name ends with "2-1", whereas LocationInformation
    // lists the socket first.
    server(R"(set /smbios/cpuInfo '[{"type4Handle": 1, "physSocketDesignator": 1, "physSlotDesignator": 2}]')");
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_ProcessorLocation")), R"cim(instance of ZMV_ProcessorLocation {
    Name = "VRT:ZMV_ProcessorLocation:2-1";
    PhysicalPosition = "2:1";
    Caption = "Processor in CPUSocket=1 on ProcessorBoard=2";
    ElementName = "Processor in CPUSocket=1 on ProcessorBoard=2";
    ElementLocationTag = "CPUSocket=1 on ProcessorBoard=2";
    ElementLocationTagDesc = 14;
    Description = "Manufacturer: Intel(R) Family: Xeon 2.66GHz (x86 Family 179 Model 44 Stepping 2)";
    LocationInformation = {"1", "2"};
    LocationInfoDesc = {4, 0};
};
)cim");
}

TEST_F(ProcessorTest, PublishesNoHardwareThreadsIfTheirNumberDoesntMatchNumberOfCores)
{
    // Neither number is a multiple of the 4 cores: 6 / 4 leaves a remainder, and 2 is less than
    // one thread per core. Both processors are changed, as the threads of an unchanged one would
    // still be counted.
    server("set /smbios/processors/0/threadCount 6");
    server("set /smbios/processors/1/threadCount 2");
    EXPECT_EQ(countInstances("ZMV_HardwareThread"), 0);
    EXPECT_EQ(countInstances("ZMV_ProcessorCore"), 8);
}

TEST_F(ProcessorTest, RejectsUnknownMethods)
{
    // 17 is the CMPI code for a method that wasn't found. The space after it keeps longer numbers
    // from matching, and the message text is left open.
    EXPECT_THAT(server("invoke ZMV_Processor Foo"), StartsWith("error 17 "));
}

TEST_F(ProcessorTest, AssociatesProcessorsWithTheirPartsAndServer)
{
    // Threads and the location are missing here because they are linked only indirectly, through
    // the cores and the chip, as the next checks show.
    EXPECT_EQ(countAssociatedInstances(getPath("ZMV_Processor")),
              "2 CacheMemory, 1 ComputerSystem, 1 ProcessorCapabilities, "
              "1 ProcessorChip, 1 ProcessorCollection, 4 ProcessorCore");
    EXPECT_EQ(countAssociatedInstances(getPath("ZMV_ProcessorChip")),
              "1 ComputerSystemChassis, 1 Processor, 1 ProcessorLocation");
    EXPECT_EQ(countAssociatedInstances(getPath("ZMV_ProcessorCollection")), "1 ComputerSystem, 2 Processor");
    EXPECT_EQ(countAssociatedInstances(getPath("ZMV_ProcessorCore")), "2 HardwareThread, 1 Processor");
}
