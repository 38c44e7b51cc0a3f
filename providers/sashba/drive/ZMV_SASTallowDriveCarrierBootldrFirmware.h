#pragma once

#include "DriveCarrierFirmware.h"

namespace ZMV {

class ZMV_SASTallowDriveCarrierBootldrFirmware final : public DriveCarrierFirmware {
public:
    ZMV_SASTallowDriveCarrierBootldrFirmware(Publisher const& by, SasPhyDrvRecord const& drive)
        : DriveCarrierFirmware(by, "ZMV_SASTallowDriveCarrierBootldrFirmware",
                               "Tallow Drive Carrier Bootloader Firmware", drive,
                               &SasPhyDrvRecord::carrierBootFwRevision)
    {
    }
};

} // namespace ZMV
