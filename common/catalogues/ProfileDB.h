// The catalogue of the management profiles that the providers implement. A profile is a specification by the DMTF, the
// SNIA or the maker of the server. It specifies which CIM classes describe a kind of hardware. This catalogue is meant
// for a provider outside this repository that publishes the profiles as instances of ZMV_RegisteredProfile.
#pragma once

#include "CmpiValues.h"
#include "Logger.h"

#include <string>
#include <vector>

namespace ZMV {

extern std::string PRPNameSpace; // the namespace of the registered profiles

// Each profile has two tables. "...ClassNames" lists the classes whose instances conform to the profile, and
// "...NameSpaces" lists the namespace of each class. The names begin with the organization that defines the profile:
// the DMTF, the SNIA or the maker of the server ("jq"). The last entry of each table is null. Profiles without such
// classes use emptyString for both tables.
extern char const *dmtfSWInvClassNames[], *dmtfSWInvNameSpaces[];
extern char const *jqSWInvClassNames[], *jqSWInvNameSpaces[];
extern char const *dmtfOSClassNames[], *dmtfOSNameSpaces[];
extern char const *dmtfEthPortClassNames[], *dmtfEthPortNameSpaces[];
extern char const *dmtfIPInterfaceClassNames[], *dmtfIPInterfaceNameSpaces[];
extern char const *dmtfPCIDeviceClassNames[], *dmtfPCIDeviceNameSpaces[];
extern char const *sniaArrayClassNames[], *sniaArrayNameSpaces[];
extern char const *sniaHHRCClassNames[], *sniaHHRCNameSpaces[];
extern char const *jqCSClassNames[], *jqCSNameSpaces[];
extern char const *jqPhysCSClassNames[], *jqPhysCSNameSpaces[];
extern char const *jqFanClassNames[], *jqFanNameSpaces[];
extern char const *jqPhysFanClassNames[], *jqPhysFanNameSpaces[];
extern char const *jqPowerSupplyClassNames[], *jqPowerSupplyNameSpaces[];
extern char const *jqPhysPowerSupplyClassNames[], *jqPhysPowerSupplyNameSpaces[];
extern char const *jqSensorClassNames[], *jqSensorNameSpaces[];
extern char const *jqCPUClassNames[], *jqCPUNameSpaces[];
extern char const *jqPhysCPUClassNames[], *jqPhysCPUNameSpaces[];
extern char const *jqCPUConStatClassNames[], *jqCPUConStatNameSpaces[];
extern char const *jqMemoryClassNames[], *jqMemoryNameSpaces[];
extern char const *jqPhysMemoryClassNames[], *jqPhysMemoryNameSpaces[];
extern char const *jqEthernetTeamingClassNames[], *jqEthernetTeamingNameSpaces[];
extern char const *jqBladeLiteClassNames[], *jqBladeLiteNameSpaces[];
extern char const *jqMPLiteClassNames[], *jqMPLiteNameSpaces[];
extern char const *jqFCHBAClassNames[], *jqFCHBANameSpaces[];
extern char const *jqVZClassNames[], *jqVZNameSpaces[];
extern char const *jqSASClassNames[], *jqSASNameSpaces[];
extern char const *jqStorageEncClassNames[], *jqStorageEncNameSpaces[];
extern char const *jqRecordLogClassNames[], *jqRecordLogNameSpaces[];
extern char const* emptyString[];

// A profile in the catalogue, with the classes whose instances conform to it.
struct PRPDBRec {
    PRPDBRec() = default;
    // The last element of each array must be a null pointer, or 0 if the array contains numbers.
    PRPDBRec(int number, int organization, std::string const& otherOrganization, std::string const& name,
             std::string const& version, char const** classes, char const** classNameSpaces, int const* referenced,
             int const* standard);

    int id = 0;
    int registeredOrganization = 0; // 1: other, 2: DMTF, 11: SNIA
    std::string otherRegisteredOrganization;
    std::string registeredName;
    std::string registeredVersion;
    std::vector<int> referencedProfileIds;
    std::vector<int> standardProfileIds; // profiles of the DMTF or the SNIA on which this profile is based
    std::vector<std::string> classNames;
    std::vector<std::string> nameSpaces; // one for each element of classNames
};

class ProfileDB {
public:
    explicit ProfileDB(Logger const& logger);

    int initialize(); // Adds all profiles. Always returns 0.
    // Adds a profile to the catalogue.
    void make(PRPDBRec const& record) { _records.push_back(record); }

    size_t getNumRecords() const { return _records.size(); }
    // Copies a record. Returns 0 on success. If the index is too high, returns 4 and doesn't change the record.
    int getRecord(unsigned int index, PRPDBRec& record) const;

    // Returns the path of the ZMV_RegisteredProfile instance for a profile, or an empty path if the catalogue doesn't
    // contain the profile. If the version is empty, any version matches. Instances of CIM_ElementConformsToProfile
    // (ECTP) refer to the profile by this path.
    CmpiCpp::CmpiObjectPath getECTPpath(int registeredOrganization, std::string const& otherRegisteredOrganization,
                                        std::string const& registeredName, std::string const& registeredVersion) const;
    // Returns the path of the instance to which the profile "JQ Base Server" applies.
    CmpiCpp::CmpiObjectPath getScopedPathToComputerSystem() const;
    // Returns the path of the instance to which the profile "JQ FC HBA" applies.
    CmpiCpp::CmpiObjectPath getScopedPathToFCHBAComputerSystem();

private:
    std::vector<PRPDBRec> _records;
    Logger _logger;
};

} // namespace ZMV
