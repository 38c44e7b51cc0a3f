#pragma once

#include "Element.h"

namespace ZMV {

class ZMV_MPCollection;

// The collection's status beside that of each of its members. Raises an alert when it changes.
class ZMV_MPConsolidatedStatusView final : public IdentifiedElement {
public:
    ZMV_MPConsolidatedStatusView(Publisher const& by, ZMV_MPCollection const& collection)
        : IdentifiedElement(by, "ZMV_MPConsolidatedStatusView", "VRT:ZMV_MPConsolidatedStatusView:1"),
          _collection(collection)
    {
    }

    void manageDynamic(Pass& pass) override;

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    ZMV_MPCollection const& _collection;
    operationalStatus _lastStatus = operationalStatus::unknown; // until the first one that is known
};

} // namespace ZMV
