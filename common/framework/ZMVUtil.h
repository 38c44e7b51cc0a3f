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

// A severity in the log of the server's manufacturer. The levels have no names, only numbers.
enum class jqlogAlertLevel : int {};

// Throws CMPI_RC_ERR_METHOD_NOT_FOUND.
[[noreturn]] void throwMethodNotFound(std::string const& message = "");

// Replaces the credentials in URLs by "***". If it isn't certain where the credentials in a URL end, replaces
// everything after its "://" up to the end of the text. Use this function for texts that are logged or sent to clients.
std::string maskCredentials(std::string const& text);

// Functions that all providers share. The broker and the server system ID are stored once for the complete process.
class ZMVUtil {
public:
    ZMVUtil() = delete;

    static void setBroker(CmpiCpp::CmpiBroker const& broker);
    static CMPIBroker const* getBroker(); // null until the first provider has called setBroker()
    static CmpiCpp::CmpiBroker broker() { return CmpiCpp::CmpiBroker(getBroker()); }

    // Returns whether there is a regular file at this path that belongs to root. Links are ignored, because other users
    // could have created them.
    static bool FileExistsAsRootPerms(char const* path);
    // These functions return whether root has enabled an option by creating a file in "/tmp".
    static bool PerfmonEnabled();              // logs how long each request takes
    static bool HeartBeatIndicationsEnabled(); // each pass sends an alert
    static bool TestIndicationsEnabled();      // sends a test alert; this function deletes the file

    // Reads the current name of the host. If that fails, returns the last known name, because most instances contain
    // the name in their keys.
    static std::string getHostName();
    // Replaces the host in a path by the name of this host. Clients can send paths with another host name or none.
    static CmpiCpp::CmpiObjectPath replaceHostName(CmpiCpp::CmpiObjectPath path);

    static CmpiCpp::CmpiObjectPath getComputerSystemPath();
    static CmpiCpp::CmpiObjectPath getChassisPath();
    static CmpiCpp::CmpiObjectPath getPCIDevicePath(int segment, int bus, int device, int function);

    static std::string getServerSystemId(Logger const& logger); // empty if the firmware has no such ID
    static std::string getSystemUUID(Logger const& logger);

    // Returns an argument of a CIM method. Throws CMPI_RC_ERR_INVALID_PARAMETER if the argument is missing, or if its
    // type isn't exactly the expected one.
    static CmpiCpp::CmpiData getArg(CmpiCpp::CmpiArgs const& args, CmpiCpp::CmpiName const& name,
                                    unsigned short expectedType);
    // Copies the key "InstanceID" of a path to `id`. Returns false if the path has other keys, or if the key isn't a
    // string.
    static bool getInstanceID(CmpiCpp::CmpiObjectPath const& path, std::string& id);
    static CmpiCpp::CmpiArray stringToUint8Array(std::string const& text);

    // Returns whether the text contains only characters that can occur in a version.
    static bool validateVersion(std::string const& version);
    // These functions copy a part of a version like "1.2.3.4" to `value`. Part 0 is the major version. If there is no
    // such part, they return false and set `value` to 65535.
    static bool stringVersionGetPart(std::string const& version, unsigned short& value, int part);
    static bool stringVersionToMajor(std::string const& version, unsigned short& value);
    static bool stringVersionToMinor(std::string const& version, unsigned short& value);
    static bool stringVersionToRevision(std::string const& version, unsigned short& value);
    static bool stringVersionToBuild(std::string const& version, unsigned short& value);

    static std::string getScopedConformingProfileName() { return "Base Server"; }

    // These functions return the values of the CIM properties "HealthState" and "PerceivedSeverity", or 0 for
    // "unknown".
    static unsigned short opstatusToHealthState(operationalStatus status);
    static unsigned short jqLogToCIMSeverity(jqlogAlertLevel level);

    // Sends the first "GroupOperationalStatus" of a collection to the base server provider, which publishes the status
    // of the complete server. If that fails, the error is only logged.
    static void postStatus(Logger const& logger, CmpiCpp::CmpiContext const& context,
                           CmpiCpp::CmpiInstance const& collection);
};

} // namespace ZMV
