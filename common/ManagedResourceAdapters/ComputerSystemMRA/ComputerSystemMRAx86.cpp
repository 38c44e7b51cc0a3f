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
#include <new>
#include <optional>
#include <sys/utsname.h>
#include <utility>

namespace {

constexpr char lastCheckVariable[] = "XRHVM1";

// "03/15/2010" gives "2010.03.15"; a year of two digits lies in the 20th century.
std::string sortableDate(std::string const& date)
{
    auto const month = date.substr(0, date.find('/'));
    auto const afterMonth = date.substr(date.find('/') + 1);
    auto const day = afterMonth.substr(0, afterMonth.find('/'));
    auto const year = date.substr(date.rfind('/') + 1);
    return (year.size() == 2 ? "19" : "") + year + "." + month + "." + day;
}

// Every byte beyond ASCII is escaped, even in a valid text.
std::string asciiText(std::string const& text)
{
    std::string result;
    for (char const byte : text)
        result += byte & 0x80 ? ZMV::escapeByte(byte) : std::string(1, byte);
    return result;
}

int chassisPackageType(uint8_t type)
{
    return type == 2 || type > 29 ? 0 : type;
}

// What has happened since the last check of the event log, as far as it could be read.
struct BootEvents {
    int32_t since;
    UnreadLog unread = {};
    shutdownCauseEnum shutdownCause = shutdownCauseEnum::none;
    std::vector<unsigned char> postErrorCodes = {};
    std::vector<std::string> postErrorMessages = {};
    int32_t causeEntry = -1; // of the shutdown: the last one in the log decides

    void add(ZEL_entry_t const& entry)
    {
        constexpr uint8_t repaired = 6;
        bool const isOnlyRepaired = entry.severity == repaired && entry.creationTime <= since;
        if (entry.updateTime <= since || isOnlyRepaired)
            return;
        if (entry.eventClass == 14 && entry.eventCode == 2) {
            if (entry.number > causeEntry && setCause(entry.data[0]))
                causeEntry = entry.number;
        } else if (entry.eventClass == 10 && entry.eventCode == 1) {
            auto const* text = reinterpret_cast<char const*>(entry.data) + 1;
            postErrorCodes.push_back(entry.data[0]);
            postErrorMessages.push_back(ZMV::toValidText({text, strnlen(text, sizeof entry.data - 1)}));
        }
    }

private:
    bool setCause(uint8_t code)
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

bool setLastCheck(std::time_t moment)
{
    auto const now = static_cast<uint32_t>(moment);
    uint8_t const bytes[] = {static_cast<uint8_t>(now), static_cast<uint8_t>(now >> 8), static_cast<uint8_t>(now >> 16),
                             static_cast<uint8_t>(now >> 24)};
    auto const bmc = ZMV::openBmc();
    return bmc && BMC_EV_set(bmc.get(), lastCheckVariable, bytes, sizeof bytes) == 0;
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
    void updateSolutionInfo(ComputerSystemMRADataObject& data) override { _readSolution(data); }
    bool isBmcSilent() override;
    void noteBootEvents() override;

private:
    void _readFirmware(SmBios const& smBios, ComputerSystemMRADataObject& data) const;
    void _readIdentity(SmBios const& smBios, ComputerSystemMRADataObject& data) const;
    void _readMACAddress(SmBios const& smBios, ComputerSystemMRADataObject& data) const;
    void _readChassis(SmBios const& smBios, ComputerSystemMRADataObject& data) const;
    void _readProductID(SmBios const& smBios, ComputerSystemMRADataObject& data) const;
    void _readTPMStatus(SmBios const& smBios, ComputerSystemMRADataObject& data) const;
    // Each answers false when its source can't be read.
    bool _readSolution(ComputerSystemMRADataObject& data) const;
    bool _checkZELEvent(ComputerSystemMRADataObject& data, std::chrono::seconds patience);
    std::time_t _readBootEvents(BMC_t& bmc, long bootTime, std::stop_token const& stop);
    std::optional<int32_t> _beginOfCheck(BMC_t& bmc);

    PolledValue<int32_t> _lastCheck;       // of the event log, in seconds since 1970; the reader's, as the next one
    std::optional<BootEvents> _bootEvents; // while it is at work
    BackgroundTask<std::time_t> _bootEventReader;
    bool _hasBootEvents = false;            // all of them
    std::atomic<std::time_t> _newCheck = 0; // for the BMC's note; 0 when an earlier process has told them
    PolledOperation _isNoted;
    BackgroundTask<bool> _noteWriter;
    std::atomic<bool> _expectsBmc = false;
    bool _hasSensors = false; // the BMC has told its sensor data records
};

// False when the names can't be had.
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
    bool const hasTables = _isThere(smBios.scan() == 0, "could not find SMBios, ensure root permission");
    if (hasTables) {
        _readFirmware(smBios, data);
        _readIdentity(smBios, data);
        _readMACAddress(smBios, data);
        _readChassis(smBios, data);
        _readProductID(smBios, data);
        _readTPMStatus(smBios, data);
        _expectsBmc = !smBios.getAll<DmiIpmiDevice>().empty();
    }
    data.setCanSystemBeReset(true);
    bool const hasNames = readHostOS(data);
    bool const hasSolution = _readSolution(data);
    std::chrono::seconds const patience(hasSolution ? 10 : 1); // a BMC that hasn't told it may hang
    data.setComplete(_checkZELEvent(data, patience) && hasTables && hasNames && hasSolution);
    return MRA_OK;
}

// Fans and power supplies are known by the sensor data records. To read them takes long, so once is enough. Failing
// processors are known by the event log.
bool ComputerSystemMRAx86::isBmcSilent()
{
    if (!_expectsBmc)
        return false;
    auto const bmc = ZMV::openBmc(_hasSensors ? ZMV::BmcPreload::none : ZMV::BmcPreload::sensors);
    _hasSensors |= bmc != nullptr;
    return !bmc || !UnreadLog().probeLog(*bmc);
}

void ComputerSystemMRAx86::_readFirmware(SmBios const& smBios, ComputerSystemMRADataObject& data) const
{
    auto const* bios = smBios.getDmiBios();
    if (!_isThere(bios, "could not find SMBios DmiBios Element"))
        return;
    data.setBiosVersion(bios->version);
    data.setBiosReleaseDate(sortableDate(bios->releaseDate));
}

void ComputerSystemMRAx86::_readIdentity(SmBios const& smBios, ComputerSystemMRADataObject& data) const
{
    auto const* system = smBios.getDmiSystem();
    if (!_isThere(system, "could  not find SMBios DMISystem Element"))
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

void ComputerSystemMRAx86::_readMACAddress(SmBios const& smBios, ComputerSystemMRADataObject& data) const
{
    MacAddress address = {};
    auto const* record = smBios.getJQMacInfo();
    bool const isTold = record && !record->macAddresses.empty();
    if (isTold)
        address = record->macAddresses.front();
    if (!_isThere(isTold || _getMACAddress(address.data()) == 0, "failed to read MAC address from hardware"))
        return;
    auto const text = toHexDigits(address, ":");
    data.setSystemMACAddress(text);
    if (auto const* system = smBios.getDmiSystem())
        data.setSystemCorrelatableId(system->uuid + "::" + text);
}

void ComputerSystemMRAx86::_readChassis(SmBios const& smBios, ComputerSystemMRADataObject& data) const
{
    auto const* chassis = smBios.getDmiChassis();
    if (!_isThere(chassis, "could  not find SMBios DmiChassis Element"))
        return;
    data.setChassisType(chassisPackageType(chassis->chassisType));
    data.setChassisType(chassis->chassisTypeText);
    if (!chassis->assetTag.empty())
        data.setSystemAssetTag(asciiText(chassis->assetTag));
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

    if (_isThere(!productID.empty(), "could  not find SMBios dmiSystem / dmiOemStrings Element"))
        data.setSystemProductID(productID);
}

void ComputerSystemMRAx86::_readTPMStatus(SmBios const& smBios, ComputerSystemMRADataObject& data) const
{
    auto const* record = smBios.getVRTTPMStatus();
    if (!_isThere(record, "could  not find SMBios TPMStatus Element"))
        return;
    constexpr int statuses[] = {2, 3, 4, 1};
    data.setTPMStatus(static_cast<TPMStatusEnum>(statuses[record->status & 3]));
}

bool ComputerSystemMRAx86::_readSolution(ComputerSystemMRADataObject& data) const
{
    static SharedBmcVariable variable("XRHRN11", "Orbit");
    auto const solution = variable.read(_logger);
    if (auto const& bytes = solution.lastKnown()) {
        bool const included = bytes->at(0) & 0x10;
        data.setIncludedInSolution(included);
        data.setSolutionName(included ? "Tarvic Orbit v" + std::to_string(bytes->at(1)) + "." +
                                            std::to_string(bytes->at(2)) + "." + std::to_string(bytes->at(3))
                                      : "");
    }
    return !solution.needsRetry();
}

// Told once a start: by the record whose boot time is set.
bool ComputerSystemMRAx86::_checkZELEvent(ComputerSystemMRADataObject& data, std::chrono::seconds patience)
{
    long bootTime = 0;
    data.getLastBootUpTime(bootTime);
    if (!bootTime || _hasBootEvents)
        return true;
    auto const firstCheck = _bootEventReader.getResult(patience, [this, bootTime](std::stop_token const& stop) {
        auto const bmc = ZMV::openBmc();
        return bmc ? _readBootEvents(*bmc, bootTime, stop) : 0;
    });
    if (!firstCheck || !_bootEvents || _bootEvents->unread.isCompletelyUnread())
        return false;
    if (*firstCheck)
        _newCheck = *firstCheck;

    if (auto const cause = std::exchange(_bootEvents->shutdownCause, shutdownCauseEnum::none);
        cause != shutdownCauseEnum::none)
        data.setShutdownCause(cause);
    if (!_bootEvents->postErrorCodes.empty())
        data.setPostErrOccurred(true);
    data.setPostErrorCodes(std::exchange(_bootEvents->postErrorCodes, {}));
    data.setPostErrorMessages(std::exchange(_bootEvents->postErrorMessages, {}));
    return _hasBootEvents = _bootEvents->unread.isEmpty();
}

// When the first reading ended, 0 for the others.
std::time_t ComputerSystemMRAx86::_readBootEvents(BMC_t& bmc, long bootTime, std::stop_token const& stop)
{
    if (!_bootEvents) {
        auto const since = _beginOfCheck(bmc);
        if (!since)
            return 0;
        _bootEvents = BootEvents{*since};
        if (bootTime <= *since)
            _bootEvents->unread.ranges.clear(); // an earlier process has told them
    }
    auto& unread = _bootEvents->unread;
    bool const isFirst = unread.isCompletelyUnread();
    unread.read(
        bmc, [this](ZEL_entry_t const& entry) { _bootEvents->add(entry); }, stop);
    return isFirst ? std::time(nullptr) : 0; // what is logged until the next pass is the next start's
}

// The time of the last check. When the BMC doesn't tell it, what is older than a day counts as told.
std::optional<int32_t> ComputerSystemMRAx86::_beginOfCheck(BMC_t& bmc)
{
    constexpr long day = 24 * 60 * 60;
    auto const variable = readBmcVariableOrZeros(bmc, lastCheckVariable);
    if (_lastCheck.update(variable ? std::optional(readLittleEndian<uint32_t>(*variable, 0)) : std::nullopt))
        _logger.info("Couldn't get EV for ZEL timestamp");
    return _lastCheck.hasFailedTwice() ? static_cast<int32_t>(std::time(nullptr) - day) : _lastCheck.current();
}

void ComputerSystemMRAx86::noteBootEvents()
{
    if (!_newCheck || _isNoted.lastKnown())
        return;
    auto const isSet = _noteWriter.getResult(std::chrono::seconds(1), [newCheck = _newCheck.load()](auto const&) {
        return setLastCheck(newCheck) ? std::optional(true) : std::nullopt;
    });
    if (_isNoted.update(isSet.has_value()))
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
