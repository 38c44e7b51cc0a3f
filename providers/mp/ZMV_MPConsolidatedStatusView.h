#pragma once

#include "Element.h"

namespace ZMV {

struct MPAlertState;
class ZMV_MPCollection;

// Publishes the status of the collection together with the status of each management processor. Raises an alert when
// the status of the collection changes to OK, degraded or error.
class ZMV_MPConsolidatedStatusView final : public IdentifiedElement {
public:
    ZMV_MPConsolidatedStatusView(Publisher const& publisher, ZMV_MPCollection const& collection,
                                 MPAlertState& alertState)
        : IdentifiedElement(publisher, "ZMV_MPConsolidatedStatusView", "VRT:ZMV_MPConsolidatedStatusView:1"),
          _collection(collection),
          _alertState(alertState)
    {
    }

    void manageDynamic(Pass& pass) override;

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    ZMV_MPCollection const& _collection;
    MPAlertState& _alertState;
};

} // namespace ZMV
