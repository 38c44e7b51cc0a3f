#pragma once

#include "DriveFirmware.h"

namespace ZMV {

// The firmware of the drive itself, not of its carrier.
class ZMV_VZDiskDriveFirmware final : public DriveFirmware {
public:
    ZMV_VZDiskDriveFirmware(Publisher const& publisher, std::shared_ptr<Drive const> drive)
        : DriveFirmware(publisher, "ZMV_VZDiskDriveFirmware", "Disk Drive Firmware", std::move(drive))
    {
    }

private:
    void addVersionProperties(CmpiCpp::CmpiInstance& instance, RilexPhysicalDisk const& drive) const override;
};

} // namespace ZMV
