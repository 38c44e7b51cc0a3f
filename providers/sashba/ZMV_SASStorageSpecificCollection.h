#pragma once

#include "elements.h"

namespace ZMV {

// Represents all SAS adapters, including the devices behind them. The status of the collection is the worst status of
// all adapters.
class ZMV_SASStorageSpecificCollection final : public IdentifiedElement {
public:
    ZMV_SASStorageSpecificCollection(Publisher const& publisher, SasListControl const& adapters)
        : IdentifiedElement(publisher, "ZMV_SASStorageSpecificCollection", "ZMV_SASStorageSpecificCollection-1"),
          _adapters(adapters)
    {
    }

    // Returns true if the server has SAS adapters, or if their number is unknown.
    bool visible() const override { return _adapters.controllerCount.lastKnown() != 0U; }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    operationalStatus getWorstStatus() const;

    SasListControl const& _adapters;
};

} // namespace ZMV
