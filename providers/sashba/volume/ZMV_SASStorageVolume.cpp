/*
 * Publishes a volume with its names, status, redundancy and size. The texts and the redundancy
 * depend on the RAID level, while the status and the size come from the volume's record.
 */
#include "ZMV_SASStorageVolume.h"

namespace ZMV {

void ZMV_SASStorageVolume::addProperties(CmpiCpp::CmpiInstance& instance) const
{
    auto const volume = getLogicalVolumeName(_volume);
    instance.addProperty("ElementName", volume + " (" + getRaidLevelName(_volume) + ")");
    instance.addProperty("Name", getHbaModelName(_hba) + ' ' + _hba.serialNumber + ' ' + volume);
    instance.addProperty("NameFormat", uint16_t{7}); // 7: vendor, model and serial number
    instance.addProperty("OSName", _volume.osDeviceName);
    addOperationalStatusOnly(instance, toOperationalStatus(_volume.getCondition()));
    addFixedEnabledState(instance);
    // A rebuild is passed on separately, in addition to the operational status above.
    addExtentStatus(instance, _volume.logDrvStatus == SasLogDrvStatus::rebuilding);
    // If the RAID level has no redundancy values, all four properties are left out.
    if (auto const redundancy = getRedundancy(_volume.raidLevel)) {
        instance.addProperty("DataRedundancy", redundancy->data);
        instance.addProperty("NoSinglePointOfFailure", redundancy->noSinglePointOfFailure);
        instance.addProperty("PackageRedundancy", redundancy->package);
        addIfKnown(instance, "FaultTolerance", redundancy->faultTolerance);
    }
    instance.addProperty("DeltaReservation", uint8_t{0});
    addSameValue(instance, {"IsBasedOnUnderlyingRedundancy", "Primordial", "Deleteable"}, false);
    constexpr uint64_t blockSize = 512;
    instance.addProperty("BlockSize", blockSize);
    // A volume of 100 MiB has 104857600 bytes, which gives 204800 blocks. Both properties are
    // equal.
    addSameValue(instance, {"NumberOfBlocks", "ConsumableBlocks"}, getSpaceConsumed() / blockSize);
}

} // namespace ZMV
