#pragma once

#include "elements.h"

namespace ZMV {

class ZMV_SASStorageEnclosure final : public PhysicalElement {
public:
    ZMV_SASStorageEnclosure(Publisher const& publisher, SasHbaRecord const& hba, SasBoxRecord const& box)
        : PhysicalElement(publisher, "ZMV_SASStorageEnclosure",
                          makeNumberedName("ZMV_SASStorageEnclosure", {hba.controllerIndex, box.boxNumber})),
          _box(box)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    SasBoxRecord const& _box;
};

} // namespace ZMV
