/*
 * Declares the volume as a device of its controller and gives access to its number and size.
 */
#pragma once

#include "elements.h"

namespace ZMV {

class ZMV_SASStorageVolume final : public ArrayDevice {
public:
    ZMV_SASStorageVolume(Publisher const& publisher, SasHbaRecord const& hba, SasLogDrvRecord const& volume)
        : ArrayDevice(publisher, "ZMV_SASStorageVolume", getStorageVolumeDeviceID(volume), hba), _volume(volume)
    {
    }

    uint32_t getLogDrvIndex() const { return _volume.logDrvNumber; }
    // Widening before the shift matters: 4096 MiB are 4294967296 bytes, which don't fit in 32
    // bits.
    uint64_t getSpaceConsumed() const { return uint64_t{_volume.capacityMiB} << 20; } // in bytes

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    SasLogDrvRecord const& _volume;
};

} // namespace ZMV
