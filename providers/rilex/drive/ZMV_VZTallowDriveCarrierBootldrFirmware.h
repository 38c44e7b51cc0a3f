#pragma once

#include "CarrierFirmware.h"

namespace ZMV {

class ZMV_VZTallowDriveCarrierBootldrFirmware final : public CarrierFirmware {
public:
    ZMV_VZTallowDriveCarrierBootldrFirmware(Publisher const& publisher, std::shared_ptr<Drive const> drive)
        : CarrierFirmware(publisher, "ZMV_VZTallowDriveCarrierBootldrFirmware",
                          "Tallow Drive Carrier Bootloader Firmware", std::move(drive),
                          &RilexPhysicalDisk::getTallowCarrierBootLoaderFWRev)
    {
    }
};

} // namespace ZMV
