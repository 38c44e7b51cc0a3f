#pragma once

#include "Drive.h"
#include "elements.h"

namespace ZMV {

// Describes a drive as a physical part.
class ZMV_VZDiskPhysicalPackage final : public PhysicalElement {
public:
    ZMV_VZDiskPhysicalPackage(Publisher const& publisher, std::shared_ptr<Drive const> drive)
        : PhysicalElement(publisher, "ZMV_VZDiskPhysicalPackage", "ZMV_VZDiskPhysicalPackage-" + drive->makeDeviceId()),
          _drive(std::move(drive))
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Drive const> const _drive;
};

} // namespace ZMV
