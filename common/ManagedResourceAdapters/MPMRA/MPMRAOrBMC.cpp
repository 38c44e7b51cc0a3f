#include "BmcSession.h"
#include "HexText.h"
#include "MPMRA.h"
#include "ZMVSettings.h"
#include "toValidText.h"

#include <algorithm>
#include <arpa/inet.h>

namespace {

constexpr uint8_t farwatch100 = 0x12; // device id

bool isOwn(BMC_t const& bmc)
{
    return bmc.manufacturerId == ZMV::settings::ipmiManufacturer;
}

bool isFarwatch100(BMC_t const& bmc)
{
    return isOwn(bmc) && bmc.deviceId == farwatch100;
}

mpTypeEnum typeOf(BMC_t const& bmc)
{
    if (isOwn(bmc) && (bmc.productId == 0x1201 || bmc.productId == 0x1202))
        return mpTypeEnum{7};
    if (isOwn(bmc) && (bmc.productId == 0x1000 || bmc.productId == 0x1001))
        return mpTypeEnum{5};
    return isFarwatch100(bmc) ? mpTypeEnum{8} : mpTypeEnum{6};
}

std::string labelOf(BMC_t const& bmc, size_t nic)
{
    if (isOwn(bmc) && bmc.productId == 0x8110)
        return nic == 0 ? "" : "VM Host";
    if (bmc.nics.size() == 1)
        return "";
    return nic == 0 ? "Private" : "Customer";
}

std::string dotted(uint8_t const (&address)[4])
{
    char text[64];
    return inet_ntop(AF_INET, address, text, sizeof text) ? text : "0.0.0.0";
}

// A text of one character says nothing.
bool isTold(std::string const& text)
{
    return text.size() > 1;
}

// Null when the BMC lists no firmware of a management processor.
BMC_firmware_t const* firmwareOf(BMC_t const& bmc)
{
    auto const found = std::ranges::find_if(bmc.firmware, [](auto const& image) {
        bool const isOfProcessor =
            image.name.starts_with("MP") || image.name.starts_with("Mirel") || image.name.starts_with("BMC");
        return isOfProcessor && (image.flag2 == 0 || image.flag1 == 1);
    });
    return found == bmc.firmware.end() ? nullptr : &*found;
}

// An interface without a name has that of the one before it.
std::string hostNameOf(BMC_t const& bmc, size_t nic)
{
    while (nic > 0 && !isTold(bmc.nics[nic].hostName))
        --nic;
    auto const& name = bmc.nics[nic].hostName;
    return isTold(name) ? ZMV::toValidText(name) : "";
}

void fillNetwork(mpData& record, BMC_t const& bmc)
{
    auto const& nic = bmc.nics[record.mpNIC];
    record.mpEnabled = nic.state == 2 ? mpEnabledEnum::enabled : mpEnabledEnum::disabled;
    record.mpHostName = hostNameOf(bmc, record.mpNIC);
    record.mpIPv4Addr = dotted(nic.ipAddress);
    record.mpIPv4SubnetMask = dotted(nic.subnetMask);
    record.mpIPv4GatewayAddr = dotted(nic.gateway);
    record.mpURL = isTold(nic.url) && !isFarwatch100(bmc) ? ZMV::toValidText(nic.url) : "https://" + nic.address;
}

class MPMRAOrBMC final : public MPMRA {
public:
    using MPMRA::MPMRA;

    int setOSHostNameInMP(std::string const&) override { return MRA_OK; }

private:
    ZMV::BmcHandle _open();
    void gatherData() override;
    void getUpdatedMPNicStatus(mpData&) override {}
    int updateMPStatus(mpData&) override { return MRA_OK; }
    int updateMPFW(mpData& record) override;
    void complete(mpData& record) override;

    bool _isAway = false;
};

// Complains of a failure that lasts only once.
ZMV::BmcHandle MPMRAOrBMC::_open()
{
    auto bmc = ZMV::openBmc(ZMV::BmcPreload::firmwareAndNics, _isAway ? nullptr : &_logger);
    _isAway = !bmc;
    return bmc;
}

void MPMRAOrBMC::gatherData()
{
    auto const bmc = _open();
    if (!bmc) {
        _records.push_back(fillDataUnread());
        return;
    }
    auto const* firmware = firmwareOf(*bmc);
    mpData record;
    record.mpNICCondition = mpNICCondEnum::ok;
    record.mpType = typeOf(*bmc);
    record.mpProtocols = {mpProtoEnum{0}, mpProtoEnum{2}};
    if (record.mpType == mpTypeEnum{7})
        record.mpProtocols.push_back(mpProtoEnum{1});
    if (firmware)
        record.mpFWVer = ZMV::toValidText(firmware->version);

    for (; record.mpNIC < bmc->nics.size(); ++record.mpNIC) {
        auto const& nic = bmc->nics[record.mpNIC];
        record.mpNICLabel = labelOf(*bmc, record.mpNIC);
        record.mpUID = record.mpPermanentAddr = toHexDigits(nic.macAddress);
        fillNetwork(record, *bmc);
        _records.push_back(record);
    }
}

// All of the network may have changed, and the list itself: what another interface tells there is not taken.
void MPMRAOrBMC::complete(mpData& record)
{
    auto const bmc = _open();
    record.mpNICError = !bmc;
    if (bmc && record.mpNIC < bmc->nics.size() &&
        toHexDigits(bmc->nics[record.mpNIC].macAddress) == record.mpPermanentAddr)
        fillNetwork(record, *bmc);
}

int MPMRAOrBMC::updateMPFW(mpData& record)
{
    auto const bmc = _open();
    if (!bmc)
        return MRA_FAILED;
    auto const* firmware = firmwareOf(*bmc);
    if (firmware && !bmc->nics.empty())
        record.mpFWVer = ZMV::toValidText(firmware->version);
    return MRA_OK;
}

} // namespace

MPMRA* mpMRAFactoryOrBMC(Logger const& logger)
{
    return new MPMRAOrBMC(logger);
}
