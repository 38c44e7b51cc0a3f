#include "BmcSession.h"
#include "BmcVariable.h"
#include "ComputerSystemMRA.h"
#include "EventLogWalk.h"
#include "HexText.h"
#include "LittleEndian.h"
#include "MRAProtocol.h"
#include "SmBios.h"
#include "host.h"
#include "validText.h"

#include <algorithm>
#include <cstring>
#include <ctime>
#include <new>
#include <optional>
#include <sys/utsname.h>

namespace {

constexpr char solutionVariable[] = "XRHRN11";
constexpr char lastCheckVariable[] = "XRHVM1";

ZMV::Shared<ZMV::BmcHandle> sharedBmc([] { return ZMV::openBmc(97); });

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
        result += byte & 0x80 ? ZMV::escapedByte(byte) : std::string(1, byte);
    return result;
}

int chassisPackageType(uint8_t type)
{
    return type == 2 || type > 29 ? 0 : type;
}

class ComputerSystemMRAx86 final : public ComputerSystemMRA {
public:
    explicit ComputerSystemMRAx86(Logger const& logger) : ComputerSystemMRA(loggerFor(logger, "ComputerSystemMRAx86"))
    {
    }

    int getFirstData(bool forceGet, ComputerSystemMRADataObject& data) override;
    int getNextData(bool, ComputerSystemMRADataObject&) override { return MRA_NO_MORE_DATA; }
    int commitSet(ComputerSystemMRADataObject&) override { return MRA_OK; }
    void updateSolutionInfo(ComputerSystemMRADataObject& data) override { _readSolution(data); }

private:
    void _readFirmware(SmBios const& smBios, ComputerSystemMRADataObject& data) const;
    void _readIdentity(SmBios const& smBios, ComputerSystemMRADataObject& data) const;
    void _readMACAddress(SmBios const& smBios, ComputerSystemMRADataObject& data) const;
    void _readChassis(SmBios const& smBios, ComputerSystemMRADataObject& data) const;
    void _readProductID(SmBios const& smBios, ComputerSystemMRADataObject& data) const;
    void _readTPMStatus(SmBios const& smBios, ComputerSystemMRADataObject& data) const;
    // Each answers false when its source can't be read.
    bool _readSolution(ComputerSystemMRADataObject& data) const;
    bool _checkZELEvent(ComputerSystemMRADataObject& data);
    std::optional<int32_t> _lastCheck(BMC_t& bmc) const;
    void _setLastCheck(BMC_t& bmc) const;

    ZMV::Shared<ZMV::BmcHandle>::Use _bmcUse{sharedBmc};
    bool _hadTables = true; // at the last reading: that they are missing is logged once

    // A check of the event log that could not be finished.
    struct LogCheck {
        int32_t since; // the last check before it
        int32_t next;  // entry
    };
    std::optional<LogCheck> _unfinished;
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
    bool const hasTables = smBios.scan() == 0;
    if (hasTables) {
        _readFirmware(smBios, data);
        _readIdentity(smBios, data);
        _readMACAddress(smBios, data);
        _readChassis(smBios, data);
        _readProductID(smBios, data);
        _readTPMStatus(smBios, data);
    } else if (_hadTables) {
        _logger.warn("could not find SMBios, ensure root permission");
    }
    _hadTables = hasTables;
    data.setCanSystemBeReset(true);
    bool const answers[] = {hasTables, readHostOS(data), _readSolution(data), _checkZELEvent(data)};
    data.setComplete(std::ranges::count(answers, false) == 0);
    return MRA_OK;
}

void ComputerSystemMRAx86::_readFirmware(SmBios const& smBios, ComputerSystemMRADataObject& data) const
{
    auto const* bios = smBios.getDmiBios();
    if (!bios) {
        _logger.warn("could not find SMBios DmiBios Element");
        return;
    }
    data.setBiosVersion(bios->version);
    data.setBiosReleaseDate(sortableDate(bios->releaseDate));
}

void ComputerSystemMRAx86::_readIdentity(SmBios const& smBios, ComputerSystemMRADataObject& data) const
{
    auto const* system = smBios.getDmiSystem();
    if (!system) {
        _logger.warn("could  not find SMBios DMISystem Element");
        return;
    }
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
    if (record && !record->macAddresses.empty()) {
        address = record->macAddresses.front();
    } else if (_getMACAddress(address.data()) != 0) {
        _logger.warn("failed to read MAC address from hardware");
        return;
    }
    auto const text = hexText(address, ":");
    data.setSystemMACAddress(text);
    if (auto const* system = smBios.getDmiSystem())
        data.setSystemCorrelatableId(system->uuid + "::" + text);
}

void ComputerSystemMRAx86::_readChassis(SmBios const& smBios, ComputerSystemMRADataObject& data) const
{
    auto const* chassis = smBios.getDmiChassis();
    if (!chassis) {
        _logger.warn("could  not find SMBios DmiChassis Element");
        return;
    }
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

    if (productID.empty()) {
        _logger.warn("could  not find SMBios dmiSystem / dmiOemStrings Element");
        return;
    }
    data.setSystemProductID(productID);
}

void ComputerSystemMRAx86::_readTPMStatus(SmBios const& smBios, ComputerSystemMRADataObject& data) const
{
    auto const* record = smBios.getVRTTPMStatus();
    if (!record) {
        _logger.warn("could  not find SMBios TPMStatus Element");
        return;
    }
    constexpr int statuses[] = {2, 3, 4, 1};
    data.setTPMStatus(static_cast<TPMStatusEnum>(statuses[record->status & 3]));
}

bool ComputerSystemMRAx86::_readSolution(ComputerSystemMRADataObject& data) const
{
    auto const bmc = sharedBmc.open();
    if (!bmc) {
        _logger.info("Couldn't open BMC for Orbit info, using 0");
        return false;
    }
    auto const variable = readBmcVariable(*bmc.get(), solutionVariable);
    if (!variable) {
        _logger.info("Couldn't get EV for Orbit info, using 0");
        return false;
    }
    auto const& bytes = *variable;
    bool const included = bytes[0] & 0x10;
    data.setIncludedInSolution(included);
    data.setSolutionName(included ? "Tarvic Orbit v" + std::to_string(bytes[1]) + "." + std::to_string(bytes[2]) + "." +
                                        std::to_string(bytes[3])
                                  : "");
    return true;
}

// What the event log tells of the time since the last check.
struct BootEvents {
    shutdownCauseEnum shutdownCause = shutdownCauseEnum::none;
    std::vector<unsigned char> postErrorCodes;
    std::vector<std::string> postErrorMessages;

    void add(ZEL_entry_t const& entry)
    {
        if (entry.eventClass == 14 && entry.eventCode == 2) {
            setCause(entry.data[0]);
        } else if (entry.eventClass == 10 && entry.eventCode == 1) {
            auto const* text = reinterpret_cast<char const*>(entry.data) + 1;
            postErrorCodes.push_back(entry.data[0]);
            postErrorMessages.push_back(ZMV::validText({text, strnlen(text, sizeof entry.data - 1)}));
        }
    }

private:
    void setCause(uint8_t code)
    {
        switch (code) {
        case 0x86: shutdownCause = shutdownCauseEnum::automaticRecovery; break;
        case 2: shutdownCause = shutdownCauseEnum::thermal; break;
        case 1: shutdownCause = shutdownCauseEnum::fanFailure; break;
        case 3: shutdownCause = shutdownCauseEnum::voltageRegulatorFailure; break;
        }
    }
};

bool ComputerSystemMRAx86::_checkZELEvent(ComputerSystemMRADataObject& data)
{
    auto const bmc = sharedBmc.open();
    if (!bmc) {
        _logger.info("Couldn't open BMC for ZEL timestamp");
        return false;
    }
    auto const lastCheck = _lastCheck(*bmc.get());
    if (!lastCheck)
        return false;
    long bootTime = 0;
    data.getLastBootUpTime(bootTime);
    if (!_unfinished && bootTime <= *lastCheck)
        return true;

    auto const [since, first] = _unfinished.value_or(LogCheck{*lastCheck, 0});
    BootEvents events;
    auto const unread = walkEventLog(*bmc.get(), first, [&](ZEL_entry_t const& entry) {
        if (entry.updateTime > since)
            events.add(entry);
    });
    if (unread == first)
        return false;
    _unfinished = unread ? std::optional(LogCheck{since, *unread}) : std::nullopt;

    if (events.shutdownCause != shutdownCauseEnum::none)
        data.setShutdownCause(events.shutdownCause);
    if (!events.postErrorCodes.empty())
        data.setPostErrOccurred(true);
    data.setPostErrorCodes(events.postErrorCodes);
    data.setPostErrorMessages(events.postErrorMessages);
    _setLastCheck(*bmc.get());
    return !unread;
}

// 0 when there was none.
std::optional<int32_t> ComputerSystemMRAx86::_lastCheck(BMC_t& bmc) const
{
    auto const variable = readBmcVariable(bmc, lastCheckVariable);
    if (!variable) {
        _logger.info("Couldn't get EV for ZEL timestamp");
        return std::nullopt;
    }
    return static_cast<int32_t>(littleEndian<uint32_t>(*variable, 0));
}

void ComputerSystemMRAx86::_setLastCheck(BMC_t& bmc) const
{
    auto const now = static_cast<uint32_t>(std::time(nullptr));
    uint8_t const bytes[] = {static_cast<uint8_t>(now), static_cast<uint8_t>(now >> 8), static_cast<uint8_t>(now >> 16),
                             static_cast<uint8_t>(now >> 24)};
    if (BMC_EV_set(&bmc, lastCheckVariable, bytes, sizeof bytes))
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
