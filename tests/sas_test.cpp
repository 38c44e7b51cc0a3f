// The SAS adapters' plug-in, beside that of the base server.
#include "LogCapture.h"
#include "ProviderTest.h"

#include <regex>

using machine::Json;
using testing::EndsWith;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

// A mirrored volume with a spare and a drive of no volume, all in one enclosure.
Json const oneAdapter = Json::parse(R"json({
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

class SasAdapters : public ProviderTest {
protected:
    SasAdapters() : ProviderTest("ZMVSASHBA", oneAdapter) {}

    // A fact of the adapter.
    void set(std::string const& pointer, std::string const& fact)
    {
        EXPECT_EQ(server("set /sas/0b:00.0" + pointer + " '" + fact + "'"), "");
    }
    void fail(std::string const& operations) { EXPECT_EQ(server("set /failures '" + operations + "'"), ""); }

    // What all instances of a class say of a property: "{2} {2}".
    std::string valuesOf(std::string const& property, std::string const& className)
    {
        std::istringstream lines(selectProperties({property}, enumerate(className)));
        std::string values;
        for (std::string line; std::getline(lines, line);)
            values += (values.empty() ? "" : " ") + line.substr(property.size() + 3, line.size() - property.size() - 4);
        return values;
    }

    // What an association joins, by the ends of their identifiers: "D1 1, D2 1".
    std::string joined(std::string const& className)
    {
        static std::regex const identifier(R"re((?:DeviceID|InstanceID)=\\*"(?:\w+[:-])*(\w+))re");
        std::istringstream paths(server("names " + className));
        std::string all;
        for (std::string path; std::getline(paths, path);) {
            std::sregex_iterator const ends(path.begin(), path.end(), identifier);
            all += (all.empty() ? "" : ", ") + ends->str(1) + ' ' + std::next(ends)->str(1);
        }
        return all;
    }
};

} // namespace

TEST_F(SasAdapters, ArePublishedWithAllThatHangsBehindThem)
{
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
TEST_F(SasAdapters, TellWhatTheirVolumesCanBear)
{
    struct {
        char const* type;
        char const* name;
        char const* redundancy; // of data and packages, goal by goal, and whether a single failure ends it
        char const* faultTolerance;
    } const cases[] = {
        {"1", "RAID 0", "1 0 false", "1"}, {"2", "RAID 1", "2 1 true", "2"},   {"3", "RAID 0+1", "2 1 true", "3"},
        {"4", "RAID 5", "1 1 true", "5"},  {"5", "RAID 1+5", "2 1 true", "6"}, {"8", "No RAID", "1 0 false", ""},
        {"6", "No RAID", "  ", ""},
    };
    for (auto const& [type, name, redundancy, faultTolerance] : cases) {
        SCOPED_TRACE(type);
        set("/volumes/0/type", type);
        runPassAndGetEvents();
        EXPECT_EQ(valuesOf("ElementName", "ZMV_SASStorageSetting"), std::string("\"") + name + '"');
        EXPECT_EQ(valuesOf("ElementName", "ZMV_SASStorageVolume"), std::string("\"Logical Volume 1 (") + name + ")\"");
        EXPECT_EQ(valuesOf("DataRedundancyGoal", "ZMV_SASStorageSetting") + ' ' +
                      valuesOf("PackageRedundancyGoal", "ZMV_SASStorageSetting") + ' ' +
                      valuesOf("NoSinglePointOfFailure", "ZMV_SASStorageSetting"),
                  redundancy);
        EXPECT_EQ(valuesOf("DataRedundancy", "ZMV_SASStorageVolume") + ' ' +
                      valuesOf("PackageRedundancy", "ZMV_SASStorageVolume") + ' ' +
                      valuesOf("NoSinglePointOfFailure", "ZMV_SASStorageVolume"),
                  redundancy);
        EXPECT_EQ(valuesOf("FaultTolerance", "ZMV_SASStorageVolume"), faultTolerance);
    }
}

TEST_F(SasAdapters, TellTheStatusOfADrive)
{
    struct {
        char const* fact;
        char const* value;
        char const* drive;
        char const* extent;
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
    for (auto const& [fact, value, drive, extent] : cases) {
        set(std::string("/drives/D4/") + fact, value);
        runPassAndGetEvents();
        EXPECT_THAT(valuesOf("OperationalStatus", "ZMV_SASDiskDrive"), EndsWith(std::string("{2} ") + drive)) << fact;
        EXPECT_THAT(valuesOf("OperationalStatus", "ZMV_SASStorageExtent"), EndsWith(std::string("{2} ") + extent))
            << fact;
    }
}

// It still says what it is, but refuses to tell its capacity.
TEST_F(SasAdapters, TellOfADriveThatNoLongerSpinsUp)
{
    struct {
        char const* fact;
        char const* value;
        char const* events;
        char const* nextEvents;
        char const* status;
    } const steps[] = {
        {"megabytes", "null", "", "202", "{6}"},
        {"attached", "false", "202", "", "{2}"}, // that of the drive before it
        {"attached", "true", "", "", "{0}"},     // it may yet spin up
        {"megabytes", "140000", "201", "", "{2}"},
    };
    server("subscribe");
    runPassAndGetEvents();
    LogCapture log("ZMVSASHBA");
    for (auto const& [fact, value, events, nextEvents, status] : steps) {
        set(std::string("/drives/D4/") + fact, value);
        EXPECT_EQ(runPassAndGetEvents(), events) << fact << ' ' << value;
        EXPECT_EQ(runPassAndGetEvents(), nextEvents) << fact << ' ' << value;
        EXPECT_EQ(runPassAndGetEvents(), "") << fact << ' ' << value;
        EXPECT_THAT(valuesOf("OperationalStatus", "ZMV_SASDiskDrive"), EndsWith(status)) << fact << ' ' << value;
    }
    EXPECT_EQ(countOccurrences("can't be read", log.takeLines()), 2) << "each time once";

    fail(R"({"readSasDevices": {"*": 5}, "sendScsi": {"500000000000000D 25": 5, "500000000000000D 9E": 5}})");
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(runPassAndGetEvents(), "") << "it may be the adapter that is silent";
    log.takeLines();
    fail(R"({"sendScsi": {"500000000000000D": 5}})");
    runPassAndGetEvents();
    EXPECT_EQ(runPassAndGetEvents(), "202");
    EXPECT_EQ(countOccurrences("can't be read", log.takeLines()), 1) << "one that answers nothing at all, too";
    fail(R"({"sendScsi": {"500000000000000D 25": 5, "500000000000000D 9E": 5}})");
    EXPECT_EQ(runPassAndGetEvents(), "") << "it says again what it is, which mends nothing";
    set("/drives/D4/megabytes", "3000000");
    fail(R"({"sendScsi": {"500000000000000D 9E": 5}})");
    EXPECT_EQ(runPassAndGetEvents(), "201") << "it says that it is too large for the short answer";
}

TEST_F(SasAdapters, TellOnceOfADriveThatFailsInSeveralWays)
{
    auto const* const nothing = "{}";
    auto const* const inquiry = R"({"sendScsi": {"500000000000000D 12": 5}})";
    auto const* const everything = R"({"sendScsi": {"500000000000000D": 5}})";
    struct {
        char const* failures;
        char const* failed; // says the adapter
        char const* events;
    } const steps[] = {
        {inquiry, "false", ""},    {everything, "false", "202"}, {everything, "false", ""},
        {everything, "true", ""},  {nothing, "false", "201"},    {nothing, "true", "202"},
        {everything, "false", ""}, {everything, "false", ""},    {nothing, "false", "201"},
    };
    server("subscribe");
    runPassAndGetEvents();
    for (int number = 1; auto const& [failures, failed, events] : steps) {
        fail(failures);
        set("/drives/D4/failed", failed);
        EXPECT_EQ(runPassAndGetEvents(), events) << "step " << number++;
    }
}

TEST_F(SasAdapters, GiveANewDriveTwoMinutesToSpinUp)
{
    server("subscribe");
    set("/drives/D4/megabytes", "null");
    fail(R"({"readSasDevices": {"*": 5}})");
    EXPECT_EQ(runPassAndGetEvents(), "");
    fail("{}");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(runPassAndGetEvents(), "202") << "it was there before";

    set("/drives/D5", R"({"address": "500000000000000E", "vendor": "JQ"})");
    for (auto const* events : {"", "", "202", ""}) {
        EXPECT_EQ(runPassAndGetEvents(), events);
        server("wait 60");
    }

    set("/drives/D6", R"({"address": "500000000000000F", "vendor": "JQ"})");
    EXPECT_EQ(runPassAndGetEvents(), "");
    fail(R"({"sendScsi": {"500000000000000F": 5}})");
    for (auto const* events : {"", "202", "", ""}) {
        EXPECT_EQ(runPassAndGetEvents(), events) << "it no longer says what it is";
        server("wait 60");
    }

    set("/drives/D7", R"({"address": "5000000000000010", "vendor": "JQ", "megabytes": 140000})");
    EXPECT_EQ(runPassAndGetEvents(), "");
    set("/drives/D7/megabytes", "null");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(runPassAndGetEvents(), "202") << "it had spun up";
}

TEST_F(SasAdapters, CountTheDrivesOfTheirPools)
{
    auto const totals = [this] {
        return valuesOf("TotalManagedSpace", "ZMV_SASPrimordialPool") + ' ' +
               valuesOf("TotalManagedSpace", "ZMV_SASPrimordialPoolNoRaid") + ' ' +
               valuesOf("TotalManagedSpace", "ZMV_SASStoragePool");
    };
    fail(R"({"sendScsi": {"500000000000000A": 5}})");
    EXPECT_EQ(totals(), "140000 140000 140000");
    fail("{}");
    runPassAndGetEvents();
    EXPECT_EQ(totals(), "210000 140000 210000");
    EXPECT_EQ(valuesOf("DataRedundancyDefault", "ZMV_SASStorageCapabilities"), "2 0 2");
    EXPECT_EQ(valuesOf("NoSinglePointOfFailure", "ZMV_SASStorageCapabilities"), "true false true");
    set("/volumes/0/members", R"(["D1"])");
    set("/volumes/0/spares", R"(["D3", "D4"])");
    runPassAndGetEvents();
    EXPECT_EQ(totals(), "280000 70000 280000");
    EXPECT_EQ(valuesOf("DataRedundancyDefault", "ZMV_SASStorageCapabilities"), "1 0 1");
    EXPECT_EQ(valuesOf("DataRedundancyMin", "ZMV_SASStorageCapabilities"), "0 0 0");
    EXPECT_EQ(valuesOf("NoSinglePointOfFailure", "ZMV_SASStorageCapabilities"), "false false false");
}

TEST_F(SasAdapters, RaiseAlertsWhenSomethingChanges)
{
    struct {
        char const* fact;
        char const* value;
        char const* events;
    } const steps[] = {
        {"/status", "2", "2"},
        {"/status", "0", ""}, // not told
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
        {"/drives/D1/attached", "false", ""}, // its volume tells enough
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
    for (auto const& [fact, value, events] : steps) {
        set(fact, value);
        EXPECT_EQ(runPassAndGetEvents(), events) << fact << ' ' << value;
        EXPECT_EQ(runPassAndGetEvents(), "") << "once";
    }
}

TEST_F(SasAdapters, TellAtOnceWhatIsBrokenFromTheStart)
{
    set("/drives/D1/failed", "true");
    set("/drives/D4/megabytes", "null");
    set("/volumes/0/status", "1");
    set("/enclosures/BX7/powerSupplies", "[]");
    set("/enclosures/BX7/fans", "[]");
    EXPECT_EQ(runPassAndGetEvents(), "") << "nobody listens yet";
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), "103, 202, 202, 301");
}

TEST_F(SasAdapters, DescribeTheAlert)
{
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
    set("/status", "2");
    set("/volumes/0/status", "3");
    set("/drives/D1/failed", "true");
    set("/enclosures/BX7/fans", "[1, 2]");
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

TEST_F(SasAdapters, FollowDrivesThatComeAndGo)
{
    server("subscribe");
    runPassAndGetEvents();
    getChangedInstanceCounts();
    set("/drives/D4/attached", "false");
    EXPECT_EQ(runPassAndGetEvents(), "202");
    EXPECT_EQ(getChangedInstanceCounts(), "") << "the alert leads to it";
    EXPECT_EQ(valuesOf("OperationalStatus", "ZMV_SASDiskDrive"), "{2} {2} {2} {6}");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(getChangedInstanceCounts(),
              "0 SASPrimordialPoolNoRaidStorageExtent, "
              "1 SASTallowDriveCarrierAppFirmware SASTallowDriveCarrierBootldrFirmware "
              "SASTallowDrvCarrierAppElementFirmwareIdentity SASTallowDrvCarrierAppInstalledFirmwareIdentity "
              "SASTallowDrvCarrierBootldrElementFirmwareIdentity SASTallowDrvCarrierBootldrInstalledFirmwareIdentity, "
              "3 SASDiskDrive SASStorageExtent SASDiskDriveFirmware SASDiskPhysicalPackage SASDiskDriveLocation "
              "SASArraySystemDiskDrive SASArraySystemStorageExtent SASDiskDriveDiskDriveFirmware "
              "SASDiskPhysicalPackageDiskDrive SASDiskPhysicalPackageDiskDriveLocation "
              "SASDriveCageDiskPhysicalPackage");

    set("/drives/D4/attached", "true");
    EXPECT_EQ(runPassAndGetEvents(), "201");
    EXPECT_THAT(getChangedInstanceCounts(), HasSubstr("4 SASDiskDrive SASStorageExtent "));
    set("/drives/D5", R"({"address": "500000000000000E", "port": "2I", "vendor": "JQ", "megabytes": 1})");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_THAT(valuesOf("Name", "ZMV_SASDiskDriveLocation"),
                EndsWith("Location-0-4\" \"ZMV_SASDiskDriveLocation-0-5\""));
    EXPECT_THAT(valuesOf("PhysicalPosition", "ZMV_SASDiskDriveLocation"),
                EndsWith("\"Port:1I-Box:1-bay:4\" \"Port:2I-Device:5\""));
}

TEST_F(SasAdapters, KeepADriveThatItsVolumeMisses)
{
    server("subscribe");
    runPassAndGetEvents();
    set("/drives/D1/attached", "false");
    set("/volumes/0/status", "1");
    EXPECT_EQ(runPassAndGetEvents(), "103, 202");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(valuesOf("OperationalStatus", "ZMV_SASDiskDrive"), "{6} {2} {2} {2}");

    // The spare takes its place.
    set("/volumes/0", R"({"type": 2, "status": 2, "megabytes": 70000, "members": ["D2", "D3"], "rebuilding": "D3"})");
    EXPECT_EQ(runPassAndGetEvents(), "103");
    EXPECT_EQ(valuesOf("DeviceID", "ZMV_SASStorageExtent"), "\"D2\" \"D3\" \"D4\"");
    EXPECT_EQ(valuesOf("ExtentStatus", "ZMV_SASStorageExtent"), "{2} {11} {2}");
    EXPECT_EQ(valuesOf("ExtentStatus", "ZMV_SASStorageVolume"), "{11}");
    set("/volumes/0/status", "0");
    EXPECT_EQ(runPassAndGetEvents(), "101");
}

TEST_F(SasAdapters, KeepWhatARequestFailsToTell)
{
    server("subscribe");
    set("/volumes/0/status", "1");
    EXPECT_EQ(runPassAndGetEvents(), "103");
    getChangedInstanceCounts();
    for (auto const* operation : {"readSasDevices", "readSasRaidSet", "readSasController"}) {
        fail(std::string("{\"") + operation + R"(": {"*": 5}})");
        EXPECT_EQ(runPassAndGetEvents(), "") << operation;
        EXPECT_EQ(runPassAndGetEvents(), "") << operation;
        EXPECT_EQ(getChangedInstanceCounts(), "") << operation;
        fail("{}");
        EXPECT_EQ(runPassAndGetEvents(), "") << operation;
    }
}

TEST_F(SasAdapters, TakeNoSingleFailureForNews)
{
    auto const* const everything = R"({"readSasController": {"*": 5}, "readSasRaidSet": {"*": 5},
                                       "readSasDevices": {"*": 5}, "sendScsi": {"*": 5}, "sendSmp": {"*": 5}})";
    server("subscribe");
    for (auto const* failures : {R"({"sendScsi": {"*": 5}})", "{}", everything, "{}"}) {
        fail(failures);
        EXPECT_EQ(runPassAndGetEvents(), "") << failures;
    }
    set("/drives/D1/failurePredicted", "true");
    set("/drives/D1/carrier/answer", "255");
    set("/drives/D3/carrier/answer", "255");
    set("/enclosures/BX7/fans", "[1, 2]");
    set("/volumes/0/status", "1");
    EXPECT_EQ(runPassAndGetEvents(), "103, 204, 402, 305");
    getChangedInstanceCounts();
    auto const statuses = [this] {
        return valuesOf("OperationalStatus", "ZMV_SASStorageVolume") +
               valuesOf("OperationalStatus", "ZMV_SASDiskDrive") +
               valuesOf("OperationalStatus", "ZMV_SASStorageEnclosureProcessor") +
               valuesOf("OperationalStatus", "ZMV_ComputerSystem");
    };
    auto const before = statuses();
    for (auto const* failures : {everything, R"({"readSasController": {"*": 5}})", R"({"readSasRaidSet": {"*": 5}})",
                                 R"({"readSasDevices": {"*": 5}})", R"({"sendScsi": {"*": 5}})",
                                 R"({"sendScsi": {"500000000000000A 25": 5}})"}) {
        for (auto const* now : {failures, "{}"}) {
            fail(now);
            EXPECT_EQ(runPassAndGetEvents(), "") << failures;
            EXPECT_EQ(statuses(), before) << failures;
            EXPECT_EQ(getChangedInstanceCounts(), "") << failures;
        }
    }
    set("/drives/D3/carrier", "null");
    EXPECT_EQ(runPassAndGetEvents(), "") << "the carrier is silent";
}

TEST_F(SasAdapters, AreUnknownWhileTheyAreSilent)
{
    auto const statuses = [this] {
        std::string all;
        for (auto const* name :
             {"StorageVolume", "ArraySystem", "ArrayController", "StorageEnclosureProcessor", "DiskDrive"})
            all += valuesOf("OperationalStatus", std::string("ZMV_SAS") + name) + ' ';
        return all + valuesOf("GroupOperationalStatus", "ZMV_SASStorageSpecificCollection") + ' ' +
               valuesOf("OperationalStatus", "ZMV_ComputerSystem");
    };
    server("subscribe");
    runPassAndGetEvents();
    auto const healthy = statuses();
    LogCapture log("ZMVSASHBA");
    fail(R"({"readSasController": {"*": 5}, "readSasRaidSet": {"*": 5}, "readSasDevices": {"*": 5},
             "sendScsi": {"*": 5}, "sendSmp": {"*": 5}})");
    for (int i = 0; i < 4; ++i)
        EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(statuses(), "{0} {0} {0} {0, 32768, 32772, 32776} {0} {0} {0} {0} {0} {0, 0}");
    EXPECT_EQ(countOccurrences("can't be read", log.takeLines()), 4)
        << "the adapter, its devices, the volume and the enclosure, once";
    fail("{}");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(statuses(), healthy);

    fail(R"({"sendScsi": {"5000000000000100 1C": 5}})");
    runPassAndGetEvents();
    runPassAndGetEvents();
    EXPECT_EQ(statuses(), "{2} {0} {2} {0, 32768, 32772, 32776} {2} {2} {2} {2} {0} {0, 0}")
        << "its enclosure may have failed";
}

TEST_F(SasAdapters, ArePublishedAsFarAsTheyCanBeRead)
{
    set("/drives/D2/carrier", "null");
    fail(R"({"readSasRaidSet": {"*": 5}, "readSasDevices": {"*": 5}})");
    runPassAndGetEvents();
    fail(R"({"readSasRaidSet": {"*": 5}})");
    runPassAndGetEvents();
    EXPECT_EQ(countInstances("ZMV_SASStorageEnclosure"), 1);
    EXPECT_EQ(countInstances("ZMV_SASDriveCageDiskPhysicalPackage"), 4);
    EXPECT_EQ(countInstances("ZMV_SASStorageVolume"), 0);
    EXPECT_EQ(countInstances("ZMV_SASTallowDriveCarrierAppFirmware"), 3);
    fail("{}");
    set("/drives/D2/carrier", R"({"answer": 0})");
    runPassAndGetEvents();
    EXPECT_EQ(countInstances("ZMV_SASStorageExtentStorageVolume"), 2);
    set("/drives/D1/carrier", R"({"answer": 0})");
    runPassAndGetEvents();
    EXPECT_EQ(countInstances("ZMV_SASTallowDriveCarrierAppFirmware"), 1) << "a drive without an authenticating carrier";
}

TEST_F(SasAdapters, AreUnknownUntilTheyAreCountedAndOpened)
{
    for (auto const& [failures, status] :
         {std::pair(R"({"countSasControllers": {"*": 5}})", "{0}"),
          std::pair(R"({"readSasController": {"*": 19}})", "{0}"), std::pair("{}", "{2}")}) {
        fail(failures);
        runPassAndGetEvents();
        EXPECT_EQ(valuesOf("GroupOperationalStatus", "ZMV_SASStorageSpecificCollection"), status) << failures;
    }
}

TEST_F(SasAdapters, AreWellWithNothingToTellOf)
{
    EXPECT_EQ(server(R"(set /sas '{"0b:00.0": {"status": 0}}')"), "");
    runPassAndGetEvents();
    EXPECT_EQ(valuesOf("OperationalStatus", "ZMV_ComputerSystem"), "{2, 2}");
}

TEST_F(SasAdapters, KeepAnEnclosureThatIsAwayWhenTheRestIsRead)
{
    fail(R"({"readSasRaidSet": {"*": 5}})");
    runPassAndGetEvents();
    set("/enclosures/BX7/attached", "false");
    fail("{}");
    runPassAndGetEvents();
    EXPECT_EQ(countInstances("ZMV_SASStorageVolume"), 1);
    EXPECT_EQ(valuesOf("OperationalStatus", "ZMV_SASStorageEnclosureProcessor"), "{6, 32768, 32772, 32776}");
}

TEST_F(SasAdapters, KnowASataDriveInAnotherSlot)
{
    set("/drives/D4/sata", "true");
    server("subscribe");
    runPassAndGetEvents();
    getChangedInstanceCounts();
    set("/drives/D4/address", "\"500000000000001D\""); // that of the slot
    set("/drives/D4/bay", "9");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(getChangedInstanceCounts(), "");
    EXPECT_THAT(valuesOf("ElementName", "ZMV_SASDiskDrive"), EndsWith("\"Port 1I Box 1 Bay 9\""));
}

// Whether it has moved or another one has come is known when that one tells its number, or with the next pass.
TEST_F(SasAdapters, TakeNoSataDriveThatMovesForAPulledOne)
{
    set("/drives/D3/sata", "true");
    set("/drives/D4/sata", "true");
    server("subscribe");
    runPassAndGetEvents();
    for (auto const& [slot, question] :
         {std::pair("500000000000001D", " 12 01 80"), std::pair("500000000000002D", "")}) {
        set("/drives/D4/address", '"' + std::string(slot) + '"');
        fail(R"({"sendScsi": {")" + std::string(slot) + question + R"(": 5}})");
        EXPECT_EQ(runPassAndGetEvents(), "") << slot << question;
        fail("{}");
        EXPECT_EQ(runPassAndGetEvents(), "") << slot << question;
    }
    EXPECT_EQ(valuesOf("DeviceID", "ZMV_SASDiskDrive"), R"("D1" "D2" "D3" "D4")");

    set("/drives/D3/attached", "false");
    EXPECT_EQ(runPassAndGetEvents(), "202") << "nobody may be it";
    set("/drives/D3/attached", "true");
    EXPECT_EQ(runPassAndGetEvents(), "201");
    set("/drives/D4/address", "\"500000000000003D\""); // another one comes
    set("/drives/D4/serialNumber", "\"\"");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(runPassAndGetEvents(), "202");
    EXPECT_EQ(runPassAndGetEvents(), "");
    set("/drives/D4/address", "\"500000000000004D\"");
    EXPECT_EQ(runPassAndGetEvents(), "202") << "without a number it is another one in another slot";
}

// Is it the bay, or the drive? Whoever wants to know lets the two change places.
TEST_F(SasAdapters, KnowASataDriveThatChangesPlacesWithADeadOne)
{
    set("/volumes", "{}");
    set("/drives/D3/sata", "true");
    set("/drives/D4/sata", "true");
    server("subscribe");
    for (auto const& [slotOfDeadOne, other] : {std::pair("C", "D3"), std::pair("D", "D4")}) {
        SCOPED_TRACE(other);
        runPassAndGetEvents();
        set("/drives/D3/serialNumber", "\"D4\"");
        set("/drives/D4/serialNumber", "\"D3\"");
        fail(R"({"sendScsi": {"500000000000000)" + std::string(slotOfDeadOne) + R"(": 5}})");
        EXPECT_EQ(runPassAndGetEvents(), "") << "it may yet tell its number";
        EXPECT_EQ(runPassAndGetEvents(), "202, 202") << "of the one that has gone, and of the one that is silent";
        EXPECT_EQ(runPassAndGetEvents(), "");
        EXPECT_EQ(valuesOf("DeviceID", "ZMV_SASDiskDrive"), "\"D1\" \"D2\" \"" + std::string(other) + "\" \"\"");
        EXPECT_EQ(valuesOf("OperationalStatus", "ZMV_SASDiskDrive"), "{2} {2} {2} {6}");
        set("/drives/D3/serialNumber", "\"D3\"");
        set("/drives/D4/serialNumber", "\"D4\"");
        fail("{}");
    }
}

// A volume knows a missing member by the address of its slot alone.
TEST_F(SasAdapters, NameTheLastSataDriveInASlotAsTheMissingOne)
{
    set("/drives/D2/sata", "true");
    set("/drives/D4/sata", "true");
    for (auto const* serialNumber : {"D2", "D5", "D2"}) { // another one is tried
        set("/drives/D2/serialNumber", '"' + std::string(serialNumber) + '"');
        runPassAndGetEvents();
    }
    set("/drives/D2/attached", "false");
    runPassAndGetEvents();
    runPassAndGetEvents();
    EXPECT_EQ(joined("ZMV_SASStorageExtentStorageVolume"), "D1 1, D2 1");

    set("/drives/D4/serialNumber", "\"D2\""); // it is in that one's slot now
    runPassAndGetEvents();
    runPassAndGetEvents();
    EXPECT_EQ(valuesOf("ElementName", "ZMV_SASDiskDrive"),
              R"text("Port 1I Box 1 Bay 1" "Port 1I Box 1 Bay 3" "Port 1I Box 1 Bay 4" "Unknown (6)")text");
}

// Is it the bay, or the drive? A healthy one is tried there, and put back.
TEST_F(SasAdapters, NameTheMissingMemberWhenAnotherDriveWasTriedInItsSlot)
{
    set("/drives/D2/sata", "true");
    set("/drives/D4/sata", "true");
    set("/volumes/0/status", "1"); // from the start on
    runPassAndGetEvents();
    set("/drives/D2/attached", "false");
    runPassAndGetEvents();
    for (auto const* status : {"1", "2"}) { // the volume may be rebuilt with it
        set("/drives/D4/address", "\"500000000000000B\"");
        set("/volumes/0/status", status);
        runPassAndGetEvents();
        set("/drives/D4/address", "\"500000000000000D\"");
        set("/volumes/0/status", "1");
        runPassAndGetEvents();
        EXPECT_EQ(joined("ZMV_SASStorageExtentStorageVolume"), "D1 1, D2 1") << status;
    }

    set("/drives/D2/serialNumber", "\"D5\""); // a new one takes its place
    set("/drives/D2/attached", "true");
    set("/volumes/0/status", "0");
    runPassAndGetEvents();
    set("/drives/D2/attached", "false");
    set("/drives/D4/serialNumber", "\"D5\""); // it is in that one's slot now
    runPassAndGetEvents();
    EXPECT_THAT(valuesOf("ElementName", "ZMV_SASDiskDrive"), HasSubstr("Unknown"));
}

// The adapter tells which drives have failed, by the addresses of their slots.
TEST_F(SasAdapters, TakeAReplacementForNoFailedDrive)
{
    set("/drives/D4/sata", "true");
    set("/drives/D4/failed", "true");
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), "202");
    fail(R"({"readSasDevices": {"*": 5}})");
    set("/drives/D4/serialNumber", "\"D5\"");
    set("/drives/D4/failed", "false");
    EXPECT_EQ(runPassAndGetEvents(), "202") << "of the one that has gone";
    fail("{}");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(valuesOf("OperationalStatus", "ZMV_SASDiskDrive"), "{2} {2} {2} {2}");
}

// It returns without telling its name, and tells it while its volume can't be read.
TEST_F(SasAdapters, KnowASataDriveThatTellsItsNameLate)
{
    set("/drives/D1/sata", "true");
    server("subscribe");
    runPassAndGetEvents();
    set("/drives/D1/attached", "false");
    EXPECT_EQ(runPassAndGetEvents(), "202");
    set("/drives/D1/attached", "true");
    fail(R"({"sendScsi": {"500000000000000A 12 01 80": 5}})");
    EXPECT_EQ(runPassAndGetEvents(), "");
    fail(R"({"readSasRaidSet": {"*": 5}})");
    EXPECT_EQ(runPassAndGetEvents(), "201");
    EXPECT_EQ(countInstances("ZMV_SASDiskDrive"), 4);
    EXPECT_EQ(countInstances("ZMV_SASStorageExtentStorageVolume"), 2);
}

// A volume fails, a drive is about to, another one is pulled, and a fan fails, while something else can't be read.
struct Silence {
    std::string operation;
    std::string what;
    bool fromTheStart;
    char const* meanwhile; // the events that come all the same
    char const* afterwards;
};

void PrintTo(Silence const& silence, std::ostream* out)
{
    *out << silence.operation << ' ' << silence.what << (silence.fromTheStart ? " from the start on" : " later");
}

class SilentSasAdapters : public SasAdapters, public testing::WithParamInterface<Silence> {};

TEST_P(SilentSasAdapters, HideNothingElse)
{
    auto const& [operation, what, fromTheStart, meanwhile, afterwards] = GetParam();
    auto const failures = Json{{operation, {{what, 5}}}}.dump();
    server("subscribe");
    fail(fromTheStart ? failures : "{}");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(runPassAndGetEvents(), "");
    fail(failures);
    set("/volumes/0/status", "3");
    set("/drives/D2/failurePredicted", "true");
    set("/drives/D4/attached", "false");
    set("/enclosures/BX7/fans", "[1, 2]");
    EXPECT_EQ(runPassAndGetEvents(), meanwhile);
    EXPECT_EQ(runPassAndGetEvents(), "");
    fail("{}");
    EXPECT_EQ(runPassAndGetEvents(), afterwards);
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(valuesOf("DeviceID", "ZMV_SASDiskDrive"), R"("D1" "D2" "D3")");
    EXPECT_EQ(valuesOf("OperationalStatus", "ZMV_SASArraySystem"), "{6}");
    EXPECT_EQ(countInstances("ZMV_SASStorageVolume") + countInstances("ZMV_SASStorageEnclosure"), 2);
}

INSTANTIATE_TEST_SUITE_P(To, SilentSasAdapters,
                         testing::Values(Silence{"readSasController", "*", true, "204, 202, 305", "102"},
                                         Silence{"readSasController", "*", false, "102, 204, 202, 305", ""},
                                         Silence{"readSasRaidSet", "*", true, "204, 202, 305", "102"},
                                         Silence{"readSasRaidSet", "*", false, "204, 202, 305", "102"},
                                         Silence{"readSasDevices", "*", true, "102", "204, 305"},
                                         Silence{"readSasDevices", "*", false, "102, 204, 305", "202"},
                                         Silence{"sendScsi", "5000000000000100 1C", true, "102, 204, 202", "305"},
                                         Silence{"sendScsi", "500000000000000B 4D", false, "102, 202, 305", "204"},
                                         Silence{"sendScsi", "500000000000000B 12 01", false, "102, 204, 202, 305",
                                                 ""}));

TEST_F(SasAdapters, KeepVolumesAndEnclosuresThatGo)
{
    server("subscribe");
    runPassAndGetEvents();
    set("/enclosures/BX7/attached", "false");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(valuesOf("OperationalStatus", "ZMV_SASStorageEnclosureProcessor"), "{6, 32768, 32772, 32776}");
    set("/enclosures/BX7/attached", "true");
    EXPECT_EQ(runPassAndGetEvents(), "302, 304, 307");
    set("/volumes", "{}");
    EXPECT_EQ(runPassAndGetEvents(), "102");
    set("/serialNumber", "\"SH101\"");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(valuesOf("OperationalStatus", "ZMV_SASStorageVolume"), "{6}") << "also under another name";
    set("/volumes/0", R"({"type": 2, "megabytes": 70000, "members": ["D1", "D2"], "spares": ["D3"]})");
    set("/volumes/1", R"({"type": 8, "megabytes": 1, "members": ["D4"]})");
    EXPECT_EQ(runPassAndGetEvents(), "101");
    EXPECT_EQ(countInstances("ZMV_SASStorageVolume"), 2);
}

TEST_F(SasAdapters, TellHowTheirDrivesAreUsed)
{
    struct {
        char const* volumes;
        char const* ofVolumes; // these drives
        char const* ofSets;    // of redundancy
        char const* spares;
        char const* free;
    } const cases[] = {
        {R"({"0": {"members": ["D1", "D2"], "spares": ["D3"]}})", "D1 1, D2 1", "1 D1, 1 D2", "D3 1", "0 D4"},
        {R"({"0": {"members": ["D2", "D3"]}})", "D2 1, D3 1", "", "", "0 D1, 0 D4"},
        {R"({"0": {"members": ["D2", "D3"], "spares": ["D1"]}, "2": {"members": ["D4"]}})", "D2 1, D3 1, D4 3",
         "1 D2, 1 D3", "D1 1", ""},
        {R"({"2": {"members": ["D3", "D4"], "spares": ["D1"]}})", "D3 3, D4 3", "3 D3, 3 D4", "D1 3", "0 D2"},
        {"{}", "", "", "", "0 D1, 0 D2, 0 D3, 0 D4"},
    };
    for (auto const& [volumes, ofVolumes, ofSets, spares, free] : cases) {
        SCOPED_TRACE(volumes);
        set("/volumes", volumes);
        runPassAndGetEvents();
        EXPECT_EQ(joined("ZMV_SASStorageExtentStorageVolume"), ofVolumes);
        EXPECT_EQ(joined("ZMV_SASStorageRedundancySetStorageExtent"), ofSets);
        EXPECT_EQ(joined("ZMV_SASSpareExtentStorageRedundancySet"), spares);
        EXPECT_EQ(joined("ZMV_SASPrimordialPoolNoRaidStorageExtent"), free);
    }
}

TEST_F(SasAdapters, FollowVolumesAndEnclosuresThatCome)
{
    server("subscribe");
    set("/drives/D5", R"({"address": "500000000000000E", "enclosure": "BX8", "vendor": "JQ", "megabytes": 1})");
    set("/enclosures/BX8", R"({"address": "5000000000000200", "attached": false})");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(countInstances("ZMV_SASDriveCageDiskPhysicalPackage"), 4);
    set("/enclosures/BX8", R"({"address": "5000000000000200", "fans": [2, 2], "powerSupplies": [1, 1]})");
    set("/volumes/1", R"({"type": 8, "status": 3, "members": ["D5"]})");
    set("/drives/D5/failed", "true");
    EXPECT_EQ(runPassAndGetEvents(), "102, 202, 306");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(countInstances("ZMV_SASDriveCageDiskPhysicalPackage"), 5);
    EXPECT_EQ(valuesOf("OperationalStatus", "ZMV_SASStorageVolume"), "{2} {6}");
}

TEST_F(SasAdapters, AreUnknownWhileASpareIsMissingThatWasNeverThere)
{
    set("/drives/D3/attached", "false");
    server("subscribe");
    for (auto const& [isThere, status] : {std::pair("false", "{0}"), std::pair("true", "{2}")}) {
        set("/drives/D3/attached", isThere);
        EXPECT_EQ(runPassAndGetEvents(), "");
        EXPECT_EQ(valuesOf("GroupOperationalStatus", "ZMV_SASStorageSpecificCollection"), status);
    }
}

// Cheap drives may all tell the same serial number, or none. Whichever of them comes or goes, the others keep their
// names, until one is alone in telling its number.
TEST_F(SasAdapters, KeepDrivesOfOneSerialNumberApart)
{
    struct {
        char const* drive;
        bool isThere;
        std::string names;
    } const steps[] = {
        {"B", true, R"("X")"},
        {"C", true, R"("X" "000000000000000C")"},
        {"A", true, R"("X" "000000000000000C" "000000000000000A")"}, // which the adapter lists first
        {"B", false, R"("000000000000000C" "000000000000000A")"},
        {"C", false, R"("X")"},
        {"B", true, R"("X" "000000000000000B")"},
        {"A", false, R"("X")"},
        {"B", false, ""},
    };
    set("/volumes", "{}");
    server("subscribe");
    for (std::string const number : {"", "X"}) {
        Json drives;
        for (auto const* address : {"A", "B", "C"})
            drives[address] = {{"address", address}, {"serialNumber", number}, {"sata", !number.empty()},
                               {"vendor", "JQ"},     {"megabytes", 1},         {"attached", false}};
        set("/drives", drives.dump());
        for (auto const& [drive, isThere, names] : steps) {
            SCOPED_TRACE(number + ' ' + names);
            set(std::string("/drives/") + drive + "/attached", isThere ? "true" : "false");
            EXPECT_EQ(runPassAndGetEvents() == "202", !isThere);
            runPassAndGetEvents();
            EXPECT_EQ(valuesOf("DeviceID", "ZMV_SASDiskDrive"), std::regex_replace(names, std::regex("X"), number));
        }
    }
}

TEST_F(SasAdapters, TakeNoDriveForASilentOneOfItsSerialNumber)
{
    for (auto const* drive : {"/drives/D3", "/drives/D4"}) {
        set(drive + std::string("/sata"), "true");
        set(drive + std::string("/serialNumber"), "\"X\"");
    }
    server("subscribe");
    runPassAndGetEvents();
    set("/drives/D4/address", "\"500000000000001D\""); // it moves
    for (auto const* failures : {R"({"sendScsi": {"500000000000000C": 5}})", "{}"}) {
        fail(failures);
        EXPECT_EQ(runPassAndGetEvents(), "");
        EXPECT_EQ(valuesOf("DeviceID", "ZMV_SASDiskDrive"), R"("D1" "D2" "X" "500000000000001D")");
    }
}

TEST_F(SasAdapters, HaveNamesOfTheirOwn)
{
    struct {
        char const* adapter;
        char const* serialNumber;
        char const* names;
    } const steps[] = {
        {"0b", "", R"("SH100" "" "Adapter 2")"}, // it doesn't tell its number for a moment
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
        EXPECT_EQ(runPassAndGetEvents(), "");
        EXPECT_EQ(valuesOf("Name", "ZMV_SASArraySystem"), names);
    }
}

TEST_F(SasAdapters, ArePublishedAgainOnceTheyCanBeRead)
{
    fail(R"({"readSasController": {"*": 5}, "readSasDevices": {"*": 5}})");
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(valuesOf("Name", "ZMV_SASArraySystem") + valuesOf("OperationalStatus", "ZMV_SASArraySystem"), "\"\"{0}");
    EXPECT_EQ(countInstances("ZMV_SASStorageVolume") + countInstances("ZMV_SASStorageEnclosure") +
                  countInstances("ZMV_SASDiskDrive"),
              0);
    fail("{}");
    set("/drives/D1/failed", "true");
    EXPECT_EQ(runPassAndGetEvents(), "202");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(valuesOf("Name", "ZMV_SASArraySystem") + valuesOf("OperationalStatus", "ZMV_SASArraySystem"),
              "\"SH100\"{2}");
    EXPECT_EQ(valuesOf("TotalManagedSpace", "ZMV_SASStoragePool"), "210000");
    EXPECT_EQ(countInstances("ZMV_SASStorageVolume") + countInstances("ZMV_SASStorageEnclosure") +
                  countInstances("ZMV_SASDiskDrive"),
              6);
}

TEST_F(SasAdapters, RaiseNoAlarmForDrivesThatCouldNotBeListedYet)
{
    fail(R"({"readSasDevices": {"*": 5}})");
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(valuesOf("OperationalStatus", "ZMV_SASDiskDrive"), "{0} {0} {0}");
    fail("{}");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(valuesOf("OperationalStatus", "ZMV_SASDiskDrive"), "{2} {2} {2} {2}");
}

TEST_F(SasAdapters, KnowAnEnclosureOnceItAnswers)
{
    fail(R"({"sendScsi": {"5000000000000100": 5}})");
    server("subscribe");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(valuesOf("InstanceID", "ZMV_SASEnclosureFirmware"), "\"\"");
    fail("{}");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(valuesOf("InstanceID", "ZMV_SASEnclosureFirmware"), "\"BX7\"");
}

TEST_F(SasAdapters, TellTheirSlotOnceItIsKnown)
{
    auto const tables = R"({"systemSlots": [{"slotId": 3, "pci": "0b:00.0"}]})";
    EXPECT_EQ(server("set /smbios null"), "");
    runPassAndGetEvents();
    EXPECT_EQ(valuesOf("Name", "ZMV_SASArraySystemLocation"), "\"PCISLOT-255\"");
    EXPECT_EQ(server(std::string("set /smbios '") + tables + "'"), "");
    runPassAndGetEvents();
    EXPECT_EQ(valuesOf("Name", "ZMV_SASArraySystemLocation"), "\"PCISLOT-3\"");
    EXPECT_EQ(valuesOf("PhysicalPosition", "ZMV_SASArraySystemLocation"), "\"3\"");
}

TEST_F(SasAdapters, AreReachedFromTheComputerSystem)
{
    auto const classes = [this](std::string const& path) {
        std::istringstream paths(server("associatornames " + path));
        std::string names;
        for (std::string line; std::getline(paths, line);)
            names +=
                line.substr(line.find(":ZMV_") + 5, line.find('.', line.find(":ZMV_")) - line.find(":ZMV_") - 5) + ' ';
        return names;
    };
    EXPECT_THAT(classes(getPath("ZMV_ComputerSystem")), EndsWith(" SASStorageSpecificCollection SASArraySystem "));
    EXPECT_EQ(
        classes(getPath("ZMV_SASStorageVolume")),
        "SASStorageSetting SASArraySystem SASSCSIProtocolController SASStoragePool SASStorageExtent SASStorageExtent ");
    EXPECT_EQ(classes(getPath("ZMV_SASStorageEnclosure")),
              "SASDriveCage SASStorageEnclosureLocation SASStorageEnclosureProcessor ");
    EXPECT_EQ(classes(getPath("ZMV_SASDiskDrive")),
              "SASArraySystem SASDiskDriveFirmware SASDiskPhysicalPackage SASTallowDriveCarrierAppFirmware "
              "SASTallowDriveCarrierBootldrFirmware ");
    EXPECT_EQ(classes(getPath("ZMV_SASStorageExtent", 2)),
              "SASArraySystem SASStoragePool SASPrimordialPool SASStorageRedundancySet ");
}

TEST_F(SasAdapters, CountInTheStatusOfTheServer)
{
    auto const status = [this] {
        runPassAndGetEvents();
        return valuesOf("OperationalStatus", "ZMV_ComputerSystem");
    };
    server("set /sas/0c:00.0 {}"); // another one, which stays well
    EXPECT_EQ(status(), "{2, 2}");
    set("/drives/D3/failurePredicted", "true");
    EXPECT_EQ(status(), "{3, 3}");
    set("/status", "2");
    EXPECT_EQ(status(), "{6, 6}");
}

TEST_F(SasAdapters, AreNoneInAServerWithoutThem)
{
    EXPECT_EQ(server("set /sas null"), "");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(getChangedInstanceCounts(), "1 AutoStartSASHBA");
    EXPECT_EQ(valuesOf("OperationalStatus", "ZMV_ComputerSystem"), "{2}") << "nothing counts beside the server itself";
}

TEST_F(SasAdapters, MayBeThereUntilTheyAreCounted)
{
    server("set /sas null");
    fail(R"({"countSasControllers": {"*": 5}})");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(getChangedInstanceCounts(),
              "1 AutoStartSASHBA SASStorageSpecificCollection SASStorageGroupHostedCollection");
    EXPECT_EQ(valuesOf("GroupOperationalStatus", "ZMV_SASStorageSpecificCollection"), "{0}");
    fail("{}");
    EXPECT_EQ(runPassAndGetEvents(), "");
    EXPECT_EQ(getChangedInstanceCounts(), "0 SASStorageSpecificCollection SASStorageGroupHostedCollection");
}

TEST(RackServer, LeadsToEachOfItsSasInstances)
{
    Server server("rack-server.json");
    std::string classesWithout;
    for (auto const& [className, nameSpace, provider, library] : server.manager().registry().getPublishedClasses()) {
        if (provider != "ZMVSASHBA")
            continue;
        auto const names = server("names " + className);
        if (names.empty())
            classesWithout += className + ' ';
        std::istringstream paths(names);
        for (std::string path; std::getline(paths, path);) {
            EXPECT_THAT(server("get " + path), StartsWith("instance of " + className));
            EXPECT_EQ(countOccurrences("instance of", server("associators " + path)),
                      countOccurrences("//rack1/", server("associatornames " + path)))
                << path;
        }
    }
    EXPECT_EQ(classesWithout, "ZMV_SASIndication ");
}
