#include "HexText.h"
#include "LittleEndian.h"
#include "MPMRA.h"
#include "MpChannel.h"
#include "PCIDeviceMRA.h"
#include "ZMVSettings.h"
#include "toValidText.h"

#include <algorithm>
#include <bit>
#include <memory>
#include <optional>
#include <span>

namespace {

using ZMV::MpChannel;
using Command = MpChannel::Command;
using Response = MpChannel::Record;

constexpr Command readIdentity = MpChannel::readIdentity;
constexpr Command readServerInfo = {4, 386};
constexpr Command writeServerInfo = {5, 12};
constexpr Command readNetwork = {50, 276};
constexpr Command readSecurity = {93, 270};
constexpr Command readState = MpChannel::readState;
constexpr Command readLicence = {110, 136};

uint32_t readUint32(Response const& response, size_t offset)
{
    return readLittleEndian<uint32_t>(response, offset);
}

// Returns the text in a field of the response. The text ends at the first zero byte or at the end of the field.
std::string readText(Response const& response, size_t offset, size_t size)
{
    auto const begin = response.begin() + offset;
    return {begin, std::find(begin, begin + size, 0)};
}

std::string removeUnprintableBytes(std::string text)
{
    std::erase_if(text, [](unsigned char byte) { return byte < 0x20 || byte >= 0x7F; });
    return text;
}

// The response contains the four bytes of an IPv4 address in reverse order.
std::string readIPv4Address(Response const& response, size_t offset)
{
    auto const formatByte = [&](size_t i) { return std::to_string(response[offset + i]); };
    return formatByte(3) + "." + formatByte(2) + "." + formatByte(1) + "." + formatByte(0);
}

// Decodes a local time that is packed into 32 bits. Returns 0 if the time is unknown.
time_t decodeTime(uint32_t packed)
{
    if (packed == 0)
        return 0;
    std::tm time = {};
    time.tm_year = static_cast<int>(packed >> 26) + 90;
    time.tm_mon = static_cast<int>(packed >> 22 & 0x0F) - 1;
    time.tm_mday = packed >> 17 & 0x1F;
    time.tm_hour = packed >> 12 & 0x1F;
    time.tm_min = packed >> 6 & 0x3F;
    time.tm_sec = packed & 0x3F;
    time.tm_isdst = -1;
    return std::mktime(&time);
}

// Inserts a hyphen after every fifth character, as in "ABCDE-FGHIJ".
std::string formatLicenceKey(std::string const& key)
{
    std::string result;
    for (size_t i = 0; i < key.size(); ++i) {
        if (i > 0 && i % 5 == 0)
            result += '-';
        result += key[i];
    }
    return result;
}

// Returns the model of the management processor. The names of the models are in a table in MPMRA.cpp.
mpTypeEnum getMPType(Response const& identity)
{
    if (readUint32(identity, 30) == 2)
        return mpTypeEnum{4}; // Integrated Farwatch 2
    switch (identity[71]) {
    case 3: return mpTypeEnum{9};  // Integrated Farwatch 3
    case 4: return mpTypeEnum{11}; // Integrated Farwatch 4
    default: return mpTypeEnum{0}; // unknown
    }
}

// Returns whether the adapter supports the format in which the management processor responds. Older management
// processors use another format, and don't know all commands.
bool hasSupportedFormat(Response const& identity)
{
    return readUint32(identity, 30) >= 2 && identity[68] >= 4;
}

uint32_t getSelfTestErrors(Response const& identity)
{
    return readUint32(identity, 22) & readUint32(identity, 64);
}

bool isLoginThresholdExceeded(Response const& identity)
{
    return identity[12] & 0x40;
}

mpNICCondEnum getNicCondition(Response const& network, bool hasSelfTestFailed)
{
    auto const flags = readUint32(network, 16);
    if (!(flags & 0x01))
        return mpNICCondEnum::disabled;
    if (flags & 0x20)
        return mpNICCondEnum::notInUse;
    if (hasSelfTestFailed)
        return mpNICCondEnum::failed;
    switch (network[23]) {
    case 2: return mpNICCondEnum::ok;
    case 3: return mpNICCondEnum::failed;
    case 4: return mpNICCondEnum::disconnected;
    default: return mpNICCondEnum::unknown;
    }
}

void fillFirmwareData(mpData& record, Response const& identity)
{
    auto const minor = std::to_string(identity[16]);
    record.mpFWVer = std::to_string(identity[17]) + (minor.size() < 2 ? ".0" : ".") + minor;
    record.mpDate = decodeTime(readUint32(identity, 18));
}

void fillIdentityData(mpData& record, Response const& identity)
{
    record.mpType = getMPType(identity);
    record.mpHWVer = readUint32(identity, 30);
    record.mpUID = removeUnprintableBytes(readText(identity, 34, 30));
    record.mpSelfTestError = getSelfTestErrors(identity);
    record.mpHackerAttemptThresholdExceeded = isLoginThresholdExceeded(identity);
    fillFirmwareData(record, identity);
}

void clearAddress(mpData& record)
{
    record.mpProtocols.clear();
    record.mpIPv4Addr = "0.0.0.0";
    record.mpIPv4SubnetMask.clear();
    record.mpIPv4GatewayAddr.clear();
    record.mpURL = "https://" + record.mpIPv4Addr;
}

void fillEnabledState(mpData& record, Response const& state)
{
    record.mpEnabled = readUint32(state, 20) & 1 ? mpEnabledEnum::enabled : mpEnabledEnum::disabled;
    if (record.mpEnabled == mpEnabledEnum::disabled) // the record may contain an address from an earlier pass
        clearAddress(record);
}

std::string getHostName(Response const& network)
{
    return ZMV::toValidText(readText(network, 48, network.size() - 48));
}

// Updates the IP address and the related data. Leaves the old address in the record while the management processor is
// disabled or has no network connection.
void updateAddressIfConnected(mpData& record, Response const& network)
{
    auto const condition = record.mpNICCondition;
    if (record.mpEnabled == mpEnabledEnum::disabled ||
        (condition != mpNICCondEnum::ok && condition != mpNICCondEnum::notInUse))
        return;
    record.mpProtocols = {mpProtoEnum{0}};
    record.mpIPv4Addr = readIPv4Address(network, 32);
    record.mpIPv4SubnetMask = readIPv4Address(network, 36);
    record.mpIPv4GatewayAddr = readIPv4Address(network, 40);
    record.mpURL = "https://" + record.mpIPv4Addr;
}

void fillNetworkData(mpData& record, Response const& network)
{
    constexpr uint32_t nicFailed = 0x800;
    record.mpNICCondition = record.mpEnabled == mpEnabledEnum::disabled
                                ? mpNICCondEnum::disabled
                                : getNicCondition(network, record.mpSelfTestError & nicFailed);
    clearAddress(record);
    updateAddressIfConnected(record, network);
    record.mpPermanentAddr = toHexDigits(std::span(network).subspan(26, 6));
    record.mpHostName = getHostName(network);
}

void fillLicenceData(mpData& record, Response const& licence)
{
    record.mpLicense = mpActivLicenseEnum{1};
    if (readUint32(licence, 8) != 1)
        return;
    auto const licenceBits = readUint32(licence, 24) & 0x0F;
    record.mpLicense = mpActivLicenseEnum{licenceBits ? 2 + std::countr_zero(licenceBits) : 0};
    record.mpLicenseKey = formatLicenceKey(readText(licence, 36, licence.size() - 36));
}

void fillLoginThreshold(mpData& record, Response const& security)
{
    record.mpHackerAttemptThreshold = readLittleEndian<uint16_t>(security, 22);
}

// A command that reads some data of the management processor, and the function that stores the response in a record.
struct DataCommand {
    Command command;
    void (*fill)(mpData& record, Response const& response);
};
// The order matters: some `fill` functions use data that an earlier `fill` function has stored in the record.
constexpr DataCommand dataCommands[] = {{readIdentity, fillIdentityData},
                                        {readState, fillEnabledState},
                                        {readNetwork, fillNetworkData},
                                        {readLicence, fillLicenceData},
                                        {readSecurity, fillLoginThreshold}};

bool isFunctionOfManagementProcessor(PCIDeviceMRADataObject const& function)
{
    constexpr auto const& vendors = ZMV::settings::pciVendors;
    constexpr unsigned short devicesOfSecondVendor[] = {0x3305, 0x3309, 0x330E, 0x3381};
    unsigned short vendor = 0;
    unsigned short device = 0;
    function.getSubVendorID(vendor);
    function.getSubDeviceID(device);
    return (vendor == vendors[0] && device == 0xB206) ||
           (vendor == vendors[1] && std::ranges::count(devicesOfSecondVendor, device) != 0);
}

class MPMRASMIF final : public MPMRA {
public:
    using MPMRA::MPMRA;

    int setOSHostNameInMP(std::string const& hostName) override;

private:
    void gatherData() override;
    void getUpdatedMPNicStatus(mpData& record) override;
    void updateMPStatus(mpData& record) override;
    int updateMPFW(mpData& record) override;
    void updateRecord(mpData& record) override;

    void fillPCIData(mpData& record);
};

void MPMRASMIF::gatherData()
{
    mpData record;
    for (auto const& dataCommand : dataCommands)
        record.pendingCommands.insert(dataCommand.command.number);
    updateRecord(record);
    fillPCIData(record);
    if (record.pendingCommands.size() == std::size(dataCommands) && record.pciInfo.empty())
        record = makePresenceUnknownRecord();
    _records.push_back(record);
}

void MPMRASMIF::updateRecord(mpData& record)
{
    // Do nothing for an older management processor. Its record stays empty, because the format of its responses isn't
    // supported.
    bool const hasUnsupportedFormat = record.pendingCommands.empty() && record.mpHWVer == 0;
    if (hasUnsupportedFormat)
        return;
    // Send this command in every pass, because an administrator may have enabled or disabled the management processor.
    record.pendingCommands.insert(readState.number);
    MpChannel mp(_logger);
    for (auto const& [command, fill] : dataCommands) {
        if (!record.pendingCommands.contains(command.number))
            continue;
        auto const response = mp.send(command);
        if (!response)
            continue;
        if (command.number == readIdentity.number && !hasSupportedFormat(*response)) {
            auto pciInfo = std::move(record.pciInfo);
            record = fillDataEmpty();
            record.pciInfo = std::move(pciInfo);
            return;
        }
        record.pendingCommands.erase(command.number);
        fill(record, *response);
    }
}

void MPMRASMIF::updateMPStatus(mpData& record)
{
    auto const identity = MpChannel(_logger).send(readIdentity);
    record.mpInterfaceError = !identity;
    if (identity) {
        record.mpHackerAttemptThresholdExceeded = isLoginThresholdExceeded(*identity);
        record.mpSelfTestError = getSelfTestErrors(*identity);
    }
}

void MPMRASMIF::getUpdatedMPNicStatus(mpData& record)
{
    auto const network = MpChannel(_logger).send(readNetwork);
    record.hasNicReadFailed = !network;
    if (!network)
        return;
    record.mpNICCondition = getNicCondition(*network, false);
    updateAddressIfConnected(record, *network);
    // The responses of older management processors have another format, so the host name can't be read from them. The
    // record of such a processor can be recognised by its missing permanent address.
    if (!record.mpPermanentAddr.empty())
        record.mpHostName = getHostName(*network);
}

// Reads the version and the date of the firmware into the record.
int MPMRASMIF::updateMPFW(mpData& record)
{
    auto const identity = MpChannel(_logger).send(readIdentity);
    if (!identity)
        return MRA_FAILED;
    fillFirmwareData(record, *identity);
    return MRA_OK;
}

int MPMRASMIF::setOSHostNameInMP(std::string const& hostName)
{
    constexpr size_t nameOffset = 12;
    constexpr size_t nameSize = 50; // including the terminating null character
    auto const succeeded = [](std::optional<Response> const& response) {
        return response && readUint32(*response, 8) == 0;
    };

    MpChannel mp(_logger);
    auto serverInfo = mp.send(readServerInfo);
    if (!succeeded(serverInfo))
        return MRA_FAILED;
    auto const field = serverInfo->begin() + nameOffset;
    std::fill_n(field, nameSize, 0);
    std::copy_n(hostName.begin(), std::min(hostName.size(), nameSize - 1), field);
    if (!succeeded(mp.send(writeServerInfo, *serverInfo)))
        return MRA_FAILED;
    _logger.info("Setting host name to %s in MP", hostName.c_str());
    return MRA_OK;
}

void MPMRASMIF::fillPCIData(mpData& record)
{
    std::unique_ptr<PCIDeviceMRA> const adapter(pciDeviceMRAFactory(_logger));
    PCIDeviceMRADataObject* device = nullptr;
    for (int result = adapter->getFirstData(false, &device); result == MRA_OK;
         result = adapter->getNextData(false, &device)) {
        if (isFunctionOfManagementProcessor(*device))
            device->getPCITuple(record.pciInfo.emplace_back());
    }
}

} // namespace

MPMRA* mpMRAFactorySMIF(Logger const& logger)
{
    return new MPMRASMIF(logger);
}
