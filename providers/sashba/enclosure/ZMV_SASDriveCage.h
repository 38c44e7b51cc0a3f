#pragma once

#include "elements.h"

namespace ZMV {

class ZMV_SASDriveCage final : public PhysicalElement {
public:
    ZMV_SASDriveCage(Publisher const& publisher, SasHbaRecord const& hba, SasBoxRecord const& box)
        : PhysicalElement(publisher, "ZMV_SASDriveCage",
                          makeNumberedName("ZMV_SASDriveCage", {hba.controllerIndex, box.boxNumber})),
          _box(box)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    SasBoxRecord const& _box;
};

} // namespace ZMV
