#pragma once

#include "elements.h"

namespace ZMV {

// A drive as a range of blocks.
class ZMV_SASStorageExtent final : public ArrayDevice {
public:
    ZMV_SASStorageExtent(Publisher const& by, SasHbaRecord const& hba, SasPhyDrvRecord const& drive)
        : ArrayDevice(by, "ZMV_SASStorageExtent", drive.name, hba), _drive(drive)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    SasPhyDrvRecord const& _drive;
};

} // namespace ZMV
