/*
 * Builds an in-memory catalogue of management profiles from constant tables and answers lookups on
 * it. initialize() turns each row of the table `profiles` into a PRPDBRec, whose constructor
 * copies the terminated C arrays into vectors, and make() appends it to _records. getRecord() and
 * getECTPpath() read that vector, so they find nothing before it has been filled. The row number
 * is the ID of a profile: rows refer to each other by it, and it becomes part of the InstanceID in
 * the path from getECTPpath(). The two methods for scoped paths don't use the records.
 */
#include "ProfileDB.h"

#include "ZMVUtil.h"

using namespace CmpiCpp;

namespace ZMV {

// getECTPpath() puts the profile instances into this namespace, whereas the class tables below use
// rootNameSpace. The string is constructed at run time, so code that runs during the static
// initialization of another source file can't rely on it.
std::string PRPNameSpace = "interop";

static constexpr auto vrt = rootNameSpace;

// A class and its namespace are matched by position, so this table and the next need the same
// number of entries before the null: here ten names and ten times vrt. Nothing checks this,
// because each table is copied up to its own null.
char const* dmtfSWInvClassNames[] = {"ZMV_BladeEnclosureFW",
                                     "ZMV_EthernetPortControllerSoftwareIdentity",
                                     "ZMV_EthernetPortControllerFirmwareIdentity",
                                     "ZMV_FCHBAFirmwareIdentityBIOS",
                                     "ZMV_FCHBAFirmwareIdentityFW",
                                     "ZMV_FCHBASoftwareIdentityDrv",
                                     "ZMV_MPFirmware",
                                     "ZMV_SASDiskDriveFirmware",
                                     "ZMV_SASFirmware",
                                     "ZMV_VZDiskDriveFirmware",
                                     nullptr};
char const* dmtfSWInvNameSpaces[] = {vrt, vrt, vrt, vrt, vrt, vrt, vrt, vrt, vrt, vrt, nullptr};
char const* jqSWInvClassNames[] = {"ZMV_ZMVSoftwareIdentity",
                                   "ZMV_SystemFirmware",
                                   "ZMV_PowerControllerFirmware",
                                   "ZMV_SASEnclosureFirmware",
                                   "ZMV_VZEnclosureFirmware",
                                   "ZMV_VZFirmware",
                                   nullptr};
char const* jqSWInvNameSpaces[] = {vrt, vrt, vrt, vrt, vrt, vrt, nullptr};
char const* dmtfOSClassNames[] = {"ZMV_OperatingSystem", nullptr};
char const* dmtfOSNameSpaces[] = {vrt, nullptr};
char const* dmtfEthPortClassNames[] = {"ZMV_EthernetPort", nullptr};
char const* dmtfEthPortNameSpaces[] = {vrt, nullptr};
char const* dmtfIPInterfaceClassNames[] = {"ZMV_IPProtocolEndpoint", nullptr};
char const* dmtfIPInterfaceNameSpaces[] = {vrt, nullptr};
char const* dmtfPCIDeviceClassNames[] = {"ZMV_PCIDevice", nullptr};
char const* dmtfPCIDeviceNameSpaces[] = {vrt, nullptr};
char const* sniaArrayClassNames[] = {"ZMV_VZArraySystem", "ZMV_SASArraySystem", nullptr};
char const* sniaArrayNameSpaces[] = {vrt, vrt, nullptr};
char const* sniaHHRCClassNames[] = {"ZMV_VZPortController", "ZMV_SASPortController", nullptr};
char const* sniaHHRCNameSpaces[] = {vrt, vrt, nullptr};
char const* jqCSClassNames[] = {"ZMV_ComputerSystem", nullptr};
char const* jqCSNameSpaces[] = {vrt, nullptr};
char const* jqPhysCSClassNames[] = {"ZMV_ComputerSystemChassis", nullptr};
char const* jqPhysCSNameSpaces[] = {vrt, nullptr};
char const* jqFanClassNames[] = {"ZMV_Fan", nullptr};
char const* jqFanNameSpaces[] = {vrt, nullptr};
char const* jqPhysFanClassNames[] = {"ZMV_FanModule", nullptr};
char const* jqPhysFanNameSpaces[] = {vrt, nullptr};
char const* jqPowerSupplyClassNames[] = {"ZMV_PowerSupply", nullptr};
char const* jqPowerSupplyNameSpaces[] = {vrt, nullptr};
char const* jqPhysPowerSupplyClassNames[] = {"ZMV_PowerSupplyModule", nullptr};
char const* jqPhysPowerSupplyNameSpaces[] = {vrt, nullptr};
char const* jqSensorClassNames[] = {"ZMV_NumericSensor", nullptr};
char const* jqSensorNameSpaces[] = {vrt, nullptr};
char const* jqCPUClassNames[] = {"ZMV_Processor", nullptr};
char const* jqCPUNameSpaces[] = {vrt, nullptr};
char const* jqPhysCPUClassNames[] = {"ZMV_ProcessorChip", nullptr};
char const* jqPhysCPUNameSpaces[] = {vrt, nullptr};
char const* jqCPUConStatClassNames[] = {"ZMV_ProcessorCollection", nullptr};
char const* jqCPUConStatNameSpaces[] = {vrt, nullptr};
char const* jqMemoryClassNames[] = {"ZMV_Memory", nullptr};
char const* jqMemoryNameSpaces[] = {vrt, nullptr};
char const* jqPhysMemoryClassNames[] = {"ZMV_MemoryModule", nullptr};
char const* jqPhysMemoryNameSpaces[] = {vrt, nullptr};
char const* jqEthernetTeamingClassNames[] = {"ZMV_EthernetPort", nullptr};
char const* jqEthernetTeamingNameSpaces[] = {vrt, nullptr};
char const* jqBladeLiteClassNames[] = {"ZMV_BladeEnclosureCS", nullptr};
char const* jqBladeLiteNameSpaces[] = {vrt, nullptr};
char const* jqMPLiteClassNames[] = {"ZMV_ManagementProcessor", nullptr};
char const* jqMPLiteNameSpaces[] = {vrt, nullptr};
char const* jqFCHBAClassNames[] = {"ZMV_FCHBAComputerSystem", nullptr};
char const* jqFCHBANameSpaces[] = {vrt, nullptr};
char const* jqVZClassNames[] = {"ZMV_VZArraySystem", nullptr};
char const* jqVZNameSpaces[] = {vrt, nullptr};
char const* jqSASClassNames[] = {"ZMV_SASArraySystem", nullptr};
char const* jqSASNameSpaces[] = {vrt, nullptr};
// Both classes conform to the same profile, number 43, so they share a table. Each needs its own
// entry in the table of namespaces.
char const* jqStorageEncClassNames[] = {"ZMV_VZStorageEnclosure", "ZMV_SASStorageEnclosure", nullptr};
char const* jqStorageEncNameSpaces[] = {vrt, vrt, nullptr};
char const* jqRecordLogClassNames[] = {"ZMV_ZELRecordLog", nullptr};
char const* jqRecordLogNameSpaces[] = {vrt, nullptr};
// Holds only the terminator, so a profile without classes gets empty vectors. A null pointer can't
// replace this table, because copyTerminatedArray() reads the first element without a check.
char const* emptyString[] = {nullptr};

namespace {

// The values are stored unchanged in PRPDBRec::registeredOrganization, so callers of getECTPpath()
// must pass the same numbers. The value of jq doesn't identify the organization by itself, which
// is why initialize() adds a text for it.
enum Organization { jq = 1, dmtf = 2, snia = 11 };

struct Profile {
    Organization organization;
    char const* name;
    char const* version;
    char const** classNames;
    char const** nameSpaces;
    // The first 0 ends the list, so the array needs one element more than the longest list: "Base
    // Server" refers to 13 profiles, which leaves one 0. The numbers are row positions. For
    // example, 43 in "JQ Rilex" means the row "JQ Storage Enclosure". A row inserted before others
    // shifts their IDs, so the references to them must be changed too.
    int referencedProfileIds[14] = {};
    // Has room for one ID and the 0 that ends the list. With two IDs, no 0 would be left to stop
    // copyTerminatedArray().
    int standardProfileIds[2] = {};
};

// The ID of a profile is its position in this table. The first profile has the ID 1.
constexpr Profile profiles[] = {
    {dmtf, "Software Inventory", "1.0.0", dmtfSWInvClassNames, dmtfSWInvNameSpaces},
    {dmtf, "Physical Asset", "1.0.0", emptyString, emptyString},
    {dmtf, "Fan", "1.0.0", emptyString, emptyString},
    {dmtf, "Power Supply", "1.1.0", emptyString, emptyString},
    {dmtf, "System Memory", "1.0.0", emptyString, emptyString},
    {dmtf, "CPU", "1.0.0", emptyString, emptyString},
    {dmtf, "Profile Registration", "1.0.0", emptyString, emptyString},
    {dmtf, "Record Log", "1.0.0", emptyString, emptyString},
    {dmtf, "Ethernet Port", "1.1.0", dmtfEthPortClassNames, dmtfEthPortNameSpaces},
    {dmtf, "IP Interface", "1.0.1", dmtfIPInterfaceClassNames, dmtfIPInterfaceNameSpaces},
    {dmtf, "Sensors", "1.0.1", emptyString, emptyString},
    {dmtf, "OS Status", "1.0.0", dmtfOSClassNames, dmtfOSNameSpaces},
    {dmtf, "PCI Device", "1.0.0", dmtfPCIDeviceClassNames, dmtfPCIDeviceNameSpaces},
    {dmtf, "Base Server", "1.0.0", emptyString, emptyString, {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13}},
    {snia, "Block Services", "1.3.0", emptyString, emptyString},
    {snia, "Disk Drive Lite", "1.3.0", emptyString, emptyString},
    {snia, "Extent Composition", "1.2.0", emptyString, emptyString},
    {snia, "Disk Sparing", "1.3.0", emptyString, emptyString},
    {snia, "Generic Initiator Ports", "1.3.0", emptyString, emptyString},
    {snia, "DA Target Ports", "1.3.0", emptyString, emptyString},
    {snia, "Indication", "1.3.0", emptyString, emptyString},
    {snia, "Host Hardware RAID Controller", "1.1.0", emptyString, emptyString, {2, 15, 16, 1, 17, 18, 19, 20, 21}},
    {snia, "FC Initiator Port", "1.3.0", emptyString, emptyString},
    {snia, "FC HBA", "1.3.0", emptyString, emptyString, {23}},
    {jq, "JQ CPU Consolidated Status", "1.0.0", jqCPUConStatClassNames, jqCPUConStatNameSpaces},
    {jq, "JQ Base Server", "2.0.0", jqCSClassNames, jqCSNameSpaces, {25}, {14}},
    {jq, "JQ Fan", "1.3.0", jqFanClassNames, jqFanNameSpaces, {}, {3}},
    {jq, "JQ Power Supply", "1.3.0", jqPowerSupplyClassNames, jqPowerSupplyNameSpaces, {}, {4}},
    {jq, "JQ Memory", "1.0.0", jqMemoryClassNames, jqMemoryNameSpaces, {}, {5}},
    {jq, "JQ CPU", "1.1.0", jqCPUClassNames, jqCPUNameSpaces, {}, {6}},
    {jq, "JQ Fan Physical Asset", "1.1.0", jqPhysFanClassNames, jqPhysFanNameSpaces, {}, {2}},
    {jq, "JQ CPU Physical Asset", "1.0.0", jqPhysCPUClassNames, jqPhysCPUNameSpaces, {}, {2}},
    {jq, "JQ Memory Physical Asset", "2.1.0", jqPhysMemoryClassNames, jqPhysMemoryNameSpaces, {}, {2}},
    {jq, "JQ Power Supply Physical Asset", "1.0.2", jqPhysPowerSupplyClassNames, jqPhysPowerSupplyNameSpaces, {}, {2}},
    {jq, "JQ Base Server Physical Asset", "1.4.0", jqPhysCSClassNames, jqPhysCSNameSpaces, {}, {2}},
    {jq, "JQ Sensors", "1.2.0", jqSensorClassNames, jqSensorNameSpaces, {}, {11}},
    {jq, "JQ Record Log", "1.1.0", jqRecordLogClassNames, jqRecordLogNameSpaces, {}, {8}},
    {jq, "JQ Software Inventory", "2.0.0", jqSWInvClassNames, jqSWInvNameSpaces, {}, {1}},
    {jq, "JQ Profile Registration", "2.0.0", emptyString, emptyString, {}, {7}},
    {jq, "JQ Rackvane Lite", "2.1.0", jqBladeLiteClassNames, jqBladeLiteNameSpaces, {26}},
    {jq, "JQ Management Processor Lite", "2.1.1", jqMPLiteClassNames, jqMPLiteNameSpaces, {26}},
    {jq, "JQ FC HBA", "1.0.5", jqFCHBAClassNames, jqFCHBANameSpaces, {}, {24}},
    {jq, "JQ Storage Enclosure", "1.0.2", jqStorageEncClassNames, jqStorageEncNameSpaces},
    {jq, "JQ Rilex", "2.6.0", jqVZClassNames, jqVZNameSpaces, {43}, {22}},
    {jq, "JQ SAS HBA", "2.0.0", jqSASClassNames, jqSASNameSpaces, {43}, {22}},
};

// Copies the elements of an array to a vector. A null pointer or a 0 marks the end of the array.
template <class To, class From>
std::vector<To> copyTerminatedArray(From const* elements)
{
    // Finds the terminator first, then builds the vector from the range before it. For {25, 0, 0,
    // ...}, `end` stops at the second element and the result is {25}. If the first element is the
    // terminator, the result is empty. In the string tables, each pointer becomes a std::string.
    auto const* end = elements;
    while (*end)
        ++end;
    return std::vector<To>(elements, end);
}

} // namespace

// Copies all texts and arrays, so the record doesn't depend on the lifetime of the arguments. None
// of the four array pointers may be null. If the two string tables differ in length, nameSpaces no
// longer fits classNames by index.
PRPDBRec::PRPDBRec(int number, int organization, std::string const& otherOrganization, std::string const& name,
                   std::string const& version, char const** classes, char const** classNameSpaces,
                   int const* referenced, int const* standard)
    : id(number),
      registeredOrganization(organization),
      otherRegisteredOrganization(otherOrganization),
      registeredName(name),
      registeredVersion(version),
      referencedProfileIds(copyTerminatedArray<int>(referenced)),
      standardProfileIds(copyTerminatedArray<int>(standard)),
      classNames(copyTerminatedArray<std::string>(classes)),
      nameSpaces(copyTerminatedArray<std::string>(classNameSpaces))
{
}

ProfileDB::ProfileDB(Logger const& logger) : _logger(logger)
{
    _logger.appendLogSource(":ProfileDB");
}

// Appends to _records without clearing it, so it should run only once for each object. A second
// call would add the profiles again with the same IDs.
int ProfileDB::initialize()
{
    int id = 0;
    // A braced list is evaluated from left to right and the ID is incremented before use, so the
    // first row gets 1. Rows of the DMTF and the SNIA get an empty text as the other organization.
    for (auto const& profile : profiles)
        make({++id, profile.organization, profile.organization == jq ? "JQ WBEM TC" : "", profile.name, profile.version,
              profile.classNames, profile.nameSpaces, profile.referencedProfileIds, profile.standardProfileIds});
    return 0;
}

int ProfileDB::getRecord(unsigned int index, PRPDBRec& record) const
{
    // The index counts from 0 but the IDs from 1. After initialize(), index 42 therefore returns
    // profile 43.
    if (index >= _records.size())
        return CMPI_RC_ERR_INVALID_PARAMETER;
    record = _records[index];
    return 0;
}

CmpiObjectPath ProfileDB::getECTPpath(int registeredOrganization, std::string const& otherRegisteredOrganization,
                                      std::string const& registeredName, std::string const& registeredVersion) const
{
    // Stops at the first match, so the order of the records decides if the version is empty and
    // several versions of a profile exist.
    for (auto const& record : _records) {
        // The texts must be equal, including the other organization. To find a profile of the DMTF
        // or the SNIA, a caller must pass an empty string there.
        if (record.registeredOrganization == registeredOrganization &&
            record.otherRegisteredOrganization == otherRegisteredOrganization &&
            record.registeredName == registeredName &&
            (registeredVersion.empty() || record.registeredVersion == registeredVersion)) {
            auto path =
                makeCmpiObjectPath(ZMVUtil::broker(), PRPNameSpace, "ZMV_RegisteredProfile", ZMVUtil::getHostName());
            // For example, organization 1 with "JQ WBEM TC" and "JQ Fan" matches row 27, which
            // gives "VRT:27". The published instance must have the same key, or references to it
            // lead nowhere.
            path.addKey("InstanceID", "VRT:" + std::to_string(record.id));
            return path;
        }
    }
    return makeCmpiObjectPath(ZMVUtil::broker());
}

CmpiObjectPath ProfileDB::getScopedPathToComputerSystem() const
{
    return ZMVUtil::getComputerSystemPath();
}

CmpiObjectPath ProfileDB::getScopedPathToFCHBAComputerSystem()
{
    auto const* const className = "ZMV_FCHBAComputerSystem";
    auto path = makeCmpiObjectPath(ZMVUtil::broker(), rootNameSpace, className, ZMVUtil::getHostName());
    // This key must equal the class in the path, so both come from className. Name is the UUID of
    // the system, so the path doesn't distinguish between adapters. Nothing here checks that the
    // instance exists.
    path.addKey("CreationClassName", className);
    path.addKey("Name", ZMVUtil::getSystemUUID(_logger));
    return path;
}

} // namespace ZMV
