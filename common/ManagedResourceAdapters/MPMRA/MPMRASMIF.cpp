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
using Record = MpChannel::Record;

constexpr Command readIdentity = MpChannel::readIdentity;
constexpr Command readServerInfo = {4, 386};
constexpr Command writeServerInfo = {5, 12};
constexpr Command readNetwork = {50, 276};
constexpr Command readSecurity = {93, 270};
constexpr Command readState = MpChannel::readState;
constexpr Command readLicence = {110, 136};

uint32_t word(Record const& record, size_t offset)
{
    return readLittleEndian<uint32_t>(record, offset);
}

// Ends at the first zero, at the latest with the field.
std::string text(Record const& record, size_t offset, size_t size)
{
    auto const begin = record.begin() + offset;
    return {begin, std::find(begin, begin + size, 0)};
}

std::string printable(std::string text)
{
    std::erase_if(text, [](unsigned char byte) { return byte < 0x20 || byte >= 0x7F; });
    return text;
}

// Addresses come lowest byte first.
std::string dotted(Record const& record, size_t offset)
{
    auto const byte = [&](size_t i) { return std::to_string(record[offset + i]); };
    return byte(3) + "." + byte(2) + "." + byte(1) + "." + byte(0);
}

// A moment of local time in 32 bits; 0 when there is none.
time_t unpackedTime(uint32_t packed)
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

// "ABCDE-FGHIJ"
std::string grouped(std::string const& key)
{
    std::string result;
    for (size_t i = 0; i < key.size(); ++i) {
        if (i > 0 && i % 5 == 0)
            result += '-';
        result += key[i];
    }
    return result;
}

mpTypeEnum typeOf(Record const& identity)
{
    if (word(identity, 30) == 2)
        return mpTypeEnum{4};
    switch (identity[71]) {
    case 3: return mpTypeEnum{9};
    case 4: return mpTypeEnum{11};
    default: return mpTypeEnum{0};
    }
}

// Older processors answer in another form, or not at all.
bool isUnderstood(Record const& identity)
{
    return word(identity, 30) >= 2 && identity[68] >= 4;
}

uint32_t selfTestErrors(Record const& identity)
{
    return word(identity, 22) & word(identity, 64);
}

bool loginThresholdPassed(Record const& identity)
{
    return identity[12] & 0x40;
}

mpNICCondEnum nicCondition(Record const& network, bool selfTestFailed)
{
    auto const flags = word(network, 16);
    if (!(flags & 0x01))
        return mpNICCondEnum::disabled;
    if (flags & 0x20)
        return mpNICCondEnum::notInUse;
    if (selfTestFailed)
        return mpNICCondEnum::failed;
    switch (network[23]) {
    case 2: return mpNICCondEnum::ok;
    case 3: return mpNICCondEnum::failed;
    case 4: return mpNICCondEnum::disconnected;
    default: return mpNICCondEnum::unknown;
    }
}

void fillFirmware(mpData& record, Record const& identity)
{
    auto const minor = std::to_string(identity[16]);
    record.mpFWVer = std::to_string(identity[17]) + (minor.size() < 2 ? ".0" : ".") + minor;
    record.mpDate = unpackedTime(word(identity, 18));
}

void fillIdentity(mpData& record, Record const& identity)
{
    record.mpType = typeOf(identity);
    record.mpHWVer = word(identity, 30);
    record.mpUID = printable(text(identity, 34, 30));
    record.mpSelfTestError = selfTestErrors(identity);
    record.mpHackerAttemptThresholdExceeded = loginThresholdPassed(identity);
    fillFirmware(record, identity);
}

void forgetAddress(mpData& record)
{
    record.mpProtocols.clear();
    record.mpIPv4Addr = "0.0.0.0";
    record.mpIPv4SubnetMask.clear();
    record.mpIPv4GatewayAddr.clear();
    record.mpURL = "https://" + record.mpIPv4Addr;
}

void fillState(mpData& record, Record const& state)
{
    record.mpEnabled = word(state, 20) & 1 ? mpEnabledEnum::enabled : mpEnabledEnum::disabled;
    if (record.mpEnabled == mpEnabledEnum::disabled) // the network may have been read before
        forgetAddress(record);
}

std::string hostNameOf(Record const& network)
{
    return ZMV::toValidText(text(network, 48, network.size() - 48));
}

// While the interface is down, the record keeps the address that it has.
void followAddress(mpData& record, Record const& network)
{
    auto const condition = record.mpNICCondition;
    if (record.mpEnabled == mpEnabledEnum::disabled ||
        (condition != mpNICCondEnum::ok && condition != mpNICCondEnum::notInUse))
        return;
    record.mpProtocols = {mpProtoEnum{0}};
    record.mpIPv4Addr = dotted(network, 32);
    record.mpIPv4SubnetMask = dotted(network, 36);
    record.mpIPv4GatewayAddr = dotted(network, 40);
    record.mpURL = "https://" + record.mpIPv4Addr;
}

void fillNetwork(mpData& record, Record const& network)
{
    constexpr uint32_t nicFailed = 0x800;
    record.mpNICCondition = record.mpEnabled == mpEnabledEnum::disabled
                                ? mpNICCondEnum::disabled
                                : nicCondition(network, record.mpSelfTestError & nicFailed);
    forgetAddress(record);
    followAddress(record, network);
    record.mpPermanentAddr = toHexDigits(std::span(network).subspan(26, 6));
    record.mpHostName = hostNameOf(network);
}

void fillLicence(mpData& record, Record const& licence)
{
    record.mpLicense = mpActivLicenseEnum{1};
    if (word(licence, 8) != 1)
        return;
    auto const kinds = word(licence, 24) & 0x0F;
    record.mpLicense = mpActivLicenseEnum{kinds ? 2 + std::countr_zero(kinds) : 0};
    record.mpLicenseKey = grouped(text(licence, 36, licence.size() - 36));
}

void fillSecurity(mpData& record, Record const& security)
{
    record.mpHackerAttemptThreshold = readLittleEndian<uint16_t>(security, 22);
}

// What makes up a record. An answer may be read in the light of those before it.
struct Question {
    Command command;
    void (*fill)(mpData& record, Record const& answer);
};
constexpr Question questions[] = {{readIdentity, fillIdentity},
                                  {readState, fillState},
                                  {readNetwork, fillNetwork},
                                  {readLicence, fillLicence},
                                  {readSecurity, fillSecurity}};

bool isFunctionOfMP(PCIDeviceMRADataObject const& function)
{
    constexpr auto const& makers = ZMV::settings::pciVendors;
    constexpr unsigned short secondMakersDevices[] = {0x3305, 0x3309, 0x330E, 0x3381};
    unsigned short vendor = 0;
    unsigned short device = 0;
    function.getSubVendorID(vendor);
    function.getSubDeviceID(device);
    return (vendor == makers[0] && device == 0xB206) ||
           (vendor == makers[1] && std::ranges::count(secondMakersDevices, device) != 0);
}

class MPMRASMIF final : public MPMRA {
public:
    using MPMRA::MPMRA;

    int setOSHostNameInMP(std::string const& hostName) override;

private:
    void gatherData() override;
    void getUpdatedMPNicStatus(mpData& record) override;
    int updateMPStatus(mpData& record) override;
    int updateMPFW(mpData& record) override;
    void complete(mpData& record) override;

    void fillPCIData(mpData& record);
};

void MPMRASMIF::gatherData()
{
    mpData record;
    for (auto const& question : questions)
        record.unanswered.insert(question.command.number);
    complete(record);
    fillPCIData(record);
    if (record.unanswered.size() == std::size(questions) && record.pciInfo.empty())
        record = fillDataUnread();
    _records.push_back(record);
}

void MPMRASMIF::complete(mpData& record)
{
    bool const isOlder = record.unanswered.empty() && record.mpHWVer == 0;
    if (isOlder) // and answers in another form
        return;
    record.unanswered.insert(readState.number); // somebody may have switched it on or off
    MpChannel mp(_logger);
    for (auto const& [command, fill] : questions) {
        if (!record.unanswered.contains(command.number))
            continue;
        auto const answer = mp.send(command);
        if (!answer)
            continue;
        if (command.number == readIdentity.number && !isUnderstood(*answer)) {
            auto functions = std::move(record.pciInfo);
            record = fillDataEmpty();
            record.pciInfo = std::move(functions);
            return;
        }
        record.unanswered.erase(command.number);
        fill(record, *answer);
    }
}

int MPMRASMIF::updateMPStatus(mpData& record)
{
    auto const identity = MpChannel(_logger).send(readIdentity);
    record.mpInterfaceError = !identity;
    if (identity) {
        record.mpHackerAttemptThresholdExceeded = loginThresholdPassed(*identity);
        record.mpSelfTestError = selfTestErrors(*identity);
    }
    return MRA_OK;
}

void MPMRASMIF::getUpdatedMPNicStatus(mpData& record)
{
    auto const network = MpChannel(_logger).send(readNetwork);
    record.mpNICError = !network;
    if (!network)
        return;
    record.mpNICCondition = nicCondition(*network, false);
    followAddress(record, *network);
    if (!record.mpPermanentAddr.empty()) // else it is older, and answers in another form
        record.mpHostName = hostNameOf(*network);
}

int MPMRASMIF::updateMPFW(mpData& record)
{
    auto const identity = MpChannel(_logger).send(readIdentity);
    if (!identity)
        return MRA_FAILED;
    fillFirmware(record, *identity);
    return MRA_OK;
}

int MPMRASMIF::setOSHostNameInMP(std::string const& hostName)
{
    constexpr size_t nameOffset = 12;
    constexpr size_t nameSize = 50; // with a zero at its end
    auto const succeeded = [](std::optional<Record> const& response) { return response && word(*response, 8) == 0; };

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
        if (isFunctionOfMP(*device))
            device->getPCITuple(record.pciInfo.emplace_back());
    }
}

} // namespace

MPMRA* mpMRAFactorySMIF(Logger const& logger)
{
    return new MPMRASMIF(logger);
}
