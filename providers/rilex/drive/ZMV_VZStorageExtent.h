#pragma once

#include "Drive.h"
#include "elements.h"

namespace ZMV {

// The storage space on a drive.
class ZMV_VZStorageExtent final : public ArrayDevice {
public:
    ZMV_VZStorageExtent(Publisher const& publisher, std::shared_ptr<Drive const> drive)
        : ArrayDevice(publisher, "ZMV_VZStorageExtent", drive->controller, drive->makeIdentifier()),
          _drive(std::move(drive))
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Drive const> const _drive;
};

} // namespace ZMV
