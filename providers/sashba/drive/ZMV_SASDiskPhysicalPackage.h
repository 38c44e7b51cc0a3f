#pragma once

#include "elements.h"

namespace ZMV {

class ZMV_SASDiskPhysicalPackage final : public PhysicalElement {
public:
    ZMV_SASDiskPhysicalPackage(Publisher const& publisher, SasHbaRecord const& hba, SasPhyDrvRecord const& drive)
        : PhysicalElement(publisher, "ZMV_SASDiskPhysicalPackage", drive.name), _hba(hba), _drive(drive)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    SasHbaRecord const& _hba;
    SasPhyDrvRecord const& _drive;
};

} // namespace ZMV
