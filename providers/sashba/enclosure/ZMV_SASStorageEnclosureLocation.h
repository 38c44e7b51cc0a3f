#pragma once

#include "elements.h"

namespace ZMV {

class ZMV_SASStorageEnclosureLocation final : public LocationElement {
public:
    ZMV_SASStorageEnclosureLocation(Publisher const& publisher, SasHbaRecord const& hba, SasBoxRecord const& box)
        : LocationElement(publisher, "ZMV_SASStorageEnclosureLocation",
                          makeNumberedName("ZMV_SASStorageEnclosureLocation", {hba.controllerIndex, box.boxNumber})),
          _box(box)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
    std::string getPhysicalPosition() const override;

    SasBoxRecord const& _box;
};

} // namespace ZMV
