#pragma once

#include "Drive.h"
#include "Identifiable.h"
#include "elements.h"

namespace ZMV {

class ZMV_VZDiskDrive final : public ArrayDevice, public Identifiable {
public:
    ZMV_VZDiskDrive(Publisher const& publisher, std::shared_ptr<Drive const> drive)
        : ArrayDevice(publisher, "ZMV_VZDiskDrive", drive->controller, drive->makeDeviceId()), _drive(std::move(drive))
    {
    }

    Drives getDrives() const override;

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Drive const> const _drive;
};

} // namespace ZMV
