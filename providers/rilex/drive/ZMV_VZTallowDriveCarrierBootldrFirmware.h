#pragma once

#include "CarrierFirmware.h"

namespace ZMV {

class ZMV_VZTallowDriveCarrierBootldrFirmware final : public CarrierFirmware {
public:
    ZMV_VZTallowDriveCarrierBootldrFirmware(Publisher const& by, std::shared_ptr<Drive const> drive)
        : CarrierFirmware(by, "ZMV_VZTallowDriveCarrierBootldrFirmware", "Tallow Drive Carrier Bootloader Firmware",
                          std::move(drive), &RilexPhysicalDisk::getTallowCarrierBootLoaderFWRev)
    {
    }
};

} // namespace ZMV
