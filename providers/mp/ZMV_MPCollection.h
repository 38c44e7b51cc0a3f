#pragma once

#include "Element.h"

#include <vector>

namespace ZMV {

struct MPAlertState;
class ZMV_ManagementProcessor;

// The collection of all management processors. Its status is the worst status of those that clients haven't excluded.
class ZMV_MPCollection final : public IdentifiedElement {
public:
    ZMV_MPCollection(Publisher const& publisher, MPAlertState& alertState)
        : IdentifiedElement(publisher, "ZMV_MPCollection", "VRT:ZMV_MPCollection:1"), _alertState(alertState)
    {
    }

    void addProcessor(ZMV_ManagementProcessor const& processor);
    std::vector<ZMV_ManagementProcessor const*> const& getProcessors() const { return _processors; }

    // Reads the status of each management processor and updates the status of the collection. A management
    // processor with an unknown status only affects the collection if it doesn't respond.
    void updateStatus();
    operationalStatus getStatus() const { return _status; }

    // Call this function if clients have excluded or included a management processor. It updates the status, and the
    // next pass raises an alert.
    void handlePolicyChange();

    // Updates the status and passes it on to the base server provider. Raises an alert if clients have excluded or
    // included a management processor.
    void manageDynamic(Pass& pass) override;

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    MPAlertState& _alertState;
    std::vector<ZMV_ManagementProcessor const*> _processors;
    operationalStatus _status = operationalStatus::unknown;
};

} // namespace ZMV
