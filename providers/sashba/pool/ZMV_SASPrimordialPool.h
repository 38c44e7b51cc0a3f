#pragma once

#include "elements.h"

namespace ZMV {

// The drives that serve the volumes, as members or as spares.
class ZMV_SASPrimordialPool final : public IdentifiedElement {
public:
    ZMV_SASPrimordialPool(Publisher const& publisher, SasHbaRecord const& hba)
        : IdentifiedElement(publisher, "ZMV_SASPrimordialPool",
                            numberedName("ZMV_SASPrimordialPool", {hba.controllerIndex})),
          _hba(hba)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    SasHbaRecord const& _hba;
};

} // namespace ZMV
