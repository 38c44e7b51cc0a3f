#pragma once

#include "DriveCarrierFirmware.h"

namespace ZMV {

class ZMV_SASTallowDriveCarrierAppFirmware final : public DriveCarrierFirmware {
public:
    ZMV_SASTallowDriveCarrierAppFirmware(Publisher const& by, SasPhyDrvRecord const& drive)
        : DriveCarrierFirmware(by, "ZMV_SASTallowDriveCarrierAppFirmware", "Tallow Drive Carrier Application Firmware",
                               drive, &SasPhyDrvRecord::carrierAppFwRevision)
    {
    }
};

} // namespace ZMV
