#pragma once

#include "elements.h"

namespace ZMV {

class ZMV_SASDiskDriveLocation final : public LocationElement {
public:
    ZMV_SASDiskDriveLocation(Publisher const& publisher, SasHbaRecord const& hba, SasPhyDrvRecord const& drive)
        : LocationElement(publisher, "ZMV_SASDiskDriveLocation",
                          makeNumberedName("ZMV_SASDiskDriveLocation", {hba.controllerIndex, drive.phyDrvNumber})),
          _drive(drive)
    {
    }

private:
    std::string getPhysicalPosition() const override;
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    SasPhyDrvRecord const& _drive;
};

} // namespace ZMV
