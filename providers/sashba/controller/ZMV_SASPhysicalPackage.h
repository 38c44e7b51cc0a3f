#pragma once

#include "elements.h"

namespace ZMV {

// Represents the adapter as a physical part.
class ZMV_SASPhysicalPackage final : public PhysicalElement {
public:
    ZMV_SASPhysicalPackage(Publisher const& publisher, SasHbaRecord const& hba)
        : PhysicalElement(publisher, "ZMV_SASPhysicalPackage", hba.name), _hba(hba)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    SasHbaRecord const& _hba;
};

} // namespace ZMV
