#pragma once

#include "Drive.h"
#include "elements.h"

namespace ZMV {

// The space on a drive.
class ZMV_VZStorageExtent final : public ArrayDevice {
public:
    ZMV_VZStorageExtent(Publisher const& by, std::shared_ptr<Drive const> drive)
        : ArrayDevice(by, "ZMV_VZStorageExtent", drive->controller, drive->identifier()), _drive(std::move(drive))
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Drive const> const _drive;
};

} // namespace ZMV
