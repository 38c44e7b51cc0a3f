#pragma once

#include "Element.h"

#include <vector>

namespace ZMV {

struct MPNews;
class ZMV_ManagementProcessor;

// All management processors, with the worst status of those that clients have left in.
class ZMV_MPCollection final : public IdentifiedElement {
public:
    ZMV_MPCollection(Publisher const& publisher, MPNews& news)
        : IdentifiedElement(publisher, "ZMV_MPCollection", "VRT:ZMV_MPCollection:1"), _news(news)
    {
    }

    void add(ZMV_ManagementProcessor const& processor);
    std::vector<ZMV_ManagementProcessor const*> const& processors() const { return _processors; }

    // Makes the status anew: that of the worst processor, unknown when one of them doesn't answer and none is bad.
    void updateStatus();
    operationalStatus status() const { return _status; }

    // Clients have changed which processors count: an alert will tell it.
    void changePolicy();

    // Also reports the status to the base server.
    void manageDynamic(Pass& pass) override;

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;

    MPNews& _news;
    std::vector<ZMV_ManagementProcessor const*> _processors;
    operationalStatus _status = operationalStatus::unknown;
};

} // namespace ZMV
