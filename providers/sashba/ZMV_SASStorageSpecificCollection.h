#pragma once

#include "elements.h"

namespace ZMV {

// All adapters, with the worst of their conditions.
class ZMV_SASStorageSpecificCollection final : public IdentifiedElement {
public:
    ZMV_SASStorageSpecificCollection(Publisher const& publisher, SasListControl const& adapters)
        : IdentifiedElement(publisher, "ZMV_SASStorageSpecificCollection", "ZMV_SASStorageSpecificCollection-1"),
          _adapters(adapters)
    {
    }

    // Not when there turn out to be none.
    bool visible() const override { return _adapters.controllerCount.lastKnown() != 0U; }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    operationalStatus status() const;

    SasListControl const& _adapters;
};

} // namespace ZMV
