// The management profiles that the providers implement, for a provider that publishes them as registered profiles.
#pragma once

#include "CmpiValues.h"
#include "Logger.h"

#include <string>
#include <vector>

namespace ZMV {

extern std::string PRPNameSpace; // of the registered profiles

// The classes whose instances conform to a profile, and the namespace of each. A null pointer ends every table.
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

struct PRPDBRec {
    PRPDBRec() = default;
    // A null pointer or a 0 ends each list.
    PRPDBRec(int number, int organization, std::string const& otherOrganization, std::string const& name,
             std::string const& version, char const** classes, char const** classNameSpaces, int const* referenced,
             int const* standard);

    int id = 0;
    int registeredOrganization = 0; // 1 other, 2 DMTF, 11 SNIA
    std::string otherRegisteredOrganization;
    std::string registeredName;
    std::string registeredVersion;
    std::vector<int> referencedProfileIds;
    std::vector<int> standardProfileIds; // of which this one is the maker's version
    std::vector<std::string> classNames;
    std::vector<std::string> nameSpaces; // of the classes, in their order
};

class ProfileDB {
public:
    explicit ProfileDB(Logger const& logger);

    int initialize(); // adds the profiles; always 0
    void make(PRPDBRec const& record) { _records.push_back(record); }

    size_t getNumRecords() const { return _records.size(); }
    // 0, or 4 when there is no such record; the one handed in is then left as it was.
    int getRecord(unsigned int index, PRPDBRec& record) const;

    // The registered profile of that identity, of any version when that is empty; the empty path when there is none.
    CmpiCpp::CmpiObjectPath getECTPpath(int registeredOrganization, std::string const& otherRegisteredOrganization,
                                        std::string const& registeredName, std::string const& registeredVersion) const;
    CmpiCpp::CmpiObjectPath getScopedPathToComputerSystem() const;
    CmpiCpp::CmpiObjectPath getScopedPathToFCHBAComputerSystem();

private:
    std::vector<PRPDBRec> _records;
    Logger _logger;
};

} // namespace ZMV
