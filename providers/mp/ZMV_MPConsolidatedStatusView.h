#pragma once

#include "Element.h"

namespace ZMV {

class ZMV_MPCollection;

// Publishes the status of the collection together with the status of each management processor.
class ZMV_MPConsolidatedStatusView final : public IdentifiedElement {
public:
    ZMV_MPConsolidatedStatusView(Publisher const& publisher, ZMV_MPCollection const& collection)
        : IdentifiedElement(publisher, "ZMV_MPConsolidatedStatusView", "VRT:ZMV_MPConsolidatedStatusView:1"),
          _collection(collection)
    {
    }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    ZMV_MPCollection const& _collection;
};

} // namespace ZMV
