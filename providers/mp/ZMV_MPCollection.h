#pragma once

#include "Element.h"

#include <vector>

namespace ZMV {

struct MPAlertState;
class ZMV_ManagementProcessor;

// The collection of all management processors. Its status is the worst status of all management processors that clients
// haven't excluded.
class ZMV_MPCollection final : public IdentifiedElement {
public:
    ZMV_MPCollection(Publisher const& publisher, MPAlertState& alertState)
        : IdentifiedElement(publisher, "ZMV_MPCollection", "VRT:ZMV_MPCollection:1"), _alertState(alertState)
    {
    }

    void addProcessor(ZMV_ManagementProcessor const& processor);
    std::vector<ZMV_ManagementProcessor const*> const& getProcessors() const { return _processors; }

    // Updates the status of the collection from the current status of each included management processor. The status
    // "unknown" is ignored, unless the reason is that the management processor doesn't respond.
    void updateStatus();
    operationalStatus getStatus() const { return _status; }

    // Updates the status after a client has excluded a management processor or included it again. The next pass with
    // alerts enabled raises an alert about this change.
    void handleInclusionChange();

    // Updates the status, and sends it to the base server provider. Raises an alert if a client has excluded or
    // included a management processor since the last alert.
    void manageDynamic(Pass& pass) override;

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    MPAlertState& _alertState;
    std::vector<ZMV_ManagementProcessor const*> _processors;
    operationalStatus _status = operationalStatus::unknown;
};

} // namespace ZMV
