#pragma once

#include "Drive.h"
#include "elements.h"

namespace ZMV {

// Statistics of a drive, such as the number of read errors.
class ZMV_VZMediaAccessStatData final : public IdentifiedElement {
public:
    ZMV_VZMediaAccessStatData(Publisher const& publisher, std::shared_ptr<Drive const> drive)
        : IdentifiedElement(publisher, "ZMV_VZMediaAccessStatData",
                            "ZMV_VZMediaAccessStatData-" + drive->makeIdentifier()),
          _drive(std::move(drive))
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::shared_ptr<Drive const> const _drive;
};

} // namespace ZMV
