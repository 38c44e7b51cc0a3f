#pragma once

#include "elements.h"

namespace ZMV {

// Represents an adapter without the devices behind it.
class ZMV_SASArrayController final : public NamedElement {
public:
    ZMV_SASArrayController(Publisher const& publisher, SasHbaRecord const& hba)
        : NamedElement(publisher, "ZMV_SASArrayController", hba.name), _hba(hba)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    SasHbaRecord const& _hba;
};

} // namespace ZMV
