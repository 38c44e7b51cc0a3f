#pragma once

#include "Drive.h"
#include "elements.h"

namespace ZMV {

class ZMV_VZDiskDriveLocation final : public LocationElement {
public:
    ZMV_VZDiskDriveLocation(Publisher const& publisher, std::shared_ptr<Drive const> drive);

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Drive const> const _drive;
};

} // namespace ZMV
