#pragma once

#include "Element.h"
#include "InclusionFilter.h"
#include "NetworkPort.h"
#include "Pass.h"

namespace ZMV {

// The port as a device. The provider's passes tell it when to look for a change.
class ZMV_EthernetPort final : public DeviceElement, public Includable {
public:
    ZMV_EthernetPort(Publisher const& publisher, std::shared_ptr<NetworkPort> const& port);

    // Records the status that the library's update has found, and raises the alerts that follow from a change. Nobody
    // may have read the port since: a change that no update sees would stay recorded.
    void manageDynamic(Pass& pass) override;

    // As the consolidated status counts it: a port that has failed and is silent now still counts as failed.
    operationalStatus recordedStatus() const;

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
    void addCapabilities(CmpiCpp::CmpiInstance& instance) const;
    void addAllStatusProperties(CmpiCpp::CmpiInstance& instance) const;
    operationalStatus publishedStatus() const;

    std::shared_ptr<NetworkPort> const _port;
    mutable bool _firstReport = true; // no client and no pass has seen its status yet
};

} // namespace ZMV
