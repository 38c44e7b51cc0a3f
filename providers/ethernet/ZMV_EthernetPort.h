#pragma once

#include "Element.h"
#include "InclusionFilter.h"
#include "NetworkPort.h"
#include "Pass.h"

namespace ZMV {

// The port as a device. The provider's passes tell it when to look for a change.
class ZMV_EthernetPort final : public DeviceElement, public Includable {
public:
    ZMV_EthernetPort(Publisher const& by, std::shared_ptr<NetworkPort> const& port);

    // Right after an update of the library, which must not have read the port again: records its status, and raises the
    // alerts that follow when it is another one.
    void followStatus(Pass& pass);

    // As the consolidated status counts it: a port that has failed and is silent now still counts as failed.
    operationalStatus recordedStatus() const;

private:
    void addProperties(CmpiCpp::CmpiInstance& instance) const override;
    void addCapabilities(CmpiCpp::CmpiInstance& instance) const;
    void addStatus(CmpiCpp::CmpiInstance& instance) const;
    operationalStatus publishedStatus() const;

    std::shared_ptr<NetworkPort> const _port;
    mutable bool _firstReport = true;
};

} // namespace ZMV
