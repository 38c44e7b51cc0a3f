#pragma once

#include "DriveCarrierFirmware.h"

namespace ZMV {

class ZMV_SASTallowDriveCarrierBootldrFirmware final : public DriveCarrierFirmware {
public:
    ZMV_SASTallowDriveCarrierBootldrFirmware(Publisher const& publisher, SasPhyDrvRecord const& drive)
        : DriveCarrierFirmware(publisher, "ZMV_SASTallowDriveCarrierBootldrFirmware",
                               "Tallow Drive Carrier Bootloader Firmware", drive,
                               &SasPhyDrvRecord::carrierBootFwRevision)
    {
    }
};

} // namespace ZMV
