#pragma once

#include "elements.h"

namespace ZMV {

class ZMV_SASDiskDriveFirmware final : public IdentifiedElement {
public:
    ZMV_SASDiskDriveFirmware(Publisher const& publisher, SasPhyDrvRecord const& drive)
        : IdentifiedElement(publisher, "ZMV_SASDiskDriveFirmware", drive.name), _drive(drive)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    SasPhyDrvRecord const& _drive;
};

} // namespace ZMV
