#pragma once

#include "elements.h"

namespace ZMV {

// The pool of all drives that belong to volumes, including spare drives.
class ZMV_SASPrimordialPool final : public IdentifiedElement {
public:
    ZMV_SASPrimordialPool(Publisher const& publisher, SasHbaRecord const& hba)
        : IdentifiedElement(publisher, "ZMV_SASPrimordialPool",
                            makeNumberedName("ZMV_SASPrimordialPool", {hba.controllerIndex})),
          _hba(hba)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    SasHbaRecord const& _hba;
};

} // namespace ZMV
