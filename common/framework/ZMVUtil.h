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

// The severities of the maker's log, by number.
enum class jqlogAlertLevel : int {};

// For a method that there is not: throws status 17.
[[noreturn]] void throwMethodNotFound(std::string const& message = "");

// The text without the credentials of the addresses in it, and without what follows the beginning of one that can't be
// parsed: for log lines, and for what clients see.
std::string maskCredentials(std::string const& text);

// What every provider shares. The broker and the server's id are one for the whole process.
class ZMVUtil {
public:
    ZMVUtil() = delete;

    static void setBroker(CmpiCpp::CmpiBroker const& broker);
    static CMPIBroker const* getBroker(); // null before the first provider was made
    static CmpiCpp::CmpiBroker broker() { return CmpiCpp::CmpiBroker(getBroker()); }

    // Flag files count only as regular files of root, never through a link that somebody else may have planted.
    static bool FileExistsAsRootPerms(char const* path);
    static bool PerfmonEnabled();
    static bool HeartBeatIndicationsEnabled();
    static bool TestIndicationsEnabled(); // true once for each flag; the file is removed in any case

    static std::string getHostName(); // read anew each time; the last one when it can't be read
    static CmpiCpp::CmpiObjectPath replaceHostName(CmpiCpp::CmpiObjectPath path);

    static CmpiCpp::CmpiObjectPath getComputerSystemPath();
    static CmpiCpp::CmpiObjectPath getChassisPath();
    static CmpiCpp::CmpiObjectPath getPCIDevicePath(int segment, int bus, int device, int function);

    static std::string getServerSystemId(Logger const& logger); // empty when the firmware has none
    static std::string getSystemUUID(Logger const& logger);

    // The argument, which must be of exactly that type; else status 4.
    static CmpiCpp::CmpiData getArg(CmpiCpp::CmpiArgs const& args, CmpiCpp::CmpiName const& name,
                                    unsigned short expectedType);
    // The "InstanceID" of a path that has only this key; false for any other path.
    static bool getInstanceID(CmpiCpp::CmpiObjectPath const& path, std::string& id);
    static CmpiCpp::CmpiArray stringToUint8Array(std::string const& text);

    // The parts of a dotted version; false when there is no such part, which then reads 65535.
    static bool validateVersion(std::string const& version);
    static bool stringVersionGetPart(std::string const& version, unsigned short& value, int part);
    static bool stringVersionToMajor(std::string const& version, unsigned short& value);
    static bool stringVersionToMinor(std::string const& version, unsigned short& value);
    static bool stringVersionToRevision(std::string const& version, unsigned short& value);
    static bool stringVersionToBuild(std::string const& version, unsigned short& value);

    static std::string getScopedConformingProfileName() { return "Base Server"; }

    static unsigned short opstatusToHealthState(operationalStatus status);
    static unsigned short jqLogToCIMSeverity(jqlogAlertLevel level);

    // Reports a collection's "GroupOperationalStatus" to the base server. A failed report is only logged.
    static void postStatus(Logger const& logger, CmpiCpp::CmpiContext const& context,
                           CmpiCpp::CmpiInstance const& instance);
};

} // namespace ZMV
