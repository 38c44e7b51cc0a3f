#pragma once

#include "elements.h"

namespace ZMV {

// The pool of all drives that don't belong to a volume.
class ZMV_SASPrimordialPoolNoRaid final : public IdentifiedElement {
public:
    ZMV_SASPrimordialPoolNoRaid(Publisher const& publisher, SasHbaRecord const& hba)
        : IdentifiedElement(publisher, "ZMV_SASPrimordialPoolNoRaid",
                            makeNumberedName("ZMV_SASPrimordialPoolNoRaid", {hba.controllerIndex})),
          _hba(hba)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    SasHbaRecord const& _hba;
};

} // namespace ZMV
