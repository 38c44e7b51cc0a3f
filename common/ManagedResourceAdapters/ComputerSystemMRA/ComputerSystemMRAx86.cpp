#include "BackgroundTask.h"
#include "BmcSession.h"
#include "BmcVariable.h"
#include "ComputerSystemMRA.h"
#include "HexText.h"
#include "LittleEndian.h"
#include "MRAProtocol.h"
#include "PolledValue.h"
#include "SmBios.h"
#include "UnreadLog.h"
#include "host.h"
#include "toValidText.h"

#include <atomic>
#include <chrono>
#include <cstring>
#include <ctime>
#include <limits>
#include <new>
#include <optional>
#include <sys/utsname.h>
#include <utility>

namespace {

constexpr char lastCheckTimeVariable[] = "XRHVM1";
constexpr uint32_t secondsPerDay = 24 * 60 * 60;

// Converts a date like "03/15/2010" to "2010.03.15". Adds "19" before a year with two digits.
std::string toSortableDate(std::string const& date)
{
    auto const month = date.substr(0, date.find('/'));
    auto const afterMonth = date.substr(date.find('/') + 1);
    auto const day = afterMonth.substr(0, afterMonth.find('/'));
    auto const year = date.substr(date.rfind('/') + 1);
    return (year.size() == 2 ? "19" : "") + year + "." + month + "." + day;
}

// Replaces each byte that is not ASCII by an escape sequence, even if the text is valid UTF-8.
std::string escapeNonAscii(std::string const& text)
{
    std::string result;
    for (char const byte : text)
        result += byte & 0x80 ? ZMV::escapeByte(byte) : std::string(1, byte);
    return result;
}

int toChassisPackageType(uint8_t type)
{
    return type == 2 || type > 29 ? 0 : type;
}

// The cause of the last shutdown and the errors of the power-on self-test. Only contains events that have been logged
// or updated after lastCheckTime, but not after endTime. Both times are in seconds since 1970.
struct BootEvents {
    uint32_t lastCheckTime;
    uint32_t endTime = std::numeric_limits<uint32_t>::max();
    UnreadLog unread = {};
    shutdownCauseEnum shutdownCause = shutdownCauseEnum::none;
    std::vector<unsigned char> postErrorCodes = {};
    std::vector<std::string> postErrorMessages = {};
    int32_t shutdownCauseEntry = -1; // the number of the newest log entry with a known shutdown cause, or -1

    void addIfNewBootEvent(ZEL_entry_t const& entry)
    {
        constexpr uint8_t repaired = 6;
        // When a client marks an old entry as repaired, the update time of the entry changes. This isn't a new event.
        bool const isOldAndRepaired = entry.severity == repaired && !isNew(entry.creationTime);
        if (!isNew(entry.updateTime) || isOldAndRepaired)
            return;
        if (entry.eventClass == 14 && entry.eventCode == 2) {
            if (entry.number > shutdownCauseEntry && setShutdownCause(entry.data[0]))
                shutdownCauseEntry = entry.number;
        } else if (entry.eventClass == 10 && entry.eventCode == 1) {
            auto const* text = reinterpret_cast<char const*>(entry.data) + 1;
            postErrorCodes.push_back(entry.data[0]);
            postErrorMessages.push_back(ZMV::toValidText({text, strnlen(text, sizeof entry.data - 1)}));
        }
    }

private:
    // The time of a log entry is -1 if it is unknown. Other negative numbers are times after 2038.
    bool isNew(int32_t time) const
    {
        auto const seconds = static_cast<uint32_t>(time);
        return time != -1 && seconds > lastCheckTime && seconds <= endTime;
    }

    bool setShutdownCause(uint8_t code)
    {
        switch (code) {
        case 0x86: shutdownCause = shutdownCauseEnum::automaticRecovery; return true;
        case 2: shutdownCause = shutdownCauseEnum::thermal; return true;
        case 1: shutdownCause = shutdownCauseEnum::fanFailure; return true;
        case 3: shutdownCause = shutdownCauseEnum::voltageRegulatorFailure; return true;
        default: return false;
        }
    }
};

bool storeLastCheckTime(std::time_t checkTime)
{
    auto const seconds = static_cast<uint32_t>(checkTime);
    uint8_t const bytes[] = {static_cast<uint8_t>(seconds), static_cast<uint8_t>(seconds >> 8),
                             static_cast<uint8_t>(seconds >> 16), static_cast<uint8_t>(seconds >> 24)};
    auto const bmc = ZMV::openBmc();
    return bmc && BMC_EV_set(bmc.get(), lastCheckTimeVariable, bytes, sizeof bytes) == 0;
}

class ComputerSystemMRAx86 final : public ComputerSystemMRA {
public:
    explicit ComputerSystemMRAx86(Logger const& logger)
        : ComputerSystemMRA(makeClassLogger(logger, "ComputerSystemMRAx86"))
    {
    }

    int getFirstData(bool forceGet, ComputerSystemMRADataObject& data) override;
    int getNextData(bool, ComputerSystemMRADataObject&) override { return MRA_NO_MORE_DATA; }
    int commitSet(ComputerSystemMRADataObject&) override { return MRA_OK; }
    void updateSolutionInfo(ComputerSystemMRADataObject& data) override { _readSolutionInfo(data); }
    bool isBmcUnresponsive() override;
    void markBootEventsAsReported() override;

private:
    void _readFirmwareVersion(SmBios const& smBios, ComputerSystemMRADataObject& data) const;
    void _readIdentity(SmBios const& smBios, ComputerSystemMRADataObject& data) const;
    // Returns false if the address is missing because the network interfaces can't be read.
    bool _readMACAddress(SmBios const& smBios, ComputerSystemMRADataObject& data) const;
    void _readChassis(SmBios const& smBios, ComputerSystemMRADataObject& data) const;
    void _readProductID(SmBios const& smBios, ComputerSystemMRADataObject& data) const;
    void _readTPMStatus(SmBios const& smBios, ComputerSystemMRADataObject& data) const;
    // Reads whether the server is part of a larger product (a solution), and the name of this product. Returns false if
    // the BMC doesn't respond.
    bool _readSolutionInfo(ComputerSystemMRADataObject& data) const;
    // Copies the shutdown cause and the errors of the power-on self-test from the event log to `data`. Returns false if
    // the event log has not been read completely yet. Does nothing and returns true if `data` contains no boot time.
    bool _checkZELEvent(ComputerSystemMRADataObject& data, std::chrono::seconds timeout);
    // Reads the unread entries of the event log and adds their events to _bootEvents. The first call that reads the log
    // returns the current time. markBootEventsAsReported() later stores this time in the BMC, so that the events aren't
    // reported again. All other calls return 0, and also the first call if the time in the BMC is in the future.
    std::time_t _readBootEvents(BMC_t& bmc, long bootTime, std::stop_token const& stop);
    // Reads from the BMC the time of the last check of the event log. Older events have already been reported to
    // clients. If the first attempt fails, returns std::nullopt. If the second attempt fails, too, returns the time 24
    // hours ago.
    std::optional<uint32_t> _readLastCheckTime(BMC_t& bmc);

    // While _bootEventReader is running, only its thread may access _lastCheckTime and _bootEvents.
    PolledValue<uint32_t> _lastCheckTime; // in seconds since 1970
    std::optional<BootEvents> _bootEvents;
    BackgroundTask<std::time_t> _bootEventReader;
    bool _areAllBootEventsRead = false;
    // The time that markBootEventsAsReported() has to store in the BMC, or 0 if there is nothing to store.
    std::atomic<std::time_t> _newCheckTime = 0;
    PolledOperation _isCheckTimeStored;
    BackgroundTask<bool> _checkTimeWriter;
    std::atomic<bool> _hasBmc = false; // true if the SMBIOS tables describe a BMC
    bool _areSensorsRead = false;      // true if the BMC has returned its sensor data records
};

// Copies the name and the version of the operating system to `data`. Returns false if they can't be read.
bool readHostOS(ComputerSystemMRADataObject& data)
{
    utsname names = {};
    if (host::getSystemName(names) != 0)
        return false;
    data.setHostOSName(names.sysname);
    data.setHostOSDescription(names.version);
    data.setHostOSVersion(names.release);
    return true;
}

int ComputerSystemMRAx86::getFirstData(bool, ComputerSystemMRADataObject& data)
{
    SmBios smBios(_logger);
    bool hasReadAddress = false;
    if (_warnIfMissing(smBios.scan() == 0, "could not find SMBios, ensure root permission")) {
        _readFirmwareVersion(smBios, data);
        _readIdentity(smBios, data);
        hasReadAddress = _readMACAddress(smBios, data);
        _readChassis(smBios, data);
        _readProductID(smBios, data);
        _readTPMStatus(smBios, data);
        _hasBmc = !smBios.getAll<DmiIpmiDevice>().empty();
    }
    data.setCanSystemBeReset(true);
    bool const hasNames = readHostOS(data);
    bool const hasSolution = _readSolutionInfo(data);
    // Don't wait long for the event log if _readSolutionInfo() has failed, because the BMC may have stopped responding.
    std::chrono::seconds const timeout(hasSolution ? 10 : 1);
    data.setComplete(_checkZELEvent(data, timeout) && hasReadAddress && hasNames && hasSolution);
    return MRA_OK;
}

// Checks whether the BMC returns its sensor data records and its event log. Without these data, failures of fans, power
// supplies and processors can't be detected. Reads the sensor data records only until this has succeeded once, because
// reading them takes a long time.
bool ComputerSystemMRAx86::isBmcUnresponsive()
{
    if (!_hasBmc)
        return false;
    auto const bmc = ZMV::openBmc(_areSensorsRead ? ZMV::BmcPreload::none : ZMV::BmcPreload::sensors);
    _areSensorsRead |= bmc != nullptr;
    return !bmc || !UnreadLog().canReadLastUnreadRange(*bmc);
}

void ComputerSystemMRAx86::_readFirmwareVersion(SmBios const& smBios, ComputerSystemMRADataObject& data) const
{
    auto const* bios = smBios.getDmiBios();
    if (!_warnIfMissing(bios, "could not find SMBios DmiBios Element"))
        return;
    data.setBiosVersion(bios->version);
    data.setBiosReleaseDate(toSortableDate(bios->releaseDate));
}

void ComputerSystemMRAx86::_readIdentity(SmBios const& smBios, ComputerSystemMRADataObject& data) const
{
    auto const* system = smBios.getDmiSystem();
    if (!_warnIfMissing(system, "could  not find SMBios DMISystem Element"))
        return;
    data.setSystemProductName(system->productName);
    data.setManufacturer(system->manufacturer);
    data.setSystemHWVersion(system->version);

    auto const* virtualID = smBios.getJQVirtualID();
    data.setSystemSerialNumber(virtualID ? virtualID->serialNumber : system->serialNumber);
    data.setSystemUUID(virtualID ? virtualID->uuid : system->uuid);
    if (virtualID && virtualID->serialNumber != system->serialNumber && virtualID->uuid != system->uuid) {
        data.setSystemVirtualSerialNumber(system->serialNumber);
        data.setSystemVirtualUUID(system->uuid);
    }
}

bool ComputerSystemMRAx86::_readMACAddress(SmBios const& smBios, ComputerSystemMRADataObject& data) const
{
    MacAddress address = {};
    auto const* record = smBios.getJQMacInfo();
    bool const isInTables = record && !record->macAddresses.empty();
    if (isInTables)
        address = record->macAddresses.front();
    if (!_warnIfMissing(isInTables || _getMACAddress(address.data()) == 0, "failed to read MAC address from hardware"))
        return !host::getNetworkInterfaces().empty();
    auto const text = toHexDigits(address, ":");
    data.setSystemMACAddress(text);
    if (auto const* system = smBios.getDmiSystem())
        data.setSystemCorrelatableId(system->uuid + "::" + text);
    return true;
}

void ComputerSystemMRAx86::_readChassis(SmBios const& smBios, ComputerSystemMRADataObject& data) const
{
    auto const* chassis = smBios.getDmiChassis();
    if (!_warnIfMissing(chassis, "could  not find SMBios DmiChassis Element"))
        return;
    data.setChassisType(toChassisPackageType(chassis->chassisType));
    data.setChassisType(chassis->chassisTypeText);
    if (!chassis->assetTag.empty())
        data.setSystemAssetTag(escapeNonAscii(chassis->assetTag));
}

void ComputerSystemMRAx86::_readProductID(SmBios const& smBios, ComputerSystemMRADataObject& data) const
{
    auto const* oemStrings = smBios.getDmiOemStrings();
    auto const* system = smBios.getDmiSystem();
    std::string productID;
    if (oemStrings)
        productID = oemStrings->productId;
    if (productID.empty() && system)
        productID = system->skuNumber;

    if (_warnIfMissing(!productID.empty(), "could  not find SMBios dmiSystem / dmiOemStrings Element"))
        data.setSystemProductID(productID);
}

void ComputerSystemMRAx86::_readTPMStatus(SmBios const& smBios, ComputerSystemMRADataObject& data) const
{
    auto const* record = smBios.getVRTTPMStatus();
    if (!_warnIfMissing(record, "could  not find SMBios TPMStatus Element"))
        return;
    constexpr int statuses[] = {2, 3, 4, 1};
    data.setTPMStatus(static_cast<TPMStatusEnum>(statuses[record->status & 3]));
}

bool ComputerSystemMRAx86::_readSolutionInfo(ComputerSystemMRADataObject& data) const
{
    static SharedBmcVariable solutionVariable("XRHRN11", "Orbit");
    auto const solution = solutionVariable.read(_logger);
    if (auto const& bytes = solution.lastKnown()) {
        bool const included = bytes->at(0) & 0x10;
        data.setIncludedInSolution(included);
        data.setSolutionName(included ? "Tarvic Orbit v" + std::to_string(bytes->at(1)) + "." +
                                            std::to_string(bytes->at(2)) + "." + std::to_string(bytes->at(3))
                                      : "");
    }
    return !solution.needsRetry();
}

bool ComputerSystemMRAx86::_checkZELEvent(ComputerSystemMRADataObject& data, std::chrono::seconds timeout)
{
    long bootTime = 0;
    data.getLastBootUpTime(bootTime);
    if (!bootTime || _areAllBootEventsRead)
        return true;
    auto const checkTime = _bootEventReader.getResult(timeout, [this, bootTime](std::stop_token const& stop) {
        auto const bmc = ZMV::openBmc();
        return bmc ? _readBootEvents(*bmc, bootTime, stop) : 0;
    });
    if (!checkTime || !_bootEvents || _bootEvents->unread.isCompletelyUnread())
        return false;
    if (*checkTime)
        _newCheckTime = *checkTime;

    if (auto const cause = std::exchange(_bootEvents->shutdownCause, shutdownCauseEnum::none);
        cause != shutdownCauseEnum::none)
        data.setShutdownCause(cause);
    if (!_bootEvents->postErrorCodes.empty())
        data.setPostErrOccurred(true);
    data.setPostErrorCodes(std::exchange(_bootEvents->postErrorCodes, {}));
    data.setPostErrorMessages(std::exchange(_bootEvents->postErrorMessages, {}));
    return _areAllBootEventsRead = _bootEvents->unread.isEmpty();
}

std::time_t ComputerSystemMRAx86::_readBootEvents(BMC_t& bmc, long bootTime, std::stop_token const& stop)
{
    if (!_bootEvents) {
        auto const lastCheckTime = _readLastCheckTime(bmc);
        if (!lastCheckTime)
            return 0;
        // If the last check seems to be in the future, the clock was wrong then, or is wrong now. So it is unknown
        // which events have already been reported. In this case, report all events whose time differs from the current
        // time by less than a day, even if this repeats some of them.
        auto const now = static_cast<uint32_t>(std::time(nullptr));
        bool const isInFuture = *lastCheckTime > now + secondsPerDay;
        _bootEvents = isInFuture ? BootEvents{now - secondsPerDay, now + secondsPerDay} : BootEvents{*lastCheckTime};
        if (bootTime <= _bootEvents->lastCheckTime)
            _bootEvents->unread.ranges.clear(); // An earlier process has already reported the events of this start.
    }
    auto& unread = _bootEvents->unread;
    bool const isFirst = unread.isCompletelyUnread();
    unread.read(
        bmc, [this](ZEL_entry_t const& entry) { _bootEvents->addIfNewBootEvent(entry); }, stop);
    // The returned time is stored in the BMC as the time of the last check. After the next start of the server, only
    // events that have been logged or updated since then are reported. If the stored time is in the future, keep it.
    // Otherwise, if the clock is wrong now, old events would be reported again as soon as the clock is right.
    auto const now = std::time(nullptr);
    return isFirst && _lastCheckTime.current() <= now ? now : 0;
}

std::optional<uint32_t> ComputerSystemMRAx86::_readLastCheckTime(BMC_t& bmc)
{
    auto const variable = ZMV::readBmcVariable(bmc, lastCheckTimeVariable);
    if (_lastCheckTime.update(variable ? std::optional(readLittleEndian<uint32_t>(*variable, 0)) : std::nullopt))
        _logger.info("Couldn't get EV for ZEL timestamp");
    return _lastCheckTime.hasFailedTwice() ? static_cast<uint32_t>(std::time(nullptr) - secondsPerDay)
                                           : _lastCheckTime.current();
}

void ComputerSystemMRAx86::markBootEventsAsReported()
{
    if (!_newCheckTime || _isCheckTimeStored.lastKnown())
        return;
    auto const isStored =
        _checkTimeWriter.getResult(std::chrono::seconds(1), [newCheckTime = _newCheckTime.load()](auto const&) {
            return storeLastCheckTime(newCheckTime) ? std::optional(true) : std::nullopt;
        });
    if (_isCheckTimeStored.update(isStored.has_value()))
        _logger.info("Couldn't set EV for ZEL timestamp");
}

} // namespace

ComputerSystemMRA* computerSystemMRAFactory(Logger const& logger)
{
    try {
        return new ComputerSystemMRAx86(logger);
    } catch (std::bad_alloc const&) {
        return nullptr;
    }
}
