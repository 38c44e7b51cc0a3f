#pragma once

#include "CarrierFirmware.h"

namespace ZMV {

class ZMV_VZTallowDriveCarrierAppFirmware final : public CarrierFirmware {
public:
    ZMV_VZTallowDriveCarrierAppFirmware(Publisher const& by, std::shared_ptr<Drive const> drive)
        : CarrierFirmware(by, "ZMV_VZTallowDriveCarrierAppFirmware", "Tallow Drive Carrier Application Firmware",
                          std::move(drive), &RilexPhysicalDisk::getTallowCarrierAppFWRev)
    {
    }
};

} // namespace ZMV
