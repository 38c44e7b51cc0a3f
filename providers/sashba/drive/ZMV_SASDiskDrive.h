#pragma once

#include "elements.h"

namespace ZMV {

class ZMV_SASDiskDrive final : public ArrayDevice {
public:
    ZMV_SASDiskDrive(Publisher const& publisher, SasHbaRecord const& hba, SasPhyDrvRecord const& drive)
        : ArrayDevice(publisher, "ZMV_SASDiskDrive", drive.name, hba), _drive(drive)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    SasPhyDrvRecord const& _drive;
};

} // namespace ZMV
