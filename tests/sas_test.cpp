// Tests of the SAS provider. The plug-in of the base server provider is loaded, too, because it publishes the computer
// system with which the SAS adapters are associated.
//
// The expected events are numbers from common/catalogues/events.inc: 1 and 2 are about adapters, 101 to 103 about
// volumes, 201 to 204, 401 and 402 about drives, and 301 to 309 about enclosures. The values of OperationalStatus are
// 0 (unknown), 2 (OK), 3 (degraded), 5 (expected to fail) and 6 (failed).
#include "LogCapture.h"
#include "ProviderTest.h"

#include <regex>

using machine::Json;
using testing::EndsWith;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

// An adapter with a mirrored volume on the drives D1 and D2. The drive D3 is the spare drive of this volume. The drive
// D4 belongs to no volume. All drives are in the same enclosure.
Json const serverWithOneAdapter = Json::parse(R"json({
    "host": {"name": "srv1"},
    "smbios": {"systemSlots": [{"slotId": 3, "pci": "0b:00.0"}]},
    "sas": {"0b:00.0": {
        "model": 12, "serialNumber": "SH100", "firmware": "1.26.82.0",
        "enclosures": {"BX7": {"address": "5000000000000100", "port": "1I", "vendor": "BOXMAKER", "product": "SHELF25",
                               "revision": "1.05", "bays": 25, "powerSupplies": [1, 1], "fans": [1, 1],
                               "temperatures": [1]}},
        "drives": {
            "D1": {"address": "500000000000000A", "enclosure": "BX7", "bay": 1, "vendor": "JQ", "product": "DK0072",
                   "revision": "JQD3", "megabytes": 70000, "rpm": 10000,
                   "carrier": {"answer": 1, "application": 12, "bootLoader": 3}},
            "D2": {"address": "500000000000000B", "enclosure": "BX7", "bay": 2, "vendor": "JQ", "product": "DK0072",
                   "revision": "JQD3", "megabytes": 70000, "rpm": 10000, "carrier": {"answer": 0}},
            "D3": {"address": "500000000000000C", "enclosure": "BX7", "bay": 3, "vendor": "JQ", "product": "DK0072",
                   "revision": "JQD3", "megabytes": 70000, "rpm": 10000, "carrier": {"answer": 0}},
            "D4": {"address": "500000000000000D", "enclosure": "BX7", "bay": 4, "vendor": "JQ", "product": "SF0140",
                   "revision": "JQS1", "megabytes": 140000, "rpm": 1, "wear": {"hours": 1000, "used": 5000}}},
        "volumes": {"0": {"type": 2, "megabytes": 70000, "members": ["D1", "D2"], "spares": ["D3"]}}}}})json");

// A test changes the simulated hardware with setField() or setFailures(), lets the provider read
// it with runPassAndGetEvents(), and then compares the raised events and the published instances.
// Changes have no effect on the instances before the next pass. Events are only raised after the
// command "subscribe".
class SasTest : public ProviderTest {
protected:
    // The first argument selects the provider that is tested, the second one is the hardware with
    // which the server starts.
    SasTest() : ProviderTest("ZMVSASHBA", serverWithOneAdapter) {}

    // Sets a field of the adapter or of a device behind the adapter, for example "/drives/D4/attached" to "false".
    void setField(std::string const& pointer, std::string const& value)
    {
        // The value is JSON within single quotes. So a text needs its own double quotes, as in
        // "\"D5\"", and must not contain a single quote. The command returns nothing if it
        // succeeds, so a wrong pointer makes the test fail here and not later.
        EXPECT_EQ(server("set /sas/0b:00.0" + pointer + " '" + value + "'"), "");
    }

    // Makes reading operations fail. For example, {"readSasDevices": {"*": 5}} lets the operation "readSasDevices"
    // return the error code 5 for all adapters. All operations that aren't listed succeed again.
    void setFailures(std::string const& failures) { EXPECT_EQ(server("set /failures '" + failures + "'"), ""); }

    // Returns the values that a property has in all instances of a class, for example "{2} {2}".
    std::string getValues(std::string const& property, std::string const& className)
    {
        std::istringstream lines(selectProperties({property}, enumerate(className)));
        std::string values;
        // Each line has the form "Property = value;". For "OperationalStatus = {2};", 17 + 3
        // characters are skipped at the beginning. The length 24 - 17 - 4 = 3 also leaves out the
        // semicolon, so that "{2}" remains. Texts keep their quotation marks. An instance without
        // the property adds nothing.
        for (std::string line; std::getline(lines, line);)
            values += (values.empty() ? "" : " ") + line.substr(property.size() + 3, line.size() - property.size() - 4);
        return values;
    }

    // Returns which instances an association class connects. "D1 1, D2 1" means that the drives D1 and D2 are
    // associated with the volume 1. The IDs are shortened: "D1" stands for "DeviceID=D1", and "1" for
    // "DeviceID=StorageVolume:1".
    std::string getAssociatedPairs(std::string const& associationClass)
    {
        // Skips all parts of an ID that end with a colon or a hyphen:
        // "ZMV_SASStorageRedundancySet-0-1" becomes "1", and "StorageVolume:1" becomes "1", too.
        // The backslashes are optional, because quotation marks are escaped within the path of an
        // association. The expression is static, so it is compiled only once.
        static std::regex const shortId(R"re((?:DeviceID|InstanceID)=\\*"(?:\w+[:-])*(\w+))re");
        std::istringstream paths(server("names " + associationClass));
        std::string pairs;
        for (std::string path; std::getline(paths, path);) {
            // The path of an association contains the paths of both ends, so the first two matches
            // are the pair. Each path must contain two such IDs. The function is therefore only
            // suitable for classes that connect objects with a DeviceID or an InstanceID.
            std::sregex_iterator const ids(path.begin(), path.end(), shortId);
            pairs += (pairs.empty() ? "" : ", ") + ids->str(1) + ' ' + std::next(ids)->str(1);
        }
        return pairs;
    }
};

} // namespace

TEST_F(SasTest, PublishesAdapterAndAllItsDevices)
{
    // The first call returns the number of instances of each published class, and later calls only
    // return the classes whose number has changed. Most numbers follow from the description: 4
    // drives, 2 members, and 3 pools with one capabilities object each. Carrier firmware is
    // published for D1 and for D4, whose carrier gives no answer. The carriers of D2 and D3 answer
    // 0, which means that they don't support authentication.
    EXPECT_EQ(getChangedInstanceCounts(),
              "1 AutoStartSASHBA SASStorageSpecificCollection SASArraySystem SASArrayController SASPhysicalPackage "
              "SASPortController SASDAPort SASFirmware SASPrimordialPool SASPrimordialPoolNoRaid SASStoragePool "
              "SASSCSIProtocolEndpoint SASSCSIProtocolController SASArraySystemLocation SASProduct SASStorageVolume "
              "SASStorageSetting SASStorageRedundancySet SASDriveCage SASEnclosureFirmware SASStorageEnclosure "
              "SASStorageEnclosureProcessor SASStorageEnclosureLocation SASStorageSpecificCollectionArraySystem "
              "SASStorageGroupHostedCollection SASArraySystemSCSIProtocolController SASArraySystemPortController "
              "SASArraySystemDAPort SASArraySystemPrimordialPool SASArraySystemPrimordialPoolNoRaid "
              "SASArraySystemStoragePool SASPrimordialPoolStoragePool SASComputerSystemArraySystem "
              "SASArraySystemArrayController SASProductPhysicalPackage SASArraySystemFirmware SASFirmwareArraySystem "
              "SASDAPortSCSIProtocolEndpoint SASPhysicalPackageArraySystem SASPhysicalPackageArraySystemLocation "
              "SASSCSIProtocolEndpointSCSIProtocolController SASPrimordialPoolStorageCapabilities "
              "SASPrimordialPoolNoRaidStorageCapabilities SASStoragePoolStorageCapabilities "
              "SASStorageVolumeStorageSetting SASArraySystemStorageVolume SASSCSIProtocolControllerStorageVolume "
              "SASStoragePoolStorageVolume SASArraySystemStorageEnclosureProcessor SASStorageEnclosureDriveCage "
              "SASStorageEnclosureEnclosureLocation SASStorageEnclosureProcessorEnclosureFirmware "
              "SASStorageEnclosureStorageEnclosureProcessor SASPrimordialPoolNoRaidStorageExtent "
              "SASSpareExtentStorageRedundancySet, "
              "2 SASTallowDriveCarrierAppFirmware SASTallowDriveCarrierBootldrFirmware SASStorageExtentStorageVolume "
              "SASStorageRedundancySetStorageExtent SASTallowDrvCarrierAppElementFirmwareIdentity "
              "SASTallowDrvCarrierAppInstalledFirmwareIdentity SASTallowDrvCarrierBootldrElementFirmwareIdentity "
              "SASTallowDrvCarrierBootldrInstalledFirmwareIdentity, "
              "3 SASStorageCapabilities SASStoragePoolStorageExtent SASPrimordialPoolStorageExtent, "
              "4 SASDiskDrive SASStorageExtent SASDiskDriveFirmware SASDiskPhysicalPackage SASDiskDriveLocation "
              "SASArraySystemDiskDrive SASArraySystemStorageExtent SASDiskDriveDiskDriveFirmware "
              "SASDiskPhysicalPackageDiskDrive SASDiskPhysicalPackageDiskDriveLocation "
              "SASDriveCageDiskPhysicalPackage");
    // The name is the serial number of the adapter. The slot is found by comparing the PCI address
    // of the adapter with the system slots of the SMBIOS tables.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_SASArraySystem")), R"mof(instance of ZMV_SASArraySystem {
    CreationClassName = "ZMV_SASArraySystem";
    Name = "SH100";
    OperationalStatus = {2};
    ElementName = "JQ N330 Host Bus Adapter in Slot 3";
    EnabledState = 5;
    RequestedState = 12;
    EnabledDefault = 2;
    NameFormat = "Other";
    IdentifyingDescriptions = {"Other Vendor Specific Name"};
    OtherIdentifyingInfo = {"SH100"};
    Dedicated = {3, 15};
};
)mof");
    // 70000 MiB with 2048 blocks of 512 bytes each are 143360000 blocks. The capacity is that of
    // the volume, not the sum of its two members.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_SASStorageVolume")), R"mof(instance of ZMV_SASStorageVolume {
    CreationClassName = "ZMV_SASStorageVolume";
    SystemCreationClassName = "ZMV_SASArraySystem";
    SystemName = "SH100";
    DeviceID = "StorageVolume:1";
    ElementName = "Logical Volume 1 (RAID 1)";
    Name = "JQ N330 Host Bus Adapter SH100 Logical Volume 1";
    NameFormat = 7;
    OSName = "";
    OperationalStatus = {2};
    EnabledState = 5;
    RequestedState = 12;
    EnabledDefault = 2;
    ExtentStatus = {2};
    DataRedundancy = 2;
    NoSinglePointOfFailure = true;
    PackageRedundancy = 1;
    FaultTolerance = 2;
    DeltaReservation = 0;
    IsBasedOnUnderlyingRedundancy = false;
    Primordial = false;
    Deleteable = false;
    BlockSize = 512;
    NumberOfBlocks = 143360000;
    ConsumableBlocks = 143360000;
};
)mof");
    // The last part of the InstanceID is the number of the volume. getAssociatedPairs() relies on
    // this.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_SASStorageRedundancySet")),
              R"mof(instance of ZMV_SASStorageRedundancySet {
    InstanceID = "ZMV_SASStorageRedundancySet-0-1";
    ElementName = "Storage Redundancy Set";
    LoadBalanceAlgorithm = 2;
    MaxNumberSupported = 0;
    MinNumberSupported = 0;
    RedundancyStatus = 2;
    TypeOfSet = {5};
};
)mof");
    // The first value of OperationalStatus is the general status, and the other three describe
    // parts of the enclosure. Later tests expect 32768, 32772 and 32776 there when the parts can't
    // be read.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_SASStorageEnclosureProcessor")),
              R"mof(instance of ZMV_SASStorageEnclosureProcessor {
    CreationClassName = "ZMV_SASStorageEnclosureProcessor";
    Name = "ZMV_SASStorageEnclosureProcessor-0-1";
    ElementName = "Port 1I Box 1";
    OperationalStatus = {2, 32769, 32774, 32777};
    EnabledState = 5;
    RequestedState = 12;
    EnabledDefault = 2;
    NameFormat = "other";
    Dedicated = {2};
    OtherDedicatedDescriptions = {"SDE"};
    IdentifyingDescriptions = {"Other Vendor Specific Name"};
    OtherIdentifyingInfo = {"BOXMAKER:BX7"};
};
)mof");
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_SASDriveCage")), R"mof(instance of ZMV_SASDriveCage {
    CreationClassName = "ZMV_SASDriveCage";
    Tag = "ZMV_SASDriveCage-0-1";
    ElementName = "Port 1I Box 1";
    Name = "BX7";
    SerialNumber = "BX7";
    Manufacturer = "BOXMAKER";
    Model = "SHELF25";
    PartNumber = "N/A";
    Version = "N/A";
    RemovalConditions = 2;
    DriveBays = 25;
    BackplaneSpeed = 0;
    DuplexLocation = 0;
};
)mof");
    // The DeviceID is the serial number of the drive, and the name is its SAS address. The tests
    // about moved and exchanged drives depend on this difference: the DeviceID stays with the
    // drive.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_SASDiskDrive")), R"mof(instance of ZMV_SASDiskDrive {
    CreationClassName = "ZMV_SASDiskDrive";
    SystemCreationClassName = "ZMV_SASArraySystem";
    SystemName = "SH100";
    DeviceID = "D1";
    Name = "500000000000000A";
    ElementName = "Port 1I Box 1 Bay 1";
    OperationalStatus = {2};
    EnabledState = 5;
    RequestedState = 12;
    EnabledDefault = 2;
    TallowDriveCarrierAuthStatus = 4;
    DriveConfiguration = 2;
    DriveHasMNPData = false;
    DriveInterface = 3;
    Description = "SAS";
    DrivePlacement = 0;
    DriveRotationalSpeed = 10000;
    NegotiatedDataWidth = 0;
    NegotiatedSpeed = 0;
};
)mof");
    // The extent describes the storage space of the same drive and has the same DeviceID. It has
    // its own status, which can differ from that of the drive.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_SASStorageExtent")), R"mof(instance of ZMV_SASStorageExtent {
    CreationClassName = "ZMV_SASStorageExtent";
    SystemCreationClassName = "ZMV_SASArraySystem";
    SystemName = "SH100";
    DeviceID = "D1";
    ElementName = "Port 1I Box 1 Bay 1";
    Name = "D1";
    OperationalStatus = {2};
    EnabledState = 5;
    RequestedState = 12;
    EnabledDefault = 2;
    ExtentStatus = {2};
    BlockSize = 512;
    ConsumableBlocks = 143360000;
    NumberOfBlocks = 143360000;
};
)mof");
    // The product name keeps the spaces with which the drive fills the field up to 16 characters.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_SASDiskDriveFirmware")), R"mof(instance of ZMV_SASDiskDriveFirmware {
    InstanceID = "D1";
    Name = "Disk Drive Firmware";
    Caption = "Disk Drive Firmware";
    Description = "Disk Drive Firmware";
    Classifications = {10};
    ClassificationDescriptions = {"Disk Drive Firmware"};
    IdentityInfoValue = {"VRT:DK0072          ", "Storage Device"};
    IdentityInfoType = {"CIM:SoftwareFamily", "VRT:SoftwareCategory"};
    ElementName = "DK0072          ";
    Manufacturer = "JQ";
    VersionString = "JQD3";
    IsEntity = false;
};
)mof");
    // The version 12 is the number of the application firmware from the description of the
    // carrier. The first instance belongs to D1, the only drive whose carrier reports version
    // numbers.
    EXPECT_EQ(getFirstInstance(enumerate("ZMV_SASTallowDriveCarrierAppFirmware")),
              R"mof(instance of ZMV_SASTallowDriveCarrierAppFirmware {
    InstanceID = "VRT:ZMV_SASTallowDriveCarrierAppFirmware-D1";
    Name = "Tallow Drive Carrier Application Firmware";
    Caption = "Tallow Drive Carrier Application Firmware";
    Description = "Tallow Drive Carrier Application Firmware";
    Classifications = {10};
    ClassificationDescriptions = {"Tallow Drive Carrier Application Firmware"};
    IdentityInfoValue = {"VRT:DK0072          ", "Storage Device"};
    IdentityInfoType = {"CIM:SoftwareFamily", "VRT:SoftwareCategory"};
    ElementName = "Tallow Drive Carrier Application Firmware";
    TargetTypes = {"DK0072          "};
    Manufacturer = "JQ";
    MajorVersion = 12;
    VersionString = "12";
    IsEntity = true;
    OperationalStatus = {2};
    StatusDescriptions = {"Tallow Drive Carrier Application Firmware Status: OK"};
    HealthState = 5;
};
)mof");
}

TEST_F(SasTest, PublishesRedundancyOfEachRaidLevel)
{
    // Only the type of the volume changes, while D1 and D2 stay its members. So the expected
    // values depend on the RAID level alone. The type 6 has no level that the provider knows: it
    // is called "No RAID" like the type 8, but the provider publishes no statement about its
    // redundancy. Then only the two spaces between three empty values remain.
    struct {
        char const* type;
        char const* name;
        char const* redundancy; // the values of DataRedundancy, PackageRedundancy and NoSinglePointOfFailure
        char const* faultTolerance;
    } const cases[] = {
        {"1", "RAID 0", "1 0 false", "1"}, {"2", "RAID 1", "2 1 true", "2"},   {"3", "RAID 0+1", "2 1 true", "3"},
        {"4", "RAID 5", "1 1 true", "5"},  {"5", "RAID 1+5", "2 1 true", "6"}, {"8", "No RAID", "1 0 false", ""},
        {"6", "No RAID", "  ", ""},
    };
    for (auto const& [type, name, redundancy, faultTolerance] : cases) {
        SCOPED_TRACE(type);
        setField("/volumes/0/type", type);
        runPassAndGetEvents();
        // The quotation marks are part of the expected value, because getValues() returns texts as
        // they are printed.
        EXPECT_EQ(getValues("ElementName", "ZMV_SASStorageSetting"), std::string("\"") + name + '"');
        EXPECT_EQ(getValues("ElementName", "ZMV_SASStorageVolume"), std::string("\"Logical Volume 1 (") + name + ")\"");
        // The setting contains the goal and the volume the actual value. Both must agree, so they
        // are compared with the same expected text.
        EXPECT_EQ(getValues("DataRedundancyGoal", "ZMV_SASStorageSetting") + ' ' +
                      getValues("PackageRedundancyGoal", "ZMV_SASStorageSetting") + ' ' +
                      getValues("NoSinglePointOfFailure", "ZMV_SASStorageSetting"),
                  redundancy);
        EXPECT_EQ(getValues("DataRedundancy", "ZMV_SASStorageVolume") + ' ' +
                      getValues("PackageRedundancy", "ZMV_SASStorageVolume") + ' ' +
                      getValues("NoSinglePointOfFailure", "ZMV_SASStorageVolume"),
                  redundancy);
        EXPECT_EQ(getValues("FaultTolerance", "ZMV_SASStorageVolume"), faultTolerance);
    }
}

TEST_F(SasTest, PublishesStatusOfDrive)
{
    // The steps build on each other, because a field keeps its value until another step changes
    // it. For example, the status returns from 6 to 5 when "failed" is false again, as the drive
    // still predicts its failure. It only becomes 2 after "failurePredicted" is false, too.
    struct {
        char const* field;
        char const* value;
        char const* driveStatus;
        char const* extentStatus;
    } const cases[] = {
        {"failurePredicted", "true", "{5}", "{5}"},
        {"failed", "true", "{6}", "{6}"},
        {"failed", "false", "{5}", "{5}"},
        {"wear", R"({"hours": 20000, "used": 10000, "wornOut": true})", "{5, 32774}", "{0}"},
        {"wear", R"({"hours": 20000, "used": 100})", "{5}", "{5}"},
        {"failurePredicted", "false", "{2}", "{2}"},
        {"carrier", R"({"answer": 255})", "{3, 32775}", "{0}"},
        {"attached", "false", "{0}", "{0}"},
    };
    for (auto const& [field, value, driveStatus, extentStatus] : cases) {
        setField(std::string("/drives/D4/") + field, value);
        runPassAndGetEvents();
        // D4 is the last drive. The preceding "{2}" belongs to D3 and shows that this drive isn't
        // affected.
        EXPECT_THAT(getValues("OperationalStatus", "ZMV_SASDiskDrive"), EndsWith(std::string("{2} ") + driveStatus))
            << field;
        EXPECT_THAT(getValues("OperationalStatus", "ZMV_SASStorageExtent"),
                    EndsWith(std::string("{2} ") + extentStatus))
            << field;
    }
}

// A drive that doesn't spin up still reports its manufacturer and model, but not its capacity.
TEST_F(SasTest, SendsAlertIfDriveNoLongerSpinsUp)
{
    // The first pass without a capacity raises no event, because a single failure is ignored. The
    // second one does. A removal and a recovery, however, are reported in the first pass. After
    // the drive is inserted again, it gets time to spin up, so its status is unknown and not
    // failed.
    struct {
        char const* field;
        char const* value;
        char const* eventsOfFirstPass;
        char const* eventsOfSecondPass;
        char const* status;
    } const steps[] = {
        {"megabytes", "null", "", "202", "{6}"},
        {"attached", "false", "202", "", "{2}"}, // D4 is no longer published, so D3 is the last drive.
        {"attached", "true", "", "", "{0}"},     // The drive may still be spinning up.
        {"megabytes", "140000", "201", "", "{2}"},
    };
    // Without a subscription, no events would be raised. The pass after it records the healthy
    // state with which the steps are compared.
    server("subscribe");
    runPassAndGetEvents();
    LogCapture log("ZMVSASHBA");
    for (auto const& [field, value, eventsOfFirstPass, eventsOfSecondPass, status] : steps) {
        setField(std::string("/drives/D4/") + field, value);
        EXPECT_EQ(runPassAndGetEvents(), eventsOfFirstPass) << field << ' ' << value;
        EXPECT_EQ(runPassAndGetEvents(), eventsOfSecondPass) << field << ' ' << value;
        // The third pass shows that a failure that persists isn't reported again.
        EXPECT_EQ(runPassAndGetEvents(), "") << field << ' ' << value;
        EXPECT_THAT(getValues("OperationalStatus", "ZMV_SASDiskDrive"), EndsWith(status)) << field << ' ' << value;
    }
    // The capacity is missing in the first and in the third step, for three passes each. There
    // must be two messages and not six.
    EXPECT_EQ(countOccurrences("can't be read", log.takeLines()), 2) << "the log must contain each failure once";

    // The list of devices can't be read at the same time, so the missing capacity proves nothing
    // about the drive. Even three passes must not raise an event.
    setFailures(R"({"readSasDevices": {"*": 5}, "sendScsi": {"500000000000000D 25": 5, "500000000000000D 9E": 5}})");
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(runPassAndGetEvents(), "")
            << "the adapter may be the cause, because it can't list its devices, either";
    // Discards the messages about the failures above, so that only those about the next failure
    // are counted.
    log.takeLines();
    setFailures(R"({"sendScsi": {"500000000000000D": 5}})");
    runPassAndGetEvents();
    EXPECT_EQ(runPassAndGetEvents(), "202");
    EXPECT_EQ(countOccurrences("can't be read", log.takeLines()), 1)
        << "a drive that doesn't respond at all must be logged once, too";
    setFailures(R"({"sendScsi": {"500000000000000D 25": 5, "500000000000000D 9E": 5}})");
    EXPECT_EQ(runPassAndGetEvents(), "") << "the drive identifies itself again, but still doesn't report its capacity";
    // 3000000 MiB are 6144000000 blocks of 512 bytes, more than a 32-bit number can hold. Command
    // 25 works again, but only command 9E could return the real capacity, and this one still
    // fails.
    setField("/drives/D4/megabytes", "3000000");
    setFailures(R"({"sendScsi": {"500000000000000D 9E": 5}})");
    EXPECT_EQ(runPassAndGetEvents(), "201")
        << "command 25 can't return such a large capacity, but its response shows that the drive has spun up";
}

TEST_F(SasTest, SendsOneAlertIfDriveFailsInSeveralWays)
{
    auto const* const noFailure = "{}";
    auto const* const identityFailure = R"({"sendScsi": {"500000000000000D 12": 5}})";
    auto const* const completeFailure = R"({"sendScsi": {"500000000000000D": 5}})";
    // Failures of different kinds are counted together: the missing identity in the first step and
    // the complete failure in the second one are two failures in a row. A failure that the adapter
    // reports needs no second pass, as the sixth step shows. While the drive is failed, another
    // reason raises no further event. The event 201 must wait until all reasons are gone.
    struct {
        char const* failures;
        char const* isReportedFailed; // whether the adapter reports the drive as failed
        char const* events;
    } const steps[] = {
        {identityFailure, "false", ""}, {completeFailure, "false", "202"}, {completeFailure, "false", ""},
        {completeFailure, "true", ""},  {noFailure, "false", "201"},       {noFailure, "true", "202"},
        {completeFailure, "false", ""}, {completeFailure, "false", ""},    {noFailure, "false", "201"},
    };
    server("subscribe");
    runPassAndGetEvents();
    // The number is only used in the message, because several steps have identical fields and
    // couldn't be told apart.
    for (int number = 1; auto const& [failures, isReportedFailed, events] : steps) {
        setFailures(failures);
        setField("/drives/D4/failed", isReportedFailed);
        EXPECT_EQ(runPassAndGetEvents(), events) << "step " << number++;
    }
}

TEST_F(SasTest, GivesNewDriveTwoMinutesToSpinUp)
{
    server("subscribe");
    setField("/drives/D4/megabytes", "null");
    // In the first pass, the drives can't be listed. D4 must nevertheless count as present from
    // the start when the list becomes readable, so it doesn't get the time that a newly inserted
    // drive gets.
    setFailures(R"({"readSasDevices": {"*": 5}})");
    EXPECT_EQ(runPassAndGetEvents(), "");
    setFailures("{}");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(runPassAndGetEvents(), "202") << "the drive was already present when the provider started";

    setField("/drives/D5", R"({"address": "500000000000000E", "vendor": "JQ"})");
    // The passes run 0, 60 and 120 seconds after the drive was inserted, so the alert is expected
    // in the third one. The fourth one must not repeat it.
    for (auto const* events : {"", "", "202", ""}) {
        EXPECT_EQ(runPassAndGetEvents(), events);
        server("wait 60");
    }

    setField("/drives/D6", R"({"address": "500000000000000F", "vendor": "JQ"})");
    EXPECT_EQ(runPassAndGetEvents(), "");
    // The waiting time only applies to a drive that identifies itself but has no capacity yet. D6
    // stops responding, so the alert already comes in the second pass with this failure, after 60
    // seconds.
    setFailures(R"({"sendScsi": {"500000000000000F": 5}})");
    for (auto const* events : {"", "202", "", ""}) {
        EXPECT_EQ(runPassAndGetEvents(), events) << "the drive has stopped identifying itself";
        server("wait 60");
    }

    // The drive reports its capacity in its first pass. When the capacity is missing later, the
    // waiting time no longer applies, although the drive is new.
    setField("/drives/D7", R"({"address": "5000000000000010", "vendor": "JQ", "megabytes": 140000})");
    EXPECT_EQ(runPassAndGetEvents(), "");
    setField("/drives/D7/megabytes", "null");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(runPassAndGetEvents(), "202") << "the drive had already spun up";
}

TEST_F(SasTest, PublishesSizeAndRedundancyOfStoragePools)
{
    // Returns the sizes in the order of all drives used with RAID, drives without a volume, and
    // the storage pool of the adapter.
    auto const getPoolSizes = [this] {
        return getValues("TotalManagedSpace", "ZMV_SASPrimordialPool") + ' ' +
               getValues("TotalManagedSpace", "ZMV_SASPrimordialPoolNoRaid") + ' ' +
               getValues("TotalManagedSpace", "ZMV_SASStoragePool");
    };
    setFailures(R"({"sendScsi": {"500000000000000A": 5}})");
    // The capacity of D1 isn't known, so only D2 and D3 count for the volume: 2 * 70000 = 140000.
    // The second value is D4 alone, which happens to have the same size.
    EXPECT_EQ(getPoolSizes(), "140000 140000 140000");
    setFailures("{}");
    runPassAndGetEvents();
    // With D1, the sum is 3 * 70000 = 210000. A spare drive counts like a member.
    EXPECT_EQ(getPoolSizes(), "210000 140000 210000");
    EXPECT_EQ(getValues("DataRedundancyDefault", "ZMV_SASStorageCapabilities"), "2 0 2");
    EXPECT_EQ(getValues("NoSinglePointOfFailure", "ZMV_SASStorageCapabilities"), "true false true");
    setField("/volumes/0/members", R"(["D1"])");
    // D4 becomes a spare drive and D2 is unused now: 70000 + 70000 + 140000 = 280000 in the pools
    // with the volume, and 70000 for D2.
    setField("/volumes/0/spares", R"(["D3", "D4"])");
    runPassAndGetEvents();
    EXPECT_EQ(getPoolSizes(), "280000 70000 280000");
    // A volume with a single member can't store its data twice, although its type still stands for
    // a mirrored volume.
    EXPECT_EQ(getValues("DataRedundancyDefault", "ZMV_SASStorageCapabilities"), "1 0 1");
    EXPECT_EQ(getValues("DataRedundancyMin", "ZMV_SASStorageCapabilities"), "0 0 0");
    EXPECT_EQ(getValues("NoSinglePointOfFailure", "ZMV_SASStorageCapabilities"), "false false false");
}

TEST_F(SasTest, SendsAlertsWhenStatusOfAdapterOrDeviceChanges)
{
    // Each step starts from the state of the previous one, because the events are about changes.
    // Volumes raise 103 again when they change from degraded to being rebuilt. An unknown status,
    // such as 0 for the adapter or 9 for the volume, raises nothing, and neither does the change
    // from one to two defective power supplies.
    struct {
        char const* field;
        char const* value;
        char const* events;
    } const steps[] = {
        {"/status", "2", "2"},
        {"/status", "0", ""}, // The status is unknown.
        {"/status", "1", "1"},
        {"/volumes/0/status", "1", "103"},
        {"/volumes/0/status", "2", "103"},
        {"/volumes/0/status", "0", "101"},
        {"/volumes/0/status", "3", "102"},
        {"/volumes/0/status", "4", "102"},
        {"/volumes/0/status", "9", ""},
        {"/volumes/0/status", "0", "101"},
        {"/drives/D1/failurePredicted", "true", "204"},
        {"/drives/D1/failurePredicted", "false", "201"},
        {"/drives/D1/failed", "true", "202"},
        {"/drives/D1/failed", "false", "201"},
        {"/drives/D1/carrier/answer", "255", "402"},
        {"/drives/D1/attached", "false", ""}, // no alert, because the carrier of D1 isn't authentic
        {"/drives/D1/attached", "true", "402"},
        {"/drives/D1/carrier/answer", "1", "201"},
        {"/drives/D4/wear", R"({"hours": 20000, "used": 10000, "wornOut": true})", "401"},
        {"/drives/D4/wear", R"({"hours": 20000, "used": 1})", "201"},
        {"/enclosures/BX7/powerSupplies", "[1, 2]", "303"},
        {"/enclosures/BX7/powerSupplies", "[2, 2]", ""},
        {"/enclosures/BX7/powerSupplies", "[1, 5]", "301"},
        {"/enclosures/BX7/powerSupplies", "[1, 1]", "302"},
        {"/enclosures/BX7/fans", "[1, 2]", "305"},
        {"/enclosures/BX7/fans", "[2, 2]", "306"},
        {"/enclosures/BX7/fans", "[1, 1]", "304"},
        {"/enclosures/BX7/temperatures", "[3]", "308"},
        {"/enclosures/BX7/temperatures", "[2]", "309"},
        {"/enclosures/BX7/temperatures", "[1]", "307"},
    };
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), "");
    for (auto const& [field, value, events] : steps) {
        setField(field, value);
        EXPECT_EQ(runPassAndGetEvents(), events) << field << ' ' << value;
        // Repeats the pass without a change. This would reveal an event that depends on the
        // current state instead of a change.
        EXPECT_EQ(runPassAndGetEvents(), "") << "each change must be reported once";
    }
}

TEST_F(SasTest, SendsAlertsAboutExistingFailuresOnceClientSubscribes)
{
    setField("/drives/D1/failed", "true");
    setField("/drives/D4/megabytes", "null");
    setField("/volumes/0/status", "1");
    setField("/enclosures/BX7/powerSupplies", "[]");
    setField("/enclosures/BX7/fans", "[]");
    // The provider must remember which failures it couldn't report. This pass also counts as the
    // first one in which the capacity of D4 is missing, so that D4 is failed in the next pass.
    EXPECT_EQ(runPassAndGetEvents(), "") << "no client has subscribed yet";
    server("subscribe");
    // The two events 202 are about D1, which the adapter reports as failed, and about D4, which
    // has no capacity. The missing power supplies raise 301, but the missing fans raise nothing,
    // because no fan was present before.
    EXPECT_EQ(runPassAndGetEvents(), "103, 202, 202, 301");
}

TEST_F(SasTest, DescribesFailedDeviceInAlert)
{
    // Only the properties that depend on the device are compared. They are printed in the order of
    // the alert, not in the order of this set.
    std::set<std::string> const properties = {
        "Description",
        "AlertingManagedElement",
        "PerceivedSeverity",
        "HWFirmwareVersion",
        "HWLogicalLocation",
        "HWManufacturer",
        "HWSerialNumber",
        "DeviceModel",
        "TrapID",
        "IndicationOIDs",
        "EventCategory",
    };
    server("subscribe");
    setField("/status", "2");
    setField("/volumes/0/status", "3");
    setField("/drives/D1/failed", "true");
    setField("/enclosures/BX7/fans", "[1, 2]");
    // The alerts about one pass are sorted: the adapter first, then volumes, drives and
    // enclosures. A volume isn't a piece of hardware, so its alert has no properties for the
    // location, firmware and serial number. The fan alert has the lower severity 3, because one of
    // the two fans still works.
    EXPECT_EQ(selectProperties(properties, runPassAndGetAlerts()), R"mof(PerceivedSeverity = 5;
Description = "A SAS/SATA HBA status has changed to Error.";
AlertingManagedElement = "//srv1/root/vrt:ZMV_SASArrayController.CreationClassName=\"ZMV_SASArrayController\",Name=\"SH100\"";
EventCategory = 11;
HWLogicalLocation = {"Slot 3"};
HWFirmwareVersion = {"1.26.82.0", ""};
HWManufacturer = "JQ";
HWSerialNumber = {"SH100", ""};
DeviceModel = "JQ N330 Host Bus Adapter";
PerceivedSeverity = 5;
Description = "A logical drive status has changed to Error.";
AlertingManagedElement = "//srv1/root/vrt:ZMV_SASStorageVolume.CreationClassName=\"ZMV_SASStorageVolume\",SystemCreationClassName=\"ZMV_SASArraySystem\",SystemName=\"SH100\",DeviceID=\"StorageVolume:1\"";
EventCategory = 6;
PerceivedSeverity = 5;
Description = "A physical drive status has changed to Error.";
AlertingManagedElement = "//srv1/root/vrt:ZMV_SASDiskDrive.CreationClassName=\"ZMV_SASDiskDrive\",SystemCreationClassName=\"ZMV_SASArraySystem\",SystemName=\"SH100\",DeviceID=\"D1\"";
EventCategory = 6;
HWLogicalLocation = {"Port 1I Box 1 Bay 1"};
HWFirmwareVersion = {"JQD3", ""};
HWManufacturer = "JQ";
HWSerialNumber = {"D1", ""};
DeviceModel = "DK0072          ";
PerceivedSeverity = 3;
Description = "A Storage Enclosure Fan status has changed to Degraded. An enclosure has detected there may a problem with one or more of the fans.";
AlertingManagedElement = "//srv1/root/vrt:ZMV_SASStorageEnclosureProcessor.CreationClassName=\"ZMV_SASStorageEnclosureProcessor\",Name=\"ZMV_SASStorageEnclosureProcessor-0-1\"";
EventCategory = 24;
HWLogicalLocation = {"Port 1I Box 1"};
HWSerialNumber = {"BX7", ""};
DeviceModel = "SHELF25";
)mof");
}

TEST_F(SasTest, UpdatesInstancesWhenDrivesAreRemovedAndAdded)
{
    server("subscribe");
    runPassAndGetEvents();
    // Discards the numbers of the initial instances, so that the next calls only return the
    // changes.
    getChangedInstanceCounts();
    setField("/drives/D4/attached", "false");
    EXPECT_EQ(runPassAndGetEvents(), "202");
    EXPECT_EQ(getChangedInstanceCounts(), "")
        << "the drive stays published for one pass, because the alert refers to it";
    // The removed drive is published as failed for one pass. A client that receives the alert can
    // still look up the drive to which it refers.
    EXPECT_EQ(getValues("OperationalStatus", "ZMV_SASDiskDrive"), "{2} {2} {2} {6}");
    EXPECT_EQ(runPassAndGetEvents(), "");
    // All instances of D4 disappear together. D4 was the only drive without a volume, so the pool
    // of these drives has no associations left, and the number of carrier firmware instances falls
    // from 2 to 1.
    EXPECT_EQ(getChangedInstanceCounts(),
              "0 SASPrimordialPoolNoRaidStorageExtent, "
              "1 SASTallowDriveCarrierAppFirmware SASTallowDriveCarrierBootldrFirmware "
              "SASTallowDrvCarrierAppElementFirmwareIdentity SASTallowDrvCarrierAppInstalledFirmwareIdentity "
              "SASTallowDrvCarrierBootldrElementFirmwareIdentity SASTallowDrvCarrierBootldrInstalledFirmwareIdentity, "
              "3 SASDiskDrive SASStorageExtent SASDiskDriveFirmware SASDiskPhysicalPackage SASDiskDriveLocation "
              "SASArraySystemDiskDrive SASArraySystemStorageExtent SASDiskDriveDiskDriveFirmware "
              "SASDiskPhysicalPackageDiskDrive SASDiskPhysicalPackageDiskDriveLocation "
              "SASDriveCageDiskPhysicalPackage");

    setField("/drives/D4/attached", "true");
    EXPECT_EQ(runPassAndGetEvents(), "201");
    EXPECT_THAT(getChangedInstanceCounts(), HasSubstr("4 SASDiskDrive SASStorageExtent "));
    // This drive is connected to the port 2I without an enclosure, so its position below contains
    // a device number instead of a box and a bay.
    setField("/drives/D5", R"({"address": "500000000000000E", "port": "2I", "vendor": "JQ", "megabytes": 1})");
    EXPECT_EQ(runPassAndGetEvents(), "");
    // D4 has its previous number 4 again, and the new drive gets the next free one.
    EXPECT_THAT(getValues("Name", "ZMV_SASDiskDriveLocation"),
                EndsWith("Location-0-4\" \"ZMV_SASDiskDriveLocation-0-5\""));
    EXPECT_THAT(getValues("PhysicalPosition", "ZMV_SASDiskDriveLocation"),
                EndsWith("\"Port:1I-Box:1-bay:4\" \"Port:2I-Device:5\""));
}

TEST_F(SasTest, PublishesRemovedDriveUntilSpareDriveReplacesIt)
{
    server("subscribe");
    runPassAndGetEvents();
    setField("/drives/D1/attached", "false");
    setField("/volumes/0/status", "1");
    EXPECT_EQ(runPassAndGetEvents(), "103, 202");
    EXPECT_EQ(runPassAndGetEvents(), "");
    // Two passes after its removal, D1 is still published, unlike an unassigned drive. The volume
    // still refers to it, and an administrator must see which drive has to be replaced.
    EXPECT_EQ(getValues("OperationalStatus", "ZMV_SASDiskDrive"), "{6} {2} {2} {2}");

    // The spare drive D3 replaces D1.
    setField("/volumes/0",
             R"({"type": 2, "status": 2, "megabytes": 70000, "members": ["D2", "D3"], "rebuilding": "D3"})");
    // The new state of the volume raises an event, but D1 doesn't: its failure was already
    // reported. D1 disappears in the same pass, because the volume no longer refers to it.
    EXPECT_EQ(runPassAndGetEvents(), "103");
    EXPECT_EQ(getValues("DeviceID", "ZMV_SASStorageExtent"), "\"D2\" \"D3\" \"D4\"");
    // The value 11 marks both D3 and the volume while the data are being rebuilt.
    EXPECT_EQ(getValues("ExtentStatus", "ZMV_SASStorageExtent"), "{2} {11} {2}");
    EXPECT_EQ(getValues("ExtentStatus", "ZMV_SASStorageVolume"), "{11}");
    setField("/volumes/0/status", "0");
    EXPECT_EQ(runPassAndGetEvents(), "101");
}

TEST_F(SasTest, KeepsInstancesWhileAdapterCantBeRead)
{
    server("subscribe");
    // One device is degraded from the beginning. A provider that forgot the state during a failure
    // would send this alert again after the recovery.
    setField("/volumes/0/status", "1");
    EXPECT_EQ(runPassAndGetEvents(), "103");
    getChangedInstanceCounts();
    for (auto const* operation : {"readSasDevices", "readSasRaidSet", "readSasController"}) {
        setFailures(std::string("{\"") + operation + R"(": {"*": 5}})");
        // The first pass with a failure is tolerated anyway. The second one shows that the
        // instances are also kept when the provider regards the adapter as unreadable.
        EXPECT_EQ(runPassAndGetEvents(), "") << operation;
        EXPECT_EQ(runPassAndGetEvents(), "") << operation;
        EXPECT_EQ(getChangedInstanceCounts(), "") << operation;
        setFailures("{}");
        EXPECT_EQ(runPassAndGetEvents(), "") << operation;
    }
}

TEST_F(SasTest, IgnoresSingleReadFailures)
{
    auto const* const allOperations = R"({"readSasController": {"*": 5}, "readSasRaidSet": {"*": 5},
                                          "readSasDevices": {"*": 5}, "sendScsi": {"*": 5}, "sendSmp": {"*": 5}})";
    server("subscribe");
    // Each failure is followed by a pass without failures. Two failures in a row would no longer
    // be ignored.
    for (auto const* failures : {R"({"sendScsi": {"*": 5}})", "{}", allOperations, "{}"}) {
        setFailures(failures);
        EXPECT_EQ(runPassAndGetEvents(), "") << failures;
    }
    // From here on, several devices have a status other than OK. This is the harder case: a failed
    // operation must neither reset such a status nor raise its alert again after the recovery.
    setField("/drives/D1/failurePredicted", "true");
    setField("/drives/D1/carrier/answer", "255");
    setField("/drives/D3/carrier/answer", "255");
    setField("/enclosures/BX7/fans", "[1, 2]");
    setField("/volumes/0/status", "1");
    // D1 has two problems, but raises only one event: the predicted failure, 204. The event 402 is
    // about the carrier of D3.
    EXPECT_EQ(runPassAndGetEvents(), "103, 204, 402, 305");
    getChangedInstanceCounts();
    // The result includes the computer system, because its status is calculated from all devices
    // and would reveal a change that the single devices hide.
    auto const getStatuses = [this] {
        return getValues("OperationalStatus", "ZMV_SASStorageVolume") +
               getValues("OperationalStatus", "ZMV_SASDiskDrive") +
               getValues("OperationalStatus", "ZMV_SASStorageEnclosureProcessor") +
               getValues("OperationalStatus", "ZMV_ComputerSystem");
    };
    auto const previousStatuses = getStatuses();
    for (auto const* failures : {allOperations, R"({"readSasController": {"*": 5}})", R"({"readSasRaidSet": {"*": 5}})",
                                 R"({"readSasDevices": {"*": 5}})", R"({"sendScsi": {"*": 5}})",
                                 R"({"sendScsi": {"500000000000000A 25": 5}})"}) {
        // The pass without failures after each failure also resets the number of failures in a
        // row, so the next case starts with its first failure again.
        for (auto const* currentFailures : {failures, "{}"}) {
            setFailures(currentFailures);
            EXPECT_EQ(runPassAndGetEvents(), "") << failures;
            EXPECT_EQ(getStatuses(), previousStatuses) << failures;
            EXPECT_EQ(getChangedInstanceCounts(), "") << failures;
        }
    }
    // The missing answer doesn't prove that the carrier is authentic, so the provider must not
    // send an alert as if the problem were solved.
    setField("/drives/D3/carrier", "null");
    EXPECT_EQ(runPassAndGetEvents(), "") << "the carrier doesn't respond";
}

TEST_F(SasTest, PublishesUnknownStatusWhileAdapterDoesntRespond)
{
    // The order is volume, system, controller, enclosure, four drives, collection and server. The
    // expected texts below must have the same order.
    auto const getStatuses = [this] {
        std::string statuses;
        for (auto const* name :
             {"StorageVolume", "ArraySystem", "ArrayController", "StorageEnclosureProcessor", "DiskDrive"})
            statuses += getValues("OperationalStatus", std::string("ZMV_SAS") + name) + ' ';
        return statuses + getValues("GroupOperationalStatus", "ZMV_SASStorageSpecificCollection") + ' ' +
               getValues("OperationalStatus", "ZMV_ComputerSystem");
    };
    server("subscribe");
    runPassAndGetEvents();
    auto const healthyStatuses = getStatuses();
    LogCapture log("ZMVSASHBA");
    setFailures(R"({"readSasController": {"*": 5}, "readSasRaidSet": {"*": 5}, "readSasDevices": {"*": 5},
             "sendScsi": {"*": 5}, "sendSmp": {"*": 5}})");
    // After two failures in a row, the status becomes unknown. No alert is sent, not even about
    // the drives, because the adapter itself can be the reason why they don't respond.
    for (int i = 0; i < 4; ++i)
        EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(getStatuses(), "{0} {0} {0} {0, 32768, 32772, 32776} {0} {0} {0} {0} {0} {0, 0}");
    EXPECT_EQ(countOccurrences("can't be read", log.takeLines()), 4)
        << "the log must mention the adapter, the list of its devices, the volume and the enclosure once";
    // A single successful pass must restore all statuses, and this recovery must not raise any
    // event, either.
    setFailures("{}");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(getStatuses(), healthyStatuses);

    setFailures(R"({"sendScsi": {"5000000000000100 1C": 5}})");
    runPassAndGetEvents();
    runPassAndGetEvents();
    // The unknown state of the enclosure makes the system, the collection and the server unknown,
    // but not the controller, the volume and the drives, which can still be read.
    EXPECT_EQ(getStatuses(), "{2} {0} {2} {0, 32768, 32772, 32776} {2} {2} {2} {2} {0} {0, 0}")
        << "the enclosure may have failed";
}

TEST_F(SasTest, PublishesOtherDevicesWhileVolumesCantBeRead)
{
    setField("/drives/D2/carrier", "null");
    // At first, neither the volumes nor the devices are known. In the second pass, only the
    // volumes are still missing. The other devices must be published without waiting for them.
    setFailures(R"({"readSasRaidSet": {"*": 5}, "readSasDevices": {"*": 5}})");
    runPassAndGetEvents();
    setFailures(R"({"readSasRaidSet": {"*": 5}})");
    runPassAndGetEvents();
    EXPECT_EQ(countInstances("ZMV_SASStorageEnclosure"), 1);
    EXPECT_EQ(countInstances("ZMV_SASDriveCageDiskPhysicalPackage"), 4);
    EXPECT_EQ(countInstances("ZMV_SASStorageVolume"), 0);
    // Firmware is published for the carriers of D1, D2 and D4. A carrier without an answer counts
    // here, while the carrier of D3 answers that it doesn't support authentication.
    EXPECT_EQ(countInstances("ZMV_SASTallowDriveCarrierAppFirmware"), 3);
    setFailures("{}");
    setField("/drives/D2/carrier", R"({"answer": 0})");
    runPassAndGetEvents();
    EXPECT_EQ(countInstances("ZMV_SASStorageExtentStorageVolume"), 2);
    setField("/drives/D1/carrier", R"({"answer": 0})");
    runPassAndGetEvents();
    EXPECT_EQ(countInstances("ZMV_SASTallowDriveCarrierAppFirmware"), 1)
        << "the carrier of D1 no longer supports authentication, so its firmware isn't published";
}

TEST_F(SasTest, PublishesUnknownStatusUntilAllAdaptersCanBeOpened)
{
    // The three passes follow each other on the same server: the adapters can't be counted, then
    // the adapter is counted but can't be opened, then everything works. The status must stay
    // unknown in the first two cases, because an adapter with failed devices could be hidden.
    for (auto const& [failures, status] :
         {std::pair(R"({"countSasControllers": {"*": 5}})", "{0}"),
          std::pair(R"({"readSasController": {"*": 19}})", "{0}"), std::pair("{}", "{2}")}) {
        setFailures(failures);
        runPassAndGetEvents();
        EXPECT_EQ(getValues("GroupOperationalStatus", "ZMV_SASStorageSpecificCollection"), status) << failures;
    }
}

TEST_F(SasTest, KeepsServerStatusOkIfAdapterHasNeitherStatusNorDevices)
{
    // This adapter reports no status of its own and has no devices that could supply one. Such an
    // adapter must not make the status of the whole server unknown.
    EXPECT_EQ(server(R"(set /sas '{"0b:00.0": {"status": 0}}')"), "");
    runPassAndGetEvents();
    EXPECT_EQ(getValues("OperationalStatus", "ZMV_ComputerSystem"), "{2, 2}");
}

TEST_F(SasTest, KeepsRemovedEnclosureWhenVolumeBecomesReadable)
{
    setFailures(R"({"readSasRaidSet": {"*": 5}})");
    runPassAndGetEvents();
    // The enclosure disappears in the same pass in which the volume is read for the first time.
    // The provider has already published the enclosure, so it must stay visible as failed instead
    // of disappearing without a trace.
    setField("/enclosures/BX7/attached", "false");
    setFailures("{}");
    runPassAndGetEvents();
    EXPECT_EQ(countInstances("ZMV_SASStorageVolume"), 1);
    EXPECT_EQ(getValues("OperationalStatus", "ZMV_SASStorageEnclosureProcessor"), "{6, 32768, 32772, 32776}");
}

TEST_F(SasTest, RecognisesSataDriveInAnotherSlot)
{
    setField("/drives/D4/sata", "true");
    server("subscribe");
    runPassAndGetEvents();
    getChangedInstanceCounts();
    setField("/drives/D4/address", "\"500000000000001D\""); // Moves D4 to the slot with this address.
    setField("/drives/D4/bay", "9");
    // The address and the bay change, but the serial number is the same. So there must be neither
    // an alert about a removal nor one about a new drive, and no instance is replaced. Only the
    // location changes.
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(getChangedInstanceCounts(), "");
    EXPECT_THAT(getValues("ElementName", "ZMV_SASDiskDrive"), EndsWith("\"Port 1I Box 1 Bay 9\""));
}

// A SATA drive has the address of its slot, so the provider recognises a moved drive by its serial number. If the drive
// in the new slot doesn't report this number immediately, the provider waits for one more pass before it reports the
// old drive as removed.
TEST_F(SasTest, DoesntReportMovedSataDriveAsRemoved)
{
    setField("/drives/D3/sata", "true");
    setField("/drives/D4/sata", "true");
    server("subscribe");
    runPassAndGetEvents();
    // In the first case, only the serial number can't be read. In the second case, the drive
    // answers no commands at all. Both drives in the new slot could be D4, so its removal must not
    // be reported yet.
    for (auto const& [slot, command] :
         {std::pair("500000000000001D", " 12 01 80"), std::pair("500000000000002D", "")}) {
        setField("/drives/D4/address", '"' + std::string(slot) + '"');
        setFailures(R"({"sendScsi": {")" + std::string(slot) + command + R"(": 5}})");
        EXPECT_EQ(runPassAndGetEvents(), "") << slot << command;
        setFailures("{}");
        // Now the drive reports the serial number of D4, so nothing was removed after all.
        EXPECT_EQ(runPassAndGetEvents(), "") << slot << command;
    }
    EXPECT_EQ(getValues("DeviceID", "ZMV_SASDiskDrive"), R"("D1" "D2" "D3" "D4")");

    setField("/drives/D3/attached", "false");
    // No unidentified drive has appeared here, so there is no reason to wait and the event comes
    // in the first pass.
    EXPECT_EQ(runPassAndGetEvents(), "202") << "there is no new drive that could be the missing one";
    setField("/drives/D3/attached", "true");
    EXPECT_EQ(runPassAndGetEvents(), "201");
    setField("/drives/D4/address", "\"500000000000003D\""); // Another drive, without a serial number, replaces D4.
    setField("/drives/D4/serialNumber", "\"\"");
    // The new drive might still report a serial number, so the provider waits for one pass. In the
    // next pass, it still has none, and the removal of D4 is reported.
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(runPassAndGetEvents(), "202");
    EXPECT_EQ(runPassAndGetEvents(), "");
    setField("/drives/D4/address", "\"500000000000004D\"");
    // The drive had no serial number in its previous slot, either. There is nothing to wait for,
    // so its disappearance is reported immediately.
    EXPECT_EQ(runPassAndGetEvents(), "202") << "a drive without a serial number isn't recognised in another slot";
}

// Administrators swap a dead drive with a working one to find out whether the drive or its slot is defective.
TEST_F(SasTest, RecognisesSataDriveThatIsSwappedWithDeadDrive)
{
    // Without volumes, the drives are unassigned. So a missing drive isn't kept for a volume and
    // disappears after its alert.
    setField("/volumes", "{}");
    setField("/drives/D3/sata", "true");
    setField("/drives/D4/sata", "true");
    server("subscribe");
    // The letter is the last digit of the address of the slot with the dead drive. In the first
    // round, D4 is dead and is now in slot C, while D3 works in slot D. The second round exchanges
    // the roles, so that the order in which the adapter lists the drives can't decide the result.
    for (auto const& [slotOfDeadDrive, workingDrive] : {std::pair("C", "D3"), std::pair("D", "D4")}) {
        SCOPED_TRACE(workingDrive);
        runPassAndGetEvents();
        // Exchanging the serial numbers has the same effect as exchanging the drives, because the
        // addresses belong to the slots.
        setField("/drives/D3/serialNumber", "\"D4\"");
        setField("/drives/D4/serialNumber", "\"D3\"");
        setFailures(R"({"sendScsi": {"500000000000000)" + std::string(slotOfDeadDrive) + R"(": 5}})");
        EXPECT_EQ(runPassAndGetEvents(), "") << "the dead drive may still report its serial number";
        // The working drive is recognised by its serial number in the other slot. The dead one
        // can't be identified, so the provider can't know that it is the drive that is missing.
        // Therefore it reports both.
        EXPECT_EQ(runPassAndGetEvents(), "202, 202")
            << "one alert is about the missing drive, the other about the drive that doesn't respond";
        EXPECT_EQ(runPassAndGetEvents(), "");
        // The drive that doesn't respond has an empty name. It must not get the name of the drive
        // that was in this slot before.
        EXPECT_EQ(getValues("DeviceID", "ZMV_SASDiskDrive"),
                  "\"D1\" \"D2\" \"" + std::string(workingDrive) + "\" \"\"");
        EXPECT_EQ(getValues("OperationalStatus", "ZMV_SASDiskDrive"), "{2} {2} {2} {6}");
        // Returns both drives to their slots. The pass at the start of the next round processes
        // this, and its events are ignored.
        setField("/drives/D3/serialNumber", "\"D3\"");
        setField("/drives/D4/serialNumber", "\"D4\"");
        setFailures("{}");
    }
}

// If a drive of a volume is missing, the adapter only reports the address of the slot in which the drive was.
TEST_F(SasTest, TreatsLastSataDriveInSlotAsMissingDriveOfVolume)
{
    setField("/drives/D2/sata", "true");
    setField("/drives/D4/sata", "true");
    // After the visit of D5, two drives are known with the same address. The latest one, D2, must
    // be taken as the missing drive, although the record of D5 is newer.
    for (auto const* serialNumber : {"D2", "D5", "D2"}) { // The drive D5 is in the slot of D2 for a moment.
        setField("/drives/D2/serialNumber", '"' + std::string(serialNumber) + '"');
        runPassAndGetEvents();
    }
    setField("/drives/D2/attached", "false");
    runPassAndGetEvents();
    // The second pass shows that the association isn't only kept for the single pass in which a
    // removed drive stays published.
    runPassAndGetEvents();
    EXPECT_EQ(getAssociatedPairs("ZMV_SASStorageExtentStorageVolume"), "D1 1, D2 1");

    // D2 can't be missing if it is present in another slot. The volume still lacks a drive, so an
    // unknown one takes its place. It has the number 6, because D1 to D4 and the temporary drive
    // D5 already have records.
    setField("/drives/D4/serialNumber", "\"D2\""); // D2 is now in the slot of D4.
    runPassAndGetEvents();
    runPassAndGetEvents();
    EXPECT_EQ(getValues("ElementName", "ZMV_SASDiskDrive"),
              R"text("Port 1I Box 1 Bay 1" "Port 1I Box 1 Bay 3" "Port 1I Box 1 Bay 4" "Unknown (6)")text");
}

// A new drive replaces a failed drive of a volume, but fails as well and is removed while the volume is being rebuilt.
TEST_F(SasTest, TreatsReplacementThatIsRemovedDuringRebuildAsMissingDriveOfVolume)
{
    setField("/drives/D2/sata", "true");
    runPassAndGetEvents();
    setField("/drives/D2/serialNumber", "\"D5\""); // A new drive, D5, replaces D2.
    // The status "being rebuilt" shows that the volume has accepted D5 as its member. So D5 and
    // not D2 is the missing drive after the removal.
    setField("/volumes/0/status", "2");
    runPassAndGetEvents();
    setField("/drives/D2/attached", "false");
    setField("/volumes/0/status", "1");
    runPassAndGetEvents();
    runPassAndGetEvents();
    EXPECT_EQ(getAssociatedPairs("ZMV_SASStorageExtentStorageVolume"), "D1 1, D5 1");
}

// To find out whether a drive or its slot is defective, an administrator puts a working drive into the slot and then
// removes it again.
TEST_F(SasTest, RemembersMissingDriveOfVolumeIfAnotherDriveWasTriedInItsSlot)
{
    setField("/drives/D2/sata", "true");
    setField("/drives/D4/sata", "true");
    // The provider must know D2 as the member even though it hasn't seen the volume in a healthy
    // state.
    setField("/volumes/0/status", "1"); // The volume is degraded from the start.
    runPassAndGetEvents();
    setField("/drives/D2/attached", "false");
    runPassAndGetEvents();
    for (auto const* status : {"1", "2"}) { // 1: degraded, 2: being rebuilt on the drive D4
        // D4 gets the address of the slot of D2, and gets its own address back below. This is how
        // a drive moves to the slot and returns.
        setField("/drives/D4/address", "\"500000000000000B\"");
        setField("/volumes/0/status", status);
        runPassAndGetEvents();
        setField("/drives/D4/address", "\"500000000000000D\"");
        setField("/volumes/0/status", "1");
        runPassAndGetEvents();
        // D4 is present in its own slot again, so it can't be the missing drive. The provider must
        // return to D2, even if the volume was already being rebuilt on D4.
        EXPECT_EQ(getAssociatedPairs("ZMV_SASStorageExtentStorageVolume"), "D1 1, D2 1") << status;
    }

    setField("/drives/D2/serialNumber", "\"D5\""); // A new drive, D5, replaces D2.
    setField("/drives/D2/attached", "true");
    // The volume is healthy with D5, so D2 is no longer a member.
    setField("/volumes/0/status", "0");
    runPassAndGetEvents();
    setField("/drives/D2/attached", "false");
    setField("/drives/D4/serialNumber", "\"D5\""); // D5 is now in the slot of D4.
    runPassAndGetEvents();
    // D5 is present in another slot and can't be the missing drive. D2 must not be used, either,
    // because D5 had replaced it completely. So the missing drive is unknown.
    EXPECT_THAT(getValues("ElementName", "ZMV_SASDiskDrive"), HasSubstr("Unknown"));
}

// The adapter reports failed drives in its list of devices. If the provider can't read this list, it uses the previous
// list. This list still describes the failed drive, although a working drive has replaced it.
TEST_F(SasTest, DoesntReportReplacementOfFailedDriveAsFailed)
{
    setField("/drives/D4/sata", "true");
    setField("/drives/D4/failed", "true");
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), "202");
    setFailures(R"({"readSasDevices": {"*": 5}})");
    // The old list of devices says that the drive with this address has failed. This statement is
    // about D4 and must not be applied to D5, which only has the same slot.
    setField("/drives/D4/serialNumber", "\"D5\"");
    setField("/drives/D4/failed", "false");
    EXPECT_EQ(runPassAndGetEvents(), "202") << "the alert is about the failed drive, which has been removed";
    setFailures("{}");
    EXPECT_EQ(runPassAndGetEvents(), "");
    // D5 is OK and D4 has disappeared. If the old list had been applied to D5, there would be a
    // second alert above or a status 6 here.
    EXPECT_EQ(getValues("OperationalStatus", "ZMV_SASDiskDrive"), "{2} {2} {2} {2}");
}

// A drive is removed from a volume, and then inserted again. In the first pass after this, the drive doesn't report its
// serial number yet. In the second pass, the drive reports the number, but the volume can't be read.
TEST_F(SasTest, RecognisesSataDriveThatReportsSerialNumberLate)
{
    setField("/drives/D1/sata", "true");
    server("subscribe");
    runPassAndGetEvents();
    setField("/drives/D1/attached", "false");
    EXPECT_EQ(runPassAndGetEvents(), "202");
    setField("/drives/D1/attached", "true");
    setFailures(R"({"sendScsi": {"500000000000000A 12 01 80": 5}})");
    // The drive has no serial number yet, so it might be D1 or a new drive. The provider must
    // report neither its return nor a removal.
    EXPECT_EQ(runPassAndGetEvents(), "");
    setFailures(R"({"readSasRaidSet": {"*": 5}})");
    // The serial number now proves that D1 is back. The unreadable volume must not delay this.
    EXPECT_EQ(runPassAndGetEvents(), "201");
    EXPECT_EQ(countInstances("ZMV_SASDiskDrive"), 4);
    // The temporary record is replaced by that of D1, so there are still four drives. The volume
    // keeps its two members, although it couldn't be read in this pass.
    EXPECT_EQ(countInstances("ZMV_SASStorageExtentStorageVolume"), 2);
}

// A reading operation that fails while the status of several devices changes.
struct ReadFailure {
    std::string operation;
    // "*" means all adapters. Otherwise, this is the address of a device, followed by the first
    // bytes of the commands that fail.
    std::string target;
    bool isInitial;                  // true if the operation already fails when the provider starts
    char const* eventsDuringFailure; // raised although the operation fails
    char const* eventsAfterFailure;  // raised when the operation succeeds again
};

// GoogleTest finds this function by its name and its argument, so it must be in the same namespace
// as ReadFailure. Without it, the names and messages of the test cases would show the bytes of the
// structure.
void PrintTo(ReadFailure const& failure, std::ostream* out)
{
    *out << failure.operation << ' ' << failure.target
         << (failure.isInitial ? " fails from the start" : " fails later");
}

// Adds GetParam() to the fixture. SasTest itself stays without parameters, because the TEST_F
// tests use it.
class SasReadFailureTest : public SasTest, public testing::WithParamInterface<ReadFailure> {};

// While a reading operation fails, a volume and a fan fail, the drive D4 is removed, and the drive D2 reports that it
// is expected to fail.
TEST_P(SasReadFailureTest, DoesntPreventAlertsAboutOtherDevices)
{
    auto const& [operation, target, isInitial, eventsDuringFailure, eventsAfterFailure] = GetParam();
    // Creates the same form that setFailures() expects, for example {"readSasDevices":{"*":5}}.
    auto const failures = Json{{operation, {{target, 5}}}}.dump();
    server("subscribe");
    setFailures(isInitial ? failures : "{}");
    // Two passes are needed if the failure is there from the start: after the second one, it no
    // longer counts as a single failure that can be ignored. So the changes below happen while the
    // provider already knows that it can't read the data.
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(runPassAndGetEvents(), "");
    setFailures(failures);
    setField("/volumes/0/status", "3");
    setField("/drives/D2/failurePredicted", "true");
    setField("/drives/D4/attached", "false");
    setField("/enclosures/BX7/fans", "[1, 2]");
    // Only the events that depend on the failed operation may be missing here.
    EXPECT_EQ(runPassAndGetEvents(), eventsDuringFailure);
    EXPECT_EQ(runPassAndGetEvents(), "");
    setFailures("{}");
    // The provider must catch up on the missing events, but must not repeat those that it has
    // already sent.
    EXPECT_EQ(runPassAndGetEvents(), eventsAfterFailure);
    EXPECT_EQ(runPassAndGetEvents(), "");
    // The final state must be the same for all failures, no matter when the single changes were
    // detected.
    EXPECT_EQ(getValues("DeviceID", "ZMV_SASDiskDrive"), R"("D1" "D2" "D3")");
    EXPECT_EQ(getValues("OperationalStatus", "ZMV_SASArraySystem"), "{6}");
    EXPECT_EQ(countInstances("ZMV_SASStorageVolume") + countInstances("ZMV_SASStorageEnclosure"), 2);
}

// The four changes normally raise 102 for the volume, 204 for D2, 202 for D4 and 305 for the fan.
// In each case, the two lists show which of them are delayed. If the devices can't be listed from
// the start, 202 is missing in both lists: the provider has never seen D4, so it can't report its
// removal. If they become unlisted later, 202 is only delayed. A drive whose identity can't be
// read delays nothing.
INSTANTIATE_TEST_SUITE_P(AllOperations, SasReadFailureTest,
                         testing::Values(ReadFailure{"readSasController", "*", true, "204, 202, 305", "102"},
                                         ReadFailure{"readSasController", "*", false, "102, 204, 202, 305", ""},
                                         ReadFailure{"readSasRaidSet", "*", true, "204, 202, 305", "102"},
                                         ReadFailure{"readSasRaidSet", "*", false, "204, 202, 305", "102"},
                                         ReadFailure{"readSasDevices", "*", true, "102", "204, 305"},
                                         ReadFailure{"readSasDevices", "*", false, "102, 204, 305", "202"},
                                         ReadFailure{"sendScsi", "5000000000000100 1C", true, "102, 204, 202", "305"},
                                         ReadFailure{"sendScsi", "500000000000000B 4D", false, "102, 202, 305", "204"},
                                         ReadFailure{"sendScsi", "500000000000000B 12 01", false, "102, 204, 202, 305",
                                                     ""}));

TEST_F(SasTest, PublishesDeletedVolumesAndRemovedEnclosuresAsFailed)
{
    server("subscribe");
    runPassAndGetEvents();
    setField("/enclosures/BX7/attached", "false");
    EXPECT_EQ(runPassAndGetEvents(), "");
    // The removal raises no event, but the enclosure stays published as failed. When it returns,
    // the power supplies, fans and sensors each report that they are OK.
    EXPECT_EQ(getValues("OperationalStatus", "ZMV_SASStorageEnclosureProcessor"), "{6, 32768, 32772, 32776}");
    setField("/enclosures/BX7/attached", "true");
    EXPECT_EQ(runPassAndGetEvents(), "302, 304, 307");
    EXPECT_EQ(countInstances("ZMV_SASStorageRedundancySet"), 1);
    setField("/volumes", "{}");
    // A deleted volume is reported like a failed one and stays published, but its redundancy set
    // disappears.
    EXPECT_EQ(runPassAndGetEvents(), "102");
    EXPECT_EQ(countInstances("ZMV_SASStorageRedundancySet"), 0);
    // The serial number is part of the key of the volume, because SystemName contains it. The
    // instance of the deleted volume must therefore be published again under the new name.
    setField("/serialNumber", "\"SH101\"");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(getValues("OperationalStatus", "ZMV_SASStorageVolume"), "{6}")
        << "the deleted volume must stay published when the adapter gets another name";
    // The first volume gets the number of the deleted one and continues its record, so there is an
    // event about its recovery. The second volume is new and healthy and raises nothing. Two
    // volumes and not three must be published.
    setField("/volumes/0", R"({"type": 2, "megabytes": 70000, "members": ["D1", "D2"], "spares": ["D3"]})");
    setField("/volumes/1", R"({"type": 8, "megabytes": 1, "members": ["D4"]})");
    EXPECT_EQ(runPassAndGetEvents(), "101");
    EXPECT_EQ(countInstances("ZMV_SASStorageVolume"), 2);
}

TEST_F(SasTest, AssociatesDrivesWithTheirVolumes)
{
    // The cases follow each other on the same server, so old associations must disappear as well.
    // A redundancy set is only published for a volume with a spare drive: it is missing in the
    // second case and for the volume 3 in the third case. The key "2" results in the volume number
    // 3.
    struct {
        char const* volumes;
        char const* volumeMembers;     // pairs of a drive and its volume
        char const* redundancyMembers; // pairs of a redundancy set and one of its drives
        char const* spareDrives;       // pairs of a spare drive and its redundancy set
        char const* unusedDrives;      // pairs of the pool of unused drives and one of these drives
    } const cases[] = {
        {R"({"0": {"members": ["D1", "D2"], "spares": ["D3"]}})", "D1 1, D2 1", "1 D1, 1 D2", "D3 1", "0 D4"},
        {R"({"0": {"members": ["D2", "D3"]}})", "D2 1, D3 1", "", "", "0 D1, 0 D4"},
        {R"({"0": {"members": ["D2", "D3"], "spares": ["D1"]}, "2": {"members": ["D4"]}})", "D2 1, D3 1, D4 3",
         "1 D2, 1 D3", "D1 1", ""},
        {R"({"2": {"members": ["D3", "D4"], "spares": ["D1"]}})", "D3 3, D4 3", "3 D3, 3 D4", "D1 3", "0 D2"},
        {"{}", "", "", "", "0 D1, 0 D2, 0 D3, 0 D4"},
    };
    for (auto const& [volumes, volumeMembers, redundancyMembers, spareDrives, unusedDrives] : cases) {
        SCOPED_TRACE(volumes);
        setField("/volumes", volumes);
        runPassAndGetEvents();
        EXPECT_EQ(getAssociatedPairs("ZMV_SASStorageExtentStorageVolume"), volumeMembers);
        EXPECT_EQ(getAssociatedPairs("ZMV_SASStorageRedundancySetStorageExtent"), redundancyMembers);
        EXPECT_EQ(getAssociatedPairs("ZMV_SASSpareExtentStorageRedundancySet"), spareDrives);
        EXPECT_EQ(getAssociatedPairs("ZMV_SASPrimordialPoolNoRaidStorageExtent"), unusedDrives);
    }
}

TEST_F(SasTest, PublishesNewVolumesAndEnclosures)
{
    server("subscribe");
    setField("/drives/D5", R"({"address": "500000000000000E", "enclosure": "BX8", "vendor": "JQ", "megabytes": 1})");
    // D5 refers to an enclosure that isn't present yet. The drive is published, but can't be
    // associated with a drive cage until the enclosure appears.
    setField("/enclosures/BX8", R"({"address": "5000000000000200", "attached": false})");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(countInstances("ZMV_SASDriveCageDiskPhysicalPackage"), 4);
    setField("/enclosures/BX8", R"({"address": "5000000000000200", "fans": [2, 2], "powerSupplies": [1, 1]})");
    setField("/volumes/1", R"({"type": 8, "status": 3, "members": ["D5"]})");
    setField("/drives/D5/failed", "true");
    // Devices that already have a problem when they are first seen must raise events, too. Here
    // these are the new volume, the drive that was added before and the new enclosure with two
    // defective fans.
    EXPECT_EQ(runPassAndGetEvents(), "102, 202, 306");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(countInstances("ZMV_SASDriveCageDiskPhysicalPackage"), 5);
    EXPECT_EQ(getValues("OperationalStatus", "ZMV_SASStorageVolume"), "{2} {6}");
}

TEST_F(SasTest, PublishesUnknownStatusWhileSpareDriveHasNeverBeenPresent)
{
    setField("/drives/D3/attached", "false");
    server("subscribe");
    // The volume names a spare drive that nobody has seen, so its condition is unknown and makes
    // the whole status unknown. This is neither an error nor a recovery, so neither step may raise
    // an event.
    for (auto const& [isPresent, status] : {std::pair("false", "{0}"), std::pair("true", "{2}")}) {
        setField("/drives/D3/attached", isPresent);
        EXPECT_EQ(runPassAndGetEvents(), "");
        EXPECT_EQ(getValues("GroupOperationalStatus", "ZMV_SASStorageSpecificCollection"), status);
    }
}

// Cheap drives may all report the same serial number, or no serial number. Then at most one of these drives is named by
// the serial number. All other drives are named by their addresses. A drive keeps its name when other drives are added
// or removed. But if only one drive with the serial number is left, this drive gets the serial number as its name.
TEST_F(SasTest, GivesUniqueNamesToDrivesWithSameSerialNumber)
{
    // In the second step, B already has the serial number as its name, so C gets its address with
    // 16 digits. After the fifth step, A is the only drive left and takes over the serial number.
    // B is inserted later and must now use its address, although it had the better name before.
    struct {
        char const* drive;
        bool isPresent;
        std::string names; // "X" stands for the serial number
    } const steps[] = {
        {"B", true, R"("X")"},
        {"C", true, R"("X" "000000000000000C")"},
        {"A", true, R"("X" "000000000000000C" "000000000000000A")"}, // The adapter lists A first, but B keeps its name.
        {"B", false, R"("000000000000000C" "000000000000000A")"},
        {"C", false, R"("X")"},
        {"B", true, R"("X" "000000000000000B")"},
        {"A", false, R"("X")"},
        {"B", false, ""},
    };
    setField("/volumes", "{}");
    server("subscribe");
    // The steps run once with drives without a serial number and once with SATA drives that all
    // have the number X. In the first round, the "name" given by the serial number is an empty
    // text.
    for (std::string const serialNumber : {"", "X"}) {
        Json drives;
        for (auto const* address : {"A", "B", "C"})
            drives[address] = {{"address", address},
                               {"serialNumber", serialNumber},
                               {"sata", !serialNumber.empty()},
                               {"vendor", "JQ"},
                               {"megabytes", 1},
                               {"attached", false}};
        // Adds all three drives in a removed state. So the steps only need to change one field,
        // and no drive is left from the previous round.
        setField("/drives", drives.dump());
        for (auto const& [drive, isPresent, names] : steps) {
            SCOPED_TRACE(serialNumber + ' ' + names);
            setField(std::string("/drives/") + drive + "/attached", isPresent ? "true" : "false");
            // Each removal must raise exactly one event, even if another drive with the same
            // serial number is still there. An insertion must not raise 202, for example for a
            // drive that only gets another name.
            EXPECT_EQ(runPassAndGetEvents() == "202", !isPresent);
            // A removed drive stays published for one pass. Only after this second pass do the
            // names show the remaining drives.
            runPassAndGetEvents();
            EXPECT_EQ(getValues("DeviceID", "ZMV_SASDiskDrive"),
                      std::regex_replace(names, std::regex("X"), serialNumber));
        }
    }
}

TEST_F(SasTest, DoesntConfuseDrivesWithSameSerialNumberIfOneDoesntRespond)
{
    // After the first pass, D3 is called X and D4 has its address as its name, because the serial
    // number can only be used once.
    for (auto const* drive : {"/drives/D3", "/drives/D4"}) {
        setField(drive + std::string("/sata"), "true");
        setField(drive + std::string("/serialNumber"), "\"X\"");
    }
    server("subscribe");
    runPassAndGetEvents();
    setField("/drives/D4/address", "\"500000000000001D\""); // The drive D4 is moved to another slot.
    // D3 doesn't respond while a drive with the same serial number appears in a new slot. The
    // provider must not conclude that D3 has moved there. D3 keeps the name X, and the moved drive
    // is named by its new address.
    for (auto const* failures : {R"({"sendScsi": {"500000000000000C": 5}})", "{}"}) {
        setFailures(failures);
        EXPECT_EQ(runPassAndGetEvents(), "");
        EXPECT_EQ(getValues("DeviceID", "ZMV_SASDiskDrive"), R"("D1" "D2" "X" "500000000000001D")");
    }
}

TEST_F(SasTest, GivesUniqueNamesToAdapters)
{
    // The steps build on each other. Two adapters without a serial number can't both have an empty
    // name, so the second one is called "Adapter 2" after its index. The same applies when the
    // adapter 0c reports SH7 while 0d already has this name. As soon as 0d changes to SH8, the
    // name SH7 is free and 0c gets it.
    struct {
        char const* adapter;
        char const* serialNumber;
        char const* names;
    } const steps[] = {
        // An adapter keeps its name if it temporarily reports no serial number.
        {"0b", "", R"("SH100" "" "Adapter 2")"},
        {"0d", "SH7", R"("SH100" "" "SH7")"},
        {"0c", "SH7", R"("SH100" "Adapter 1" "SH7")"},
        {"0d", "SH8", R"("SH100" "SH7" "SH8")"},
    };
    server("set /sas/0c:00.0 {}");
    server("set /sas/0d:00.0 {}");
    server("subscribe");
    runPassAndGetEvents();
    for (auto const& [adapter, serialNumber, names] : steps) {
        SCOPED_TRACE(names);
        server(std::string("set /sas/") + adapter + ":00.0/serialNumber '\"" + serialNumber + "\"'");
        // A new name replaces the instances, but isn't a change of any status.
        EXPECT_EQ(runPassAndGetEvents(), "");
        EXPECT_EQ(getValues("Name", "ZMV_SASArraySystem"), names);
    }
}

TEST_F(SasTest, PublishesAdapterCompletelyOnceItCanBeRead)
{
    // The volumes can be read, but neither the adapter nor its devices. Then the adapter is
    // published without a name and with an unknown status, and nothing behind it is published yet.
    setFailures(R"({"readSasController": {"*": 5}, "readSasDevices": {"*": 5}})");
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(getValues("Name", "ZMV_SASArraySystem") + getValues("OperationalStatus", "ZMV_SASArraySystem"),
              "\"\"{0}");
    EXPECT_EQ(countInstances("ZMV_SASStorageVolume") + countInstances("ZMV_SASStorageEnclosure") +
                  countInstances("ZMV_SASDiskDrive"),
              0);
    setFailures("{}");
    setField("/drives/D1/failed", "true");
    // D1 has failed before the provider could see it. The first complete pass must publish
    // everything and also report this failure.
    EXPECT_EQ(runPassAndGetEvents(), "202");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(getValues("Name", "ZMV_SASArraySystem") + getValues("OperationalStatus", "ZMV_SASArraySystem"),
              "\"SH100\"{2}");
    // The pool contains D1, D2 and D3 with 70000 each. D1 still counts although the adapter
    // reports it as failed, because its capacity can be read.
    EXPECT_EQ(getValues("TotalManagedSpace", "ZMV_SASStoragePool"), "210000");
    // These are one volume, one enclosure and four drives.
    EXPECT_EQ(countInstances("ZMV_SASStorageVolume") + countInstances("ZMV_SASStorageEnclosure") +
                  countInstances("ZMV_SASDiskDrive"),
              6);
}

TEST_F(SasTest, SendsNoAlertsAboutDrivesThatCouldntBeListedAtFirst)
{
    setFailures(R"({"readSasDevices": {"*": 5}})");
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), "");
    // The volume names its members D1 and D2 and its spare drive D3, so three drives are published
    // with an unknown status. Nothing refers to D4, so it only appears when the devices can be
    // listed.
    EXPECT_EQ(getValues("OperationalStatus", "ZMV_SASDiskDrive"), "{0} {0} {0}");
    setFailures("{}");
    // The change from unknown to OK isn't a recovery, because no failure was reported before.
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(getValues("OperationalStatus", "ZMV_SASDiskDrive"), "{2} {2} {2} {2}");
}

TEST_F(SasTest, IdentifiesEnclosureOnceItResponds)
{
    setFailures(R"({"sendScsi": {"5000000000000100": 5}})");
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), "");
    // The enclosure is published even though its serial number is unknown. When it responds, the
    // empty ID must be replaced without an alert.
    EXPECT_EQ(getValues("InstanceID", "ZMV_SASEnclosureFirmware"), "\"\"");
    setFailures("{}");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(getValues("InstanceID", "ZMV_SASEnclosureFirmware"), "\"BX7\"");
}

TEST_F(SasTest, PublishesSlotOfAdapterOnceItIsKnown)
{
    auto const smbiosTables = R"({"systemSlots": [{"slotId": 3, "pci": "0b:00.0"}]})";
    // Without the SMBIOS tables, the slot of the adapter can't be determined. The number 255 is
    // published in its place.
    EXPECT_EQ(server("set /smbios null"), "");
    runPassAndGetEvents();
    EXPECT_EQ(getValues("Name", "ZMV_SASArraySystemLocation"), "\"PCISLOT-255\"");
    EXPECT_EQ(server(std::string("set /smbios '") + smbiosTables + "'"), "");
    runPassAndGetEvents();
    // The tables became readable after the adapter had been published, so the provider must look
    // for the slot again and replace the instance.
    EXPECT_EQ(getValues("Name", "ZMV_SASArraySystemLocation"), "\"PCISLOT-3\"");
    EXPECT_EQ(getValues("PhysicalPosition", "ZMV_SASArraySystemLocation"), "\"3\"");
}

TEST_F(SasTest, AssociatesAdapterWithItsDevicesAndComputerSystem)
{
    // Reduces each path to its class: from "//srv1/root/vrt:ZMV_SASDiskDrive.DeviceID=..." it
    // takes the text between ":ZMV_" and the next dot, so "SASDiskDrive". The 5 is the length of
    // ":ZMV_".
    auto const getAssociatedClasses = [this](std::string const& path) {
        std::istringstream paths(server("associatornames " + path));
        std::string names;
        for (std::string line; std::getline(paths, line);)
            names +=
                line.substr(line.find(":ZMV_") + 5, line.find('.', line.find(":ZMV_")) - line.find(":ZMV_") - 5) + ' ';
        return names;
    };
    // Only the end is compared, because the base server provider also publishes objects that are
    // associated with the computer system.
    EXPECT_THAT(getAssociatedClasses(getPath("ZMV_ComputerSystem")),
                EndsWith(" SASStorageSpecificCollection SASArraySystem "));
    // The extent appears twice, once for each of the members D1 and D2. The spare drive isn't
    // directly associated with the volume.
    EXPECT_EQ(
        getAssociatedClasses(getPath("ZMV_SASStorageVolume")),
        "SASStorageSetting SASArraySystem SASSCSIProtocolController SASStoragePool SASStorageExtent SASStorageExtent ");
    EXPECT_EQ(getAssociatedClasses(getPath("ZMV_SASStorageEnclosure")),
              "SASDriveCage SASStorageEnclosureLocation SASStorageEnclosureProcessor ");
    EXPECT_EQ(getAssociatedClasses(getPath("ZMV_SASDiskDrive")),
              "SASArraySystem SASDiskDriveFirmware SASDiskPhysicalPackage SASTallowDriveCarrierAppFirmware "
              "SASTallowDriveCarrierBootldrFirmware ");
    // The index starts with 0, so this is D3. As the spare drive, it is connected to the
    // redundancy set, but not to the volume.
    EXPECT_EQ(getAssociatedClasses(getPath("ZMV_SASStorageExtent", 2)),
              "SASArraySystem SASStoragePool SASPrimordialPool SASStorageRedundancySet ");
}

TEST_F(SasTest, IncludesAdaptersInStatusOfServer)
{
    // The status is only calculated again in a pass, so the pass must come before the values are
    // read. The events aren't relevant here.
    auto const runPassAndGetServerStatus = [this] {
        runPassAndGetEvents();
        return getValues("OperationalStatus", "ZMV_ComputerSystem");
    };
    server("set /sas/0c:00.0 {}"); // Adds a second adapter. Its status is always OK.
    EXPECT_EQ(runPassAndGetServerStatus(), "{2, 2}");
    // Even a spare drive that is expected to fail degrades the server. When the adapter itself
    // fails in the next step, the worse status replaces this one, and the healthy second adapter
    // can't hide it.
    setField("/drives/D3/failurePredicted", "true");
    EXPECT_EQ(runPassAndGetServerStatus(), "{3, 3}");
    setField("/status", "2");
    EXPECT_EQ(runPassAndGetServerStatus(), "{6, 6}");
}

TEST_F(SasTest, PublishesNoHardwareIfServerHasNoAdapters)
{
    EXPECT_EQ(server("set /sas null"), "");
    EXPECT_EQ(runPassAndGetEvents(), "");
    // Nothing about SAS may be published without adapters, not even the collection. Only the
    // instance that makes the server load the provider remains.
    EXPECT_EQ(getChangedInstanceCounts(), "1 AutoStartSASHBA");
    EXPECT_EQ(getValues("OperationalStatus", "ZMV_ComputerSystem"), "{2}") << "only the server itself has a status";
}

TEST_F(SasTest, PublishesUnknownStatusUntilAdaptersAreCounted)
{
    server("set /sas null");
    setFailures(R"({"countSasControllers": {"*": 5}})");
    EXPECT_EQ(runPassAndGetEvents(), "");
    // As long as the adapters can't be counted, the provider can't claim that there are none. It
    // publishes the collection with an unknown status and removes it as soon as the number turns
    // out to be zero.
    EXPECT_EQ(getChangedInstanceCounts(),
              "1 AutoStartSASHBA SASStorageSpecificCollection SASStorageGroupHostedCollection");
    EXPECT_EQ(getValues("GroupOperationalStatus", "ZMV_SASStorageSpecificCollection"), "{0}");
    setFailures("{}");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(getChangedInstanceCounts(), "0 SASStorageSpecificCollection SASStorageGroupHostedCollection");
}

TEST(SasRackServerTest, ReturnsEachInstanceByItsPath)
{
    // This test doesn't use the fixture, because it needs the larger server from the file. Its
    // host is called rack1, which the paths below contain.
    Server server("rack-server.json");
    std::string classesWithoutInstances;
    for (auto const& [className, nameSpace, provider, library] : server.manager().registry().getPublishedClasses()) {
        // The registry also contains the classes of other providers.
        if (provider != "ZMVSASHBA")
            continue;
        auto const names = server("names " + className);
        if (names.empty())
            classesWithoutInstances += className + ' ';
        std::istringstream paths(names);
        for (std::string path; std::getline(paths, path);) {
            // Each path that the provider lists must lead back to an instance of the same class.
            // This fails if the keys in the path differ from those in the instance.
            EXPECT_THAT(server("get " + path), StartsWith("instance of " + className));
            // Each path contains the name of the host once, so counting "//rack1/" counts the
            // paths. An associated object whose path can't be resolved to an instance would make
            // the numbers differ.
            EXPECT_EQ(countOccurrences("instance of", server("associators " + path)),
                      countOccurrences("//rack1/", server("associatornames " + path)))
                << path;
        }
    }
    // Each other class must have at least one instance on this server. Otherwise, the loop above
    // would not check anything for it. The indication class is the exception, because its objects
    // are sent as events and not stored. Each name is followed by a space.
    EXPECT_EQ(classesWithoutInstances, "ZMV_SASIndication ");
}
