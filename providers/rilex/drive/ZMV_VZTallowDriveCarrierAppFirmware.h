#pragma once

#include "CarrierFirmware.h"

namespace ZMV {

class ZMV_VZTallowDriveCarrierAppFirmware final : public CarrierFirmware {
public:
    ZMV_VZTallowDriveCarrierAppFirmware(Publisher const& publisher, std::shared_ptr<Drive const> drive)
        : CarrierFirmware(publisher, "ZMV_VZTallowDriveCarrierAppFirmware", "Tallow Drive Carrier Application Firmware",
                          std::move(drive), &RilexPhysicalDisk::getTallowCarrierAppFWRev)
    {
    }
};

} // namespace ZMV
