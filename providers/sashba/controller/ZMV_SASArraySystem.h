#pragma once

#include "elements.h"

namespace ZMV {

// Represents an adapter and all devices behind it as one storage system.
class ZMV_SASArraySystem final : public NamedElement {
public:
    ZMV_SASArraySystem(Publisher const& publisher, SasHbaRecord const& hba)
        : NamedElement(publisher, "ZMV_SASArraySystem", hba.name), _hba(hba)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    SasHbaRecord const& _hba;
};

} // namespace ZMV
