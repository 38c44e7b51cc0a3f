#pragma once

#include "CmpiValues.h"
#include "Logger.h"
#include "operationalStatus.h"

#include <string>

namespace ZMV {

inline constexpr char const* rootNameSpace = "root/vrt";
inline constexpr char const* computerSystemClass = "ZMV_ComputerSystem";
inline constexpr char const* chassisClass = "ZMV_ComputerSystemChassis";
inline constexpr char const* pciDeviceClass = "ZMV_PCIDevice";
inline constexpr char const* performWork = "PerformWork";
inline constexpr char const* suiteVersion = "03.02.00";

// A severity code that the manufacturer of the server uses in logs. jqLogToCIMSeverity() converts the code to a CIM
// severity.
enum class jqlogAlertLevel : int {};

// Reports to a client that the provider doesn't have the CIM method. Throws CMPI_RC_ERR_METHOD_NOT_FOUND.
[[noreturn]] void throwMethodNotFound(std::string const& message = "");

// Replaces the credentials in URLs by "***". Replaces the complete rest of the text if it is uncertain where the
// credentials end. Use this function for texts that are logged or sent to clients.
std::string maskCredentials(std::string const& text);

// Functions that all providers use. All providers in a process share the server system ID.
class ZMVUtil {
public:
    ZMVUtil() = delete;

    // These functions set and return the broker that the current thread uses. Requests to a provider and threads of a
    // provider use the broker of this provider, because the object manager may delete the brokers of other providers at
    // any time. All other threads have no broker. On such a thread, getBroker() throws CmpiStatus.
    static void setBroker(CmpiCpp::CmpiBroker const& broker);
    static CmpiCpp::CmpiBroker const& broker();
    static CMPIBroker const* getBroker();

    // Returns whether there is a regular file at this path that belongs to root. Returns false for symbolic links and
    // for files with several hard links, because other users could have created the links.
    static bool FileExistsAsRootPerms(char const* path);
    // Root can enable options by creating files in "/tmp". These functions return whether an option is enabled.
    static bool PerfmonEnabled();              // option: log how long each request takes
    static bool HeartBeatIndicationsEnabled(); // option: send an alert in each pass
    static bool TestIndicationsEnabled();      // option: send a test alert once; the function deletes the file

    // Returns the current name of the host. If the name can't be read, returns the last known name, because most
    // instances contain the name in their keys.
    static std::string getHostName();
    // Returns a copy of the path that contains the name of this host. Paths from clients can contain another host name
    // or no host name.
    static CmpiCpp::CmpiObjectPath replaceHostName(CmpiCpp::CmpiObjectPath path);

    static CmpiCpp::CmpiObjectPath getComputerSystemPath();
    static CmpiCpp::CmpiObjectPath getChassisPath();
    static CmpiCpp::CmpiObjectPath getPCIDevicePath(int segment, int bus, int device, int function);

    static std::string getServerSystemId(Logger const& logger); // empty if the ID is missing or can't be read
    static std::string getSystemUUID(Logger const& logger);

    // Returns an argument of a CIM method. Throws CMPI_RC_ERR_INVALID_PARAMETER if the argument is missing or has
    // another type than expectedType. This function is for programs outside this repository. Providers use
    // readArgument() in requestErrors.h, which also logs the error.
    static CmpiCpp::CmpiData getArg(CmpiCpp::CmpiArgs const& args, CmpiCpp::CmpiName const& name,
                                    unsigned short expectedType);
    // Copies the key "InstanceID" of a path to `id`. Returns false if the path has no such key or also has other keys,
    // or if the key isn't a string.
    static bool getInstanceID(CmpiCpp::CmpiObjectPath const& path, std::string& id);
    static CmpiCpp::CmpiArray stringToUint8Array(std::string const& text);

    // Returns whether the text contains only characters that can occur in a version.
    static bool validateVersion(std::string const& version);
    // These functions copy a part of a version like "1.2.3.4" to `value`. Part 0 is the major version. If the version
    // has no such part, the functions return false and set `value` to 65535.
    static bool stringVersionGetPart(std::string const& version, unsigned short& value, int part);
    static bool stringVersionToMajor(std::string const& version, unsigned short& value);
    static bool stringVersionToMinor(std::string const& version, unsigned short& value);
    static bool stringVersionToRevision(std::string const& version, unsigned short& value);
    static bool stringVersionToBuild(std::string const& version, unsigned short& value);

    static std::string getScopedConformingProfileName() { return "Base Server"; }

    // These functions convert a status to a value of the CIM property "HealthState", and a severity code to a value of
    // "PerceivedSeverity". In both properties, 0 means "unknown".
    static unsigned short opstatusToHealthState(operationalStatus status);
    static unsigned short jqLogToCIMSeverity(jqlogAlertLevel level);

    // Sends the first "GroupOperationalStatus" of a collection to the base server provider, which publishes the status
    // of the complete server. If that fails, the error is only logged.
    static void postStatus(Logger const& logger, CmpiCpp::CmpiContext const& context,
                           CmpiCpp::CmpiInstance const& collection);
    // Sends the status of an area to the base server provider. Throws CmpiStatus if that fails. The class name
    // identifies the area.
    static void postStatus(Logger const& logger, CmpiCpp::CmpiContext const& context, std::string const& className,
                           operationalStatus status);
};

} // namespace ZMV
