#pragma once

#include "elements.h"

namespace ZMV {

// Represents the storage space of a drive, which pools and volumes can use.
class ZMV_SASStorageExtent final : public ArrayDevice {
public:
    ZMV_SASStorageExtent(Publisher const& publisher, SasHbaRecord const& hba, SasPhyDrvRecord const& drive)
        : ArrayDevice(publisher, "ZMV_SASStorageExtent", drive.name, hba), _drive(drive)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    SasPhyDrvRecord const& _drive;
};

} // namespace ZMV
