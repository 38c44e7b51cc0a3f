#pragma once

#include "elements.h"

namespace ZMV {

class ZMV_SASArraySystemLocation final : public Element {
public:
    ZMV_SASArraySystemLocation(Publisher const& publisher, SasHbaRecord const& hba)
        : Element(publisher, "ZMV_SASArraySystemLocation"), _hba(hba)
    {
    }

private:
    void addKeys(CmpiCpp::CmpiObjectPath& path) const override;
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    SasHbaRecord const& _hba;
};

} // namespace ZMV
