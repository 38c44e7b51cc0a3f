#pragma once

#include "DriveCarrierFirmware.h"

namespace ZMV {

class ZMV_SASTallowDriveCarrierAppFirmware final : public DriveCarrierFirmware {
public:
    ZMV_SASTallowDriveCarrierAppFirmware(Publisher const& publisher, SasPhyDrvRecord const& drive)
        : DriveCarrierFirmware(publisher, "ZMV_SASTallowDriveCarrierAppFirmware",
                               "Tallow Drive Carrier Application Firmware", drive,
                               &SasPhyDrvRecord::carrierAppFwRevision)
    {
    }
};

} // namespace ZMV
