#include "MPMRA.h"

#include "host.h"

#include <algorithm>
#include <iterator>
#include <sys/stat.h>

namespace {

struct Model {
    int type;
    char const* productName;
    char const* firmwareFamily;
};

constexpr Model models[] = {
    {1, "Other", "Other"},
    {2, "PCI Board-Remote Vantor Farwatch Edition II (KVFE II)", "KV6"},
    {3, "Integrated Farwatch (Mirel)", "KV5"},
    {4, "Integrated Farwatch 2 (Mirel 2)", "KV7"},
    {5, "Ostrel Management Processor", "MP"},
    {6, "Ostrel Integrated Farwatch (Mirel)", "Mirel"},
    {7, "Ostrel Integrated Farwatch 2 (Mirel 2)", "Mirel2"},
    {8, "Farwatch 100 (FW100)", "Farwatch 100 (FW100)"},
    {9, "Integrated Farwatch 3 (Mirel 3)", "KV9"},
    {11, "Integrated Farwatch 4 (Mirel4)", "KV10"},
};

int copyModelName(mpTypeEnum type, char const* Model::*name, std::string& out)
{
    auto const* model = std::ranges::find(models, static_cast<int>(type), &Model::type);
    bool const isKnown = model != std::end(models);
    out = isKnown ? model->*name : "Unknown";
    return toGetterResult(isKnown);
}

} // namespace

int MPMRADataObject::getMPProductName(std::string& out) const
{
    return copyModelName(_mp.mpType, &Model::productName, out);
}

int MPMRADataObject::getMPFirmwareFamily(std::string& out) const
{
    return copyModelName(_mp.mpType, &Model::firmwareFamily, out);
}

int MPMRA::getFirstData(MPMRADataObject* data)
{
    _cursor = {};
    _records.clear();
    gatherData();
    return getNextData(data);
}

int MPMRA::getNextData(MPMRADataObject* data)
{
    if (!data) {
        _logger.error("Passed in object is not expected type");
        return MRA_FAILED;
    }
    return _cursor.visitNext(_records, [data](auto const& record, int32_t) { data->setMPData(record); });
}

int MPMRA::getUpdatedMPStatus(MPMRADataObject* data)
{
    mpData newData;
    updateMPStatus(newData);
    data->setMPInterfaceError(newData.mpInterfaceError);
    if (!newData.mpInterfaceError) {
        data->setMPSelfTestError(newData.mpSelfTestError);
        data->setMPHackerAttemptThresholdExceeded(newData.mpHackerAttemptThresholdExceeded);
    }
    return MRA_OK;
}

int MPMRA::getUpdatedMPFW(MPMRADataObject* data)
{
    mpData newData;
    if (updateMPFW(newData) != MRA_OK)
        return MRA_FAILED;
    data->setMPFWVer(newData.mpFWVer);
    data->setMPDate(newData.mpDate);
    return MRA_OK;
}

mpNICCondEnum MPMRA::getUpdatedNicStatus(MPMRADataObject* data)
{
    auto record = data->getMPData();
    getUpdatedMPNicStatus(record);
    data->setMPData(record);
    return record.mpNICCondition;
}

void MPMRA::updateData(MPMRADataObject* data)
{
    auto record = data->getMPData();
    updateRecord(record);
    data->setMPData(record);
}

mpData MPMRA::fillDataEmpty() const
{
    mpData record;
    record.mpEnabled = mpEnabledEnum::disabled;
    record.mpNICCondition = mpNICCondEnum::disabled;
    record.mpIPv4Addr = "0.0.0.0";
    record.mpURL = "https://" + record.mpIPv4Addr;
    record.mpFWVer = "0.0";
    return record;
}

mpData MPMRA::makePresenceUnknownRecord() const
{
    auto record = fillDataEmpty();
    record.isPresenceUnknown = true;
    return record;
}

bool jqmirel_device_exists()
{
    struct stat status = {};
    return stat(host::resolvePath("/dev/jqmirel-d0ccb0").c_str(), &status) == 0;
}

MPMRA* mpMRAFactory(Logger const& logger)
{
    return jqmirel_device_exists() ? mpMRAFactorySMIF(logger) : mpMRAFactoryOrBMC(logger);
}
