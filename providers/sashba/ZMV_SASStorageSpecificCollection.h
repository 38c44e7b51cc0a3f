#pragma once

#include "elements.h"

namespace ZMV {

// All adapters, with the worst of their conditions.
class ZMV_SASStorageSpecificCollection final : public IdentifiedElement {
public:
    ZMV_SASStorageSpecificCollection(Publisher const& by, std::deque<SasHbaRecord> const& hbas)
        : IdentifiedElement(by, "ZMV_SASStorageSpecificCollection", "ZMV_SASStorageSpecificCollection-1"), _hbas(hbas)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::deque<SasHbaRecord> const& _hbas;
};

} // namespace ZMV
