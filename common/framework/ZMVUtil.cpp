#include "ZMVUtil.h"

#include "CmpiMBService.h"
#include "ComputerSystemMRA.h"
#include "SmBios.h"
#include "host.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <mutex>
#include <string_view>
#include <vector>

#include <sys/stat.h>
#include <unistd.h>

using namespace CmpiCpp;

namespace ZMV {

namespace {

// The attribute reserves the memory of this variable when a thread starts. Otherwise, the leak check of the address
// sanitizer could crash, because this library is loaded while the program is running.
[[gnu::tls_model("initial-exec")]] thread_local CmpiBroker threadBroker;

// Returns a path with the name of this host and the key "CreationClassName". The caller must add the other keys.
CmpiObjectPath makeLocalPath(char const* className)
{
    auto path = makeCmpiObjectPath(ZMVUtil::broker(), rootNameSpace, className);
    path.setHost(ZMVUtil::getHostName());
    path.addKey("CreationClassName", className);
    return path;
}

// Splits a version at its dots. Ignores empty parts, and a first part that is only the letter "T", "F" or "v".
std::vector<std::string> splitVersion(std::string const& version)
{
    std::vector<std::string> parts;
    for (size_t begin = 0; begin < version.size();) {
        auto const end = std::min(version.find('.', begin), version.size());
        if (end > begin)
            parts.push_back(version.substr(begin, end - begin));
        begin = end + 1;
    }
    if (!parts.empty() && (parts[0] == "T" || parts[0] == "F" || parts[0] == "v"))
        parts.erase(parts.begin());
    return parts;
}

constexpr char const* blanks = " \t\r\n\v\f\x7F";

bool isHostAndPort(std::string_view text)
{
    bool const isIpv6 = text.starts_with('[');
    auto const colon = std::min(text.find(':', isIpv6 ? text.find(']') : 0), text.size());
    auto const host = text.substr(0, colon);
    auto const port = text.substr(std::min(colon + 1, text.size()));
    bool const isHost = isIpv6 || host.find_first_of("!\"$&'()*+,;<=>@[\\]^`{}") == host.npos;
    bool const isPort = port.find_first_not_of("0123456789") == port.npos;
    return !host.empty() && isHost && isPort && strtoul(std::string(port).c_str(), nullptr, 10) <= 65535;
}

} // namespace

void throwMethodNotFound(std::string const& message)
{
    throw CmpiStatus(CMPI_RC_ERR_METHOD_NOT_FOUND, message);
}

std::string maskCredentials(std::string const& text)
{
    // The end of the last "@" in the text, and the beginning of the word that contains it. Both are 0 if there is no
    // "@". Don't search for them again for each URL: a client may send a text with thousands of URLs.
    auto const lastAtSignEnd = text.rfind('@') + 1;
    auto const lastAtSignWordBegin = std::string_view(text).substr(0, lastAtSignEnd).find_last_of(blanks) + 1;
    std::string masked;
    size_t copiedLength = 0;
    for (size_t end = 0, begin = text.find(":/"); begin != std::string::npos; begin = text.find(":/", end)) {
        // Skip all slashes after the colon. Some URLs have only one slash, or more than two.
        begin = std::min(text.find_first_not_of('/', begin + 1), text.size());
        end = std::min(text.find_first_of(std::string("/?#") + blanks, begin), text.size());
        auto const atSign = std::string_view(text).substr(begin, end - begin).rfind('@');
        auto const host = atSign == std::string_view::npos ? begin : begin + atSign + 1;
        // A password may contain a character that normally ends the host name, such as "#". In this case, `end` is in
        // the middle of the password, and the "@" after the password follows later in the text. Therefore, mask the
        // rest of the text if it contains an "@". Ignore an "@" in the path of the URL, which is not part of a
        // password.
        bool const isFollowedByAtSign = (text[end] == '/' ? lastAtSignWordBegin : lastAtSignEnd) > end;
        if (!isHostAndPort(std::string_view(text).substr(host, end - host)) || isFollowedByAtSign)
            return masked.append(text, copiedLength, begin - copiedLength).append("***");
        if (host == begin)
            continue;
        masked.append(text, copiedLength, begin - copiedLength).append("***");
        copiedLength = host - 1;
    }
    return masked.append(text, copiedLength);
}

void ZMVUtil::setBroker(CmpiBroker const& broker)
{
    threadBroker = broker;
}

CmpiBroker const& ZMVUtil::broker()
{
    return threadBroker;
}

CMPIBroker const* ZMVUtil::getBroker()
{
    return threadBroker.toCMPI();
}

bool ZMVUtil::FileExistsAsRootPerms(char const* path)
{
    struct stat file;
    return lstat(host::resolvePath(path).c_str(), &file) == 0 && S_ISREG(file.st_mode) && file.st_nlink == 1 &&
           file.st_uid == 0;
}

bool ZMVUtil::PerfmonEnabled()
{
    return FileExistsAsRootPerms("/tmp/ZMVPerfmon");
}

bool ZMVUtil::HeartBeatIndicationsEnabled()
{
    return FileExistsAsRootPerms("/tmp/ZMV.heartbeats");
}

bool ZMVUtil::TestIndicationsEnabled()
{
    bool const enabled = FileExistsAsRootPerms("/tmp/ZMV.test");
    unlink(host::resolvePath("/tmp/ZMV.test").c_str());
    return enabled;
}

std::string ZMVUtil::getHostName()
{
    static std::mutex mutex;
    static std::string lastName = "Host Name Not Defined!";
    char name[255];
    bool const isRead = host::getHostName(name, sizeof name) == 0;
    std::lock_guard const lock(mutex);
    if (isRead)
        lastName = name;
    return lastName;
}

CmpiObjectPath ZMVUtil::replaceHostName(CmpiObjectPath path)
{
    path.setHost(getHostName());
    return path;
}

CmpiObjectPath ZMVUtil::getComputerSystemPath()
{
    auto path = makeLocalPath(computerSystemClass);
    path.addKey("Name", getHostName());
    return path;
}

CmpiObjectPath ZMVUtil::getChassisPath()
{
    auto path = makeLocalPath(chassisClass);
    path.addKey("Tag", "1");
    return path;
}

// Management consoles expect the device ID in this format: the segment is always 0000, and the device is a decimal
// number.
CmpiObjectPath ZMVUtil::getPCIDevicePath(int, int bus, int device, int function)
{
    char address[64];
    snprintf(address, sizeof address, "%04x:%02x:%02d.%d", 0, bus, device, function);
    auto path = makeLocalPath(pciDeviceClass);
    path.addKey("SystemCreationClassName", computerSystemClass);
    path.addKey("SystemName", getHostName());
    path.addKey("DeviceID", std::string("VRT:") + pciDeviceClass + ":" + address);
    return path;
}

std::string ZMVUtil::getServerSystemId(Logger const& logger)
{
    static std::mutex mutex;
    static std::string serverSystemIdString;

    std::lock_guard const lock(mutex);
    if (!serverSystemIdString.empty())
        return serverSystemIdString;
    logger.info("serverSystemIdString is empty.  Scanning from SmBios....");
    SmBios smBios(logger);
    if (smBios.scan() == 0) {
        if (auto const* const record = smBios.getVRTServerSystemId())
            serverSystemIdString = record->serverSystemIdStr;
    }
    return serverSystemIdString;
}

std::string ZMVUtil::getSystemUUID(Logger const& logger)
{
    std::string uuid;
    ComputerSystemMRADataObject record(logger);
    std::unique_ptr<ComputerSystemMRA> const adapter(computerSystemMRAFactory(logger));
    if (adapter && adapter->getFirstData(true, record) == 0)
        record.getSystemUUID(uuid);
    return uuid;
}

CmpiData ZMVUtil::getArg(CmpiArgs const& args, CmpiName const& name, unsigned short expectedType)
{
    auto const makeError = [&](std::string const& reason) {
        return CmpiStatus(CMPI_RC_ERR_INVALID_PARAMETER, "Argument '" + name.str() + "' " + reason);
    };
    auto const read = [&] {
        try {
            return args.getArg(name.str());
        } catch (CmpiStatus const&) {
            throw makeError("not present");
        }
    };
    auto value = read();
    if (value.getType() != expectedType)
        throw makeError("has bad type " + CmpiData::typeToString(value.getType()) + ", expecting " +
                        CmpiData::typeToString(expectedType));
    return value;
}

bool ZMVUtil::getInstanceID(CmpiObjectPath const& path, std::string& id)
{
    if (path.getKeyCount() != 1)
        return false;
    try {
        auto const value = path.getKey("InstanceID");
        if (value.isNull() || value.getType() != CMPI_string)
            return false;
        id = value.as<std::string>();
        return true;
    } catch (CmpiStatus const& status) {
        if (status.getRC() != CMPI_RC_ERR_NO_SUCH_PROPERTY)
            throw;
        return false;
    }
}

CmpiArray ZMVUtil::stringToUint8Array(std::string const& text)
{
    auto array = makeCmpiArray(broker(), static_cast<int>(text.size()), CMPI_uint8);
    for (unsigned int i = 0; i < text.size(); ++i)
        array.setElementAt(i, static_cast<unsigned char>(text[i]));
    return array;
}

bool ZMVUtil::validateVersion(std::string const& version)
{
    return version.find_first_not_of("0123456789.TFbv") == std::string::npos;
}

bool ZMVUtil::stringVersionGetPart(std::string const& version, unsigned short& value, int part)
{
    value = 65535;
    auto const parts = splitVersion(version);
    if (part < 0 || static_cast<size_t>(part) >= parts.size())
        return false;
    errno = 0;
    long const number = strtol(parts[part].c_str(), nullptr, 10);
    if (errno != ERANGE)
        value = static_cast<unsigned short>(number);
    return true;
}

bool ZMVUtil::stringVersionToMajor(std::string const& version, unsigned short& value)
{
    return stringVersionGetPart(version, value, 0);
}

bool ZMVUtil::stringVersionToMinor(std::string const& version, unsigned short& value)
{
    return stringVersionGetPart(version, value, 1);
}

bool ZMVUtil::stringVersionToRevision(std::string const& version, unsigned short& value)
{
    return stringVersionGetPart(version, value, 2);
}

bool ZMVUtil::stringVersionToBuild(std::string const& version, unsigned short& value)
{
    return stringVersionGetPart(version, value, 3);
}

unsigned short ZMVUtil::opstatusToHealthState(operationalStatus status)
{
    auto const* const rules = detail::findRules(status);
    return rules ? rules->healthState : 0;
}

unsigned short ZMVUtil::jqLogToCIMSeverity(jqlogAlertLevel level)
{
    static constexpr unsigned short severities[] = {4, 5, 2, 3, 0, 6, 0, 6};
    auto const number = static_cast<unsigned>(level);
    return number < std::size(severities) ? severities[number] : 0;
}

void ZMVUtil::postStatus(Logger const& logger, CmpiContext const& context, CmpiInstance const& collection)
{
    operationalStatus status;
    try {
        auto const value = collection.getProperty("GroupOperationalStatus");
        if (!value.isArray()) {
            logger.error("Bad type for GroupOperationalStatus in ZMVUtil::postStatus()");
            return;
        }
        auto const statuses = value.as<CmpiArray>();
        if (statuses.getSize() == 0) {
            logger.error("No elements in GroupOperationalStatus in ZMVUtil::postStatus()");
            return;
        }
        status = opstatusFromUint16(statuses.getElementAt(0).as<unsigned short>());
    } catch (CmpiStatus const& failure) {
        if (failure.getRC() != CMPI_RC_ERR_NOT_FOUND)
            throw;
        logger.error("GroupOperationalStatus not found in collection in ZMVUtil::postStatus()");
        return;
    }
    try {
        postStatus(logger, context, collection.getClassName().str(), status);
    } catch (CmpiStatus const& failure) {
        logger.info("ignoring exception thrown in invokeMethod() upcall in ZMVUtil::postStatus(): %s",
                    failure.str().c_str());
    }
}

void ZMVUtil::postStatus(Logger const& logger, CmpiContext const& context, std::string const& className,
                         operationalStatus status)
{
    auto const target = makeCmpiObjectPath(broker(), rootNameSpace, computerSystemClass);
    auto in = makeCmpiArgs(broker());
    auto out = makeCmpiArgs(broker());
    in.addArg("ClassName", className);
    in.addArg("Status", static_cast<unsigned short>(status));
    CmpiMBService(broker(), logger).invokeMethod(context, target, "PostStatus", in, out);
}

} // namespace ZMV
