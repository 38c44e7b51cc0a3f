#include "BmcSession.h"
#include "HexText.h"
#include "MPMRA.h"
#include "ZMVSettings.h"
#include "toValidText.h"

#include <algorithm>
#include <arpa/inet.h>

namespace {

constexpr uint8_t farwatch100DeviceId = 0x12;

// Returns whether the manufacturer of the server has also made the BMC.
bool isServerManufacturersBmc(BMC_t const& bmc)
{
    return bmc.manufacturerId == ZMV::settings::ipmiManufacturer;
}

bool isFarwatch100(BMC_t const& bmc)
{
    return isServerManufacturersBmc(bmc) && bmc.deviceId == farwatch100DeviceId;
}

// Returns the model of the management processor. The names of the models are in a table in MPMRA.cpp.
mpTypeEnum getMPType(BMC_t const& bmc)
{
    if (isServerManufacturersBmc(bmc) && (bmc.productId == 0x1201 || bmc.productId == 0x1202))
        return mpTypeEnum{7};
    if (isServerManufacturersBmc(bmc) && (bmc.productId == 0x1000 || bmc.productId == 0x1001))
        return mpTypeEnum{5};
    return isFarwatch100(bmc) ? mpTypeEnum{8} : mpTypeEnum{6};
}

std::string getNicLabel(BMC_t const& bmc, size_t nicIndex)
{
    if (isServerManufacturersBmc(bmc) && bmc.productId == 0x8110)
        return nicIndex == 0 ? "" : "VM Host";
    if (bmc.nics.size() == 1)
        return "";
    return nicIndex == 0 ? "Private" : "Customer";
}

std::string formatIPv4Address(uint8_t const (&address)[4])
{
    char text[64];
    return inet_ntop(AF_INET, address, text, sizeof text) ? text : "0.0.0.0";
}

bool isKnown(std::string const& text)
{
    return text.size() > 1; // the BMC reports an unknown text as a string with at most one character
}

// Returns the firmware of the management processor, or null if the BMC doesn't list it.
BMC_firmware_t const* findManagementProcessorFirmware(BMC_t const& bmc)
{
    auto const found = std::ranges::find_if(bmc.firmware, [](auto const& image) {
        bool const isOfManagementProcessor =
            image.name.starts_with("MP") || image.name.starts_with("Mirel") || image.name.starts_with("BMC");
        return isOfManagementProcessor && (image.flag2 == 0 || image.flag1 == 1);
    });
    return found == bmc.firmware.end() ? nullptr : &*found;
}

// Returns the host name of a network interface. If this name is unknown, returns the host name of the nearest interface
// before it in the list that has a known name. If there is no such interface, returns an empty string.
std::string findHostName(BMC_t const& bmc, size_t nicIndex)
{
    while (nicIndex > 0 && !isKnown(bmc.nics[nicIndex].hostName))
        --nicIndex;
    auto const& name = bmc.nics[nicIndex].hostName;
    return isKnown(name) ? ZMV::toValidText(name) : "";
}

void fillNetworkData(mpData& record, BMC_t const& bmc)
{
    auto const& nic = bmc.nics[record.nicIndex];
    record.mpEnabled = nic.state == 2 ? mpEnabledEnum::enabled : mpEnabledEnum::disabled;
    record.mpHostName = findHostName(bmc, record.nicIndex);
    record.mpIPv4Addr = formatIPv4Address(nic.ipAddress);
    record.mpIPv4SubnetMask = formatIPv4Address(nic.subnetMask);
    record.mpIPv4GatewayAddr = formatIPv4Address(nic.gateway);
    record.mpURL = isKnown(nic.url) && !isFarwatch100(bmc) ? ZMV::toValidText(nic.url) : "https://" + nic.address;
}

class MPMRAOrBMC final : public MPMRA {
public:
    using MPMRA::MPMRA;

    int setOSHostNameInMP(std::string const&) override { return MRA_OK; }

private:
    ZMV::BmcHandle openBmc();
    void gatherData() override;
    void getUpdatedMPNicStatus(mpData&) override {}
    void updateMPStatus(mpData&) override {}
    int updateMPFW(mpData& record) override;
    void updateRecord(mpData& record) override;

    bool _hasOpenFailed = false; // true if the last attempt to open the BMC has failed
};

// Opens the BMC. If this fails several times in a row, logs only the first failure.
ZMV::BmcHandle MPMRAOrBMC::openBmc()
{
    auto bmc = ZMV::openBmc(ZMV::BmcPreload::firmwareAndNics, _hasOpenFailed ? nullptr : &_logger);
    _hasOpenFailed = !bmc;
    return bmc;
}

void MPMRAOrBMC::gatherData()
{
    auto const bmc = openBmc();
    if (!bmc) {
        _records.push_back(makePresenceUnknownRecord());
        return;
    }
    auto const* firmware = findManagementProcessorFirmware(*bmc);
    mpData record;
    record.mpNICCondition = mpNICCondEnum::ok;
    record.mpType = getMPType(*bmc);
    record.mpProtocols = {mpProtoEnum{0}, mpProtoEnum{2}};
    if (record.mpType == mpTypeEnum{7})
        record.mpProtocols.push_back(mpProtoEnum{1});
    if (firmware)
        record.mpFWVer = ZMV::toValidText(firmware->version);

    for (; record.nicIndex < bmc->nics.size(); ++record.nicIndex) {
        auto const& nic = bmc->nics[record.nicIndex];
        record.mpNICLabel = getNicLabel(*bmc, record.nicIndex);
        record.mpUID = record.mpPermanentAddr = toHexDigits(nic.macAddress);
        fillNetworkData(record, *bmc);
        _records.push_back(record);
    }
}

// Updates the network data of a record. Keeps the old data if the BMC can't be opened, or if it now lists another
// network interface at the index that is stored in the record.
void MPMRAOrBMC::updateRecord(mpData& record)
{
    auto const bmc = openBmc();
    record.hasNicReadFailed = !bmc;
    if (bmc && record.nicIndex < bmc->nics.size() &&
        toHexDigits(bmc->nics[record.nicIndex].macAddress) == record.mpPermanentAddr)
        fillNetworkData(record, *bmc);
}

// Reads the firmware version of the management processor. If the BMC doesn't list this firmware, or lists no network
// interface, leaves `record` unchanged and still returns MRA_OK.
int MPMRAOrBMC::updateMPFW(mpData& record)
{
    auto const bmc = openBmc();
    if (!bmc)
        return MRA_FAILED;
    auto const* firmware = findManagementProcessorFirmware(*bmc);
    if (firmware && !bmc->nics.empty())
        record.mpFWVer = ZMV::toValidText(firmware->version);
    return MRA_OK;
}

} // namespace

MPMRA* mpMRAFactoryOrBMC(Logger const& logger)
{
    return new MPMRAOrBMC(logger);
}
