#pragma once

#include "Element.h"

#include <vector>

namespace ZMV {

class ZMV_ManagementProcessor;

// The collection of all management processors. Its status is the worst status of all management processors that clients
// haven't excluded.
class ZMV_MPCollection final : public IdentifiedElement {
public:
    explicit ZMV_MPCollection(Publisher const& publisher)
        : IdentifiedElement(publisher, "ZMV_MPCollection", "VRT:ZMV_MPCollection:1")
    {
    }

    void addProcessor(ZMV_ManagementProcessor const& processor);
    std::vector<ZMV_ManagementProcessor const*> const& getProcessors() const { return _processors; }

    // Updates the status of the collection from the current status of each included management processor. The status
    // "unknown" is ignored, unless the reason is that the management processor doesn't respond.
    void updateStatus();
    operationalStatus getStatus() const { return _status; }

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    std::vector<ZMV_ManagementProcessor const*> _processors;
    operationalStatus _status = operationalStatus::unknown;
};

} // namespace ZMV
